/*
 * Exercises the personalisation dialog and its sort, group and filter panels from two sides: as a
 * user who types, clicks and picks, and as an application that supplies items, models and event
 * handlers. Most tests take a dialog with product columns from `products` or build a single panel,
 * change rows or data, and then compare setting items, conditions, events or what is displayed.
 * Pending changes are flushed before a test relies on the rendered result, and rows are looked up
 * again wherever they may have been replaced. Tests that need another device or a language set at
 * core level boot a frame and load their classes from it.
 */
import { describe, expect, it } from "vitest";
import { next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, mouse } from "../../../test/support/input";
import { inLanguage } from "../../../test/support/language";
import { flush, owned, render } from "../../../test/support/stage";
import { isA, type SettingsOf } from "../../base/classes";
import { callMethod } from "../../base/managed/members";
import type Control from "../../core/Control";
import type Item from "../../core/items/Item";
import JSONModel from "../../model/json/JSONModel";
import type Dialog from "../dialog/Dialog";
import InstanceManager from "../instanceManager/InstanceManager";
import type SegmentedButton from "../segmentedButton/SegmentedButton";
import type Select from "../select/Select";
import { enter, offeredBy, pick, rowsIn } from "./fixtures/entries";
import { productColumns, productDialog } from "./fixtures/products";
import P13nFilterItem from "./items/P13nFilterItem";
import P13nItem from "./items/P13nItem";
import P13nSortItem from "./items/P13nSortItem";
import P13nDialog from "./P13nDialog";
import P13nFilterPanel from "./P13nFilterPanel";
import P13nPanel from "./P13nPanel";
import P13nSortPanel from "./P13nSortPanel";

/**
 * Needs a dialog with at least two panels. With one there is no bar, and the cast would hide that
 * the result is not a switcher.
 */
function switcherOf(dialog: P13nDialog): SegmentedButton {
  const bar = dialog.getSubHeader();
  return (isA(bar, "qel.m.Bar") && bar.getContentLeft()[0]) as SegmentedButton;
}

/**
 * The segments stand in the order of the panels, so an index here is also the index of a panel.
 */
const segmentsOf = (dialog: P13nDialog) => switcherOf(dialog).getButtons();

/**
 * Takes what `productDialog` takes, such as the type of the panel to start with, and returns the
 * dialog together with its panels.
 */
function products(...type: Parameters<typeof productDialog>) {
  const parts = productDialog(...type);
  owned(parts.dialog);
  return parts;
}

