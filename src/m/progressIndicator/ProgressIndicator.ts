import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { clamp } from "../../platform/numbers";

/** A bar that is filled to a percentage, with a text on it or beside it. */
@published
export default class ProgressIndicator extends declareClass(Control, "qel.m.ProgressIndicator", {
  library: "qel.m",
  properties: {
    /** A disabled indicator is faded and takes no focus. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The colour of the bar. */
    state: { type: "qel.ui.core.ValueState", group: "Appearance", defaultValue: "None" },
    /** The text; it stands on the bar once that is more than half full. */
    displayValue: { type: "string", group: "Appearance" },
    /** How full the bar is, from 0 to 100. */
    percentValue: { type: "float", group: "Data", defaultValue: 0 },
    showValue: { type: "boolean", group: "Appearance", defaultValue: true },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    height: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    /** The direction of the text, not of the bar. */
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
}) {
  /**
   * Sets the percentage, to which a rendered bar glides. A number outside the range is logged and counts as the nearer
   * end.
   */
  override setPercentValue(percent: Optional<number>): this {
    const value = typeof percent === "number" ? clamp(percent || 0, 0, 100) : percent;
    if (value !== percent) log.warning(`${this.toString()}: the percent value ${percent} is not between 0 and 100`);

    const wasOverHalf = this._isOverHalf();
    this.setProperty("percentValue", value, true);
    this.$("bar").css("width", `${this.getPercentValue()}%`);
    this.$().toggleClass("qelMPIValueGreaterHalf", this._isOverHalf());
    if (this._isOverHalf() !== wasOverHalf) this._hideTextsWhileGliding();
    this._updateAccessibleValue();
    return this;
  }

  /** Changes a rendered text in place, so that the bar glides on. */
  override setDisplayValue(text: Optional<string>): this {
    this.setProperty("displayValue", text, true);
    this.$("textLeft").add(this.$("textRight")).text(this._getShownText());
    this._updateAccessibleValue();
    return this;
  }

  /** @internal */
  _isOverHalf(): boolean {
    return this.getPercentValue() > 50;
  }

  /** @internal */
  _getShownText(): string {
    return this.getShowValue() ? this.getDisplayValue() : "";
  }

  _getAriaValueText({ sText, fPercent }: { sText?: string; fPercent: number }): string {
    return sText || `${fPercent}%`;
  }

  private _updateAccessibleValue(): void {
    if (!getCore().getConfiguration().getAccessibility()) return;
    const fPercent = this.getPercentValue();
    const text = this._getAriaValueText({ sText: this.getDisplayValue(), fPercent });
    this.$().attr({ "aria-valuenow": fPercent, "aria-valuetext": text });
  }

  /** Hides the text while the bar glides past the middle, since it has no room on its new side until then. */
  private _hideTextsWhileGliding(): void {
    const [glide] = this.getDomRef("bar")?.getAnimations() ?? [];
    if (!glide) return;
    const root = this.$().addClass("qelMPIAnimate");
    glide.onfinish = glide.oncancel = () => root.removeClass("qelMPIAnimate");
  }
}
