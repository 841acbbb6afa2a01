// What the sweeps with fingers share.

import { beforeAll, beforeEach, vi } from "vitest";
import { commands } from "vitest/browser";
import EventProvider from "../../src/base/EventProvider";
import ManagedObject from "../../src/base/ManagedObject";
import { forgetFirstTap, forgetFormerView } from "../../src/platform/gestures/secondTap";
import type { Point } from "../support/commands";
import { complete, settle, useFakeClock, withTimersDue } from "./clock";
import { classOf, controlsAround, Holder, nameOf, oneOfEach, onStage, shownNodes } from "./stage";
import type { Subject } from "./subjects";

/** Tries every kind of place in each scene, and not only one of each control in the whole gallery. */
const IS_THOROUGH = import.meta.env.VITE_PLACES === "all";

/** Events that tell of a scroll, a rendering or a drag under way, and not of a change. */
const HARMLESS =
  /^_|^(scroll|resize|update(Started|Finished)|growing(Started|Finished)|afterRendering|modelContextChange|liveChange)$/;

/** Uses the fake clock, but not for `performance`: touches have the browser's time. */
export function useFingers(): void {
  useFakeClock(["Date", "setTimeout", "clearTimeout", "setInterval", "clearInterval", "requestAnimationFrame"]);
  if (IS_THOROUGH) beforeEach(() => tried.clear());
  // To dial a number, the browser opens a dialog of its own, behind which the page gets no more touches.
  const stay = (event: NavigateEvent) => !event.destination.sameDocument && event.preventDefault();
  beforeAll(() => navigation.addEventListener("navigate", stay));
  beforeEach(({ skip }) => skip(isCutOff, "the browser has stopped answering touches"));
}

export const kindOf = (node: Element): string => (IS_THOROUGH ? nameOf(node) : classOf(controlsAround(node)[0]));

const tried = new Set<string>();

/** Scrolls the node into view, and returns its middle if a finger can touch it there. */
export function middleOf(node: HTMLElement): Point | undefined {
  node.scrollIntoView({ block: "center", inline: "nearest", behavior: "instant" });
  const { left, top, width, height } = node.getBoundingClientRect();
  const point = { x: left + width / 2, y: top + height / 2 };
  return document.elementFromPoint(point.x, point.y) === node ? point : undefined;
}

/** Brings the node into view and the page to rest, as scrolling may cover it, and returns its middle like `middleOf`. */
export async function reach(node: HTMLElement): Promise<Point | undefined> {
  middleOf(node);
  await settle();
  return middleOf(node);
}

/** Goes through the places of a scene, one of each kind that has not been tried yet. */
export function* newPlaces(box: HTMLElement): Generator<HTMLElement> {
  for (const node of oneOfEach(shownNodes(box).filter(middleOf), kindOf)) {
    const kind = kindOf(node);
    if (tried.has(kind)) continue;
    tried.add(kind);
    yield node;
  }
}

/** Shows a scene in the middle of a page that scrolls, for the duration of `work`. */
export function onScrollingPage<Result>(
  subject: Subject,
  work: (box: HTMLElement) => Promise<Result>,
): Promise<Result> {
  return onStage(subject, async ({ box, root, controls, act }) => {
    if (typeof subject.scene === "function") box.style.margin = "100vh 0";
    root.addContent(new Holder({ content: controls }));
    await complete(undefined);
    await act();
    await complete(undefined);
    return work(box);
  });
}

/** Whether a touch has failed. The browser then answers none after it either. */
let isCutOff = false;

/** Puts a finger down at a point of this page, moves it there in steps, and lifts it or has the system take it. */
export async function touch(from: Point, by: Partial<Point> = {}, end: "up" | "cancel" = "up"): Promise<void> {
  const frame = window.frameElement?.getBoundingClientRect();
  const { x = 0, y = 0 } = by;
  const shares = x || y ? [0, 0.15, 0.5, 1] : [0];
  const points = shares.map((share) => ({
    x: from.x + (frame?.left ?? 0) + x * share,
    y: from.y + (frame?.top ?? 0) + y * share,
  }));
  const place = document.elementFromPoint(from.x, from.y);
  const stroke = commands.stroke(end, ...points);
  // A tap has effects that wait for a timer. While a finger scrolls, the page is left alone.
  const isTap = end === "up" && points.length === 1;
  await (isTap ? withTimersDue(stroke) : stroke).catch((error: unknown) => {
    isCutOff = true;
    throw new Error(`At ${place ? nameOf(place) : "no place"}`, { cause: error });
  });
}

/** Lists what controls fire during `work`, as "class.event". */
export async function eventsDuring(work: () => Promise<unknown>): Promise<string[]> {
  const fired: string[] = [];
  const { fireEvent } = EventProvider.prototype;
  const spy = vi.spyOn(EventProvider.prototype, "fireEvent").mockImplementation(function (
    this: EventProvider,
    ...args
  ) {
    if (this instanceof ManagedObject && !HARMLESS.test(args[0])) {
      fired.push(`${this.getMetadata().getName()}.${args[0]}`);
    }
    return fireEvent.apply(this, args) as never;
  });
  forgetFirstTap();
  forgetFormerView();
  await work();
  spy.mockRestore();
  return fired;
}
