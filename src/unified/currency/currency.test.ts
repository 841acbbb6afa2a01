import { expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { flush, owned, render } from "../../../test/support/stage";
import { column, row, table } from "../../m/table/fixtures/tables";
import JSONModel from "../../model/json/JSONModel";
import HBox from "../../m/flexBox/HBox";
import Label from "../../m/text/Label";
import SimpleForm from "../../layout/form/simple/SimpleForm";
import Currency from "./Currency";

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
  const shownFor = (value: number | undefined) => {
    model.setData({ amount: value });
    flush();
    return amount.getDomRef()!.innerText.replace(/\s/g, "");
  };
  expect([undefined, 0].map(shownFor)).toEqual(["", "0.00€"]);
});

it.each([false, true])("lines up with other amounts, or else with texts (RTL: %s)", async (rtl) => {
  const { load, core, window } = await bootFrame({
    query: `?qel-ui-rtl=${rtl}`,
    config: { libs: "qel.m,qel.ui.unified" },
  });
  const amounts = Object.entries({ EUR: 1234.56, JPY: 987654, BHD: -12.345 }).map(
    ([currency, value]) => new (load("qel/ui/unified/Currency"))({ currency, value }),
  );
  const items = amounts.map((amount) => new (load("qel/m/ColumnListItem"))({ cells: [amount] }));
  const table = new (load("qel/m/Table"))({ columns: [new (load("qel/m/Column"))()], items }).placeAt("content");
  const alone = new (load("qel/ui/unified/Currency"))({ currency: "EUR", value: 12 });
  const text = new (load("qel/m/Text"))({ text: "A longer text" });
  new (load("qel/m/VBox"))({ items: [text, alone] }).placeAt("content");
  core.applyChanges();

  const wholeNumberEnds = amounts.map((amount) => {
    const range = new Range();
    range.selectNodeContents(amount.$().find(".qelUiUfdCurrencyValue")[0].firstChild!);
    range.setEnd(range.startContainer, amount.getFormattedValue().search(/[^-\d,]/));
    return range.getBoundingClientRect().right;
  });
  // Fonts differ a little in their spaces; a missing place would make several pixels.
  expect(Math.max(...wholeNumberEnds) - Math.min(...wholeNumberEnds)).toBeLessThan(2);

  const [part] = alone.$().find(rtl ? ".qelUiUfdCurrencyCurrency" : ".qelUiUfdCurrencyValue");
  const edge = (node: Element) => node.getBoundingClientRect()[rtl ? "right" : "left"];
  expect(edge(part)).toBeCloseTo(edge(text.getDomRef()!), 0);

  // A column that is too narrow learns it from the scroll width.
  const narrow = amounts[0].$().width(40)[0];
  expect(narrow.scrollWidth).toBeGreaterThan(60);

  // Copied into a sheet, an amount takes one cell.
  const copied = [alone, table].map((control) => {
    window.getSelection()!.selectAllChildren(control.getDomRef()!);
    return window.getSelection()!.toString().trim().split("\n").length;
  });
  expect(copied).toEqual([1, 3]);
});

it("gives up the room for a currency before that for a digit", () => {
  const linesIn = (width: number) => {
    const amount = new Currency({ value: 123456, currency: "EUR" });
    render(new HBox({ items: [amount] }), `width: ${width}px`);
    const [value, currency] = amount.$().find(".qelUiUfdCurrencyValue, .qelUiUfdCurrencyCurrency");
    expect(value.scrollWidth).toBeLessThanOrEqual(value.clientWidth);
    return currency.offsetTop > value.offsetTop ? 2 : 1;
  };
  expect([200, 110, 90].map(linesIn)).toEqual([1, 1, 2]);
});

it("keeps all digits in a narrow column, and begins beside its label in a form", () => {
  const amountIn = (amount: Currency) => amount.getDomRef()!.querySelector(".qelUiUfdCurrencyValue")!;
  const tables = { 320: ["Hamburg", "Waschmaschine", "Zwölf"], 540: ["Ort", "Ada", "Tee", "Rom", "Ulm"] };
  for (const [width, texts] of Object.entries(tables)) {
    const cell = new Currency({ value: 1234.5, currency: "EUR" });
    const columns = [...texts, "Preis"].map((text) => column(text));
    render(table({ columns, items: [row([...texts, cell])] }), `width: ${width}px`);
    for (const node of [cell.getDomRef()!, amountIn(cell)]) {
      expect(node.scrollWidth).toBeLessThanOrEqual(node.clientWidth);
    }
  }

  const value = new Currency({ value: 12, currency: "EUR" });
  render(new SimpleForm({ editable: false, content: [new Label({ text: "Preis" }), value] }), "width: 600px");
  expect(amountIn(value).getBoundingClientRect().left - value.getDomRef()!.getBoundingClientRect().left).toBeLessThan(
    2,
  );
});
