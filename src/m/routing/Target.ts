/*
 * Places a view through the base class and queues a request that combines the target's options
 * with the resulting placement. Nothing moves at this point: the handler passed to the constructor
 * holds the requests until its `navigate` is called, so targets displayed together can be resolved
 * in one step.
 */
import { declareClass, published } from "../../base/classes";
import type View from "../../core/mvc/View";
import type { Placement } from "../../core/routing/placement";
import CoreTarget, { type TargetOptions } from "../../core/routing/Target";
import type Views from "../../core/routing/Views";
import { toRequest } from "./navigationRequests";
import type TargetHandler from "./TargetHandler";

/** A target that, once its view is in the container, asks the target handler for the navigation to it. */
@published
export default class Target extends declareClass(CoreTarget, "qel.m.routing.Target") {
  _oTargetHandler: TargetHandler;

  constructor(options: TargetOptions, views: Views, parent: CoreTarget | undefined, targetHandler: TargetHandler) {
    super(options, views, parent);
    this._oTargetHandler = targetHandler;
  }

  protected override _place(parentView: View | undefined, eventData?: object): Placement | undefined {
    const placement = super._place(parentView, eventData);
    // Without a placement there is no view to move to, so nothing is queued.
    if (placement) {
      const { control: targetControl, view } = placement;
      this._oTargetHandler.addNavigation(toRequest(this._oOptions, { targetControl, view, eventData }));
    }
    return placement;
  }
}