describe("the dialog", () => {
  it("is titled by its only panel, and gets a switcher with the second", () => {
    const model = new JSONModel({ title: "Sort" });
    // The setter takes the braces literally, whereas the same text among the constructor's
    // settings would be read as a binding. The dialog's own title comes from the panel's type, not
    // from this text.
    const dialog = owned(new P13nDialog({ panels: new P13nPanel({ type: "filter" }).setTitle("{Filter}") }));
    expect([dialog.getTitle(), dialog.getSubHeader()]).toEqual(["Define Filters", null]);

    // The new panel brings its own model, so the change of its title below has to reach the
    // switcher without any model on the dialog. Though it is inserted first, the filter panel must
    // stay the visible one.
    dialog.insertPanel(new P13nPanel({ type: "sort", title: "{/title}", models: model }), 0);
    model.setProperty("/title", "Order");
    expect([dialog.getTitle(), dialog.getVisiblePanel()?.getType()]).toEqual(["View Settings", "filter"]);
    expect(segmentsOf(dialog).map((button) => button.getText())).toEqual(["Order", "{Filter}"]);
    expect(switcherOf(dialog).getSelectedButton()).toBe(segmentsOf(dialog)[1].getId());

    // A clone must end up with three buttons and two segments. Copying them in addition to those
    // it makes for itself would give more.
    const clone = owned(dialog.clone());
    expect([clone.getButtons().length, segmentsOf(clone).length]).toEqual([3, 2]);
  });

  it("starts with the named panel whichever setting comes first, and its switcher follows the titles", () => {
    const panels = [new P13nPanel({ type: "sort", title: "{/title}" }), new P13nPanel({ type: "group" })];
    // The type is named after the panels here, so they may already be in the dialog when it is
    // set.
    const dialog = owned(
      new P13nDialog({ models: new JSONModel({ title: "Sort" }), panels, initialVisiblePanelType: "group" }),
    );
    // One title changes through a replaced model and the other through a setter, and the switcher
    // has to follow both.
    dialog.setModel(new JSONModel({ title: "Order" }));
    panels[1].setTitle("Group");
    expect(segmentsOf(dialog).map((button) => button.getText())).toEqual(["Order", "Group"]);
    expect(dialog.getVisiblePanel()).toBe(panels[1]);
  });

  it("switches panels, also after the shown one was removed", async () => {
    const { dialog, columns, sort, group } = products("group");
    await next(dialog.open(), "afterOpen");
    // The shown panel is rendered right behind the scroll container, under an id made of the
    // dialog's id and its own.
    expect(dialog.getDomRef("scrollCont")?.nextElementSibling?.id).toBe(`${dialog.getId()}-panel_${group.getId()}`);

    await click(segmentsOf(dialog)[0]);
    // The columns panel scrolls in a container of its own, so the dialog's vertical scrolling has
    // to be off while it is shown.
    expect([columns.isActive(), group.isActive(), dialog.getVerticalScrolling()]).toEqual([true, false, false]);
    // The height is set some time after the switch, hence the poll.
    await expect.poll(() => columns._oScrollContainer.getHeight()).toMatch(/px$/);

    // This destroys the panel that is being shown. After the flush the first segment belongs to
    // the sort panel, so the same index now leads there.
    columns.destroy();
    flush();
    await click(segmentsOf(dialog)[0]);
    expect(dialog.getVisiblePanel()?.getId()).toBe(sort.getId());
  });

  it("shows the names of four panels in full on a phone", async () => {
    // The device has to be known when the library starts, so the test boots a frame and takes the
    // classes from that frame instead of the imports.
    const { load } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const names = ["Spalten", "Sortieren", "Filtern", "Gruppieren"];
    const panels = names.map((title) => new (load("qel/m/P13nPanel"))({ title }));
    const dialog = new (load("qel/m/P13nDialog"))({ panels });
    await next(dialog.open(), "afterOpen");
    const segments = [...dialog.$().find(".qelMSegBBtn")];
    // A name is cut where its content is wider than its box. Returning the texts makes a failure
    // tell which names are affected.
    const cutNames = () =>
      segments.filter((node) => node.scrollWidth > node.clientWidth).map((node) => node.textContent);
    // They get their widths a moment later.
    await expect.poll(cutNames).toEqual([]);
  });

  it("warns on OK, and then drops the incomplete condition and reports every panel", async () => {
    const { dialog, columns, filter } = products("filter");
    // Two columns are selected, which is more than this threshold of one, so the second message
    // must appear beside the one about missing values.
    columns.setVisibleItemsThreshold(1);
    // Without its upper end the range is incomplete. The dialog may drop it, but not before the
    // user has agreed.
    enter(rowsIn(filter._oIncludeFilterPanel)[0].value2, "");
    await next(dialog.open(), "afterOpen");
    await click(dialog.getButtons()[0]);

    const box = InstanceManager.getOpenDialogs().at(-1) as Dialog;
    // The box has to be fully open before its button is clicked.
    await expect.poll(() => box.oPopup?.getOpenState()).toBe("OPEN");
    // The `s` flag lets `.*` run across line breaks between the two messages.
    expect(box.$().text()).toMatch(/• Some condition values are missing.*• Selecting a large/s);
    // The listener is attached before the click, so the event cannot be missed.
    const reported = next(dialog, "ok");
    // The confirming button may be in the box's list of buttons or be its begin button.
    await click(box.getButtons()[0] ?? box.getBeginButton());
    // `sort: undefined` is part of the check: no sort data may be reported, as that panel was not
    // changed.
    expect(await reported).toMatchObject({ payload: { columns: { selectedItems: { length: 2 } }, sort: undefined } });
    expect(rowsIn(filter._oIncludeFilterPanel).map((row) => row.keyField.getSelectedKey())).toEqual([
      "delivery",
      "name",
    ]);

    // The third button resets, and its event has to carry the columns panel itself in the payload.
    const restored = next(dialog, "reset");
    await click(dialog.getButtons()[2]);
    expect(await restored).toHaveProperty("payload.columns.oPanel", columns);
  });
});

