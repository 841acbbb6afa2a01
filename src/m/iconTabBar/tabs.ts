/*
 * Tells selectable tabs from separators and switches the selected look and ARIA state directly on
 * a tab's DOM element.
 */
import { isA } from "../../base/classes";
import type IconTabFilter from "./IconTabFilter";
import type IconTabSeparator from "./IconTabSeparator";

export type IconTab = IconTabFilter | IconTabSeparator;

/** Whether something is a tab that can be selected. */
export function isFilter(object: unknown): object is IconTabFilter {
  // Comparing by class name keeps the imports of both classes type-only.
  return isA(object, "qel.m.IconTabFilter");
}

export function markSelected(filter: IconTabFilter): void {
  filter.$().addClass("qelMITBSelected").attr("aria-selected", "true");
}

export function unmarkSelected(filter: IconTabFilter): void {
  filter.$().removeClass("qelMITBSelected").removeAttr("aria-selected aria-expanded");
}
