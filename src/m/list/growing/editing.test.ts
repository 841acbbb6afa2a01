/*
 * Checks that growing lists and tables carry focus, half-typed input, groups and merged cells
 * through changes of their data. A test builds its own model, shows the control, focuses or types
 * as a user would, changes entries, and then compares what the page shows. Table tests start with
 * `editableTable`, which returns once the first rows are there; the others render a `List`
 * themselves. Pending rendering is applied by `flush`, so it stands between a change and a look at
 * the page wherever the result is not there at once.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { next } from "../../../../test/support/events";
import { HeldService } from "../../../../test/support/heldService";
import { click, keys } from "../../../../test/support/input";
import { flush, owned, render } from "../../../../test/support/stage";
import type { SettingsOf } from "../../../base/classes";
import { parseXML } from "../../../kit/xml";
import type Context from "../../../model/Context";
import JSONModel from "../../../model/json/JSONModel";
import type Model from "../../../model/Model";
import * as v1 from "../../../model/odata/v1/fixtures/shop";
import ODataModel from "../../../model/odata/v2/ODataModel";
import * as v2 from "../../../model/odata/v2/fixtures/shop";
import Sorter from "../../../model/Sorter";
import Float from "../../../model/type/Float";
import XMLModel from "../../../model/xml/XMLModel";
import Input from "../../input/Input";
import Popover from "../../popover/Popover";
import type ColumnListItem from "../../table/ColumnListItem";
import { column, picture, row, table } from "../../table/fixtures/tables";
import { shownRows } from "../fixtures/lists";
import StandardListItem from "../items/StandardListItem";
import List from "../List";

/**
 * Two inputs per row fix the indexes used with `fieldsOf`: row r has its fields at 2r and 2r + 1,
 * so index 6 is the first field of the fourth row.
 */
const inputRow = (first = "Name", second = "Note") =>
  row([new Input({ value: `{${first}}` }), new Input({ value: `{${second}}` })]);
const products = () => new JSONModel({ Products: ["a", "b", "c"].map((Name) => ({ Name, Note: "" })) });
/**
 * Queries the page anew on each call, in document order, so an index means the position after the
 * latest rendering and not a certain row.
 */
const fieldsOf = (list: Pick<List, "$">) => list.$().find("input").toArray();

/**
 * `items` is spread last into the binding and so can replace path and template; `settings` can
 * turn `growing` off, but cannot replace `items`.
 */
async function editableTable(model: Model, items: object = {}, settings: SettingsOf<"qel.m.Table"> = {}) {
  const shown = table({
    growing: true,
    ...settings,
    items: { path: "/Products", template: owned(inputRow()), ...items },
  });
  // Listens before the model is set, since a model with local data may finish the update during
  // the next line, and the wait would then never end.
  const finished = next(shown, "updateFinished");
  render(shown.setModel(model));
  await finished;
  flush();
  return shown;
}

