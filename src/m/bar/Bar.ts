import { declareClass, published } from "../../base/classes";
import { cloneChildrenInto } from "../../base/managed/forwardedClone";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import Control from "../../core/Control";
import { whenShown } from "../../core/rendering/whenShown";
import ResizeHandler from "../../core/ResizeHandler";
import { isPageRTL } from "../../kit/core";
import { load } from "../../kit/load";
import type { ElementSet } from "../../platform/dom";
import { BarDesign } from "../enums";
import type HBox from "../flexBox/HBox";
import { horizontalMargins, isCrowded, measureArea, outerWidth } from "./areaWidths";
import BarInPageEnabler, { type BarMethods } from "./BarInPageEnabler";
import { followWheel } from "./sidewaysWheel";

const RESIZE_LISTENERS = [
  "_sResizeListenerId",
  "_sResizeListenerIdMid",
  "_sResizeListenerIdRight",
  "_sResizeListenerIdLeft",
] as const;

/** Turns the areas into one line, which scrolls. */
const ONE_LINE_CLASS = "qelMBarOneLine";

const CONTENT_CHANGES = { subtree: true, childList: true, characterData: true, attributeFilter: ["class", "style"] };

type ResizeListenerName = (typeof RESIZE_LISTENERS)[number];

export default interface Bar extends BarMethods {}

