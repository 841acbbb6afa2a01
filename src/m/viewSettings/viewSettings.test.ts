/*
 * Drives the dialog as a user does, by clicking visible rows and buttons, and compares the
 * reported events, the selected rows and the model's data. Some tests use the ready-made product
 * settings; others bind the items to a JSON model and change it while the dialog is open or
 * closed. Steps depend on each other: a filter's page can be entered once the filter list is
 * showing, and a test waits for an opening, a navigation or a closing before it goes on.
 */
import { expect, test } from "vitest";
import { next } from "../../../test/support/events";
import { click, keys, mouse, nodeOf } from "../../../test/support/input";
import { flush, owned } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Input from "../input/Input";
import { items, productSettings } from "./fixtures/settings";
import ViewSettingsCustomItem from "./ViewSettingsCustomItem";
import ViewSettingsDialog from "./ViewSettingsDialog";
import ViewSettingsFilterItem from "./ViewSettingsFilterItem";
import ViewSettingsItem from "./ViewSettingsItem";

/**
 * Pages that are not showing can still have nodes in the document, so hidden ones are left out.
 */
const shown = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(`.qelMVSD ${selector}`)].filter((node) => node.checkVisibility());
/**
 * Spans the visible lists in document order: the sort page gives the order first and then the
 * field, as in ["Ascending", "Name"].
 */
const selectedRows = () => shown(".qelMLIBSelected").map((row) => row.textContent);

async function choose(...texts: string[]): Promise<void> {
  for (const text of texts) {
    // The previous click may have left a rendering pending, and the row has to be looked up in the
    // current one.
    flush();
    // Compares the beginning, because a filter's row has its counter after the name, as in
    // "Colour2".
    await click(shown(".qelMLIB").find((row) => row.textContent?.startsWith(text)));
  }
}

async function open(settings: ViewSettingsDialog): Promise<ViewSettingsDialog> {
  // `open()` runs before the listener is attached, which relies on "afterOpen" arriving later.
  await next(settings.open()._getDialog(), "afterOpen");
  return settings;
}

async function navigate(settings: ViewSettingsDialog, act: () => Promise<void>): Promise<void> {
  // The order in the array matters: the listener is in place before `act` starts, so a navigation
  // that begins at once is not missed.
  await Promise.all([next(settings._getNavContainer(), "afterNavigate"), act()]);
}

const enter = (settings: ViewSettingsDialog, filter: string) => navigate(settings, () => choose(filter));
const leave = (settings: ViewSettingsDialog, button = "backbutton") =>
  navigate(settings, () => click(settings.getDomRef(button)));

test("confirms what was chosen on all three tabs, once the dialog has closed", async () => {
  const settings = await open(owned(productSettings()));
  await choose("Descending", "Weight");
  await click(settings._getGroupButton());
  // "None" replaces the supplier, hence the undefined `groupItem` in the result.
  await choose("Supplier", "None");
  await click(settings._getFilterButton());
  // The detail values chosen next displace this predefined filter, so the result has none.
  await choose("In stock");
  await enter(settings, "Colour");
  await choose("Red", "Blue");
  await leave(settings);
  // Going back returns the focus to the row that was entered. The 2 is its counter, for Red and
  // Blue.
  expect(document.activeElement?.textContent).toBe("Colour2");
  await enter(settings, "Size");
  // Size takes a single value, so Other replaces Small.
  await choose("Small", "Other");

  const [result] = await Promise.all([next(settings, "confirm"), click(settings.getDomRef("acceptbutton"))]);
  expect(settings._getDialog().isOpen()).toBe(false);
  expect(result.sortItem).toBe(settings.getSortItems()[1]);
  expect(result).toMatchObject({
    sortDescending: true,
    groupItem: undefined,
    presetFilterItem: undefined,
    filterString: "Filtered by: Colour (Red, Blue), Size (Other)",
  });
  // Colour has an "other" as well, so that key is qualified by its filter, while "red" and "blue"
  // are unique and stay short.
  expect(result.filterKeys).toEqual({ red: true, blue: true, "size/other": true });
});

