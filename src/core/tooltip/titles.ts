import { $ } from "../../platform/dom";
import type Element from "../Element";

export interface TitledElement extends Element {
  /** Returns the nodes besides the root that carry a title. */
  getTooltipDomRefs?(): (HTMLElement | null | undefined)[];
}

export interface StoredTitle {
  domref: HTMLElement;
  tooltip: string;
}

/** Empties the titles that the browser could show for an element, and returns what they were. */
export function takeTitles(element: TitledElement | undefined): StoredTitle[] {
  const root = element?.$() ?? $();
  const stored: StoredTitle[] = [];
  for (const node of [...root, ...root.parents(), ...(element?.getTooltipDomRefs?.() ?? [])]) {
    if (!node?.title) continue;
    stored.push({ domref: node, tooltip: node.title });
    node.title = "";
  }
  return stored;
}

/** Puts the titles back, except where a new one has been set in the meantime. */
export function restoreTitles(stored: StoredTitle[]): void {
  for (const { domref, tooltip } of stored) domref.title ||= tooltip;
}
