import { declareClass, isA, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import EnabledPropagator from "../../core/EnabledPropagator";
import ResizeHandler from "../../core/ResizeHandler";
import { getCore, isPageRTL } from "../../kit/core";
import type { ControlEvent } from "../../kit/events";
import { requirePath } from "../../kit/modules";
import { support } from "../../kit/support";
import type { ElementSet } from "../../platform/dom";
import BarInPageEnabler, { type BarMethods } from "../bar/BarInPageEnabler";
import { followWheel } from "../bar/sidewaysWheel";
import { ToolbarDesign } from "../enums";
import type * as Fallback from "./fallbackLayout";
import { checkShrinkable, getOrigWidth, isRelativeWidth, SHRINK_CLASS } from "./shrinking";

/** The layout in old browsers, which no other has to fetch. */
const loadFallback = () => requirePath("qel/internal/m/toolbar/fallbackLayout") as typeof Fallback;

export default interface Toolbar extends BarMethods {}

/**
 * Controls in one line. When they do not fit, texts and items with a percentage width shrink; `ToolbarLayoutData`
 * decides otherwise for an item. The style sheet does the layout: only old browsers need the toolbar to measure.
 */
@published
export default class Toolbar extends declareClass(Control, "qel.m.Toolbar", {
  library: "qel.m",
  interfaces: ["qel.ui.core.Toolbar", "qel.m.IBar"],
  properties: {
    /** The width; by default that of the container. */
    width: { type: "qel.ui.core.CSSSize", group: "Appearance" },
    /** Whether the toolbar as a whole can be pressed. */
    active: { type: "boolean", group: "Behavior", defaultValue: false },
    /** Whether the controls in the toolbar are enabled. The toolbar's own `press` depends on `active` alone. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The height; by default the theme's. */
    height: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "" },
    /** The toolbar's look. With Auto, the page or the control that hosts the toolbar decides. */
    design: { type: "qel.m.ToolbarDesign", group: "Appearance", defaultValue: ToolbarDesign.Auto },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
  },
  events: {
    /** An active toolbar was pressed, and no control in it has handled that. */
    press: { parameters: { srcControl: { type: "qel.ui.core.Control" } } },
  },
}) {
  static shrinkClass = SHRINK_CLASS;
  static hasFlexBoxSupport = support.hasFlexBoxSupport;
  static hasNewFlexBoxSupport = ["flex", "msFlex", "webkitFlexShrink"].some(
    (name) => name in document.documentElement.style,
  );

  static isRelativeWidth = isRelativeWidth;
  static getOrigWidth = getOrigWidth;
  static checkShrinkable = checkShrinkable;

  static checkOverflow(toolbar: ElementSet): boolean {
    return loadFallback().checkOverflow(toolbar);
  }

  static distributeWidths(toolbar: ElementSet, flexClass?: string, shrinkClass?: string): void {
    loadFallback().distributeWidths(toolbar, flexClass, shrinkClass);
  }

  /** The design that the hosting control has asked for. */
  declare private _sAutoDesign?: ToolbarDesign;
  declare private _sResizeListenerId: string;
  /** Where the content ended after the last layout. */
  declare private _iEndPoint?: number;

  override init(): void {
    this._sResizeListenerId = "";
  }

  override onBeforeRendering(): void {
    this._cleanup();
  }

  override onAfterRendering(): void {
    followWheel(this.getDomRef());
    this._fitContent();
  }

  onLayoutDataChange(): void {
    if (this.getDomRef()) this._fitContent();
  }

  override exit(): void {
    this._cleanup();
  }

  ontap(event: ControlEvent): void {
    if (!this.getActive() || event.isMarked()) return;
    event.setMarked();
    this.firePress({ srcControl: event.srcControl instanceof Control ? event.srcControl : this });
  }

  onqelselect(event: ControlEvent): void {
    if (!this.getActive() || event.isMarked() || event.target !== this.getDomRef()) return;
    event.setMarked();
    event.preventDefault();
    this.firePress({ srcControl: this });
  }

  /** Sets the design. With `isAutoDesign`, a hosting control sets the one that applies while the own design is Auto. */
  override setDesign(design: Optional<ToolbarDesign>, isAutoDesign?: boolean): this {
    if (!isAutoDesign) return super.setDesign(design);
    this._sAutoDesign = this.validateProperty("design", design);
    return this;
  }

  /** Returns the design in which the toolbar is drawn. */
  getActiveDesign(): ToolbarDesign {
    const design = this.getDesign();
    return design === ToolbarDesign.Auto ? (this._sAutoDesign ?? design) : design;
  }

  /** Returns the id of the first title in the content, or "". */
  getTitleId(): string {
    const title = this.getContent().find((item) => isA(item, "qel.m.Title"));
    return title?.getId() ?? "";
  }

  private _fitContent(): void {
    this._checkContents();
    if (!Toolbar.hasNewFlexBoxSupport) this._doLayout();
  }

  /** Marks the items that may shrink. */
  _checkContents(): void {
    for (const item of this.getContent()) Toolbar.checkShrinkable(item, Toolbar.shrinkClass);
  }

  _doLayout(): void {
    this._deregisterResize();
    this._polyfillFlexboxSupport();
    this._iEndPoint = this._getEndPoint();
    this._registerResize();
  }

  /** Shrinks and stretches the items by script in browsers that lack the current flexible box model. */
  _polyfillFlexboxSupport(): void {
    if (Toolbar.hasNewFlexBoxSupport) return;
    if (Toolbar.hasFlexBoxSupport) loadFallback().markOverflow(this.$());
    else Toolbar.distributeWidths(this.$());
  }

  _getEndPoint(): number {
    const last = this.getDomRef()?.lastElementChild;
    if (!(last instanceof HTMLElement)) return 0;
    return last.offsetLeft + (isPageRTL() ? 0 : last.offsetWidth);
  }

  _handleToolbarResize(): void {
    this._handleResize(false);
  }

  _handleContentResize(): void {
    this._handleResize(true);
  }

  _handleResize(checkEndPoint: boolean): void {
    if (!checkEndPoint || this._iEndPoint !== this._getEndPoint()) this._doLayout();
  }

  _registerToolbarResize(): void {
    if (!Toolbar.isRelativeWidth(this.getWidth())) return;
    this._sResizeListenerId = ResizeHandler.register(this, () => this._handleToolbarResize()) ?? "";
  }

  /** Stops watching the toolbar's size, and polling its content. */
  _deregisterToolbarResize(): void {
    this._deregisterContentResize();
    ResizeHandler.deregister(this._sResizeListenerId);
    this._sResizeListenerId = "";
  }

  _registerContentResize(): void {
    getCore().attachIntervalTimer(this._handleContentResize, this);
  }

  _deregisterContentResize(): void {
    getCore().detachIntervalTimer(this._handleContentResize, this);
  }

  _registerResize(): void {
    this._registerToolbarResize();
    this._registerContentResize();
  }

  _deregisterResize(): void {
    this._deregisterToolbarResize();
    this._deregisterContentResize();
  }

  _cleanup(): void {
    this._deregisterResize();
  }
}

BarInPageEnabler.enrich(Toolbar.prototype);
EnabledPropagator.call(Toolbar.prototype);
