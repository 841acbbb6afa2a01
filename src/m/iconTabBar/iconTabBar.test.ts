/*
 * Runs the tab bar in a real page: the tests render it, click, press keys or change data, and then
 * compare the selected tab, the visible content, the fired events or the scroll position. Changes
 * to controls are applied with flush before the result is read, whereas scrolling takes its time
 * and is mostly polled for. Where device, user agent or text direction matter, the bar is started
 * in a frame of its own, with the classes loaded from that frame.
 */
import { describe, expect, test, vi } from "vitest";
import { bootFrame, type FrameOptions } from "../../../test/support/frame";
import { boxOf, click, finger, keys, tap } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import Text from "../text/Text";
import IconTabBar from "./IconTabBar";
import IconTabFilter from "./IconTabFilter";
import IconTabHeader from "./IconTabHeader";
import IconTabSeparator from "./IconTabSeparator";

/**
 * Builds three tabs with a separator after the first. Only c has content of its own; a and b fall
 * back on the bar's. The given settings are spread last, so they can replace any default,
 * including the event handlers.
 */
function showBar(settings: SettingsOf<"qel.m.IconTabBar"> = {}) {
  const a = new IconTabFilter({ key: "a", text: "A", icon: "qel-icon://cart", iconColor: "Critical" });
  const b = new IconTabFilter({ key: "b", text: "B" });
  const c = new IconTabFilter({ key: "c", text: "C", content: new Text({ text: "own" }) });
  // Both handlers push to one list, so a test also sees the order in which select and expand fire.
  const events: string[] = [];
  const bar = new IconTabBar({
    items: [a, new IconTabSeparator(), b, c],
    content: new Text({ text: "shared" }),
    select: (event) => events.push(event.getParameter("key")),
    expand: (event) => events.push(event.getParameter("expand") ? "expand" : "collapse"),
    ...settings,
  });
  render(bar);
  // Gives the id of the selected tab and the text of the visible content. A collapsed bar yields
  // undefined and an empty string, because no tab carries the selected class then.
  const state = () => [bar.$().find(".qelMITBSelected").attr("id"), bar.$("content").filter(":visible").text()];
  return { bar, a, b, c, events, state };
}

