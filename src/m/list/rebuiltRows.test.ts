/*
 * Lets a user type, tap or press in rows that a data change rebuilds or moves, and checks that the
 * input reaches the same entry or none at all. The data comes from a JSONModel or from the shop
 * fixture's service, whose answers the tests await by polling or with idle. Most cases leave text
 * in a field uncommitted, change the data, type on, and then compare the model. The first group
 * boots the library in a frame, once by default and once as a phone; the others render in the
 * test's own page.
 */
import { describe, expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, mouse, tap } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import { idle, openShop } from "../../model/odata/v2/fixtures/shop";
import JSONModel from "../../model/json/JSONModel";
import Sorter from "../../model/Sorter";
import type ListBinding from "../../model/ListBinding";
import Input from "../input/Input";
import Column from "../table/Column";
import ColumnListItem from "../table/ColumnListItem";
import Table from "../table/Table";
import CustomListItem from "./items/CustomListItem";
import StandardListItem from "./items/StandardListItem";
import List from "./List";

type Line = { name: string; note?: string; done?: boolean };

describe.each([undefined, "phone"] as const)("a plain list whose rows a field's change rebuilds (%s)", (device) => {
  const press = device ? tap : click;

  /** Shows two lines and types into the first. */
  async function edit(change: (lines: Line[]) => Line[]) {
    // The classes come from the frame's own loader instead of the imports above, so that the
    // controls belong to the frame's core and document.
    const { load, core, document } = await bootFrame({ device, config: { libs: "qel.m" } });
    const model = new (load("qel/ui/model/json/JSONModel"))([{ name: "a" }, { name: "b" }]);
    const lines = () => model.getProperty("/") as Line[];
    const Field = load("qel/m/Input");
    const pressed: unknown[] = [];
    // The order gives the index used with cell: 0 is the name, 1 the note, 2 the button and 3 the
    // check box. Only the name field changes the data.
    const content = [
      new Field({ value: "{name}", change: () => model.setData(change(lines())) }),
      new Field({ value: "{note}" }),
      new (load("qel/m/Button"))({ text: "Go", press: (event) => pressed.push(nameOf(event.getSource())) }),
      new (load("qel/m/CheckBox"))({ selected: "{done}" }),
    ];
    const template = new (load("qel/m/CustomListItem"))({ type: "Active", content });
    // Notes the row as well, so that a tap on a button that also counted as a press of its row
    // would show up in the result.
    template.attachPress(() => pressed.push("row"));
    const list = new (load("qel/m/List"))({ items: { path: "/", template } });
    list.setModel(model).placeAt("content");
    core.applyChanges();

    // Looks the control up at each call, so after a rebuild it gives the one now in that place.
    const cell = (row: number, index: number) => (list.getItems()[row] as typeof template).getContent()[index];
    await press(cell(0, 0));
    // Leaves "ax" in the field without committing it. The press or Tab that follows fires the
    // change, so the rows are rebuilt in the middle of that very gesture.
    await keys("{End}x");
    return { cell, lines, pressed, document };
  }

  const nameOf = (control: Control) => control.getBindingContext()?.getProperty("name");
  // Copies all lines, so that no row can be matched by the identity of its entry.
  const append = (lines: Line[]) => [...lines.map((line) => ({ ...line })), { name: "new" }];

  // The first case expects "ax" and not "a": the typed text must be in the model by the time the
  // button is heard.
  it.each([
    [0, "ax"],
    [1, "b"],
  ])("still presses the button tapped in row %i", async (row, name) => {
    const { cell, lines, pressed } = await edit(append);
    await press(cell(row, 2));
    await expect.poll(() => pressed).toEqual([name]);
    expect(lines()).toHaveLength(3);
  });

  it.each(["tap", "Tab"])("lets a %s reach the next field", async (way) => {
    const { cell, lines } = await edit(append);
    await (way === "tap" ? press(cell(0, 1)) : keys("{Tab}"));
    await keys("n{Enter}");
    expect(lines()[0]).toMatchObject({ name: "ax", note: "n" });
  });

  // The number is the entry's position after the change: reversing puts "ax" at 1, while the
  // copies leave it at 0. The copies differ in identity and in done, so neither is enough to find
  // the entry again.
  it.each([
    ["moves the entry", (before: Line[]) => before.toReversed(), 1],
    ["replaces all entries by changed copies", (before: Line[]) => before.map((line) => ({ ...line, done: true })), 0],
  ])("lets a Tab reach the entry's next field when the change %s", async (_, change, position) => {
    const { cell, lines, document } = await edit(change);
    await keys("{Tab}");
    // Waits for the focus to arrive before typing, since the "n" would otherwise go to whatever
    // has the focus at that moment.
    await expect.poll(() => document.activeElement?.id).toBe(`${cell(position, 1).getId()}-inner`);
    await keys("n{Enter}");
    expect(lines()[position]).toMatchObject({ name: "ax", note: "n" });
  });

  // After the change "b" stands where the tap began, yet the tap must count for "ax". The button
  // notes one press, while the check box sets done and notes none.
  it.each([
    [2, {}, ["ax"]],
    [3, { done: true }, []],
  ])("lets a tap (on cell %i) reach the entry that has moved away under it", async (index, change, presses) => {
    const { cell, lines, pressed } = await edit((before) => before.toReversed());
    await press(cell(0, index));
    await expect.poll(() => [lines(), pressed]).toEqual([[{ name: "b" }, { name: "ax", ...change }], presses]);
  });
});

