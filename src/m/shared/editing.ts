import { $ } from "../../platform/dom";

/** Tells whether the node needs the arrow keys and their like itself, so that a control around it leaves them alone. */
export function isEditable(node: HTMLElement | undefined): boolean {
  return !!node && (node.isContentEditable || $(node).is("input, textarea, select"));
}
