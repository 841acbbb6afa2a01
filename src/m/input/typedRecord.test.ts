/*
 * Checks what becomes of text that is typed but not yet stored, or that a type has refused, when
 * the data beneath the field changes. Each test binds a field to a record, types into it, changes
 * the model, the context or the record's place, and then compares the text on the screen with the
 * data. The rule throughout is that text belongs to the record for which it was typed: it outlasts
 * fresh data for that record, moves along with it, and never reaches another one. Resets and
 * refreshes that answer a user's action take it away.
 */
import { describe, expect, it, vi } from "vitest";
import { startService, until } from "../../../test/support/odata";
import { click, keys } from "../../../test/support/input";
import { owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Item from "../../core/items/Item";
import JSONModel from "../../model/json/JSONModel";
import FirstODataModel from "../../model/odata/v1/ODataModel";
import ODataModel from "../../model/odata/v2/ODataModel";
import XMLModel from "../../model/xml/XMLModel";
import Float from "../../model/type/Float";
import Button from "../button/Button";
import CheckBox from "../checkbox/CheckBox";
import ComboBox from "../comboBox/ComboBox";
import MultiComboBox from "../comboBox/MultiComboBox";
import DatePicker from "../datePicker/DatePicker";
import type Dialog from "../dialog/Dialog";
import InstanceManager from "../instanceManager/InstanceManager";
import StandardListItem from "../list/items/StandardListItem";
import List from "../list/List";
import MessageBox from "../messageBox/MessageBox";
import MultiInput from "../multiInput/MultiInput";
import Panel from "../panel/Panel";
import SearchField from "../searchField/SearchField";
import Text from "../text/Text";
import TextArea from "../textArea/TextArea";
import Token from "../token/Token";
import Input from "./Input";

/**
 * Gives each model objects of its own, so that what a field stores can't change the expected
 * records. It suits plain JSON data alone, as a date would come back as a string.
 */
const copyOf = <Data>(data: Data): Data => JSON.parse(JSON.stringify(data)) as Data;

/**
 * Reads the native element and not the value property, since text that is not yet committed may
 * exist in the element alone.
 */
const textOf = (field: Control) => (field.getFocusDomRef() as HTMLInputElement).value;

const FIELDS: [string, (path: string) => Control][] = [
  ["an input", (path) => new Input({ value: `{${path}}` })],
  ["a live input", (path) => new Input({ value: `{${path}}`, valueLiveUpdate: true })],
  ["a combo box", (path) => new ComboBox({ value: `{${path}}` })],
  ["a text area", (path) => new TextArea({ value: `{${path}}` })],
  ["a search field", (path) => new SearchField({ value: `{${path}}` })],
  ["a date picker", (path) => new DatePicker({ value: `{${path}}` })],
];

it.each<[string, () => Control]>([
  ["an input", () => new Input({ value: "{text}" })],
  ["a combo box", () => new ComboBox({ value: "{text}" })],
  ["a date picker", () => new DatePicker({ value: "{text}" })],
  ["a date picker with a bound date", () => new DatePicker({ dateValue: "{date}" })],
])("text typed into %s does not pass to another record with an equal value", async (_, create) => {
  // Both records hold the same values. A change of value can't tell the field that its record is
  // another one, so the field has to notice the new context itself.
  const records = () => [0, 1].map(() => ({ text: "", date: null }));
  const model = new JSONModel(records());
  const field = render(create().setModel(model).bindElement("/0"));
  await click(field.getFocusDomRef());
  await keys("1/2/15");

  field.bindElement("/1");
  expect(field.getFocusDomRef()).toHaveValue("");
  // Leaving the field commits what it holds. Text that had been hidden but remembered would now
  // turn up in the second record.
  await keys("{Tab}");
  expect(model.getData()).toEqual(records());
});

/**
 * The listener writes an added token into the record to which the field is bound at that moment.
 * Text that had outlived its own record would therefore show up in the wrong one.
 */
function tokenField(): MultiInput {
  const template = new Token({ key: "{}", text: "{}" });
  const field = new MultiInput({ tokens: { path: "keys", template, templateShareable: false } });
  field.addValidator(({ text }) => new Token({ key: text, text }));
  return field.attachTokenChange((event) => {
    const [token] = event.getParameter("addedTokens") ?? [];
    const context = field.getBindingContext();
    // An event without added tokens, such as a removal, writes nothing. A new token replaces the
    // whole array, so keys holds the latest one alone.
    if (token && context) (context.getModel() as JSONModel).setProperty("keys", [token.getKey()], context);
  });
}

const choiceField = () =>
  new MultiComboBox({ selectedKeys: "{keys}", items: ["Red", "Green"].map((key) => new Item({ key, text: key })) });

it.each<[string, () => Control]>([
  ["a multi input", tokenField],
  ["a multi combo box", choiceField],
])("text typed into %s is added to the record for which it was typed, or to none", async (_, create) => {
  const records = () => [1, 2].map((id) => ({ id, keys: [] as string[] }));
  const model = new JSONModel(records());
  const field = render(create().setModel(model).bindElement("/0"));
  await click(field.getFocusDomRef());
  await keys("Re");
  field.bindElement("/1");
  await keys("{Enter}");
  // The text was typed for the first record and is dropped by the move to the second, so Enter
  // adds nothing to either.
  expect([model.getData(), textOf(field)]).toEqual([records(), ""]);

  await click(field.getFocusDomRef());
  await keys("Re");
  // The field is at /1, on the record with id 2, and reversing moves that record to /0. The field
  // must follow it with its text, so the d completes "Red" there and id 1 stays empty.
  model.setData(records().reverse());
  await keys("d{Enter}");
  expect(model.getData()).toEqual([
    { id: 2, keys: ["Red"] },
    { id: 1, keys: [] },
  ]);
});

it("text that was left in a multi combo box goes when the view moves on", async () => {
  const model = new JSONModel([1, 2].map((id) => ({ id, keys: [] })));
  const field = render(choiceField().setModel(model).bindElement("/0"));
  await click(field.getFocusDomRef());
  // Re names no item, so Tab selects nothing and the text stays in the field.
  await keys("Re{Tab}");
  expect(textOf(field)).toBe("Re");
  field.bindElement("/1");
  expect(textOf(field)).toBe("");
});

describe.each(FIELDS)("while someone types into %s", (_, create) => {
  it("new data leaves the text alone, and Tab stores all of it", async () => {
    const records = [
      { id: 1, text: "" },
      { id: 2, text: "b" },
    ];
    let model = new JSONModel(copyOf(records));
    const field = render(create("text").setModel(model).bindElement("/0"));
    await click(field.getFocusDomRef());
    // Five disturbances of the same record: equal data made anew, another value, a forced refresh,
    // a new model, and a rendering. One digit is typed before each.
    const changes = [
      () => model.setData(copyOf(records)),
      () => model.setProperty("/0/text", "someone else's"),
      () => model.refresh(true),
      () => field.setModel((model = new JSONModel(copyOf(records)))),
      () => field.rerender(),
    ];
    let typed = "";
    for (const [index, change] of changes.entries()) {
      await keys(`${index + 1}`);
      // The sum is made before it is joined to the string, so the text grows from 1 to 12 and ends
      // as 12345.
      typed += index + 1;
      change();
      expect([index, textOf(field)]).toEqual([index, typed]);
    }
    await keys("{Tab}");
    expect(model.getData()).toEqual([{ id: 1, text: typed }, records[1]]);
  });

  it("another record that takes the place gets none of that text, even if its value is the same", async () => {
    const records = [1, 2].map((id) => ({ id, text: "" }));
    const model = new JSONModel(copyOf(records));
    const field = render(create("text").setModel(model).bindElement("/0"));
    await click(field.getFocusDomRef());
    await keys("1");
    // The record with id 1 goes from /0 to /1 and takes its text along. The 2 is added to the 1,
    // and the record now at /0 stays as it was.
    model.setData(copyOf(records).reverse());
    await keys("2{Tab}");
    // The form has gone along with its own record.
    expect(model.getData()).toEqual([records[1], { id: 1, text: "12" }]);
  });

  it.each([FirstODataModel, ODataModel])("a reset of its model takes the text back", async (Model) => {
    const model = owned(new Model(startService().url));
    // Typed text has to be able to reach the model; otherwise there would be no pending change for
    // the reset to take back.
    model.setDefaultBindingMode("TwoWay");
    const field = render(create("Name").setModel(model).bindElement("/Products(1)"));
    await until(() => textOf(field) === "Product 1");
    await click(field.getFocusDomRef());
    await keys("{End}x");
    // A live input has already written its x to the model, while other fields may hold it in the
    // element alone. Both have to return to the stored name.
    model.resetChanges();
    expect(textOf(field)).toBe("Product 1");
    // Tab must not store the text a second time, which would leave a new pending change after the
    // reset.
    await keys("{Tab}");
    expect([model.getProperty("/Products(1)/Name"), model.hasPendingChanges()]).toEqual(["Product 1", false]);
  });
});

it.each([FirstODataModel, ODataModel])("a reload of a form's entity leaves typed text alone", async (Model) => {
  const service = startService();
  const model = owned(new Model(service.url));
  model.setDefaultBindingMode("TwoWay");
  const field = new Input({ value: "{Name}" });
  render(new Panel({ content: field }).setModel(model).bindElement("/Products(1)"));
  await until(() => textOf(field) === "Product 1");
  await click(field.getFocusDomRef());
  await keys("{End}x");
  service.change("Products(1)", { Name: "Someone else's" });
  model.refresh(true);
  // Typing goes on only once the other person's name is in the model, so the y is surely typed
  // after the reload.
  await until(() => model.getProperty("/Products(1)/Name") === "Someone else's");
  await keys("y{Tab}");
  // The typed text wins as a whole: Product 1, the x from before the reload and the y from after
  // it.
  expect(model.getProperty("/Products(1)/Name")).toBe("Product 1xy");
});

it.each([FirstODataModel, ODataModel])(
  "text typed while a new entry is being saved stays in its form",
  async (Model) => {
    const service = startService();
    const model = owned(new Model(service.url));
    model.setDefaultBindingMode("TwoWay");
    await model.oMetadata.loaded();
    const context = model.createEntry("/Products");
    const field = render(new Input({ value: "{Name}" }).setModel(model).setBindingContext(context));
    await click(field.getFocusDomRef());
    await keys("Saw{Enter}");
    // Holds back the answer to the POST until release, which leaves time to type while the entry
    // is being saved.
    service.fault({ match: "POST", delay: "until released" });
    model.submitChanges();
    // The sixth row shows that the service has stored the entry, although the model has not heard
    // of it yet.
    await until(() => service.rows("Products").length === 6);
    await keys("s");
    service.release();
    // The answer moves the context from its temporary path to that of the stored entry. The field
    // has to treat both as one record and keep the s typed in between.
    await until(() => context!.getPath() === "/Products(6)");
    await keys("{End}!{Tab}");
    expect([textOf(field), model.getProperty("/Products(6)/Name")]).toEqual(["Saws!", "Saws!"]);
  },
);

it("text typed for an element of an XML document outlasts a fresh document with somebody else's value", async () => {
  const model = new XMLModel();
  const load = (name: string) => model.setXML(`<order><buyer><name>${name}</name><city>Bern</city></buyer></order>`);
  load("Ann");
  const field = render(new Input({ value: "{/order/buyer/name}" }).setModel(model));
  await click(field.getFocusDomRef());
  await keys("{End}a");
  // A fresh document replaces all its elements, so the one for which the text was typed no longer
  // exists. The field must find its successor and keep Anna over the new name Bo.
  load("Bo");
  await keys("!{Tab}");
  expect([textOf(field), model.getProperty("/order/buyer/name")]).toEqual(["Anna!", "Anna!"]);
});

it("a refused entry outlasts every refresh, until its own value changes", async () => {
  const model = new JSONModel({ price: 7 });
  const field = render(new Input({ value: { path: "/price", type: new Float() } }).setModel(model));
  await click(field.getFocusDomRef());
  // The last character is the letter O, which makes the type refuse the entry. The model keeps 7
  // and the field keeps showing 12O.
  await keys("{Control>}a{/Control}12O{Tab}");
  model.refresh(true);
  expect([textOf(field), model.getProperty("/price")]).toEqual(["12O", 7]);
  // The refresh before brought the same 7 and left the entry alone. A different value takes its
  // place.
  model.setProperty("/price", 8);
  expect(textOf(field)).toBe("8");
});

describe("a refused entry", () => {
  // Both bring the price 7 again. No value changes, so the entry can go only because of when the
  // refresh happens.
  const REFRESHES: Record<string, (panel: Panel) => unknown> = {
    "a forced refresh": (panel) => panel.getModel()!.refresh(true),
    "a new model": (panel) => panel.setModel(new JSONModel({ price: 7 })),
  };

  /** Shows a field with a refused entry above the other controls. */
  async function refuse(content: Control[]) {
    const field = new Input({ value: { path: "/price", type: new Float() } });
    const panel = render(new Panel({ content: [field, ...content] }).setModel(new JSONModel({ price: 7 })));
    // Handed to the tests as well, since each act that clears the entry needs a new one before the
    // next act.
    const enter = async () => {
      await click(field.getFocusDomRef());
      await keys("{Control>}a{/Control}12O{Tab}");
      expect(textOf(field)).toBe("12O");
    };
    await enter();
    return { field, panel, enter };
  }

  it.each(Object.entries(REFRESHES))("goes with %s in answer to a press or a key", async (_, refresh) => {
    // The panel is declared further down. That works because the function first runs after refuse
    // has returned.
    const press = () => void refresh(panel);
    const list = new List({ items: new StandardListItem({ title: "Discard", type: "Active", press }) });
    const tile = new Text({ text: "Discard" }).attachBrowserEvent("click", press);
    const asking = new Button({ press: () => MessageBox.confirm("Discard changes?", { onClose: press }) });
    const { field, panel, enter } = await refuse([list, tile, asking]);
    panel.attachBrowserEvent("keydown", ({ key }) => {
      if (key === "Escape") press();
    });
    // Here the user answers in two steps, and the refresh comes from the dialog as it closes and
    // not from the first press.
    const answer = async () => {
      await click(asking);
      await click((InstanceManager.getOpenDialogs()[0] as Dialog).getBeginButton());
    };
    for (const act of [() => click(list.getItems()[0]), () => click(tile), () => keys("{Escape}"), answer]) {
      await enter();
      await act();
      await expect.poll(() => textOf(field)).toBe("7");
    }
  });

  it.each(Object.entries(REFRESHES))("outlasts %s at any other time, whatever was pressed", async (_, refresh) => {
    const refreshed = vi.fn(() => void refresh(panel));
    // The refresh waits for a response from the server, so it comes after the press is over and
    // doesn't count as an answer to it.
    const help = new Button({ press: () => void fetch("/files/package.json").then(refreshed) });
    const box = new CheckBox();
    const { field, panel } = await refuse([help, box]);
    await click(box);
    // Called by the test itself after the click on the check box, which has no part in it.
    refreshed();
    expect(textOf(field)).toBe("12O");
    await click(help);
    // The direct call was the first, so the second is the one that follows the response.
    await expect.poll(() => refreshed.mock.calls.length).toBe(2);
    expect(textOf(field)).toBe("12O");
  });
});

it("a refused entry is put right in its record, however many of the other values the user has changed since", async () => {
  const model = new JSONModel({ bill: { price: 7, payer: "Ann", city: "Bern", note: "cash" } });
  const field = render(new Input({ value: { path: "/bill/price", type: new Float() } }).setModel(model));
  // Puts an equal copy in the place of the bill, as a repeated read from a server would. The
  // object is a new one each time, so the field can't know its record by identity.
  const poll = () => model.setProperty("/bill", copyOf(model.getProperty("/bill")));
  await click(field.getFocusDomRef());
  await keys("{Control>}a{/Control}12O{Tab}");
  // One value changes in each round. In the end payer, city and note are all different from when
  // the entry was refused, and the bill must still count as the same record.
  for (const [name, value] of [
    ["payer", "Bo"],
    ["city", "Basel"],
    ["note", "card"],
  ]) {
    poll();
    model.setProperty(`/bill/${name}`, value);
  }
  poll();
  await click(field.getFocusDomRef());
  // Now the last character is a zero, so the type accepts the entry and 120 is stored as a number.
  await keys("{Control>}a{/Control}120{Tab}");
  expect([textOf(field), model.getProperty("/bill/price")]).toEqual(["120", 120]);
});
