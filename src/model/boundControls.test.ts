/*
 * Checks that bound controls and their models stay in step in both directions. Changes of data,
 * model, record or language have to reach the controls, while typed text may reach the model only
 * if it can be parsed and still belongs to the record on show. The tests build their own model and
 * controls, act on them through the model or through clicks and keys, and then compare values or
 * rendered texts with the data. Reads of list rows flush first, and effects that come later than
 * the input are polled for. The message manager belongs to the core and outlives a test, so an
 * input that is registered there is unregistered again.
 */
import { describe, expect, it, vi } from "vitest";
import { click, keys, mouse } from "../../test/support/input";
import { inLanguage } from "../../test/support/language";
import { flush, owned, render } from "../../test/support/stage";
import type Control from "../core/Control";
import { getCore } from "../kit/core";
import Button from "../m/button/Button";
import DatePicker from "../m/datePicker/DatePicker";
import type Dialog from "../m/dialog/Dialog";
import InstanceManager from "../m/instanceManager/InstanceManager";
import MessageBox from "../m/messageBox/MessageBox";
import Input from "../m/input/Input";
import List from "../m/list/List";
import CustomListItem from "../m/list/items/CustomListItem";
import StandardListItem from "../m/list/items/StandardListItem";
import Panel from "../m/panel/Panel";
import Text from "../m/text/Text";
import Filter from "./Filter";
import JSONModel from "./json/JSONModel";
import type ListBinding from "./ListBinding";
import ResourceModel from "./resource/ResourceModel";
import Sorter from "./Sorter";
import Currency from "./type/Currency";
import DateType from "./type/Date";
import Float from "./type/Float";
import VBox from "../m/flexBox/VBox";

/**
 * The binding is spread last, so it can add a sorter or filters and could even replace the path or
 * the template. The settings come before the items and cannot replace them.
 */
const boundList = (path: string, title: string, binding: object = {}, settings: object = {}) =>
  new List({ ...settings, items: { path, template: new StandardListItem({ title }), ...binding } });
/**
 * Builds new objects on each call, so two calls with the same titles give data that is equal but
 * not identical. Without titles the list is empty.
 */
const todos = (...titles: string[]) => ({ todos: titles.map((title) => ({ title })) });

/**
 * Flushes before it looks, so that a test can change the model and read the rows in the next
 * statement. The elements themselves are returned, which lets a test tell a kept row from one that
 * was rendered anew.
 */
function rowsOf(list: List): HTMLElement[] {
  flush();
  return list.getItems().map((item) => item.$()[0]);
}

const textsOf = (list: List) => rowsOf(list).map((row) => row.textContent?.trim());

it("a list follows new data, a written value and a replaced model", () => {
  const model = new JSONModel(todos("Tea"));
  const list = render(boundList("/todos", "{title}").setModel(model));
  model.setData(todos("Jam", "Milk"));
  model.setProperty("/todos/1/title", "Oats");
  expect(textsOf(list)).toEqual(["Jam", "Oats"]);
  list.setModel(new JSONModel(todos("Salt")));
  // The list has moved to the other model by now, so emptying the first one must not touch its
  // rows.
  model.setData(todos());
  expect(textsOf(list)).toEqual(["Salt"]);
});

