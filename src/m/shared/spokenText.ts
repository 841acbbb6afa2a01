import InvisibleText from "../../core/invisibleText/InvisibleText";
import { $ } from "../../platform/dom";
import { libraryText } from "./texts";

/** Has the element with the id describe a node, or no longer. */
export function describeBy(node: Element, id: string, isDescription: boolean): void {
  const others = (node.getAttribute("aria-describedby") ?? "").split(" ").filter((other) => other && other !== id);
  const ids = isDescription ? [...others, id] : others;
  $(node).attr("aria-describedby", ids.join(" ") || null);
}

const ids = new Map<string, string>();

/**
 * Returns the id of a hidden text for screen readers. The text is made on first use and keeps the language of that
 * moment.
 */
export function spokenTextId(messageKey: string): string {
  const id = ids.get(messageKey) ?? new InvisibleText().setText(libraryText(messageKey)).toStatic().getId();
  ids.set(messageKey, id);
  return id;
}
