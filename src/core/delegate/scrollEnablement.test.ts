/*
 * Checks that content scrolls alike whether the browser or an engine moves it, and then what is
 * particular to each strategy. The helpers render a view of 200 px over content of 1000 px, so the
 * furthest position is 800 on both axes. Positions are measured on screen, which makes the same
 * expectations fit scroll offsets and transforms. Tests that depend on the device, the user agent
 * or the text direction run in a frame booted for them; the others use the test page itself.
 * Synthetic gestures carry their own timestamps, so whether they fling does not depend on the
 * speed of the machine.
 */
import { describe, expect, it, vi } from "vitest";
import { OLD_BROWSERS } from "../../../test/support/devices";
import { bootFrame, type Frame } from "../../../test/support/frame";
import { click, finger, keys, mouse } from "../../../test/support/input";
import { owned, render } from "../../../test/support/stage";
import type Control from "../Control";
import { Box } from "../fixtures/controls";
import type { RenderWriter } from "../rendering/RenderManager";
import ScrollEnablement, { type ScrollSettings } from "./ScrollEnablement";

/**
 * Given to a frame as its user agent, this turns on the iOS branches, such as the tracking of
 * glides.
 */
const IPHONE =
  "Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.0 Mobile/15E148 Safari/604.1";

/** Content of 1000 px each way in a view of 200 px. */
const viewOf = (id: string, inside = "") =>
  `<div style="width:200px;height:200px;overflow:hidden;scrollbar-width:none">` +
  `<div id="${id}" tabindex="0" style="width:1000px;height:1000px">${inside}</div></div>`;

/**
 * The nodes are looked up at each use, because a rendering or a test may replace them.
 */
function partsOf(control: Control, delegate: ScrollEnablement, id: string, page = document) {
  const content = () => page.getElementById(id)!;
  const view = () => content().parentElement!;
  /** How far the content has moved on screen. */
  const shown = () => {
    // Rectangles include scroll offsets and transforms alike. If the view's left edge is at 10 and
    // the content's at -20, the content has moved by 30.
    const [outer, inner] = [view().getBoundingClientRect(), content().getBoundingClientRect()];
    return [Math.round(outer.left - inner.left), Math.round(outer.top - inner.top)];
  };
  const taps = vi.fn();
  // One spy serves both events, so a single click can count twice.
  control.addDelegate({ ontap: taps, onclick: taps });
  return { control, delegate, content, view, shown, taps };
}

function scrolling(settings: ScrollSettings, { css = "", inside = "", start = [0, 0] } = {}) {
  const box = new Box().setMarkup(viewOf("scrolled", inside));
  // The position is asked for before there is a DOM node, so it must survive as a remembered value
  // until the rendering.
  const delegate = owned(new ScrollEnablement(box, "scrolled", settings)).scrollTo(start[0], start[1]);
  return partsOf(render(box, css), delegate, "scrolled");
}

/**
 * The control and the delegate come from the frame's own modules, since those see the frame's
 * device and document rather than the test page's.
 */
function scrollingIn(frame: Frame, settings: ScrollSettings) {
  const renderer = (rm: RenderWriter, control: Control) =>
    rm.write("<div").writeControlData(control).write(">", viewOf("scrolled"), "</div>");
  const Framed = frame.load("qel/ui/core/Control").extend("fixture.scroll.Framed", { renderer });
  const control = new Framed().placeAt("content");
  const delegate = new (frame.load("qel/ui/core/delegate/ScrollEnablement"))(control, "scrolled", settings);
  // Renders at once, so that the callers can measure straight away.
  frame.core.applyChanges();
  return partsOf(control, delegate, "scrolled", frame.document);
}

/** A mouse drag, one event per step, on a clock of its own. The pause before the release decides whether it flings. */
function drag(target: HTMLElement, steps: number[], pause = 500): void {
  let [time, clientY] = [performance.now(), 500];
  const send = (type: string, delay: number) => {
    const event = new MouseEvent(type, { bubbles: true, cancelable: true, buttons: 1, clientY });
    // An event's `timeStamp` is a getter on the prototype, so an own property is needed to replace
    // it.
    target.dispatchEvent(Object.defineProperty(event, "timeStamp", { value: (time += delay) }));
  };
  send("mousedown", 0);
  for (const step of steps) {
    // A positive step moves the pointer up, which scrolls down: from 500 to 480 moves the content
    // by 20.
    clientY -= step;
    send("mousemove", 16);
  }
  send("mouseup", pause);
}