/** A bar with three areas. The middle one is centred on the whole bar for as long as the other two leave room. */
@published
export default class Bar extends declareClass(Control, "qel.m.Bar", {
  library: "qel.m",
  interfaces: ["qel.m.IBar"],
  properties: {
    /** Whether the middle area is a horizontal flex box that fills the space between the sides. */
    enableFlexBox: { type: "boolean", defaultValue: false, deprecated: true },
    /** Whether the background shines through, on touch devices only. */
    translucent: { type: "boolean", group: "Appearance", defaultValue: false, deprecated: true },
    /** The bar's look. With Auto, it takes on the look of its place in a page. */
    design: { type: "qel.m.BarDesign", group: "Appearance", defaultValue: BarDesign.Auto },
  },
  aggregations: {
    /** The left area, typically a button or an app icon. It is cut off when it is too wide. */
    contentLeft: { type: "qel.ui.core.Control", multiple: true, singularName: "contentLeft" },
    /** The middle area, typically a title, a segmented button or a select. */
    contentMiddle: { type: "qel.ui.core.Control", multiple: true, singularName: "contentMiddle" },
    /** The right area, typically action buttons or a search field. */
    contentRight: { type: "qel.ui.core.Control", multiple: true, singularName: "contentRight" },
    _flexBox: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
}) {
  static _aResizeHandlers = RESIZE_LISTENERS;

  declare _sResizeListenerId?: string | null;
  declare _sResizeListenerIdLeft?: string | null;
  declare _sResizeListenerIdMid?: string | null;
  declare _sResizeListenerIdRight?: string | null;
  declare private _$LeftBar?: ElementSet | null;
  declare private _$RightBar?: ElementSet | null;
  declare private _$MidBarPlaceHolder?: ElementSet | null;
  declare private _oflexBox?: HBox;
  declare private _oContentObserver?: MutationObserver;

  override init(): void {
    this.data("qel-ui-fastnavgroup", "true", true);
  }

  override onBeforeRendering(): void {
    this._removeAllListeners();
    if (!this.getEnableFlexBox()) this._dissolveFlexBox();
  }

  override onAfterRendering(): void {
    followWheel(this.getDomRef());
    this._handleResize();
  }

  /** A single area has all the room, so that nothing has to be measured for it. */
  private _canCutContent(): boolean {
    const areas = [this.getContentLeft(), this.getContentMiddle(), this.getContentRight()];
    return this.getEnableFlexBox() || areas.filter((content) => content.length > 0).length > 1;
  }

  override exit(): void {
    this._removeAllListeners();
    this._oflexBox?.destroy();
    this._oflexBox = undefined;
    this._$LeftBar = this._$RightBar = this._$MidBarPlaceHolder = null;
  }

  /** Clones the bar, including the middle content that a rendering has moved into the flex box. */
  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const middle = { contentMiddle: this._oflexBox?.getItems() };
    return cloneChildrenInto(this, super.clone(idSuffix, localIds, options), middle, localIds, options);
  }

  /** Moves the middle content into the flex box, which is created on first use, and returns the box. @internal */
  _fillFlexBox(): Control {
    if (!this._oflexBox) {
      const Box = load("qel/m/HBox");
      this._oflexBox = new Box(`${this.getId()}-BarPH`, { alignItems: "Center" }).addStyleClass("qelMBarPH");
      this._oflexBox.addDelegate({ onAfterRendering: () => this._onFlexBoxRendered() });
      this.setAggregation("_flexBox", this._oflexBox, true);
    }
    for (const control of this.removeAllAggregation<Control>("contentMiddle", true)) {
      this._oflexBox.addItem(control.removeStyleClass("qelMBarChild"));
    }
    return this._oflexBox;
  }

  /** Lays the bar out again after the flex box has rendered alone, which drops its position and width. */
  private _onFlexBoxRendered(): void {
    if (!this._qelui_bInAfterRenderingPhase) this._handleResize();
  }

  private _dissolveFlexBox(): void {
    if (!this._oflexBox) return;
    this._reclaimMiddle();
    this._oflexBox.destroy(true);
    this._oflexBox = undefined;
  }

  /** Takes the middle content back from the flex box, so that the aggregation's own operations reach it. */
  private _reclaimMiddle(): this {
    this._oflexBox?.getItems().forEach((item, index) => this.insertContentMiddle(item, index));
    return this;
  }

  override removeContentMiddle(control: Control | string | number): Control | null {
    return this._reclaimMiddle().removeAggregation<Control>("contentMiddle", control);
  }

  override removeAllContentMiddle(): Control[] {
    return this._reclaimMiddle().removeAllAggregation<Control>("contentMiddle");
  }

  override destroyContentMiddle(): this {
    return this._reclaimMiddle().destroyAggregation("contentMiddle");
  }

  _removeAllListeners(): void {
    for (const name of Bar._aResizeHandlers) this._removeListenerFailsave(name);
    this._oContentObserver?.disconnect();
  }

  _removeListenerFailsave(name: ResizeListenerName): void {
    if (!this[name]) return;
    ResizeHandler.deregister(this[name]);
    this[name] = null;
  }

  _handleResize(): void {
    if (this._canCutContent()) whenShown(this.getDomRef(), () => this._layOut());
    else this._layOut();
  }

  /** Lays the areas out and watches them from their new sizes on, so that the layout never triggers itself. */
  private _layOut(): void {
    this._removeAllListeners();

    const hasLeft = this.getContentLeft().length > 0;
    const hasMiddle = this.getContentMiddle().length > 0 || Boolean(this._oflexBox?.getItems().length);
    const hasRight = this.getContentRight().length > 0;
    if (!this.getVisible() || !(hasLeft || hasMiddle || hasRight)) return;

    this._$LeftBar = this.$("BarLeft");
    this._$RightBar = this.$("BarRight");
    this._$MidBarPlaceHolder = this.$("BarPH");
    const isMeasured = this._canCutContent();
    const scrollPosition = this.$().scrollLeft() ?? 0;
    this.$().removeClass(ONE_LINE_CLASS);
    this._updatePosition(hasLeft, hasMiddle, hasRight);
    if (isMeasured && !this.getEnableFlexBox()) this.$().toggleClass(ONE_LINE_CLASS, isCrowded(this._getAreas()));
    if (scrollPosition) this.$().scrollLeft(scrollPosition);
    const watch = (part?: string) =>
      ResizeHandler.register(this.getDomRef(part), () => this._handleResize(), !isMeasured);
    this._sResizeListenerId = watch();
    this._watchCutContent();
    if (this.getEnableFlexBox()) return;
    if (hasLeft) this._sResizeListenerIdLeft = watch("BarLeft");
    if (hasMiddle) this._sResizeListenerIdMid = watch("BarPH");
    if (hasRight) this._sResizeListenerIdRight = watch("BarRight");
  }

  private _getAreas(): HTMLElement[] {
    return ["BarLeft", "BarPH", "BarRight"].flatMap((part) => this.getDomRef(part) ?? []);
  }

  /** Watches the content of areas that do not have its size: those cut to a fixed width, and all that are one line. */
  private _watchCutContent(): void {
    const isOneLine = this.$().hasClass(ONE_LINE_CLASS);
    for (const area of this._getAreas()) {
      if (!isOneLine && !area.style.width.endsWith("px")) continue;
      this._oContentObserver ??= new MutationObserver(() => this._handleResize());
      this._oContentObserver.observe(area, CONTENT_CHANGES);
    }
  }

  /**
   * Sets the areas' widths: the right one gets what it needs, the left one what it needs of the rest, the middle what
   * remains.
   */
  _updatePosition(hasLeft: boolean, hasMiddle: boolean, hasRight: boolean): void {
    const { _$LeftBar: left, _$MidBarPlaceHolder: middle, _$RightBar: right } = this;
    if (!left || !middle || !right) return;

    if (!hasLeft && !hasRight) {
      middle.css({ width: "100%" });
      return;
    }
    if (!hasMiddle && hasLeft !== hasRight) {
      (hasLeft ? left : right).css({ width: "100%" });
      return;
    }

    const barWidth = outerWidth(this.$());
    right.css({ width: "" });
    left.css({ width: "" });
    middle.css({ position: "", width: "", visibility: "hidden" });

    const rightWidth = outerWidth(right);
    if (rightWidth > barWidth) {
      if (hasLeft) left.css({ width: "0px" });
      if (hasMiddle) middle.css({ width: "0px" });
      right.css({ width: `${barWidth}px` });
      return;
    }

    const leftWidth = this._getBarContainerWidth(left);
    if (barWidth < leftWidth + rightWidth) {
      left.css({ width: `${barWidth - rightWidth}px` });
      middle.css({ width: "0px" });
    } else {
      middle.css(this._getMidBarCss(rightWidth, barWidth, leftWidth));
    }
  }

  /** Returns the middle area's styles: centred if it clears both sides, and otherwise between them. */
  _getMidBarCss(rightWidth: number, barWidth: number, leftWidth: number): Record<string, string | number> {
    const middle = this._$MidBarPlaceHolder ?? this.$("BarPH");
    const isRTL = isPageRTL();
    const freeWidth = barWidth - leftWidth - rightWidth;
    const between = (width: number) => ({ visibility: "", position: "absolute", width: `${width}px` });

    if (this.getEnableFlexBox()) {
      return { ...between(freeWidth - horizontalMargins(middle)), [isRTL ? "right" : "left"]: leftWidth };
    }

    const roomPerSide = (barWidth - outerWidth(middle)) / 2;
    const overlaps = leftWidth > roomPerSide || rightWidth > roomPerSide;
    if (freeWidth > 0 && overlaps) return { ...between(freeWidth), left: isRTL ? rightWidth : leftWidth };
    return { visibility: "" };
  }

  _getBarContainerWidth(area: ElementSet | HTMLElement): number {
    return measureArea(area);
  }
}

BarInPageEnabler.enrich(Bar.prototype);
