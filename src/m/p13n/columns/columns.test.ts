/*
 * Drives the columns panel with clicks, keys and model changes, and checks the order of the rows,
 * the events and the OK payload. Many cases start with `shown`, which plays the application: it
 * keeps the settings in a model, adds a record for each reported new columns item and refreshes
 * the model at `setData`. A click thus travels from the panel into the settings and back to the
 * rows. After direct model changes the cases call `flush` before they read the rows.
 */
import { expect, it } from "vitest";
import { next } from "../../../../test/support/events";
import { bootFrame } from "../../../../test/support/frame";
import { boxOf, click, keys } from "../../../../test/support/input";
import { flush, owned, render } from "../../../../test/support/stage";
import JSONModel from "../../../model/json/JSONModel";
import { productColumns } from "../fixtures/products";
import P13nColumnsItem from "../items/P13nColumnsItem";
import P13nItem from "../items/P13nItem";
import P13nColumnsPanel from "./P13nColumnsPanel";
import type { ColumnRecord } from "./records";
import { type ColumnRow, keyOfRow, textOfRow } from "./rows";

/** Columns in upper case are visible. The application keeps the settings in a model. */
function shown(names: string[], settings: ColumnRecord[] = []) {
  const model = new JSONModel(settings);
  // Key and text go through setters, because a name such as {a} would be taken for a binding in
  // the constructor.
  const items = names.map((name) => new P13nItem({ visible: /[A-Z]/.test(name) }).setColumnKey(name).setText(name));
  const template = new P13nColumnsItem({ columnKey: "{columnKey}", index: "{index}", visible: "{visible}" });
  const panel = new P13nColumnsPanel({ models: model, items, columnsItems: { path: "/", template } });
  const events: string[] = [];
  for (const name of ["addColumnsItem", "changeColumnsItems", "setData"])
    panel.attachEvent(name, () => events.push(name));
  panel.attachAddColumnsItem((event) => {
    const item = event.getParameter("newItem");
    settings.push({ columnKey: item.getColumnKey(), index: item.getIndex(), visible: item.getVisible() });
    // The binding makes its own columns item from the new record, so the reported one is not kept.
    item.destroy();
  });
  // The records are changed in place, so the model has to be told to look again.
  render(panel.attachSetData(() => model.refresh(true)));
  flush();

  const rows = () => panel._oTable.getItems() as ColumnRow[];
  const row = (key: string) => rows().find((each) => keyOfRow(each) === key)!;
  const displayed = () => rows().flatMap((each) => (each.getVisible() ? [keyOfRow(each)] : []));
  return { panel, events, settings, row, displayed };
}

it("sorts the unticked rows once, and applies only what a columns item sets", async () => {
  // Z and B are ticked and keep their order. The others are sorted with numbers by value, c2
  // before c10. The columns item for B has only a key and so leaves the tick alone.
  const { panel, row, displayed } = shown(["c10", "Z", "c2", "{a}", "B"], [{ columnKey: "B" }]);
  expect(displayed()).toEqual(["Z", "B", "{a}", "c2", "c10"]);
  expect(panel.getOkPayload()?.tableItemsChanged).toBe(false);

  await click(row("c10").getMultiSelectControl());
  flush();
  // The new tick alone does not move the row.
  expect(displayed().at(-1)).toBe("c10");
  expect(panel.$().text()).toContain("Select all (3/5)");
  expect(panel.getOkPayload()).toMatchObject({ tableItemsChanged: true, selectedItems: { length: 3 } });
  // Three rows are ticked, so a limit of 2 holds the user back and a limit of 3 does not.
  expect([2, 3].map((limit) => panel.setVisibleItemsThreshold(limit).onBeforeNavigationFrom())).toEqual([false, true]);

  // Asks for a new sort, which takes the ticked c10 up behind Z and B.
  panel.reInitialize();
  panel.rerender();
  expect(displayed()).toEqual(["Z", "B", "c10", "{a}", "c2"]);
});

it("reports one action with one setData, and clears the index of a hidden column", async () => {
  const { panel, events, settings, row } = shown(["A", "b", "c"], [{ columnKey: "A", index: 0 }]);
  // A has a columns item, while b and c have none. That makes two add events, but one change event
  // and one `setData` for the whole action.
  await click(panel._oTable.getDomRef("sa"));
  expect(events).toEqual(["addColumnsItem", "addColumnsItem", "changeColumnsItems", "setData"]);
  expect(panel._oSelectedItem).toBeNull();
  await click(row("A").getMultiSelectControl());
  // The comparison ignores undefined properties, so it passes only if the index 0 is really gone.
  expect(settings[0]).toEqual({ columnKey: "A", visible: false });
});