it("personalises a table of products in one visit", { timeout: 60_000 }, async () => {
  const { dialog, columns, sort, filter, group } = products();
  // The panels announce a new setting item and leave adding it to the application, whose part
  // these handlers play. The filter panel gets none, as its conditions are read directly at the
  // end.
  sort.destroySortItems().attachAddSortItem((event) => sort.addSortItem(event.getParameter("sortItemData")));
  group.destroyGroupItems().attachAddGroupItem((event) => group.addGroupItem(event.getParameter("groupItemData")));
  filter.destroyFilterItems();
  // Some time after its content has changed size, the dialog follows and glides to the middle, so a click could miss.
  const isAtRest = () => {
    const root = dialog.getDomRef()!;
    const { top, bottom } = root.getBoundingClientRect();
    // A pending resize timer counts as movement too, since the glide starts after it has run.
    const isMoving = dialog["_sResizeTimer"] || root.getAnimations({ subtree: true }).length > 0;
    // In a centred dialog, top and bottom add up to the window's height: 100 and 500 in a window
    // of 600. A sum that is off by less than 4 means less than 2 pixels from the middle.
    return !isMoving && Math.abs(top + bottom - innerHeight) < 4;
  };
  // Calling the resize handler directly makes the dialog settle now and not at some moment during
  // the click.
  const press = async (control: Control) => {
    flush();
    dialog._onResize();
    await expect.poll(isAtRest).toBe(true);
    await click(control);
  };
  // Works through focus and keys, so it need not wait for the dialog to rest. Leaving the list
  // with Tab completes the choice.
  const choose = async (select: Select, typed: string) => {
    flush();
    select.focus();
    await keys(`${typed}{Tab}`);
  };
  const type = async (field: Control, text: string) => {
    await press(field);
    await keys(`${text}{Enter}`);
  };
  await next(dialog.open(), "afterOpen");

  await type(columns._oSearchField, "deliv");
  await press(columns._oTable.getItems()[2].getMultiSelectControl());
  // Selects the whole search text and deletes it, and the Enter that `type` adds then searches for
  // nothing, which brings back the full list.
  await type(columns._oSearchField, "{Control>}a{/Control}{Backspace}");
  // This is why "delivery" precedes "name" and "price" in the expected selection.
  await press(columns._oMoveToTopButton);

  await press(segmentsOf(dialog)[1]);
  // The list starts at "None", so two steps down pass "Name" and reach "Price". In the group panel
  // below, three steps reach "Supplier".
  await choose(rowsIn(sort._oSortPanel)[0].keyField, "{ArrowDown}{ArrowDown}");
  await press(segmentsOf(dialog)[3]);
  await choose(rowsIn(group._oGroupPanel)[0].keyField, "{ArrowDown}{ArrowDown}{ArrowDown}");

  await press(segmentsOf(dialog)[2]);
  const includes = () => rowsIn(filter._oIncludeFilterPanel);
  // "Delivery" is the last column, which makes the value fields below take dates.
  await choose(includes()[0].keyField, "{End}");
  await type(includes()[0].value1, "Mar 4, 2021");
  await press(includes()[0].add);
  // A new row's key field receives the focus after a delay. Going on earlier would let it take the
  // focus away from the next control.
  await expect.poll(() => document.activeElement?.id).toBe(includes()[1].keyField.getId());
  // One step down reaches the range. Its upper end stays empty on purpose, so that OK has
  // something to warn about.
  await choose(includes()[1].operation, "{ArrowDown}");
  await type(includes()[1].value1, "May 1, 2021");
  // The section is rendered at once, so that the field to be clicked is there.
  filter._oExcludePanel.setExpanded(true).rerender();
  await type(rowsIn(filter._oExcludeFilterPanel)[0].value1, "Lamp");

  await press(dialog.getButtons()[0]);
  const box = InstanceManager.getOpenDialogs().at(-1) as Dialog;
  await expect.poll(() => box.oPopup?.getOpenState()).toBe("OPEN");
  // The second row is marked because its range has a start but no end.
  expect(includes()[1].value2.getValueState()).toBe("Warning");
  // The array's elements are evaluated in order, so the listener is in place before the box is
  // confirmed.
  const [{ payload }] = await Promise.all([next(dialog, "ok"), click(box.getButtons()[0] ?? box.getBeginButton())]);

  const selectedItems = ["delivery", "name", "price"].map((columnKey) => ({ columnKey }));
  expect(payload).toMatchObject({ columns: { selectedItems, tableItemsChanged: true } });
  expect(sort.getSortItems().map((item) => item.getColumnKey())).toEqual(["price"]);
  expect(group.getGroupItems().map((item) => item.getColumnKey())).toEqual(["supplier"]);
  // The range that began on May 1 has been dropped, and the excluding condition is written as a
  // negation.
  expect(filter.getConditions().map(({ value }) => value)).toEqual(["Delivery: =Mar 4, 2021", "Name: !(=Lamp)"]);
});

