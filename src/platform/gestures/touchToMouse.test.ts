/*
 * Plays finger taps in a real browser on rendered controls and checks which presses, clicks and
 * focus moves come of them. Touch emulation is on during each test, and the handlers of the plain
 * buttons write to one shared list that is emptied beforehand. Several tests plant one-time
 * listeners that change the page or an event's time at an exact point between the finger's events
 * and the browser's late mouse events, so the order in which listeners are added matters.
 */
import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { commands } from "vitest/browser";
import { quickHands } from "../../../test/robot/hands";
import { boxOf, centreOf, keepBusy, tap } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import HTML from "../../core/html/HTML";
import Icon from "../../core/icon/Icon";
import Button from "../../m/button/Button";
import CheckBox from "../../m/checkbox/CheckBox";
import VBox from "../../m/flexBox/VBox";
import Input from "../../m/input/Input";
import { forgetFirstTap } from "./secondTap";

/**
 * The texts of the buttons pressed so far, in order. Handlers look the variable up when they fire,
 * so they fill the array that `beforeEach` has set for the running test.
 */
let pressed: string[];

function showButtons(): Button[] {
  const items = ["A", "B", "C"].map((text) => new Button({ text, press: () => void pressed.push(text) }));
  render(new VBox({ items }));
  return items;
}

/** Shows two fields. `swap` moves the first one behind the second. */
function showFields() {
  const fields = [new Input(), new Input()];
  const layout = render(new VBox({ items: fields }));
  const swap = () => {
    layout.removeItem(fields[0]);
    layout.addItem(fields[0]);
  };
  return { fields, swap };
}

beforeEach(async () => {
  pressed = [];
  await commands.emulateTouch(true);
  // Registered for each test, so the emulation is also switched off after one that fails.
  onTestFinished(() => commands.emulateTouch(false));
});

it("presses nothing if a button goes just before the touch on it starts", async () => {
  const items = showButtons();
  // This touch makes `hasTouchEvents` true. Without it, a pointerdown opens no window for late
  // events, and the browser's click on the neighbour would pass for a real mouse's.
  await tap(items[2]);
  const remove = () => {
    items[0].destroy();
    flush();
  };
  addEventListener("pointerdown", remove, { capture: true, once: true });
  await tap(items[0]);
  expect(pressed).toEqual(["C"]);
});

it("leaves the next button alone, its focus too, if one moves away under a finger that rests on it for long", async () => {
  const items = showButtons();
  const point = centreOf(items[1]);
  // Dates the touchstart five seconds back, so that the press counts as long without a wait.
  const begin = (event: Event) => Object.defineProperty(event, "timeStamp", { value: event.timeStamp - 5000 });
  addEventListener("touchstart", begin, { capture: true, once: true });
  // The clock must agree with the changed event. While it is held back, `expectLateEvents` ends
  // its window at -5000 + 1000, four seconds ago, as after a real long hold.
  const clock = vi.spyOn(performance, "now").mockReturnValue(performance.now() - 5000);
  await commands.finger("down", point);
  clock.mockRestore();
  // With A gone the buttons move up, and the finger no longer rests on B.
  items[0].destroy();
  items[1].invalidate();
  flush();
  await commands.finger("up", point);
  // Gives a wrong press 200 ms to show up. Running into the timeout is the good outcome, so its
  // rejection is swallowed.
  await vi.waitUntil(() => pressed.length > 0, { timeout: 200 }).catch(() => {});
  expect(pressed).toEqual([]);
  expect(document.activeElement).toBe(items[1].getFocusDomRef());
});

it("reports the release to a button that was rendered again under a finger that stops a glide", async () => {
  const [button] = showButtons();
  const released = vi.fn();
  button.addEventDelegate({ ontouchend: released });
  // The scroll event sets `lastScrollTime` just before the touchstart. Together with the faked
  // `cancelable`, this makes `onStart` see a touch that stops a glide.
  addEventListener("pointerdown", () => dispatchEvent(new Event("scroll")), { capture: true, once: true });
  const cancelable = vi.spyOn(Event.prototype, "cancelable", "get").mockReturnValue(false);
  await commands.finger("down", centreOf(button));
  cancelable.mockRestore();
  button.invalidate();
  flush();
  await commands.finger("up", centreOf(button));
  await expect.poll(() => released.mock.calls.length).toBe(1);
  expect(pressed).toEqual([]);
});

it("leaves a tapped field where it is until the browser's mouse events come", () => {
  const { fields, swap } = showFields();
  const { left: x, top: y } = boxOf(fields[1].getFocusDomRef());
  void quickHands.finger.down({ x: x + 5, y: y + 5 });
  swap();
  void quickHands.finger.up({ x: x + 5, y: y + 5 });
  expect(document.activeElement).toBe(fields[1].getFocusDomRef());
});

it("focuses and clicks a tapped field that has moved when the browser's mouse events come", async () => {
  const { fields, swap } = showFields();
  const onclick = vi.fn();
  fields[1].addEventDelegate({ onclick });
  const move = () => {
    swap();
    flush();
  };
  // The tap itself is sent after all listeners that have been there before.
  const moveAfterTap = () => addEventListener("touchend", move, { once: true });
  // The inner listener is added while the touchend is still on its way down, so it runs when the
  // same event bubbles up to the window.
  addEventListener("touchend", moveAfterTap, { capture: true, once: true });
  await tap(fields[1]);
  await expect.poll(() => onclick.mock.calls.length).toBe(1);
  expect(document.activeElement).toBe(fields[1].getFocusDomRef());
});

it.each<[string, (press: () => void) => Control]>([
  ["small icon", (press) => new Icon({ src: "qel-icon://delete", press })],
  ["check box", (select) => new CheckBox({ select })],
  [
    "native button",
    (press) =>
      new HTML({
        content: "<button>Native</button>",
        afterRendering: (event) => void event.getSource().$().on("click", press),
      }),
  ],
])(
  "presses a %s once for a tap, also if the next touch begins before the browser's mouse events",
  async (_, create) => {
    const [press, onLateClick] = [vi.fn(), vi.fn()];
    const control = render(create(press));
    // Copies are dispatched by script and thus not trusted, so this counts the browser's own
    // clicks alone.
    addEventListener("click", ({ isTrusted }) => isTrusted && onLateClick(), true);
    // The browser may get both touches within the tenth of a millisecond to which it tells the time. No finger is so fast.
    const delay = (event: Event) => Object.defineProperty(event, "timeStamp", { value: event.timeStamp + 1 });
    const delayNext = () => addEventListener("touchstart", delay, { capture: true, once: true });
    addEventListener("touchend", delayNext, { capture: true, once: true });
    forgetFirstTap();
    const point = centreOf(control);
    // Not awaited one by one, so that the second touch can begin before the mouse events of the
    // first have come.
    const touches = (["down", "up", "down"] as const).map((action) => commands.finger(action, point));
    // The last action leaves a finger down, which has to be lifted before the next test.
    onTestFinished(() => Promise.all(touches).then(() => commands.finger("cancel", point)));
    await new Promise((resolve) => setTimeout(resolve));
    keepBusy(500);
    await expect.poll(() => onLateClick.mock.calls.length).toBe(1);
    expect(press).toHaveBeenCalledOnce();
  },
);
