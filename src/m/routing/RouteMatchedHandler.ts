import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import type { RouteEvent } from "../../core/routing/Route";
import type Router from "../../core/routing/Router";
import { toDirectionInfo, toRouteRequest } from "./navigationRequests";
import TargetHandler from "./TargetHandler";

/** Adds navigation to a router of the core library whose routes have views of their own. The mobile router needs none. */
@published
export default class RouteMatchedHandler extends declareClass(BaseObject, "qel.m.routing.RouteMatchedHandler") {
  private readonly _oRouter: Router;
  private readonly _oTargetHandler: TargetHandler;

  constructor(router: Router, closeDialogs?: boolean) {
    super();
    this._oRouter = router;
    this._oTargetHandler = new TargetHandler(closeDialogs);
    router.attachRouteMatched(this._queue, this).attachRoutePatternMatched(this._navigate, this);
  }

  /** Sets whether a navigation closes the open popovers and dialogs. */
  setCloseDialogs(closeDialogs: boolean): this {
    this._oTargetHandler.setCloseDialogs(closeDialogs);
    return this;
  }

  getCloseDialogs(): boolean {
    return this._oTargetHandler.getCloseDialogs();
  }

  override destroy(): void {
    this._oRouter.detachRouteMatched(this._queue, this).detachRoutePatternMatched(this._navigate, this);
    this._oTargetHandler.destroy();
    super.destroy();
  }

  private _queue(event: RouteEvent<Router>): void {
    this._oTargetHandler.addNavigation(toRouteRequest(event.getParameters()));
  }

  private _navigate(event: RouteEvent<Router>): void {
    this._oTargetHandler.navigate({ ...toDirectionInfo(event.getParameter("config")), askHistory: true });
  }
}