describe("the sort and group panels", () => {
  it("change the item of an edited row, and keep the rows while the application adds one", () => {
    const { sort } = products();
    sort.attachAddSortItem((event) => sort.addSortItem(event.getParameter("sortItemData")));
    // The handler destroys the item that comes with the event. The panel's own item has to take
    // the change all the same.
    sort.attachUpdateSortItem((event) => event.getParameter("sortItemData").destroy());
    const [first, second] = rowsIn(sort._oSortPanel);
    pick(first.keyField, "delivery");
    second.add.firePress();
    expect(sort.getSortItems().map((item) => item.getColumnKey())).toEqual(["delivery", "name", "price"]);
    // The very same row object must still be there, since rebuilt rows would lose the user's
    // place.
    expect(rowsIn(sort._oSortPanel)[0]).toBe(first);
  });

  it.each(["the row's", "no"])("change the right item below an empty row, if items are given %s key", (keys) => {
    const { sort, group } = products();
    // An empty key stands for an application that does not keep the keys it is given. The changed
    // item then has to be found by its place.
    const keyed = <Setting extends Item>(item: Setting) => (keys === "no" ? item.setKey("") : item);
    sort.destroySortItems().attachAddSortItem((event) => sort.addSortItem(keyed(event.getParameter("sortItemData"))));
    group
      .destroyGroupItems()
      .attachAddGroupItem((event) => group.addGroupItem(keyed(event.getParameter("groupItemData"))));
    // The first row stays empty and the next two get items. The changed row has index 1 but no
    // stored row before it, so its place is 0 and the first item changes. Going by the index alone
    // would change the "price" item.
    for (const panel of [sort._oSortPanel, group._oGroupPanel]) {
      rowsIn(panel)[0].add.firePress();
      rowsIn(panel)[1].add.firePress();
      pick(rowsIn(panel)[1].keyField, "delivery");
    }
    for (const items of [sort.getSortItems(), group.getGroupItems()]) {
      expect(items.map((item) => item.getColumnKey())).toEqual(["delivery", "price"]);
    }
  });

  it("follow a model that comes late or changes, and keep the rows while the user edits it", () => {
    const items = ["a", "b", "c"].map((columnKey) => new P13nItem({ columnKey, text: `{/texts/${columnKey}}` }));
    const template = new P13nSortItem({ key: "{key}", columnKey: "{column}", operation: "{order}" });
    // Rendered without a model, so columns and settings are still missing and have to be taken in
    // later.
    const panel = render(new P13nSortPanel({ sortItems: { path: "/sort", template }, items }));
    const sort = ["a", "b"].map((column) => ({ key: column, column, order: "Ascending" }));
    const model = new JSONModel({ texts: { a: "A", b: "B", c: "C" }, sort });
    panel.setModel(model);
    model.setProperty("/sort/1/order", "Descending");
    flush();
    const rows = rowsIn(panel._oSortPanel);
    // The first row offers its own column and the free one. "B" is left out because the second row
    // uses it.
    expect([offeredBy(rows[0].keyField), rows[1].operation.getSelectedKey()]).toEqual([["A", "C"], "Descending"]);

    pick(rows[0].keyField, "c");
    panel.rerender();
    // The choice travels through the two-way binding into the very array that was handed to the
    // model. The undefined flag shows that the row has survived this and the rerendering.
    expect([sort[0].column, rows[0].bIsDestroyed]).toEqual(["c", undefined]);
  });

  it("begin with no column, so that the first can be chosen", () => {
    const { sort, group } = products();
    sort.destroySortItems();
    group.destroyGroupItems();
    for (const panel of [sort._oSortPanel, group._oGroupPanel]) {
      const [row] = rowsIn(panel);
      // The last entry is the selected key, which is empty as long as "None" is chosen.
      expect([...offeredBy(row.keyField), row.keyField.getSelectedKey()]).toEqual([
        "None",
        "Name",
        "Price",
        "Supplier",
        "Delivery",
        "",
      ]);
      pick(row.keyField, "name");
      expect(panel.getConditions()).toMatchObject([{ keyField: "name" }]);
      // Once the row has a condition, "None" is no longer offered.
      expect(offeredBy(row.keyField)).not.toContain("None");
    }
  });

  it("offer to keep a grouped column, unless there is only one group", () => {
    const { group } = products();
    // Setting the state from code fires no event, so the event that a user's click would cause is
    // fired by hand.
    rowsIn(group._oGroupPanel)[0].showIfGrouped.setSelected(true).fireSelect({ selected: true });
    expect(group.getGroupItems()[0].getShowIfGrouped()).toBe(true);
    // With a limit of one, `showGrouping` hides the checkbox. The row is looked up again, since
    // the new limit may replace it.
    expect(rowsIn(group.setMaxGroups("1")._oGroupPanel)[0].showIfGrouped.getVisible()).toBe(false);
  });
});

