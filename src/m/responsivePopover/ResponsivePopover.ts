import { declareClass, isA, published, typed } from "../../base/classes";
import { callMethod } from "../../base/managed/members";
import type ManagedObject from "../../base/ManagedObject";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import Control from "../../core/Control";
import { dislodge, getStaticArea, lodgeIn } from "../../core/popup/content";
import Device from "../../kit/Device";
import { charToUpperCase } from "../../kit/strings";
import type { IBar } from "../bar/BarInPageEnabler";
import type { Opener } from "../popover/Popover";
import { cloneForwardedChildren } from "../../base/managed/forwardedClone";
import { isButtonPlace } from "../shared/popups";
import { DialogForm, type Form, PopoverForm } from "./forms";

type Optional<Value> = Value | null | undefined;

const FORWARDED = ["content", "customHeader", "subHeader", "beginButton", "endButton"];

const OPENING = { openBy: { type: typed<Opener | null>("qel.ui.core.Control") } };
/** `origin` is the begin or end button that was tapped, on a phone. */
const CLOSING = { ...OPENING, origin: { type: typed<Control | null>("qel.m.Button") } };

/**
 * A popover that becomes a full-screen dialog on a phone. It has no node of its own: its settings, style classes and
 * children go to the one of the two that it uses.
 */
