/*
 * Checks fields that write each key into their model while the user types. Once a text can't be
 * parsed, the data must go back to what it was before the typing, not to what an earlier key had
 * stored. The entries of FIELDS create a field bound to /price, and start() focuses it and selects
 * its content, so that the typing replaces it. Further tests cover a change of record, types that
 * complete a text from the old value, and OData models with pending changes.
 */
import { describe, expect, it } from "vitest";
import { click, keys } from "../../../test/support/input";
import { startService, until } from "../../../test/support/odata";
import { owned, render } from "../../../test/support/stage";
import type Element from "../../core/Element";
import JSONModel from "../../model/json/JSONModel";
import type Model from "../../model/Model";
import { getCore } from "../../kit/core";
import FirstODataModel from "../../model/odata/v1/ODataModel";
import Decimal from "../../model/odata/type/Decimal";
import ODataModel from "../../model/odata/v2/ODataModel";
import Currency from "../../model/type/Currency";
import DateType from "../../model/type/Date";
import Float from "../../model/type/Float";
import Menu from "../../unified/menu/Menu";
import MenuItem from "../../unified/menu/MenuItem";
import MenuTextFieldItem from "../../unified/menu/MenuTextFieldItem";
import SearchField from "../searchField/SearchField";
import TextArea from "../textArea/TextArea";
import Input from "./Input";

const price = () => ({ path: "/price", type: new Float({ decimals: 2 }) });
const nodeOf = (field: Element) => field.getFocusDomRef() as HTMLInputElement;

function inMenu(model: Model): Element {
  const item = new MenuTextFieldItem().bindProperty("value", price());
  // The second item gives ArrowDown somewhere to go, which is how the field in the menu is left.
  const menu = owned(new Menu({ items: [item, new MenuItem({ text: "Other" })] })).setModel(model);
  menu.open(false, document.body, "begin top", "begin top", document.body);
  return item;
}

/** Fields that store each key, and the key with which one leaves them. */
const FIELDS: [string, (model: Model) => Element, leave?: string][] = [
  ["an input", (model) => render(new Input({ value: price(), valueLiveUpdate: true }).setModel(model))],
  ["a text area", (model) => render(new TextArea({ value: price() }).setModel(model))],
  ["a search field", (model) => render(new SearchField({ value: price() }).setModel(model))],
  ["a menu", inMenu, "{ArrowDown}"],
];

describe.each(FIELDS)("in %s that stores each key", (name, create, leave = "{Tab}") => {
  async function start(value: number) {
    const model = new JSONModel({ price: value });
    const field = create(model);
    getCore().getMessageManager().registerObject(field, true);
    const stored = () => model.getProperty("/price") as unknown;
    await click(nodeOf(field));
    await keys("{Control>}a{/Control}");
    return { model, field, stored };
  }

  it("a refused text leaves the data as it was before the typing, until it is corrected", async () => {
    const { field, stored } = await start(500);
    await keys("1,234");
    expect(stored()).toBe(1234);
    await keys(",50");
    // The text is now 1,234,50, which is no number. The data returns to 500 and not to 1234, which
    // only an earlier key had stored.
    expect(stored()).toBe(500);
    await keys(leave);
    await expect.poll(() => field.getProperty("value")).toBe("1,234,50");
    expect(stored()).toBe(500);
    expect(nodeOf(field).value).toBe("1,234,50");
    if (name !== "a search field") expect(field.getProperty("valueState")).toBe("Error");

    await click(nodeOf(field));
    // Removes ,50 and leaves 1,234, then makes it 1,234.5. That is stored as 1234.5 and shown with
    // two decimals.
    await keys("{End}{Backspace>3}.5");
    await keys(leave);
    await expect.poll(() => nodeOf(field).value).toBe("1234.50");
    expect(stored()).toBe(1234.5);
  });

  it("what has arrived from elsewhere meanwhile stays, and so does what the text does not show", async () => {
    const { model, stored } = await start(12.345);
    await keys("12.3");
    await keys("5");
    // 12.3 differs from the old value, but 12.35 is just what 12.345 shows with two decimals, so
    // the full value comes back instead of the rounded one.
    expect(stored()).toBe(12.345);
    model.setProperty("/price", 700);
    await keys("x");
    await keys(leave);
    // The refused x must not bring back 12.345, since 700 arrived after the typing began.
    expect(stored()).toBe(700);
  });
});

