import { onTestFinished } from "vitest";
import { commands, userEvent } from "vitest/browser";
import { frameworkOf } from "./boot";
import type { Point } from "./commands";

/** A node, or a control that stands for its root node; it may lie in a frame. */
export type Target = Element | { getDomRef(): Element | null | undefined } | null | undefined;

export function nodeOf(target: Target): HTMLElement {
  const node = target && "getDomRef" in target ? target.getDomRef() : target;
  if (!node) throw new Error("The target is not in the page");
  return node as HTMLElement;
}

export const boxOf = (target: Target): DOMRect => nodeOf(target).getBoundingClientRect();

export const focusedText = (): string | undefined => document.activeElement?.textContent;

/** The middle of the target, scrolled into view if need be, in the coordinates of the browser's window. */
export function centreOf(target: Target): Point {
  const node = nodeOf(target);
  node.scrollIntoView({ block: "nearest", inline: "nearest" });
  const box = node.getBoundingClientRect();
  const point = { x: box.left + box.width / 2, y: box.top + box.height / 2 };
  let frame = node.ownerDocument.defaultView?.frameElement;
  for (; frame; frame = frame.ownerDocument.defaultView?.frameElement) {
    const { left, top } = frame.getBoundingClientRect();
    point.x += left;
    point.y += top;
  }
  return point;
}

const pointOf = (where: Target | Point) =>
  where && "x" in where && !("nodeType" in where) ? where : centreOf(where as Target);

/** This page's windows: its own and those of its frames. */
function windowsInPage(): (Window & typeof globalThis)[] {
  const pages = [document, ...Array.from(document.querySelectorAll("iframe"), (frame) => frame.contentDocument)];
  return pages.flatMap((page) => page?.defaultView ?? []);
}

/** Makes the next press one of its own, as if the user had paused. Tests press so fast that any two look like a double tap. */
function pause(): void {
  for (const view of windowsInPage()) {
    const kit = frameworkOf(view)?.kit;
    if (!kit) continue;
    const guard = kit._requirePath(
      "qel/internal/platform/gestures/secondTap",
    ) as typeof import("../../src/platform/gestures/secondTap");
    guard.forgetFirstTap();
    guard.forgetFormerView();
  }
}

const START_EVENTS = { mouse: "mousedown", finger: "touchstart" };
type Device = keyof typeof START_EVENTS;

/**
 * Taps and swipes have a time limit, which a busy machine would exceed between two steps of a gesture. So until the
 * signal aborts, the event that begins a gesture always seems to have just happened.
 */
function keepStartFresh(device: Device, signal: AbortSignal): void {
  for (const view of windowsInPage()) {
    const refresh = (event: Event) =>
      event.isTrusted &&
      Object.defineProperty(event, "timeStamp", { configurable: true, get: () => view.performance.now() });
    view.addEventListener(START_EVENTS[device], refresh, { capture: true, signal });
  }
}

function pointer(device: Device) {
  let position: Point = { x: 0, y: 0 };
  let pressing: AbortController | undefined;
  let isHurried = false;
  const send = (action: "down" | "move" | "up", at: Point) => commands[device](action, (position = at));

  function down(where: Target | Point): Promise<void> {
    if (!isHurried) pause();
    pressing ??= new AbortController();
    keepStartFresh(device, pressing.signal);
    return send("down", pointOf(where));
  }

  async function up(): Promise<void> {
    await send("up", position);
    pressing?.abort();
    pressing = undefined;
  }

  async function press(where: Target | Point): Promise<void> {
    await down(where);
    await up();
  }

  return {
    down,
    up,
    move: (where: Target | Point) => send("move", pointOf(where)),
    /** Presses, moves by the distance in a few steps, and releases. */
    async drag(from: Target | Point, by: Partial<Point>): Promise<void> {
      const start = pointOf(from);
      await down(start);
      for (const share of [0.2, 0.4, 0.6, 0.8, 1]) {
        await send("move", { x: start.x + (by.x ?? 0) * share, y: start.y + (by.y ?? 0) * share });
      }
      await up();
    },
    /** Presses and releases. */
    press,
    /** Presses again before the user can have seen what the first press has done. */
    async pressTwice(where: Target | Point): Promise<void> {
      const point = pointOf(where);
      await press(point);
      isHurried = true;
      await press(point);
      isHurried = false;
    },
  };
}

export const mouse = pointer("mouse");
/** For a frame that was booted as a phone or tablet. */
export const finger = pointer("finger");

/** Turns the wheel over the target, by so many pixels downwards. */
export const turnWheel = (where: Target | Point, distance: number): Promise<void> =>
  commands.wheel(pointOf(where), distance);

/** A real click on whatever lies at the target's middle. */
export const click = mouse.press;

/** A real finger tap, in a frame that was booted as a phone or tablet. */
export const tap = finger.press;

export const doubleClick = mouse.pressTwice;
export const doubleTap = finger.pressTwice;

/** Real keys to the focused element: "abc{Enter}", "{Shift>}{Tab}{/Shift}". */
export const keys = (text: string): Promise<void> => userEvent.keyboard(text);

/** Lets the page do nothing else for some milliseconds. */
export function keepBusy(duration: number): void {
  const start = performance.now();
  while (performance.now() - start < duration);
}

/** Moves the browser into a time zone for the rest of the test. */
export async function inTimeZone(zone: string): Promise<void> {
  await commands.emulateTimeZone(zone);
  onTestFinished(() => commands.emulateTimeZone(""));
}
