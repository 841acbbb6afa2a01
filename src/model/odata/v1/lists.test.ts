/*
 * Tests the list and tree bindings of the model against a simulated shop service, first on their
 * own and then below real controls. Reads are asynchronous, so a test asks for contexts, waits
 * until the model is idle and asks again. Besides the contexts, the tests compare the request
 * lines that the service has received and the order of the events, because a needless read or a
 * missing event would not show in the data. Each test opens a shop of its own, so changes to the
 * rows do not carry over.
 */
import { describe, expect, it } from "vitest";
import { changesOf, pathsOf } from "../../../../test/support/bindings";
import { recordEvents } from "../../../../test/support/events";
import { click } from "../../../../test/support/input";
import { linesOf } from "../../../../test/support/odata";
import { flush, logged, render } from "../../../../test/support/stage";
import List from "../../../m/list/List";
import StandardListItem from "../../../m/list/items/StandardListItem";
import Panel from "../../../m/panel/Panel";
import Filter from "../../Filter";
import { buildOutline } from "../../fixtures/outline";
import Sorter from "../../Sorter";
import { idle, load, openShop } from "./fixtures/shop";
import type ODataListBinding from "./ODataListBinding";

const EVENTS = ["refresh", "sort", "filter", "dataRequested", "change", "dataReceived"];

/** Registers the binding. The returned function gives its events since the last call, once the model is idle. */
function watch(binding: ODataListBinding): () => Promise<string[]> {
  changesOf(binding);
  const events = recordEvents(binding, ...EVENTS);
  return async () => {
    await idle(binding.oModel);
    // An event with a reason becomes, for example, `refresh: filter`, one without it just
    // `filter`. The splice empties the record, so the next call starts afresh.
    return events.splice(0).map(([name, { reason }]) => (reason ? `${name}: ${reason}` : name));
  };
}

/**
 * The first `getContexts` starts the read, and the second collects what has arrived in the cache
 * by then.
 */
async function readPage(binding: ODataListBinding, start = 0, length = 20): Promise<string[]> {
  binding.getContexts(start, length);
  await idle(binding.oModel);
  return pathsOf(binding.getContexts(start, length));
}

