import type Element from "../../core/Element";
import type View from "../../core/mvc/View";
import type { RouteMatch } from "../../core/routing/Route";

/** What the mobile library adds to the options of a target, or of a route with a view of its own. */
export interface NavigationOptions {
  name?: string;
  /** The view's place in the application's flow: the way to a lower level is a way back. */
  viewLevel?: number;
  /** The name of the transition; by default the container's `defaultTransitionName`. */
  transition?: string;
  transitionParameters?: object;
  /** Keeps the page that the area of a split container already shows, unless this target is the last one displayed. */
  preservePageInSplitContainer?: boolean;
}

/** A request to show a view that has been put into a container. */
export interface NavigationParameters extends Omit<NavigationOptions, "name" | "viewLevel"> {
  targetControl?: Element;
  view?: View;
  /** The name of the target or route that asks. */
  navigationIdentifier?: string;
  /** Data for the view's show events. */
  eventData?: object;
}

export interface DirectionInfo {
  /** The name of the target or route that is being displayed. */
  navigationIdentifier?: string;
  viewLevel?: number;
  /** Set to "Backwards" to navigate back whatever the view levels are. */
  direction?: string;
  /** Whether the browser's history decides the direction when the view levels do not. */
  askHistory?: boolean;
}

export function toRequest(
  { name, transition, transitionParameters, preservePageInSplitContainer }: NavigationOptions,
  shown: Pick<NavigationParameters, "targetControl" | "view" | "eventData">,
): NavigationParameters {
  return { ...shown, navigationIdentifier: name, transition, transitionParameters, preservePageInSplitContainer };
}

export function toRouteRequest({
  config,
  targetControl,
  view,
  arguments: eventData,
}: RouteMatch): NavigationParameters {
  return toRequest(config, { targetControl, view, eventData });
}

export function toDirectionInfo({ name, viewLevel }: NavigationOptions = {}): DirectionInfo {
  return { viewLevel, navigationIdentifier: name };
}