// Each change edits the array in place. The stored order is c, hidden, a, b, so index 3 and the
// last entry are both "b". An entry put in front still shows up between "b" and "c", because the
// sorter decides about the place.
it.each<[string, (entries: { title: string }[]) => unknown, string[]]>([
  ["added", (entries) => entries.unshift({ title: "bb" }), ["a", "b", "bb", "c"]],
  ["edited", (entries) => (entries[3].title = "d"), ["a", "c", "d"]],
  ["removed", (entries) => entries.pop(), ["a", "c"]],
])("a growing, sorted and filtered list keeps its other rows when an entry is %s", (_, change, texts) => {
  const model = new JSONModel(todos("c", "hidden", "a", "b"));
  const binding = { sorter: new Sorter("title"), filters: [new Filter("title", "NE", "hidden")] };
  const list = render(boundList("/todos", "{title}", binding, { growing: true }).setModel(model));
  // The row of "b" is skipped, since two of the cases edit or remove that entry. The rows of "a"
  // and "c" have to survive all three.
  const [a, , c] = rowsOf(list);
  change(model.getData().todos);
  // The array was changed without a call to the model, so the bindings have to be told to compare
  // their data again.
  model.updateBindings();
  expect(textsOf(list)).toEqual(texts);
  // Compares elements, not texts: a row that was rendered again with the same text would bring the
  // count below 2.
  expect(rowsOf(list).filter((row) => row === a || row === c)).toHaveLength(2);
});

it("a typed input passes on what it can parse, and reports the rest to the message model", async () => {
  const manager = getCore().getMessageManager();
  const model = new JSONModel({ price: 1 });
  const input = render(new Input({ value: { path: "/price", type: new Float() } }).setModel(model));
  const text = render(new Text({ text: "{/price}" }).setModel(model));
  const messages = render(boundList("/", "{target}").setModel(manager.getMessageModel()));
  manager.registerObject(input, true);
  // Selects the old text first, so that typing replaces it, and commits with Enter.
  const enter = async (value: string) => {
    await click(input);
    await keys(`{Control>}a{/Control}${value}{Enter}`);
  };

  await enter("tea");
  // The refused text leaves the last good value, 1, in the model and shows only in the value
  // state.
  expect([model.getData().price, input.getValueState()]).toEqual([1, "Error"]);
  // The message list is bound to the root of the message model, and a target consists of the
  // control's id and the name of the property.
  expect(textsOf(messages)).toEqual([`${input.getId()}/value`]);
  await enter("2.5");
  await expect.poll(() => text.$().text()).toBe("2.5");
  expect([input.getValueState(), textsOf(messages)]).toEqual(["None", []]);
  manager.unregisterObject(input);
});

