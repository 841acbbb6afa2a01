/*
 * Drives popups in a real page and checks what a user or an application would notice: state and
 * events, corner coordinates, stacking order and where the focus rests. The helpers build
 * throwaway nodes and wrap them in popups whose durations are 0, so that most tests can open,
 * close and check in one go without waiting. Tests that need a state in between hold the
 * animations and end them by hand, or put the clock under their own control. Those that depend on
 * the device, the browser or the text direction boot the framework in a frame of its own and load
 * its Popup class from there.
 */
import { afterEach, describe, expect, it, onTestFinished, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, tap } from "../../../test/support/input";
import { eventsOf } from "../../../test/support/popups";
import { flush, logged, owned, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import { Box, Field } from "../fixtures/controls";
import Popup, { type PopupAnimation } from "./Popup";

const { Dock } = Popup;
/**
 * Runs on across the tests, so that each node gets an id of its own. A replaced anchor is
 * recognised by its id, and an accidental duplicate would blur that.
 */
let boxes = 0;

function node(css = "", html = "", page = document): HTMLElement {
  const made = page.body.appendChild(page.createElement("div"));
  Object.assign(made, { id: `box${boxes++}`, innerHTML: html });
  // The caller's declarations come last and so win over the defaults: "top: 0" adds to them, while
  // another width would replace the 100px.
  made.style.cssText = `position: absolute; width: 100px; height: 40px; ${css}`;
  // Tests may take the node out themselves, as removing a detached node does nothing.
  onTestFinished(() => made.remove());
  return made;
}

/** A popup without animations around a box with a button. */
function popupOf({ modal = false, autoClose = false } = {}) {
  const root = node("left: 300px; top: 0", "<button>Inside</button>");
  const popup = owned(new Popup(root, modal, true, autoClose)).setDurations(0, 0);
  return { popup, root, button: root.querySelector("button")! };
}

/** Animations that end when the test says so. */
function holdAnimations(popup: Popup): (() => void)[] {
  // The callbacks stand in the order in which the animations start. If called before open(), index
  // 0 ends the opening and index 1 the closing; if called on an open popup, index 0 already ends
  // the closing.
  const endings: (() => void)[] = [];
  const hold: PopupAnimation = (_root, _duration, done) => endings.push(done);
  popup.setDurations(100, 100).setAnimations(hold, hold);
  return endings;
}

/**
 * Viewport coordinates of the upper left corner. A missing element gives two undefined values, so
 * that a comparison fails instead of the lookup.
 */
const cornerOf = (target: Element | null) => [target?.getBoundingClientRect().x, target?.getBoundingClientRect().y];
const blockLayer = () => document.getElementById("qel-ui-blocklayer-popup")!;
const isPageBlocked = () => document.documentElement.classList.contains("qelUiBLyBack");

// A test that fails halfway can't restore the clock itself, and the later ones wait for real
// animations.
afterEach(() => void vi.useRealTimers());

describe("opening and closing", () => {
  it("lodges a parentless control in the static area, and keeps it in place across renderings", () => {
    const content = owned(new Box({ text: "One" }));
    // The negative and the null duration have to leave the zeros in force, since the events are
    // expected without any waiting.
    const popup = owned(new Popup(content)).setDurations(0, 0).setDurations(-5, null);
    const events = eventsOf(popup, "opened", "closed");
    // The anchor's end bottom corner is at 50 + 100 = 150 and 50 + 40 = 90. The offset "10 -5"
    // makes that 160 and 85, which must still hold after the rendering.
    popup.open(Dock.BeginTop, Dock.EndBottom, node("left: 50px; top: 50px"), "10 -5");
    // Opening an open popup, like closing a closed one below, must not fire a second event.
    popup.open();
    expect(content.getUIArea()?.getId()).toBe("qel-ui-static");

    content.setText("Two");
    flush();
    expect(cornerOf(content.getDomRef())).toEqual([160, 85]);
    expect(content.$().is(`.qelUiShd[data-qel-ui-popup="${popup._popupUID}"]:visible`)).toBe(true);

    popup.close();
    popup.close();
    // The static area was the parent just for the time of showing, so the control has none again.
    expect([content.getParent(), content.$().is(":visible"), events]).toEqual([undefined, false, ["opened", "closed"]]);
  });

  it("renders content again whose parent is not in the page", () => {
    const content = new Box({ text: "One" });
    // The parent has not been placed anywhere, so the content has a parent but no UI area. Lodging
    // then overrides getUIArea instead of changing the parent.
    owned(new Box()).addDependent(content);
    const popup = owned(new Popup(content)).setDurations(0, 0);
    popup.open();
    content.setText("Two");
    flush();
    expect([content.$().text(), content.getUIArea()?.getId()]).toEqual(["Two", "qel-ui-static"]);
    popup.close();
    // The override has been deleted on closing, and the control's own method finds no area again.
    expect(content.getUIArea()).toBeNull();
  });

  it("shows what has changed just before its content got a parent", () => {
    const [parent, content] = [render(new Box()), new Box({ text: "One" })];
    owned(new Popup(content)).setDurations(0, 0).open();
    // The text changes while the static area is still the parent, and the parent changes before
    // the flush. The pending rendering must survive that move.
    content.setText("Two");
    parent.addDependent(content);
    flush();
    expect(content.$().text()).toBe("Two");
  });

  it("fades out only after it has faded in, even if the root goes meanwhile", async () => {
    const content = new Box({ text: "One" });
    const popup = owned(new Popup(content));
    const events = eventsOf(popup, "opened", "closed");
    popup.open();
    // Even a closing without duration has to wait for the fade-in, hence the state below.
    popup.close(0);
    expect(popup.getOpenState()).toBe("OPENING");
    popup.close();
    // The closing must reach its end without the node that it was to fade out.
    content.destroy();
    await expect.poll(() => events).toEqual(["opened", "closed"]);
  });

  it.each([
    { order: [0, 1], events: ["opened", "closed"] },
    { order: [1, 0], events: ["closed"] },
  ])("stays closed when the animations end in the order $order", ({ order, events }) => {
    // Both animations are pending after close(). If the closing ends first, the late end of the
    // opening must neither fire "opened" nor bring the state back to OPEN.
    const { popup, root } = popupOf();
    const [endings, fired] = [holdAnimations(popup), eventsOf(popup, "opened", "closed")];
    popup.open();
    popup.close();
    for (const index of order) {
      endings[index]();
      expect(popup.getOpenState()).not.toBe("OPEN");
    }
    expect([popup.isOpen(), root.style.display, fired]).toEqual([false, "none", events]);
  });

  it("can be used through its facade", () => {
    const popup = owned(new Popup(document.createElement("div")));
    const facade = popup.getInterface() as Popup;
    facade.setDurations(0, 0).open();
    // The facade offers public methods but not those that start with an underscore.
    expect([popup.isOpen(), "_applyPosition" in facade]).toEqual([true, false]);
    facade.close();
  });

  it("copes with listeners that close or reopen it", () => {
    const { popup } = popupOf({ modal: true });
    // The popup closes within its own "opened" event, which must not leave the block layer behind.
    popup.attachEventOnce("opened", () => popup.close()).open();
    expect([popup.isOpen(), isPageBlocked()]).toEqual([false, false]);

    popup.open();
    popup.attachEventOnce("closed", () => popup.open()).close();
    // A reopening from within "closed" must leave exactly one entry on the stack, that of the new
    // opening. It lies 2 below the popup's z-index.
    expect([popup.getOpenState(), Popup.blStack]).toEqual(["OPEN", [popup._iZIndex - 2]]);
  });

  it("can open after an attempt that found no static area", () => {
    const { popup } = popupOf();
    const errors = logged("error");
    // The failure happens once, so the second open() shows that the first left no half-open state.
    // The cause is logged, while the caller gets a message about the popup.
    vi.spyOn(getCore(), "getStaticAreaRef").mockImplementationOnce(() => {
      throw new Error("No body");
    });
    expect(() => popup.open()).toThrow("Popup cannot be opened because static UIArea cannot be determined.");
    popup.open();
    expect([popup.getOpenState(), errors]).toEqual(["OPEN", ["Error: No body"]]);
  });

  it("leaves nothing behind when it is destroyed while opening", () => {
    // Lists the event ids that have listeners on the popups' channel, or none if the channel
    // doesn't exist.
    const subscribed = () => Object.keys(getCore().getEventBus()._mChannels["qel.ui"]?.mEventRegistry ?? {});
    const parent = popupOf();
    parent.popup.open();
    // Taken after the parent has opened, so that its own subscriptions don't count as leftovers.
    const before = subscribed();
    const { popup, root } = popupOf({ modal: true });
    // The 100 ms keep the popup in its opening when it is destroyed. The anchor lies in the
    // parent, which makes this popup a child of it.
    popup.open(100, Dock.BeginTop, Dock.BeginBottom, parent.button, null, null, true);
    popup.destroy();
    expect([subscribed(), parent.popup.getChildPopups(), isPageBlocked()]).toEqual([before, [], false]);
    // The root was handed in as a plain node and stays in the page when its popup goes.
    expect([popup.getOpenState(), popup.getFollowOf(), root.isConnected]).toEqual(["CLOSED", false, true]);
  });
});

describe("position", () => {
  it("stays at an anchor on the left when a right-to-left window gets narrow", async () => {
    const { element, document: page, load } = await bootFrame({ query: "?qel-ui-rtl=true" });
    const anchor = node("left: 20px; top: 20px", "", page);
    const FramePopup = load("qel/ui/core/Popup");
    const popup = new FramePopup(node("left: 0; top: 0", "", page)).setDurations(0, 0);
    popup.open("begin top", "begin bottom", anchor, "0 0", "fit", true);
    // From right to left, "begin" means the right edge, so the popup is pinned there and a
    // narrower window would carry it along. The anchor is placed by its left edge and doesn't
    // move; the new window size alone must lead to another docking.
    element.style.width = "400px";
    FramePopup.checkDocking.call(popup);
    // Both are 100px wide, so aligned right edges give the anchor's 20. The top is the anchor's
    // bottom, 20 + 40 = 60.
    expect(cornerOf(popup._$()[0])).toEqual([20, 60]);
  });

  // The offset "10 0" ends up in "my". From right to left "begin" becomes "right" and 10 becomes
  // -10, but at a centred dock the offset keeps its sign.
  it.each([
    ["end bottom", false, "left+10 top+0", "right bottom"],
    ["end bottom", true, "right-10 top+0", "left bottom"],
    ["center bottom", true, "right+10 top+0", "center bottom"],
  ])("resolves begin top at %s (right to left: %s)", (dock, rtl, my, at) => {
    const { popup } = popupOf();
    const position = popup._createPosition(Dock.BeginTop, dock, null, "10 0");
    expect(popup._convertPositionRTL(position, rtl)).toMatchObject({ my, at, offset: null });
  });

  it("moves at once while open, and holds on to the right edge once docked there", () => {
    const { popup, root } = popupOf();
    const anchor = node("left: 200px; top: 100px");
    // The null anchor falls back to the one from setPosition. Its right bottom corner is at 300
    // and 140, so a popup 100px wide starts at 200. An empty left style shows that it hangs by its
    // right edge.
    popup.setPosition(Dock.RightTop, Dock.LeftTop, anchor).open(0, Dock.RightTop, Dock.RightBottom, null);
    expect([cornerOf(root), root.style.left]).toEqual([[200, 140], ""]);
    // Coordinates move the corner, but the right edge remains the one that holds the popup.
    popup.setPosition(Dock.LeftTop, { left: 30, top: 50 });
    expect([cornerOf(root), root.style.left]).toEqual([[30, 50], ""]);
    popup.setPosition(Dock.LeftTop, Dock.LeftTop, anchor);
    // Docking by the left side releases the right edge again.
    expect([cornerOf(root), root.style.right]).toEqual([[200, 100], ""]);
  });

  it("follows an anchor that moves by more than 3 pixels or is replaced, and closes when asked to", () => {
    vi.useFakeTimers();
    const { popup, root } = popupOf();
    const anchor = node("left: 100px; top: 100px");
    // Makes a change, lets 200 ms of the fake clock pass for the docking check, and returns the
    // popup's left edge.
    const leftAfter = (change: () => unknown) => (change(), vi.advanceTimersByTime(200), cornerOf(root)[0]);
    popup.open(0, Dock.LeftTop, Dock.LeftBottom, anchor, null, null, true);
    // A move of exactly 3 pixels is tolerated. The next one counts from the last placing, not from
    // 103: 104 - 100 = 4 exceeds the limit.
    expect(leftAfter(() => (anchor.style.left = "103px"))).toBe(100);
    expect(leftAfter(() => (anchor.style.left = "104px"))).toBe(104);

    // Shares the anchor's id, and so is found as its successor once the anchor has left the page.
    const successor = Object.assign(node("left: 150px; top: 100px"), { id: anchor.id });
    expect(leftAfter(() => anchor.remove())).toBe(150);
    popup.setFollowOf(Popup.CLOSE_ON_SCROLL);
    leftAfter(() => (successor.style.top = "0"));
    expect(popup.isOpen()).toBe(false);
  });

  it("leaves the move to an application's follow handler when a rendering has shifted the anchor", async () => {
    const { popup, root } = popupOf();
    const [anchor, handler] = [render(new Box({ text: "Anchor" }), "position: absolute; left: 100px"), vi.fn()];
    popup.open(0, Dock.LeftTop, Dock.LeftBottom, anchor, null, null, handler);
    const corner = cornerOf(root);
    // The wrapper moves, not the control, so the anchor's new place comes to light with its
    // rendering. The handler does nothing, hence the popup must stay put.
    anchor.$().parent().css("left", "200px");
    anchor.rerender();
    await expect.poll(() => handler).toHaveBeenCalled();
    expect(cornerOf(root)).toEqual(corner);
  });
});

describe("stacking", () => {
  it("keeps the block layer below the highest modal popup, whichever closes first", () => {
    const [low, middle, high] = [1, 2, 3].map(() => popupOf({ modal: true }).popup);
    for (const popup of [low, middle, high]) popup.open();
    // The layer lies 2 below the popup it serves, so adding 2 gives that popup's z-index.
    const layerAfterClosing = (popup: Popup) => (popup.close(), Number(blockLayer().style.zIndex) + 2);
    expect(layerAfterClosing(low)).toBe(high._iZIndex);
    expect(layerAfterClosing(high)).toBe(middle._iZIndex);
    // The last open modal popup gives up its modality, which has to unblock the page without any
    // closing.
    middle.setModal(false);
    expect([isPageBlocked(), blockLayer().style.display]).toEqual([false, "none"]);
    middle.setModal(true, "dark");
    expect([isPageBlocked(), blockLayer().className]).toEqual([true, "qelUiBLy dark"]);
  });

  it("raises one popup for the mouse, and the whole family on request", async () => {
    const [parent, child, other] = ["Parent", "Child", "Other"].map((text) => owned(new Box({ text })));
    const popups = [parent, child, other].map((box) => owned(new Popup(box)).setDurations(0, 0));
    // Lists the texts from the lowest to the highest z-index.
    const order = () =>
      [parent, child, other].sort((a, b) => +a.$().css("zIndex") - +b.$().css("zIndex")).map((box) => box.getText());
    popups[0].open();
    popups[1].open(Dock.LeftTop, Dock.LeftBottom, parent);
    // The window lies in no popup, so this one belongs to no family.
    popups[2].open(Dock.LeftTop, Dock.LeftTop, window);

    await click(parent);
    expect(order()).toEqual(["Child", "Other", "Parent"]);
    // Names the child, yet the parent rises too and stays below it.
    popups[2].increaseZIndex(popups[1]._popupUID);
    expect(order()).toEqual(["Other", "Parent", "Child"]);
    // Closing the parent takes the child along and leaves the unrelated popup open.
    popups[0].close();
    expect(popups.map((popup) => popup.isOpen())).toEqual([false, false, true]);
  });
});

describe("focus", () => {
  it("stays in a modal popup, also after a popup above has come and gone, and then returns", async () => {
    const field = render(new Field());
    const { popup, button } = popupOf({ modal: true });
    field.focus();
    popup.open();
    expect(document.activeElement).toBe(button);

    const above = popupOf();
    above.popup.open();
    // The popup above is not modal. The modal one below gives way because it isn't topmost, and
    // pulls the focus back again once the other has closed.
    above.button.focus();
    expect(document.activeElement).toBe(above.button);
    above.popup.close();
    field.focus();
    expect(document.activeElement).toBe(button);

    await keys("{Tab}");
    expect(document.activeElement).toBe(button);
    popup.close();
    expect(document.activeElement).toBe(field.getDomRef());
  });

  it.each([true, false])("goes to what is nearest if the opener has gone or is disabled (modal: %s)", async (modal) => {
    const page = node(
      "left: 0; top: 0",
      '<button>Far</button><p id="near"><button>Next</button><button>Opener</button></p>',
    );
    // "Far" comes first in the page but outside the opener's paragraph, so a search that starts
    // from the top would find the wrong button.
    const [, next, opener] = page.querySelectorAll("button");
    const { popup, button } = popupOf({ modal });
    // Disabling comes first because the removal can't be undone; each round enables the button
    // again.
    for (const leave of [() => void (opener.disabled = true), () => opener.remove()]) {
      opener.disabled = false;
      opener.focus();
      popup.open();
      button.focus();
      leave();
      popup.close();
      expect(document.activeElement).toBe(next);
    }
  });

  it("does not scroll the page when it takes the focus before it has all come into view", () => {
    const { popup, root } = popupOf({ modal: true });
    root.tabIndex = -1;
    popup.setInitialFocusId(root.id);
    // The root is 40px high and starts 10px above the lower edge of the window. Focusing it in the
    // ordinary way would scroll the missing 30px into view.
    popup.open(Dock.BeginTop, { left: 0, top: innerHeight - 10 });
    expect([document.activeElement, scrollY]).toEqual([root, 0]);
  });

  it("leaves no key but Tab to what is nearest if the popup goes while somebody types in it", async () => {
    const page = node("left: 0; top: 0", "<p><button>Far</button></p><p id='near'><button>Opener</button></p>");
    page.querySelector("#near")!.insertAdjacentHTML("beforeend", "<button>Next</button><button>Last</button>");
    const [, opener, next, last] = page.querySelectorAll("button");
    const press = vi.fn<() => void>();
    page.addEventListener("click", press);
    const { popup, button } = popupOf({ modal: true });
    opener.focus();
    popup.open();
    button.focus();
    opener.remove();
    popup.destroy();
    // Space and Enter would click a focused button, and the user meant them for the popup that has
    // just gone.
    await keys(" {Enter}");
    expect(press).not.toHaveBeenCalled();
    await keys("{Tab}");
    // Tab may arrive at the nearest button or at the one after it.
    expect([next, last]).toContain(document.activeElement);
  });

  it.each([0, 1])("returns to the page when two popups close together (popup %i is done first)", (first) => {
    const field = render(new Field());
    field.focus();
    const pair = [popupOf({ modal: true }).popup, popupOf({ modal: true }).popup];
    for (const popup of pair) popup.open();
    // The popups are already open, so index 0 of each list ends its closing. The second popup took
    // the focus from the first, which is closing too, so the focus has to go on to the page.
    const endings = pair.map(holdAnimations);
    for (const popup of pair) popup.close();
    for (const index of [first, 1 - first]) endings[index][0]();
    expect(document.activeElement).toBe(field.getDomRef());
  });

  it("closes an auto-close family only when the focus leaves it and its areas", async () => {
    const area = node("left: 0; top: 0", "<button>Area</button>");
    const outside = node("left: 0; top: 50px");
    const [parent, child] = [popupOf({ autoClose: true }), popupOf({ autoClose: true })];
    // The null must not clear the areas, or the click into the area would close the popup.
    parent.popup.setAutoCloseAreas([area]).setAutoCloseAreas(null).open();
    await click(area.firstElementChild);
    child.popup.open(Dock.LeftTop, Dock.LeftBottom, parent.root);
    await click(child.button);
    expect([parent.popup.isOpen(), child.popup.isOpen()]).toEqual([true, true]);

    await click(outside);
    await expect.poll(() => [parent.popup.isOpen(), child.popup.isOpen()]).toEqual([false, false]);
  });

  it("stays open when the focus is back by the end of the auto-close delay", () => {
    vi.useFakeTimers();
    const { popup, button } = popupOf({ autoClose: true });
    popup.open();
    // The event is made by hand, so the focus really stays on the button. Its target must not be
    // the active element, which would pass for the window losing the focus.
    popup.onFocusEvent({ type: "blur", target: node() });
    vi.runAllTimers();
    expect([popup.isOpen(), document.activeElement]).toEqual([true, button]);
    // No auto-close is pending any more, so the same reason now closes the popup although the
    // focus is inside.
    popup.close(0, "autocloseBlur");
    expect(popup.isOpen()).toBe(false);
  });

  // SCOPE wraps round from "Last" to "First" within the popup. DOCK goes on from the anchor's
  // group to the one that follows it in the page.
  it.each([
    ["SCOPE", "First"],
    ["DOCK", "After"],
  ] as const)("goes on F6 in the mode %s from the popup's last group to %s", async (mode, expected) => {
    const group = (text: string) => `<div data-qel-ui-fastnavgroup="true"><button>${text}</button></div>`;
    const page = node("left: 0; top: 0", group("Before") + group("Anchor") + group("After"));
    const root = node("", group("First") + group("Last"));
    const popup = owned(new Popup(root)).setDurations(0, 0);
    popup.setNavigationMode(mode);
    popup.open(Dock.BeginTop, Dock.EndTop, page.querySelectorAll("button")[1]);
    root.querySelectorAll("button")[1].focus();
    await keys("{F6}");
    expect(document.activeElement?.textContent).toBe(expected);
  });

  it("leaves the focus in a popup that was opened over it before its own opening was complete", () => {
    const [below, above] = [popupOf({ autoClose: true }), popupOf({ autoClose: true })];
    const endings = holdAnimations(below.popup);
    below.popup.open();
    above.popup.open();
    // The opening below ends late, and setting its initial focus now would take it from the popup
    // above.
    endings[0]();
    expect(document.activeElement).toBe(above.button);
  });

  it("passes the focus from a dummy element to the other end", async () => {
    const { popup } = popupOf();
    const content = node("", "<button>One</button><button>Two</button>").querySelectorAll("button");
    const ends = { firstFocusable: "first", lastFocusable: "last", $FocusablesContent: content, $FocusablesFooter: [] };
    // The dummy at the start has got the focus, so it goes to the last element of the content, as
    // the footer is empty.
    popup.focusTabChain({ that: popup, event: { target: { id: "first" } }, ...ends });
    await expect.poll(() => document.activeElement).toBe(content[1]);
  });
});

describe("on other devices", () => {
  it("closes at a touch outside, unless that is marked", async () => {
    const frame = await bootFrame({ device: "phone" });
    const [root, marked, plain] = [0, 50, 100].map((top) => node(`top: ${top}px`, "", frame.document));
    // Both types close a popup by a press outside, and one tap may cause both, so both need the
    // mark.
    for (const type of ["touchstart", "mousedown"]) {
      marked.addEventListener(type, (event) => Object.assign(event, { _qelui_cancelAutoClose: true }));
    }
    const popup = new (frame.load("qel/ui/core/Popup"))(root, false, true, true).setDurations(0, 0);
    popup.open();
    await tap(root);
    await tap(marked);
    expect(popup.isOpen()).toBe(true);
    await tap(plain);
    expect(popup.isOpen()).toBe(false);
  });

  it("lays a blind layer below the popup and takes it away again", async () => {
    // Blind layers are borrowed in Internet Explorer except on Windows phones, hence a desktop
    // user agent.
    const userAgent = "Mozilla/5.0 (Windows NT 6.1; Trident/7.0; rv:11.0) like Gecko";
    const frame = await bootFrame({ device: "phone", userAgent });
    const root = node("", "", frame.document);
    const popup = new (frame.load("qel/ui/core/Popup"))(root);
    popup.open(0);
    const layer = frame.document.querySelector<HTMLElement>(".qelUiBliLy")!;
    expect([layer.style.zIndex, layer.getBoundingClientRect()]).toEqual(["9", root.getBoundingClientRect()]);
    popup.close(0);
    // A returned layer is hidden and kept in its pool, so the node can still be asked for its
    // style.
    await expect.poll(() => layer.style.display).toBe("none");
  });
});
