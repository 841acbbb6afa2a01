/*
 * Checks amounts first as plain text, then as rendered controls: whether a missing amount stays
 * hidden, whether a column lines up and whether long numbers fit. The alignment test boots a frame
 * for each text direction, which it passes in the query.
 */
import { expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { flush, owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Currency from "./Currency";

// JPY has no fraction places, so 1234.56 becomes "1,235", followed by one space for the separator
// and three for the digits. BHD has three, so a precision of 2 gives a fill of -1, which cuts the
// last character without rounding.
it.each([
  ["EUR", 3, "1,234.56\u2007"],
  ["BHD", 3, "1,234.560"],
  ["JPY", 3, "1,235\u2008\u2007\u2007\u2007"],
  ["BHD", 2, "1,234.56"],
  ["EUR", 0, "1,234."],
  ["JPY", 0, "1,235"],
  ["*", 3, ""],
])("fills or cuts %s to %i places", (currency, maxPrecision, text) => {
  expect(owned(new Currency({ value: 1234.56, currency, maxPrecision })).getFormattedValue()).toBe(text);
});

it("tells a missing bound amount from zero", () => {
  const model = new JSONModel<{ amount?: number }>({ amount: 0 });
  const amount = render(new Currency({ value: "{/amount}", currency: "EUR" }).setModel(model));
  // Going from undefined back to 0 leaves the stored number at 0, so the second step relies on
  // `setValue` to render again.
  const shownFor = (value: number | undefined) => {
    model.setData({ amount: value });
    flush();
    return amount.getDomRef()!.innerText;
  };
  expect([undefined, 0].map(shownFor)).toEqual(["", "0.00\u2007€"]);
});

it.each([false, true])("lines the amounts of a table column up at the decimal separator (RTL: %s)", async (rtl) => {
  const { load, core } = await bootFrame({ query: `?qel-ui-rtl=${rtl}`, config: { libs: "qel.m,qel.ui.unified" } });
  // With the default precision of 3, these need one, three and no figure spaces, so each is filled
  // differently.
  const amounts = Object.entries({ EUR: 1234.56, JPY: 987654, BHD: -12.345 }).map(
    ([currency, value]) => new (load("qel/ui/unified/Currency"))({ currency, value }),
  );
  const items = amounts.map((amount) => new (load("qel/m/ColumnListItem"))({ cells: [amount] }));
  new (load("qel/m/Table"))({ columns: [new (load("qel/m/Column"))()], items }).placeAt("content");
  core.applyChanges();

  const wholeNumberEnds = amounts.map((amount) => {
    const range = new Range();
    range.selectNodeContents(amount.$().find(".qelUiUfdCurrencyValue")[0].firstChild!);
    // Ends the range before the first character that is no digit, minus or comma: the period, or
    // the punctuation space for JPY. In "1,234.56" that is index 5.
    range.setEnd(range.startContainer, amount.getFormattedValue().search(/[^-\d,]/));
    return range.getBoundingClientRect().right;
  });
  // Fonts differ a little in their spaces; a missing place would make several pixels.
  expect(Math.max(...wholeNumberEnds) - Math.min(...wholeNumberEnds)).toBeLessThan(2);
});

it("shows all digits in a column of 110 px", () => {
  const amount = render(new Currency({ value: 1234567.89, currency: "EUR" }), "width: 110px");
  const [root, digits] = [amount.getDomRef()!, amount.$().find(".qelUiUfdCurrencyValue")[0]];
  const [outer, inner] = [root, digits].map((node) => node.getBoundingClientRect());
  expect([inner.left >= outer.left, inner.right <= outer.right]).toEqual([true, true]);
});
