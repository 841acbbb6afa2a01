import { declareClass, type Optional, published } from "../../base/classes";
import { settingsFirst } from "../../base/managed/settings";
import { isSetByModel, reapplyModelValue, withoutWriteBack } from "../../base/managed/valueFlow";
import Control from "../../core/Control";
import Icon from "../../core/icon/Icon";
import IconPool from "../../core/icon/IconPool";
import Parameters from "../../core/theming/Parameters";
import { getCore, isPageRTL } from "../../kit/core";
import { consume, type ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { log } from "../../kit/log";
import type { ResourceBundle } from "../../kit/resources";
import type { DomEvent } from "../../platform/dom";
import { followPress, type Hold } from "../../platform/gestures/press";
import { clamp } from "../../platform/numbers";
import Image from "../image/Image";
import type { ImageControl } from "../shared/ImageHelper";
import { layerWidths, measureSize, pointerX } from "./geometry";

/** Selected, unselected or hovered. */
export type IconState = 0 | 1 | 2;

const LAYERS = [
  { property: "iconSelected", aggregation: "_iconsSelected" },
  { property: "iconUnselected", aggregation: "_iconsUnselected" },
  { property: "iconHovered", aggregation: "_iconsHovered" },
] as const;

/** A symbol counts as chosen once the pointer has passed this share of it. */
const POINTER_THRESHOLD = 0.25;
const FALLBACK_ICON_SIZE = 16;
const FALLBACK_SPACING = 4;

/** Tells whether the theme is the one that always shows its own symbols. */
const hasFixedIcons = () => getCore().getConfiguration().getTheme() === "qel_nubrel";

function digitOf({ which }: ControlEvent): number | undefined {
  return [which - KeyCodes.DIGIT_0, which - KeyCodes.NUMPAD_0].find((digit) => digit >= 0 && digit <= 9);
}

/** A rating as a row of symbols, which the user sets by pressing or dragging along it, or by keys. */
@published
export default class RatingIndicator extends declareClass(Control, "qel.m.RatingIndicator", {
  library: "qel.m",
  properties: {
    /** A disabled indicator only shows its value. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The number of symbols. */
    maxValue: { type: "int", group: "Behavior", defaultValue: 5 },
    value: { type: "float", group: "Behavior", defaultValue: 0, bindable: true },
    /** The size of a symbol. Without one, the theme decides. */
    iconSize: { type: "qel.ui.core.CSSSize", group: "Behavior" },
    /** The symbol of the filled part: an icon URI or the URL of an image. Each of the three symbols is a star by default. */
    iconSelected: { type: "qel.ui.core.URI", group: "Behavior" },
    iconUnselected: { type: "qel.ui.core.URI", group: "Behavior" },
    /** The symbol that shows the value while it is being chosen. */
    iconHovered: { type: "qel.ui.core.URI", group: "Behavior" },
    /** Whether values are rounded to halves or to whole numbers. A pointer always chooses whole ones. */
    visualMode: { type: "qel.m.RatingIndicatorVisualMode", group: "Behavior", defaultValue: "Half" },
  },
  aggregations: {
    _iconsSelected: {
      type: "qel.ui.core.Control",
      multiple: true,
      singularName: "_iconsSelected",
      visibility: "hidden",
    },
    _iconsUnselected: {
      type: "qel.ui.core.Control",
      multiple: true,
      singularName: "_iconsUnselected",
      visibility: "hidden",
    },
    _iconsHovered: { type: "qel.ui.core.Control", multiple: true, singularName: "_iconsHovered", visibility: "hidden" },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has completed a rating. */
    change: { parameters: { value: { type: "int" } } },
    /** The user is choosing a value. It also precedes every `change`. */
    liveChange: { parameters: { value: { type: "float" } } },
  },
}) {
  /** Whole pixels by CSS size, and under 0 those of the theme's symbol. */
  static _pxCalculations?: Record<string, number>;

  declare _iPxIconSize?: number;
  declare _iPxPaddingSize?: number;
  declare _oResourceBundle?: ResourceBundle;
  declare private _iIconCounter?: number;
  /** The value at the start of the current press. */
  declare private _fStartValue?: number;
  /** The value that the current press would set. */
  declare private _fPreviewedValue?: number;
  /** Where the pointer was last, and the value there. */
  declare private _oPointed?: { x?: number; value: number };
  declare private _oHold?: Hold;

  override init(): void {
    this.allowTextSelection(false);
    this._iIconCounter = 0;
    this._oResourceBundle = getCore().getLibraryResourceBundle("qel.m");
    RatingIndicator._pxCalculations ??= {};
  }

  /** Applies `visualMode`, which decides the rounding, before the value, in whichever order the settings come. */
  override applySettings(settings?: object | null, scope?: object): this {
    return super.applySettings(settingsFirst(settings, ["visualMode"]), scope);
  }

  override onBeforeRendering(): void {
    withoutWriteBack(this, "value", () => this._bringValueIntoRange());
    this._iPxIconSize = this._toPx(this.getIconSize()) || FALLBACK_ICON_SIZE;
    this._iPxPaddingSize = this._toPx(Parameters.get("qelUiRIIconPadding") ?? "0.25rem") || FALLBACK_SPACING;
    for (const { aggregation } of LAYERS) this.destroyAggregation(aggregation, true);
  }

  override onAfterRendering(): void {
    this._updateAriaValues();
  }

  onThemeChanged(): void {
    this.invalidate();
  }

  override exit(): void {
    this._endPress();
    this._iIconCounter = this._iPxIconSize = this._iPxPaddingSize = this._oResourceBundle = undefined;
  }

  // The value

  /** Rounds the value and shows it in place. One that is out of range is ignored, unless a model holds it. */
  override setValue(given: Optional<number>): this {
    const wanted = this.validateProperty("value", given);
    const value = isSetByModel(this, "value") ? clamp(wanted, 0, this.getMaxValue()) : wanted;
    if (value < 0) return this;

    if (Number.isNaN(value)) {
      log.warning(`Ignored new rating value "${value}" because it is NAN`);
    } else if (this.getDomRef() && value > this.getMaxValue()) {
      log.warning(`Ignored new rating value "${value}" because it is out  of range (0-${this.getMaxValue()})`);
    } else {
      this.setProperty("value", this._roundValueToVisualMode(value), true);
      if (this.getDomRef()) this._updateUI(this.getValue(), false);
    }
    return this;
  }

  /** Fits a bound value to a new maximum or rounding, since the model may deliver it before them. */
  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    super.setProperty(name, value, suppressInvalidate);
    if (name === "maxValue" || name === "visualMode") reapplyModelValue(this, "value");
    return this;
  }

  private _bringValueIntoRange(): void {
    const [value, max] = [this.getValue(), this.getMaxValue()];
    if (value > max) {
      this.setValue(max);
      log.warning(`Set value to maxValue because value is > maxValue (${value} > ${max}).`);
    } else if (value < 0) {
      this.setValue(0);
      log.warning(`Set value to 0 because value is < 0 (${value} < 0).`);
    }
  }

  /** Rounds to halves or whole numbers, as the visual mode says. With `fromPointer`, the result is always whole. */
  _roundValueToVisualMode(value: number, fromPointer = false): number {
    if (!fromPointer) return this.getVisualMode() === "Full" ? Math.round(value) : Math.round(value * 2) / 2;
    if (value < POINTER_THRESHOLD) return 0;
    return Math.round(value < this.getMaxValue() - POINTER_THRESHOLD ? value + POINTER_THRESHOLD : value);
  }

  /** Shows a value in the selected layer, or with `hover` in the hovered one. */
  _updateUI(value: number, hover = false): void {
    const { total, selected } = layerWidths(this, value);
    this._updateAriaValues(value);
    this.$("unsel-wrapper").css("width", `${total - selected}px`);
    this.$(hover ? "hov" : "sel").css({ width: `${selected}px`, display: "block" });
    this.$(hover ? "sel" : "hov").css("display", "none");
    log.debug(`Updated rating UI with value ${value} and hover mode ${hover}`);
  }

  _updateAriaValues(value = this.getValue()): void {
    const max = this.getMaxValue();
    const text = this._oResourceBundle?.getText("RATING_VALUEARIATEXT", [value, max]);
    this.$().attr({ "aria-valuenow": value, "aria-valuemax": max, "aria-valuetext": text });
  }

  // The symbols

  override setIconSize(size: Optional<string>): this {
    if (this.getDomRef()) this._iPxIconSize = this._toPx(this.validateProperty("iconSize", size)) || FALLBACK_ICON_SIZE;
    return super.setIconSize(size);
  }

  override setIconSelected(uri: Optional<string>): this {
    return this._setIcon(0, uri);
  }

  override setIconUnselected(uri: Optional<string>): this {
    return this._setIcon(1, uri);
  }

  override setIconHovered(uri: Optional<string>): this {
    return this._setIcon(2, uri);
  }

  /** Changes the rendered symbols in place, as long as a glyph stays a glyph and an image an image. */
  private _setIcon(state: IconState, uri: Optional<string>): this {
    const { property, aggregation } = LAYERS[state];
    const icons = hasFixedIcons() ? [] : this._peekAggregation<ImageControl>(aggregation);
    const inPlace = !uri || icons.every((icon) => icon instanceof Icon === IconPool.isIconURI(uri));
    if (inPlace) for (const icon of icons) icon.setSrc(uri);
    return this.setProperty(property, uri, inPlace);
  }

  /** Makes one more symbol for a layer. It lasts until the next rendering. */
  _getIcon(state: IconState): ImageControl {
    const number = this._iIconCounter ?? 0;
    const id = `${this.getId()}__icon${number}`;
    const uri = this._getIconURI(state);
    const icon = IconPool.isIconURI(uri) ? new Icon(id) : new Image(id);
    this._iIconCounter = number + 1;
    this.addAggregation(LAYERS[state].aggregation, icon.setSrc(uri), true);
    return icon;
  }

  private _getIconURI(state: IconState): string | undefined {
    if (hasFixedIcons()) return IconPool.getIconURI(state === 1 && this.getEnabled() ? "unfavorite" : "favorite");
    return this.getProperty<string>(LAYERS[state].property) || IconPool.getIconURI("favorite");
  }

  /** Converts a CSS size, by default that of the theme's symbol, to pixels. Each size is measured once per page. */
  _toPx(size?: Optional<string>): number {
    const known = (RatingIndicator._pxCalculations ??= {});
    return (known[size || 0] ??= measureSize(size));
  }

  // Pointer

  ontouchstart(event: ControlEvent): void {
    if (!this.getEnabled() || event.button) return;
    event.setMarked();
    this._endPress();
    this._fStartValue = this.getValue();
    this._getPointedValue(event);
    this._oHold = followPress({
      axis: "x",
      begin: () => this._preview(event),
      move: (move) => this._ontouchmove(move),
      end: (end) => this._ontouchend(end),
      cancel: () => this._cancelPress(),
    });
  }

  _ontouchmove(event: DomEvent): void {
    event.preventDefault();
    if (this.getEnabled()) this._preview(event);
  }

  /** Ends the press and reports the rating, unless the control was disabled meanwhile. */
  _ontouchend(event: DomEvent): void {
    const startValue = this._fStartValue;
    const value = this.getEnabled() ? this._getPointedValue(event) : -1;
    this._endPress();
    if (value >= 0) this.setProperty("value", value, true);
    this._updateUI(this.getValue(), false);
    if (value >= 0 && value !== startValue) this._reportRating(value);
  }

  /** Returns the whole value under the pointer, or -1 for an event that has no position. */
  _calculateSelectedValue(event: DomEvent): number {
    const x = pointerX(event);
    if (!x) return -1;

    const root = this.$();
    const max = this.getMaxValue();
    const contentWidth = root.width() ?? 0;
    const padding = ((root.innerWidth() ?? 0) - contentWidth) / 2;
    const share = (x - (root[0]?.getBoundingClientRect().left ?? 0) - padding) / contentWidth;
    const value = clamp(share, 0, 1) * max;
    return this._roundValueToVisualMode(isPageRTL() ? max - value : value, true);
  }

  /** A pointer that rests keeps its value, even if new data has moved the control away from under it. */
  private _getPointedValue(event: DomEvent): number {
    const x = pointerX(event);
    if (!this._oPointed || this._oPointed.x !== x) this._oPointed = { x, value: this._calculateSelectedValue(event) };
    return this._oPointed.value;
  }

  private _preview(event: DomEvent): void {
    const value = this._getPointedValue(event);
    if (!(value >= 0)) return;
    this._updateUI(value, true);
    this._fPreviewedValue = value;
    if (value !== this._fStartValue) this.fireLiveChange({ value });
  }

  private _endPress(): void {
    this._oHold?.release();
    this._fStartValue = this._oPointed = undefined;
  }

  private _cancelPress(): void {
    const value = this.getValue();
    this._endPress();
    this._updateUI(value, false);
    if (this._fPreviewedValue !== value) this.fireLiveChange({ value });
  }

  private _reportRating(value: number): void {
    this.fireLiveChange({ value });
    this.fireChange({ value });
  }

  // Keys

  onqelincrease(event: ControlEvent): void {
    this._rateByKey(event, Math.min(this.getValue() + this._getKeyStep(), this.getMaxValue()));
  }

  onqeldecrease(event: ControlEvent): void {
    this._rateByKey(event, Math.max(this.getValue() - this._getKeyStep(), 0));
  }

  onqelhome(event: ControlEvent): void {
    this._rateByKey(event, 0);
  }

  onqelend(event: ControlEvent): void {
    this._rateByKey(event, this.getMaxValue());
  }

  /** Enter and Space count up, and start over after the last symbol. */
  onqelselect(event: ControlEvent): void {
    if (this.getValue() === this.getMaxValue()) this.onqelhome(event);
    else this.onqelincrease(event);
  }

  /** A digit sets the value, without an event. */
  onkeyup(event: ControlEvent): void {
    const digit = digitOf(event);
    if (this.getEnabled() && digit !== undefined) this.setValue(Math.min(digit, this.getMaxValue()));
  }

  private _getKeyStep(): number {
    return this.getVisualMode() === "Full" ? 1 : 0.5;
  }

  private _rateByKey(event: ControlEvent, value: number): void {
    if (!this.getEnabled()) return;
    const previous = this.getValue();
    this.setValue(value);
    if (value !== previous) this._reportRating(value);
    consume(event);
  }
}
