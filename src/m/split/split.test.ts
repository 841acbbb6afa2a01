/*
 * Checks a split container's page lists, and what a user sees of it on a tablet. The first group
 * runs with and without a phone, because on a phone both areas share one navigation container. In
 * the tablet group, `start` boots a frame for each test and returns the app with helpers that
 * measure, turn and read events. Slides and popovers end later than the call that starts them, so
 * a test listens first, then acts, and polls for what settles afterwards.
 */
import { describe, expect, it, vi } from "vitest";
import { next, recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, finger, keys, tap } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import Device from "../../kit/Device";
import JSONModel from "../../model/json/JSONModel";
import Bar from "../bar/Bar";
import type { SplitAppMode } from "../enums";
import Input from "../input/Input";
import Page from "../page/Page";
import Toolbar from "../toolbar/Toolbar";
import SplitApp from "./SplitApp";
import SplitContainer from "./SplitContainer";

const pages = (...ids: string[]) => ids.map((id) => owned(new Page(id)));
const idsOf = (controls: { getId(): string }[]) => controls.map((control) => control.getId()).join(" ");

describe.each([false, true])("the pages of a split container (phone: %s)", (phone) => {
  function create() {
    vi.spyOn(Device.system, "phone", "get").mockReturnValue(phone);
    const split = owned(
      new SplitContainer("split", { detailPages: pages("d1", "d2"), masterPages: pages("m1", "m2") }),
    );
    return { split, lists: () => `${idsOf(split.getMasterPages())}|${idsOf(split.getDetailPages())}` };
  }

  // Each row holds the expected lists as `master|detail`, and the change that leads to them.
  // `removeDetailPage("m1")` finds no such page among the details and leaves both lists alone,
  // while adding m1 to the details takes it out of the master list. Destroying a page, or putting
  // it into another page's content, bypasses the split container, so the wrapped `_removeChild` of
  // the navigation container has to update the list.
  it.each<[string, (split: SplitContainer) => unknown]>([
    ["m1 m2|d2", (split) => split.removeDetailPage(0)],
    ["m1 m2|d1 d2", (split) => split.removeDetailPage("m1")],
    ["m1 m2|", (split) => split.removeAllDetailPages()],
    ["|d1 d2", (split) => split.destroyMasterPages()],
    ["m2|d1 d2", (split) => split.getMasterPages()[0].destroy()],
    ["m2|d1 d2 m1", (split) => split.addDetailPage(split.getMasterPage("m1"))],
    ["m1 x m2|d1 d2", (split) => split.insertMasterPage(pages("x")[0], 1)],
    ["m1 m2|d1 d2", (split) => split.insertMasterPage(split.getMasterPage("m2"), 0)],
    ["m1|d1 d2", (split) => split.insertMasterPage(split.getMasterPage("m1"), 2).removeMasterPage(0)],
    ["m1 m2|d1", (split) => owned(new Page()).addContent(split.getDetailPage("d2"))],
  ])("become %s (%#)", (expected, change) => {
    const { split, lists } = create();
    change(split);
    // On a phone both fields hold the same container, so the pages are joined into a set, which
    // drops duplicates. It also ignores the order, which the lists have shown already.
    const held = new Set([...split._oMasterNav.getPages(), ...split._oDetailNav.getPages()]);
    expect(lists()).toBe(expected);
    expect(held).toEqual(new Set([...split.getMasterPages(), ...split.getDetailPages()]));
  });

  it("stay where somebody types while other bound pages come", async () => {
    const { split, lists } = create();
    const [a, b, c] = ["a", "b", "c"].map((name) => ({ name, text: "" }));
    const model = new JSONModel([a, b]);
    const template = new Page({ title: "{name}", content: new Input({ value: "{text}" }) });
    split.setModel(model).bindAggregation("detailPages", { path: "/", template });
    render(split, "height: 300px");
    const [, page] = split.getDetailPages();
    split.to(page.getId());
    await vi.waitFor(() => expect(page.getDomRef("title")?.checkVisibility()).toBe(true));
    await click(page.$().find("input")[0]);
    await keys("mi");
    // The records a and b are the same objects as before, but b moves from index 1 to 2. Its page
    // has to move along with the half-typed text instead of being built anew.
    model.setData([c, a, b]);
    flush();
    // Tab leaves the field, which writes its value to the model. If the field lost its text or
    // focus in between, b would not read `milk`.
    await keys("lk{Tab}");
    expect([c, a, b].map(({ text }) => text)).toEqual(["", "", "milk"]);
    // Two master and three detail pages make four pieces, since `|` joins the last master ID to
    // the first detail ID without a space.
    expect([lists().split(" ").length, split.getDetailPages()[2], split.getCurrentDetailPage()]).toEqual([
      4,
      page,
      page,
    ]);
  });

  it("are navigated in their own area, and cloned", () => {
    const { split } = create();
    const fired = recordEvents(split, "masterNavigate", "afterDetailNavigate");
    expect(split.getCurrentMasterPage()?.getId()).toBe("m1");
    split.to("m2").to("d2");
    // On a phone the shared container has one current page, so the master area reports d2 as well,
    // and neither area's event fires. Elsewhere each area keeps a current page of its own.
    expect([split.getCurrentPage(true)?.getId(), split.getCurrentPage()?.getId()]).toEqual([phone ? "d2" : "m2", "d2"]);
    expect(fired.map(([, { toId }]) => toId)).toEqual(phone ? [] : ["m2", "d2"]);
    expect(idsOf(owned(split.clone("c")).getDetailPages())).toBe("d1-c d2-c");
  });
});