describe("the filter panel", () => {
  // With an empty key the item is found by place. The changed row is the first of the excluding
  // ones, and that place must not be taken for the first item of all, whose value is "10".
  it.each(["lamp", ""])("changes the excluding item with the key '%s', and no including one", (key) => {
    const { filter } = products();
    filter.getFilterItems()[2].setKey(key);
    enter(rowsIn(filter._oExcludeFilterPanel)[0].value1, "Desk");
    expect(filter.getFilterItems().map((item) => item.getValue1())).toEqual(["10", "Mar 4, 2021", "Desk"]);
  });

  it("shows an edited number and date again when the rows are rebuilt, in German too", async () => {
    const frame = await bootFrame();
    // The language is set in a frame of its own, so the other tests keep theirs.
    frame.core.getConfiguration().setLanguage("de");
    const [Item, FilterItem] = [frame.load("qel/m/P13nItem"), frame.load("qel/m/P13nFilterItem")];
    const panel = new (frame.load("qel/m/P13nFilterPanel"))();
    panel.addItem(new Item({ columnKey: "price", type: "numeric" }));
    panel.addItem(new Item({ columnKey: "day", type: "date" }));
    // In German the comma is the decimal separator, so the last entry is a little over one, not
    // more than a thousand.
    const entries = ["1,5", "04.03.2021", "1,234"];
    for (const [index, columnKey] of ["price", "day", "price"].entries()) {
      panel.addFilterItem(new FilterItem({ key: `k${index}`, columnKey, operation: "EQ" }));
    }
    const fields = () => rowsIn(panel._oIncludeFilterPanel).map((row) => row.value1);
    entries.forEach((text, index) => enter(fields()[index], text));

    // They come back as texts alone, as they would from a model.
    for (const item of panel.removeAllFilterItems()) panel.addFilterItem(item.clone());
    // A row without an entry follows the three conditions, hence the empty text at the end.
    expect(fields().map((field) => field.getValue())).toEqual([...entries, ""]);

    // An application may also keep the numbers themselves.
    panel.removeAllFilterItems();
    // As a text, this number could be read in German as one thousand two hundred and thirty-four,
    // because the dot groups digits there. It has to appear with a comma.
    const stored = new (frame.load("qel/ui/model/json/JSONModel"))({ price: 1.234 });
    panel.setModel(stored).addFilterItem(new FilterItem({ columnKey: "price", operation: "EQ", value1: "{/price}" }));
    expect(fields()[0].getValue()).toBe("1,234");
  });

  it("shows both dates of a range in full", () => {
    // "x" is no date, so it has to be shown as it stands, without the formatter's form.
    const filterItems = new P13nFilterItem({
      columnKey: "delivery",
      operation: "BT",
      value1: "x",
      value2: "Dec 31, 2026",
    });
    const panel = render(new P13nFilterPanel({ items: productColumns(), filterItems }), "width: 50rem");
    const [first, second] = panel.$().find<HTMLInputElement>("input:visible");
    expect([first.value, second.value]).toEqual(["x", "Dec 31, 2026"]);
    // Equal widths mean that no part of the date is cut off.
    expect(second.scrollWidth).toBe(second.clientWidth);
  });

  it("cuts no line of a long column's name", () => {
    const items = [new P13nItem({ columnKey: "net", text: "Amount without value added tax or discount" })];
    const panel = render(new P13nFilterPanel({ items })).addStyleClass("qelUiSizeCompact");
    // The long name does not fit on one line at this width, so the label has to grow in height.
    panel.getDomRef()!.style.width = "40rem";
    const label = panel.getDomRef()!.querySelector(".qelMSltLabel")!;
    expect(label.scrollHeight).toBeLessThanOrEqual(label.clientHeight);
  });

  it("shows stored numbers and dates in German when their columns come later", () => {
    inLanguage("de");
    // These settings precede the columns, so the types that decide how the texts are read are not
    // known yet. Months count from zero, which makes the date March 4.
    const filterItems = [
      new P13nFilterItem({ columnKey: "price", operation: "BT", value1: "0", value2: "12.5" }),
      new P13nFilterItem({ columnKey: "delivery", operation: "EQ", value1: new Date(2021, 2, 4).toString() }),
    ];
    const panel = owned(new P13nFilterPanel({ filterItems, items: productColumns() }));
    const [price, delivery] = rowsIn(panel._oIncludeFilterPanel);
    const shown = [price.value1, price.value2, delivery.value1].map((field) => field.getValue());
    expect(shown).toEqual(["0", "12,5", "04.03.2021"]);
  });

  it("reads dates that were stored as JSON, and no day that does not exist", () => {
    const days = [new Date(2024, 2, 1), new Date(2024, 2, 5)];
    // Sending the dates through JSON gives the texts that an application would have stored, with
    // the time in UTC.
    const [value1, value2] = JSON.parse(JSON.stringify(days)) as string[];
    const item = new P13nFilterItem({ key: "k", columnKey: "delivery", operation: "BT", value1, value2 });
    const panel = owned(new P13nFilterPanel({ filterItems: [item], items: productColumns() }));
    const [row] = rowsIn(panel._oIncludeFilterPanel);
    enter(row.value2, "Mar 6, 2024");
    // The untouched start must still be the same moment as the original date, although just the
    // end was edited.
    expect(panel.getConditions()).toMatchObject([{ value1: days[0], value2: new Date(2024, 2, 6) }]);
    // Parsing is strict, so February 30 does not roll over into March. The entry stays for the
    // user to correct and is marked.
    enter(row.value2, "2/30/2024");
    expect([row.value2.getValue(), row.value2.getValueState()]).toEqual(["2/30/2024", "Warning"]);
  });

  it("keeps the user's typing and focus while its model is refreshed, and follows other data", async () => {
    const filters = [{ key: "k", operation: "BT", from: "1", to: "2" }];
    const model = new JSONModel({ columns: [{ key: "price" }], filters });
    const panel = new P13nFilterPanel({
      items: { path: "/columns", template: new P13nItem({ columnKey: "{key}", text: "{key}", type: "numeric" }) },
      filterItems: {
        path: "/filters",
        template: new P13nFilterItem({
          key: "{key}",
          columnKey: "price",
          operation: "{operation}",
          value1: "{from}",
          value2: "{to}",
        }),
      },
      // The application answers each update with a forced refresh, which refills the bound items
      // in the middle of the user's work.
      updateFilterItem: () => model.refresh(true),
    });
    const row = () => rowsIn(panel._oIncludeFilterPanel)[0];
    render(panel.setModel(model));
    await click(row().value1);
    // This makes "1.5" of the first value and leaves "20" in the second without completing it.
    await keys("{End}.5{Tab}{End}0");
    model.refresh(true);
    panel.rerender();
    // The last digit gives "200" only if the text, the focus and the cursor have outlived both the
    // refresh and the rerendering.
    await keys("0{Enter}");
    expect(filters).toMatchObject([{ from: "1.5", to: "200" }]);

    // Other data is no mere refresh: the rows no longer match the settings and have to be
    // replaced, even while the user is in one.
    model.setProperty("/filters", [{ key: "k", operation: "EQ", from: "7" }]);
    expect(row().value1.getValue()).toBe("7");
  });

  it("matches conditions with columns that come later, within the limits", () => {
    const filterItems = new P13nFilterItem({ columnKey: "name", operation: "EndsWith", value1: "p" });
    const panel = owned(
      new P13nFilterPanel({ maxIncludes: "1", maxExcludes: "0", filterItems, items: productColumns() }),
    );
    const rows = rowsIn(panel._oIncludeFilterPanel);
    expect(rows.map((row) => [row.operation.getSelectedItem()?.getText(), row.value1.getValue()])).toEqual([
      ["ends with", "p"],
    ]);
    // The operations offered must suit the column's type, although the condition was there before
    // the column.
    expect(offeredBy(rows[0].operation)[0]).toBe("contains");
    // No excluding row may exist at a limit of zero. The including section is then the only one,
    // so it cannot be collapsed.
    expect([rowsIn(panel._oExcludeFilterPanel), panel._oIncludePanel.getExpandable()]).toEqual([[], false]);
  });
});

