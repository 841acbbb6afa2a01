/*
 * Presses and drags on a small page in the browser and compares the events that reach its root
 * with the expected order. `stage` builds the page for one test and returns a growing record of
 * events, which the tests read after pressing, polling where events may arrive late. The first
 * group runs once for each device, the next two hold what concerns only a mouse or only a finger,
 * and the last notes which callbacks `followPress` calls.
 */
import { describe, expect, it, onTestFinished } from "vitest";
import { commands } from "vitest/browser";
import type { FingerAction } from "../../../test/support/commands";
import { centreOf, click, finger, keys, mouse, tap } from "../../../test/support/input";
import "../../kit/events";
import { $, type DomEvent } from "../dom";
import { followPress } from "./press";

/**
 * "touchmove" is left out, so drags do not lengthen the record; the test that needs the moves
 * listens for them itself.
 */
const WATCHED = "touchstart touchend touchcancel mousedown mouseup tap click swipeleft swiperight";
/**
 * A mouse gives its touch and mouse events in turn, a finger gives its mouse events only after
 * "touchend". In both lists "tap" has index 4 and "click" comes last, and tests rely on these
 * places.
 */
const PRESSES = {
  mouse: ["touchstart", "mousedown", "touchend", "mouseup", "tap", "click"],
  finger: ["touchstart", "touchend", "mousedown", "mouseup", "tap", "click"],
};

/** A page of things to press, and the events that reach its root. */
async function stage(device: keyof typeof PRESSES) {
  // The root fills the window, so presses beside the controls reach it too. `touch-action: none`
  // keeps the browser from taking a drag for scrolling, which would end the touch with a cancel.
  const root = $(`<div style="position: fixed; inset: 0; background: white; touch-action: none; user-select: none">
    <button id="button" data-qel-ui style="width: 200px; height: 60px"><span id="label">Press</span></button>
    <p id="text">Text</p><input id="field"><input id="box" type="checkbox"><label id="caption" for="box">Box</label>
  </div>`).appendTo(document.body);
  onTestFinished(() => void root.remove());
  if (device === "finger") {
    await commands.emulateTouch(true);
    onTestFinished(() => commands.emulateTouch(false));
  }
  const events: DomEvent[] = [];
  // `push` returns a number. A listener that returned false would make jQuery prevent and stop the
  // event.
  root.on(WATCHED, (event) => events.push(event));
  return { root, events, types: () => events.map(({ type }) => type) };
}

/**
 * Looks the element up at each call, so after a replacement it gives the new element with the same
 * id.
 */
const node = (id: string) => document.getElementById(id)!;

/** Presses, and waits for the browser's own click, whatever becomes of it. */
async function pressFully(press: typeof click, id: string): Promise<void> {
  // The listener is in place before the press starts, and it captures at the window, ahead of
  // listeners further down. The timeout lets the remaining listeners of the click run first.
  // Clicks sent by a script are not trusted and do not count.
  const clicked = new Promise((resolve) => {
    window.addEventListener("click", (event) => event.isTrusted && setTimeout(resolve), true);
  });
  await press(node(id));
  await clicked;
}

