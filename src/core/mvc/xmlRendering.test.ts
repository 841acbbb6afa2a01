/*
 * Renders XML views that mix HTML with controls, and checks that the HTML keeps its DOM nodes, its
 * place and its state whatever causes the next rendering. Tests typically change something, call
 * `flush`, and then compare the visible text or the very same input elements with those from
 * before. `expectTidyPage` adds the check that no duplicate ids, placeholders or parked nodes are
 * left on the page.
 */
import { describe, expect, it, vi } from "vitest";
import { click, keys } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import type Button from "../../m/button/Button";
import type Panel from "../../m/panel/Panel";
import Text from "../../m/text/Text";
import JSONModel from "../../model/json/JSONModel";
import { Box } from "../fixtures/controls";
import { ui, xmlText, xmlView } from "./fixtures/views";
import type XMLView from "./XMLView";

/**
 * `innerText` leaves out what is hidden, which `textContent` would not. White space is dropped,
 * since it depends on the layout.
 */
const shownText = (view: XMLView) => view.getDomRef()!.innerText.replace(/\s/g, "");
const inputsOf = (view: XMLView) => Array.from(view.getDomRef()!.querySelectorAll("input"));

function expectTidyPage(): void {
  const ids = Array.from(document.querySelectorAll("[id]"), ({ id }) => id);
  // An id whose first position is not its own occurs twice. Placeholders for controls without
  // output count as leftovers too.
  expect(ids.filter((id, index) => ids.indexOf(id) !== index || id.startsWith("qel-ui-dummy-"))).toEqual([]);
  // A page that has no such area yet counts as tidy.
  expect(document.getElementById("qel-ui-preserve")?.childElementCount ?? 0).toBe(0);
}

describe("the HTML of an XML view", () => {
  const nested = xmlText('<h:input/><Text text="N"/>');
  // Ways to cause a rendering, from the view itself to its surroundings and its parts. The last
  // one renders at once, without waiting for `flush`.
  const renderings: Record<string, (view: XMLView, parent: Box) => void> = {
    "the view": (view) => view.invalidate(),
    "its parent": (_view, parent) => parent.invalidate(),
    "its UI area": (view) => view.getUIArea()!.invalidate(),
    "the parent of a sub view": (view) => view.byId("panel")!.invalidate(),
    "a sub view": (view) => view.byId("sub")!.invalidate(),
    "a render manager": (view, parent) => getCore().createRenderManager().render(view, parent.getDomRef()!),
  };

  it.each(Object.keys(renderings))("survives a rendering of %s", (cause) => {
    // The four inputs lie in different places: in a paragraph, in an HTML control, in a sub view
    // inside a panel, and in the nested view that is added below.
    const view = xmlView(`<h:p><h:input/><Text text="A"/></h:p><core:HTML content="&lt;input&gt;"/>
      <Panel id="panel"><h:div id="sub"><h:input/><Text text="B"/></h:div></Panel>`);
    view.addContent(ui.xmlview({ viewContent: nested }));
    const parent = render(new Box({ content: view }));
    const inputs = inputsOf(view);
    expect(inputs).toHaveLength(4);

    // The second round starts from nodes that have been put back once already, so it finds losses
    // that a single rendering would hide.
    for (let round = 0; round < 2; round++) {
      renderings[cause](view, parent);
      flush();
      // Compares the elements themselves, as a new input would have lost what was typed. An empty
      // list would pass here, so the count is checked as well.
      expect(inputsOf(view).every((input, index) => input === inputs[index])).toBe(true);
      expect(inputsOf(view)).toHaveLength(4);
      expect(shownText(view)).toBe("ABN");
      expectTidyPage();
    }
  });

  it("keeps typed text and the focus, and is back in place when its controls hear of their rendering", async () => {
    const view = render(xmlView('<h:input/><h:div class="box"><Button id="ok" text="OK"/></h:div>'));
    const button = view.byId("ok")!;
    const seen = vi.fn();
    // Records the class of the button's parent at the moment of the call. It is `box` only if the
    // kept HTML is back around the button by then.
    button.addDelegate({ onAfterRendering: () => seen(button.getDomRef()!.parentElement!.className) });
    await click(inputsOf(view)[0]);
    await keys("tea");

    view.setWidth("200px");
    flush();
    // Nothing is clicked again, so `teapot` comes about only if the input has kept its text, the
    // focus and the position of the cursor.
    await keys("pot");
    expect(inputsOf(view)[0].value).toBe("teapot");
    expect(seen.mock.calls).toEqual([["box"]]);
    expect(view.getDomRef()!.offsetWidth).toBe(200);
    expect(view._$oldContent).toBeUndefined();
  });

  it("waits while the view is invisible, and goes with the view", () => {
    const view = render(xmlView('<h:input/><Text id="a" text="A"/>'));
    const [input] = inputsOf(view);
    view.setVisible(false);
    flush();
    expect(input.checkVisibility()).toBe(false);

    view.byId<Text>("a")!.setText("B");
    view.setVisible(true);
    flush();
    // The input is the element from before the hiding, and the text shows the change that was made
    // in the meantime.
    expect([input.checkVisibility(), shownText(view)]).toEqual([true, "B"]);
    view.setVisible(false);
    flush();
    // The view is destroyed while invisible, when its HTML is not on display and could easily be
    // left behind.
    view.destroy();
    expectTidyPage();
  });

  it("can be the template of a list binding, with ids of its own in each row", () => {
    const view = xmlView(`<List id="list" items="{/}"><CustomListItem>
      <h:b id="box"><h:i id="mark"/><Button id="b" text="{}" ariaLabelledBy="mark list"/></h:b>
    </CustomListItem></List>`);
    render(view.setModel(new JSONModel(["A", "B"])));
    expect(shownText(view)).toBe("AB");
    // The second row has index 1. Its reference to `mark` follows the clone and gets the row's
    // suffix, while `list` lies outside the template and keeps its plain id.
    expect(view.byId<Button>("b-main--list-1")!.getAriaLabelledBy()).toEqual(["main--mark-main--list-1", "main--list"]);
    expectTidyPage();
  });

  it("renders its rows again without looking through the other rows' HTML", () => {
    const view = xmlView('<List id="list" items="{/}"><CustomListItem><h:b>x</h:b></CustomListItem></List>');
    const list = render(view.setModel(new JSONModel(Array.from({ length: 100 }, String)))).getContent()[0];
    // The spy is set after the first rendering, so it counts the reads of the second one only.
    const reads = vi.spyOn(Element.prototype, "getAttribute");
    list.invalidate();
    flush();
    expect(shownText(view).replaceAll(" ", "")).toHaveLength(100);
    // The limit allows fewer than 15 reads per row. Looking through all 100 rows for each row
    // would take about 10,000.
    expect(reads.mock.calls.filter(([name]) => name === "data-qel-ui-preserve").length).toBeLessThan(1500);
  });
});