it("a plain list keeps the rows in use through an edit and a reload of a service's entities", async () => {
  const { model, service } = await openShop({ defaultBindingMode: "TwoWay" });
  const template = owned(new CustomListItem({ content: [new Input({ value: "{Name}" })] }));
  const list = render(new List({ items: { path: "/Products", template } }).setModel(model));
  const fields = () => list.$().find("input").toArray();
  await expect.poll(fields).toHaveLength(5);
  await click(fields()[0]);
  await keys("{End}a");
  await click(fields()[1]);
  await keys("{End}half");

  // This edit from elsewhere reaches the page while "half" is typed but not committed in the
  // second row.
  service.change("Products(3)", { Name: "Theirs" });
  model.submitChanges();
  await idle(model);
  flush();
  // Gives "halfway" only if the second field still has its text, its focus and its caret.
  await keys("way{Enter}");
  const names = [1, 2, 3].map((id) => model.getProperty(`/Products(${id})/Name`));
  expect(names).toEqual(["Product 1a", "Product 2halfway", "Theirs"]);
  expect(fields()[2]).toHaveValue("Theirs");
});

it("a list that knows the key of its entries gives no text to another one with the same values", async () => {
  const model = new JSONModel([{ id: 1, name: "Tea", place: "Shop" }]);
  const template = owned(new CustomListItem({ content: [new Input({ value: "{name}" })] }));
  const list = render(new List({ items: { path: "/", template, parameters: { key: "id" } } }).setModel(model));
  await click(list.$().find("input")[0]);
  await keys("{End}s");
  const others = [2, 3].map((id) => ({ id, name: "Tea", place: "Shop" }));
  // The model gets its own copy. With the same objects on both sides, text written into them by
  // mistake would change the expected value too and go unnoticed.
  model.setData(structuredClone(others));
  flush();
  // Entry 1 has gone. Entries 2 and 3 equal it in all but the id, so only the key shows that
  // neither may take the "s" or the "!".
  await keys("!{Enter}");
  expect(model.getProperty("/")).toEqual(others);
});

it("a reload rebuilds a row that merely has the focus, but not one that is being pressed", async () => {
  const { model, service } = await openShop();
  const pressed: string[] = [];
  // A OneTime binding does not follow later changes of the model, so a new name can appear only in
  // a row that was built anew.
  const template = owned(new StandardListItem({ type: "Active", title: { path: "Name", mode: "OneTime" } }));
  template.attachPress((event) => pressed.push(event.getSource().getBindingContext()!.getPath()));
  const list = render(new List({ items: { path: "/Products", template } }).setModel(model));
  await expect.poll(() => list.$().find("li").length).toBe(5);
  async function reloadWith(name: string) {
    service.change("Products(1)", { Name: name });
    model.refresh();
    await idle(model);
    flush();
  }

  // Merely focused, the row is rebuilt and shows the new name, and the focus has to pass to the
  // new row.
  list.getItems()[0].focus();
  await reloadWith("Green tea");
  expect(document.activeElement).toHaveTextContent("Green tea");

  // The reload falls between mouse down and mouse up. The press counts only if the row that took
  // the mouse down is still there for the mouse up.
  await mouse.down(list.getItems()[0]);
  await reloadWith("Black tea");
  await mouse.up();
  await expect.poll(() => pressed).toEqual(["/Products(1)"]);
});