describe("selection", () => {
  test("a tab shows its own content or the bar's, and a second click collapses", async () => {
    const { bar, a, b, c, events, state } = showBar();
    // Kept to prove that going from a to b, which share the bar's content, does not replace its
    // DOM node.
    const shared = bar.getContent()[0].getDomRef();
    expect(a.$().attr("aria-labelledby")).toBe(`${a.getId()}-text ${a.getId()}-icon ${a.getId()}-iconColor`);
    await click(b);
    expect(shared?.isConnected).toBe(true);
    await click(c);
    expect(state()).toEqual([c.getId(), "own"]);
    await click(c);
    expect(state()).toEqual([undefined, ""]);
    // The click hits the icon inside the tab, which has to count as a click on the tab itself.
    await click(a.getDomRef("icon"));
    expect(state()).toEqual([a.getId(), "shared"]);
    // The second click on c gives "collapse" and "c", the click on a gives "expand" and "a". So
    // the expand event comes before select, and a collapsing click reports its tab too.
    expect(events).toEqual(["b", "c", "collapse", "c", "expand", "a"]);
  });

  test("a bar that was rendered collapsed fills its content on expanding", async () => {
    const { b, state } = showBar({ expanded: false, selectedKey: "a" });
    await click(b);
    expect(state()).toEqual([b.getId(), "shared"]);
  });

  test("keys move past separators and select, but not a disabled tab", async () => {
    // Without expandable set to false, choosing the selected tab again would collapse the bar and
    // blur what is tested here.
    const { a, b, c, events } = showBar({ expandable: false });
    b.setEnabled(false);
    flush();
    await click(a);
    await keys("{ArrowRight}{Enter}{ArrowRight}{ArrowRight} ");
    // The key b must be missing because its tab is disabled, and the focus has to end on c, the
    // last tab.
    expect(events).toEqual(["a", "c"]);
    expect(document.activeElement).toBe(c.getDomRef());
  });

  test("Tab enters the strip at the tab that was selected last", async () => {
    // Rendered ahead of the bar, so that one press of Tab leads from the button into the strip.
    const before = render(new Button());
    const { bar, b, c } = showBar();
    await click(b);
    before.focus();
    await keys("{Tab}");
    expect(document.activeElement).toBe(b.getDomRef());
    before.focus();
    // No flush follows: a key set by code has to move the tab stop at once, just as a click does.
    bar.setSelectedKey("c");
    await keys("{Tab}");
    expect(document.activeElement).toBe(c.getDomRef());
  });

  test("a bound key follows both ways, and the current key changes nothing", async () => {
    const { bar, b, c, events, state } = showBar({ selectedKey: "{/key}" });
    const model = new JSONModel({ key: "c" });
    // The model has already delivered "c", so setting it again must neither collapse the bar nor
    // change the content.
    bar.setModel(model).setSelectedKey("c");
    expect(state()).toEqual([c.getId(), "own"]);
    await click(b);
    // Only the click appears among the events. Keys that come from the model or the setter fire no
    // select, but the click writes its key back to the model.
    expect([model.getProperty("/key"), events]).toEqual(["b", ["b"]]);
  });

  test.for(["hidden", "removed", "destroyed"])("the first tab takes over from a %s one", (how) => {
    const { bar, a, c, state } = showBar({ selectedKey: "c" });
    if (how === "hidden") c.setVisible(false);
    else if (how === "removed") owned(bar.removeItem(c)!);
    else c.destroy();
    flush();
    // The key is compared as well: the bar must not go on naming a tab that is no longer
    // available.
    expect([...state(), bar.getSelectedKey()]).toEqual([a.getId(), "shared", "a"]);
  });

  test.for(["enabled", "count"])("a disabled tab that was selected by key shows its content: %s", (change) => {
    const { bar, c, state } = showBar();
    c.setEnabled(false);
    flush();
    // Code may select a disabled tab. No flush comes between this and the change below, so both
    // reach the page in the same update and the content must survive that.
    bar.setSelectedKey("c");
    if (change === "enabled") c.setEnabled(true);
    else c.setCount("1");
    flush();
    expect(state()).toEqual([c.getId(), "own"]);
  });

  test("a bound key waits for its tab", () => {
    const { bar, a, c, state } = showBar({ selectedKey: "{/key}" });
    c.setVisible(false);
    bar.setModel(new JSONModel({ key: "c" }));
    flush();
    // The first tab only stands in while c is hidden. The bound key must not be lost, or c could
    // not take over once it is visible.
    expect(state()).toEqual([a.getId(), "shared"]);
    c.setVisible(true);
    flush();
    expect(state()).toEqual([c.getId(), "own"]);
  });

  test("a key from the model leaves a collapsed bar, and the model, as they are", () => {
    const { bar } = showBar({ expanded: "{/open}", selectedKey: "{/key}" });
    const model = new JSONModel({ open: false, key: "c" });
    bar.setModel(model);
    flush();
    model.setProperty("/key", "b");
    flush();
    // The new key arrives, but the bar stays closed. Comparing the whole data also shows that
    // neither an opened state nor another key was written back.
    expect([model.getData(), bar.getExpanded(), bar.getSelectedKey()]).toEqual([{ open: false, key: "b" }, false, "b"]);
  });

  test("a header on its own fires the event itself and marks nothing", async () => {
    const tab = new IconTabFilter({ text: "A" });
    const chosen: string[] = [];
    render(new IconTabHeader({ items: tab, select: (event) => chosen.push(event.getParameter("key")) }));
    await click(tab);
    // The tab has no key, so the event carries its id instead.
    expect([chosen, tab.$().hasClass("qelMITBSelected")]).toEqual([[tab.getId()], false]);
  });
});

describe("items", () => {
  test("a new count and hidden content leave the shown content alone", () => {
    const { bar, a, c } = showBar();
    // The node is remembered before the changes; if the content were rendered again, it would no
    // longer be connected.
    const content = bar.getDomRef("content");
    a.setCount("7");
    c.addContent(new Text());
    flush();
    expect([a.$("count").text(), content?.isConnected]).toEqual(["7", true]);
  });

  test("only a key that is present is reported as a duplicate", () => {
    const { bar, b } = showBar();
    const warnings = logged("warning");
    // Destroying b frees its key, so adding another "b" is fine. The key "a" is still in use and
    // causes the one expected warning.
    b.destroy();
    bar.addItem(new IconTabFilter({ key: "b" })).insertItem(new IconTabFilter({ key: "a" }), 0);
    expect(warnings).toEqual([
      "qel.m.IconTabHeader: duplicate key 'a' inside the IconTabFilter. Please use unique keys.",
    ]);
  });

  test("a selected tab without a key stays selected when entries come in front, also as copies", () => {
    const model = new JSONModel([{ name: "a" }, { name: "b" }]);
    const template = new IconTabFilter({ text: "{name}", content: [new Text({ text: "{name}" })] });
    const bar = render(new IconTabBar({ items: { path: "/", template, templateShareable: false } }).setModel(model));
    // Tabs without a key are selected by their id.
    bar.setSelectedKey(bar.getItems()[1].getId());
    for (const name of ["c", "d"]) {
      // Each round puts an entry in front and copies the rest, so entries cannot be recognised by
      // object identity. The list grows from a, b to c, a, b and then d, c, a, b; the selected
      // entry moves from index 1 to 3 and must still show "b".
      model.setData(structuredClone([{ name }, ...model.getData()]));
      flush();
      expect(bar.$("content").text()).toBe("b");
    }
  });

  test("a clone has the items, bound or not", () => {
    expect(owned(showBar().bar.clone()).getItems()).toHaveLength(4);
    const bound = owned(new IconTabBar({ items: { path: "/", template: new IconTabFilter({ key: "{key}" }) } }));
    bound.setModel(new JSONModel([{ key: "x" }, { key: "y" }]));
    // Two and not four: the clone must not hold copied items in addition to those its binding
    // creates.
    expect(owned(bound.clone()).getItems()).toHaveLength(2);
  });
});