it.each([
  ["sort", "Sort"],
  ["group", "Group"],
  ["filter", "Filter"],
] as const)("the %s panel follows inserted and removed columns, and cleared settings", (name, Name) => {
  const parts = products();
  const panel: P13nPanel = render(parts[name]);
  const conditions = {
    sort: parts.sort._oSortPanel,
    group: parts.group._oGroupPanel,
    filter: parts.filter._oIncludeFilterPanel,
  }[name];
  const rows = rowsIn(conditions);
  panel
    .insertItem(new P13nItem({ columnKey: "id", text: "ID" }), 0)
    .removeItem(4)
    ?.destroy();
  flush();
  expect(offeredBy(rows[0].keyField)).toSatisfy((texts: string[]) => texts[0] === "ID" && !texts.includes("Delivery"));

  // Moves the first setting to the second place. The row object must be kept through this.
  const setting = callMethod(panel, `remove${Name}Item`, 0);
  callMethod(panel, `insert${Name}Item`, setting, 1);
  flush();
  expect(rowsIn(conditions)[0]).toBe(rows[0]);
  for (const removed of callMethod(panel, `removeAll${Name}Items`) as Item[]) removed.destroy();
  // Read without a flush: once the settings are cleared, the conditions must be gone at once.
  expect(conditions.getConditions()).toEqual([]);
});