it("lets a listener cancel a navigation, and refuses an opacity above 1", () => {
  const warnings = logged("warning");
  const app = render(new SplitApp({ detailPages: pages("a", "b"), detailNavigate: (event) => event.preventDefault() }));
  expect(app.to("b").getCurrentDetailPage()?.getId()).toBe("a");
  // The refused 1.5 must leave the 0 that was set before it; a value cut to the range would show
  // as 1.
  expect(app.setBackgroundOpacity(0).setBackgroundOpacity(1.5).$("BG").css("opacity")).toBe("0");
  expect(warnings).toEqual([expect.stringContaining("1.5 for SplitContainer")]);
  expect(app.setMasterButtonText("").getMasterButtonText()).toBe("Navigation");
});

it("gives a clone its own master button, and no copy of the original's", () => {
  // The master button sits in the page's header, which is cloned too. A copy of it beside the
  // clone's own button would make two.
  const split = render(new SplitContainer({ mode: "HideMode", detailPages: new Page({ customHeader: new Bar() }) }));
  expect(render(split.clone()).$().find("button")).toHaveLength(1);
});

describe("on a tablet", () => {
  // The default size is portrait, as it is taller than wide; a test passes [760, 700] to begin in
  // landscape.
  async function start(mode: SplitAppMode, [width, height] = [700, 760], query = "") {
    const frame = await bootFrame({ device: "tablet", width, height, query });
    const FramePage = frame.load("qel/m/Page");
    const app = new (frame.load("qel/m/SplitApp"))({
      mode,
      masterPages: new FramePage({ title: "Master" }),
      detailPages: [new FramePage("d1"), new FramePage("d2"), new FramePage("d3", { showNavButton: true })],
    }).placeAt("content");
    await expect.poll(() => app.$().css("overflow")).toBe("hidden");

    const fired = recordEvents(app, "beforeMasterOpen", "afterMasterOpen", "beforeMasterClose", "afterMasterClose");
    const leftOf = (part: string) => app.getDomRef(part)?.getBoundingClientRect().left;
    // Swaps width and height, so 700 by 760 becomes 760 by 700. The listener is attached before
    // the resize, or the event could pass unnoticed.
    async function turn() {
      const turned = next(app, "orientationChange");
      const { style } = frame.element;
      [style.width, style.height] = [style.height, style.width];
      await turned;
    }
    const hasButton = () => app.$("MasterBtn").is(":visible");
    // Reading the events also empties the list, so the next call tells only what has happened
    // since.
    return { frame, app, turn, leftOf, hasButton, events: () => fired.splice(0).map(([name]) => name) };
  }

  it("slides the master area in by button or swipe, and out by a tap beside it or Escape", async () => {
    const { app, leftOf, events } = await start("ShowHideMode");
    // At rest the overlay, 320 pixels wide, lies 10 pixels further out than its own width.
    expect([leftOf("Master"), leftOf("Detail"), app.isMasterShown()]).toEqual([-330, 0, false]);
    await Promise.all([next(app, "afterMasterOpen"), tap(app._oShowMasterBtn)]);
    // Rendering the area alone drops the class that holds it open, and `restore` has to put it
    // back for the left edge to return to 0.
    app._oMasterNav.rerender();
    await expect.poll(() => leftOf("Master")).toBe(0);
    await Promise.all([next(app, "afterMasterClose"), tap({ x: 500, y: 300 })]);
    expect(events()).toEqual(["beforeMasterOpen", "afterMasterOpen", "beforeMasterClose", "afterMasterClose"]);

    await Promise.all([next(app, "afterMasterOpen"), finger.drag({ x: 100, y: 300 }, { x: 200 })]);
    app._oShowMasterBtn?.focus();
    await Promise.all([next(app, "afterMasterClose"), keys("{Escape}")]);
  });

  it("finishes a slide that is reversed at once, and gives each slide its time", async () => {
    const { app } = await start("StretchCompressMode");
    await next(app.setMode("HideMode").showMaster(), "afterMasterOpen");
    // The opening slide begins while the closing one still runs. `endSlide` cancels the older
    // slide and clears both flags, so that its late end cannot mark the master area as closed.
    await next(app.hideMaster().showMaster(), "afterMasterOpen");

    const endedProperties: string[] = [];
    app
      .getDomRef("Master")
      ?.addEventListener("transitionend", ({ propertyName }) => endedProperties.push(propertyName));
    await next(app.hideMaster(), "afterMasterClose");
    await expect
      .poll(() => [app.$("Master").css("visibility"), endedProperties.at(-1)])
      .toEqual(["hidden", "transform"]);
    // A transition of `visibility` would send a `transitionend` of its own, apart from that of the
    // movement.
    expect(endedProperties).not.toContain("visibility");
  });

  it("hands the button from page to page, except to one with a way back", async () => {
    const { app, hasButton } = await start("HideMode");
    const goTo = (id: string) =>
      new Promise((resolve) => app.attachEventOnce("afterDetailNavigate", resolve).to(id, "show"));
    await goTo("d2");
    await expect.poll(hasButton).toBe(true);
    await goTo("d3");
    // `slideIn` sets `_bMasterOpening` before it returns, so the flag can be read at once, without
    // waiting for a slide that must not come.
    app.onswiperight();
    expect([hasButton(), app._bMasterOpening]).toEqual([false, false]);
  });

  it("follows the orientation", async () => {
    const { turn, leftOf, hasButton, events } = await start("ShowHideMode", [760, 700]);
    expect([leftOf("Detail"), hasButton()]).toEqual([320, false]);
    await turn();
    await expect.poll(hasButton).toBe(true);
    await turn();
    await expect.poll(hasButton).toBe(false);
    expect(events()).toEqual(["beforeMasterClose", "afterMasterClose", "beforeMasterOpen", "afterMasterOpen"]);
  });

  it("leaves the details half of a narrow window", async () => {
    const { leftOf } = await start("StretchCompressMode", [620, 700]);
    // The usual 320 pixels for the master area would leave the details only 300 of 620, so each
    // gets 310.
    expect(leftOf("Detail")).toBe(310);
  });

  it("takes the master area out of an open popover when turned", async () => {
    const { app, turn, leftOf, hasButton } = await start("PopoverMode");
    await Promise.all([next(app, "afterMasterOpen"), click(app._oShowMasterBtn)]);
    expect(app.$("Popover").text()).toContain("Master");
    await Promise.all([next(app, "afterMasterClose"), turn()]);
    await expect.poll(() => [leftOf("Master"), leftOf("Detail"), hasButton()]).toEqual([0, 320, false]);
  });

  it("opens and closes the popover by its button, also across a navigation", async () => {
    const { app, events, hasButton } = await start("PopoverMode");
    await Promise.all([next(app, "afterMasterOpen"), tap(app._oShowMasterBtn)]);
    // The second tap hits the button while the popover is open and must only close it; a reopening
    // would add to the four events.
    await Promise.all([next(app, "afterMasterClose"), tap(app._oShowMasterBtn)]);
    expect(events()).toEqual(["beforeMasterOpen", "afterMasterOpen", "beforeMasterClose", "afterMasterClose"]);

    await next(app.showMaster(), "afterMasterOpen");
    const closed = next(app, "afterMasterClose");
    app.to("d2", "show").hideMaster();
    await closed;
    await expect.poll(hasButton).toBe(true);
  });

  it("has the popover render apart from the container", async () => {
    const { frame, app } = await start("PopoverMode");
    // A rendering replaces the element, so `isConnected` tells whether the detail area has been
    // rendered again.
    const detail = app.getDomRef("Detail");
    app.getCurrentMasterPage()?.invalidate();
    frame.core.applyChanges();
    expect(detail?.isConnected).toBe(true);

    await next(app.showMaster(), "afterMasterOpen");
    app.invalidate();
    frame.core.applyChanges();
    expect([detail?.isConnected, app._oPopOver?.isOpen()]).toEqual([false, true]);
  });

  it.each(["no header", "no page"])("opens the popover over a detail area with %s", async (kind) => {
    const { frame, app } = await start("PopoverMode");
    // Neither page offers a header for the button to stand in, so the popover has to find its
    // place without one.
    const detail =
      kind === "no page" ? new (frame.load("qel/m/Text"))() : new (frame.load("qel/m/Page"))({ showHeader: false });
    app.destroyDetailPages().addDetailPage(detail);
    frame.core.applyChanges();
    await next(app.showMaster(), "afterMasterOpen");
    const { top, left, height } = app.getDomRef("Master")!.getBoundingClientRect();
    expect([top >= 0, left >= 0, left < 50, height > 500]).toEqual([true, true, true, true]);
    await next(app.hideMaster(), "afterMasterClose");
  });

  it("has the button follow the changes of the page's header", async () => {
    const { frame, app, hasButton } = await start("ShowHideMode");
    const page = app.to("d3", "show").getCurrentDetailPage() as Page;
    const [Bar, Toolbar] = [frame.load("qel/m/Bar"), frame.load("qel/m/Toolbar")];
    const back = new (frame.load("qel/m/Button"))({ type: "Back", visible: false });
    // The steps build on each other, and each notes whether the button is then shown. A `Back`
    // button in a custom header counts as a way back only while it is visible. The second step
    // leaves `showNavButton` on, which does not count under a custom header, so the last step
    // turns it off before the standard header returns.
    const changes: [() => unknown, boolean][] = [
      [() => page.setShowNavButton(false), true],
      [() => page.setShowNavButton(true), false],
      [() => page.setCustomHeader(new Bar({ contentLeft: back })), true],
      [() => back.setVisible(true), false],
      [() => back.setVisible(false), true],
      [() => page.destroyCustomHeader().setCustomHeader(new Toolbar()), true],
      [() => page.setShowNavButton(false).setCustomHeader(null), true],
    ];
    for (const [change, expected] of changes) {
      change();
      frame.core.applyChanges();
      await expect.poll(() => [hasButton(), app._bDetailNavButton]).toEqual([expected, !expected]);
    }
  });

  it("keeps the button when a way back is asked for during a slide", async () => {
    const { app, hasButton } = await start("HideMode");
    const ended = recordEvents(app, "afterDetailNavigate");
    app.to("d2").to("d1");
    await expect.poll(() => [ended.length, hasButton()]).toEqual([2, true]);
  });

  it("hands the button on within a navigation container in the detail area", async () => {
    const { frame, app, hasButton } = await start("ShowHideMode");
    const FramePage = frame.load("qel/m/Page");
    const inner = new (frame.load("qel/m/NavContainer"))({ pages: [new FramePage(), new FramePage("second")] });
    app.addDetailPage(inner).to(inner, "show");
    frame.core.applyChanges();
    // This navigation happens inside `inner`, while the app's own detail area stays on the same
    // page.
    inner.to("second", "show");
    await expect.poll(hasButton).toBe(true);
  });

  it("has the master area on the right in a right-to-left page", async () => {
    const { app, leftOf, turn } = await start("ShowHideMode", [760, 700], "?qel-ui-rtl=true");
    // Mirrored, the master area begins at 760 - 320 = 440. After the turn the window is 700 wide:
    // closed, the area rests at 710, 10 pixels past the edge, and open it begins at 380.
    expect([leftOf("Master"), leftOf("Detail")]).toEqual([440, 0]);
    await turn();
    expect(leftOf("Master")).toBe(710);
    await next(app.showMaster(), "afterMasterOpen");
    await expect.poll(() => leftOf("Master")).toBe(380);
  });

  it("changes the mode without rendering the detail area, even if its header renders while the button fades", async () => {
    const { app, leftOf, hasButton } = await start("PopoverMode");
    const detail = app.getDomRef("Detail");
    // Invalidating the button's parent makes the header render while the button is on its way out,
    // which must not bring the button back.
    app.setMode("StretchCompressMode")._oShowMasterBtn?.getParent()?.invalidate();
    await expect.poll(hasButton).toBe(false);
    expect([leftOf("Master"), leftOf("Detail"), detail?.isConnected]).toEqual([0, 320, true]);
  });
});

it("the master button works in a disabled toolbar", async () => {
  // A disabled toolbar disables the controls in it, and the master button has to be exempt from
  // that.
  const page = new Page({ customHeader: new Toolbar({ enabled: false }) });
  const split = render(
    new SplitContainer({ mode: "HideMode", masterPages: pages("m"), detailPages: [page] }),
    "height: 300px",
  );
  await expect.poll(() => split._oShowMasterBtn?.getDomRef()).toBeTruthy();
  const opened = next(split, "afterMasterOpen");
  await click(split._oShowMasterBtn);
  await opened;
});
