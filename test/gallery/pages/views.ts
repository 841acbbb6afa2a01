/*
 * Scenes that show each kind of view, and a component in its container. Most carry their content
 * inline as markup or settings, while the template view and the page inside the app are loaded by
 * name from the demo.pages namespace. Only the app takes the whole window, as it is wrapped in
 * screen.
 */
import ComponentContainer from "../../../src/core/component/ComponentContainer";
import HTMLView from "../../../src/core/mvc/HTMLView";
import JSONView from "../../../src/core/mvc/JSONView";
import TemplateView from "../../../src/core/mvc/TemplateView";
import XMLView from "../../../src/core/mvc/XMLView";
import { registerModulePath } from "../../../src/kit/modulePaths";
import "../../../src/m/library";
import JSONModel from "../../../src/model/json/JSONModel";
import { type GalleryPage, screen } from "../scenes";

// Runs when the module loads, before a scene can ask for a view by name. Names such as
// demo.pages.Basket are then looked up below this path; demo.shop lies outside the prefix and is
// given its own url instead.
registerModulePath("demo.pages", "/files/test/gallery/fixtures");

export default {
  "XML view with HTML": () =>
    new XMLView({
      viewContent: `<mvc:View xmlns:mvc="qel.ui.core.mvc" xmlns="qel.m" xmlns:html="http://www.w3.org/1999/xhtml">
        <html:p>Plain HTML with a <Link text="link control"/> in it.</html:p>
        <Panel headerText="HTML inside a control">
          <html:ul><html:li>Tea</html:li><html:li>Cups</html:li></html:ul>
          <Button text="Order" type="Emphasized"/>
        </Panel>
      </mvc:View>`,
    }),
  "HTML view": () =>
    new HTMLView({
      viewContent: `<p>Declared in markup:</p><div data-qel-ui-type="qel.m.Button" data-text="Save"></div>`,
    }),
  "JSON view": () => new JSONView({ viewContent: { content: { Type: "qel.m.Text", text: "Listed as settings" } } }),
  "Template view": () =>
    new TemplateView({ viewName: "demo.pages.Basket", models: new JSONModel({ items: ["Tea", "Cups"] }) }),
  "Component in a container": () =>
    new ComponentContainer({ name: "demo.shop", url: "/files/src/core/component/fixtures/shop" }),
  "Views as an app and its page": screen(
    () =>
      new XMLView({
        viewContent: `<mvc:View xmlns:mvc="qel.ui.core.mvc" xmlns="qel.m" displayBlock="true" height="100%">
          <App><mvc:JSONView viewName="demo.pages.Home"/></App>
        </mvc:View>`,
      }),
  ),
} satisfies GalleryPage;
