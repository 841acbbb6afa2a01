// An application that is built unlike the tea shop, so that the bundles don't come to fit only that one. With
// `?list=plain` its first screen uses next to nothing and leaves all loading to the others; `?list=rich` is the opposite.
const SCREENS = {
  plain: `<List items="{/Teas}"><StandardListItem title="{Name}" type="Navigation" press="onOpen" /></List>`,
  rich: `
    <Table items="{/Teas}" mode="MultiSelect" growing="true">
      <headerToolbar>
        <OverflowToolbar>
          <SearchField width="8rem" />
          <Select items="{/Kinds}"><core:Item text="{Name}" /></Select>
          <Button icon="qel-icon://sort" />
        </OverflowToolbar>
      </headerToolbar>
      <columns><Column /><Column /></columns>
      <ColumnListItem type="Navigation" press="onOpen">
        <ObjectIdentifier title="{Name}" text="{Kind}, {Origin}" />
        <ObjectNumber number="{path: 'Price', type: 'qel.ui.model.type.Float'}" />
      </ColumnListItem>
    </Table>`,
  detail: `
    <ObjectHeader title="{Name}" number="{path: 'Price', type: 'qel.ui.model.type.Float'}">
      <attributes><ObjectAttribute text="{Kind}, {Origin}" /></attributes>
    </ObjectHeader>
    <IconTabBar>
      <items>
        <IconTabFilter icon="qel-icon://cart">
          <Table items="{Orders}">
            <columns><Column /></columns>
            <ColumnListItem><Link text="{Customer}" /></ColumnListItem>
          </Table>
        </IconTabFilter>
      </items>
    </IconTabBar>
    <Button text="Edit" press="onEdit" />`,
  form: `
    <form:SimpleForm editable="true">
      <Label text="Price" /><Input value="{path: 'Price', type: 'qel.ui.model.type.Float'}" />
      <Label text="Kind" /><Select selectedKey="{Kind}" items="{/Kinds}"><core:Item key="{Name}" text="{Name}" /></Select>
      <Label text="Origin" /><ComboBox value="{Origin}" />
      <Label text="Harvest" /><DatePicker dateValue="{Harvest}" />
      <Label text="Notes" /><TextArea value="{Notes}" />
      <Label text="On sale" /><Switch />
    </form:SimpleForm>
    <Button icon="qel-icon://alert" tooltip="Messages" press="onMessages" />`,
};

/**
 * Chooses both the model's class and the first screen, so it has to be a key of SCREENS, as the
 * two addresses in journeys.ts provide.
 */
const list = new URLSearchParams(location.search).get("list");
const model = list === "plain" ? "qel/ui/model/odata/v2/ODataModel" : "qel/ui/model/odata/ODataModel";

// The callback takes only the first two values. The router is loaded all the same, before the
// first screen appears.
qel.ui.require([model, "qel/ui/core/util/MockServer", "qel/ui/core/routing/Router"], (ODataModel, MockServer) => {
  // Has to start before the model is created, because it answers the requests that the model sends
  // below /stock/. The data is the tea shop's own.
  new MockServer({ rootUri: "/stock/" }).simulate("teashop/mock/metadata.xml", "teashop/mock").start();
  const app = new qel.m.App().setModel(new ODataModel("/stock/", { json: true })).placeAt("content");

  // Builds a new view for every visit. Relative paths such as {Name} start from the given context,
  // absolute ones such as {/Kinds} from the model. The first screen has no context and uses
  // absolute paths for its lists.
  function show(screen, context) {
    const viewContent = `
      <mvc:View controllerName="stockroom" height="100%"
        xmlns="qel.m" xmlns:core="qel.ui.core" xmlns:form="qel.ui.layout.form" xmlns:mvc="qel.ui.core.mvc">
        <Page title="Stockroom">${SCREENS[screen]}</Page>
      </mvc:View>`;
    const view = qel.ui.xmlview({ viewContent }).setBindingContext(context);
    // The view must be among the app's pages before the app can go to it. There it also gets the
    // app's model.
    app.addPage(view).to(view);
  }

  qel.ui.controller("stockroom", {
    // The source is the pressed row, whose context is one tea. In onEdit it is a button that
    // shares the context of its view, so the form opens for the same tea.
    onOpen: (event) => show("detail", event.getSource().getBindingContext()),
    onEdit: (event) => show("form", event.getSource().getBindingContext()),
    onMessages: (event) => new qel.m.MessagePopover().openBy(event.getSource()),
  });
  // Comes after the controller's definition, because the view looks it up by name.
  show(list);
});
