import type Element from "../../core/Element";
import type { ControlEvent } from "../../kit/events";
import { $ } from "../../platform/dom";

/** Finds what has the focus in a web component, whose own node stands for it in the events outside. */
function findFocused(node: HTMLElement): HTMLElement {
  const inner = node.shadowRoot?.activeElement;
  return inner ? findFocused(inner as HTMLElement) : node;
}

/** Tells whether the node needs the arrow keys and their like itself, so that a control around it leaves them alone. */
export function isEditable(node: HTMLElement | undefined): boolean {
  const field = node && findFocused(node);
  return !!field && (field.isContentEditable || $(field).is("input, textarea, select"));
}

/**
 * Tells whether a key is pressed on the control itself: not on one inside it, nor in a field or on a link or button of the
 * application's own, which belongs to no other control.
 */
export function isPressedOn(control: Element, { srcControl, target }: ControlEvent): boolean {
  if (srcControl !== control || isEditable(target)) return false;
  return target === control.getFocusDomRef() || !$(findFocused(target)).is("a[href], button, summary");
}
