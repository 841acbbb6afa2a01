/*
 * Checks the walk over a control tree with a tracing delegate, and then the XML and HTML view
 * serializers by a round trip. A view is shown, written, read back as a copy and shown again with
 * equal data, so that both the visible text and a second writing can be compared. Further cases
 * pin down what must stay out of the text, how the callbacks choose ids and handler names, and
 * what happens to a class without a package.
 */
import { describe, expect, it } from "vitest";
import { bootFrame } from "../../../../test/support/frame";
import { click } from "../../../../test/support/input";
import { flush, owned, render, visibleText } from "../../../../test/support/stage";
import type ManagedObject from "../../../base/ManagedObject";
import Button from "../../../m/button/Button";
import type List from "../../../m/list/List";
import StandardListItem from "../../../m/list/items/StandardListItem";
import Panel from "../../../m/panel/Panel";
import type Select from "../../../m/select/Select";
import Label from "../../../m/text/Label";
import Toolbar from "../../../m/toolbar/Toolbar";
import "../../../model/Filter";
import JSONModel from "../../../model/json/JSONModel";
import "../../../model/type/Float";
import type ComponentContainer from "../../component/ComponentContainer";
import UIComponent from "../../component/UIComponent";
import Control from "../../Control";
import { ui, xmlText, xmlView } from "../../mvc/fixtures/views";
import type View from "../../mvc/View";
import Delegate from "./delegate/Delegate";
import HTMLViewSerializer from "./HTMLViewSerializer";
import Serializer from "./Serializer";
import XMLViewSerializer from "./XMLViewSerializer";

describe("the tree serializer", () => {
  // Makes the walk visible as text: parentheses enclose a control, square brackets an aggregation,
  // and `middle` prints the aggregation and default flag it was given. The root therefore shows
  // `undefined undefined`.
  const delegate = Object.assign(new Delegate(), {
    start: (control: ManagedObject) => `(${control.getId()}`,
    middle: (_: ManagedObject, aggregation?: string, isDefault?: boolean) => ` ${aggregation} ${isDefault}`,
    end: () => ")",
    startAggregation: (_: ManagedObject, aggregation: string) => ` ${aggregation}[`,
    endAggregation: () => "]",
  });

  // Skipping the root drops its own text and also the brackets of its aggregations. The
  // skip-children callback does not stop the walk at the root, but it does at the toolbar `t`, so
  // `b` is missing from the second result.
  it.each([
    [
      false,
      false,
      "(p undefined undefined content[(a content true)] headerToolbar[(t headerToolbar false content[(b content true)])])",
    ],
    [true, true, "(a content true)(t headerToolbar false)"],
  ])("walks the aggregations (skip root: %s, skip children: %s)", (skipRoot, skipChildren, expected) => {
    // The tooltip is a plain string, so no `tooltip[` may appear in the trace. The content is
    // bound to a path without data, so `a` can only turn up as the template of that binding.
    const headerToolbar = new Toolbar("t", { content: new Button("b") });
    const panel = owned(new Panel("p", { tooltip: "no element", headerToolbar }));
    panel.bindAggregation("content", "/unknown", owned(new Button("a")));
    expect(new Serializer(panel, delegate, skipRoot, undefined, () => skipChildren).serialize()).toBe(expected);
  });

  it("starts at a UI area too", () => {
    const area = render(new Button("a")).getUIArea()!;
    expect(new Serializer(area, delegate, true).serialize()).toMatch(/^\(a content \w+\)$/);
  });
});

