import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import NumberFormat, { type CurrencyFormat } from "../../core/format/NumberFormat";
import type PropertyBinding from "../../model/PropertyBinding";

/** An amount with its currency. Amounts that stand one below the other line up at the decimal separator. */
@published
export default class Currency extends declareClass(Control, "qel.ui.unified.Currency", {
  library: "qel.ui.unified",
  properties: {
    value: { type: "float", group: "Appearance", defaultValue: 0 },
    /** An ISO 4217 code, or "*" to show no amount. */
    currency: { type: "string", group: "Appearance" },
    /** The number of fraction places that room is kept for. Further ones are cut off. */
    maxPrecision: { type: "int", group: "Appearance", defaultValue: 3 },
    /** Whether the currency is shown by its symbol or by its code. */
    useSymbol: { type: "boolean", group: "Appearance", defaultValue: true },
  },
}) {
  /** As wide as a digit. */
  static readonly FIGURE_SPACE = "\u2007";
  /** As wide as a period. */
  static readonly PUNCTUATION_SPACE = "\u2008";

  declare private _oFormat: CurrencyFormat;

  override init(): void {
    this._oFormat = NumberFormat.getCurrencyInstance({ showMeasure: false });
  }

  /** Sets the amount. Also renders again when a bound amount comes or goes while the stored number stays 0. */
  override setValue(value: Optional<number>): this {
    if (this._hasValue() === this.$().hasClass("qelUiUfdCurrencyNoVal")) this.invalidate();
    return super.setValue(value);
  }

  /** Returns the amount, filled with spaces or cut to `maxPrecision` fraction places. */
  getFormattedValue(): string {
    const currency = this.getCurrency();
    if (currency === "*") return "";

    const digits = this._oFormat.oLocaleData.getCurrencyDigits(currency);
    const fill = this.getMaxPrecision() - digits;
    const text = this._oFormat.format(this.getValue(), currency);
    if (fill <= 0) return text.slice(0, Math.max(text.length + fill, 0));
    return text + (digits === 0 ? Currency.PUNCTUATION_SPACE : "") + Currency.FIGURE_SPACE.repeat(fill);
  }

  /** Returns the locale's symbol for the currency, or the code if it has none. */
  getCurrencySymbol(): string {
    return this._oFormat.oLocaleData.getCurrencySymbol(this.getCurrency());
  }

  /** Returns whether there is an amount. Only a binding can tell a missing amount from zero. */
  _hasValue(): boolean {
    const binding = this.getBinding<PropertyBinding>("value");
    return !binding || binding.getValue() !== undefined;
  }
}