test.each(["Cancel", "Escape"])("%s brings back the choices and the page of the opening", async (way) => {
  const settings = await open(owned(productSettings().setSelectedFilterKeys({ "colour/other": true })));
  await choose("Descending", "Weight");
  await click(settings._getFilterButton());
  await choose("In stock");
  // The predefined filter has cleared the value set before the opening, so Cancel has something to
  // bring back.
  expect(settings.getSelectedFilterItems()).toHaveLength(0);
  await enter(settings, "Size");
  await choose("Small");

  await Promise.all([
    next(settings, "cancel"),
    way === "Escape" ? keys("{Escape}") : click(settings.getDomRef("cancelbutton")),
  ]);
  expect(settings.getSelectedFilterString()).toBe("Filtered by: Colour (Other)");
  await open(settings);
  // The sort page shows again, although the dialog was cancelled from the detail page of Size.
  expect(selectedRows()).toEqual(["Ascending", "Name"]);
});

test("a custom control sees the dialog's models each time, and a reset returns to cleared counters", async () => {
  const settings = owned(productSettings().setModel(new JSONModel({ price: "12" })));
  const price = settings.getFilterItems()[2].setProperty("filterCount", 1);
  settings.setSelectedFilterKeys({ red: true }).attachResetFilters(() => price.setProperty("filterCount", 0));
  await open(settings);
  await click(settings._getFilterButton());
  // The first round leaves by the back button and changes nothing, so the second round starts with
  // both counters again: one for Red, one for the count given to Price. The reset in the second
  // round removes them.
  for (const button of ["backbutton", "detailresetbutton"]) {
    flush();
    expect(shown(".qelMLIBCounter")).toHaveLength(2);
    await enter(settings, "Price");
    expect(shown("input")[0]).toHaveProperty("value", "12");
    await leave(settings, button);
  }
  expect(shown(".qelMLIBCounter")).toHaveLength(0);
  expect(selectedRows()).toEqual(["None"]);
});

test.each([
  ["groupItems", "Group By", ["Ascending", "{a}", "None"]],
  ["presetFilterItems", "Filter By", ["{a}", "None"]],
  ["sortItems", "Sort By", ["Ascending", "{a}"]],
])("%s alone need no tabs and no reset button", async (aggregation, title, rows) => {
  const settings = await open(owned(new ViewSettingsDialog().addAggregation(aggregation, items("{a}")[0])));
  expect(shown(".qelMVSDBar").map((bar) => bar.querySelector(".qelMVSDTitle")?.textContent)).toEqual([title]);
  // The braces must come out literally. Passed as a constructor setting, such a text would be read
  // as a binding, which is why the lists set titles through `setTitle`.
  expect(shown(".qelMLIB").map((row) => row.textContent)).toEqual(expect.arrayContaining(rows));
  expect(settings._getResetButton().getVisible()).toBe(false);
});

/** A dialog whose items all come from a model, with or without their selection. */
function boundSettings(bindsSelection: boolean) {
  // Name starts out selected, and neither colour does, as their keys differ from "Name".
  const entries = (...keys: string[]) => keys.map((key) => ({ key, on: key === "Name" }));
  const model = new JSONModel({
    sort: entries("Name", "Weight"),
    filters: [{ key: "Colour", values: entries("Red", "Blue") }],
  });
  const fields = { key: "{key}", text: "{key}" };
  // Spreading `false` adds nothing, so `selected` then stays unbound and the choice lives in the
  // items alone.
  const template = () => new ViewSettingsItem({ ...fields, ...(bindsSelection && { selected: "{on}" }) });
  const filter = new ViewSettingsFilterItem({ ...fields, items: { path: "values", template: template() } });
  const settings = new ViewSettingsDialog({
    sortItems: { path: "/sort", template: template() },
    filterItems: { path: "/filters", template: filter },
  });
  return { settings: owned(settings.setModel(model)), model };
}

async function close(settings: ViewSettingsDialog, button: "accept" | "cancel") {
  // Listens before the click, so that the event cannot be missed, and hands it back for
  // inspection.
  const reported = next(settings, button === "accept" ? "confirm" : "cancel");
  await click(settings.getDomRef(`${button}button`));
  return reported;
}

