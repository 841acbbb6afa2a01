import type Element from "../../core/Element";
import type { ControlEvent } from "../../kit/events";
import { $ } from "../../platform/dom";

/** Tells whether the node needs the arrow keys and their like itself, so that a control around it leaves them alone. */
export function isEditable(node: HTMLElement | undefined): boolean {
  return !!node && (node.isContentEditable || $(node).is("input, textarea, select"));
}

/**
 * Tells whether a key is pressed on the control itself: not on one inside it, nor in a field or on a link or button of the
 * application's own, which belongs to no other control.
 */
export function isPressedOn(control: Element, { srcControl, target }: ControlEvent): boolean {
  const hasOwnUse = isEditable(target) || $(target).is("a[href], button, summary");
  return srcControl === control && (!hasOwnUse || target === control.getDomRef());
}
