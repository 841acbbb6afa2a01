import { declareClass, isA, type Optional, published } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import type Control from "../Control";
import { undoOnFailure } from "../declarative/building";
import type Element from "../Element";
import type Controller from "../mvc/Controller";
import View from "../mvc/View";
import { createView } from "../mvc/viewFactory";
import type { RenderWriter } from "../rendering/RenderManager";
import type Router from "../routing/Router";
import type Targets from "../routing/Targets";
import type Views from "../routing/Views";
import type UIArea from "../UIArea";
import Component from "./Component";
import * as routing from "./routing";
import UIComponentMetadata from "./UIComponentMetadata";

/**
 * A component with a user interface: one root control, which a component container shows, and the routing that its
 * metadata describes. An `init` of a subclass must call this one; starting the router is left to it.
 */
@published
export default class UIComponent extends declareClass(
  Component,
  "qel.ui.core.UIComponent",
  {
    abstract: true,
    rootView: null,
    publicMethods: ["render"],
    aggregations: {
      rootControl: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
    },
    routing: {},
  },
  UIComponentMetadata,
) {
  /** Returns the router of the component that owns a view, or a controller's view. */
  static getRouterFor(controllerOrView: Controller | View | undefined): Router | undefined {
    const view = isA(controllerOrView, "qel.ui.core.mvc.Controller") ? controllerOrView.getView() : controllerOrView;
    const owner = view instanceof View ? Component.getOwnerComponentFor(view) : undefined;
    return owner instanceof UIComponent ? owner.getRouter() : undefined;
  }

  declare getMetadata: () => UIComponentMetadata;

  declare oContainer?: Control;
  declare _oRouter?: Router;
  declare _oTargets?: Targets;
  declare _oViews?: Views;

  override init(): void {
    const preprocessors = { id: this.getAutoPrefixId() ? (id: string) => this.createId(id) : undefined };
    const section = this.getMetadata()._getRoutingSection() ?? {};
    const config = section.config ?? {};
    this._createRouting(section, config);

    const setRoot = () => this.setAggregation("rootControl", this.createContent());
    this.runAsOwner(() => ManagedObject.runWithPreprocessors(() => undoOnFailure(setRoot), preprocessors));

    const root = this.getAggregation("rootControl");
    if (root instanceof View) {
      config.targetParent ??= root.getId();
      this._oTargets?._setRootViewId(root.getId());
    }
  }

  private _createRouting(section: routing.RoutingSection, config: routing.RoutingConfig): void {
    if (section.routes) {
      this._oRouter = routing.createRouter(this, section, config);
      this._oTargets = this._oRouter.getTargets();
      this._oViews = this._oRouter.getViews();
    } else if (section.targets) {
      this._oViews = routing.createViews(this);
      this._oTargets = routing.createTargets(this._oViews, section, config);
    }
  }

  /** Makes the root control: by default the root view of the metadata. */
  createContent(): Control | undefined {
    const rootView = this.getMetadata().getRootView();
    return rootView && createView(rootView);
  }

  /** Tells whether the ids given in `createContent` are local to the component. Override it to return true. */
  getAutoPrefixId(): boolean {
    return false;
  }

  /** Returns the global id for an id that is local to the component. */
  createId(id: string): string {
    return this.isPrefixedId(id) ? id : `${this.getId()}---${id}`;
  }

  isPrefixedId(id: Optional<string>): boolean {
    return !!id && id.startsWith(`${this.getId()}---`);
  }

  /** Returns the element with an id that is local to the component. */
  byId<Found extends Element = Element>(id: string): Found | undefined {
    return getCore().byId<Found>(this.createId(id));
  }

  /** Returns the router, if the metadata has routes. Call its `initialize` to start it. */
  getRouter(): Router | undefined {
    return this._oRouter;
  }

  getTargets(): Targets | undefined {
    return this._oTargets;
  }

  render(rm?: RenderWriter): void {
    const root = this.getAggregation<Control>("rootControl");
    if (root) rm?.renderControl(root);
  }

  setContainer(container: Control | undefined): this {
    this.oContainer = container;
    return this;
  }

  /** Called before each rendering of the container. */
  onBeforeRendering(): void {}

  /** Called after each rendering of the container. */
  onAfterRendering(): void {}

  getUIArea(): UIArea | null | undefined {
    return this.oContainer?.getUIArea();
  }

  override getEventingParent(): UIArea | null | undefined {
    return this.getUIArea();
  }

  /** Invalidates the component and its container, which is not the component's parent but renders its root control. */
  override invalidate(origin?: ManagedObject): void {
    super.invalidate(origin);
    this.oContainer?.invalidate(this);
  }

  override _abandonConstruction(): void {
    this._destroyRouting();
    super._abandonConstruction();
    this.destroyAggregation("rootControl", true);
  }

  /** Destroys the component. The routing is destroyed first, so `exit` no longer finds it. */
  override destroy(suppressInvalidate?: boolean): void {
    this._destroyRouting();
    super.destroy(suppressInvalidate);
  }

  private _destroyRouting(): void {
    for (const member of ["_oRouter", "_oTargets", "_oViews"] as const) {
      this[member]?.destroy();
      delete this[member];
    }
  }
}
