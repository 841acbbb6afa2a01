import { declareClass, type Optional, published, type SettingsOf } from "../base/classes";
import type ManagedObject from "../base/ManagedObject";
import { getCore } from "../kit/core";
import { domById } from "../kit/dom";
import type { ControlEvent } from "../kit/events";
import {
  bindBrowserEvents,
  type BrowserEventBinding,
  type BrowserEventHandler,
  unbindBrowserEvents,
} from "./control/browserEvents";
import { BusyOverlay } from "./control/busyOverlay";
import { place, type Placement, type PlacementTarget } from "./control/placement";
import CustomStyleClassSupport, { type StyleClassMethods } from "./CustomStyleClassSupport";
import Element from "./Element";
import { findPlaceholder } from "./rendering/markup";
import type { ControlRenderer } from "./rendering/Renderer";
import RenderManager from "./rendering/RenderManager";
import ResizeHandler from "./ResizeHandler";
import UIArea from "./UIArea";

type Settings = SettingsOf<"qel.ui.core.Control">;

export default interface Control extends StyleClassMethods {
  /** Hook: the old DOM, if there is any, is about to be replaced. Release what is bound to it. */
  onBeforeRendering?(event?: ControlEvent): void;
  /** Hook: the new DOM is in the page. Children hear of it before their parents. */
  onAfterRendering?(event?: ControlEvent): void;
}

