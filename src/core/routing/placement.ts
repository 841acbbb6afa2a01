import { isA } from "../../base/classes";
import { callMethod } from "../../base/managed/members";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import type Element from "../Element";
import type { ViewType } from "../enums";
import type View from "../mvc/View";

/** Which view to show, and where. A target has these options, and so has a route that shows a view by itself. */
export interface ViewOptions {
  name?: string;
  viewName?: string;
  viewType?: ViewType;
  /** The package that is put before `viewName`, with a dot between them. */
  viewPath?: string;
  viewId?: string;
  /**
   * The id of the container. It is looked for in the parent's view, or else in `targetParent` and `rootView`; then
   * globally.
   */
  controlId?: string;
  controlAggregation?: string;
  /** Whether the aggregation is emptied before the view is added. */
  clearAggregation?: boolean;
  /** The id of the view that holds the container. */
  targetParent?: string;
  /** The id of the component's root view. */
  rootView?: string;
}

export interface Placement {
  view: View;
  /** The container; absent when the options ask for none. */
  control?: Element;
}

export interface PlacementRequest {
  options: ViewOptions;
  /** The view of the parent target or route. */
  parentView: View | undefined;
  getView(fullName: string): View;
  /** The target or route, in whose name a failure is logged. */
  origin: object;
}

/** Gets a view and puts it into its container. Logs a failure and returns undefined. */
export function placeView(request: PlacementRequest): Placement | undefined {
  try {
    return place(request);
  } catch (cause) {
    log.error(`Cannot display '${request.options.name}'.`, cause, request.origin);
    return undefined;
  }
}

function place({ options, parentView, getView }: PlacementRequest): Placement {
  const { viewName, viewPath, controlId, controlAggregation } = options;
  if (!viewName) throw new Error("viewName is missing.");
  const view = getView(viewPath ? `${viewPath}.${viewName}` : viewName);

  if (!controlId && !controlAggregation) return { view };
  if (!controlId || !controlAggregation) throw new Error("controlId and controlAggregation are both needed.");
  const control = findContainer(controlId, parentView ? [parentView] : findOuterViews(options));
  const aggregation = control.getMetadata().getAggregation(controlAggregation);
  if (!aggregation) throw new Error(`${control.toString()} has no aggregation '${controlAggregation}'.`);

  if (options.clearAggregation && aggregation.multiple) callMethod(control, aggregation._sRemoveAllMutator);
  callMethod(control, aggregation._sMutator, view);
  return { view, control };
}

function findOuterViews({ targetParent, rootView }: ViewOptions): View[] {
  return [targetParent, rootView].map((id) => getCore().byId(id)).filter((view) => isA(view, "qel.ui.core.mvc.View"));
}

function findContainer(id: string, views: View[]): Element {
  const container = views.map((view) => view.byId(id)).find(Boolean) ?? getCore().byId(id);
  if (!container) throw new Error(`There is no control with the id '${id}'.`);
  return container;
}
