import { isA } from "../../base/classes";
import type Element from "../../core/Element";

/** An element's layout data of the named class: the data itself, or the first of that class in its variant data. */
export function findLayoutData<Name extends keyof QelClasses>(
  element: Element,
  className: Name,
): QelClasses[Name] | undefined {
  const data = element.getLayoutData();
  const candidates: unknown[] = isA(data, "qel.ui.core.VariantLayoutData") ? data.getMultipleLayoutData() : [data];
  return candidates.find((candidate) => isA(candidate, className));
}
