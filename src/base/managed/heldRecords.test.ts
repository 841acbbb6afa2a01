/*
 * Puts a user to work in forms, dialogs and popups that show one record, changes the data or the
 * record underneath, and checks where keys, presses and chosen values end up. Work has to go along
 * with the record for which it was begun, and has to act on nothing once that record has gone or a
 * program has put another in its place. The usual order is a click, a key or a held mouse button,
 * then the change, then Tab, Enter or the release. That order matters, because records are held
 * just for objects in which somebody is at work. Expected values name the record, so a write to a
 * neighbour shows up at once.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { HeldService } from "../../../test/support/heldService";
import { next } from "../../../test/support/events";
import { click, keys, mouse } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import Item from "../../core/items/Item";
import Button from "../../m/button/Button";
import DatePicker from "../../m/datePicker/DatePicker";
import Dialog from "../../m/dialog/Dialog";
import VBox from "../../m/flexBox/VBox";
import Input from "../../m/input/Input";
import StandardListItem from "../../m/list/items/StandardListItem";
import List from "../../m/list/List";
import Select from "../../m/select/Select";
import JSONModel from "../../model/json/JSONModel";
import ODataModel from "../../model/odata/v2/ODataModel";

const NAMES = ["Ash", "Birch", "Cedar"];

/** A form that shows Birch, with what its button has deleted. */
function showForm(show: (form: VBox, path: string) => unknown) {
  // The nested leaf gives the second field something to bind to relative to the form's record. Ids
  // equal the first positions, so Birch has id 1 and starts at "/trees/1".
  const model = new JSONModel({ trees: NAMES.map((name, id) => ({ id, name, leaf: { colour: "green" } })) });
  const deleted = vi.fn();
  const button = new Button({
    // The name is read when the press fires, not when the mouse goes down, so the mock tells which
    // record the button stood for at that moment.
    press: (event) => deleted(event.getSource().getBindingContext()?.getProperty("name")),
  });
  // The colour field has an element binding of its own, but a relative one. It gets its place from
  // the form, "/trees/1/leaf" at first, and must move whenever the form does.
  const [name, colour] = [new Input({ value: "{name}" }), new Input({ value: "{colour}" }).bindElement("leaf")];
  const form = new VBox({ items: [name, colour, button] }).setModel(model);
  show(form, "/trees/1");
  render(form);
  // Without isCopy the entries in the new array are the very objects of the old one. With it they
  // are equal but new, so a record can be found again just by its content.
  const change = (edit: (trees: object[]) => object[], isCopy = false) =>
    model.setProperty("/trees", edit(isCopy ? structuredClone(model.getData().trees) : model.getData().trees));
  return { model, form, name, colour, button, deleted, change };
}

/**
 * The two ways take different branches when a record moves: for an object binding its path and
 * element context are rewritten, while a plain context is replaced by another. Tests that run over
 * both guard both branches.
 */
const WAYS: [string, (form: VBox, path: string) => unknown][] = [
  ["an object binding", (form, path) => form.bindElement(path)],
  ["a context", (form, path) => form.setBindingContext(form.getModel()!.getContext(path))],
];

it.each(WAYS)("a form with %s goes along with its record while someone is at work in it", async (_way, show) => {
  const { model, form, name, colour, button, deleted, change } = showForm(show);
  await click(name.getFocusDomRef());
  await keys("{Control>}a{/Control}Be");
  // Birch moves from 1 to 2 while the field holds "Be", which is not in the model yet. The rest of
  // the word has to join it there.
  change((trees) => [{ id: 9, name: "New" }, ...trees]);
  await keys("ech{Tab}");
  // Reversing [New, Ash, Beech, Cedar] brings the record back to 1, this time as a copy. Tab has
  // put the focus into the colour field, so the relative binding is the one in use now.
  change((trees) => trees.toReversed(), true);
  await keys("{Control>}a{/Control}red{Enter}");
  expect(model.getData().trees.map((tree) => tree.name)).toEqual(["Cedar", "Beech", "Ash", "New"]);
  expect([model.getProperty("/trees/1/leaf/colour"), colour.getValue()]).toEqual(["red", "red"]);

  await mouse.down(button);
  // Cedar goes from the top between press and release, so Beech is at 0 when the button fires.
  change((trees) => trees.slice(1));
  await mouse.up();
  expect([deleted.mock.calls, form.getBindingContext()?.getPath()]).toEqual([[["Beech"]], "/trees/0"]);
});