describe.each<[string, ScrollSettings]>([
  ["native scrolling", { nonTouchScrolling: true }],
  ["the transform engine", { transformScroll: "force" }],
  ["the kinetic engine", { kineticScroll: true, transformScroll: true }],
])("%s", (_, strategy) => {
  const both = { ...strategy, horizontal: true, vertical: true };

  it("takes a position before the first rendering, limits it, and keeps it through the next", async () => {
    const { control, delegate, shown } = scrolling(both, { start: [30, 40] });
    expect(shown()).toEqual([30, 40]);
    // The target lies beyond the end, so 5000 has to come out as 1000 - 200 = 800. As the scroll
    // takes 50 ms, the result is polled.
    delegate.scrollTo(60, 5000, 50);
    await expect.poll(() => [shown(), delegate.getScrollTop()]).toEqual([[60, 800], 800]);
    control.rerender();
    expect([shown(), delegate.getMaxScrollTop()]).toEqual([[60, 800], 800]);
  });

  it("brings the position back when a hidden container appears", async () => {
    const { control, shown } = scrolling(both, { css: "display:none", start: [0, 300] });
    // A rendering out of sight must not replace the remembered 300 with the zero that a hidden
    // container reports.
    control.rerender();
    control.getDomRef()!.parentElement!.style.display = "";
    // Nothing tells the delegate directly that the container is visible again; a resize listener
    // has to notice, hence the poll.
    await expect.poll(shown).toEqual([0, 300]);
  });

  it("takes over the position to which the browser scrolls for the focus", async () => {
    const inside = '<button style="margin-top:900px">last</button>';
    const { control, delegate, content, shown } = scrolling(both, { inside });
    // Focusing makes the browser scroll the view by itself, without a call to the delegate.
    content().querySelector("button")!.focus();
    const position = shown();
    await expect.poll(() => Math.round(delegate.getScrollTop())).toBe(position[1]);
    control.rerender();
    expect(shown()).toEqual(position);
    delegate.scrollTo(0, 0);
    // The measure includes any offset left on the view itself, so zero shows that the browser's
    // scrolling was not merely added to the delegate's.
    expect(shown()).toEqual([0, 0]);
  });

  it("follows the focus back to the top", async () => {
    const inside = '<button>first</button><button style="display:block;margin-top:900px">last</button>';
    const { delegate, content, shown } = scrolling(both, { inside });
    content().querySelectorAll("button")[1].focus();
    await expect.poll(() => delegate.getScrollTop()).toBeGreaterThan(700);
    // Real keys are used because a synthetic key event would not move the focus.
    await keys("{Shift>}{Tab}{/Shift}");
    await expect.poll(() => shown()[1]).toBeLessThan(10);
  });

  it("goes on with content that is replaced alone", async () => {
    const { delegate, content, shown } = scrolling(both, { start: [0, 300] });
    // Only the content node is exchanged, so the control's rendering hooks do not run and the
    // delegate has to cope without them.
    content().outerHTML = '<div id="scrolled" style="width:1000px;height:1000px"></div>';
    await expect.poll(shown).toEqual([0, 300]);
    delegate.scrollTo(0, 500);
    expect(shown()).toEqual([0, 500]);
  });

  it("follows a drag in the enabled direction only, and no more once destroyed", () => {
    const { delegate, content, shown } = scrolling(both);
    // The default pause of 500 ms before the release prevents a fling, so the content moves by
    // exactly 20 + 30.
    drag(content(), [20, 30]);
    expect(shown()).toEqual([0, 50]);
    delegate.setVertical(false);
    // The pointer moves vertically only, so the horizontal direction, which is still enabled,
    // cannot move anything either.
    drag(content(), [20]);
    expect(shown()).toEqual([0, 50]);

    delegate.setVertical(true);
    delegate.destroy();
    // Taken after the destruction, so that the comparison covers the drag alone.
    const before = shown();
    drag(content(), [20]);
    expect(shown()).toEqual(before);
  });
});