@published
export default class ResponsivePopover extends declareClass(Control, "qel.m.ResponsivePopover", {
  library: "qel.m",
  properties: {
    /** Like `modal` and the offsets, this has no effect on a phone. */
    placement: { type: "qel.m.PlacementType", defaultValue: "Right" },
    showHeader: { type: "boolean", defaultValue: true },
    title: { type: "string" },
    /** Shown on a phone only. */
    icon: { type: "qel.ui.core.URI" },
    modal: { type: "boolean" },
    offsetX: { type: "int" },
    offsetY: { type: "int" },
    contentWidth: { type: "qel.ui.core.CSSSize" },
    contentHeight: { type: "qel.ui.core.CSSSize" },
    /** Until they are set, the content scrolls both ways. */
    horizontalScrolling: { type: "boolean" },
    verticalScrolling: { type: "boolean" },
    /** Whether the built-in header has a close button on a phone, where there is no outside to tap. */
    showCloseButton: { type: "boolean", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
    customHeader: { type: typed<IBar>("qel.m.IBar"), multiple: false },
    subHeader: { type: typed<IBar>("qel.m.IBar"), multiple: false },
    /** Stands in the footer, as does the end button. */
    beginButton: { type: "qel.m.Button", multiple: false },
    endButton: { type: "qel.m.Button", multiple: false },
    _popup: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
  associations: {
    initialFocus: { type: "qel.ui.core.Control", multiple: false },
  },
  events: {
    beforeOpen: { parameters: OPENING },
    afterOpen: { parameters: OPENING },
    beforeClose: { parameters: CLOSING },
    afterClose: { parameters: CLOSING },
  },
}) {
  declare private _oForm: Form;
  declare private _oControl: Form["oControl"];
  /** Whether the static UI area is the parent for lack of another, so that changes are rendered while it is open. */
  declare private _bLodged?: boolean;

  override init(): void {
    this._oForm = Device.system.phone ? new DialogForm(this) : new PopoverForm(this);
    this._oControl = this._oForm.oControl;
    this.setAggregation("_popup", this._oControl, true);
    this._oControl.attachEvent("beforeOpen", () => this._moveIn());
    this._oControl.attachEvent("afterClose", () => this.isOpen() || this._moveOut());
    // An opening that waits for a closing is announced before that has ended.
    this._oControl.addDelegate({ onBeforeRendering: () => this._moveIn() });
  }

  /** There is nothing of its own to render. */
  override invalidate(): void {}

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = super.clone(idSuffix, localIds, options);
    for (const name of this.aCustomStyleClasses ?? []) clone.addStyleClass(name);
    return cloneForwardedChildren(this, clone, FORWARDED, localIds, options);
  }

  /** A phone needs no opener. */
  openBy(opener?: Optional<Opener>): this {
    this._oForm.openBy(opener ?? null);
    return this;
  }

  close(): this {
    this._oControl.close();
    return this;
  }

  /** True during the opening and the closing as well. */
  isOpen(): boolean {
    return this._oControl.isOpen();
  }

  private _moveIn(): void {
    this._bLodged ||= Boolean(lodgeIn(getStaticArea(), this));
  }

  private _moveOut(): void {
    if (this._bLodged) dislodge(this);
    this._bLodged = false;
  }

  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    super.setProperty(name, value, suppressInvalidate);
    const isShared = name !== "visible" && this._oControl.getMetadata().hasProperty(name);
    if (isShared) callMethod(this._oControl, `set${charToUpperCase(name)}`, value);
    return this;
  }

  override setShowCloseButton(show: Optional<boolean>): this {
    super.setShowCloseButton(show);
    this._oForm.showCloseButton?.(this.getShowCloseButton());
    return this;
  }

  override setInitialFocus(control: Optional<Control | string>): this {
    super.setInitialFocus(control);
    this._oControl.setAssociation("initialFocus", control, true);
    return this;
  }

  override setTooltip(tooltip: Optional<Control | string>): this {
    super.setTooltip(tooltip);
    this._oControl.setTooltip(this.getTooltip_AsString());
    return this;
  }

  override addStyleClass(name: string): this {
    this._oControl.addStyleClass(name);
    return super.addStyleClass(name);
  }

  override removeStyleClass(name: string): this {
    this._oControl.removeStyleClass(name);
    return super.removeStyleClass(name);
  }

  // The public aggregations are those of the popover or dialog.

  override getAggregation<Content extends unknown[] = ManagedObject[]>(
    name: string,
    fallback: NoInfer<Content>,
  ): Content;
  override getAggregation<Content = ManagedObject>(name: string, fallback?: Content | null): Content | null;
  override getAggregation(name: string, fallback?: unknown): unknown {
    if (isButtonPlace(name)) return this._oForm.getButton(name) ?? fallback ?? null;
    return FORWARDED.includes(name)
      ? this._oControl.getAggregation(name, fallback)
      : super.getAggregation(name, fallback);
  }

  override setAggregation(name: string, child: unknown, suppressInvalidate?: boolean): this {
    if (!FORWARDED.includes(name)) return super.setAggregation(name, child, suppressInvalidate);
    this.validateAggregation(name, child, false);
    if (isButtonPlace(name)) this._oForm.setButton(name, isA(child, "qel.m.Button") ? child : null);
    else callMethod(this._oControl, `set${charToUpperCase(name)}`, child);
    return this;
  }

  override addAggregation(name: string, child: Optional<ManagedObject>, suppressInvalidate?: boolean): this {
    if (name !== "content") return super.addAggregation(name, child, suppressInvalidate);
    this._oControl.addAggregation(name, child, suppressInvalidate);
    return this;
  }

  override insertAggregation(name: string, child: Optional<ManagedObject>, index: number, suppress?: boolean): this {
    if (name !== "content") return super.insertAggregation(name, child, index, suppress);
    this._oControl.insertAggregation(name, child, index, suppress);
    return this;
  }

  override indexOfAggregation(name: string, child: Optional<ManagedObject>): number {
    return name === "content" ? this._oControl.indexOfAggregation(name, child) : super.indexOfAggregation(name, child);
  }

  override removeAggregation<Child extends ManagedObject = ManagedObject>(
    name: string,
    child: ManagedObject | string | number,
    suppressInvalidate?: boolean,
  ): Child | null {
    if (name !== "content") return super.removeAggregation<Child>(name, child, suppressInvalidate);
    return this._oControl.removeAggregation<Child>(name, child, suppressInvalidate);
  }

  override removeAllAggregation<Child extends ManagedObject = ManagedObject>(
    name: string,
    suppress?: boolean,
  ): Child[] {
    if (name !== "content") return super.removeAllAggregation<Child>(name, suppress);
    return this._oControl.removeAllAggregation<Child>(name, suppress);
  }

  override destroyAggregation(name: string, suppressInvalidate?: boolean): this {
    if (!FORWARDED.includes(name)) return super.destroyAggregation(name, suppressInvalidate);
    if (!isButtonPlace(name)) {
      this._oControl.destroyAggregation(name, suppressInvalidate);
      return this;
    }
    const button = this._oForm.getButton(name);
    this._oForm.setButton(name, null);
    button?.destroy();
    return this;
  }
}