it("a column that is pressed in a panel's list is chosen although another one comes", async () => {
  const model = new JSONModel([{ text: "Name" }, { text: "Price" }]);
  const template = owned(new P13nItem({ columnKey: "{text}", text: "{text}" }));
  const panel = render(new P13nSortPanel({ items: { path: "/", template } }).setModel(model));
  const select = rowsIn(panel._oSortPanel)[0].keyField;
  await click(select);
  // The press needs a target on the screen, so the test waits until the list has opened.
  await expect.poll(() => select.getItemByKey("Price")?.getDomRef()?.checkVisibility()).toBe(true);
  await mouse.down(select.getItemByKey("Price"));
  // The columns change while the mouse button is held down. "Price" moves from the second place to
  // the third, and the release must still choose it.
  model.setData([{ text: "Date" }, { text: "Name" }, { text: "Price" }]);
  flush();
  await mouse.up();
  await expect.poll(() => select.getSelectedKey()).toBe("Price");
});

it("a column that the arrow keys have reached in a panel's list is chosen although another one comes", async () => {
  const model = new JSONModel([{ text: "Name" }, { text: "Price" }]);
  const template = owned(new P13nItem({ columnKey: "{text}", text: "{text}" }));
  const added: unknown[] = [];
  const addSortItem: SettingsOf<"qel.m.P13nSortPanel">["addSortItem"] = (event) =>
    added.push(event.getParameter("sortItemData").getColumnKey());
  const panel = render(new P13nSortPanel({ items: { path: "/", template }, addSortItem }).setModel(model));
  const select = rowsIn(panel._oSortPanel)[0].keyField;
  select.focus();
  // Opens the list at "None" and moves past "Name" to "Price", without confirming yet.
  await keys("{F4}{ArrowDown}{ArrowDown}");
  // Now "Name" stands where "Price" stood. If the list remembered just the position, Enter would
  // choose the wrong column.
  model.setData([{ text: "Date" }, { text: "Name" }, { text: "Price" }]);
  flush();
  await keys("{Enter}");
  // Exactly one item may be announced, so neither the new data nor a passed entry counts as a
  // choice.
  expect([select.getSelectedKey(), added]).toEqual(["Price", ["Price"]]);
});