describe("overflow", () => {
  test("arrows scroll by a step, new data leaves the strip there, and a selected tab comes into view", async () => {
    // For example, weeks(2) gives the weeks "0" and "1", as strings because they serve as keys.
    const weeks = (count: number) => Array.from({ length: count }, (_, week) => ({ week: `${week}` }));
    const model = new JSONModel(weeks(20));
    const template = owned(new IconTabFilter({ key: "{week}", text: "Week", count: "{week}" }));
    const bar = render(
      new IconTabBar({ items: { path: "/", template }, selectedKey: "19" }).setModel(model),
      "width: 400px",
    );
    const header = bar._getIconTabHeader();
    const arrows = () => ["Left", "Right"].filter((side) => header.$(`arrowScroll${side}`).is(":visible"));
    expect(arrows()).toEqual(["Right"]);
    const position = () => header.$("head")[0].scrollLeft;
    // The selected tab is the last of twenty, so the strip has to travel far to the right by
    // itself.
    await expect.poll(position).toBeGreaterThan(500);
    const end = position();
    await click(header.getDomRef("arrowScrollLeft"));
    // One click moves the strip back by 264 pixels. It then stands between both ends, so both
    // arrows show.
    await expect.poll(() => [end - position(), arrows()]).toEqual([264, ["Left", "Right"]]);
    model.setData(weeks(21));
    flush();
    // The selected tab is out of view now, yet new data must not pull the strip back to it.
    expect(end - position()).toBe(264);

    // A tab that is in view needs no scrolling, and the strip stays there from then on too.
    const shown = bar.getItems().find((tab) => tab.getDomRef()!.offsetLeft > position() + 100)!;
    await click(shown.getDomRef());
    model.setData(weeks(22));
    flush();
    expect(end - position()).toBe(264);
    // This is the first tab, far to the left, so here the strip does have to move.
    bar.setSelectedKey("0");
    await expect.poll(position).toBeLessThan(50);
  });

  test("a long text beside an icon is cut only where the tabs need its room", () => {
    const text = "Orders and deliveries of the present quarter";
    const items = ["1", "2", "3"].map((key) => new IconTabFilter({ key, text, icon: "qel-icon://cart" }));
    const bar = render(new IconTabBar({ items }), "width: 1000px");
    // A text counts as cut when its content is wider than the box that shows it.
    const isCut = () => items.some((tab) => tab.getDomRef("text")!.scrollWidth > tab.getDomRef("text")!.clientWidth);
    expect(isCut()).toBe(false);
    // Nothing is rendered again and the checks follow at once, so the layout alone must shorten
    // the texts until the strip fits.
    bar.$().parent().width(420);
    expect(isCut()).toBe(true);
    expect(bar._getIconTabHeader().$("head")[0].scrollWidth).toBeLessThanOrEqual(420);
  });

  test("a tab that is selected while the bar is hidden comes into view", async () => {
    // Only setTimeout is faked. Advancing it lets a delayed scroll run out while the bar is
    // hidden; what happens after showing it runs in real time.
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    const items = Array.from({ length: 20 }, (_, i) => new IconTabFilter({ key: `${i}`, text: "Week" }));
    const bar = render(new IconTabBar({ items, selectedKey: "19" }), "width: 400px; display: none");
    vi.advanceTimersByTime(2000);
    vi.useRealTimers();
    bar.$().parent().show();
    await expect.poll(() => bar._getIconTabHeader().$("head").scrollLeft()).toBeGreaterThan(200);
  });

  test("the first, delayed scroll does not lead away from a tab that was selected meanwhile", () => {
    vi.useFakeTimers();
    const items = Array.from({ length: 20 }, (_, i) => new IconTabFilter({ key: `${i}`, text: "Week" }));
    // The clock stands still, so the key is set after rendering but before any delayed scroll,
    // which runs only when the timers advance.
    const bar = render(new IconTabBar({ items }), "width: 400px").setSelectedKey("19");
    vi.advanceTimersByTime(2000);
    expect(bar._getIconTabHeader().$("head").scrollLeft()).toBeGreaterThan(200);
  });
});