describe.each([
  { device: "mouse", pointer: mouse, press: click },
  { device: "finger", pointer: finger, press: tap },
] as const)("a $device", ({ device, pointer, press }) => {
  it("gives each event of a press once and unmarked, with the focus moved before the tap", async () => {
    const { root, events, types } = await stage(device);
    // The focus starts elsewhere, so that finding it on the button during the tap proves that the
    // press moved it.
    node("field").focus();
    let focusedAtTap: Element | null = null;
    root.on("tap", () => (focusedAtTap = document.activeElement));
    await pressFully(press, "label");

    expect(types()).toEqual(PRESSES[device]);
    expect(events.some((event) => event.isMarked("delayedMouseEvent"))).toBe(false);
    // The tap goes to the innermost element, the label, while the focus goes to the button around
    // it.
    expect(events[4].target).toBe(node("label"));
    expect(events[4].pageX).toBeCloseTo(events[0].targetTouches[0].pageX);
    expect(focusedAtTap).toBe(node("button"));
    expect(node("button").matches(":focus-visible")).toBe(false);
  });

  it("leaves fields and labels working", async () => {
    const { types } = await stage(device);
    await pressFully(press, "field");
    expect(types()).toEqual(PRESSES[device]);
    expect(document.activeElement).toBe(node("field"));
    // A second click would undo the first on a checkbox, so the state also shows that no click was
    // doubled.
    await pressFully(press, "box");
    expect(node("box")).toBeChecked();
    await pressFully(press, "caption");
    expect(node("box")).not.toBeChecked();
  });

  it("loses the click, and only that one, when the tap is prevented", async () => {
    const { root, types } = await stage(device);
    root.one("tap", (event) => event.preventDefault());
    await press(node("box"));
    await pressFully(press, "text");
    // The first press lacks its last event, the click, and the second is complete: 5 and 6 types,
    // 11 in all.
    expect(types()).toEqual([...PRESSES[device].slice(0, -1), ...PRESSES[device]]);
    expect(node("box")).not.toBeChecked();
  });

  it("taps although listeners stop and prevent its touch events, and then leaves the focus alone", async () => {
    const { types } = await stage(device);
    node("field").focus();
    // Returning false both prevents and stops the event in jQuery, so the root sees neither touch
    // event. A browser whose touch is prevented sends no mouse events or click of its own, yet the
    // four types below are still expected.
    $(node("button")).on("touchstart touchend", () => false);
    await press(node("label"));
    await expect.poll(types).toEqual(["mousedown", "mouseup", "tap", "click"]);
    expect(document.activeElement).toBe(node("field"));
  });

  it("follows an element that is rendered anew while pressed", async () => {
    const { events, types } = await stage(device);
    await pointer.down(node("label"));
    // The clone has the same ids, so `node("label")` below is the new label, and the tap has to
    // arrive there although the old one was pressed.
    node("button").replaceWith(node("button").cloneNode(true));
    await pointer.up();
    await expect.poll(types).toEqual(expect.arrayContaining(["touchend", "tap"]));
    expect(events.filter(({ type }) => type === "tap").map(({ target }) => target)).toEqual([node("label")]);
  });

  it("taps and clicks what was pressed although it has moved away by itself", async () => {
    const { events, types } = await stage(device);
    await pointer.down(node("label"));
    // The button is 60 pixels high and pressed in its middle. Moved down by 100, it begins about
    // 70 pixels below the pointer, which is then over something else.
    node("button").style.marginTop = "100px";
    await pointer.up();
    await expect.poll(types).toContain("click");
    const hits = events.filter(({ type }) => type === "tap" || type === "click");
    expect(hits.map(({ target }) => target)).toEqual([node("label"), node("label")]);
  });

  it("presses nothing, nor what lies behind, if what was pressed is fading out by then", async () => {
    const { events } = await stage(device);
    await pointer.down(node("label"));
    // An inert element no longer receives the pointer, so lifting it hits what lies behind. The
    // full press on the text afterwards gives any late tap or click of the first press time to
    // show up.
    node("button").inert = true;
    await pointer.up();
    await pressFully(press, "text");
    const hits = events.filter(({ type }) => type === "tap" || type === "click");
    expect(hits.map(({ target }) => target)).toEqual([node("text"), node("text")]);
  });

  it("enters the field that was pressed although it has moved away by itself", async () => {
    const { types } = await stage(device);
    node("field").outerHTML = `<input id="field" value="Ab">`;
    await pointer.down(node("field"));
    // The margin pushes the field down, away from the pointer.
    node("button").style.marginBottom = "100px";
    await pointer.up();
    await expect.poll(types).toContain("click");
    expect(document.activeElement).toBe(node("field"));
    if (device === "mouse") return;
    // Typing shows that the field takes keys and that the caret stands behind "Ab".
    await keys("c");
    expect(node("field")).toHaveValue("Abc");
  });

  it("keeps sending to the pressed element after leaving it, and then does not tap", async () => {
    const { root, events, types } = await stage(device);
    const moves: DomEvent[] = [];
    root.on("touchmove", (event) => moves.push(event));
    await pointer.drag(node("label"), { y: 200 });

    const end = events.find(({ type }) => type === "touchend")!;
    // A set of one means that no move, nor the end, went to another element, though the pointer
    // ended far below the button.
    expect(new Set([...moves, end].map(({ target }) => target))).toEqual(new Set([node("label")]));
    // `touches` lists what is still down, so it is empty at the end; the lifted finger is in
    // `changedTouches`.
    expect(end.touches).toHaveLength(0);
    expect(end.changedTouches[0].identifier).toBe(events[0].touches[0].identifier);
    expect(end.changedTouches[0].clientY - events[0].touches[0].clientY).toBeCloseTo(200, 0);
    expect(types()).not.toContain("tap");
  });

  it("swipes once in each direction, unless the start is marked", async () => {
    const { root, types } = await stage(device);
    await pointer.drag(node("button"), { x: 80 });
    await pointer.drag(node("button"), { x: -80 });
    // From here on each start carries the mark, so even 300 pixels give no swipe, while 80 were
    // enough before.
    root.on("touchstart", (event) => event.setMark("swipestartHandled"));
    await pointer.drag(node("button"), { x: 300 });
    expect(types().filter((type) => /swipe|tap/.test(type))).toEqual(["swiperight", "swipeleft"]);
  });
});

