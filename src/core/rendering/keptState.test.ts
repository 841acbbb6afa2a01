/*
 * Checks what has to outlast the replacement of DOM nodes: a moved control's single place in the
 * page, scroll positions, the focus, half-typed text and a pending measurement. The tests render
 * controls, put state into the live nodes, change the controls and compare what the page shows
 * afterwards. Pending changes are rendered by `flush`, while `rerender` acts at once. A wait for a
 * frame lets the browser report scrolling before the next step. Nodes are looked up anew after a
 * rendering, because the old ones may have been replaced.
 */
import { describe, expect, it, vi } from "vitest";
import { keys, nodeOf } from "../../../test/support/input";
import { next } from "../../../test/support/events";
import { flush, owned, render } from "../../../test/support/stage";
import ResponsiveFlowLayout from "../../layout/flow/ResponsiveFlowLayout";
import SimpleForm from "../../layout/form/simple/SimpleForm";
import VerticalLayout from "../../layout/stack/VerticalLayout";
import Dialog from "../../m/dialog/Dialog";
import Input from "../../m/input/Input";
import CustomListItem from "../../m/list/items/CustomListItem";
import StandardListItem from "../../m/list/items/StandardListItem";
import List from "../../m/list/List";
import Page from "../../m/page/Page";
import Popover from "../../m/popover/Popover";
import SearchField from "../../m/searchField/SearchField";
import Toolbar from "../../m/toolbar/Toolbar";
import Shell from "../../unified/shell/Shell";
import JSONModel from "../../model/json/JSONModel";
import type Control from "../Control";
import { Box, Field } from "../fixtures/controls";
import HTML from "../html/HTML";
import XMLView from "../mvc/XMLView";
import { whenShown } from "./whenShown";

/**
 * Scroll events are dispatched before the animation frame callbacks of the same frame, so
 * listeners have seen a new scroll position once this resolves.
 */
const frame = () => new Promise(requestAnimationFrame);
/**
 * Far taller than the 300px hosts used below, so that a position of 500 is within reach and is not
 * clamped.
 */
const tall = () => new Box({ markup: '<div style="height: 2000px"></div>' });
const rows = (count: number) =>
  Array.from({ length: count }, (_, index) => new StandardListItem({ title: `${index}` }));
/**
 * An attribute selector finds duplicates, whereas `getElementById` would return just the first
 * node with the id.
 */
const copiesOf = (control: Control) => document.querySelectorAll(`[id="${control.getId()}"]`).length;

/** Scrolls the nearest node around the control that can scroll. The result reads the position there. */
async function scrollAround(control: Control, top: number): Promise<() => number> {
  // Runs again for each reading, since a rendering may replace the scrolling node. The search
  // starts above the control, and some ancestor must scroll: past the root element,
  // `getComputedStyle` would throw.
  function findScroller(): HTMLElement {
    let node = nodeOf(control).parentElement!;
    while (!/auto|scroll/.test(getComputedStyle(node).overflowY)) node = node.parentElement!;
    return node;
  }
  findScroller().scrollTop = top;
  await frame();
  return () => findScroller().scrollTop;
}

