import type { Optional } from "../../base/classes";
import { assert } from "../../kit/assert";
import { byId, containsOrEquals } from "../../kit/dom";
import { $, type ElementSet, type TouchPoint } from "../../platform/dom";

/** Finds the touch of the list that continues `touch`, which may be given by its identifier. */
export function find<Found extends Pick<TouchPoint, "identifier">>(
  touches: Optional<ArrayLike<Found>>,
  touch: Optional<Pick<TouchPoint, "identifier"> | number>,
): Found | undefined {
  if (!touches) return undefined;
  const identifier = typeof touch === "number" ? touch : touch?.identifier;
  assert(identifier !== undefined, "qel.m.touch.find(): oTouch must be a touch object or a number");
  return identifier === undefined ? undefined : Array.from(touches).find((each) => each.identifier === identifier);
}

/** Counts the touches that lie on an element, which may be given by its id. */
export function countContained(
  touches: Optional<ArrayLike<Pick<TouchPoint, "target">>>,
  element: Optional<Element | ElementSet | string>,
): number {
  if (!touches) return 0;
  const node = resolveNode(element);
  return node ? Array.from(touches).filter(({ target }) => containsOrEquals(node, target)).length : 0;
}

function resolveNode(element: unknown): Element | undefined {
  if (element instanceof Element) return element;
  if (typeof element === "string") return byId(element)[0];
  if (element instanceof $) return (element as ElementSet)[0];
  assert(false, "qel.m.touch.countContained(): vElement must be an element set, a DOM element or the id of one");
  return undefined;
}
