// A double tap presses nothing but what one tap presses, and opens, closes, removes or leaves it only once.

import { expect, it, vi } from "vitest";
import type { Point } from "../support/commands";
import { runTimers } from "./clock";
import { TAKES_A_SECOND_TAP } from "./exceptions";
import { shownNodes } from "./stage";
import { SCENES, type Subject } from "./subjects";
import { eventsDuring, kindOf, middleOf, newPlaces, onScrollingPage, reach, touch, useFingers } from "./touching";

useFingers();

/** After these events, the place no longer shows what was tapped. */
const LEAVING = /\.(beforeOpen|afterOpen|opened|beforeClose|afterClose|closed|navigate|delete|tileDelete)$/;

async function tap(point: Point, times: number): Promise<string[]> {
  // On a busy machine, the second tap would come too late for one.
  const start = performance.now();
  const clock = vi.spyOn(Event.prototype, "timeStamp", "get");
  return eventsDuring(async () => {
    for (let count = 0; count < 2; count++) {
      clock.mockReturnValue(start + count * 100);
      if (count < times) await touch(point);
      await vi.advanceTimersByTimeAsync(100);
    }
    clock.mockRestore();
    await runTimers();
  });
}

/** Double taps new places of a fresh scene until one of them fires something, and returns its kind and what it has fired. */
function findActive(subject: Subject): Promise<{ kind: string; twice: string[] } | undefined> {
  return onScrollingPage(subject, async (box) => {
    for (const node of newPlaces(box)) {
      const [kind, point] = [kindOf(node), await reach(node)];
      if (!point || TAKES_A_SECOND_TAP.some(({ selector }) => node.closest(selector))) continue;
      const twice = await tap(point, 2);
      if (twice.length > 0) return { kind, twice };
    }
    return undefined;
  });
}

/** Taps the last place of a kind in a fresh scene, and returns what was fired. */
function tapOnce(subject: Subject, kind: string): Promise<string[]> {
  return onScrollingPage(subject, async (box) => {
    const node = shownNodes(box).findLast((each) => middleOf(each) && kindOf(each) === kind);
    const point = node && (await reach(node));
    return point ? tap(point, 1) : [];
  });
}

for (const subject of SCENES) {
  it(`${subject.name} takes a double tap for one`, { timeout: 120_000 }, async () => {
    const faults: string[] = [];
    for (let found = await findActive(subject); found; found = await findActive(subject)) {
      const { kind, twice } = found;
      const once = await tapOnce(subject, kind);
      const others = twice.filter((event) => !once.includes(event));
      const again = once.some((event) => LEAVING.test(event)) ? twice.slice(once.length) : [];
      if (others.length + again.length > 0)
        faults.push(`${kind} also fires ${[...new Set([...others, ...again])].join()}`);
    }
    expect(faults).toEqual([]);
  });
}
