// A double tap presses nothing but what one tap presses, and opens, closes, removes or leaves it only once.

import { expect, it, vi } from "vitest";
import { runTimers } from "./clock";
import { TAKES_A_SECOND_TAP } from "./exceptions";
import { shownNodes } from "./stage";
import { SCENES, type Subject } from "./subjects";
import { eventsDuring, kindOf, middleOf, newPlaces, onScrollingPage, touch, useFingers } from "./touching";

useFingers();

/** After these events, the place no longer shows what was tapped. */
const LEAVING = /\.(beforeOpen|afterOpen|opened|beforeClose|afterClose|closed|navigate|delete|tileDelete)$/;

/** Taps the last place of a kind in a fresh scene, and returns what was fired. */
function tap(subject: Subject, kind: string, times: number): Promise<string[]> {
  return onScrollingPage(subject, async (box) => {
    const node = shownNodes(box).findLast((each) => middleOf(each) && kindOf(each) === kind);
    const point = node && middleOf(node);
    if (!point || TAKES_A_SECOND_TAP.some(({ selector }) => node.closest(selector))) return [];
    return eventsDuring(async () => {
      for (let count = 0; count < times; count++) {
        await touch(point);
        await vi.advanceTimersByTimeAsync(100);
      }
      await runTimers();
    });
  });
}

for (const subject of SCENES) {
  it(`${subject.name} takes a double tap for one`, { timeout: 600_000 }, async () => {
    const faults: string[] = [];
    const kinds = await onScrollingPage(subject, async (box) => newPlaces(box).map(kindOf));
    for (const kind of kinds) {
      const once = await tap(subject, kind, 1);
      if (once.length === 0) continue;
      const twice = await tap(subject, kind, 2);
      const others = twice.filter((event) => !once.includes(event));
      const again = once.some((event) => LEAVING.test(event)) ? twice.slice(once.length) : [];
      if (others.length + again.length > 0)
        faults.push(`${kind} also fires ${[...new Set([...others, ...again])].join()}`);
    }
    expect(faults).toEqual([]);
  });
}
