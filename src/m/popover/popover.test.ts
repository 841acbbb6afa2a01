/*
 * Drives real popovers in a browser page and checks the events they fire, where they stand, what
 * has the focus and what survives a rendering. A case opens a popover at a button, starts
 * recording its events once it is open, and then clicks, types or moves the opener. Sizes come
 * from blocks of known pixels, so that expected positions can be calculated. Cases that need a
 * phone, right-to-left mode or a page of their own boot a frame and take their classes from it.
 * Whatever a case changes on the shared page, such as the scroll position or a static flag, it has
 * to put back.
 */
import { describe, expect, it, onTestFinished } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, tap } from "../../../test/support/input";
import { eventsOf } from "../../../test/support/popups";
import { flush, logged, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import type Control from "../../core/Control";
import HTML from "../../core/html/HTML";
import XMLView from "../../core/mvc/XMLView";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import Dialog from "../dialog/Dialog";
import VBox from "../flexBox/VBox";
import Input from "../input/Input";
import InstanceManager from "../instanceManager/InstanceManager";
import StandardListItem from "../list/items/StandardListItem";
import List from "../list/List";
import NavContainer from "../navigation/NavContainer";
import ObjectHeader from "../objectHeader/ObjectHeader";
import Page from "../page/Page";
import Column from "../table/Column";
import Table from "../table/Table";
import Text from "../text/Text";
import Popover, { type Opener } from "./Popover";

type Settings = SettingsOf<"qel.m.Popover">;

/**
 * Gives content that cannot wrap or shrink, so that a popover around it has a predictable size.
 */
const block = (width: number, height: number) =>
  new HTML({ content: `<div style="width: ${width}px; height: ${height}px"></div>` });
const openerAt = (css = "left: 100px; top: 200px") => render(new Button({ text: "Open" }), `position: fixed; ${css}`);
const boxOf = (popover: Popover, part?: string) => popover.getDomRef(part)!.getBoundingClientRect();
/**
 * Measures the node that the popover itself takes for its opener, anew at each call, so a
 * comparison after a move sees the current place.
 */
const anchorOf = (popover: Popover) => popover._getOpenByDomRef()!.getBoundingClientRect();
const middleOf = ({ left, right, top, bottom }: DOMRect) => ({ x: (left + right) / 2, y: (top + bottom) / 2 });

/**
 * The default opener is a new button for each call. Waiting starts after openBy has returned, so
 * this suits openings that end later; where all events fire within the call, as in the _bIE9 case,
 * the popover has to be opened by hand.
 */
async function open(settings?: Settings, opener: Opener = openerAt()): Promise<Popover> {
  const popover = owned(new Popover(settings)).openBy(opener);
  await next(popover, "afterOpen");
  return popover;
}

describe("opening and closing", () => {
  it("stays at a click on itself or its opener, and closes at one outside", async () => {
    const opener = openerAt();
    const popover = await open({ content: block(100, 100) }, opener);
    // Recording starts after the opening, so an empty list means that nothing has happened since.
    const fired = eventsOf(popover);
    // Opening again at the same opener, or at null, while the popover is open has to change
    // nothing and still return the popover for the click.
    await click(popover.openBy(opener).openBy(null));
    await click(opener);
    expect([fired, InstanceManager.isPopoverOpen(popover)]).toEqual([[], true]);
    await click({ x: 5, y: 5 });
    await expect.poll(() => fired).toEqual(["beforeClose", "afterClose"]);
    expect(InstanceManager.hasOpenPopover()).toBe(false);
  });

  it("blocks the page instead when it is made modal", async () => {
    const popover = (await open()).setModal(true);
    const fired = eventsOf(popover);
    await click({ x: 5, y: 5 });
    // The topmost element at a free point of the page is now the block layer, which is why the
    // click reached nothing that could close the popover.
    expect([fired, document.elementFromPoint(5, 5)?.id]).toEqual([[], "qel-ui-blocklayer-popup"]);
  });

  it.each([
    ["a popover", () => new Popover()],
    ["a dialog", () => new Dialog()],
  ])("lets the user type in %s without waiting for the animation", async (_name, create) => {
    const popup = owned(create()).addContent(new Input()).addContent(new Input());
    const fired = eventsOf(popup);
    // Hides the imported helper of the same name within this case. This field lies outside the
    // popup and has to stay empty, which shows that no key went to the page.
    const next = render(new Input());
    const open = () => (popup instanceof Dialog ? popup.open() : popup.openBy(opener));
    const opener: Button = render(new Button({ text: "Open", press: open }));
    // Its own animation never ends, so that only the keys can complete the opening.
    popup.oPopup!.setAnimations((root) => void root.show());
    opener.focus();
    // The keys follow without any wait for afterOpen. "ab" has to land in the first field, the Tab
    // has to lead to the second, and the opening has to count as complete although the animation
    // never reports its end.
    await keys("{Enter}");
    await keys("ab{Tab}cd{Tab}");
    const fields = [...(popup.getContent() as Input[]), next];
    expect([fields.map((field) => field.getValue()), fired]).toEqual([
      ["ab", "cd", ""],
      ["beforeOpen", "afterOpen"],
    ]);
  });

  it.each([
    ["a popover", () => new Popover()],
    ["a dialog", () => new Dialog()],
  ])("leaves the keys in a field of %s that was clicked during the opening", async (_name, create) => {
    const [first, second] = [new Input(), new Input()];
    const popup = owned(create()).addContent(first).addContent(second);
    // Holds the animation's end callback, so that the case decides when the opening finishes.
    // Until the animation starts, calling it does nothing.
    let endOpening = () => {};
    popup.oPopup?.setAnimations((root, _duration, done) => {
      root.css("display", "block");
      endOpening = done;
    });
    if (popup instanceof Popover) popup.openBy(openerAt());
    else popup.open();
    await click(second);
    await keys("12");
    endOpening();
    // The focus set by the click has to survive two events that could move it: the end of the
    // opening, and the rendering below.
    await keys("34");
    popup.invalidate();
    flush();
    await keys("56");
    // The order of the digits matters too: "561234" would mean that the rendering had kept the
    // focus but put the caret back to the start.
    expect([first, second].map((field) => field.getDomRef<HTMLInputElement>("inner")?.value)).toEqual(["", "123456"]);
  });

  it("moves to another opener by closing first", async () => {
    const popover = await open();
    const fired = eventsOf(popover);
    const other = openerAt("left: 100px; top: 20px");
    expect((await next(popover.openBy(other), "afterOpen")).openBy).toBe(other);
    // The popover was fully open when it was sent elsewhere, so the whole closing comes before the
    // first event of the new opening.
    expect(fired).toEqual(["beforeClose", "afterClose", "beforeOpen", "afterOpen"]);
  });

  it("waits out a closing, and still reports the next one", async () => {
    const opener = openerAt();
    const popover = await open({}, opener);
    const fired = eventsOf(popover);
    await next(popover.close().openBy(opener), "afterOpen");
    await next(popover.close(), "afterClose");
    // Here the closing was already running when openBy was called, so beforeOpen is reported
    // before that closing's afterClose. The last two events belong to the second closing, which
    // must not be swallowed by the first.
    expect(fired).toEqual(["beforeClose", "beforeOpen", "afterClose", "afterOpen", "beforeClose", "afterClose"]);
    expect(InstanceManager.hasOpenPopover()).toBe(false);
  });

  it.each(["open", "closing"])(
    "does not move to another opener if it is closed before that (while %s)",
    async (state) => {
      const popover = await open();
      if (state === "closing") popover.close();
      // The close call comes while the move to the new opener is still pending, and has to cancel
      // it. Otherwise the popover would open again after afterClose, which the check of
      // _isReopening would show.
      popover.openBy(openerAt()).close();
      await next(popover, "afterClose");
      expect([popover.isOpen(), popover._isReopening()]).toEqual([false, false]);
    },
  );

  it("comes and goes within the call while _bIE9 is set, and stays hidden through later changes", () => {
    // The flag is static and would change the popovers of later cases, so it is put back even if
    // this one fails.
    Popover._bIE9 = true;
    onTestFinished(() => void (Popover._bIE9 = false));
    const popover = new Popover();
    const opener = openerAt().addDependent(popover);
    const fired = eventsOf(popover);
    // Content added after the closing calls for a rendering, and flush carries it out; that must
    // not bring the popover back into view. No event is awaited, since all four have to be fired
    // within the calls.
    popover.openBy(opener).close().addContent(block(10, 10));
    flush();
    expect(fired).toEqual(["beforeOpen", "afterOpen", "beforeClose", "afterClose"]);
    expect(popover.getDomRef()).not.toBeVisible();
  });

  it("keeps the popover open from which it was opened", async () => {
    const inner = new Button({ text: "More" });
    const outer = await open({ content: inner });
    const fired = eventsOf(outer);
    // The click lands in the inner popover, which is opened from a button inside the outer one.
    // The outer popover has to treat it as a click within itself.
    await click(await open({ placement: "Vertical", content: block(50, 50) }, inner));
    expect(fired).toEqual([]);
  });

  it("refuses an opener that is not rendered", () => {
    const errors = logged("error");
    const popover = owned(new Popover("hint")).openBy(owned(new Button()));
    expect(popover.isOpen()).toBe(false);
    expect(errors).toEqual(["qel.m.Popover id = hint: is opened by a control which isn't rendered yet."]);
  });
});

describe("placement", () => {
  it.each([
    ["Vertical", "left: 0; top: 0", "Up"],
    ["Vertical", "right: 0; bottom: 0", "Down"],
    ["Horizontal", "left: 0; top: 40%", "Left"],
    ["Auto", "right: 0; top: 40%", "Right"],
  ] as const)("%s at %s fits long content into a scrolled window", async (placement, css, arrow) => {
    // The tall block makes the page scrollable. Scrolled by 2000 px, page and window coordinates
    // differ by that much, so a mix-up of the two would put the popover far off.
    render(block(10, 4000));
    scrollTo(0, 2000);
    onTestFinished(() => scrollTo(0, 0));
    const popover = await open({ placement, content: block(150, 2000) }, openerAt(css));

    const { left, top, right, bottom } = boxOf(popover);
    // At the left, right and bottom at least 10 px have to stay free; adding 8 to the top lowers
    // that demand to 2 px there.
    expect(Math.min(left, innerWidth - right, innerHeight - bottom, top + 8)).toBeGreaterThanOrEqual(10);
    expect(boxOf(popover, "cont").bottom).toBeCloseTo(bottom, 0);
    expect(popover.getDomRef("arrow")).toHaveClass(`qelMPopoverArr${arrow}`);
    const axis = placement === "Vertical" ? "x" : "y";
    // A popover above or below its opener is compared in x, one beside it in y. The precision of
    // -0.4 allows a difference of 10^0.4 / 2, about 1.26 px, where 0 would allow 0.5 px.
    expect(middleOf(boxOf(popover, "arrow"))[axis]).toBeCloseTo(middleOf(anchorOf(popover))[axis], -0.4);
  });

  it.each([
    ["left: 0; top: 45%", "Right"],
    ["left: 45%; bottom: 0", "Top"],
  ])("at %s takes the side that shows most of content that fits nowhere", async (css, side) => {
    // With 3000 px both ways the content has to be cut on any side of a smaller window, so the
    // choice rests on how much of it stays visible.
    const popover = await open({ placement: "Auto", content: block(3000, 3000) }, openerAt(css));
    expect(popover._oCalcedPos).toBe(side);
  });

  it.each([
    ["Right", "right: 0; top: 200px", 80, "Left"],
    ["Left", "left: 0; top: 0", 80, "Right"],
    ["Bottom", "right: 0; bottom: 0", 80, "Top"],
    ["Top", "left: 0; top: 0", 80, "Bottom"],
    ["Top", "left: 0; top: 150px", 80, "Bottom"],
    ["Right", "left: 0; top: 500px", 1000, "Top"],
  ] as const)("%s of an opener at %s, %i px wide, opens at the %s", async (placement, css, width, side) => {
    const opener = openerAt(css).setWidth(`${width}px`);
    const popover = await open({ placement, title: "Details", content: [new Input(), block(300, 1500)] }, opener);
    const [box, anchor] = [boxOf(popover), anchorOf(popover)];
    const room = [box.left, box.top, innerWidth - box.right, innerHeight - box.bottom];
    // Takes the largest of the four signed distances, which is the one on the side where the
    // popover stands. For an opener from 100 to 180 px and a popover from 198 to 498 px, the right
    // side gives 198 - 180 = 18 and the left side 100 - 498 = -398.
    const gap = Math.max(
      anchor.left - box.right,
      box.left - anchor.right,
      anchor.top - box.bottom,
      box.top - anchor.bottom,
    );
    // The zero scroll positions show that neither the opening nor the focus in the input has
    // scrolled the window.
    expect([popover._oCalcedPos, Math.min(...room) > 0, Math.round(gap), scrollX, scrollY]).toEqual([
      side,
      true,
      18,
      0,
      0,
    ]);
  });

  it("leaves the side that was asked for if only another has room for all that stands in a row", async () => {
    // The block keeps its 600 px, so a narrower side would cut it. The full width at the bottom
    // shows that the popover changed sides rather than shrank.
    const popover = await open({ content: block(600, 50) }, openerAt("left: 500px; top: 200px"));
    expect([popover._oCalcedPos, boxOf(popover).width]).toEqual(["Bottom", 600]);
  });

  it("stops at a width that can be read, except for what cannot be narrower", async () => {
    const widthWith = async (content: Control) => boxOf(await open({ placement: "Bottom", content })).width;
    // Text can wrap, so it stops at 640 px, while the block of 800 px below goes beyond that limit
    // because it has no narrower form.
    expect(await widthWith(new Text({ text: "Your order has left our warehouse. ".repeat(9) }))).toBe(640);
    expect(await widthWith(block(800, 50))).toBe(800);
  });

  it("leaves a side at which a table would have to be scrolled", async () => {
    // The single-word headers do not wrap, which gives the table a least width. The popover has to
    // compare that with the room at a side, although the table could scroll there.
    const columns = Array.from({ length: 3 }, () => new Column({ header: new Text({ text: "Manufacturer" }) }));
    const popover = await open({ content: new Table({ columns }) }, openerAt("left: 600px; top: 200px"));
    expect(popover._oCalcedPos).toBe("Left");
  });

  it("fills the room that its footer needs beyond the width that was set", async () => {
    const popover = await open({ contentWidth: "300px", content: block(50, 50), footer: block(500, 40) });
    // The footer of 500 px outweighs the content width of 300 px, and the content has to widen
    // with it instead of leaving a gap beside it.
    expect([boxOf(popover).width, boxOf(popover, "cont").width]).toEqual([500, 500]);
  });

  it.each(["", "100%"])("keeps off its opener when the window makes its content wrap (%j)", async (contentWidth) => {
    // The two spans are together 10 px narrower than the window. In a window of 1000 px they take
    // 990 px, more than the 980 px between margins of 10 px, so they wrap and need 180 px of
    // height instead of 90. A position worked out from the height before wrapping would cover the
    // opener.
    const half = `<span style="display: inline-block; width: ${innerWidth / 2 - 5}px; height: 90px"></span>`;
    const content = new HTML({ content: `<div>${half.repeat(2)}</div>` });
    const popover = await open({ placement: "Top", contentWidth, content }, openerAt("left: 400px; bottom: 0"));
    expect(anchorOf(popover).top - boxOf(popover).bottom).toBeCloseTo(18, 0);
  });

  it("keeps off its opener when the window changes before it has faded in", async () => {
    // Does not use the open helper, because the window change has to come before afterOpen.
    const popover = owned(new Popover({ content: block(300, 100) })).openBy(openerAt("right: 100px; top: 200px"));
    popover._onOrientationChange();
    await next(popover, "afterOpen");
    expect(popover._oCalcedPos).toBe("Left");
  });

  it("has the least width that a style of the application gives it", async () => {
    const style = document.head.appendChild(document.createElement("style"));
    style.textContent = ".wide { min-width: 300px }";
    const popover = await open({ title: "Order", content: block(50, 50) });
    // An inline min-width on the popover's root would override this class. Measuring sets one to 0
    // for a moment, in uncutSize, and has to put the former value back for this width to hold.
    popover.addStyleClass("wide");
    expect(boxOf(popover).width).toBe(300);
    style.remove();
  });

  it("is as wide as its title, but not wider than the room beside its opener", async () => {
    const title = "Orders and deliveries of the month";
    const opener = openerAt("left: 0; top: 200px");
    const popover = await open({ title, content: block(50, 50) }, opener);
    const node = popover._headerTitle!.getDomRef()!;
    // A difference of 0 means that no part of the title is cut off.
    await expect.poll(() => node.scrollWidth - node.clientWidth).toBe(0);

    // Leaves 300 px beside the opener. Less the gap of 18 px and the margin of 10 px, 272 px
    // remain for the popover, however long its title is.
    opener.getDomRef()!.style.width = `${innerWidth - 300}px`;
    popover._onOrientationChange();
    expect(boxOf(popover).right).toBeLessThanOrEqual(innerWidth - 10);
    expect(boxOf(popover).left - anchorOf(popover).right).toBeCloseTo(18, 0);
  });

  it("covers an opener that leaves no room on any side", async () => {
    const popover = await open({ content: block(300, 300) }, openerAt("inset: 0").setWidth("100%"));
    // The node is stretched only after the opening, so the call below has to work out the position
    // again for an opener that now fills the window.
    popover._getOpenByDomRef()!.style.height = `${innerHeight}px`;
    popover._onOrientationChange();
    expect(boxOf(popover)).toMatchObject({ width: 300, height: boxOf(popover, "cont").height + 48 });
  });

  it("closes when a resize finds its opener out of view", async () => {
    const opener = openerAt();
    // With following switched off, moving the opener does not close the popover by itself, so a
    // closing can come only from the resize check.
    const popover = (await open({}, opener)).setFollowOf(false);
    const fired = eventsOf(popover);
    // The first call, with the opener still in view, shows that a resize alone is no reason to
    // close.
    popover._onOrientationChange();
    expect(fired).toEqual([]);
    opener.$().parent().css("top", -200);
    popover._onOrientationChange();
    await expect.poll(() => fired).toEqual(["beforeClose", "afterClose"]);
  });

  it("leaves room for the arrow, and applies offsets at once", async () => {
    const popover = await open({ placement: "Bottom", content: block(100, 40) });
    const before = boxOf(popover);
    expect(before.top).toBeCloseTo(anchorOf(popover).bottom + 18, 0);
    // The boxes are read right after the setters, without a wait, so both offsets have to take
    // effect within the calls.
    const after = boxOf(popover.setOffsetX(10).setOffsetY(-5));
    expect([after.left - before.left, after.top - before.top].map(Math.round)).toEqual([10, -5]);
  });

  it("follows a small move of its opener, and closes at a large one", async () => {
    const opener = openerAt();
    const popover = await open({}, opener);
    const { top } = boxOf(popover);
    opener.$().parent().css("top", 220);
    await expect.poll(() => boxOf(popover).top).toBeCloseTo(top + 20, 0);
    // The first move, from 200 to 220 px, was followed; this one, by 40 px more, has to close the
    // popover.
    opener.$().parent().css("top", 260);
    await next(popover, "afterClose");
  });

  it("stays open at an opener that moves far because the window is widened", async () => {
    // Right-to-left mode puts the button at the right edge, so widening the frame carries it along
    // by a large distance. Classes come from load because they have to belong to the frame's
    // window, not to the one running the case.
    const { element, load, core } = await bootFrame({ config: { libs: "qel.m" }, query: "?qel-ui-rtl=true" });
    const opener = new (load("qel/m/Button"))({ text: "Open" }).placeAt("content");
    core.applyChanges();
    const popover = new (load("qel/m/Popover"))({ placement: "Bottom" }).openBy(opener);
    await next(popover, "afterOpen");
    element.style.width = "1200px";
    load("qel/ui/core/Popup").checkDocking.call(popover.oPopup!);
    // The frame is 1200 px wide and the margin 10 px, so the popover's right edge has to be at
    // 1190 px.
    expect([popover.oPopup!.getOpenState(), boxOf(popover).right]).toEqual(["OPEN", 1190]);
  });

  it("leaves the focus in the next field when it closes", async () => {
    const [opener, other] = [openerAt(), openerAt()];
    opener.focus();
    const popover = await open({}, opener);
    other.focus();
    popover.close();
    expect(document.activeElement).toBe(other.getFocusDomRef());
  });

  it("keeps the place in long content while it follows", async () => {
    const opener = openerAt();
    const popover = await open({ placement: "Bottom", content: block(100, 2000) }, opener);
    // Following works out the position again, and the content's scroll position of 300 px has to
    // outlast that.
    const { top } = boxOf(popover);
    popover.getScrollDelegate()!.scrollTo(0, 300);
    opener.$().parent().css("top", 220);
    await expect.poll(() => boxOf(popover).top).toBeCloseTo(top + 20, 0);
    expect(popover.$("cont").scrollTop()).toBe(300);
  });

  it("gives the page no scroll bars, and so no other width, until it fits the window", async () => {
    const { load, core, document, window } = await bootFrame({ config: { libs: "qel.m" } });
    const opener = new (load("qel/m/Button"))({ text: "Open" }).placeAt("content");
    core.applyChanges();
    const content = new (load("qel/m/Text"))({ text: "Line\n".repeat(100) });
    const popover = new (load("qel/m/Popover"))({ content });
    const heights: number[] = [];
    const setArrow = popover._fnSetArrowPosition;
    // Records the height of the page each time the arrow is placed, then does the original work.
    // The heights thus show states in the middle of the positioning that would be gone once openBy
    // returns.
    popover._fnSetArrowPosition = () => {
      heights.push(document.documentElement.scrollHeight);
      setArrow();
    };
    popover.openBy(opener);
    // Comparing with a list of one value also proves that the arrow was placed at all, since no
    // call would give an empty list. A larger height at any call would mean that the popover had
    // made the page scrollable.
    expect([...new Set(heights)]).toEqual([window.innerHeight]);
    expect(getComputedStyle(popover.getDomRef()!).position).toBe("absolute");
  });

  it("mirrors its side in right-to-left mode", async () => {
    const { load, core, document } = await bootFrame({ config: { libs: "qel.m" }, query: "?qel-ui-rtl=true" });
    const opener = new (load("qel/m/Button"))({ text: "Open" }).placeAt("content");
    core.applyChanges();
    // The padding leaves room beside the button, so that the mirrored side is not given up for
    // lack of space.
    document.body.style.padding = "200px";
    const popover = new (load("qel/m/Popover"))().openBy(opener);
    await next(popover, "afterOpen");
    expect(boxOf(popover).right).toBeCloseTo(anchorOf(popover).left - 18, 0);
    // The arrow begins where the popover ends, on the side towards the opener.
    expect(boxOf(popover, "arrow").left).toBeCloseTo(boxOf(popover).right, 0);
  });
});

describe("header, focus and content", () => {
  it("begins at the top, also if the first thing to focus is far below, but goes to a named one", async () => {
    const link = new Button();
    const popover = await open({ placement: "Bottom", content: [block(200, 1500), link] });
    // The button below the block of 1500 px has the focus, yet the content is not scrolled to it.
    // Once it is named as initial focus, the next opening has to scroll to it.
    expect([document.activeElement, popover.$("cont").scrollTop()]).toEqual([link.getDomRef(), 0]);
    await next(popover.setInitialFocus(link).close(), "afterClose");
    await next(popover.openBy(openerAt()), "afterOpen");
    expect(popover.$("cont").scrollTop()).toBeGreaterThan(1000);
  });

  it("on a phone focuses no field by itself, whose calendar would open", async () => {
    const { load, document } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const picker = new (load("qel/m/DatePicker"))();
    const popover = new (load("qel/m/Popover"))({ content: picker }).openBy(document.getElementById("content"));
    await next(popover, "afterOpen");
    // The popover's root takes the focus instead of the field. The undefined comes from the
    // optional call and means that the picker has not even created its calendar popup; a closed
    // one would not pass.
    expect([document.activeElement?.id, picker._oPopup?.isOpen()]).toEqual([popover.getId(), undefined]);
  });

  it("finds a page through a view, and leaves the scrolling to it", async () => {
    const viewContent = '<View xmlns="qel.ui.core.mvc"><Page xmlns="qel.m"/></View>';
    const popover = await open({ content: new XMLView({ viewContent }) });
    expect(popover.getDomRef()).toHaveClass("qelMPopoverPage", "qelMPopoverWithHeaderCont");
    // The page scrolls its own content, so a second scroll pane around it must not exist.
    expect(popover.getScrollDelegate()).toBeUndefined();
  });

  it("replaces header buttons without destroying them, clones them, and ignores an empty title", () => {
    // The first button is registered for cleanup by itself, because it no longer belongs to the
    // popover after it is replaced.
    const [former, current] = [owned(new Button()), new Button({ text: "Done" })];
    const popover = owned(new Popover({ beginButton: former }))
      .setTitle("{a}")
      .setTitle("")
      .setBeginButton(current);
    expect([former.getParent(), former.bIsDestroyed, current.getType()]).toEqual([undefined, undefined, "Transparent"]);
    expect(popover._headerTitle?.getText()).toBe("{a}");
    expect(owned(popover.clone()).getBeginButton()?.getProperty("text")).toBe("Done");
    // The button moves from the left area of the bar to the right one. The begin place then has to
    // report null, although the popover's field for it was not reset.
    popover.setEndButton(current);
    expect([popover.getBeginButton(), popover.getEndButton()]).toEqual([null, current]);
  });

  it("cycles the focus, keeps it across a rendering, and gives it back after Escape", async () => {
    const opener = openerAt();
    opener.focus();
    const [first, last] = [new Button({ text: "Back" }), new Button({ text: "Last" })];
    const popover = await open({ beginButton: first, content: last }, opener);
    expect(first.getDomRef()).toHaveFocus();
    // Going back from the first button leads to the sentinel before it, from which wrapFocus sends
    // the focus to the last one. The rendering in between must not lose that position.
    await keys("{Shift>}{Tab}{/Shift}");
    popover.rerender();
    expect(last.getDomRef()).toHaveFocus();
    await keys("{Tab}");
    expect(first.getDomRef()).toHaveFocus();
    // The wait has to be set up before the key is pressed; an event fired while the keys are still
    // being sent would otherwise be missed.
    await Promise.all([next(popover, "afterClose"), keys("{Escape}")]);
    expect(opener.getDomRef()).toHaveFocus();
  });

  it("keeps the keys that were meant for a removed field from its neighbour", async () => {
    const [neighbour, field] = [new Input(), new Input()];
    const popover = await open({ content: [neighbour, field] });
    field.focus();
    field.destroy();
    popover.rerender();
    await keys("ab");
    // The keys must not go to the field that is left, and the loss of the focused field must not
    // close the popover as if the user had gone elsewhere.
    expect([neighbour.$().find("input").val(), popover.isOpen()]).toEqual(["", true]);
  });

  it("gives the focus back to the part of a control that opened it", async () => {
    const header = render(new ObjectHeader({ title: "Order 17", titleActive: true, icon: "qel-icon://cart" }));
    const popover = owned(new Popover({ content: new Button({ text: "Copy" }) }));
    // Opens at the title's node, not at the control, so the focus has to return to that node
    // rather than to the header as a whole.
    header.attachTitlePress((event) => popover.openBy(event.getParameter("domRef")!));
    const title = header.$().find("[tabindex=0]")[0];
    title.focus();
    await Promise.all([next(popover, "afterOpen"), keys("{Enter}")]);
    await Promise.all([next(popover, "afterClose"), keys("{Escape}")]);
    expect(title).toHaveFocus();
  });

  it("leaves the scrolling to a navigation container, and stays open through its navigations", async () => {
    const pages = [new Page({ content: new Button({ text: "Next" }) }), new Page({ showHeader: false })];
    const container = new NavContainer({ pages });
    const popover = await open({ showHeader: false, content: container });
    expect(popover.getScrollDelegate()).toBeUndefined();
    expect(popover.getDomRef()).toHaveClass("qelMPopoverNav", "qelMPopoverWithHeaderCont");
    await next(container.to(pages[1]), "afterNavigate");
    // The button that could hold the focus is on the page that is now hidden, so PageWatch moves
    // the focus to the popover itself. The class goes because the new page shows no header.
    expect(popover.getDomRef()).toHaveFocus();
    expect(popover.getDomRef()).not.toHaveClass("qelMPopoverWithHeaderCont");
  });
});

it("holds a scroll pane that is out of the flow at its size", async () => {
  // An absolutely positioned pane adds nothing to the size of what surrounds it, so the popover
  // has to give its content the 150 by 90 px explicitly.
  render(new HTML().setContent("<style>.qelMPopoverScroll { position: absolute }</style>"));
  expect(boxOf(await open({ content: block(150, 90) }), "cont")).toMatchObject({ width: 150, height: 90 });
});

it("on a phone follows any move of its opener, and closes at a tap outside", async () => {
  const { load, document } = await bootFrame({
    device: "phone",
    config: { libs: "qel.m" },
    body: '<p id="opener" style="margin: 0">Open</p>',
  });
  const opener = document.getElementById("opener")!;
  const popover = new (load("qel/m/Popover"))({ placement: "Bottom" }).openBy(opener);
  await next(popover, "afterOpen");
  // Moves the opener by 200 px, much further than the move that closes a popover in the desktop
  // case above.
  opener.style.marginTop = "200px";
  await expect.poll(() => boxOf(popover).top).toBeGreaterThan(200);
  await Promise.all([next(popover, "afterClose"), tap({ x: 20, y: 600 })]);
});

it("on a phone stays open while an item of its select is chosen in a dialog", async () => {
  const { load, document } = await bootFrame({
    device: "phone",
    config: { libs: "qel.m" },
    body: '<p id="opener">Open</p>',
  });
  const items = ["a", "b"].map((key) => new (load("qel/ui/core/Item"))({ key, text: key }));
  const select = new (load("qel/m/Select"))({ items });
  const popover = new (load("qel/m/Popover"))({ content: select }).openBy(document.getElementById("opener")!);
  await next(popover, "afterOpen");
  select.open();
  await next(select.getAggregation<Dialog>("picker")!, "afterOpen");
  // The item is in the select's dialog, outside the popover's own node. The tap must not count as
  // one outside the popover.
  await tap(items[1]);
  await expect.poll(() => select.isOpen()).toBe(false);
  expect([select.getSelectedKey(), popover.isOpen()]).toEqual(["b", true]);
});

it("shows no former title for a record that has none", () => {
  const popover = owned(new Popover({ title: "{name}" })).setModel(new JSONModel([{ name: "Ann" }, {}]));
  // The second record has no name, so the bound title changes from "Ann" to nothing. Unlike an
  // empty text given to setTitle, which leaves the former title, this has to remove it.
  popover.bindElement("/0").bindElement("/1").openBy(openerAt());
  expect(popover.$().text()).not.toContain("Ann");
});

it("fires beforeClose once when a listener closes it again", async () => {
  // The listener closes the popover while it is already closing, which must neither start a second
  // closing nor report one.
  const popover = await open({ beforeClose: () => InstanceManager.closeAllPopovers() });
  const fired = eventsOf(popover);
  await next(popover.close(), "afterClose");
  expect(fired).toEqual(["beforeClose", "afterClose"]);
});

it("stays at the row in which it was opened while others come and go", async () => {
  const model = new JSONModel([{ name: "Ann" }, { name: "Ben" }]);
  const template = new Button({ text: "{name}" });
  const box = render(new VBox({ items: { path: "/", template, templateShareable: false } }).setModel(model));
  const opener = box.getItems()[1];
  const popover = await open({ content: new Input() }, opener);
  const fired = eventsOf(popover);
  // The clone makes new objects of the old entries, so rows cannot be matched by object identity.
  // Ben's button has to be kept and move from index 1 to 2, with the new row put in before it.
  model.setData([{ name: "New" }, ...structuredClone(model.getData())]);
  flush();
  await new Promise(requestAnimationFrame);
  expect([box.getItems().indexOf(opener), popover._getOpenByDomRef()?.textContent, fired]).toEqual([2, "Ben", []]);
});

it("follows its row up when an entry goes of which something was still to be rendered", async () => {
  const model = new JSONModel(["Ann", "Ben", "Cem"]);
  const template = new StandardListItem({ title: "{}" });
  const items = { path: "/", template, templateShareable: false };
  const list = render(new List({ growing: true, items }).setModel(model));
  const popover = await open({}, list.getItems()[2]);
  const { top } = boxOf(popover);
  // Leaves the first row with a rendering pending at the moment it is removed, which must not keep
  // the popover from noticing that the list has moved.
  list.getItems()[0].invalidate();
  model.setData(["Ben", "Cem"]);
  // With Ann gone, Cem's row moves up by one row of 48 px.
  await expect.poll(() => boxOf(popover).top).toBeCloseTo(top - 48, 0);
});

it("stays with the record for which it was opened, although nobody has the focus in it yet", async () => {
  const model = new JSONModel([{ name: "Ann" }, { name: "Ben" }]);
  const name = new Text({ text: "{name}" });
  const popover = owned(new Popover({ content: name }))
    .setModel(model)
    .bindElement("/1");
  await next(popover.openBy(openerAt()), "afterOpen");
  // The path "/1" now leads to Ann, as the new entry has pushed Ben to "/2". The popover has to
  // stay bound to the record, not to the position.
  model.setData([{ name: "New" }, ...structuredClone(model.getData())]);
  expect(name.getText()).toBe("Ben");
});
