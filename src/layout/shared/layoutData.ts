import { isA } from "../../base/classes";
import type Element from "../../core/Element";
import type LayoutData from "../../core/items/LayoutData";
import type ResponsiveFlowLayoutData from "../flow/ResponsiveFlowLayoutData";
import type GridData from "../grid/GridData";

/** Returns an element's layout data as a list: the data itself, or the entries of its variant data. */
export function layoutDataEntries(element: Element): LayoutData[] {
  const data = element.getLayoutData();
  if (isA(data, "qel.ui.core.VariantLayoutData")) return data.getMultipleLayoutData();
  return data ? [data] : [];
}

/**
 * Returns an element's layout data of the named class: the data itself, or the first of that class in its variant data.
 */
export function findLayoutData<Name extends keyof QelClasses>(
  element: Element,
  className: Name,
): QelClasses[Name] | undefined {
  const candidates: unknown[] = layoutDataEntries(element);
  return candidates.find((candidate) => isA(candidate, className));
}

export const gridDataOf = (element: Element): GridData | undefined => findLayoutData(element, "qel.ui.layout.GridData");

export const flowDataOf = (element: Element): ResponsiveFlowLayoutData | undefined =>
  findLayoutData(element, "qel.ui.layout.ResponsiveFlowLayoutData");