describe("the list binding", () => {
  const [first, second] = ["GET Products?$skip=0&$top=20", "GET Products?$skip=20&$top=20"];
  const [count, inline] = ["GET Products/$count", "&$inlinecount=allpages"];

  // The first page brings 20 of 25 products. With a count the length is 25 at once, and the second
  // read asks for the missing 5 with `$top=5`. Without one, a full page leads to an assumed length
  // of 20 + 20 = 40, and the second read asks for 20 again. `Both` takes its count inline when the
  // service does not support `$count`.
  it.each([
    { countMode: "Inline", supported: true, length: 25, lines: [first + inline, "GET Products?$skip=20&$top=5"] },
    { countMode: "Both", supported: true, length: 25, lines: [count, first, "GET Products?$skip=20&$top=5"] },
    { countMode: "Both", supported: false, length: 25, lines: [first + inline, "GET Products?$skip=20&$top=5"] },
    { countMode: "Request", supported: false, length: 40, lines: [first, second] },
    { countMode: "InlineRepeat", supported: true, length: 40, lines: [first, second] },
  ] as const)("learns the length with $countMode ($supported)", async ({ countMode, supported, length, lines }) => {
    const { model, service } = openShop({}, { products: 25 });
    model.setCountSupported(supported);
    const binding = model.bindList("/Products", null, [], [], { countMode });
    await readPage(binding);
    expect(binding.getLength()).toBe(length);

    // Rows 0 to 19 are there already, so this read starts at 20. Its 5 rows also settle the length
    // where it was only assumed.
    expect(await readPage(binding, 0, 40)).toHaveLength(25);
    expect([binding.getLength(), binding.isLengthFinal()]).toEqual([25, true]);
    expect(linesOf(service)).toEqual(lines);
  });

  it("counts with its filter and custom options alone, and goes on when that fails", async () => {
    const { model, service } = openShop({ defaultCountMode: "Request" });
    const warnings = logged("warning");
    service.fault({ match: "$count", status: 500, body: "Oops" });
    const parameters = { expand: "Category", custom: { a: 1 } };
    const binding = model.bindList("/Products", null, [], new Filter("ID", "GT", 3), parameters);

    expect(await readPage(binding)).toEqual(["/Products(4)", "/Products(5)"]);
    // The count leaves out `$expand`, which cannot change the number of rows, but keeps the custom
    // option, which might. Its failure is logged as a warning, and the page is still read.
    expect(linesOf(service)).toEqual([
      "GET Products/$count?$filter=ID gt 3&a=1",
      `${first}&$filter=ID gt 3&$expand=Category&a=1`,
    ]);
    expect(warnings).toEqual(["Request for $count failed: HTTP request failed, 500, Internal Server Error, Oops"]);
  });

  it("waits for the metadata, and gives up a pending page for a new order", async () => {
    const { model } = openShop({ loadMetadataAsync: true });
    const binding = model.bindList("/Products");
    const events = watch(binding);
    expect(binding.initialize().sort([], true)).toBe(false);
    await model.oMetadata.loaded();
    // The sort comes while this page is on its way. The page's `dataRequested` is still matched by
    // a `dataReceived`, but no `change` stands between them, as its rows are in the old order.
    expect(binding.getContexts(0, 2).dataRequested).toBe(true);
    expect(binding.sort(new Sorter("ID", true), true)).toBe(true);

    expect(await readPage(binding, 0, 2)).toEqual(["/Products(5)", "/Products(4)"]);
    expect((await events()).join()).toBe(
      "refresh: refresh,dataRequested,dataReceived,refresh: sort,sort,dataRequested,change: sort,dataReceived",
    );
  });

  it("joins the two kinds of filters", () => {
    const { model } = openShop();
    const binding = model.bindList("/Products", null, [], new Filter("ID", "GT", 1));
    const written = () => binding.sFilterParams && decodeURIComponent(binding.sFilterParams);

    // Filters given to `filter` without a type are joined by `and` with those from the creation of
    // the binding. After `_initSortersFilters` the same two conditions stand in one group, joined
    // by `or` as they concern the same property. Emptying the `Application` filters then removes
    // both.
    binding.filter(new Filter("ID", "LT", 4));
    expect(written()).toBe("$filter=(ID lt 4) and (ID gt 1)");
    binding._initSortersFilters();
    expect(written()).toBe("$filter=(ID lt 4 or ID gt 1)");
    binding.filter([], "Application");
    expect(written()).toBeUndefined();
  });

  it("pretends a load when the count shows that there is nothing to read", async () => {
    const { model, service } = openShop({ defaultCountMode: "Request" });
    const binding = model.bindList("/Products");
    const [events, received] = [watch(binding), recordEvents(binding, "dataReceived")];
    binding.filter(new Filter("ID", "GT", 9)).getContexts(0, 20);
    // No page is requested here, so the test waits for the `dataReceived` event itself.
    await expect.poll(() => received).toHaveLength(1);

    expect(await events()).toEqual(["refresh: filter", "filter", "dataRequested", "change: filter", "dataReceived"]);
    expect(linesOf(service)).toEqual(["GET Products/$count?$filter=ID gt 9"]);
  });

  // The second answer succeeds, but its entry has no `__metadata` and so no key for a context.
  // Both cases must end with a final length of 0, or the list would go on asking.
  it.each([{ status: 500 }, { body: '{"d":{"results":[{"ID":1}]}}' }])("is empty for good after %j", async (fault) => {
    logged("error");
    const { model, service } = openShop();
    service.fault({ match: "GET Products", ...fault });
    const binding = model.bindList("/Products");
    const events = watch(binding);

    expect(await readPage(binding)).toEqual([]);
    expect(await events()).toEqual(["dataRequested", "change: change", "dataReceived"]);
    expect([binding.getLength(), binding.isLengthFinal()]).toEqual([0, true]);
  });

  it("takes changed values for a change, but not additional ones", async () => {
    const { model, service } = openShop();
    const binding = model.bindList("/Products", null, [], [], { select: "ID,Name" });
    const events = watch(binding);
    await readPage(binding);
    await events();

    // This read brings all properties, more than the selected `ID` and `Name`. The selected values
    // stay the same, so the binding keeps quiet.
    await load(model, "/Products");
    expect(await events()).toEqual([]);
    service.change("Products(2)", { Name: "New" });
    // A change that arrives during the suspension is held back and reported by `resume`.
    binding.suspend();
    await load(model, "/Products");
    expect(await events()).toEqual([]);
    binding.resume();
    expect(await events()).toEqual(["change: change"]);
  });

  it("follows its context, and reads a collection that came expanded only to filter it", async () => {
    const { model, service } = openShop();
    await load(model, "/Categories(2)?$expand=Products");
    const [plain, filtered] = [[], [new Filter("ID", "GT", 2)]].map((filters) =>
      model.bindList("Products", null, [], filters),
    );
    expect(await readPage(plain)).toEqual([]);

    // Category 2 came with its products, so the plain binding needs no request and the count of
    // lines stays at 1. The filtered one asks the service, which leaves product 4 of 2 and 4.
    // Category 1 was not expanded, so its three products have to be read.
    for (const binding of [plain, filtered]) binding.setContext(model.getContext("/Categories(2)"));
    expect(await readPage(plain)).toEqual(["/Products(2)", "/Products(4)"]);
    expect(linesOf(service)).toHaveLength(1);
    expect(await readPage(filtered)).toEqual(["/Products(4)"]);
    plain.setContext(model.getContext("/Categories(1)"));
    expect(await readPage(plain)).toHaveLength(3);
  });
});