test("follows the sort field that a model selects, closed or open, and writes nothing for that", async () => {
  const { settings, model } = boundSettings(true);
  await close(await open(settings), "accept");
  // Name and Weight are now both on. `SingleChoice` takes the one that was not selected at its
  // last look, which is Weight.
  model.setProperty("/sort/1/on", true);
  expect(settings.getSelectedSortItem()).toBe(settings.getSortItems()[1].getId());
  await open(settings);
  // Name's flag is still true in the model: following a selection must not write the deselection
  // of the other item back.
  expect([selectedRows(), model.getProperty("/sort/0/on")]).toEqual([["Ascending", "Weight"], true]);

  model.setProperty("/sort", [{ key: "Price", on: true }, { key: "Weight" }]);
  await expect.poll(selectedRows).toEqual(["Ascending", "Price"]);
  expect((await close(settings, "accept")).sortItem).toBe(settings.getSortItems()[0]);
});

test.each([true, false])("keeps choices and focus through refreshes, with `selected` bound: %s", async (isBound) => {
  const { settings, model } = boundSettings(isBound);
  await open(settings);
  await choose("Weight");
  await click(settings._getFilterButton());
  await enter(settings, "Colour");
  await choose("Red");
  // Reversed in place, which the model cannot notice by itself, so a refresh follows. Weight moves
  // from index 1 to 0.
  model.getData().sort.reverse();
  model.refresh(true);
  // Clicked without waiting for the refresh to reach the list, so the entry may still stand for an
  // item that has been replaced.
  await choose("Blue");
  model.refresh(true);
  // Waits until the first entry holds a living item again, as the refill may have destroyed the
  // one it stood for.
  await expect
    .poll(() => settings._filterDetailList?.getItems()[0].data("item"))
    .not.toHaveProperty("bIsDestroyed", true);
  flush();
  expect([selectedRows(), document.activeElement?.textContent]).toEqual([["Red", "Blue"], "Blue"]);
  const result = await close(settings, "accept");
  expect(result.filterKeys).toEqual({ Red: true, Blue: true });
  expect(result.sortItem).toBe(settings.getSortItems()[0]);

  await open(settings);
  // The dialog reopens on the page of Colour, where it was confirmed, and this click deselects
  // Red. Cancel must then select it again, on items that the refresh may have made anew.
  await choose("Red");
  model.refresh(true);
  await close(settings, "cancel");
  expect(settings.getSelectedFilterKeys()).toEqual({ Red: true, Blue: true });
  expect(settings.getSelectedSortItem()).toBe(settings.getSortItems()[0].getId());
});

test("a press on a field counts although the model sorts the fields meanwhile", async () => {
  const { settings, model } = boundSettings(false);
  await open(settings);
  // The press and the release are separate so that the fields change places in between. The row
  // has to survive that for the two to make one click.
  await mouse.down(shown(".qelMLIB").find((row) => row.textContent === "Weight"));
  model.setProperty("/sort", model.getData().sort.toReversed());
  await mouse.up();
  await expect.poll(selectedRows).toEqual(["Ascending", "Weight"]);
  const weight = settings.getSortItems().find((item) => item.getKey() === "Weight");
  expect((await close(settings, "accept")).sortItem).toBe(weight);
});

test("a value counts that is chosen while its successor is not on display yet", async () => {
  const { settings, model } = boundSettings(false);
  await click((await open(settings))._getFilterButton());
  await enter(settings, "Colour");
  nodeOf(document.activeElement).blur();
  const [filter] = model.getData().filters;
  // Green takes index 0 in the model while the list still shows Red and Blue. Entry 1 is thus
  // Blue, and has to be matched by its key: by position it would select Red.
  model.setProperty("/filters", [{ ...filter, values: [{ key: "Green", on: false }, ...filter.values] }]);
  const list = settings._filterDetailList;
  list?.setSelectedItem(list.getItems()[1], true, true);
  expect(settings.getSelectedFilterKeys()).toEqual({ Blue: true });
});

test("leaves the detail page of a filter that the model has dropped", async () => {
  const { settings, model } = boundSettings(true);
  await click((await open(settings))._getFilterButton());
  await enter(settings, "Colour");
  // The change of model is itself what makes the dialog navigate; nothing is clicked.
  await navigate(settings, async () => void model.setProperty("/filters", [{ key: "Size", values: [] }]));
  expect(shown(".qelMLIB").map((row) => row.textContent)).toEqual(["Size"]);
});

