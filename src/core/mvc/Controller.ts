import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider from "../../base/EventProvider";
import { load } from "../../kit/load";
import { setObject } from "../../kit/objects";
import type Component from "../component/Component";
import type Element from "../Element";
import { controllerFactory, requireImplementation } from "./controllerFactory";
import type View from "./View";

type ViewEvent = Event<object, View>;

/** The hooks that a controller may have. */
export default interface Controller {
  /** Called once the view's content exists. Its settings, and so its models, have not been applied yet. */
  onInit?(event: ViewEvent): void;
  /** Called when the view is being destroyed; its content is still there. */
  onExit?(event: ViewEvent): void;
  onBeforeRendering?(event: ViewEvent): void;
  onAfterRendering?(event: ViewEvent): void;
}

/**
 * The logic of one view: its event handlers and its lifecycle hooks. Either derive a class from it, or define the
 * members under a name with `qel.ui.controller(name, members)`.
 */
@published
export default class Controller extends declareClass(EventProvider, "qel.ui.core.mvc.Controller") {
  oView?: View;

  /** Creates a controller. With a name, it gets the members defined under that name. */
  constructor(name?: unknown) {
    const implementation = typeof name === "string" ? requireImplementation(name) : undefined;
    super();
    Object.assign(this, implementation);
  }

  /** Connects the controller to its view. Only the lifecycle hooks that it has at this moment are attached. */
  connectToView(view: View): void {
    this.oView = view;
    if (this.onInit) view.attachAfterInit(this.onInit, this);
    if (this.onExit) view.attachBeforeExit(this.onExit, this);
    if (this.onAfterRendering) view.attachAfterRendering(this.onAfterRendering, this);
    if (this.onBeforeRendering) view.attachBeforeRendering(this.onBeforeRendering, this);
  }

  getView(): View | undefined {
    return this.oView;
  }

  /** Returns the element with an id that is local to the view. */
  byId<Found extends Element = Element>(id: string): Found | undefined {
    return this.oView?.byId<Found>(id);
  }

  /** Returns the global id for an id that is local to the view. */
  createId(id: string): string | undefined {
    return this.oView?.createId(id);
  }

  /** Returns the component for which the view was created, unless that has been destroyed. */
  getOwnerComponent(): Component | undefined {
    return this.oView && load("qel/ui/core/Component").getOwnerComponentFor(this.oView);
  }
}

setObject("qel.ui.controller", controllerFactory);