describe("with controls", () => {
  const createList = (path: string, growing = false) =>
    new List({
      growing,
      growingThreshold: 4,
      items: { path, template: new StandardListItem({ title: "{Name}", type: "Active" }) },
    });
  // Takes the number from the end of a title: `Product 1` gives ` 1`, trimmed to `1`, and `Product
  // 12` gives `12`.
  const titlesOf = (list: List) =>
    (list.getItems() as StandardListItem[]).map((item) => item.getTitle().slice(-2).trim());

  /** The busy indicator swallows clicks, and outlasts the rendering of the items by a moment. */
  async function readyForInput(list: List): Promise<void> {
    await expect.poll(() => list.getItems().length > 0 && !list.getBusy()).toBe(true);
    flush();
  }

  it("grows page by page, shows the total, and follows a sort, a search and changes", async () => {
    const { model } = openShop({}, { products: 12 });
    const list = render(createList("/Products", true).setModel(model));
    const binding = list.getBinding("items") as ODataListBinding;
    const shows = (titles: string) => expect.poll(() => titlesOf(list).join()).toBe(titles);

    await shows("1,2,3,4");
    await readyForInput(list);
    await click(list.getDomRef("trigger"));
    await shows("1,2,3,4,5,6,7,8");
    expect(list.getGrowingInfo()).toEqual({ actual: 8, total: 12 });

    // The sort takes the list back from 8 items to its first page of 4.
    binding.sort(new Sorter("ID", true));
    await shows("12,11,10,9");
    // `t 1` matches `Product 1`, `Product 10`, `Product 11` and `Product 12`. The new `Product 13`
    // matches too and comes first in the descending order.
    binding.filter(new Filter("Name", "Contains", "t 1"));
    await shows("12,11,10,1");
    model.remove("/Products(11)");
    await shows("12,10,1");
    model.create("/Products", { Name: "Product 13" });
    await shows("13,12,10,1");
    binding.filter(new Filter("Name", "Contains", "none"));
    await shows("");
  });

  it("shows a pressed item's details with their nested list, and an edit in both", async () => {
    const { model, service } = openShop();
    const [master, nested] = [createList("/Categories"), createList("Products")];
    const detail = new Panel({ headerText: "{Name}", content: [nested] });
    master.attachItemPress((event) => {
      detail.bindElement(event.getParameter("listItem")!.getBindingContext()!.getPath(), { expand: "Products" });
    });
    for (const control of [master, detail]) render(control.setModel(model));
    await readyForInput(master);

    await click(master.getItems()[1]);
    await expect.poll(() => titlesOf(nested)).toEqual(["2", "4"]);
    // The first line, the read of the master list, is skipped. The nested list sends no request of
    // its own, because the panel's read has expanded its products.
    expect(linesOf(service).slice(1)).toEqual(["GET Categories(2)?$expand=Products"]);

    // The header is bound to `Name`, so setting it edits the category in the model. After the
    // submit, the service and the master list must both show the new name, and the nested list
    // must keep its items.
    detail.setHeaderText("Gear 77");
    model.submitChanges();
    await idle(model);
    expect([service.rows("Categories")[1].Name, titlesOf(master)[1]]).toEqual(["Gear 77", "77"]);
    expect(titlesOf(nested)).toEqual(["2", "4"]);
  });
});