it.each(WAYS)("in a form with %s whose record has gone, keys and presses reach no other", async (_way, show) => {
  const { model, form, name, button, deleted, change } = showForm(show);
  await mouse.down(button);
  // Cedar slides into "/trees/1", the path of the form. The release, and the space after a new
  // rendering, would delete Cedar if the press were still alive.
  change((trees) => trees.toSpliced(1, 1));
  form.invalidate();
  flush();
  await mouse.up();
  await keys(" ");
  expect(deleted).not.toHaveBeenCalled();

  await click(name.getFocusDomRef());
  await keys("x");
  // The list keeps its length here, so the path stays valid and merely holds a record with another
  // id. Neither the "x" from before nor the "yz" from after may reach it.
  change((trees) => trees.toSpliced(1, 1, { id: 9, name: "New" }));
  await keys("yz{Tab}");
  flush();
  expect([model.getProperty("/trees/1/name"), name.getValue()]).toEqual(["New", "New"]);

  // The same with a press into the field instead of a key: no text has been begun, yet the "z"
  // typed after the release must not go to the record that came meanwhile.
  await mouse.down(name.getFocusDomRef());
  change((trees) => trees.toSpliced(1, 1, { id: 10, name: "Next" }));
  name.invalidate();
  flush();
  await mouse.up();
  await keys("z{Tab}");
  expect(model.getProperty("/trees/1/name")).toBe("Next");
});

it("a press in a form acts on nothing once the service has no more of its record", async () => {
  const service = new HeldService({});
  const model = new ODataModel(service.url, { useBatch: false });
  const press = vi.fn();
  const button = new Button({ text: "{Name}", press });
  const form = render(new VBox({ items: button }).setModel(model).bindElement("/Products(1)"));
  // Answers one waiting request per attempt until the form has the expected context. The number of
  // requests therefore need not be known, and undefined stands for a form without a record.
  const answerUntilItShows = (path?: string) =>
    vi.waitFor(() => {
      if (!service.isQuiet) service.answer();
      expect(form.getBindingContext()?.getPath()).toBe(path);
    });
  await answerUntilItShows("/Products(1)");
  await mouse.down(button);
  // The record goes at the service first, and the model learns of it through the refresh. The
  // mouse button is held down all that time, so the release comes after the context has been
  // emptied.
  service.remove(1);
  model.refresh();
  await answerUntilItShows(undefined);
  await mouse.up();
  expect(press).not.toHaveBeenCalled();
  vi.unstubAllGlobals();
});

it("the calendar of a form whose record has gone closes, so that no day goes to another", async () => {
  const model = new JSONModel([{ day: "2026-03-10" }, { day: "2026-03-11" }]);
  const field = new DatePicker({ value: "{day}", valueFormat: "yyyy-MM-dd" });
  render(field.setModel(model).bindElement("/1"));
  await click(field.getDomRef("icon"));
  expect(field._oPopup?.isOpen()).toBe(true);
  // The first change leaves nothing at "/1", and the second puts the 12th there before anything
  // else can run. A calendar that stayed open would then write the chosen day into that new
  // record.
  model.setData([{ day: "2026-03-10" }]);
  model.setData([{ day: "2026-03-10" }, { day: "2026-03-12" }]);
  expect(field._oPopup?.isOpen()).toBe(false);
});