// Both variants show the same text, once with elements around the controls and once with bare
// text, so the same steps must lead to the same results.
describe.each([
  ["with HTML", '<h:b>(</h:b><Text id="a" text="A"/><h:i><Text id="b" text="B"/></h:i><h:b>)</h:b>'],
  ["without HTML", '(<Text id="a" text="A"/><Text id="b" text="B"/>)'],
])("the content of a view %s", (_name, content) => {
  it("is followed when controls come, go, move and hide", () => {
    const view = render(xmlView(content));
    const [a, b] = view.getContent();
    // The steps build on one another. Z lands behind the closing bracket, M goes between A and B,
    // and A comes back at the end instead of in its old place. B was merely hidden and returns to
    // where it was, and the brackets outlive the controls.
    const steps: [() => unknown, string][] = [
      [() => view.addContent(new Text({ text: "Z" })), "(AB)Z"],
      [() => view.insertContent(new Text({ text: "M" }), 1), "(AMB)Z"],
      [() => view.removeContent(a), "(MB)Z"],
      [() => b.setVisible(false), "(M)Z"],
      [() => view.addContent(a), "(M)ZA"],
      [() => b.setVisible(true), "(MB)ZA"],
      [() => view.destroyContent(), "()"],
    ];
    for (const [change, expected] of steps) {
      change();
      flush();
      expect(shownText(view)).toBe(expected);
    }
    expectTidyPage();
  });

  it("keeps the place of a control that renders nothing for a while", () => {
    const view = render(xmlView(content));
    const box = new Box({ text: "X" });
    view.insertContent(box, 1);
    flush();
    box.setBlank(true);
    flush();
    // An empty box leaves a hidden placeholder in its position. Without it, the next output would
    // not know that it belongs between A and B.
    expect(document.getElementById(`qel-ui-dummy-${box.getId()}`)!.className).toBe("qelUiHidden");
    box.setBlank(false);
    flush();
    expect(shownText(view)).toBe("(AXB)");
    expectTidyPage();
  });
});

it("a sub view is its HTML element, with the containing view's ids and controller", () => {
  const controller = Object.assign(ui.controller("demo.form.Form"), { onSave: vi.fn() });
  const view = xmlView(
    '<Panel id="p"><h:div id="x" class="own"><Button id="b" press="onSave"/></h:div><h:br/></Panel>',
    "",
    { controller },
  );
  const [subView] = view.byId<Panel>("p")!.getContent() as XMLView[];
  subView.addStyleClass("added");
  // The button is found through the outer view, although it lies inside the sub view.
  render(owned(view)).byId("b")!.fireEvent("press");

  // The sub view has no controller of its own, so `onSave` must have been resolved with that of
  // the containing view.
  expect([subView.getId(), subView.isSubView(), subView.getController()]).toEqual(["main--x", true, undefined]);
  expect(subView.getDomRef()!.className).toBe("own added");
  // An HTML parser turns a closing `br` tag into a second element, so the tag must be written
  // without one.
  expect(view.getDomRef()!.querySelectorAll("br")).toHaveLength(1);
  expect(controller.onSave).toHaveBeenCalledOnce();
});
