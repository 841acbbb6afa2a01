import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import type { TextAlign, ValueState } from "../../core/enums";
import ObjectNumberRenderer from "./ObjectNumberRenderer";

/** A number with its unit, in the colour of a value state. */
@published
export default class ObjectNumber extends declareClass(Control, "qel.m.ObjectNumber", {
  library: "qel.m",
  properties: {
    /** The number as text; the application formats it. */
    number: { type: "string", group: "Misc", defaultValue: null },
    /** @deprecated Use `unit`, which wins over it. */
    numberUnit: { type: "string", group: "Misc", defaultValue: null, deprecated: true },
    /** Whether the number is bold. */
    emphasized: { type: "boolean", group: "Appearance", defaultValue: true },
    state: { type: "qel.ui.core.ValueState", group: "Misc", defaultValue: "None" },
    unit: { type: "string", group: "Misc", defaultValue: null },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    textAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Begin" },
  },
}) {
  /** The start of each state's class name. */
  static _sCSSPrefixObjNumberStatus = "qelMObjectNumberStatus";
  declare _sCSSPrefixObjNumberStatus: string;

  /** @internal */
  _getStateClass(): string {
    return this._sCSSPrefixObjNumberStatus + this.getState();
  }

  /** Changes the colour in place. The text for screen readers follows with the next rendering. */
  override setState(state: Optional<ValueState>): this {
    const formerClass = this._getStateClass();
    this.setProperty("state", state, true);
    this.$().removeClass(formerClass).addClass(this._getStateClass());
    return this;
  }

  /** Aligns a rendered number in place. */
  override setTextAlign(align: Optional<TextAlign>): this {
    this.setProperty("textAlign", align, true);
    const cssAlign = ObjectNumberRenderer._getTextAlignment(this.getTextAlign(), this.getTextDirection());
    this.$().css("text-align", cssAlign || this.getTextAlign());
    return this;
  }
}

ObjectNumber.prototype._sCSSPrefixObjNumberStatus = ObjectNumber._sCSSPrefixObjNumberStatus;