// Yen and won have no decimals while euros have two, so 12.50 is refused in JPY and KRW but
// accepted in EUR.
describe("an amount that is refused in one currency", () => {
  // The default type is created anew for each call, so the inputs do not share one instance. The
  // currency is part of the binding but is not shown in the field.
  const boundTo = (path: string, type = new Currency({ showMeasure: false })) =>
    new Input({ value: { parts: [{ path }, { path: "/currency" }], type } });

  // Passing an empty string as the last argument leaves the text typed but not yet committed.
  async function enter(input: Input, value: string, leave = "{Enter}"): Promise<void> {
    await click(input);
    await keys(`{Control>}a{/Control}${value}${leave}`);
  }

  // The reaction runs inside the change event of the currency field, so the model is written to
  // while the amounts are still waiting. The second case also rewrites the currency itself, from
  // "eur" to "EUR".
  it.each<[string, (model: JSONModel, currency: string) => void]>([
    ["computes a sum", (model) => model.setProperty("/sum", 1)],
    ["tidies that", (model, currency) => model.setProperty("/currency", currency.toUpperCase())],
  ])("waits with others for the one that the user chooses, also if the application %s", async (_, react) => {
    const model = new JSONModel({ price: 500, postage: 500, currency: "JPY" });
    const [price, postage, currency] = [boundTo("/price"), boundTo("/postage"), new Input({ value: "{/currency}" })];
    currency.attachChange((event) => react(model, event.getParameter("value")!));
    render(new Panel({ content: [price, postage, currency] }).setModel(model));
    // The text ends in the letter O, not in a zero, so it is no number in any currency. It has to
    // stay in the field when the currency changes to KRW.
    await enter(price, "12.5O");
    await enter(currency, "KRW");
    expect(price.getValue()).toBe("12.5O");
    await enter(price, "12.50");
    await enter(postage, "3.50");
    // Both amounts were refused in KRW. Choosing euros makes them valid, so 12.5 and 3.5 are
    // written without being entered again.
    await enter(currency, "eur");
    await expect.poll(() => [price.getValue(), postage.getValue()]).toEqual(["12.50", "3.50"]);
    expect(model.getData()).toMatchObject({ price: 12.5, postage: 3.5 });
  });

  it("is neither stored nor lost if news brings another one, until it is entered again", async () => {
    const model = new JSONModel({ price: 5, currency: "JPY" });
    const price = render(boundTo("/price").setModel(model));
    await enter(price, "12.50");
    // The data arrives in a task of its own, not in answer to the user. Although EUR would take
    // 12.50, the stored price has to stay 5 and the typed text has to remain.
    await new Promise((resolve) => setTimeout(() => resolve(model.setData({ price: 5, currency: "EUR" }))));
    expect([price.getValue(), model.getData()]).toEqual(["12.50", { price: 5, currency: "EUR" }]);
    await enter(price, "12.50");
    expect(model.getProperty("/price")).toBe(12.5);
  });

  it("goes when the user cancels straight from the field with the saved currency", async () => {
    const model = new JSONModel({ price: 5, currency: "JPY" });
    const [price, currency] = [boundTo("/price"), new Input({ value: "{/currency}" })];
    const cancel = new Button({ text: "Cancel", press: () => model.setData({ price: 5, currency: "EUR" }) });
    render(new Panel({ content: [price, currency, cancel] }).setModel(model));
    await enter(price, "12.50");
    // The currency is only typed here. It gets committed when the click on Cancel takes the focus
    // away, just before the press handler restores the data.
    await enter(currency, "EUR", "");
    // A finger leaves the field and presses the button within one task.
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    await click(cancel);
    vi.useRealTimers();
    // Committing EUR makes the waiting 12.50 valid, yet the restored 5 has to win, both in the
    // field and in the model.
    await expect.poll(() => price.getValue()).toBe("5.00");
    expect(model.getData()).toEqual({ price: 5, currency: "EUR" });
  });
});

// The first text is a number with too many decimals for yen, the second is no number at all.
// Restoring the data has to remove either, although the stored amount was 5 all along and only the
// currency changes.
it.each(["12.50", "12.50x"])("an amount of %s that yen do not take goes when the application cancels", async (text) => {
  const model = new JSONModel({ amount: 5, currency: "EUR" });
  const parts = [{ path: "/amount" }, { path: "/currency" }];
  const amount = new Input({ value: { parts, type: new Currency({ showMeasure: false }) } });
  const restore = () => model.setData({ amount: 5, currency: "EUR" });
  const cancel = new Button({ text: "Cancel", press: restore });
  const ask = new Button({ text: "Ask", press: () => MessageBox.confirm("Cancel?", { onClose: restore }) });
  render(new Panel({ content: [amount, cancel, ask] }).setModel(model));
  const answer = async () => {
    await click(ask);
    await click((InstanceManager.getOpenDialogs()[0] as Dialog).getBeginButton());
  };
  // Cancels once directly and once through a dialog that restores the data when it closes. Each
  // round has to set yen again, because the one before ended with euros.
  for (const act of [() => click(cancel), answer]) {
    model.setProperty("/currency", "JPY");
    await click(amount);
    await keys(`{Control>}a{/Control}${text}{Tab}`);
    expect(amount.getValue()).toBe(text);
    await act();
    await expect.poll(() => amount.getValue()).toBe("5.00");
    expect(model.getProperty("/amount")).toBe(5);
  }
});

