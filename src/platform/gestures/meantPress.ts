// Which presses count. People press what they see, and their finger needs a moment to get there. Somebody double-taps the delete
// icon of a row, and after the first tap the next row moves up under the finger. Or the page is busy with that for a second, and
// somebody taps another row that is about to move.

import { type Box, contains, type Point } from "./inView";
import { NATIVE_FIELDS } from "./touchToMouse";

/** How soon after a press the next one may be the second tap of a double tap. */
export const DOUBLE_TAP_MS = 500;
/** How far from the first tap the second one may land. */
const REACH = 30;

export const PRESSABLE = `${NATIVE_FIELDS}, a[href], button, summary, label, [tabindex], [role=button], [role=option]`;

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
 * Finds what a press is meant for: what its place showed when the person set out for it. For the second tap of a double tap, that
 * was before the first one. `change` is the first one that could not be seen yet when the press was made. Gives nothing if the
 * press does not count.
 */
export function findMeant(
  press: Attempt,
  firstTap: FirstTap | undefined,
  change: Change | undefined,
): Element | undefined {
  if (!isSecondTap(press, firstTap)) return change ? findSeen(press, change.things) : press.node;
  // What has opened or closed was all that the double tap was for. In a text, it selects a word.
  if (firstTap.hasLeft && !press.node.matches(NATIVE_FIELDS)) return undefined;
  return thingsAt(press, firstTap.things).some(({ find }) => find() === press.node) ? press.node : undefined;
}

/** Returns whether a press comes so soon after another that both were one decision. */
export function isSecondTap(press: Attempt, firstTap: FirstTap | undefined): firstTap is FirstTap {
  if (!firstTap || Math.hypot(press.x - firstTap.x, press.y - firstTap.y) > REACH) return false;
  return press.time < Math.max(firstTap.time + DOUBLE_TAP_MS, firstTap.seenAt);
}

/** Finds what the place of a press showed before a change, wherever that is now. */
function findSeen(press: Attempt, former: Thing[]): Element | undefined {
  const isHit = ({ find }: Thing) => find() === press.node;
  const seen = thingsAt(press, former);
  const foremost = seen.at(-1);
  // On an empty place, what is new may be pressed at once, but nothing that has moved there.
  if (!foremost) return former.some(isHit) ? undefined : press.node;
  const present = foremost.find();
  if (!present || !contains(present.getBoundingClientRect(), press)) return present;
  return seen.some(isHit) || !press.node.matches(PRESSABLE) ? press.node : undefined;
}

/** Lists what could be pressed at a point. */
export const thingsAt = <Seen extends Thing>(point: Point, things: Seen[]): Seen[] =>
  things.filter(({ box }) => contains(box, point));
