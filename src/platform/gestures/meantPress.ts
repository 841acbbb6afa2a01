// What a press is for. People press what they see, and their finger needs a moment to get there. Somebody double-taps the delete
// icon of a row, and after the first tap the next row moves up under the finger: the second tap is for nothing. Or the page is
// busy with that for a second, and somebody taps another row, which has moved before the page hears of it: that row is meant.

import { type Box, contains, type Point } from "./inView";
import { NATIVE_FIELDS } from "./touchToMouse";

/** How soon after a press the next one may be the second tap of a double tap. */
export const DOUBLE_TAP_MS = 500;
/** How far from the first tap the second one may land. */
const REACH = 30;

/** An icon that can be pressed takes no focus, and only has the cursor of one. The browser adds a blank when a style changes. */
const PRESSABLE_ICON = '[style*="cursor:pointer"], [style*="cursor: pointer"]';

export const PRESSABLE = `${NATIVE_FIELDS}, a[href], button, summary, label, [tabindex], [role=button], [role=option], ${PRESSABLE_ICON}`;

/** Something that a person has seen. */
export interface Thing {
  /** Where it was. */
  box: Box;
  /** Finds the node that stands for it now. */
  find: () => Element | undefined;
}

/** A finger or the mouse button that goes down. */
export interface Attempt extends Point {
  time: number;
  /** What it would press. */
  node: Element;
}

/** The press before, of whose double tap the next one may be the second tap. */
export interface FirstTap extends Point {
  time: number;
  /** What could be pressed there when the person set out for it. */
  things: Thing[];
  /** Whether something has opened or closed since, or the page has changed. */
  hasLeft: boolean;
  /** When its effects could be seen. */
  seenAt: number;
}

/** A change of what the page shows. */
export interface Change {
  /** What could be pressed before, the foremost last. */
  things: Thing[];
  /** When it could be seen. */
  seenAt: number;
}

/**
 * Finds what a press is meant for, which is what its place showed when the person set out for it, wherever that is now. Gives
 * nothing if the press does not count. `change` is the first one that could not be seen yet when the press was made.
 */
export function findMeant(
  press: Attempt,
  firstTap: FirstTap | undefined,
  change: Change | undefined,
): Element | undefined {
  // Whoever double-taps sets out for both taps before the first one.
  if (isSecondTap(press, firstTap)) return isMeantTwice(press, firstTap) ? press.node : undefined;
  return change ? findSeen(press, change.things) : press.node;
}

/** Returns whether a press comes so soon after another that both were one decision. */
export function isSecondTap(press: Attempt, firstTap: FirstTap | undefined): firstTap is FirstTap {
  if (!firstTap || Math.hypot(press.x - firstTap.x, press.y - firstTap.y) > REACH) return false;
  return press.time < Math.max(firstTap.time + DOUBLE_TAP_MS, firstTap.seenAt);
}

/** Returns whether the second tap of a double tap hits what its place showed before the first one. */
function isMeantTwice(press: Attempt, { things, hasLeft }: FirstTap): boolean {
  // What has opened or closed was all that the double tap was for. In a text, it selects a word.
  if (hasLeft && !press.node.matches(NATIVE_FIELDS)) return false;
  return thingsAt(press, things).some(({ find }) => find() === press.node);
}

/** Finds what the place of a press showed before a change. */
function findSeen(press: Attempt, former: Thing[]): Element | undefined {
  const isHit = ({ find }: Thing) => find() === press.node;
  const seen = thingsAt(press, former);
  const foremost = seen.at(-1);
  // On an empty place, what is new may be pressed at once, but nothing that has moved there.
  if (!foremost) return former.some(isHit) ? undefined : press.node;
  const present = foremost.find();
  const hasStayed = present && contains(present.getBoundingClientRect(), press);
  if (!hasStayed) return present;
  // Something else may have come over it.
  return seen.some(isHit) || !press.node.matches(PRESSABLE) ? press.node : undefined;
}

/** Lists what could be pressed at a point. */
export const thingsAt = <Seen extends Thing>(point: Point, things: Seen[]): Seen[] =>
  things.filter(({ box }) => contains(box, point));