it.each([
  ["de", "1.234,50\u00a0€", "04.03.2015"],
  ["fr", "1\u00a0234,50\u00a0€", "4 mars 2015"],
  ["he", "1,234.50\u00a0€", "4 במרץ 2015"],
  ["pt", "€\u00a01.234,50", "4 de mar. de 2015"],
  ["zh-CN", "€1,234.50", "2015年3月4日"],
  ["zh-TW", "€1,234.50", "2015年3月4日"],
])("a list of amounts and dates follows a change of language to %s", (tag, amount, date) => {
  // The amount takes its currency from the second part. The due date is stored as a string, so the
  // type needs a source format to read it.
  const template = new StandardListItem({
    title: { parts: [{ path: "amount" }, { path: "currency" }], type: new Currency() },
    description: { path: "due", type: new DateType({ source: {} }) },
  });
  const model = new JSONModel([{ amount: 1234.5, currency: "EUR", due: "2015-03-04" }]);
  const list = render(new List({ items: { path: "/", template } }).setModel(model));
  // Title and description are joined without a space in the row's text, which is why the expected
  // strings are simply concatenated.
  expect(textsOf(list)).toEqual(["€1,234.50Mar 4, 2015"]);
  inLanguage(tag);
  expect(textsOf(list)).toEqual([amount + date]);
});

it("a text shows what an asynchronous, enhanced resource model holds", async () => {
  const model = owned(new ResourceModel({ bundleUrl: "/files/src/model/fixtures/texts.properties", async: true }));
  const enhanced = model.enhance({ bundleUrl: "/files/src/model/fixtures/better.properties" });
  const text = render(new Text({ text: "{i18n>TITLE}" }).setModel(model, "i18n"));
  await enhanced;
  // The enhancing bundle has loaded by now, but the text changes only after the refresh below.
  expect(text.getText()).toBe("Title");
  model.refresh();
  flush();
  expect(text.$().text()).toBe("Better title");
});

it("a list sorts by the edits that follow a reload of equal data", () => {
  const model = new JSONModel(todos("Jam", "Tea"));
  const list = render(boundList("/todos", "{title}").setModel(model));
  model.setData(todos("Jam", "Tea"));
  // The last argument defers the update of the bindings, so the sort below comes first. It has to
  // read the reloaded objects: with the former ones it would still find "Jam" and put it before
  // "Tea".
  model.setProperty("/todos/0/title", "Yam", null, true);
  list.getBinding<ListBinding>("items")!.sort(new Sorter("title"));
  expect(textsOf(list)).toEqual(["Tea", "Yam"]);
});

// Pressing the mouse takes the focus from the input and commits its text, which updates the list
// before the button is released. If the row were replaced in between, the release would hit
// another button and no press would follow.
it("a button in a growing list's row takes the tap that commits an edit beside it", async () => {
  const [press, updateFinished] = [vi.fn(), vi.fn()];
  const content = [new Input({ value: { path: "" }, width: "5rem" }), new Button({ text: "Save", press })];
  // The empty path binds the input to the entry itself, a plain string, so an edit replaces the
  // whole entry.
  const items = { path: "/names", template: new CustomListItem({ content }) };
  const list = render(new List({ growing: true, items }).setModel(new JSONModel({ names: ["Jam"] })));
  const [input, button] = (list.getItems()[0] as CustomListItem).getContent();
  await click(input);
  await keys("s");
  // Attached only after typing, so that the updates from filling the list do not count.
  list.attachUpdateFinished(updateFinished);
  await mouse.down(button);
  await expect.poll(() => updateFinished).toHaveBeenCalled();
  await mouse.up();
  expect(press).toHaveBeenCalledOnce();
});

// Without a context the relative path leads nowhere, so the single read must not be used up before
// the element is bound. Once "Tea" has been read, later changes are ignored.
it("a one-time binding waits for its context", () => {
  const model = new JSONModel(todos("Tea"));
  const text = owned(new Text({ text: { path: "title", mode: "OneTime" } }).setModel(model)).bindElement("/todos/0");
  model.setProperty("/todos/0/title", "Jam");
  expect(text.getText()).toBe("Tea");
});

/**
 * Leaves the text uncommitted in a focused field. Both records start out empty, so a write to the
 * wrong one shows, and the text can be read as a date as well.
 */