describe("a row of a growing table stays while the user edits its entry", () => {
  const twoWay = { useBatch: false, defaultBindingMode: "TwoWay" } as const;
  const markup = "<r><e><Name>a</Name><Note/></e><e><Name>b</Name><Note/></e></r>";
  const merging = () => ({
    columns: [column("A", { mergeDuplicates: true, mergeFunctionName: "getValue" }), column("B")],
  });

  // Models and columns come from functions, so each case creates its own inside its test.
  // `template: undefined` removes the default template and leaves the factory as the only source
  // of rows.
  it.each<[string, () => Model | Promise<Model>, object?, (() => object)?]>([
    ["JSON", products],
    ["XML", () => new XMLModel(parseXML(markup)), { path: "/r/e" }],
    ["first-generation OData", () => v1.openShop(twoWay).model],
    ["second-generation OData", async () => (await v2.openShop(twoWay)).model],
    ["a factory", products, { template: undefined, factory: () => inputRow() }],
    ["a sorter that moves it", products, { sorter: new Sorter("Name") }],
    ["groups that it leaves", products, { sorter: new Sorter("Name", false, true) }],
    ["groups that stay", products, { sorter: new Sorter("Other", false, () => "all") }],
    ["merged cells", products, {}, merging],
  ])("with %s", async (_kind, createModel, items, settings) => {
    const shown = await editableTable(await createModel(), items, settings?.());
    // In grouped cases the first item is a group header without a binding context, hence the
    // search for the first item that has one.
    const edited = shown.getItems().find((item) => item.getBindingContext()) as ColumnListItem;
    const count = fieldsOf(shown).length;
    fieldsOf(shown)[0].select();
    // Tab commits "z" and moves on to Note. With the sorter by name, the row thereby goes from
    // first to last place while the focus is inside it.
    await keys("z{Tab}");
    flush();
    await keys("{Control>}a{/Control}note{Enter}");
    flush();

    const context = edited.getBindingContext();
    expect([context?.getProperty("Name"), context?.getProperty("Note")]).toEqual(["z", "note"]);
    // Looks the field up through the row object from before the edit: a replacement row with equal
    // content would fail here. The unchanged count shows that no row was lost or doubled.
    expect([document.activeElement, fieldsOf(shown).length]).toEqual([fieldsOf(edited)[1], count]);
  });

  it.each([
    ["first", async () => v1.openShop(twoWay).model],
    ["second", async () => (await v2.openShop(twoWay)).model],
  ])("on its second page, through a refresh of the %s OData generation", async (_kind, createModel) => {
    const model = await createModel();
    const shown = await editableTable(model, {}, { growingThreshold: 2 });
    // With a threshold of 2, the second page brings the table to four rows, which field 6 needs.
    shown._oGrowingDelegate?.requestNewPage();
    await next(shown, "updateFinished");
    fieldsOf(shown)[6].select();
    // Typed without Tab or Enter, so "half" exists only in the field and would be lost with the
    // row.
    await keys("half");
    model.refresh();
    await next(shown, "updateFinished");
    flush();
    expect([document.activeElement, fieldsOf(shown)[6].value]).toEqual([fieldsOf(shown)[6], "half"]);
  });

  it("although others push it several pages down an OData list", async () => {
    const { service, model } = await v2.openShop(twoWay);
    // Starts with a single row. The two renamed products then sort before it, and the table has to
    // show three rows despite the threshold of 1 to keep the edited one.
    const shown = await editableTable(model, { sorter: new Sorter("Name") }, { growingThreshold: 1 });
    fieldsOf(shown)[0].select();
    await keys("half");
    service.change("Products(3)", { Name: "A" });
    service.change("Products(4)", { Name: "B" });
    model.refresh();
    await next(shown, "updateFinished");
    flush();
    expect(fieldsOf(shown).map(({ value }) => value)).toEqual(["A", "", "B", "", "half", ""]);
    expect(document.activeElement).toBe(fieldsOf(shown)[4]);
  });

  it("and moves below the header of its new group", async () => {
    const template = owned(row([new Input({ value: "{Name}" }), "{Name}"]));
    const shown = await editableTable(products(), { template, sorter: new Sorter("Name", false, true) });
    fieldsOf(shown)[0].select();
    await keys("c{Enter}");
    // The input's cell is blank in the picture. Header "a" has gone with its only row, and group
    // "c" now holds two rows.
    await expect.poll(() => picture(shown)).toEqual(["A|B", "b", "|b", "c", "|c", "|c"]);
  });

  it("also if the entry moves past others as the focused one goes", async () => {
    const model = new JSONModel({ Products: ["a", "b", "c"].map((Name, index) => ({ Name, Note: index })) });
    const note = new Input({ value: { path: "Note", type: new Float() } });
    const shown = await editableTable(model, { template: owned(row([note])) });
    await click(fieldsOf(shown)[2]);
    // Ends in the letter O, so `Float` cannot parse it: the text stays in the field while the
    // model keeps 2.
    await keys("{Control>}a{/Control}12O");
    await click(fieldsOf(shown)[0]);
    // Puts the same objects back in another order. The focused entry "a" goes, and "c" moves from
    // third to first place with its unparsed text.
    const [, b, c] = model.getProperty("/Products") as unknown[];
    model.setProperty("/Products", [c, b]);
    flush();
    expect(fieldsOf(shown).map((field) => (field as HTMLInputElement).value)).toEqual(["12O", "1"]);
  });

  it("is not handed to a stranger, however alike", async () => {
    // The entries have equal content, so the data alone cannot tell the removed one from those
    // that move up.
    const model = new JSONModel({ Products: [{ Name: "" }, { Name: "" }, { Name: "" }] });
    const shown = await editableTable(model, {}, { growingThreshold: 2 });
    fieldsOf(shown)[0].select();
    await keys("half");
    model.setProperty("/Products", model.getData().Products.slice(1));
    expect(fieldsOf(shown).map(({ value }) => value)).toEqual(["", "", "", ""]);
  });
});