describe("native scrolling", () => {
  // Each case starts at 300 on both axes. A page down goes 0.9 of the 200 px, to 480, while a page
  // across goes the full 200, to 100 or 500. Alt with Page Down does nothing when only the
  // vertical direction is enabled.
  it.each<[string, ScrollSettings, number[]]>([
    ["{Control>}{ArrowDown}", { vertical: true }, [300, 480]],
    ["{Control>}{ArrowLeft}", { horizontal: true }, [100, 300]],
    ["{Alt>}{PageDown}", { horizontal: true }, [500, 300]],
    ["{Alt>}{PageDown}", { vertical: true }, [300, 300]],
    ["{Control>}{Home}", { horizontal: true, vertical: true }, [0, 0]],
    ["{Control>}{End}", { vertical: true }, [300, 800]],
    ["{Control>}{End}", { horizontal: true }, [800, 300]],
  ])("scrolls by %s with %o", async (text, settings, position) => {
    const { content, shown } = scrolling(settings, { start: [300, 300] });
    // Without `preventScroll`, the focus itself could move the content away from the starting
    // position.
    content().focus({ preventScroll: true });
    await keys(text + (text.includes("Alt") ? "{/Alt}" : "{/Control}"));
    expect(shown()).toEqual(position);
  });

  // A checkbox has no caret to move, so there Ctrl with End scrolls to 800.
  it.each([
    ["<div contenteditable>text</div>", 0],
    ["<textarea>text</textarea>", 0],
    ['<input value="text">', 0],
    ['<input type="checkbox">', 800],
  ])("leaves the caret keys to a text field: %s", async (inside, top) => {
    const { content, shown } = scrolling({ vertical: true }, { inside });
    content().querySelector<HTMLElement>("*")!.focus();
    await keys("{Control>}{End}{/Control}");
    expect(shown()).toEqual([0, top]);
  });

  it("shows scrollbars unless dragging is asked for with exactly true", () => {
    const { delegate, view } = scrolling({ vertical: true, nonTouchScrolling: "scrollbar" });
    // The first word is for the horizontal axis, which is disabled, and the second for the
    // vertical one.
    expect(view().style.overflow).toBe("hidden auto");
    delegate.setHorizontal(true);
    expect(view().style.overflow).toBe("auto");
  });

  it("has a growing list load when a downward scroll leaves less than 100 px", async () => {
    const { delegate, view } = scrolling({ vertical: true });
    // The list can be an empty object, as it is only compared with the `this` of the load
    // callback.
    const [list, load, end] = [{}, vi.fn(), vi.fn()];
    delegate.setGrowingList(list, load).setIconTabBar({}, end);
    const loadsAt = async (top: number) => {
      load.mockClear();
      view().scrollTop = top;
      await expect.poll(() => delegate.getScrollTop()).toBe(top);
      return load.mock.contexts.includes(list);
    };
    // At 700 exactly 100 px are left, which is not fewer than 100; at 740 there are 60. At 730
    // only 70 are left, but that scroll goes up.
    expect([await loadsAt(700), await loadsAt(740), await loadsAt(730)]).toEqual([false, true, false]);
    delegate.setGrowingList(null);
    expect(await loadsAt(790)).toBe(false);
    // The callback of the tab bar runs for each of the four scrolls, whether or not it loads.
    expect(end).toHaveBeenCalledTimes(4);
  });

  it("scrolls under a finger on a page that prevents scrolling", async () => {
    const frame = await bootFrame({ device: "phone" });
    // After this the page cancels moves that are not marked, so the content scrolls only if the
    // delegate marks them.
    frame.window.eval("qel.kit.initMobile()");
    const { delegate, view } = scrollingIn(frame, { vertical: true });
    await finger.drag(view(), { y: -80 });
    // The browser may use up part of the 80 px before it starts to scroll, so only a lower bound
    // is checked.
    await expect.poll(() => delegate.getScrollTop()).toBeGreaterThan(30);
    expect("TransformScroller" in frame.window).toBe(false);
  });

  it("keeps iOS from bouncing the page at an edge, and drags the content from there", async () => {
    const frame = await bootFrame({ device: "phone", userAgent: IPHONE });
    frame.window.eval("qel.kit.initMobile()");
    const { content, shown } = scrollingIn(frame, { vertical: true });
    const isCancelled = (type: string, pageY: number) => {
      const touches = [new frame.window.Touch({ identifier: 1, target: content(), pageY })];
      const init = { touches, changedTouches: touches, bubbles: true, cancelable: true };
      // `dispatchEvent` returns false when a handler has prevented the default.
      return !content().dispatchEvent(new frame.window.TouchEvent(type, init));
    };
    // The finger moves down by 40 at the top edge, where there is nothing more to show, so the
    // content stays and the page's move is cancelled.
    expect([isCancelled("touchstart", 50), isCancelled("touchmove", 90), shown()]).toEqual([false, true, [0, 0]]);
    // From 90 back to 60 the same gesture drags the content by 30, because the delegate took the
    // new pointer position even when nothing moved.
    expect([isCancelled("touchmove", 60), shown()]).toEqual([true, [0, 30]]);
  });

  it("takes a touch on iOS for a tap, unless it stops a glide", async () => {
    const frame = await bootFrame({ device: "phone", userAgent: IPHONE });
    const { delegate, view, content, taps } = scrollingIn(frame, { vertical: true });
    let time = 0;
    const send = (target: Element, event: Event, delay: number) =>
      target.dispatchEvent(Object.defineProperty(event, "timeStamp", { value: (time += delay) }));
    const touch = (type: string, pageY: number, delay: number) => {
      const touches = [new frame.window.Touch({ identifier: 1, target: content(), pageY, clientY: pageY })];
      send(content(), new frame.window.TouchEvent(type, { touches, changedTouches: touches, bubbles: true }), delay);
    };
    const reached = vi.fn();
    // The delegate listens on the view, so this listener one level up hears a touch only if its
    // propagation was not stopped.
    view().parentElement!.addEventListener("touchstart", reached);

    /** Swipes, lets the content glide for some frames, and touches it after a pause. */
    const passesAfter = (frames: number, pause: number) => {
      delegate.scrollTo(0, 100);
      // The 1000 ms before each swipe let an earlier glide expire, since one ends after 120 ms
      // without movement.
      touch("touchstart", 150, 1000);
      touch("touchmove", 100, 16);
      touch("touchend", 100, 16);
      for (let count = 0; count < frames; count++) {
        // A step of 20 px counts as gliding, as it is not below the limit of 10, and so renews the
        // time of the last movement.
        view().scrollTop += 20;
        send(view(), new frame.window.Event("scroll"), 16);
      }
      // The touch that began the swipe has already been counted.
      reached.mockClear();
      touch("touchstart", 100, pause);
      touch("touchcancel", 100, 16);
      return reached.mock.calls.length > 0;
    };
    expect([passesAfter(0, 16), passesAfter(20, 16)]).toEqual([false, false]);
    // A pause of 500 ms is longer than the 120 ms allowed, so the content counts as resting and
    // the touch passes.
    expect([passesAfter(0, 500), passesAfter(20, 500)]).toEqual([true, true]);

    expect(view().style.overflowY).toBe("scroll");
    // Keeps the browser from adding mouse events and a click of its own to the touch.
    view().addEventListener("touchend", (event) => event.preventDefault());
    // The browser reports the scrolling above with its next frame, which would date the glide below.
    await new Promise(frame.window.requestAnimationFrame);
    // Any timestamp minus Infinity is below the limit, so the next touch counts as stopping a
    // glide whatever the real clock says.
    Object.assign(delegate, { _oIOSScroll: { bMomentum: true, iTimeStamp: Infinity } });
    await finger.drag(view(), {});
    expect(taps).not.toHaveBeenCalled();
    // The first touch has ended the glide, so the same touch is now a tap.
    await finger.drag(view(), {});
    expect(taps).toHaveBeenCalled();
  });
});

