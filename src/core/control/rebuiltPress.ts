// A press commits the field that had the focus, and the change may rebuild the bound rows under the finger. The press
// then goes on with the new controls, provided that they show the same entry.

import type ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import type { ControlEvent } from "../../kit/events";
import { equal } from "../../kit/objects";
import type ListBinding from "../../model/ListBinding";
import { createEvent } from "../../platform/dom";
import { NO_TAP } from "../../platform/marks";
import type Element from "../Element";
import { isHoldingFocus, isUnfocused } from "../rendering/keptFocus";
import { trace } from "../rendering/successor";

interface Press {
  start: ControlEvent;
  /** The controls that got the start, innermost first. */
  receivers: Element[];
  entries: unknown[];
  findTarget: () => HTMLElement | undefined;
}

let press: Press | undefined;

/** Follows the press through an event that is about to be dispatched. */
export function notePress(event: ControlEvent, receivers: Element[]): void {
  if (event.type === "touchstart") {
    press = { start: event, receivers, entries: entriesAround(receivers[0]), findTarget: trace(event.target) };
  } else if (event.type === "mouseup") {
    focusReplacedTarget();
  } else if (["tap", "touchcancel", "keydown"].includes(event.type)) {
    press = undefined;
  }
}

/** Returns the control under the finger or the mouse button, until the tap has been handled. */
export function findPressed(): Element | undefined {
  return press?.receivers[0];
}

/** Focuses what was pressed. The browser focuses nothing if a rendering replaced the node as the button went down. */
function focusReplacedTarget(): void {
  if (!press || press.start.target.isConnected || !isUnfocused()) return;
  press.findTarget()?.closest<HTMLElement>("[tabindex], input, textarea, button")?.focus({ preventScroll: true });
}

/** Hands the press over to the successors of its controls, if the commit that has just run destroyed those. */
export function resumePress(): void {
  if (!press?.receivers[0].bIsDestroyed || isHoldingFocus()) return;
  const { start, receivers, entries, findTarget } = press;
  press = undefined;

  const core = getCore();
  const successors = receivers.flatMap((control) => (control.bIsDestroyed && core.byId(control.getId())) || []);
  if (successors.length === 0) return;
  if (!equal(entries, entriesAround(successors[0]))) return start.setMark(NO_TAP);

  core.applyChanges();
  const { touches, targetTouches, changedTouches } = start;
  const target = findTarget() ?? successors[0].getDomRef();
  if (!target) return;
  const again = createEvent("touchstart", {
    target,
    srcControl: successors[0],
    touches,
    targetTouches,
    changedTouches,
  });
  for (const control of successors) control._handleEvent(again);
}

/** Returns the path and the identity of each list entry that the object or one of its ancestors was made for. */
function entriesAround(object: ManagedObject): unknown[] {
  const parent = object.getParent();
  if (!parent) return [];
  const name = object.sParentAggregationName ?? "";
  const binding = parent.getBinding<Partial<ListBinding> & ListBinding>(name);
  const context = binding && object.getBindingContext(parent.getBindingInfo(name)?.model);
  return [...(context ? [context.getPath(), binding._identifyEntry?.(context)] : []), ...entriesAround(parent)];
}
