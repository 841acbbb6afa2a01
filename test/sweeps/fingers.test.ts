// Wherever a finger begins to scroll, or loses its touch to the system, no property changes and nothing is fired.

import { expect, it } from "vitest";
import { isA } from "../../src/base/classes";
import { getCore } from "../../src/kit/core";
import { equal } from "../../src/kit/objects";
import type { Point } from "../support/commands";
import { runTimers } from "./clock";
import { CLOSES_BESIDE, FOLLOWS_A_FINGER, FOLLOWS_SCROLLING } from "./exceptions";
import { controlsAround, nameOf } from "./stage";
import { SCENES } from "./subjects";
import { eventsDuring, newPlaces, onScrollingPage, reach, touch, useFingers } from "./touching";

useFingers();

/**
 * `by` is how far the finger travels. Only the scrolls have no `end`, and the test relies on that
 * to tell them from the cancelled touches.
 */
const GESTURES: Record<string, { by: Partial<Point>; end?: "up" | "cancel" }> = {
  "a cancelled touch": { by: {}, end: "cancel" },
  "a cancelled drag": { by: { x: 40 }, end: "cancel" },
  "a scroll sideways": { by: { x: -80 } },
  "a scroll down": { by: { y: -80 } },
  "a scroll up": { by: { y: 80 } },
};

/** Notes the values of all properties. The result names those that have changed since. */
function watchProperties(): () => string[] {
  const read = () =>
    Object.values(getCore().mElements).flatMap((element) => {
      const metadata = element.getMetadata();
      const names = Object.keys(metadata.getAllProperties());
      return names.map((name) => ({
        key: `${element.getId()}.${name}`,
        name: `${metadata.getName()}.${name}`,
        value: element.getProperty<unknown>(name),
      }));
    });
  const before = new Map(read().map(({ key, value }) => [key, value]));
  // Values are matched by element id. An element made during the gesture has no earlier value, and
  // one that is gone is not read again, so neither is reported.
  return () =>
    read()
      .filter(
        ({ key, name, value }) => !(name in FOLLOWS_SCROLLING) && before.has(key) && !equal(before.get(key), value),
      )
      .map(({ name }) => name);
}

/**
 * An offset that is absent or 0 never matches. On a slider, `x: -80` is meant to be followed, but
 * `y: 80` is not.
 */
function isMeantToFollow(node: HTMLElement, by: Partial<Point>): boolean {
  const around = controlsAround(node);
  return FOLLOWS_A_FINGER.some(({ className, axis }) => by[axis] && around.some((control) => isA(control, className)));
}

for (const subject of SCENES) {
  it(`${subject.name} leaves a scrolling finger alone`, { timeout: 120_000 }, () =>
    onScrollingPage(subject, async (box) => {
      const faults = new Set<string>();
      for (const node of newPlaces(box)) {
        for (const [name, { by, end }] of Object.entries(GESTURES)) {
          // Cancelled gestures are tried even on what follows a finger: a slider dragged by 40 has
          // to be back at its old value.
          if (!end && isMeantToFollow(node, by)) continue;
          // Asked anew for each gesture, since the one before may have moved things.
          const point = await reach(node);
          if (!point) continue;
          // Taken after the place is reached, so that changes made by getting there do not count.
          const findChanges = watchProperties();
          const fired = await eventsDuring(async () => {
            await touch(point, by, end);
            // Run while events are still recorded, so that what a timer fires late counts too.
            await runTimers();
          });
          for (const change of findChanges()) faults.add(`${name} from ${nameOf(node)} changes ${change}`);
          // A popover may close when the page beside it is touched, but not when the touch begins
          // inside the static area.
          const isInPopup = getCore().getStaticAreaRef().contains(node);
          for (const event of fired) {
            if (isInPopup || !CLOSES_BESIDE.test(event)) faults.add(`${name} from ${nameOf(node)} fires ${event}`);
          }
        }
      }
      expect([...faults]).toEqual([]);
    }),
  );
}