it("a form for an entry of a record's own list goes along with both", async () => {
  // Lines have no id, just a text made from the order's number: order 1 has "a1" and "b1". Each
  // call makes new objects, so nothing can be recognised by identity.
  const orders = (...ids: number[]) => ids.map((id) => ({ id, lines: [{ text: `a${id}` }, { text: `b${id}` }] }));
  const model = new JSONModel(orders(1, 2));
  const field = render(new Input({ value: "{text}" }).setModel(model).bindElement("/0/lines/1"));
  await click(field.getFocusDomRef());
  await keys("{End}x");
  // Order 1 moves from 0 to 1 and its line stays second, so "/0/lines/1" becomes "/1/lines/1".
  // Staying at the old path would mean writing into "b3".
  model.setData(orders(3, 1, 2));
  await keys("y{Tab}");
  expect([field.getValue(), model.getProperty("/1/lines/1/text")]).toEqual(["b1xy", "b1xy"]);
});

it("fresh copies of a long list cost little while somebody types in the form of one entry", async () => {
  const model = new JSONModel(Array.from({ length: 20_000 }, (_, id) => ({ id, name: `Item ${id}`, kind: id % 9 })));
  const field = render(new Input({ value: "{name}" }).setModel(model).bindElement("/9000"));
  await click(field.getFocusDomRef());
  await keys("{End}x");
  const added = [{ id: -1, name: "New", kind: 0 }];
  // All three copies are made from the same data before the clock starts. The first keeps the
  // order, the second and third have one entry above, so entry 9000 ends at 9001 and not at 9002.
  const copies = [[], added, added].map((above) => structuredClone([...above, ...model.getData()]));
  const start = performance.now();
  for (const data of copies) model.setData(data);
  // Comparing all entries with each other would take many seconds, and this a few milliseconds.
  expect(performance.now() - start).toBeLessThan(10_000);
  await keys("y{Tab}");
  expect(model.getProperty("/9001/name")).toBe("Item 9000xy");
});

it("text for a record that has gone reaches no other, also when more changes follow at once", async () => {
  const model = new JSONModel([{ id: 1 }, { id: 2 }, { id: 3 }]);
  const field = render(new Input({ value: "{note}" }).setModel(model).bindElement("/1"));
  await click(field.getFocusDomRef());
  await keys("x");
  // The record with id 2 goes, and 3 takes its place. The next change puts 1 there instead, so a
  // loss that was noticed once has to hold through later changes too. A stray "x" would show as an
  // added note.
  model.setData([{ id: 1 }, { id: 3 }]);
  model.setData([{ id: 4 }, { id: 1 }, { id: 3 }]);
  await keys("{Tab}");
  expect(model.getData()).toEqual([{ id: 4 }, { id: 1 }, { id: 3 }]);
});

/**
 * A function, since each case needs a control of its own, once as a form and once as the template
 * of rows.
 */
const createHelped = () => new Input({ value: "{name}", showValueHelp: true });

it.each<[string, (box: VBox) => unknown]>([
  ["a form", (box) => box.addItem(createHelped().bindElement("/1"))],
  ["a row", (box) => box.bindAggregation("items", { path: "/", template: createHelped() })],
])("what is chosen in a dialog goes to the record of %s from which it was opened", async (_holder, show) => {
  const model = new JSONModel(NAMES.map((name) => ({ id: name, name })));
  const box = new VBox().setModel(model);
  show(box);
  render(box);
  const field = box.getItems().at(-1) as Input;
  // The value is set when the dialog has closed, which is later than the user's click. The field
  // has to stand for its record until then.
  const dialog = owned(new Dialog({ content: new Button(), afterClose: () => field.setValue("Beech") }));
  field.attachValueHelpRequest(() => dialog.open());

  await click(field._getValueHelpIcon());
  // Read before any change: Birch for the form at "/1", Cedar for the last row. Ids equal names at
  // the start, so afterwards the one record whose name differs from its id is the one that was
  // written to.
  const { id } = field.getBindingContext()!.getObject() as { id: string };
  const add = (name: string) => model.setData([{ id: name, name }, ...structuredClone(model.getData())]);
  // One entry arrives while the dialog is open and another while it is closing. Birch goes from 1
  // to 2 and then to 3. A field left at "/1" would rename Yew at the end.
  add("Yew");
  dialog.close();
  add("Oak");
  await expect.poll(() => dialog.isOpen()).toBe(false);
  expect(model.getData().filter((tree) => tree.name !== tree.id)).toEqual([{ id, name: "Beech" }]);
});

