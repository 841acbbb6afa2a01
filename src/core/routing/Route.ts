import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider, { type AttachArguments, type EventHandler } from "../../base/EventProvider";
import { log } from "../../kit/log";
import { type RouteArguments, type RouteParameters, RoutePattern } from "../../platform/routePatterns";
import type Element from "../Element";
import type View from "../mvc/View";
import { type Placement, placeView } from "./placement";
import { listRoutes, type RouteConfig } from "./routeConfig";
import type Router from "./Router";

/** The parameters of the events of a route, and of the router's route events. */
export interface RouteMatch {
  name: string;
  /** The values of the parameters in the pattern that matched. */
  arguments: RouteArguments;
  /** The route's configuration over the router's defaults. */
  config: RouteConfig;
  /** For a route with a view of its own: that view, and its container. */
  view?: View;
  targetControl?: Element;
}

export type RouteEvent<Source> = Event<RouteMatch, Source>;

/**
 * A pattern for the hash, and what to display when it matches. Its events come when everything is displayed: "matched"
 * also for the pattern of a sub-route, "patternMatched" only for its own.
 */
@published
export default class Route extends declareClass(EventProvider, "qel.ui.core.routing.Route") {
  _oConfig: RouteConfig;
  bIsDestroyed?: boolean;
  private readonly _oRouter: Router;
  private readonly _oParent?: Route;
  private readonly _oPattern?: RoutePattern;

  constructor(router: Router, config: RouteConfig, parent?: Route) {
    super();
    this._oRouter = router;
    this._oConfig = config;
    this._oParent = parent;

    if (typeof config.pattern === "string") {
      this._oPattern = new RoutePattern(config.pattern);
      router._oRouter?.add(this._oPattern, (routeArguments) => this._onPatternMatched(routeArguments));
    }
    for (const subroute of listRoutes(config.subroutes)) router.addRoute(subroute, this);
  }

  /** Returns the pattern with the values filled in, not encoded. Logs an error instead if a value is missing. */
  getURL(parameters: RouteParameters = {}): string | undefined {
    const missing = this._oPattern?.findMissing(parameters);
    if (missing?.length === 0) {
      this._warnOfSlashes(parameters);
      return this._oPattern?.fill(parameters);
    }

    const lack = missing ? `needs a value for ${missing.join(", ")}` : "has no pattern";
    log.error(`Route with name ${this._oConfig.name} ${lack}`, this);
    return undefined;
  }

  private _warnOfSlashes(parameters: RouteParameters): void {
    const divided = this._oPattern!.findDivided(parameters);
    if (divided.length === 0) return;
    const remedy = "encode it with encodeURIComponent, and decode it when the route matches";
    log.warning(`Route with name ${this._oConfig.name} gets a slash in ${divided.join(", ")}: ${remedy}`, this);
  }

  attachMatched(...registration: AttachArguments<RouteEvent<Route>>): this {
    return this.attachEvent("matched", ...registration);
  }

  detachMatched(handler: EventHandler<RouteEvent<Route>>, listener?: object): this {
    return this.detachEvent("matched", handler, listener);
  }

  attachPatternMatched(...registration: AttachArguments<RouteEvent<Route>>): this {
    return this.attachEvent("patternMatched", ...registration);
  }

  detachPatternMatched(handler: EventHandler<RouteEvent<Route>>, listener?: object): this {
    return this.detachEvent("patternMatched", handler, listener);
  }

  override destroy(): this {
    super.destroy();
    if (this._oPattern) this._oRouter._oRouter?.remove(this._oPattern);
    this.bIsDestroyed = true;
    return this;
  }

  private _onPatternMatched(routeArguments: RouteArguments): void {
    const router = this._oRouter;
    const routes = this._getLineage();
    const matches: RouteMatch[] = [];
    for (const route of routes) matches.push(route._display(routeArguments, matches.at(-1)?.view));
    const ownMatch = matches[matches.length - 1];
    router._onRouteDisplayed?.(ownMatch);

    for (const [index, route] of routes.entries()) {
      route.fireEvent("matched", matches[index]);
      router.fireRouteMatched(matches[index]);
    }
    this.fireEvent("patternMatched", ownMatch);
    router.fireRoutePatternMatched(ownMatch);
  }

  /** Returns the routes from the topmost parent down to this one. */
  private _getLineage(): Route[] {
    return [...(this._oParent?._getLineage() ?? []), this];
  }

  _display(routeArguments: RouteArguments, parentView: View | undefined): RouteMatch {
    const router = this._oRouter;
    // The defaults are read now, since a component adds `targetParent` to them after the routes exist.
    const config: RouteConfig = { ...router._oConfig, ...this._oConfig };
    const match: RouteMatch = { name: config.name ?? "", arguments: routeArguments, config };
    if (config.target) this._displayTargets(config.target, routeArguments);

    const placement = this._oConfig.viewName ? this._placeOwnView(config, parentView) : undefined;
    if (placement) {
      match.view = placement.view;
      match.targetControl = placement.control;
      router._onViewPlaced?.(match);
    }
    return match;
  }

  private _displayTargets(names: string | string[], routeArguments: RouteArguments): void {
    const targets = this._oRouter.getTargets();
    if (targets) targets._display(names, routeArguments);
    else log.error(`Route with name ${this._oConfig.name} names a target, but the router has no targets`, this);
  }

  private _placeOwnView(options: RouteConfig, parentView: View | undefined): Placement | undefined {
    const getView = (viewName: string) => this._oRouter.getView(viewName, options.viewType, options.viewId);
    return placeView({ options, parentView, getView, origin: this });
  }
}