describe("a control that moves", () => {
  // `moved` starts as a grandchild of the Box passed as `root`, inside its second child. The first
  // case lifts it by one level. The second puts it into the empty first child, whose `setText`
  // invalidates that child before the former parent is touched.
  it.each<[string, (root: Box, moved: Control) => unknown]>([
    ["a shallower parent", (root, moved) => root.addContent(moved)],
    [
      "a parent that was invalidated first",
      (root, moved) => (root.getContent()[0] as Box).setText("a").addContent(moved),
    ],
    ["a dialog that opens at once", (_, moved) => owned(new Dialog()).addContent(moved).open()],
  ])("to %s stands once in the page, and works", (_, move) => {
    const [clicked, liveChange] = [vi.fn(), vi.fn()];
    const search = new SearchField({ liveChange });
    const html = new HTML({ content: "<p>parsed</p>" });
    const busy = new Box({ busy: true });
    const moved = new Box({ content: [search, html, busy] }).attachBrowserEvent("ping", clicked);
    const root = render(new Box({ content: new Box({ content: [new Box(), new Box({ content: moved })] }) }));
    // Changed in the DOM alone: the control's `content` still says "parsed", so finding "changed"
    // at the end proves that the node itself was carried over and not rendered again.
    html.$().text("changed");

    move(root.getContent()[0] as Box, moved);
    // Checked before the flush as well, because the dialog renders at once, while the former
    // parent still waits for its own rendering.
    expect(copiesOf(moved)).toBe(1);
    flush();
    moved.$().trigger("ping");
    search.$("I").val("a").trigger("input");
    // Exactly one call each: a handler must neither get lost with the old node nor be attached
    // twice.
    expect([copiesOf(moved), clicked.mock.calls.length, liveChange.mock.calls.length]).toEqual([1, 1, 1]);
    expect([moved.$().find("p").text(), moved.$().find(".qelUiLocalBusyIndicator").length]).toEqual(["changed", 1]);
  });

  it("from a layout in a shell to an area of that shell leaves the layout", async () => {
    const moved = new Box({ text: "moved" });
    const layout = new VerticalLayout({ content: moved });
    const shell = render(new Shell({ content: layout }));
    shell.setSearch(moved);
    // Polled, as nothing here flushes the pending renderings. The count of children shows that the
    // layout drops its wrapper too, not just the moved node.
    await expect.poll(() => [copiesOf(moved), layout.$().children().length]).toEqual([1, 0]);
  });
});

