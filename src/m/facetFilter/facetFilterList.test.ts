/*
 * Checks that a facet list's selection, kept as keys, stays in step with its items, its search and
 * its model. The tests drive the list by clicks, keys or direct calls, then compare the selected
 * keys or the texts of the remaining items with what is expected. Rows can arrive or be filtered
 * later, so steps that depend on them wait for "updateFinished" or poll. The bound-selection cases
 * also read the model back, because there the selection lives in two places that must agree.
 */
import { describe, expect, test } from "vitest";
import { next } from "../../../test/support/events";
import { click, keys } from "../../../test/support/input";
import { linesOf, startService } from "../../../test/support/odata";
import { logged, owned, render } from "../../../test/support/stage";
import Filter from "../../model/Filter";
import JSONModel from "../../model/json/JSONModel";
import type ListBinding from "../../model/ListBinding";
import ODataModel from "../../model/odata/v1/ODataModel";
import FacetFilterItem from "./FacetFilterItem";
import FacetFilterList from "./FacetFilterList";
import { facetList } from "./fixtures/facets";

/**
 * Order and spelling matter: tests address items by index (Red 0, Blue 3), "gr" matches Green and
 * Grey, and "bl" matches Blue alone.
 */
const COLOURS = ["Red", "Green", "Grey", "Blue"];
const texts = (items: { getProperty(name: string): unknown }[]) => items.map((item) => item.getProperty("text"));

test("the selection outlives a search and a new binding, but not the removal of its item", async () => {
  const list = render(facetList("Colour", COLOURS));
  await click(list.getItems()[0]);
  await click(list.getItems()[3]);
  list._search("bl");
  // Red has no row under "bl" but is still reported, after the visible Blue.
  expect(texts(list.getSelectedItems())).toEqual(["Blue", "Red"]);

  // The same path is bound afresh, which drops the search text, while the keys must select Red and
  // Blue again among the new items.
  list.bindItems({ path: "/", template: owned(new FacetFilterItem({ text: "{text}" })) });
  await next(list, "updateFinished");
  expect(list._getSearchValue()).toBeUndefined();
  await expect.poll(() => list.getItems().map((item) => item.getSelected())).toEqual([true, false, false, true]);
  // Destroying an item takes its key along, unlike a search, which only hides the row.
  list.getItems()[0].destroy();
  expect(list.getSelectedKeys()).toEqual({ Blue: "Blue" });
});

test("selecting all by keyboard reaches the keys, and so does its reverse", async () => {
  const list = render(facetList("Colour", COLOURS));
  // The click puts the focus inside the list, so that the key presses reach it.
  await click(list.getItems()[0]);
  await keys("{Control>}a{/Control}");
  expect(Object.keys(list.getSelectedKeys())).toEqual(COLOURS);
  await keys("{Control>}a{/Control}");
  expect(list.getSelectedKeys()).toEqual({});
});

test("names of built-in members are keys like any other", () => {
  // A plain object inherits the first two names, so a careless lookup would report "constructor"
  // as selected although it never is. "{x}" would be read as a binding if it were not taken
  // literally.
  const list = owned(facetList("Odd", ["constructor", "__proto__", "{x}"]));
  list.getItems()[1].setSelected(true);
  list.getItems()[2].setSelected(true);
  // Feeding the result back in shows that "__proto__" survives as an ordinary entry of the
  // returned object.
  list.setSelectedKeys(list.getSelectedKeys());
  expect(texts(list.getSelectedItems())).toEqual(["__proto__", "{x}"]);
});

test.each([
  ["a group", () => new Filter([new Filter("rank", "GT", 1)], true)],
  ["a plain filter", () => new Filter("rank", "GT", 1)],
])("searches keep %s of the application's across a close", (_kind, createFilter) => {
  const list = owned(facetList("Colour", COLOURS));
  // The application's filter leaves Grey and Blue, so "gr" yields Grey without Green, and an empty
  // search yields those two rather than all four.
  list.getBinding<ListBinding>("items")?.filter([createFilter()], "Control");
  list._search("gr");
  expect(texts(list.getItems())).toEqual(["Grey"]);
  list._fireListCloseEvent();
  list._applySearch();
  list._search("");
  expect(texts(list.getItems())).toEqual(["Grey", "Blue"]);
});

test("has a first-generation OData service search regardless of case", async () => {
  const service = startService();
  const template = owned(new FacetFilterItem({ text: "{Name}" }));
  const list = new FacetFilterList({ enableCaseInsensitiveSearch: true, items: { path: "/Suppliers", template } });
  await next(render(list.setModel(owned(new ODataModel(service.url)))), "updateFinished");
  list._search("O'NEIL");
  await next(list, "updateFinished");
  // Both sides are lowercased, and the quote is doubled as an OData string literal requires:
  // O'NEIL becomes o''neil.
  expect(linesOf(service).at(-1)).toContain("substringof('o''neil',tolower(Name))");
  expect(texts(list.getItems())).toEqual(["O'Neil"]);
});

test("single selection holds one key, and other modes are ignored", () => {
  const list = owned(facetList("Colour", COLOURS, { active: false }));
  // Setting keys also activates the list, and Pink is passed although no item has it.
  list.setSelectedKeys({ Red: "Red", Pink: "Pink" });
  expect(list.getActive()).toBe(true);
  list.setMultiSelect(false).setMode("Delete");
  expect([list.getMode(), list.getSelectedKeys()]).toEqual(["SingleSelectMaster", {}]);
  // With two keys given in single selection the last one wins, and its null text ends up as
  // "Blue".
  list.setSelectedKeys({ Red: "Red", Blue: null });
  expect(list.getSelectedKeys()).toEqual({ Blue: "Blue" });
  expect(list.getSelectedItem()).toBe(list.getItems()[3]);
});