it("moves the highlighted row, over hidden rows too, and shifts the indexes that it passes", async () => {
  const indexed = ["A", "B", "C"].map((columnKey, index) => ({ columnKey, index }));
  const { panel, settings, row, displayed } = shown(["A", "B", "C"], indexed);
  // Unticking B clears its index. C is then highlighted at the end, where it can only go up.
  await click(row("B").getMultiSelectControl());
  await click(row("C"));
  expect([panel._oMoveUpButton.getEnabled(), panel._oMoveDownButton.getEnabled()]).toEqual([true, false]);

  await click(panel._oShowSelectedButton);
  // B is hidden between A and C, so one press takes C from 2 to 0. A shifts from 0 to 1, and B
  // stays without an index.
  await click(panel._oMoveUpButton);
  expect(displayed()).toEqual(["C", "A"]);
  expect(settings.map(({ index }) => index)).toEqual([1, undefined, 0]);

  // C goes from 0 to 2 and passes the hidden B as well, which shows once all rows are displayed
  // again.
  await click(panel._oMoveToBottomButton);
  await click(panel._oShowSelectedButton);
  expect(displayed()).toEqual(["A", "B", "C"]);
});

it("searches texts and tooltips, takes a faulty pattern literally, and drops a hidden highlight", async () => {
  const { panel, row, displayed } = shown(["Net (EUR)", "Gross", "Tax"]);
  row("Tax").setTooltip("in (euro)");
  await click(row("Gross"));
  await click(panel._oSearchField);
  // As a regular expression this has an unclosed group. Taken literally, it is found in the text
  // of one column and in the tooltip of another, regardless of case.
  await keys("(e");
  // Polls because typing starts the search only after the delay.
  await expect.poll(displayed).toEqual(["Net (EUR)", "Tax"]);
  expect([panel._oSelectedItem, panel._oTable._selectAllCheckBox?.getEnabled()]).toEqual([null, false]);

  // Emptying the field filters at once, so no polling is needed here.
  await keys("{Backspace}{Backspace}");
  expect(displayed()).toHaveLength(3);
  // This pattern is valid and works as a regular expression. Enter does not wait for the delay.
  await keys("^g.o{Enter}");
  expect(displayed()).toEqual(["Gross"]);
});

it("has changed nothing that nobody has seen, unless it is restored", async () => {
  const items = ["A", "B"].map((columnKey) => new P13nItem({ columnKey, text: columnKey, visible: true }));
  // The index puts B before A even without a rendering, and still nothing counts as changed.
  const panel = owned(new P13nColumnsPanel({ items, columnsItems: new P13nColumnsItem({ columnKey: "B", index: 0 }) }));
  const isChanged = () => panel.getOkPayload()?.tableItemsChanged;
  expect(isChanged()).toBe(false);
  panel.getResetPayload();
  expect(isChanged()).toBe(true);
  render(panel);
  // The first rendering records the rows, and from then on the restore no longer counts.
  expect(isChanged()).toBe(false);
  await click((panel._oTable.getItems()[0] as ColumnRow).getMultiSelectControl());
  expect(isChanged()).toBe(true);
});

/**
 * Turns "DC" into D with index 0 and C with index 1.
 */
const at = (order: string) => order.split("").map((columnKey, index) => ({ columnKey, index }));

it.each([
  ["the former indexes", at("ABC")],
  ["no settings at all", []],
])("goes back to the first order and ticks when the model is restored to %s", async (_, original) => {
  // Works on a copy, since the clicks change the settings and the restore below needs the first
  // ones intact.
  const { panel, row, displayed } = shown(["A", "B", "C"], structuredClone(original));
  await click(row("C"));
  await click(panel._oMoveToTopButton);
  await click(row("B").getMultiSelectControl());
  expect(displayed()).toEqual(["C", "A", "B"]);

  panel.getModel<JSONModel>()?.setData(structuredClone(original));
  flush();
  // Order, ticks and change status must all go back, also when the settings are empty and name no
  // index to return to.
  expect([displayed(), panel.getOkPayload()?.tableItemsChanged]).toEqual([["A", "B", "C"], false]);
  expect(panel.$().text()).toContain("(3/3)");
});

it("goes back to the first order when the unbound columns items of a move are destroyed", async () => {
  const items = ["A", "B"].map((text) => new P13nItem({ columnKey: text, text, visible: true }));
  const panel = render(new P13nColumnsPanel({ items }));
  // Without a binding the application adds the reported item itself.
  panel.attachAddColumnsItem((event) => panel.addColumnsItem(event.getParameter("newItem")));
  const order = () => panel.getOkPayload()?.tableItems.map(({ columnKey }) => columnKey);
  await click(panel._oTable.getItems()[0]);
  await click(panel._oMoveDownButton);
  expect(order()).toEqual(["B", "A"]);
  panel.destroyColumnsItems();
  flush();
  expect(order()).toEqual(["A", "B"]);
});