describe("a scroll position", () => {
  it.each<[string, () => Control]>([
    ["a flow layout", () => new ResponsiveFlowLayout({ content: tall() })],
    ["a simple form", () => new SimpleForm({ content: tall() })],
    ["an HTML control", () => new HTML({ content: '<div style="height: 2000px"></div>' })],
  ])("outlasts the renderings of %s, and of the page around it", async (_, create) => {
    const content = create();
    const page = render(new Page({ content }), "position: relative; height: 300px");
    const position = await scrollAround(content, 500);
    // Three ways to lose the nodes: a deferred rendering of the content, an immediate one, and a
    // change to the page around it.
    for (const change of [() => content.invalidate(), () => content.rerender(), () => page.setFooter(new Toolbar())]) {
      change();
      flush();
      // Read before the next frame, so the position must be back as soon as the rendering ends,
      // not some time later.
      expect(position()).toBe(500);
      await frame();
    }
  });

  it.each(["page", "dialog"])("outlasts a new row in a %s whose first row has the focus", async (kind) => {
    const list = new List({ items: rows(60) });
    const host =
      kind === "page"
        ? render(new Page({ content: list }), "position: relative; height: 300px")
        : owned(new Dialog({ content: list }));
    // Opening takes time; the list can be focused and scrolled reliably only after `afterOpen`.
    if (host instanceof Dialog) await next(host.open(), "afterOpen");
    // The focus comes before the scrolling, since focusing a row brings it into view. For the same
    // reason, a plain `focus()` on the first row after a rendering would pull the list away from
    // 500.
    list.getItems()[0].focus();
    const position = await scrollAround(list, 500);
    for (const change of [() => list.addItem(rows(1)[0]), () => host.invalidate()]) {
      change();
      flush();
      await frame();
      expect([position(), document.activeElement]).toEqual([500, list.getItems()[0].getDomRef()]);
    }
  });

  it("outlasts rows that are destroyed a frame before their successors are rendered", async () => {
    const list = new List({ items: rows(60) });
    render(new Page({ content: list }), "position: relative; height: 300px");
    const position = await scrollAround(list, 500);
    // With timeouts faked, nothing that waits for one can run during the coming frames. Animation
    // frames stay real, so the browser does lay out the page in between.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    list.destroyItems();
    for (const row of rows(60)) list.addItem(row);
    // Without its rows the page has little left to scroll, so the browser may clamp the position.
    // It has to be restored from what was recorded before the rows went.
    await frame().then(frame);
    flush();
    expect(position()).toBe(500);
  });

  it.each(["page", "window"])("of a %s goes along with the field in which somebody types", async (kind) => {
    // The names equal the indexes, so a field's value tells which record it shows, wherever its
    // row stands.
    const records = Array.from({ length: 60 }, (_, id) => ({ id, name: `${id}` }));
    const model = new JSONModel(records);
    const template = new CustomListItem({ content: new Input({ value: "{name}" }) });
    const list = new List({ items: { path: "/", template } }).setModel(model);
    render(kind === "page" ? new Page({ content: list }) : list, "position: relative; height: 300px");
    // Without a page around the list, the document itself scrolls.
    const scroller = kind === "page" ? nodeOf(list).parentElement! : document.scrollingElement!;
    scroller.scrollTop = 500;
    await frame();
    const field = () => document.activeElement as HTMLInputElement;
    // The value shows that the focus followed the record and not the row's index; the rounded top
    // shows that the field did not jump on the screen.
    const place = () => [field().value, Math.round(field().getBoundingClientRect().top)];
    // Picks the first field that starts more than 150px below the top of the viewport.
    [...nodeOf(list).querySelectorAll("input")].find((node) => node.getBoundingClientRect().top > 150)!.focus();
    const before = place();
    // First a record is inserted in front, which pushes the field down by one row and must be
    // balanced by scrolling; then it is taken out again, which brings the position back to 500.
    for (const changed of [[{ id: -1, name: "new" }, ...records], records]) {
      // The model gets a copy each time, so it cannot alter the arrays used for the next round.
      model.setData(structuredClone(changed));
      flush();
      await frame();
      expect(place()).toEqual(before);
    }
    expect(scroller.scrollTop).toBe(500);
  });

  it("is kept for any node inside a control, unless a hook scrolls on purpose", async () => {
    const markup = '<p></p><div style="height: 50px; overflow: auto"><div style="height: 500px"></div></div>';
    const box = render(new Box({ markup }));
    // A function, because `rerender` replaces the node. The 500px content in a 50px box leaves
    // 450px to scroll, so both 120 and 30 are valid positions.
    const scroller = () => box.$().children("div")[0];
    scroller().scrollTop = 120;
    await frame();
    box.rerender();
    expect(scroller().scrollTop).toBe(120);
    // The kept position is 120 when the hook sets 30. The later, deliberate value has to win.
    box.addDelegate({ onAfterRendering: () => (scroller().scrollTop = 30) }).rerender();
    expect(scroller().scrollTop).toBe(30);
  });

  it.each(["scrollTo", "focus"])("follows a hook's %s in the middle of a rendering", async (way) => {
    const field = new Field();
    const content = new ResponsiveFlowLayout({ content: tall() });
    const page = render(new Page({ content: [field, content] }), "position: relative; height: 300px");
    const position = await scrollAround(content, 500);
    // The field stands above the tall content, so focusing it scrolls the page to the top just as
    // `scrollTo(0, 0)` does.
    const onAfterRendering = () => (way === "focus" ? field.focus() : page.getScrollDelegate()?.scrollTo(0, 0));
    content.addDelegate({ onAfterRendering }).rerender();
    expect(position()).toBe(0);
  });

  it.each(["delegate", "view"])(
    "follows an application's %s that scrolls a node after content was missing",
    async (by) => {
      const view = new XMLView({ viewContent: '<View xmlns="qel.ui.core.mvc"/>' });
      view.addContent(new HTML({ content: '<div style="height: 2000px"></div>' }));
      const page = render(new Page({ content: view }), "position: relative; height: 300px");
      const position = await scrollAround(view, 500);
      // The hook computes its target from the current position: 500 - 470 = 30. Had the position
      // not been restored before the hook ran, it would read 0, ask for -470 and end at 0.
      const hook = () =>
        page
          .$()
          .children("section")
          .scrollTop(position() - 470);
      if (by === "view") view.attachAfterRendering(hook);
      else view.addEventDelegate({ onAfterRendering: hook });
      view.rerender();
      expect(position()).toBe(30);
    },
  );

  it("is not taken from a rendering that has failed", async () => {
    const content = tall();
    const page = render(new Page({ content }), "position: relative; height: 300px");
    await scrollAround(content, 500);
    // Parsing an incomplete object throws a `SyntaxError` in the middle of the rendering, once;
    // later calls reach the real method again.
    vi.spyOn(content, "getMarkup").mockImplementationOnce(() => JSON.parse("{"));
    expect(() => content.rerender()).toThrow(SyntaxError);
    const position = await scrollAround(content, 100);
    // The 500 known when the rendering failed must not come back here: the user has moved to 100
    // since.
    page.rerender();
    expect(position()).toBe(100);
  });
});