test("reports a search without a binding, and a key without a name", () => {
  const [warnings, errors] = [logged("warning"), logged("error")];
  const list = owned(new FacetFilterList());
  list._search("x");
  list.removeSelectedKey("");
  expect(warnings).toEqual(["No filtering performed"]);
  expect(errors).toEqual(["Both sKey and sText are not defined. At least one must be defined."]);
});

test("a selected value stays so when its count changes, and when the values are loaded again", async () => {
  const list = render(facetList("Colour", COLOURS));
  const model = list.getModel() as JSONModel;
  list.getItems()[1].setSelected(true);
  model.setProperty("/1/count", 7);
  // Every row object is replaced here, so Green can only be found again by its key.
  model.setData(COLOURS.map((text) => ({ text, count: 1 })));
  await expect.poll(() => list.getItems()[1].getSelected()).toBe(true);
  expect(list.getSelectedKeys()).toEqual({ Green: "Green" });
});

test("a clone selects the values of its own keys when they arrive", async () => {
  const list = render(owned(facetList("Colour", [])).clone());
  // The key is set while the list has no items, and must wait for the data.
  list.setSelectedKeys({ Green: "Green" });
  (list.getModel() as JSONModel).setData(COLOURS.map((text) => ({ text })));
  await expect.poll(() => list.getItems()[1].getSelected()).toBe(true);
});

describe("a bound selection", () => {
  const values = (...selected: string[]) => COLOURS.map((text) => ({ text, id: text, on: selected.includes(text) }));
  function boundFacet(multiSelect = true) {
    // The second record lacks Red, so Blue sits at index 3 in one and 2 in the other, and a
    // selection kept by position would show up as wrong.
    const model = new JSONModel({ a: { values: values("Red") }, b: { values: values("Blue").slice(1) } });
    // Text and key differ ("= Red" against "Red"), so that mistaking one for the other fails.
    const template = owned(new FacetFilterItem({ selected: "{on}", text: "= {text}", key: "{id}" }));
    const list = new FacetFilterList({ multiSelect, items: { path: "values", template } });
    render(list.setModel(model).setBindingContext(model.getContext("/a")));
    const stored = (record: string) =>
      (model.getProperty(`/${record}/values`) as ReturnType<typeof values>).filter(({ on }) => on).map(({ id }) => id);
    return { list, model, stored, cached: () => Object.keys(list.getSelectedKeys()) };
  }

  test.each<[string, (list: FacetFilterList, model: JSONModel) => unknown, string[], boolean?]>([
    ["All", (list) => list.removeSelections(true), []],
    ["a removed key", (list) => list.removeSelectedKey("Red"), []],
    ["other keys", (list) => list.setSelectedKeys({ Green: "", Blue: "" }), ["Green", "Blue"]],
    ["a single choice", (list) => list.getItems()[0].setSelected(true), ["Blue"], false],
  ])("that a search hides gives way to %s", async (_kind, change, expected, multiSelect) => {
    const { list, model, stored, cached } = boundFacet(multiSelect);
    list._search("bl");
    change(list, model);
    expect([stored("a"), cached()]).toEqual([expected, expected]);
    // Red's row returns here and must not bring its old selection back with it.
    list._search("");
    await next(list, "updateFinished");
    expect([stored("a"), cached()]).toEqual([expected, expected]);
  });

  test("follows the model and stays with its record", async () => {
    const { list, model, stored, cached } = boundFacet();
    model.setProperty("/a/values", values("Red", "Grey"));
    expect(cached()).toEqual(["Red", "Grey"]);
    // Changing the record must load Blue from the new one without writing to the old one, which
    // keeps Red and Grey.
    list.setBindingContext(model.getContext("/b"));
    await next(list, "updateFinished");
    expect([cached(), stored("a"), stored("b")]).toEqual([["Blue"], ["Red", "Grey"], ["Blue"]]);
  });
});

test("searches do not bring back a filter that the application has removed", () => {
  const list = owned(facetList("Colour", COLOURS));
  const binding = list.getBinding<ListBinding>("items");
  binding?.filter([new Filter("rank", "GT", 1)], "Control");
  list._search("gr");
  list._fireListCloseEvent();
  // The application clears its filter while the list is closed. Had the search restored the
  // earlier one, Green would be missing below.
  binding?.filter([], "Control");
  list._applySearch();
  expect(texts(list.getItems())).toEqual(["Green", "Grey"]);
});

test("clearing the selection reaches a bound value on a page that has not been shown", () => {
  const model = new JSONModel(COLOURS.map((text) => ({ text, on: text === "Blue" })));
  const items = { path: "/", template: owned(new FacetFilterItem({ text: "{text}", selected: "{on}" })) };
  // With two rows per page only Red and Green are shown, so Blue's value has to be cleared without
  // an item for it.
  const list = render(new FacetFilterList({ growingThreshold: 2, items }).setModel(model));
  expect(model.getProperty("/3/on")).toBe(true);
  list.removeSelections(true);
  expect(model.getProperty("/3/on")).toBe(false);
});