it.each(["before", "after"])("what a dialog shows from %s its opening stays with its record", async (moment) => {
  const model = new JSONModel({ trees: NAMES.map((name) => ({ name })) });
  const field = new Input({ value: "{name}" });
  const dialog = owned(new Dialog({ title: "{name}", content: field })).setModel(model);
  // Title and field have separate records, Birch and Cedar, so the dialog and its content must
  // each be held by themselves.
  const show = () => {
    dialog.bindElement("/trees/1");
    field.bindElement("/trees/2");
  };
  const press = () => {
    if (moment === "before") show();
    dialog.open();
    if (moment === "after") show();
  };
  const button = render(new Button({ press }));
  // On a busy page, data may come before any timer.
  const { setTimeout } = window;
  // The real function was taken from the window beforehand, because the mock calls it and would
  // otherwise call itself.
  const timers = vi.spyOn(window, "setTimeout");
  timers.mockImplementation(((run: () => void, delay = 0) => setTimeout(run, delay + 100)) as typeof setTimeout);
  onTestFinished(() => timers.mockRestore());
  await click(button);
  // Both records move down by one. If the paths were kept, the title would be "Ash" and the field
  // would show "Birch". No key has been typed: that the dialog was opened is enough.
  model.setProperty("/trees", [{ name: "New" }, ...model.getData().trees]);
  expect([dialog.getTitle(), field.getValue()]).toEqual(["Birch", "Cedar"]);
});

it.each(["at the press", "when the dialog has closed"])(
  "what is chosen in a dialog, and set %s, reaches no other record that a timer shows",
  async (moment) => {
    const { model, form, name, colour } = showForm((shown, path) => shown.bindElement(path));
    const choose = () => name.setValue("Beech");
    // In the second case choose is registered on the promise during the click, ahead of the test's
    // own wait for it. It has therefore run before the expectations are checked.
    const press = () => {
      if (moment === "at the press") choose();
      else void closed.then(choose);
      dialog.close();
    };
    const choice = new StandardListItem({ title: "Beech", type: "Active", press });
    const dialog = owned(new Dialog({ content: new List({ items: choice }) }));
    const closed = new Promise<void>((resolve) => dialog.attachAfterClose(() => resolve()));
    name.setShowValueHelp(true).attachValueHelpRequest(() => dialog.open());
    flush();
    await click(name._getValueHelpIcon());
    // The form is moved by the program while the dialog is open, so what is chosen there was meant
    // for Birch and may not rename Cedar.
    form.bindElement("/trees/2");
    // A value set by code into a field that nobody uses is not held back. It goes to the record
    // that the form shows now, which is why Cedar turns red.
    colour.setValue("red");
    await click(choice);
    await closed;
    expect(name.getValue()).toBe("Cedar");
    expect(model.getData().trees.map((tree) => [tree.name, tree.leaf.colour])).toEqual([
      ["Ash", "green"],
      ["Birch", "green"],
      ["Cedar", "red"],
    ]);
  },
);

it.each(WAYS)("a dialog of a form with %s stays with its record until it closes", async (_way, show) => {
  const { model, form } = showForm(show);
  const field = new Input({ value: "{name}" });
  const dialog = new Dialog({ content: field });
  form.addDependent(dialog);
  dialog.open();
  await click(field.getFocusDomRef());
  // The form goes on to Cedar, while the open dialog, which has its record from the form, keeps
  // Birch.
  show(form, "/trees/2");
  model.setProperty("/trees", [{ id: 9, name: "New" }, ...model.getData().trees]);
  await keys("{End}es{Tab}");
  // Starts to listen before the call that closes the dialog, so the event cannot be missed.
  const closed = next(dialog, "afterClose");
  dialog.close();
  await closed;
  expect(model.getData().trees.map((tree) => tree.name)).toEqual(["New", "Ash", "Birches", "Cedar"]);
  // Once closed, the dialog takes the form's record again. Cedar is at 3 by then, not at 2 where
  // the form was put, so the form has followed its own record as well.
  await expect.poll(() => field.getValue()).toBe("Cedar");
});