describe("a mouse alone", () => {
  it("may wander within the pressed control", async () => {
    const { events } = await stage("mouse");
    // From the middle of a button 60 pixels high, 22 more stay inside it but leave the label. The
    // tap then goes to the button, which holds both ends of the press.
    await mouse.drag(node("label"), { y: 22 });
    expect(events.filter(({ type }) => type === "tap").map(({ target }) => target)).toEqual([node("button")]);
  });

  it("shares marks with its touch events, which stay below the document", async () => {
    const { root, events } = await stage("mouse");
    const atDocument: string[] = [];
    const listener = ({ type }: DomEvent) => atDocument.push(type);
    $(document).on("touchend mouseup tap", listener);
    root.on("touchstart", (event) => event.setMarked());
    await click(node("text"));
    $(document).off("touchend mouseup tap", listener);
    // The mark was set on "touchstart", and index 1 is the "mousedown" of the same press.
    expect(events[1].isMarked()).toBe(true);
    expect(atDocument).toEqual(["mouseup", "tap"]);
  });

  it("does not tap by a key, a second button or a long press", async () => {
    const { types } = await stage("mouse");
    const send = (type: string, button: number, timeStamp: number) => {
      const event = new MouseEvent(type, { bubbles: true, button });
      // `timeStamp` can only be read on an event, so a property of its own covers it. This sets
      // the length of a press without waiting.
      node("text").dispatchEvent(Object.defineProperty(event, "timeStamp", { value: timeStamp }));
    };
    node("button").focus();
    await keys("{Enter} ");
    send("mousedown", 2, 0);
    send("mouseup", 2, 10);
    send("mousedown", 0, 0);
    // The limit itself is already too long: 750 ms give no tap, 749 ms do.
    send("mouseup", 0, 750);
    expect(types()).not.toContain("tap");
    send("mousedown", 0, 0);
    send("mouseup", 0, 749);
    expect(types()).toContain("tap");
  });
});

