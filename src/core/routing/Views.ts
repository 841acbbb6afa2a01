import { declareClass, isA, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider, { type AttachArguments, type EventHandler } from "../../base/EventProvider";
import { assert } from "../../kit/assert";
import { log } from "../../kit/log";
import type UIComponent from "../component/UIComponent";
import type View from "../mvc/View";
import { createView, type ViewSettings } from "../mvc/viewFactory";

export interface ViewCreation {
  view: View;
  /** What the view factory was given. */
  viewOptions: ViewSettings;
}

type CreatedEvent = Event<ViewCreation, Views>;

/** Creates views on demand and keeps one for each view name. It owns them all, also those that are put in. */
@published
export default class Views extends declareClass(EventProvider, "qel.ui.core.routing.Views", {
  publicMethods: ["getView", "setView"],
}) {
  bIsDestroyed?: boolean;
  private readonly _oViews = new Map<string | undefined, View>();
  private readonly _oComponent?: UIComponent;

  /** Creates an empty cache. A `component` becomes the owner of the views, and prefixes their ids. */
  constructor(options?: { component?: UIComponent }) {
    super();
    this._oComponent = options?.component;
    assert(
      !this._oComponent || isA(this._oComponent, "qel.ui.core.UIComponent"),
      `${this.toString()} - the component passed to the constructor needs to be an instance of UIComponent`,
    );
  }

  /** Returns a promise of the view with that `viewName`. A missing view is created within this call. */
  getView(options: ViewSettings): Promise<View> {
    return new Promise((resolve) => resolve(this._getView(options)));
  }

  /** Puts a view into the cache. A view that had this name before is dropped from the cache, but not destroyed. */
  setView(viewName: string, view: View): this {
    this._checkViewName(viewName);
    this._oViews.set(viewName, view);
    return this;
  }

  override destroy(): this {
    super.destroy();
    for (const view of this._oViews.values()) view?.destroy();
    this._oViews.clear();
    this.bIsDestroyed = true;
    return this;
  }

  /** Listens to "created", which is fired for the views that the cache itself creates. */
  attachCreated(...registration: AttachArguments<CreatedEvent>): this {
    return this.attachEvent("created", ...registration);
  }

  detachCreated(handler: EventHandler<CreatedEvent>, listener?: object): this {
    return this.detachEvent("created", handler, listener);
  }

  fireCreated(parameters?: ViewCreation): this {
    return this.fireEvent("created", parameters);
  }

  /** Finds or creates a view whose `id` is local to the component. */
  _getView(options?: ViewSettings): View {
    const component = this._oComponent;
    return this._getViewWithGlobalId(
      component && options?.id ? { ...options, id: component.createId(options.id) } : options,
    );
  }

  /** Finds or creates a view whose `id` is global. A cached view that has been destroyed is created anew. */
  _getViewWithGlobalId(options?: ViewSettings): View {
    if (!options) {
      const message = "the oOptions parameter of getView is mandatory";
      log.error(message, this);
      throw new Error(message);
    }
    if (this.bIsDestroyed) throw new Error(`${this.toString()} has been destroyed`);

    // Read first, since customizing may write another name into the options.
    const { viewName } = options;
    this._checkViewName(viewName);
    const held = this._oViews.get(viewName);
    if (held && !held.bIsDestroyed) return held;

    const create = () => createView(options);
    const view = this._oComponent ? this._oComponent.runAsOwner(create) : create();
    this._oViews.set(viewName, view);
    this.fireCreated({ view, viewOptions: options });
    return view;
  }

  _checkViewName(viewName: string | undefined): void {
    if (!viewName) log.error("A name for the view has to be defined", this);
  }
}
