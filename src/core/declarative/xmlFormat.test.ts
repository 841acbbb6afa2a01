/*
 * Parses short XML, HTML and script definitions and checks what comes out: settings and ids on the
 * controls, log messages, thrown errors, and the pieces of markup kept for rendering. Problems
 * fall into two groups, those that are logged while the parse goes on and those that end it. Ids
 * from a view's definition are expected to start with `main`, the id its view has here. Some tests
 * compare `livingIds()` before and after, so they fail if an object outlives its owner.
 */
import { describe, expect, it, vi } from "vitest";
import { logged, owned, render, visibleText } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import { declare } from "../../kit/modules";
import Button from "../../m/button/Button";
import type List from "../../m/list/List";
import type Panel from "../../m/panel/Panel";
import JSONModel from "../../model/json/JSONModel";
import Control from "../Control";
import { livingIds, NAMESPACES, ui, xmlView } from "../mvc/fixtures/views";

// The unknown type goes unnoticed here, since it is looked up only when a `size` attribute is
// parsed.
Control.extend("demo.Odd", { metadata: { properties: { size: "demo.Nothing" } } });
// Makes the name known without a class behind it, so the lookup yields nothing instead of
// throwing.
declare("demo.Hollow");

describe("attributes", () => {
  it("are read by the kind and type of their setting", () => {
    // `String.raw` keeps the backslashes, which mark the braces as text and not as a binding. The
    // type decides the rest: `True` with a capital reads as false, and `12px` as 12.
    const view = xmlView(String.raw`<Button id="b" class="x y" text="\{a\}" enabled="True" busyIndicatorDelay="12px"
      tooltip="{/tip}" ariaLabelledBy="a, b  c" binding="{/user}" data:name="{name}" data:plain="1"/>`);
    // The bindings get their values only now. `{/tip}` is absolute, while `{name}` is relative and
    // resolves against the button's own `/user`, giving Ada.
    view.setModel(new JSONModel({ tip: "Tip", user: { name: "Ada" } }));
    const button = view.byId<Button>("b")!;

    expect([button.getText(), button.getEnabled(), button.getBusyIndicatorDelay()]).toEqual(["{a}", false, 12]);
    expect(button.getTooltip()).toBe("Tip");
    expect(button.getAriaLabelledBy()).toEqual(["main--a", "main--b", "main--c"]);
    expect(button.data()).toEqual({ name: "Ada", plain: "1" });
    expect(button.hasStyleClass("x y")).toBe(true);
  });

  it("of the root give way to the settings", () => {
    // The height is given twice, and 20px from the settings wins over 10px from the markup. In the
    // same way the id stays `main`.
    const view = xmlView("", 'width="50%" height="10px" class="a b" id="other"', { width: "", height: "20px" });
    expect([view.getId(), view.getWidth(), view.getHeight()]).toEqual(["main", "50%", "20px"]);
    expect(view.hasStyleClass("a b")).toBe(true);
  });

  it.each<[string, "error" | "warning", string]>([
    ['<Button h:x="1"/>', "warning", "ignored attribute 'h:x' (value: '1') with unknown namespace"],
    ['<Button press="gone"/>', "warning", 'event handler function "gone" is not a function'],
    ['<Button colour="red"/>', "error", "encountered unknown setting 'colour' for class qel.m.Button (value:'red')"],
    ['<Button layoutData="x"/>', "error", "encountered unknown setting 'layoutData'"],
    ['<List items="/a"/>', "error", "0..n only allow binding paths as attribute value (wrong value: items='/a')"],
    ['<List binding="/a"/>', "error", "(wrong value: binding='/a')"],
    ['<List items="{/a}"><CustomListItem/><CustomListItem/></List>', "error", "only a single template object"],
    ["<Panel><headerToolbar><Toolbar/><Toolbar/></headerToolbar></Panel>", "error", "cardinality 0..1"],
    ['<Hollow xmlns="demo"><Unread/></Hollow>', "error", "Can't find object class 'demo.Hollow' for XML-view"],
  ])("%s is reported, and the parse goes on", (content, level, message) => {
    const messages = logged(level);
    const before = livingIds();
    xmlView(content).destroy();
    // The whole array must match, so a second message fails the test. For `Hollow` this shows that
    // its child is not looked up once the class is missing.
    expect(messages).toEqual([expect.stringContaining(message)]);
    // Catches objects that the parse made but no parent took over, such as the two items refused
    // as templates.
    expect(livingIds()).toEqual(before);
  });
});