describe("the focus", () => {
  it("goes to a new control with the id of the destroyed one, unless a hook puts it elsewhere", () => {
    const other = new Field();
    const box = render(new Box({ content: new Field("namesake") }));
    box.getContent()[0].focus();
    // The new field is a different control that merely shares the id, so the focus can be matched
    // by id alone.
    box.destroyContent().addContent(new Field("namesake"));
    flush();
    expect(document.activeElement?.id).toBe("namesake");

    box.destroyContent().addContent(new Field("namesake")).addContent(other);
    // This time the old field has the focus again, and without the hook it would return to the
    // namesake.
    box.addEventDelegate({ onAfterRendering: () => other.focus() });
    flush();
    expect(document.activeElement).toBe(other.getDomRef());
  });

  // In the first case the focus is lost merely because its node goes away; in the second the field
  // is left beforehand, so there is nothing to give back.
  it.each([
    ["goes to a new control that takes the id later, if only the page has taken it", () => {}, "namesake"],
    ["does not go there once the user has left the field", () => nodeOf(document.activeElement!).blur(), ""],
  ])("%s", async (_, leave, focused) => {
    const box = render(new Box({ content: new Field("namesake") }));
    box.getContent()[0].focus();
    leave();
    box.destroyContent();
    flush();
    // The replacement comes in a later rendering than the removal, so the wish to return the focus
    // has to outlive the first one.
    await frame();
    box.addContent(new Field("namesake"));
    flush();
    expect(document.activeElement?.id).toBe(focused);
  });

  it("leaves a field that a hook blurs, which commits the text", async () => {
    const input = render(new Input());
    input.focus();
    await keys("a");
    // The hook belongs to an unrelated Box, yet its blur must not be undone when that rendering
    // ends.
    render(new Box().addEventDelegate({ onAfterRendering: () => input.getFocusDomRef()?.blur() }));
    await expect.poll(() => [document.activeElement, input.getProperty("value")]).toEqual([document.body, "a"]);
  });

  it("returns to the part of a control that had it", () => {
    // The buttons have no ids, so the focused one has to be recognized by its place inside the
    // control.
    const box = render(new Box({ markup: "<button>a</button><button>b</button>" }));
    box.$().children()[1].focus();
    box.rerender();
    expect(document.activeElement).toBe(box.$().children()[1]);
  });

  it("stays in a popover, which stays open, when the focused control is destroyed", async () => {
    const field = new Field();
    const popover = owned(new Popover({ content: [field, new Box({ text: "rest" })] }));
    await next(popover.openBy(render(new Box({ text: "opener" }))), "afterOpen");
    field.focus();
    field.destroy();
    // The popover's own node takes the focus over. If it fell to the body, that would count as
    // leaving the popover.
    await expect.poll(() => document.activeElement?.id).toBe(popover.getId());
    expect(popover.oPopup?.getOpenState()).toBe("OPEN");
  });
});

it("keeps a half-typed number, and a text typed before its field was hidden", async () => {
  const input = render(new Input({ type: "Number" }));
  input.focus();
  // A lone "-" is no valid number, so the browser reports an empty value for it. Copying the value
  // into a new node after each key would lose what was typed.
  for (const key of "-1.5") {
    await keys(key);
    input.rerender();
  }
  for (const visible of [false, true]) {
    input.setVisible(visible);
    flush();
  }
  // The text survives hiding and showing, though the property has not taken it over: no change was
  // committed.
  expect([input.getValue(), input.getProperty("value")]).toEqual(["-1.5", ""]);
});

it("measures a hidden node once it is shown, by the latest request", async () => {
  const node = nodeOf(render(new Box({ text: "a" })));
  const [replaced, measure] = [vi.fn(), vi.fn()];
  node.hidden = true;
  // Both requests concern the same node, and the second replaces the first.
  for (const request of [replaced, measure]) whenShown(node, request);
  // Two frames pass to give a premature measurement the chance to happen.
  await frame().then(frame);
  expect(measure).not.toHaveBeenCalled();
  node.hidden = false;
  await expect.poll(() => [replaced.mock.calls.length, measure.mock.calls.length]).toEqual([0, 1]);
});
