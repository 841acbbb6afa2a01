import { isA } from "../../base/classes";
import { callMethod } from "../../base/managed/members";
import type ManagedObject from "../../base/ManagedObject";
import { log } from "../../kit/log";
import { setObject } from "../../kit/objects";
import type { DeclarableClass, Scope } from "../declarative/objectDraft";
import { createView } from "../mvc/viewFactory";
import { requireClass } from "../runtime/lazyStubs";
import { findCustomizing, type ViewExtension } from "./customizing";

type Content = ManagedObject | ManagedObject[] | null | undefined;

/**
 * Creates the controls for a named place in a view or fragment (`qel.ui.extensionpoint`). They come from the
 * customizing of the container's component, or else from `createDefaultContent`.
 *
 * @param target also receives the controls, in the named aggregation or else in its default one
 */
export default function extensionpoint(
  container: ManagedObject,
  name: string,
  createDefaultContent?: () => Content,
  target?: ManagedObject,
  aggregationName?: string,
): ManagedObject[] {
  const { definitionName, view, owner = container } = locate(container);
  const extension = view && findCustomizing()?.getViewExtension(definitionName, name, owner);
  const content = (extension && createExtension(extension, name, view)) ?? createDefaultContent?.();
  if (!content) return [];

  const controls = [content].flat();
  const aggregation = target?.getMetadata().getAggregation(aggregationName);
  if (target && aggregation) {
    for (const control of controls) callMethod(target, aggregation._sMutator, control);
  } else if (target) {
    log.error(
      `Creating extension point failed - Tried to add extension point with name ${name} to an aggregation of ` +
        `${target.getId()} in view ${view?.sViewName}, but sAggregationName was not provided correctly and I could ` +
        "not find a default aggregation",
    );
  }
  return controls;
}

setObject("qel.ui.extensionpoint", extensionpoint);

/**
 * Returns the name under which customizing knows the container, and the view that it is or belongs to. A sub view
 * counts as part of the view or fragment that declares it, whose component therefore decides, also for rows that are
 * made later.
 */
function locate(container: ManagedObject): { definitionName?: string; view?: Scope; owner?: ManagedObject } {
  if (isA(container, "qel.ui.core.mvc.XMLView") && container._oDeclaredIn) {
    const owner = container._oDeclaredIn;
    return { definitionName: locate(owner).definitionName, view: container._oContainingView, owner };
  }
  if (isA(container, "qel.ui.core.mvc.View")) return { definitionName: container.sViewName, view: container };
  if (!isA(container, "qel.ui.core.Fragment")) return {};
  return { definitionName: container.getFragmentName(), view: container._oContainingView };
}

function createExtension(extension: ViewExtension, pointName: string, view: Scope): Content {
  const { className, type, viewName, fragmentName } = extension;
  const place = `for extension point '${pointName}' in View '${view.sViewName}': ${className}`;
  if (!className) {
    log.warning(`Customizing: no extension className configured in Component ${place}`);
    return undefined;
  }

  const Class = requireClass<DeclarableClass>(className)!;
  log.info(`Customizing: View extension found ${place}: ${viewName || fragmentName}`);
  if (className === "qel.ui.core.Fragment") return new Class({ type, fragmentName, containingView: view });
  if (className === "qel.ui.core.mvc.View") return createView({ type, viewName });
  log.warning(`Customizing: Unknown extension className configured (and ignored) in Component ${place}`);
  return undefined;
}