it("what is typed into an unbound field of a form reaches no other record that a timer shows", async () => {
  const { model, form } = showForm((shown, path) => shown.bindElement(path));
  const change = vi.fn();
  const field = new Input({ change });
  form.addItem(field);
  flush();
  await click(field.getFocusDomRef());
  // The first move shows another record, the second leaves two entries and so nothing at
  // "/trees/2". As the field has no binding, neither move changes its value, and the begun text
  // has to be dropped because of the form around it.
  for (const move of [() => form.bindElement("/trees/2"), () => model.setProperty("/trees", [{ id: 9 }, { id: 8 }])]) {
    await keys("x");
    move();
    await keys("y{Enter}");
    await click(field.getFocusDomRef());
  }
  expect([change.mock.calls, field.$("inner").val()]).toEqual([[], ""]);
});

it("what is typed while a form still shows the former record of a service is for that one", async () => {
  const service = new HeldService({});
  const model = new ODataModel(service.url, { useBatch: false, defaultBindingMode: "TwoWay" });
  const field = new Input({ value: "{Name}" });
  const form = render(new VBox({ items: field }).setModel(model));
  const show = async (id: number) => {
    // Binding again is skipped when the form already has this path, so the second call for product
    // 2 just lets the waiting answer in.
    if (form.getElementBinding()?.getPath() !== `/Products(${id})`) form.bindElement(`/Products(${id})`);
    await vi.waitFor(() => {
      if (!service.isQuiet) service.answer();
      expect(form.getBindingContext()?.getPath()).toBe(`/Products(${id})`);
    });
  };
  await show(1);
  form.bindElement("/Products(2)");
  await click(field.getFocusDomRef());
  // The answer for product 2 is still held back, so the form shows product 1. "a" is stored there
  // by Enter, while "b" is merely begun and must not survive the change of record.
  await keys("{End}a{Enter}b");
  await show(2);
  await keys("c{Enter}");
  expect([1, 2].map((id) => model.getProperty(`/Products(${id})/Name`))).toEqual(["Product 1a", "Product 2"]);
  expect(field.getValue()).toBe("Product 2");
  vi.unstubAllGlobals();
});

it("keys that are meant for an open list reach no other record that a timer shows", async () => {
  // Both records have the same key, so the move changes no value that the control could notice.
  // Arrow and Enter would choose "b" for the second record if the list still took them.
  const model = new JSONModel([{ key: "a" }, { key: "a" }]);
  const items = ["a", "b", "c"].map((key) => new Item({ key, text: key }));
  const select = render(new Select({ selectedKey: "{key}", items }).setModel(model).bindElement("/0"));
  await click(select);
  select.bindElement("/1");
  await keys("{ArrowDown}{Enter}");
  expect(model.getData()).toEqual([{ key: "a" }, { key: "a" }]);
});

it("a press reaches no other record that a timer shows, and the focus may rest there", async () => {
  const { form, button, deleted } = showForm((shown, path) => shown.bindElement(path));
  await mouse.down(button);
  form.bindElement("/trees/2");
  await mouse.up();
  expect(deleted).not.toHaveBeenCalled();
  // The release was for Birch and does nothing, but Enter is a new act on what the user sees by
  // now, so it does count for Cedar.
  await keys("{Enter}");
  expect(deleted.mock.calls).toEqual([["Cedar"]]);
});