describe("right to left", () => {
  it.each([false, true])(
    "starts at the right end (transform engine: %s), the first time only",
    async (transformScroll) => {
      const frame = await bootFrame({ query: "?qel-ui-rtl=true" });
      const { control, delegate, shown } = scrollingIn(frame, { horizontal: true, transformScroll });
      expect(shown()).toEqual([800, 0]);
      // The step is relative because the strategies count differently: one uses the browser's own
      // values, the other counts from the left.
      delegate.scrollTo(delegate.getScrollLeft() - 100, 0);
      control.rerender();
      // Had the rendering set the starting position again, this would be 800.
      expect(shown()).toEqual([700, 0]);
    },
  );
});

describe("the transform engine", () => {
  const vertical = { transformScroll: true, vertical: true };

  it("coasts after a fling, until a press stops it without a tap", async () => {
    const { delegate, content, view, shown, taps } = scrolling(vertical);
    drag(content(), [20, 20, 20, 20], 5);
    // The drag covers only 80 px, so anything above 100 comes from coasting.
    await expect.poll(() => shown()[1], { interval: 10 }).toBeGreaterThan(100);

    // That glide may be over by now, so another follows that lasts.
    drag(content(), [20, 20], 5);
    // A scroll of ten minutes is certain to be still running when the click arrives.
    delegate.scrollTo(0, 0, 600_000);
    await click(view());
    expect(taps).not.toHaveBeenCalled();
    // A precision of -1 allows a difference of less than 5 px.
    expect(delegate.getScrollTop()).toBeCloseTo(shown()[1], -1);
    await click(view());
    // A single click gives two calls, one for `ontap` and one for `onclick`.
    expect(taps).toHaveBeenCalledTimes(2);
  });

  it("is dragged by a real mouse or finger, which is no tap", async () => {
    const { view, shown, taps } = scrollingIn(await bootFrame({ device: "phone" }), vertical);
    await mouse.drag(view(), { y: -40 });
    await finger.drag(view(), { y: -60 });
    // The two drags add up to 100, and coasting may add more.
    expect(shown()[1]).toBeGreaterThanOrEqual(100);
    expect(taps).not.toHaveBeenCalled();
  });

  it("follows the wheel, and leaves it to the page at an end", () => {
    const { delegate, content } = scrolling(vertical);
    const turn = (deltaY: number) => {
      const isLeft = content().dispatchEvent(new WheelEvent("wheel", { deltaY, bubbles: true, cancelable: true }));
      return [delegate.getScrollTop(), isLeft];
    };
    // The turn by -500 is cut off at 0 but still moves the content, so it is taken. The last one
    // moves nothing and keeps its default action, so the page can scroll.
    expect([120, -500, -10].map(turn)).toEqual([
      [120, false],
      [0, false],
      [0, true],
    ]);
  });

  it("bounces back from beyond an edge", async () => {
    const { content, shown } = scrolling({ ...vertical, bounce: true });
    drag(content(), [-50, -50]);
    expect(shown()[1]).toBeLessThan(0);
    // Rounding a tiny negative offset gives -0, which `toBe` does not accept as 0; `Math.abs`
    // removes the sign.
    await expect.poll(() => Math.abs(shown()[1])).toBe(0);
  });

  it("has a growing list load when an onward scroll ends within a quarter of the height", () => {
    const { delegate, content } = scrolling(vertical);
    const load = vi.fn();
    delegate.setGrowingList({}, load);
    // A quarter of the height is 50. At 750 exactly 50 px are left, which is too many; at 780
    // there are 20, so the list loads. The step back to 770 is near enough to the end but goes the
    // wrong way.
    const calls = [750, 30, -10].map((step) => {
      drag(content(), [step]);
      return load.mock.calls.length;
    });
    expect(calls).toEqual([0, 1, 1]);
  });

  it("stays with the finger when the content grows during a drag", () => {
    const { delegate, content, shown } = scrolling(vertical);
    // The start callback runs with each move, so every step of the drag is followed by a refresh.
    // The remembered position is still 0 then, and restoring it would throw the content back.
    delegate.setIconTabBar({}, undefined, () => delegate.refresh());
    drag(content(), [20, 20]);
    expect(shown()).toEqual([0, 40]);
  });

  it("keeps a move from the engine around it until it is at its end", () => {
    const inner = new Box("inner").addContent(new Box("innerContent").setMarkup('<div style="height:150px"></div>'));
    const outerContent = new Box("outerContent").addContent(inner).addContent(new Box().setMarkup(viewOf("filler")));
    const outer = new Box("outer").setMarkup("<style>#outer{height:200px} #inner{height:100px}</style>");
    const outerDelegate = owned(new ScrollEnablement(outer, "outerContent", vertical));
    const innerDelegate = owned(new ScrollEnablement(inner, "innerContent", vertical));
    // The inner engine looks for a scrolling ancestor when it is built, so the outer control needs
    // `getScrollDelegate` before the rendering.
    render(Object.assign(outer.addContent(outerContent), { getScrollDelegate: () => outerDelegate }));

    drag(document.getElementById("innerContent")!, [25, 25, 30]);
    // The inner content can move by 150 - 100 = 50, which the first two steps use up. The third
    // finds it at its end and goes to the outer engine, so the two never move for the same step.
    expect([innerDelegate.getScrollTop(), outerDelegate.getScrollTop()]).toEqual([50, 30]);
  });

  it("moves content with fields by its offsets on an old Android", async () => {
    const userAgent = OLD_BROWSERS.android4;
    const frame = await bootFrame({ userAgent });
    const { control, delegate, content, shown } = scrollingIn(frame, vertical);
    // The field has to be there before the engine is built, because only then is the content
    // searched for fields.
    control.addDelegate({ onAfterRendering: () => (content().innerHTML = "<input>") }, true).rerender();
    delegate.scrollTo(0, 100).refresh();
    // An empty transform shows that the content was moved by other means, although it appears at
    // 100.
    expect([shown(), content().style.transform, delegate.getMaxScrollTop()]).toEqual([[0, 100], "", 800]);
  });
});

describe("the kinetic engine", () => {
  it("coasts after a fling, and ignores a drag that begins on a field", async () => {
    const { content, shown } = scrolling({ kineticScroll: true, vertical: true }, { inside: "<select></select>" });
    // The same drag on the content itself would move it by 20.
    drag(content().querySelector("select")!, [20]);
    expect(shown()).toEqual([0, 0]);
    drag(content(), [20, 20, 20, 20], 5);
    // Dragging accounts for 80 px, so the rest must come from coasting.
    await expect.poll(() => shown()[1]).toBeGreaterThan(200);
  });
});