describe("a finger alone", () => {
  it("keeps the browser's late mouse events from what a tap puts under the finger", async () => {
    const { root, types } = await stage("finger");
    const late: Event[] = [];
    window.addEventListener("mousedown", (event) => event.isTrusted && late.push(event), true);
    // Covers the whole page, so a late click of the browser that got through would check it.
    const cover = $<HTMLInputElement>(
      `<input type="checkbox" style="position: fixed; inset: 0; width: 100%; height: 100%">`,
    );
    root.on("tap", () => {
      root.append(cover);
      node("field").focus();
    });
    await pressFully(tap, "label");

    expect(late[0]).toHaveProperty("_qelui_delayedMouseEvent", true);
    expect(types()).toEqual(PRESSES.finger);
    expect(cover[0].checked).toBe(false);
    // The tap listener put the focus here, and a late "mousedown" that took effect would have
    // moved it away.
    expect(document.activeElement).toBe(node("field"));
  });

  it("does not hide a real mouse that follows at once", async () => {
    const { types } = await stage("finger");
    await pressFully(tap, "text");
    await pressFully(click, "text");
    expect(types()).toEqual([...PRESSES.finger, ...PRESSES.mouse]);
  });

  it("can be prevented from scrolling by a listener on the body", async () => {
    const { events } = await stage("finger");
    // Preventing works only because `dom.ts` registers touch listeners as not passive; in a
    // passive one `defaultPrevented` would stay false.
    $(document.body).one("touchstart", (event) => event.preventDefault());
    await tap(node("text"));
    expect(events[0].originalEvent?.defaultPrevented).toBe(true);
  });
});

describe("a follower whose axis is sideways", () => {
  // Each pair is the place of one finger, in pixels from where the first came down; "up" and
  // "cancel" have none.
  type Step = [FingerAction, ...[right: number, down: number][]];

  /** Notes what the follower of a press on the button is told, and how far to the right the pointer was then. */
  async function follow(device: keyof typeof PRESSES): Promise<string[]> {
    await stage(device);
    const told: string[] = [];
    $(node("button")).on("touchstart", ({ touches: [start] }) => {
      // An entry such as "move 30" is the rounded distance to the right of the start, whatever the
      // vertical distance.
      const note = (name: string, { changedTouches: [touch] }: DomEvent) =>
        told.push(`${name} ${Math.round(touch.clientX - start.clientX)}`);
      followPress({
        axis: "x",
        begin: () => told.push("begin"),
        move: (event) => note("move", event),
        end: (event) => note("end", event),
        cancel: () => told.push("cancel"),
      });
    });
    return told;
  }

  // The first clear direction decides. 30 to the right and 5 down begins, and 60 down later
  // changes nothing; 5 to the right and 30 down is a scroll, and 80 to the right comes too late. A
  // second finger or a cancel before the beginning leaves the follower untold.
  it.each<[string, Step[], string[]]>([
    ["moves sideways", [["move", [30, 5]], ["move", [10, 60]], ["up"]], ["begin", "move 30", "move 10", "end 10"]],
    ["is lifted", [["up"]], ["begin", "end 0"]],
    ["scrolls first", [["move", [5, 30]], ["move", [80, 30]], ["up"]], []],
    ["is taken by the system", [["cancel"]], []],
    ["is taken by the system later", [["move", [30, 0]], ["cancel"]], ["begin", "move 30", "cancel"]],
    ["is joined by another", [["down", [0, 0], [50, 0]], ["move", [-40, 0], [90, 0]], ["up"]], []],
    [
      "is joined by another later",
      [["move", [30, 0]], ["down", [30, 0], [50, 20]], ["move", [40, 0], [50, 20]], ["up"]],
      ["begin", "move 30", "move 40", "end 40"],
    ],
  ])("gets a finger that %s", async (_name, steps, expected) => {
    const told = await follow("finger");
    const { x, y } = centreOf(node("button"));
    await commands.finger("down", { x, y });
    for (const [action, ...points] of steps) {
      await commands.finger(action, ...points.map(([right, down]) => ({ x: x + right, y: y + down })));
    }
    // The browser reports a finger that is taken away a moment later.
    await expect.poll(() => told).toEqual(expected);
  });

  it("gets the mouse at once, wherever it goes", async () => {
    const told = await follow("mouse");
    await mouse.drag(node("button"), { y: 40 });
    // A mouse does not scroll by dragging, so moving straight down begins as well. The set folds
    // repeated moves into one.
    expect([...new Set(told)]).toEqual(["begin", "move 0", "end 0"]);
  });
});