// Every test below runs once per direction. Multiplying by ahead turns a distance round, since
// scrollLeft runs from zero into negative numbers when text goes from right to left.
describe.for([
  { query: "", ahead: 1 },
  { query: "?qel-ui-rtl=true", ahead: -1 },
])("a strip that is dragged $query", ({ query, ahead }) => {
  async function showStrip(options: FrameOptions) {
    const frame = await bootFrame({ query, ...options });
    const Filter = frame.load("qel/m/IconTabFilter");
    const items = Array.from({ length: 12 }, (_, i) => new Filter({ key: `${i}`, text: `Week ${i}` }));
    const bar = new (frame.load("qel/m/IconTabBar"))({ items }).placeAt("content");
    frame.core.applyChanges();
    const header = bar._getIconTabHeader();
    // The class shows that the strip has found out it overflows; dragging or scrolling earlier
    // would prove nothing.
    await expect.poll(() => header.$().hasClass("qelMITBScrollForward")).toBe(true);
    return { bar, header, items };
  }

  test("on a phone a tap selects, and a drag only scrolls", async () => {
    const { bar, header, items } = await showStrip({ device: "phone" });
    await tap(items[1]);
    // The finger moves against the reading direction, which brings later tabs into view. It starts
    // on tab 2, so a drag mistaken for a tap would change the key from "1" to "2".
    await finger.drag(items[2], { x: -100 * ahead });
    await expect.poll(() => header.$().hasClass("qelMITBScrollBack")).toBe(true);
    expect(bar.getSelectedKey()).toBe("1");
  });

  test("on a phone a key brings its tab into view, and the last one hides the arrow", async () => {
    const { bar, header, items } = await showStrip({ device: "phone" });
    const isInView = ({ left, right }: DOMRect) => left >= 0 && right <= 360;
    bar.setSelectedKey("10");
    await expect.poll(() => isInView(items[10].$()[0].getBoundingClientRect())).toBe(true);
    // With twelve tabs, key 11 is the last one, so nothing is left to scroll to.
    bar.setSelectedKey("11");
    await expect.poll(() => header.$().hasClass("qelMITBNoScrollForward")).toBe(true);
  });

  test("on Windows 8 an arrow scrolls it by a step", async () => {
    const userAgent = "Mozilla/5.0 (Windows NT 6.2) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0 Safari/537.36";
    // The platform is a read-only property of the navigator, so a plain assignment would not
    // change it.
    const prepare = ({ navigator }: Window) => Object.defineProperty(navigator, "platform", { value: "Win32" });
    const { header } = await showStrip({ userAgent, prepare, width: 360 });
    await click(header.getDomRef("arrowScrollRight"));
    // It stays there although the selected tab comes into view a second after the first rendering.
    await new Promise((resolve) => setTimeout(resolve, 1000));
    // The same step of 264 pixels as in the overflow test, and -264 from right to left. Here the
    // scroll container moves, not the head.
    expect(header.$("scrollContainer").scrollLeft()).toBe(264 * ahead);
  });
});

test("scrolls to the selected tab when new data replaces the tabs and the key", async () => {
  const { load, core } = await bootFrame({ device: "phone" });
  const [Bar, Filter] = [load("qel/m/IconTabBar"), load("qel/m/IconTabFilter")];
  // For example, dataOf("new", 2) selects "new2" among the tabs "new0" to "new19". No key is
  // shared with the "old" data, so no tab can be matched by it.
  const dataOf = (prefix: string, selected: number) => ({
    key: prefix + selected,
    tabs: Array.from({ length: 20 }, (_, index) => ({ key: prefix + index })),
  });
  const model = new (load("qel/ui/model/json/JSONModel"))(dataOf("old", 19));
  const items = { path: "/tabs", template: new Filter({ key: "{key}", text: "Tab {key}" }) };
  const bar = new Bar({ selectedKey: "{/key}", items }).setModel(model).placeAt("content");
  const isInView = () => {
    // The selected item is read on each poll, because the new data brings another one.
    const { left, right } = boxOf(bar._getIconTabHeader().oSelectedItem);
    return left >= 0 && right <= boxOf(bar).right;
  };
  core.applyChanges();
  await expect.poll(isInView, { timeout: 5000 }).toBe(true);

  // The selection jumps from the last tab to the third, so the strip has to come back from its far
  // end.
  model.setData(dataOf("new", 2));
  core.applyChanges();
  await expect.poll(isInView).toBe(true);
});