test("Cancel leaves the selection that items brought when they arrived in the open dialog", async () => {
  const { settings, model } = boundSettings(true);
  const data = model.getData();
  data.filters[0].values[0].on = true;
  model.setData({ sort: [], filters: [] });
  await open(settings);
  // A copy goes into the model, because choosing Weight writes to it through the binding. `data`
  // stays as it was, to be compared after Cancel.
  model.setData(structuredClone(data));
  await expect.poll(selectedRows).toEqual(["Ascending", "Name"]);
  await choose("Weight");
  await close(settings, "cancel");
  expect(model.getData()).toEqual(data);
});

test("the back button still works after a tap on a tab while the detail page slides in", async () => {
  const settings = await open(owned(productSettings()));
  await click(settings._getFilterButton());
  // Both events fire within one navigation, so the tab is selected before the detail page has
  // arrived.
  await navigate(settings, async () => {
    settings._filterList?.getItems()[0].firePress();
    settings._getSegmentedButton().fireSelect({ id: settings._getSortButton().getId() });
  });
  await leave(settings);
  expect(shown(".qelMLIB").map((row) => row.textContent)).toContain("Colour");
});

test("an opening keeps a predefined filter that was set while the page of a custom filter was left open", async () => {
  const settings = await open(owned(productSettings()));
  await click(settings._getFilterButton());
  await enter(settings, "Price");
  await close(settings, "accept");
  // The dialog was closed on the page of Price, and the filter is set before it opens again.
  // Opening must show the predefined filter and not clear it.
  await open(settings.setSelectedPresetFilterItem(settings.getPresetFilterItems()[0]));
  expect(selectedRows()).toEqual(["In stock"]);
});

test("the page of a custom filter follows a late model and another control, and goes with its item", async () => {
  const price = owned(new ViewSettingsCustomItem({ text: "Price", customControl: new Input({ value: "{/price}" }) }));
  // With filters alone there are no tabs, so Price can be entered at once.
  const settings = await open(owned(new ViewSettingsDialog({ filterItems: [price, ...items("Size")] })));
  const value = () => (shown("input")[0] as HTMLInputElement | undefined)?.value;
  await enter(settings, "Price");
  settings.setModel(new JSONModel({ price: "12", limit: "20" }));
  await expect.poll(value).toBe("12");
  // Taken over while the item still returns it; after the next line the first input can no longer
  // be reached that way.
  owned(price.getCustomControl()!);
  price.setCustomControl(new Input({ value: "{/limit}" }));
  await expect.poll(value).toBe("20");
  // Removing the item leads back from its page to the filter list.
  await navigate(settings, async () => void settings.removeFilterItem(price));
  expect(shown(".qelMLIB").map((row) => row.textContent)).toEqual(["Size"]);
});

test("choices stay with their keys when a new model has the items in another order", () => {
  const { settings, model } = boundSettings(false);
  settings.setSelectedSortItem(settings.getSortItems()[1]).setSelectedFilterKeys({ Blue: true });
  const data = structuredClone(model.getData());
  data.sort.reverse();
  // Colour moves from index 0 to 1. Items that took on the keys at their old paths would pass for
  // Size, and Blue would be lost.
  data.filters.unshift({ key: "Size", values: [] });
  settings.setModel(new JSONModel(data));
  expect(settings.getSelectedSortItem()).toBe(settings.getSortItems()[0].getId());
  expect(settings.getSelectedFilterKeys()).toEqual({ Blue: true });
});

test("a choice stays with its key when a new model has all texts in another language", () => {
  const template = owned(new ViewSettingsItem({ key: "{key}", text: "{text}", tooltip: "{hint}" }));
  const settings = owned(new ViewSettingsDialog({ sortItems: { path: "/", template } }));
  const fields = (...texts: string[]) => texts.map((text, key) => ({ key: `field${key}`, text, hint: `${text}?` }));
  settings.setModel(new JSONModel(fields("Name", "Weight")));
  settings.setSelectedSortItem(settings.getSortItems()[1]);
  // The key "field1" stays while its text turns from "Weight" to "Poids". Items are recognised by
  // key first, and by text when they have no key.
  settings.setModel(new JSONModel(fields("Nom", "Poids")));
  expect(settings.getSelectedSortItem()).toBe(settings.getSortItems()[1].getId());
});
