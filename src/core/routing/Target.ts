import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider, { type AttachArguments, type EventHandler } from "../../base/EventProvider";
import { log } from "../../kit/log";
import type View from "../mvc/View";
import { type Placement, placeView, type ViewOptions } from "./placement";
import type Views from "./Views";

export interface TargetOptions extends ViewOptions {
  /** The name of the target that is displayed before this one, and whose view holds the container. */
  parent?: string;
  [forSubclasses: string]: unknown;
}

export interface TargetDisplay extends Placement {
  config: TargetOptions;
  /** The data that was passed to `display`. */
  data?: object;
}

type DisplayEvent = Event<TargetDisplay, Target>;

/** One view and the place where it goes. The view is created when the target is first displayed. */
@published
export default class Target extends declareClass(EventProvider, "qel.ui.core.routing.Target") {
  /** @internal */
  _oOptions: TargetOptions;
  _oViews: Views;
  _oParent?: Target;
  bIsDestroyed?: boolean;

  constructor(options: TargetOptions, views: Views, parent?: Target) {
    super();
    this._oOptions = options;
    this._oViews = views;
    this._oParent = parent;
  }

  /** Displays the parents, from the top down, and then this target. Logs a failure and returns undefined. */
  display(data?: object): Placement | undefined {
    if (this._hasParentLoop()) {
      log.error(`Cannot display '${this._oOptions.name}'. Its parents form a loop.`, this);
      return undefined;
    }
    const parentView = this._oParent?.display(data)?.view;
    if (this._oParent && !parentView) return undefined;

    const placement = this._place(parentView, data);
    if (placement) this.fireDisplay({ ...placement, config: this._oOptions, data });
    return placement;
  }

  attachDisplay(...registration: AttachArguments<DisplayEvent>): this {
    return this.attachEvent("display", ...registration);
  }

  detachDisplay(handler: EventHandler<DisplayEvent>, listener?: object): this {
    return this.detachEvent("display", handler, listener);
  }

  fireDisplay(parameters?: TargetDisplay): this {
    return this.fireEvent("display", parameters);
  }

  /** Destroys the target, but not its view, which stays in the cache. */
  override destroy(): this {
    super.destroy();
    this._oParent = undefined;
    this.bIsDestroyed = true;
    return this;
  }

  /** @internal */
  protected _place(parentView: View | undefined, _data?: object): Placement | undefined {
    const options = this._oOptions;
    const getView = (viewName: string) =>
      this._oViews._getView({ viewName, type: options.viewType, id: options.viewId });
    return placeView({ options, parentView, getView, origin: this });
  }

  private _hasParentLoop(): boolean {
    const passed = new Set<Target>();
    for (let target = this._oParent; target; target = target._oParent) {
      if (passed.has(target)) return true;
      passed.add(target);
    }
    return false;
  }
}
