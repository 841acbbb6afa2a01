/*
 * Writes an amount as two escaped texts in a row, the filled or cut number and then the symbol or
 * code.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Currency from "./Currency";

const CurrencyRenderer = {
  render(rm: RenderWriter, amount: Currency): void {
    rm.write("<div").writeControlData(amount);
    writeTooltip(rm, amount);
    // `Currency.setValue` compares this class with `_hasValue()` to decide about rendering again,
    // so both places need the same name and condition.
    rm.addClass("qelUiUfdCurrency").addClass(!amount._hasValue() && "qelUiUfdCurrencyNoVal");
    rm.writeClasses().write('><div class="qelUiUfdCurrencyAlign">');
    rm.write('<span class="qelUiUfdCurrencyValue">').writeEscaped(amount.getFormattedValue()).write("</span>");
    rm.write('<span class="qelUiUfdCurrencyCurrency">');
    rm.writeEscaped(amount.getUseSymbol() ? amount.getCurrencySymbol() : amount.getCurrency());
    rm.write("</span></div></div>");
  },
};

export default CurrencyRenderer;