describe("elements", () => {
  // In the third row, names of aggregations no longer count inside `content`, so `headerToolbar`
  // is taken for a control and its file cannot be loaded.
  it.each([
    ["<Panel> stray </Panel>", "a surrounding html tag is needed: stray"],
    ["<Button><Text/></Button>", "without default aggregation defined for control qel.m.Button"],
    ["<Panel><content><headerToolbar/></content></Panel>", "qel/m/headerToolbar.js"],
    ['<Odd xmlns="demo" size="1"/>', "Property size has unknown type demo.Nothing"],
  ])("%s ends the parse", (content, message) => {
    expect(() => xmlView(content)).toThrow(message);
  });

  it("that stand for nothing are named with their view", () => {
    const errors = logged("error");
    // The misspelt tag matches no aggregation of the list, so it is looked up as a control. The
    // log entry adds the view and tag to the loading error.
    expect(() => xmlView("<List><itmes/></List>")).toThrow();
    expect(errors).toEqual([expect.stringMatching(/XMLView#.*: the tag <itmes> stands for no control/)]);
  });

  it("go into named and default aggregations, or become a binding's template", () => {
    // Nothing extends the point here, so its own children take its place and the list lands in the
    // panel's default aggregation.
    const view = xmlView(`<Panel id="p"><headerToolbar><Toolbar id="t"/></headerToolbar><!-- note -->
      <core:ExtensionPoint name="more"><List id="l" items="{/}"><CustomListItem id="row"/></List></core:ExtensionPoint></Panel>`);
    view.setModel(new JSONModel([1, 2]));
    expect(view.byId<Panel>("p")!.getHeaderToolbar()).toBe(view.byId("t"));
    expect(view.byId("l")!.getParent()).toBe(view.byId("p"));
    // The row is cloned once for each of the two model entries.
    expect(view.byId<List>("l")!.getItems()).toHaveLength(2);
  });

  it("of HTML are passed through as encoded text", () => {
    const view = xmlView(
      `<core:FragmentDefinition>dropped<h:div id="x" title="&quot;">&lt;<h:br/></h:div></core:FragmentDefinition><h:style>a>b{}</h:style><h:template><h:b/></h:template><![CDATA[no]]>`,
    );
    // Each bar separates two entries of the parsed content. Text directly in the fragment
    // definition and the CDATA section leave no entry, and only the style's text stays unencoded.
    expect(view._aParsedContent.join("|")).toBe(
      '<div |id="main--x" |title="&quot;" |>|&lt;|<br |>|</div>|<style |>|a>b{}|</style>|<template |>|<b |>|</b>|</template>',
    );
  });

  it("may use a library's own namespace and tag names", () => {
    declare("demo.kit.library");
    // Must come before the parse, because the reader collects the loaded libraries when it is
    // constructed.
    getCore().initLibrary({ name: "demo.kit", namespace: "urn:kit", tagNames: { knob: "Knob" }, noLibraryCSS: true });
    const Knob = Control.extend("demo.kit.Knob");
    expect(xmlView('<knob xmlns="urn:kit"/>').getContent()[0]).toBeInstanceOf(Knob);
  });
});

describe("a fragment", () => {
  const fragmentContent = `<core:FragmentDefinition ${NAMESPACES}>
    <Button id="ok" press="onSave"/><h:p><Text id="note" text="Note"/></h:p></core:FragmentDefinition>`;

  it("yields its roots, with handlers from any object and ids of its own", () => {
    const controller = { onSave: vi.fn() };
    const [button, html] = (ui.xmlfragment({ id: "f", fragmentContent }, controller) as Control[]).map(owned);
    button.fireEvent("press");
    // The handler must run with the controller as `this`, not merely be called.
    expect(controller.onSave.mock.contexts).toEqual([controller]);
    expect(button.getId()).toBe("f--ok");
    // The paragraph becomes a sub view, yet the text inside it still gets the fragment's prefix.
    expect(render(html).getDomRef()!.querySelector("#f--note")!.textContent).toBe("Note");
  });

  it("in a view has the view's ids, below its own if it has one", () => {
    ui.jsfragment("demo.Knob", {
      createContent(this: { createId(id: string): string }) {
        return new Button(this.createId("ok"));
      },
    });
    const view = xmlView(
      '<core:Fragment fragmentName="demo.Knob" type="JS"/><core:Fragment id="f" fragmentName="demo.Knob" type="JS"/>',
    );
    expect(view.getContent().map((control) => control.getId())).toEqual(["main--ok", "main--f--ok"]);
  });

  it("keeps a template while a binding uses it, whichever root or original goes first", () => {
    const before = livingIds();
    const [list, sibling] = ui.xmlfragment({
      fragmentContent: `<core:FragmentDefinition ${NAMESPACES}><List items="{/}"><CustomListItem>
        <Panel content="{}"><Text text="{}"/></Panel></CustomListItem></List><Button/></core:FragmentDefinition>`,
    }) as Control[];
    // The outer array gives one row, whose entry `["a"]` gives the panel one text, bound to `a`.
    // So a template inside a template is needed as well.
    const show = (control: Control) => visibleText(render(control.setModel(new JSONModel([["a"]]))).getDomRef());
    const clone = list.clone();

    sibling.destroy();
    expect(show(list)).toBe("a");
    list.destroy();
    // The clone builds its rows only now, after the original list is gone, so the shared template
    // must still be alive.
    expect(show(clone)).toBe("a");
    clone.destroy();
    // With the last user gone, the template must be gone too.
    expect(livingIds()).toEqual(before);
  });

  it("takes its binding templates along when its root is destroyed", () => {
    const before = livingIds();
    const markup =
      '<p data-qel-ui-type="qel.m.List" data-items="{/}"><b data-qel-ui-type="qel.m.CustomListItem" id="row"></b></p>';
    // No model was set, so `row` exists only as a template that no list item was cloned from.
    (ui.htmlfragment({ fragmentContent: markup }) as Control).destroy();
    expect(livingIds()).toEqual(before);
  });
});