it("a plain list keeps the user's text with its entity when the service has removed an earlier one", async () => {
  const { model } = await openShop({ defaultBindingMode: "TwoWay" });
  const template = owned(new CustomListItem({ content: [new Input({ value: "{Name}" })] }));
  const list = render(new List({ items: { path: "/Products", template } }).setModel(model));
  const fields = () => list.$().find("input").toArray();
  await expect.poll(fields).toHaveLength(5);
  await click(fields()[1]);
  await keys("{End}half");

  let wasCovered = false;
  // Checked after each rendering and kept once true, since a busy state that came and went would
  // be missed by a single look at the end.
  list.addEventDelegate({ onAfterRendering: () => (wasCovered ||= list.getBusy()) });
  model.remove("/Products(1)");
  await expect.poll(fields).toHaveLength(4);
  await keys("way{Enter}");
  expect([2, 3].map((id) => model.getProperty(`/Products(${id})/Name`))).toEqual(["Product 2halfway", "Product 3"]);
  expect(wasCovered).toBe(false);
});

describe("typing in a plain table whose rows are rebuilt", () => {
  async function typeInSecondRow(model: Parameters<Table["setModel"]>[0], path: string) {
    const template = owned(new ColumnListItem({ cells: [new Input({ value: "{Name}" })] }));
    const table = new Table({ mode: "Delete", columns: [new Column()], items: { path, template } });
    render(table.setModel(model));
    // A relative path such as "rows" gives entries only once the table has a context to resolve it
    // against.
    if (!path.startsWith("/")) table.bindElement("/own");
    const fields = () => table.$().find("input").toArray() as HTMLInputElement[];
    await expect.poll(() => fields().length).toBeGreaterThan(1);
    await click(fields()[1]);
    // Leaves the caret between "1" and "3", so "b" becomes "b13" and a later "2" makes "b123".
    // With the caret lost to the end it would be "b132", so the result proves both text and caret.
    await keys("{End}13{ArrowLeft}");
    return { table, texts: () => fields().map((field) => field.value) };
  }

  const named = (...names: string[]) => names.map((Name) => ({ Name }));
  type Rows = ReturnType<typeof named>;

  // The last column holds the names after the "2" and Enter. Where "b" is still among the entries,
  // it becomes "b123" wherever it stands; where it has gone, no other name may change.
  it.each<[string, (rows: Rows) => Rows, string[]]>([
    ["an entry is added above", (rows) => [...named("n"), ...rows], ["n", "a", "b123", "c"]],
    ["copies come in another order", () => named("b", "c", "a"), ["b123", "c", "a"]],
    ["the entry is removed", (rows) => rows.toSpliced(1, 1), ["a", "c"]],
    ["the entry is replaced", () => named("a", "n", "c"), ["a", "n", "c"]],
  ])("reaches no other entry when %s", async (_, change, expected) => {
    const rows = named("a", "b", "c");
    const model = new JSONModel({ rows });
    await typeInSecondRow(model, "/rows");
    model.setProperty("/rows", change(rows));
    flush();
    await keys("2{Enter}");
    expect(model.getProperty("/rows")).toEqual(named(...expected));
  });

  // Both contexts hold the same names, so equal values alone must not carry the text over. The
  // table itself then has the focus, and the "2" lands in no field.
  it("reaches no equal entry of another context", async () => {
    const model = new JSONModel({ own: { rows: named("a", "b") }, other: { rows: named("a", "b") } });
    const { table, texts } = await typeInSecondRow(model, "rows");
    table.bindElement("/other");
    flush();
    await keys("2{Enter}");
    expect(texts()).toEqual(["a", "b"]);
    expect(document.activeElement).toBe(table.getDomRef());
  });

  it("follows a service's entity to its new position", async () => {
    const { model } = await openShop({ defaultBindingMode: "TwoWay" });
    const { table, texts } = await typeInSecondRow(model, "/Products");
    table.getBinding<ListBinding>("items")!.sort(new Sorter("Name", true));
    await expect.poll(() => texts()[0]).toBe("Product 5");
    await keys("2{Enter}");
    // In descending order Product 2 moves from index 1 to 3, and Product 4 takes its old place.
    // Product 4 is checked because text that stuck to the position would end up there.
    expect([2, 4].map((id) => model.getProperty(`/Products(${id})/Name`))).toEqual(["Product 2123", "Product 4"]);
  });
});

it("A plain list has its rows back before a press that came during an update is heard", async () => {
  const model = new JSONModel([{ name: "a" }]);
  const template = new StandardListItem({ title: "{name}" });
  const list = render(new List({ items: { path: "/", template } }).setModel(model));
  model.setData([{ name: "b" }]);
  // Waits for microtasks only and calls no flush. The browser hands out the next input event after
  // those, so the new row has to be in the DOM by now.
  await Promise.resolve();
  expect(list.getItems()[0].getDomRef()?.textContent).toBe("b");
});