describe("a growing list whose entry changes", () => {
  it("asks its factory for a new row, which may show the data without bindings", () => {
    const model = products();
    // Reads the name once, without a binding, so "z" can appear only if the factory runs again,
    // even though the old row has the focus.
    const factory = (_id: string, context: Context) =>
      new StandardListItem({ title: String(context.getProperty("Name")) });
    const list = render(new List({ growing: true, items: { path: "/Products", factory } }).setModel(model));
    list.getItems()[1].focus();
    model.setProperty("/Products/1/Name", "z");
    expect(shownRows(list)).toEqual(["a", "z", "c"]);
  });

  it.each([false, true])("passes the focus on when the entry is gone (grouped: %s)", (grouped) => {
    const model = products();
    const template = owned(new StandardListItem({ title: "{Name}" }));
    const items = { path: "/Products", template, sorter: new Sorter("Name", false, grouped) };
    const list = render(new List({ growing: true, items }).setModel(model));
    // Ungrouped, index 1 is entry "b"; grouped, it is "a", right after its header. The slice below
    // leaves only "c", so the focused row goes in both cases.
    list.getItems()[1].focus();
    model.setProperty("/Products", model.getData().Products.slice(2));
    flush();
    expect(list.getDomRef()?.contains(document.activeElement)).toBe(true);
  });

  it.each([true, false])("merges its cells anew (growing: %s)", async (growing) => {
    const model = products();
    const columns = [column("A", { mergeDuplicates: true })];
    const shown = await editableTable(model, { template: owned(row(["{Name}"])) }, { columns, growing });
    model.setProperty("/Products/1/Name", "a");
    flush();
    // The quotation mark stands for a cell merged with the equal one above it.
    expect(picture(shown)).toEqual(["A", "a", '"', "c"]);
    // Changes only the first row, yet the second must show its own "a" again because it no longer
    // has an equal above.
    model.setProperty("/Products/0/Name", "z");
    flush();
    expect(picture(shown)).toEqual(["A", "z", "a", "c"]);
  });

  it("copes with new rows that write to the model", () => {
    const model = products();
    const factory = (_id: string, context: Context) => {
      // Writes to the model while the list is still creating rows, which can start another update
      // inside the running one. The condition ends this: once named, an entry is not written
      // again.
      if (context.getProperty("Name") === "") model.setProperty("Name", "new", context);
      return new StandardListItem({ title: "{Name}" });
    };
    const list = render(new List({ growing: true, items: { path: "/Products", factory } }).setModel(model));
    model.setProperty("/Products", [{ Name: "" }, ...model.getData().Products, { Name: "" }]);
    flush();
    expect(shownRows(list)).toEqual(["new", "a", "b", "c", "new"]);
  });

  it("keeps its popover open when the user ticks a row", async () => {
    const template = owned(new StandardListItem({ title: "{Name}", selected: "{done}" }));
    const list = new List({ growing: true, mode: "MultiSelect", items: { path: "/Products", template } });
    const popover = owned(new Popover({ content: [list], placement: "Bottom" })).setModel(products());
    const opened = next(popover, "afterOpen");
    popover.openBy(render(new List()));
    await opened;
    // Collected once, so each later click also needs its row to have outlived the updates that
    // earlier ticks caused.
    const items = list.getItems();
    for (const item of items) await click(item.getModeControl());
    expect([popover.isOpen(), list.getSelectedItems().length]).toEqual([true, 3]);
  });
});

it("the focus passes from the trigger to the first row of the last page", async () => {
  const shown = await editableTable(products(), {}, { growingThreshold: 2 });
  shown.getDomRef("trigger")!.focus();
  await keys("{Enter}");
  // Two of three rows are shown at first. Enter loads the last one, after which nothing is left to
  // load, and the focus has to go to the new row at index 2.
  await expect.poll(() => document.activeElement).toBe(shown.getItems()[2].getDomRef());
});

it("the focus stays with its row while a service sends the list again in pages, with a new entry before that", async () => {
  const service = new HeldService({ products: 2, pageSize: 2 });
  onTestFinished(() => void vi.unstubAllGlobals());
  const model = new ODataModel(service.url, { useBatch: false, defaultCountMode: "Inline" });
  const items = { path: "/Products", template: owned(new StandardListItem({ title: "{Name}" })) };
  const list = render(new List({ growing: true, items }).setModel(model));
  // `waitFor` repeats the callback until the count fits. Each try lets at most one answer through
  // and renders it, so the list also passes through the states between pages.
  const answerUntil = (count: number) =>
    vi.waitFor(() => {
      if (!service.isQuiet) service.answer();
      flush();
      expect(list.getItems()).toHaveLength(count);
    });
  await answerUntil(2);
  list.getItems()[1].focus();
  // The new entry takes index 1 and pushes the focused one to index 2. With pages of two, the
  // first answer after the refresh lacks the focused entry, which comes only with the second.
  service.rows.splice(1, 0, { ID: 3, Name: "New" });
  model.refresh();
  await answerUntil(3);
  expect(document.activeElement).toBe(list.getItems()[2].getDomRef());
});