describe("a view", () => {
  ui.controller("demo.written.Main", {
    shout: (text: string) => `${text}!`,
    onSave(this: { getView(): View }) {
      this.getView().getModel<JSONModel>()!.setProperty("/state", "saved");
    },
  });

  // In this literal `\\{` yields an escaped brace, which the binding parser takes as text, and
  // `\${` keeps the expression binding from being filled in by JavaScript. The first list drops
  // `b` and sorts downwards, which leaves `c a`.
  const CONTENT = `
    <Panel id="panel" class="wide" headerText="a &lt;b&gt; &quot;c&quot; \\{d\\}&#10;e" expandable="true" expanded="true" data:key="7">
      <headerToolbar><Toolbar><Title text="\\{ {/state} {other>/n}"/></Toolbar></headerToolbar>
      <Label text="{path: '/state', formatter: '.shout'}" labelFor="save" tooltip="{/state}"/>
      <Button id="save" text="{= \${/price} > 1 ? 'Buy' : 'Take' }" press=".onSave" tooltip="Now"/>
      <Text text="{path: '/price', type: 'qel.ui.model.type.Float', formatOptions: {minFractionDigits: 2}}"/>
      <Text binding="{/items/0}" text="{parts: ['name', '/state']}"/>
    </Panel>
    <List id="list" items="{path: '/items', sorter: {path: 'name', descending: true}, filters: {path: 'name', operator: 'NE', value1: 'b'}}">
      <StandardListItem id="row" title="{name}"/>
    </List>
    <List id="made"/>
    <mvc:XMLView viewName="demo.form.Form"/>`;

  // Gives every view models of its own with the same start data, so the original and its copy show
  // equal text and a change in one does not reach the other.
  function show(view: View): string {
    view.setModel(new JSONModel({ state: "new", price: 2, items: [{ name: "a" }, { name: "b" }, { name: "c" }] }));
    render(view.setModel(new JSONModel({ n: 5 }), "other"));
    return visibleText(view.getDomRef());
  }

  // The two XML rows differ in the default namespace, so that once the `qel.m` controls and once
  // the `qel.ui.core.mvc` ones are written without a prefix.
  it.each([
    ["XML", (view: View) => new XMLViewSerializer(view, window, "qel.m").serialize()],
    ["XML", (view: View) => new XMLViewSerializer(view, window, "qel.ui.core.mvc").serialize()],
    ["HTML", (view: View) => new HTMLViewSerializer(view).serialize()],
  ] as const)("written as %s is read back into the same tree", async (type, write) => {
    const view = xmlView(CONTENT, 'controllerName="demo.written.Main"');
    // Has a generated id, which is normally left out. Here it must be written, because the label's
    // association refers to it.
    const unnamed = new Button({ text: "Go" });
    view.addContent(new Label({ labelFor: unnamed })).addContent(unnamed);
    // A factory has no template that could be written, so the rows it has made are written
    // instead, each with its context as an object binding. They exist only once `show` has set the
    // model, hence the writing comes after it.
    view.byId<List>("made")!.bindAggregation("items", "/items", () => new StandardListItem({ title: "{name}" }));
    const shown = show(view);
    expect(shown).toMatch(/^{ new 5 new! ?Buy ?2.00 ?a new c a a b c new/);

    const text = write(view);
    const copy = ui.view("copy", { type, viewContent: text });
    expect(show(copy)).toBe(shown);
    expect(write(copy)).toBe(text);
    // The toolbar takes the place of the header text on the screen, so the comparison of visible
    // text would miss an error in its escaping.
    expect(copy.byId<Panel>("panel")!.getHeaderText()).toBe('a <b> "c" {d}\ne');
    expect([copy.byId("panel")!.data("key"), copy.byId("save")!.getTooltip()]).toEqual(["7", "Now"]);
    expect(copy.getContent()[4].getAssociation("labelFor")).toBe(copy.getContent()[5].getId());

    // Works only if the copy has found the controller and both names in the text: `.onSave` sets
    // the state to `saved`, and `.shout` adds the exclamation mark.
    await click(copy.byId("save")!.getDomRef()!);
    flush();
    expect(copy.getDomRef()!.innerText).toContain("saved!");
  });

  it("is written without what its controls have made for themselves", () => {
    const view =
      xmlView(`<Select id="bound" selectedKey="b" items="{/items}"><core:Item key="{name}" text="{name}"/></Select>
      <Select id="fixed" selectedItem="two"><core:Item id="one"/><core:Item id="two"/></Select>
      <Input showSuggestion="true"><dependents><Text/></dependents></Input>`);
    show(view);
    const text = new XMLViewSerializer(view, window, "qel.m").serialize();
    // The pattern would also catch `selectedItemId`. The bound select has chosen a row cloned from
    // its template, whose id a definition could not resolve, so only the fixed select names its
    // item.
    expect(text.match(/selectedItem\w*="[^"]*"|Popover/g)).toEqual(['selectedItem="two"']);

    const copy = ui.view("copy", { type: "XML", viewContent: text });
    show(copy);
    expect(copy.byId<Select>("bound")!.getSelectedItem()!.getText()).toBe("b");
    expect(copy.byId<Select>("fixed")!.getSelectedItem()).toBe(copy.byId("two"));
    const input = view.getContent()[2];
    // Had a part that the input makes for itself been written or cloned as well, the new input
    // would have it twice and the count would differ.
    for (const each of [copy.getContent()[2], owned(input.clone())]) {
      expect(each.getDependents()).toHaveLength(input.getDependents().length);
    }
  });

  it("names a container's component only if the application has handed it over", () => {
    const view = xmlView(`<core:ComponentContainer id="own" name="demo.tiny" settings='\\{"id": "tiny"\\}'/>
      <core:ComponentContainer component="given"/>`);
    // Puts the container by hand into the state of one that has created its component. The id
    // `tiny` does not look generated, so the comparison with `_oOwnComponent` is what keeps it
    // out.
    view.byId<ComponentContainer>("own")!.setComponent("tiny")._oOwnComponent = owned(new UIComponent("tiny"));
    const text = new XMLViewSerializer(view, window, "qel.m").serialize();
    expect(text.match(/component="[^"]*"/g)).toEqual(['component="given"']);
  });

  it("of another window is written with the ids and handler names of the callbacks", async () => {
    const resourceRoots = JSON.stringify({ x: "/files/src/core/routing/fixtures/nav" });
    const frame = await bootFrame({ config: { resourceRoots } });
    const viewContent = xmlText('<Label labelFor="b"/><Button id="b"/><mvc:XMLView viewName="x.Frame"/>');
    // The view's class comes from the frame, so the nested view is recognised only by the `View`
    // class of `frame.window`. Otherwise its content would be written too.
    const view = new (frame.load("qel/ui/core/mvc/XMLView"))({ viewContent });
    // The handler has no name and would be left out by default; the callback supplies `onGo`.
    view.byId<Button>("b")!.attachPress(() => {});
    // The label must follow the chosen id as well: `labelFor="b"` turns into `labelFor="go"`.
    const getId = (control: ManagedObject) => (control === view.byId("b") ? "go" : undefined);

    expect(new XMLViewSerializer(view, frame.window, "unused", getId, () => "onGo").serialize()).toBe(
      `<qel.ui.core.mvc:View xmlns:qel.m="qel.m" xmlns:qel.ui.core.mvc="qel.ui.core.mvc" >
  <qel.m:Label labelFor="go"></qel.m:Label>
  <qel.m:Button id="go" press="onGo"></qel.m:Button>
  <qel.ui.core.mvc:XMLView viewName="x.Frame"></qel.ui.core.mvc:XMLView>
</qel.ui.core.mvc:View>`,
    );
  });

  it("with a control that has no package can only be written as HTML", () => {
    // The class name has no dot, so its package is empty and gives no XML prefix, whereas HTML
    // writes the full class name into an attribute.
    const view = xmlView("").addContent(new (Control.extend("Loner"))());
    expect(new HTMLViewSerializer(view).serialize()).toBe(
      '<template >\n  <div data-qel-ui-type="Loner"></div>\n</template>',
    );
    expect(() => new XMLViewSerializer(view).serialize()).toThrow(
      "Controls with empty package are currently not supported by the XML serializer: Loner",
    );
  });
});