it.each<[string, (field: Input) => void]>([
  ["moves to another record", (field) => field.bindElement("/1")],
  ["is destroyed", (field) => field.destroy()],
])("a field that %s in the middle of a refused text leaves the data as it was", async (_, change) => {
  const model = new JSONModel([{ price: 500 }, { price: 12 }]);
  const field = new Input({ value: { ...price(), path: "price" }, valueLiveUpdate: true });
  render(field.setModel(model).bindElement("/0"));
  await click(nodeOf(field));
  // The 12 can be stored in the first record, then the x makes the text unreadable. The change
  // comes before the field is left or anything is committed.
  await keys("{Control>}a{/Control}12x");
  change(field);
  expect(model.getData()).toEqual([{ price: 500 }, { price: 12 }]);
});

it("what a text leaves out is taken from the value before the typing, not from an earlier key", async () => {
  const model = new JSONModel({ born: new Date(1949, 4, 6, 14, 30), amount: 10, currency: "USD" });
  const day = new Input({ value: { path: "/born", type: new DateType({ style: "short" }) }, valueLiveUpdate: true });
  const parts = [{ path: "/amount" }, { path: "/currency" }];
  const amount = new Input({ value: { parts, type: new Currency() }, valueLiveUpdate: true });
  for (const field of [day, amount]) render(field.setModel(model));

  await click(nodeOf(day));
  await keys("{Control>}a{/Control}{Delete}5/7/99{Backspace>2}51");
  // The text 5/7/51 has no century and no time. Both come from the date of 1949, although an empty
  // text and the year 99 were in the field in between.
  expect(model.getProperty("/born")).toEqual(new Date(1951, 4, 7, 14, 30));
  await click(nodeOf(amount));
  await keys("{Control>}a{/Control}5 EUR{Backspace>4}");
  // Backspace takes EUR away again. The 5 alone then goes with the original USD, not with the EUR
  // of an earlier key.
  expect(model.getData()).toMatchObject({ amount: 5, currency: "USD" });
});

it.each([FirstODataModel, ODataModel])("a refused text leaves no pending change behind", async (Source) => {
  const service = startService();
  const model = owned(new Source(service.url));
  model.setDefaultBindingMode("TwoWay");
  const value = { path: "Price", type: new Decimal({}, { scale: "variable" }) };
  const field = render(new Input({ value, valueLiveUpdate: true }).setModel(model).bindElement("/Products(1)"));
  await until(() => nodeOf(field).value !== "");
  const before = model.getProperty("/Products(1)/Price") as string;
  await click(field);
  await keys("{Control>}a{/Control}12");
  // While the text can be read, it counts as a pending change of the model, which the x must take
  // back entirely.
  expect([model.getProperty("/Products(1)/Price"), model.hasPendingChanges()]).toEqual(["12", true]);
  await keys("x{Tab}");
  expect([model.getProperty("/Products(1)/Price"), model.hasPendingChanges()]).toEqual([before, false]);

  // A change that was made before the typing comes back.
  await keys("{Shift>}{Tab}{/Shift}{Control>}a{/Control}7{Enter}{Control>}a{/Control}8x{Tab}");
  // The 7 was committed by Enter and is itself a change not yet sent, so it stays pending once 8x
  // is refused.
  expect([model.getProperty("/Products(1)/Price"), model.hasPendingChanges()]).toEqual(["7", true]);
});
