import type Element from "../../core/Element";
import type { ControlEvent } from "../../kit/events";
import { $ } from "../../platform/dom";

/** Tells whether the node needs the arrow keys and their like itself, so that a control around it leaves them alone. */
export function isEditable(node: HTMLElement | undefined): boolean {
  return !!node && (node.isContentEditable || $(node).is("input, textarea, select"));
}

/** Finds where a key is pressed. For a web component, whose own node is the target, that is what has the focus in it. */
export function findPressed(target: HTMLElement): HTMLElement {
  const inner = target.shadowRoot?.activeElement;
  return inner ? findPressed(inner as HTMLElement) : target;
}

/**
 * Tells whether a key is pressed on the control itself: not on one inside it, nor in a field or on a link or button of the
 * application's own, which belongs to no other control.
 */
export function isPressedOn(control: Element, { srcControl, target }: ControlEvent): boolean {
  const node = findPressed(target);
  if (srcControl !== control || isEditable(node)) return false;
  return target === control.getFocusDomRef() || !$(node).is("a[href], button, summary");
}
