import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import LabelEnablement, { type LabelMethods } from "../../core/LabelEnablement";

const isPlain = (tooltip: unknown) => tooltip == null || typeof tooltip === "string";

export default interface Label extends LabelMethods {}

/** The one-line caption of another control. */
@published
export default class Label extends declareClass(Control, "qel.m.Label", {
  library: "qel.m",
  interfaces: ["qel.ui.core.Label", "qel.ui.core.IShrinkable"],
  properties: {
    design: { type: "qel.m.LabelDesign", group: "Appearance", defaultValue: "Standard" },
    text: { type: "string" },
    textAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Begin" },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    /** Shows by an asterisk that the labelled field needs input. */
    required: { type: "boolean", defaultValue: false },
  },
  associations: {
    /** The labelled control. */
    labelFor: { type: "qel.ui.core.Control", multiple: false },
  },
}) {
  /** Changes a rendered text in place. */
  override setText(text: Optional<string>): this {
    if (text === this.getText()) return this;
    this.setProperty("text", text, true);
    this.$().text(this.getText()).toggleClass("qelMLabelNoText", !this.getText());
    return this;
  }

  /** Changes a plain tooltip in place. A rich one is treated as on any control. */
  override setTooltip(tooltip: Optional<Control | string>): this {
    if (tooltip === this.getTooltip()) return this;
    if (!isPlain(tooltip) || !isPlain(this.getTooltip())) return super.setTooltip(tooltip);
    this.setAggregation("tooltip", tooltip, true);
    this.$().attr("title", this.getTooltip_AsString() || null);
    return this;
  }
}

LabelEnablement.enrich(Label.prototype);