it("a form in which nobody is at work shows whatever is at its path", () => {
  const { name, change } = showForm((form, path) => form.bindElement(path));
  // Nothing has the focus and nothing is pressed, so no record is held and the path decides: Ash
  // has moved to "/trees/1".
  change((trees) => [{ id: 9, name: "New" }, ...trees]);
  expect(name.getValue()).toBe("Ash");
});

it.each(WAYS)("a form with %s goes along with its record to another model, also once more", async (_way, show) => {
  const { model, form, name, change } = showForm(show);
  await click(name.getFocusDomRef());
  await keys("{Control>}a{/Control}Be");
  change((trees) => [{ id: 9, name: "New" }, ...trees]);
  // Birch is at 2 in the old model and, after reversing the four entries, at 1 in the new one. The
  // later slice brings it to 0.
  const second = new JSONModel({ trees: structuredClone(model.getData().trees).toReversed() });
  form.setModel(second);
  await keys("ech");
  second.setData({ trees: structuredClone(second.getData().trees).slice(1) });
  await keys("{Tab}");
  expect(second.getData().trees.map((tree) => tree.name)).toEqual(["Beech", "Ash", "New"]);

  // Dispatching the event ends the work for the controls without moving the browser's focus. The
  // form must keep the place it has reached, "/trees/0", since "/trees/1", where it began, holds
  // Ash.
  document.activeElement?.dispatchEvent(new FocusEvent("blur"));
  form.setModel(new JSONModel(structuredClone(second.getData())));
  expect(name.getValue()).toBe("Beech");
});

it.each(WAYS)("a list with %s has its rows go along with their entries, also in a new model", async (_way, show) => {
  const createModel = () => new JSONModel({ orders: [{ lines: NAMES.map((name, id) => ({ id, name })) }] });
  const template = owned(new Input({ value: "{name}" }));
  const list = new VBox({ items: { path: "lines", template } });
  const root = render(new VBox({ items: list })).setModel(createModel());
  // Done after the list has its parent and the model, because a context is made from the model
  // that the list gets from there.
  show(list, "/orders/0");
  flush();
  await click(list.getItems()[1].getFocusDomRef());
  const model = createModel();
  root.setModel(model);
  await keys("{End}e");
  // Birch goes from the second row to the first within the new model, so the row has to be found
  // again there and not just in the model where the typing began.
  model.setProperty("/orders/0/lines", model.getData().orders[0].lines.slice(1));
  await keys("s{Tab}");
  expect(model.getData().orders[0].lines.map((line) => line.name)).toEqual(["Birches", "Cedar"]);
});

it("a field with a context of its own goes along with its record into a new model", async () => {
  const field = render(new Input({ value: "{name}" }).setModel(new JSONModel(NAMES.map((name) => ({ name })))));
  await click(field.bindElement("/1").getFocusDomRef());
  await keys("{Home}x");
  // The new data is [Birch, Ash], so the record goes from 1 to 0. The "y" lands right behind the
  // "x", which shows that the caret has stayed in place too.
  field.setModel(
    new JSONModel(
      NAMES.toReversed()
        .map((name) => ({ name }))
        .slice(1),
    ),
  );
  await keys("y{Tab}");
  expect(field.getModel()!.getProperty("/0/name")).toBe("xyBirch");
});

it("a form that has kept the context of a former model goes along with its record in the present one", async () => {
  const { form, name } = showForm((shown, path) => shown.setBindingContext(shown.getModel()!.getContext(path)));
  const model = new JSONModel({ trees: NAMES.map((tree) => ({ name: tree })) });
  // Nobody is at work yet, so the form keeps the context it was given by the first model. The
  // typing below must still be followed in the present one, where Birch goes from 1 to 2.
  form.setModel(model);
  await click(name.getFocusDomRef());
  await keys("{End}x");
  model.setProperty("/trees", [{ name: "New" }, ...model.getData().trees]);
  await keys("y{Tab}");
  expect(model.getData().trees.map((tree) => tree.name)).toEqual(["New", "Ash", "Birchxy", "Cedar"]);
});