describe("the tree binding", () => {
  const navigation = { Categories: "Products" };

  it("reads level by level, filters its roots and follows changes", async () => {
    const { model, service } = openShop();
    const tree = model.bindTree("/Categories", null, [], { navigation });
    const changes = changesOf(tree);
    // As with lists, the first call starts the read and the second returns its result. `get` is a
    // function so that it can run twice.
    const read = async (get: () => { getPath(): string }[]) => {
      get();
      await idle(model);
      return get().map((context) => context.getPath());
    };
    const tools = model.getContext("/Categories(2)");

    expect(await read(() => tree.getRootContexts())).toEqual(["/Categories(1)", "/Categories(2)"]);
    // The answer comes from `navigation` without a request: it leads on from `Categories`, but has
    // no entry for `Products`.
    expect([tree.hasChildren(tools), tree.hasChildren(model.getContext("/Products(1)"))]).toEqual([true, false]);
    expect(linesOf(service)).toHaveLength(1);
    expect(await read(() => tree.getNodeContexts(tools))).toEqual(["/Products(2)", "/Products(4)"]);

    model.remove("/Products(2)");
    expect(await read(() => tree.getNodeContexts(tools))).toEqual(["/Products(4)"]);
    tree.filter(new Filter("Name", "EQ", "Food"));
    expect(await read(() => tree.getRootContexts())).toEqual(["/Categories(1)"]);
    expect(changes).toEqual(["change", "change", "refresh", "change", "filter", "change"]);
  });

  it("fills a tree aggregation", async () => {
    const spec = { path: "/Categories", parameters: { navigation } };
    expect(await buildOutline(openShop().model, spec, "ID")).toBe("1(1 3 5) 2(2 4)");
  });

  // With the root node shown, the category itself is the only root. Otherwise its two products
  // take that place. One request is enough for both, as the products come expanded with the
  // category.
  it.each([
    [true, ["/Categories(2)"]],
    [false, ["/Products(2)", "/Products(4)"]],
  ])("starts at one entity (shown: %s), with what came expanded", async (displayRootNode, roots) => {
    const { model, service } = openShop();
    const tree = model.bindTree("/Categories(2)", null, [], { navigation, displayRootNode, expand: "Products" });
    const changes = changesOf(tree);
    expect(tree.getRootContexts()).toEqual([]);
    await idle(model);

    expect(pathsOf(tree.getRootContexts())).toEqual(roots);
    expect([tree.getChildCount(), changes.length, linesOf(service).length]).toEqual([roots.length, 1, 1]);
  });
});