it("follows indexes that are loaded after the first rendering, or changed in place", () => {
  const { panel, displayed } = shown(["A", "B", "C", "D"]);
  const model = panel.getModel<JSONModel>()!;
  // The records are sorted by key and so stand in another order than their indexes. The rows must
  // follow the indexes.
  model.setData(at("DCAB").sort((first, second) => first.columnKey.localeCompare(second.columnKey)));
  flush();
  expect(displayed().join("")).toBe("DCAB");
  // A gets 3 and B gets 2, which swaps the last two rows.
  model.setProperty("/0/index", 3);
  model.setProperty("/1/index", 2);
  flush();
  expect(displayed().join("")).toBe("DCBA");
});

it("moves a row to an index that its item holds already", async () => {
  // The columns item already says 0, but the first sort has put the unticked row behind B. The
  // move must still take effect.
  const { panel, row, displayed } = shown(["a", "B"], [{ columnKey: "a", index: 0 }]);
  await click(row("a"));
  await click(panel._oMoveToTopButton);
  expect(displayed()).toEqual(["a", "B"]);
});

it("inserts and removes rows with their items and columns items", () => {
  const panel = render(new P13nColumnsPanel({ items: productColumns().slice(0, 2) }));
  const state = () => panel.getOkPayload()?.tableItems.map(({ columnKey, visible }) => `${columnKey} ${visible}`);
  panel.insertItem(new P13nItem({ columnKey: "id" }), 1);
  panel.insertColumnsItem(new P13nColumnsItem({ columnKey: "price", index: 0, visible: false }), 0);
  expect(state()).toEqual(["price false", "name true", "id false"]);
  // The row keeps its place and its cleared tick after its columns item is gone.
  panel.removeColumnsItem(0)?.destroy();
  // Index 0 counts the items, not the rows: it removes the name column, although price is the
  // first row.
  panel.removeItem(0)?.destroy();
  expect(state()).toEqual(["price false", "id false"]);
  for (const item of panel.removeAllItems()) item.destroy();
  expect(state()).toBeUndefined();
});

it("sorts bound items that come late, keeps their order and ticks at a refresh, and follows their texts", async () => {
  // The first rendering has no rows, so the sort has to wait for the data.
  const model = new JSONModel<object[]>([]);
  const template = new P13nItem({ columnKey: "{key}", text: "{text}" });
  const panel = render(new P13nColumnsPanel({ models: model, items: { path: "/", template } }));
  const texts = () => (panel._oTable.getItems() as ColumnRow[]).map(textOfRow);
  model.setData(["b", "c", "a"].map((key) => ({ key, text: key })));
  flush();
  model.refresh(true);
  model.setProperty("/0/text", "z");
  flush();
  // The renamed row stays in second place, because neither the refresh nor a new text sorts again.
  expect(texts()).toEqual(["a", "z", "c"]);

  await click((panel._oTable.getItems()[1] as ColumnRow).getMultiSelectControl());
  // A new record in front shifts the others. The tick must stay with its key, not with its
  // position.
  model.setData(["d", "b", "c", "a"].map((key) => ({ key, text: key })));
  flush();
  expect(panel.getOkPayload()?.selectedItems).toEqual([{ columnKey: "b" }]);
});

it.each(["{Control>}a{/Control}", "{ArrowUp} "])("ticks no hidden column for %s during a search", async (text) => {
  const { panel, events, row } = shown(["a", "b"]);
  await click(panel.$().find("input[type=search]").get(0));
  await keys("a{Enter}");
  flush();
  row("a").focus();
  await keys(text);
  // Row b is hidden by the search, so it may not be ticked, and no event may be fired.
  expect([row("b").getSelected(), events]).toEqual([false, []]);
});

it("stays within its dialog when a phone is turned, so that the last column can be scrolled to", async () => {
  const { element, load } = await bootFrame({ width: 320, height: 568, config: { libs: "qel.m" } });
  const [Item, Panel, Dialog] = [load("qel/m/P13nItem"), load("qel/m/P13nColumnsPanel"), load("qel/m/P13nDialog")];
  const items = Array.from({ length: 9 }, (_, index) => new Item({ columnKey: `c${index}`, text: "Price" }));
  const panel = new Panel({ items });
  const dialog = new Dialog({ panels: panel });
  await next(dialog.open(), "afterOpen");
  const isWithin = () =>
    boxOf(panel._oScrollContainer).bottom <= dialog.getDomRef("cont")!.getBoundingClientRect().bottom;
  // Polls because the height is set in a delayed call, after the dialog has its size.
  await expect.poll(isWithin).toBe(true);
  Object.assign(element.style, { width: "568px", height: "320px" });
  // Waits until the dialog has really become smaller. Otherwise the last check could still pass on
  // the former layout.
  await expect.poll(() => boxOf(dialog).height).toBeLessThan(320);
  await expect.poll(isWithin).toBe(true);
});