it("a value that is being typed for a column that goes is meant for no other", async () => {
  const model = new JSONModel([{ text: "Name" }, { text: "Price" }]);
  const template = owned(new P13nItem({ columnKey: "{text}", text: "{text}" }));
  const added: unknown[] = [];
  const panel = new P13nFilterPanel({
    items: { path: "/", template },
    addFilterItem: (event) => added.push(event.getParameter("filterItemData")),
  });
  render(panel.setModel(model));
  const row = () => rowsIn(panel._oIncludeFilterPanel)[0];
  pick(row().keyField, "Price");
  flush();
  await click(row().value1);
  // The entry is not completed, so no condition exists when its column disappears.
  await keys("12");
  model.setData([{ text: "Name" }]);
  flush();
  // With its column the typed text has to go as well. Kept, it would turn into a condition for
  // another column.
  expect([row().keyField.getSelectedItem(), row().value1.getValue()]).toEqual([null, ""]);
  // Typing goes on as a user's would who has not noticed the change. Without a selected column,
  // this must not create a condition.
  await keys("0{Tab}");
  expect(added).toEqual([]);
});

it.each(["text", "date"])("a value field of type %s takes the press by which its column is chosen", async (type) => {
  const items = ["Name", "Price"].map((key) => new P13nItem({ columnKey: key, text: key }));
  // With "text" both columns take their values alike, so the same field can serve. With "date" the
  // second column needs a date picker in its place.
  items[1].setType(type);
  const panel = render(new P13nFilterPanel({ items }));
  const row = rowsIn(panel._oIncludeFilterPanel)[0];
  row.keyField.focus();
  await keys("{ArrowDown}");
  // Pressing here takes the focus from the list, which completes the choice of "Price". The field
  // may therefore be replaced between the press and the release, and the typing has to arrive in
  // the one that remains.
  await mouse.down(row.value1);
  flush();
  await mouse.up();
  await keys("3/4/2021{Tab}");
  expect(panel.getConditions()).toMatchObject([{ keyField: "Price", value1: expect.anything() }]);
});
