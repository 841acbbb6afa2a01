import { declareClass, published } from "../../base/classes";
import type { RouteMatch } from "../../core/routing/Route";
import CoreRouter, { type RouterConfig } from "../../core/routing/Router";
import type { TargetOptions } from "../../core/routing/Target";
import { toDirectionInfo, toRouteRequest } from "./navigationRequests";
import TargetHandler from "./TargetHandler";
import Targets from "./Targets";

/**
 * The router for apps, split apps and their containers. A matching route closes the open dialogs and navigates to its
 * views: by their levels, or else the way the user went in the browser's history.
 */
@published
export default class Router extends declareClass(CoreRouter, "qel.m.routing.Router") {
  declare _oTargets?: Targets;
  declare _oTargetHandler?: TargetHandler;

  /** Returns the handler that navigates the containers, creating it on first use. */
  getTargetHandler(): TargetHandler {
    return (this._oTargetHandler ??= new TargetHandler());
  }

  override destroy(): this {
    super.destroy();
    this._oTargetHandler?.destroy();
    this._oTargetHandler = undefined;
    return this;
  }

  override _createTargets(config: RouterConfig | undefined, targets: Record<string, TargetOptions>): Targets {
    return new Targets({
      views: this._oViews,
      config: { clearAggregation: false, ...config },
      targets,
      targetHandler: this.getTargetHandler(),
    });
  }

  override _onViewPlaced(match: RouteMatch): void {
    this.getTargetHandler().addNavigation(toRouteRequest(match));
  }

  override _onRouteDisplayed({ view, config }: RouteMatch): void {
    const lastShown = view ? config : this._oTargets?._getLastOptions();
    this.getTargetHandler().navigate({ ...toDirectionInfo(lastShown), askHistory: true });
  }
}