async function halfTypedForm(input: Input | DatePicker = new Input({ value: "{title}" })) {
  const model = new JSONModel(todos("", ""));
  const panel = render(new Panel({ content: [input], busyIndicatorDelay: 0 }).setModel(model).bindElement("/todos/0"));
  await click(input);
  await keys("1/2/15");
  return { model, input, panel };
}

it("a field that is left while its form is busy commits its text, and no longer looks focused", async () => {
  const { model, input, panel } = await halfTypedForm();
  panel.setBusy(true);
  input.getFocusDomRef()!.blur();
  await expect.poll(() => model.getData()).toEqual(todos("1/2/15", ""));
  expect(input.getDomRef()!.className).not.toContain("Focus");
});

it.each([
  ["an input", () => new Input({ value: "{title}" })],
  ["a date picker", () => new DatePicker({ value: "{title}" })],
  ["a picker of a date object", () => new DatePicker({ dateValue: "{due}" })],
])("the half-typed text of %s is not written to the next record", async (_, create) => {
  const { model, panel } = await halfTypedForm(create());
  panel.bindElement("/todos/1");
  // Enter would commit whatever is left in the field, and by now that would go to the second
  // record.
  await keys("{Enter}");
  expect(model.getData()).toEqual(todos("", ""));
});

// The callback returns the value that it sets, so it can also supply the text for the formatter
// and the factory. Record b differs from a in "open" and is the only one with rows, so the move
// triggers each of the callbacks.
it.each<[string, (write: () => string) => Control]>([
  ["a control's listener", (write) => new Panel({ expandable: true, expanded: "{open}", expand: write })],
  ["a binding's listener", (write) => new Panel({ expanded: { path: "open", events: { change: write } } })],
  ["a formatter", (write) => new Text({ text: { path: "open", formatter: write } })],
  [
    "a factory in a row",
    (write) => {
      const content = { path: "parts", factory: () => new Text({ text: write() }) };
      return new List({ items: { path: "rows", template: new CustomListItem({ selected: "{chosen}", content }) } });
    },
  ],
])("writes what %s sets while bindings move to another record", (_, create) => {
  const model = new JSONModel({
    a: { open: false },
    b: { open: true, rows: [{ chosen: false, parts: [1] }] },
    note: "",
  });
  // The path is absolute, so the note stays the same while the control moves between records.
  const note = owned(new Input({ value: "{/note}" })).setModel(model);
  const control = render(
    create(() => note.setValue("set").getValue())
      .setModel(model)
      .bindElement("/a"),
  );
  // Creating the control may have called the callback already, as a formatter does for record a.
  // Clearing the note makes sure that the final value comes from the move to b.
  model.setProperty("/note", "");
  control.bindElement("/b");
  expect(model.getProperty("/note")).toBe("set");
});

// The call for "a" writes a second entry while the items are still being created. The check for
// "/1" stops later calls from writing it again, and each entry must end up with exactly one item.
it("a factory may add to the list that it is filling", () => {
  const model = new JSONModel(["a"]);
  const factory = (id: string) => {
    if (!model.getProperty("/1")) model.setProperty("/1", "b");
    return new Input(id, { value: "{}" });
  };
  const box = owned(new VBox({ items: { path: "/", factory } })).setModel(model);
  expect(box.getItems().map((item) => item.getProperty("value"))).toEqual(["a", "b"]);
});

// The listener removes the binding while the failed parse of "many" is still being handled, so
// neither an error state nor a message may be set afterwards.
it("a field that a parseError listener unbinds keeps no message", () => {
  const input = owned(new Input({ value: { path: "/count", type: new Float() } }));
  const manager = getCore().getMessageManager();
  input.setModel(new JSONModel({ count: 1 })).attachParseError(() => input.unbindProperty("value"));
  manager.registerObject(input, true);
  input.setValue("many");
  manager.unregisterObject(input);
  expect([input.getValueState(), manager.getMessageModel().getData()]).toEqual(["None", []]);
});