/** An element that renders itself, renders again after it changes, and receives the events of its DOM. */
@published
export default class Control extends declareClass(Element, "qel.ui.core.Control", {
  stereotype: "control",
  abstract: true,
  library: "qel.ui.core",
  renderer: "",
  properties: {
    /** Whether the control is covered by a busy indicator and takes no input. */
    busy: { type: "boolean", defaultValue: false },
    /** Milliseconds from becoming busy until the indicator appears. */
    busyIndicatorDelay: { type: "int", defaultValue: 1000 },
    /** An invisible control leaves only a hidden placeholder in the page. */
    visible: { type: "boolean", group: "Appearance", defaultValue: true },
  },
}) {
  /** What the last rendering produced: markup, nothing, or the placeholder of an invisible control. */
  declare bOutput: boolean | "invisible";
  declare bAllowTextSelection: boolean;
  declare aBindParameters?: BrowserEventBinding[];
  declare _bIsBeingDestroyed?: boolean;
  declare _qelui_bInAfterRenderingPhase?: boolean;
  /** @internal */
  declare _sBusySection?: string;
  declare private _oBusyOverlay?: BusyOverlay;

  constructor(idOrSettings?: string | Settings, settings?: Settings, scope?: object) {
    super(idOrSettings, settings, scope);
    this.bOutput = domById(this.getId()) !== null;
    // `init` has run by now and may have decided otherwise.
    this.bAllowTextSelection ??= true;
  }

  /** Puts the control into a container's `content`, or into the UI area of a DOM node. Waits for the core if need be. */
  placeAt(target: PlacementTarget, position?: Placement): this {
    const core = getCore();
    if (core.isInitialized()) place(this, target, position ?? "last");
    else core.attachInitEvent(() => this.placeAt(target, position));
    return this;
  }

  /** Asks for a rendering in the next pass. A control that has no output yet needs its parent rendered instead. */
  override invalidate(_origin?: ManagedObject): void {
    const area = this.bOutput && this.getUIArea();
    if (area) {
      if (!this._bIsBeingDestroyed) area.addInvalidatedControl(this);
    } else if (this.bOutput || this.getVisible()) {
      this.getParent()?.invalidate(this);
    }
  }

  /** Renders the control again at once, where it stands. */
  override rerender(): void {
    UIArea.rerenderControl(this);
  }

  getRenderer(): ControlRenderer | undefined {
    return RenderManager.getRenderer(this);
  }

  override isActive(): boolean {
    return domById(this.getId()) !== null;
  }

  /** Returns the id that a label's `for` attribute should name. */
  getIdForLabel(): string {
    return this.getId();
  }

  allowTextSelection(allow: boolean): this {
    this.bAllowTextSelection = allow;
    return this;
  }

  onselectstart(event: ControlEvent): void {
    if (this.bAllowTextSelection) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** Listens at the control's root node, across renderings. The handler runs on `listener`, by default the control. */
  attachBrowserEvent<This extends object = this>(
    types: string,
    handler: BrowserEventHandler<This>,
    listener?: This,
  ): this {
    if (!types || typeof types !== "string" || typeof handler !== "function") return this;

    const receiver = listener ?? this;
    const binding: BrowserEventBinding = {
      sEventType: types,
      fnHandler: handler,
      oListener: receiver,
      fnProxy: (...args) => Reflect.apply(handler, receiver, args),
    };
    (this.aBindParameters ??= []).push(binding);
    // The render manager binds all of them when the after-rendering phase is over.
    if (!this._qelui_bInAfterRenderingPhase) bindBrowserEvents(this, [binding]);
    return this;
  }

  detachBrowserEvent(types: string, handler: BrowserEventHandler<never>, listener?: object): this {
    const matches = ({ sEventType, fnHandler, oListener }: BrowserEventBinding) =>
      sEventType === types && fnHandler === handler && oListener === (listener ?? this);

    unbindBrowserEvents(this, this.aBindParameters?.filter(matches));
    this.aBindParameters = this.aBindParameters?.filter((binding) => !matches(binding));
    return this;
  }

  /**
   * Covers the control with a busy indicator after `busyIndicatorDelay`, or uncovers it. `section` is the id suffix of
   * a part to cover in place of the whole.
   */
  override setBusy(busy: Optional<boolean>, section?: string): this {
    this._sBusySection = section;
    if (Boolean(busy) === this.isBusy()) return this;
    this.setProperty("busy", busy, true);

    this._removeBusyOverlay();
    if (this.isBusy()) {
      this._oBusyOverlay = new BusyOverlay(this);
      this.addDelegate(this._oBusyOverlay);
      if (this.getDomRef()) this._oBusyOverlay.showAfter(this.getBusyIndicatorDelay());
    }
    return this;
  }

  isBusy(): boolean {
    return this.getProperty("busy") === true;
  }

  /** Sets the delay of the busy indicator, from the next `setBusy` on. */
  override setBusyIndicatorDelay(delay: Optional<number>): this {
    return this.setProperty("busyIndicatorDelay", delay, true);
  }

  /** Cancels the delayed showing and the animation. */
  _cleanupBusyIndicator(): void {
    this._oBusyOverlay?.stopTimer();
  }

  private _removeBusyOverlay(): void {
    if (!this._oBusyOverlay) return;
    this._oBusyOverlay.hide();
    this.removeDelegate(this._oBusyOverlay);
    this._oBusyOverlay = undefined;
  }

  override clone(...args: Parameters<Element["clone"]>): this {
    const clone = super.clone(...args);
    clone.bAllowTextSelection = this.bAllowTextSelection;
    for (const { sEventType, fnHandler, oListener } of this.aBindParameters ?? []) {
      const listener = oListener === this ? clone : oListener;
      // The clone's own `init` may have made this binding already.
      clone.detachBrowserEvent(sEventType, fnHandler, listener);
      clone.attachBrowserEvent(sEventType, fnHandler as BrowserEventHandler<object>, listener);
    }
    return clone;
  }

  override destroy(suppressInvalidate?: boolean): void {
    if (this.bIsDestroyed) return;
    this._bIsBeingDestroyed = true;
    this._cleanupBusyIndicator();
    ResizeHandler.deregisterAllForControl(this.getId());
    super.destroy(suppressInvalidate);
    if (this.bOutput === "invisible") findPlaceholder(this)?.remove();
  }
}

CustomStyleClassSupport.call(Control.prototype);
