/*
 * Drives list, context and property bindings of an `ODataModel` against a simulated service, and
 * checks what they report and what they ask for. A test usually opens a shop with some entities
 * cached, attaches a binding, acts on the model or the binding, and waits with `idle` before it
 * compares. The recorded events show what a control would notice, and the recorded requests and
 * batches show what it cost. Faults that are set on the service must be in place before the step
 * that they are to hit. `show` stands in for a control, so the rows it holds are those of the
 * latest event.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { changesOf, pathsOf } from "../../../../test/support/bindings";
import { namesFired } from "../../../../test/support/events";
import { batchesOf, lineOf, MODES, requestsOf, startService } from "../../../../test/support/odata";
import { logged, owned } from "../../../../test/support/stage";
import type { Fault } from "../../../../test/services/odata/protocol";
import type Binding from "../../Binding";
import Filter from "../../Filter";
import type { ContextList } from "../../ListBinding";
import Sorter from "../../Sorter";
import ODataFilter from "../Filter";
import { idle, openShop, openShopWith, sent } from "./fixtures/shop";
import type ODataListBinding from "./ODataListBinding";
import ODataModel from "./ODataModel";

beforeEach(() => {
  logged("fatal");
  logged("error");
  logged("warning");
});

/**
 * The returned array is live: later events are appended to it, so a test can keep it and look
 * again after each step. The change listener pushes into the same array, which keeps the order
 * between "change" and the other three names.
 */
function watch(binding: Binding): string[] {
  const events = namesFired(binding, "refresh", "dataRequested", "dataReceived");
  binding.attachChange(() => events.push("change"));
  return events;
}

/** Reads a list as a control does: whenever it is told to. */
function show(binding: ODataListBinding, length?: number) {
  // `ids` is a function because `contexts` is replaced on each update; a plain array would keep
  // the rows of the first one. `watch` comes before the listeners below, so an event is noted
  // before the rows are read because of it.
  const view = { binding, events: watch(binding), contexts: [] as ContextList, ids: () => view.contexts.map(idOf) };
  const update = () => (view.contexts = binding.getContexts(0, length));
  binding.attachRefresh(update);
  binding.attachChange(update);
  // Comes last, because a list whose data is cached already fires during this call. Listeners that
  // are attached later would miss that and leave the rows empty.
  binding.initialize();
  return view;
}

const idOf = (context: ContextList[number]): unknown => context.getProperty("ID");

describe("a list", () => {
  test("starts when the metadata arrives, and announces its data once", async () => {
    const service = startService();
    const model = owned(new ODataModel(service.url));
    const parameters = { expand: "Category", custom: { x: "1" } };
    const view = show(
      model.bindList("/Products", null, new Sorter("ID", true), new Filter("ID", "LT", 5), parameters),
      2,
    );
    // The model has just been made and its metadata is still on the way, so initializing may
    // neither fire nor read anything yet.
    expect(view.events).toEqual([]);

    await expect.poll(() => view.events).toEqual(["refresh", "dataRequested", "change", "dataReceived"]);
    // The filter leaves the products 1 to 4. In descending order the window of two holds 4 and 3,
    // while the length comes from the count and is 4.
    expect([view.ids(), view.binding.getLength()]).toEqual([[4, 3], 4]);
    const query = "$orderby=ID desc&$filter=ID lt 5&$expand=Category&x=1";
    // Count and rows share one batch. The count takes the filter and the custom option, but
    // neither the order nor the expand, as these do not alter a number.
    expect(batchesOf(service)).toEqual([
      ["GET Products/$count?$filter=ID lt 5&x=1", `GET Products?$skip=0&$top=2&${query}`],
    ]);
    // A download is meant for the whole list, so its address has the order, filter and expand of
    // the binding but no `$skip` or `$top`.
    expect(decodeURI(view.binding.getDownloadUrl("json")!)).toBe(`${service.url}/Products?$format=json&${query}`);
  });

  // The columns are the mode, the length after two pages, whether that is final, and how many
  // requests had an inline count. Five products exist and two pages of two bring only four.
  // Without a count the binding can give no more than an estimate, 6 in the mode None.
  // InlineRepeat asks again with each page, hence 2, and does not take its length for final
  // either.
  test.each([
    ["Request", 5, true, 0],
    ["Inline", 5, true, 1],
    ["InlineRepeat", 7, false, 2],
    ["Both", 5, true, 1],
    ["None", 6, false, 0],
  ] as const)("learns its length in the count mode %s", async (countMode, length, isFinal, inlineCounts) => {
    const { service, model } = await openShop({ defaultCountMode: countMode });
    const binding = model.bindList("/Products").initialize();
    for (const start of [0, 2]) {
      binding.getContexts(start, 2);
      await idle(model);
    }
    expect([binding.getLength(), binding.isLengthFinal()]).toEqual([length, isFinal]);
    expect(requestsOf(service).filter(({ url }) => url.includes("$inlinecount"))).toHaveLength(inlineCounts);

    // The page from 4 asks for two rows and gets one. A short page marks the end, so the length is
    // 4 + 1 = 5 and final, whatever the mode had made of it before.
    binding.getContexts(4, 2);
    await idle(model);
    expect([binding.getLength(), binding.isLengthFinal()]).toEqual([5, true]);
  });

  // The window has 20 rows, and the threshold is added on both sides as far as there are rows. At
  // 500 with nothing loaded this gives 500 - 100 = 400 and 100 + 20 + 100 = 220 rows. Loaded rows
  // are left out: with 120 to 219 there, the window at 150 lacks only rows before it, 100 of them
  // from 20. A length of 0 means that nothing has to be read.
  test.each([
    { loaded: [0, 0], start: 0, threshold: 100, section: [0, 120] },
    { loaded: [0, 120], start: 0, threshold: 100, section: [20, 0] },
    { loaded: [0, 120], start: 20, threshold: 100, section: [120, 100] },
    { loaded: [0, 15], start: 10, threshold: 0, section: [15, 15] },
    { loaded: [0, 0], start: 500, threshold: 100, section: [400, 220] },
    { loaded: [120, 220], start: 150, threshold: 100, section: [20, 100] },
  ])("with $loaded loaded, the window at $start needs $section", async ({ loaded, start, threshold, section }) => {
    const binding = (await openShop()).model.bindList("/Products");
    // Fills the keys directly instead of loading them, so the section depends on nothing but the
    // ranges in the table. Indexes below the start stay holes, which is how rows that are not
    // loaded look.
    for (let index = loaded[0]; index < loaded[1]; index++) binding.aKeys[index] = `Products(${index})`;
    const { startIndex, length } = binding.calculateSection(start, 20, threshold, binding._getContexts(start, 20));
    expect([startIndex, length]).toEqual(section);
  });

  test("tells what a reload has changed in its window, and ignores what lies outside it", async () => {
    const { service, model } = await openShop();
    const view = show(model.bindList("/Products"), 3);
    await idle(model);
    model.refresh();
    // While the reload is under way the old rows are handed out with `dataRequested` and without a
    // `diff`. The empty `diff` that follows is a different answer: the data has arrived and
    // nothing has changed.
    expect([view.contexts.dataRequested, view.contexts.diff]).toEqual([true, undefined]);
    await idle(model);
    expect(view.contexts.diff).toEqual([]);

    model.remove("/Products(2)");
    await idle(model);
    // The window goes from 1, 2, 3 to 1, 3, 4. The steps apply one after the other: deleting index
    // 1 leaves 1, 3, and the insertion at index 2 then adds 4. The second index therefore counts
    // in the shortened list.
    expect(view.contexts.diff).toEqual([
      { type: "delete", index: 1 },
      { type: "insert", index: 2 },
    ]);

    // Neither a read of the same collection by somebody else nor a change to an entity of another
    // type concerns this list. The last batch holds just those two requests, so the list has not
    // been read again.
    const changes = changesOf(view.binding);
    model.read("/Products");
    model.update("/Categories(1)", { Name: "Drinks" }, {});
    await idle(model);
    expect([changes, batchesOf(service).at(-1)]).toEqual([[], [["MERGE Categories(1)"], "GET Products"]]);
  });

  test("counts again after a filter but not after a sort, and pretends to load what it knows to be empty", async () => {
    const { service, model } = await openShop();
    const view = show(model.bindList("/Products"), 2);
    const reasons = changesOf(view.binding);
    await idle(model);
    expect(view.binding.sort(new Sorter("ID", true), true)).toBe(true);
    await idle(model);
    expect(view.ids()).toEqual([5, 4]);
    view.binding.filter(new Filter("ID", "GT", 9));
    await idle(model);

    view.binding.sort();
    await expect.poll(() => reasons).toEqual(["change", "sort", "filter", "sort"]);
    // The first load has a count and rows, the sort has rows only since an order cannot alter the
    // length, and the filter has both again. The last sort adds no batch, because no product has
    // an ID above 9 and an empty list has nothing to read.
    expect(batchesOf(service).map((parts) => parts?.length)).toEqual([2, 1, 2]);
    // Although nothing was sent, the events of a load still end properly. A control that shows
    // itself busy until "dataReceived" would otherwise stay so.
    expect(view.events.at(-1)).toBe("dataReceived");
  });

  test("uses an expanded collection as it is, unless it has filters", async () => {
    const { service, model } = await openShopWith("/Categories?$expand=Products");
    const [food, tools] = [1, 2].map((id) => model.getContext(`/Categories(${id})`));
    const plain = show(model.bindList("Products", food));
    const filtered = show(model.bindList("Products", null, null, new Filter("ID", "GT", 2)));
    // There is no wait before this line: the rows come from the cached category during
    // `initialize`.
    expect(plain.ids()).toEqual([1, 3, 5]);
    for (const view of [plain, filtered]) view.binding.setContext(tools);
    await idle(model);

    // Moving to the other category brings 2 and 4. The plain list reports just a change for it,
    // without the events of a load, whereas the filtered one has the service apply its filter and
    // keeps only 4.
    expect([plain.events, plain.ids(), filtered.ids()]).toEqual([["change", "change"], [2, 4], [4]]);
    // One request is the opening read of the categories, the other two are the count and the rows
    // of the filtered list.
    expect(requestsOf(service)).toHaveLength(3);
  });

  test("leaves a removed entity out of an expanded collection", async () => {
    const { model } = await openShopWith("/Categories?$expand=Products");
    model.remove("/Products(3)");
    await idle(model);
    // The category was expanded with 1, 3 and 5 before the removal. The list is made only
    // afterwards, so it has to pass over the removed entity when it takes its keys from the
    // parent.
    expect(show(model.bindList("Products", model.getContext("/Categories(1)"))).ids()).toEqual([1, 5]);
  });

  test("does not let a load for its former context into an expanded collection", async () => {
    const { model } = await openShopWith("/Categories(2)?$expand=Products");
    // The first category is not cached, only the second one is, so the list has to start a load
    // here. Its answer would bring three rows.
    const view = show(model.bindList("Products", model.getContext("/Categories(1)")));
    await sent(model);
    // By now the request has left and can still be answered. The rows and the length must both
    // stay those of the second category, 2 and 4, and not grow to the former one's length of 3.
    view.binding.setContext(model.getContext("/Categories(2)"));
    await idle(model);
    expect([view.ids(), view.binding.getLength()]).toEqual([[2, 4], 2]);
  });

  describe.each(MODES)("that loads $mode", ({ useBatch }) => {
    test.each([false, true])("ends with its rows after a failed load (fault tolerant: %s)", async (faultTolerant) => {
      const { service, model } = await openShop({ useBatch });
      const view = show(model.bindList("/Products", null, null, null, { faultTolerant }), 2);
      await idle(model);
      // The first two rows are there, so the larger window asks only for what follows them, and
      // just that request fails.
      service.fault({ match: "$skip=2", status: 500 });
      view.binding.getContexts(0, 4);
      await idle(model);
      // The list ends at the rows that it has, with a final length of 2 although the count had
      // said 5. With the old length, a control would go on asking for rows that do not come. The 3
      // requests are the count, the first page and the failed one.
      expect([view.ids(), view.binding.getLength(), view.binding.isLengthFinal()]).toEqual([[1, 2], 2, true]);
      expect([view.events.at(-1), requestsOf(service).length]).toEqual(["dataReceived", 3]);
    });

    test("keeps its rows if only the first page of a refresh arrives", async () => {
      const { service, model } = await openShop({ useBatch });
      const view = show(model.bindList("/Products"));
      await idle(model);
      const results = [{ __metadata: { uri: `${service.url}/Products(1)` }, ID: 1 }];
      // The refreshed first page has a single row and a link to more. The list goes on at
      // `$skip=1`, after the number of rows it received, and does not use the `$skiptoken` of the
      // link.
      const body = JSON.stringify({ d: { results, __next: `${service.url}/Products?$skiptoken=1` } });
      service.fault({ match: "$skip=0", status: 200, headers: { "Content-Type": "application/json" }, body });
      service.fault({ match: "$skip=1", status: 500 });
      model.refresh();
      await idle(model);
      // Since the second page fails, the refresh is incomplete. Taking over its one row would
      // shrink the list from five rows to one.
      expect([view.ids(), requestsOf(service).at(-1)?.url]).toEqual([
        [1, 2, 3, 4, 5],
        expect.stringContaining("$skip=1"),
      ]);
    });

    test("is not disturbed by the load that a newer one has replaced", async () => {
      const { model } = await openShop({ useBatch });
      const view = show(model.bindList("/Products", null, null, null, { faultTolerant: true }), 2);
      const states: unknown[] = [];
      // Notes the length at the end of each load, but only if it is final. If the replaced load
      // counted as a failed one, the list would end at the rows it had by then, which is none, and
      // 0 would appear here.
      view.binding.attachDataReceived(() => states.push(view.binding.isLengthFinal() && view.binding.getLength()));
      await sent(model);
      view.binding.filter(new Filter("ID", "GT", 2));
      await idle(model);
      // Three products have an ID above 2, and the window shows two of them. Both loads are
      // reported as finished, so that each "dataRequested" has its counterpart.
      expect([view.ids(), view.binding.getLength(), states.length]).toEqual([[3, 4], 3, 2]);
      expect(states).not.toContain(0);
    });

    test("reloads when an entity of its type is created", async () => {
      const { model } = await openShop({ useBatch });
      const view = show(model.bindList("/Products"));
      await idle(model);
      model.create("/Products", { Name: "Tea" });
      await expect.poll(view.ids).toEqual([1, 2, 3, 4, 5, 6]);
    });
  });

  test("in the client mode loads once, sorts and filters itself, and loads again after a change", async () => {
    const { service, model } = await openShop({ defaultOperationMode: "Client" });
    const view = show(model.bindList("/Products", null, null, new Filter("Active", "EQ", true)));
    // Asks for rows while the first load is still open. This must not start a second one, which
    // would show in the list of requests below.
    view.binding.getContexts();
    await idle(model);
    view.binding.sort(new Sorter("ID", true));
    view.binding.filter(new ODataFilter("ID", [{ operator: "GT", value1: 1 }]));
    // The active products are 1, 3 and 5. The filter given to `bindList` stays in force beside the
    // later one, so "ID above 1" leaves 5 and 3, and not 4 or 2. The request carries neither a
    // filter nor an order.
    expect([view.ids(), view.binding.getLength(), requestsOf(service).map(lineOf)]).toEqual([
      [5, 3],
      2,
      ["GET Products"],
    ]);

    model.update("/Products(5)", { Active: false }, {});
    await idle(model);
    // After the update the list has loaded again and applied both filters to the new values, so 5
    // has dropped out.
    expect(view.ids()).toEqual([3]);

    // The fault lasts for more requests than are expected, so a repeated attempt would fail too
    // and be counted. The 4 requests are the load, the update, the reload after it and the one
    // failed refresh.
    service.fault({ match: "GET Products", status: 500, times: 9 });
    model.refresh();
    await idle(model);
    expect([view.ids(), requestsOf(service).length]).toEqual([[3], 4]);
  });

  test.each(MODES)("in the client mode reads all of the service's pages, $mode", async ({ useBatch }) => {
    const { service, model } = await openShop({ useBatch, serviceUrlParams: { client: "7" } });
    const results = [1, 2].map((ID) => ({ __metadata: { uri: `Products(${ID})` }, ID }));
    // The link names another host and repeats the `client` parameter of the service. Only its path
    // and options may be used, with requests still going to the model's own service and `client`
    // appearing once.
    const __next = "https://elsewhere.invalid/Products?client=7&$skip=2";
    service.fault({ match: "GET Products", body: JSON.stringify({ d: { results, __next } }) });
    const view = show(model.bindList("/Products", null, new Sorter("ID", true), null, { operationMode: "Client" }));
    await idle(model);
    expect([view.ids(), requestsOf(service).map(lineOf)]).toEqual([
      [5, 4, 3, 2, 1],
      ["GET Products?client=7", "GET Products?client=7&$skip=2"],
    ]);
  });

  test("in the client mode compares decimals and long integers as numbers", async () => {
    const { service, model } = await openShop({ defaultOperationMode: "Client" }, { products: 3 });
    // As doubles the two long integers are equal, since 9007199254740993 rounds to
    // 9007199254740992. As text "9.75" comes after "11". Comparing in either way gives a wrong
    // order below.
    service.change("Products(1)", { Price: "11", Stock: "9007199254740993" });
    service.change("Products(2)", { Price: "9.75", Stock: "9007199254740992" });
    service.change("Products(3)", { Price: "-100.50", Stock: "99" });
    const { binding, ids } = show(model.bindList("/Products"));
    await idle(model);
    // The client mode sorts and fires at once, so `ids` sees the new rows right after the call,
    // without a wait.
    const sorted = (sorter: Sorter) => (binding.sort(sorter), ids());
    const filtered = (filter: Filter) => (binding.filter(filter), ids());

    expect(sorted(new Sorter("Price", true))).toEqual([1, 2, 3]);
    expect(sorted(new Sorter("Stock"))).toEqual([3, 2, 1]);
    expect(filtered(new Filter([new Filter("Price", "GT", "10")]))).toEqual([1]);
    expect(filtered(new Filter("Stock", "EQ", "9007199254740993"))).toEqual([1]);
    // `EndsWith` works on the text as the service sent it. Turned into a number, "-100.50" would
    // lose its last zero and no longer match.
    expect(filtered(new Filter("Price", "EndsWith", "50"))).toEqual([3]);
  });
});

describe("an element binding", () => {
  // Each row has the options by which the entity was cached, the parameters of the binding, and
  // whether it must read. A selection matches whatever its order and blanks. Without one the
  // binding wants the full entity, for which a partly read one is not enough. An expand has to be
  // there to its full depth: cached Products do not cover Products/Category.
  test.each([
    ["$select=ID,Name", { select: "Name, ID" }, false],
    ["$select=ID,Name", undefined, true],
    ["", undefined, false],
    ["", { expand: "Products" }, true],
    ["$expand=Products", { expand: "Products" }, false],
    ["$expand=Products", { expand: "Products/Category" }, true],
    ["$expand=Products/Category", { expand: "Products/Category" }, false],
  ])("with an entity cached by '%s' and the parameters %j reads it: %s", async (query, parameters, reads) => {
    const key = query.includes("$select") ? "/Products(1)" : "/Categories(1)";
    const { model } = await openShopWith(`${key}?${query}`);
    const binding = model.bindContext(key, null, parameters);
    const events = watch(binding);
    binding.initialize();
    await idle(model);
    expect(events).toEqual(reads ? ["dataRequested", "change", "dataReceived"] : ["change"]);
    // The context must be the very object that the model hands out for this path, not an equal
    // one.
    expect(binding.getBoundContext()).toBe(model.getContext(key));
  });

  test("notes in the parent where a navigation leads, or that it leads nowhere", async () => {
    const { service, model } = await openShopWith("/Products");
    const found: unknown[] = [];
    service.fault({ match: "Products(2)/Category", status: 404 });
    for (const [path, parent] of [
      ["Category", 1],
      ["Category", 2],
      ["Supplier", 3],
    ] as const) {
      model.createBindingContext(path, model.getContext(`/Products(${parent})`), (context) =>
        found.push(context?.getPath()),
      );
    }
    await idle(model);
    expect(found).toEqual(["/Categories(1)", undefined, undefined]);
    // The first parent now refers to its category, so the same relative path can be resolved from
    // the cache. For the second, the 404 is noted as a reference to null, which differs from
    // having no note at all.
    expect([1, 2].map((id) => model.oData[`Products(${id})`].Category)).toEqual([
      { __ref: "Categories(1)" },
      { __ref: null },
    ]);
  });

  test("keeps the entity of its present parent when the answer for an earlier one comes late", async () => {
    // Without batches each request has an answer of its own, so one can be held back while the
    // other arrives.
    const { service, model } = await openShopWith("/Products", { useBatch: false });
    const binding = model.bindContext("Category", model.getContext("/Products(1)"));
    const events = watch(binding);
    service.fault({ match: "Products(1)/Category", delay: "until released" });
    binding.initialize().setContext(model.getContext("/Products(2)"));
    await expect.poll(() => events).toContain("change");
    // The opening read and one read for each parent: the first was indeed sent and is not just
    // waiting in the model.
    await expect.poll(() => requestsOf(service)).toHaveLength(3);
    service.release();
    await idle(model);
    expect(pathsOf([binding.getBoundContext()!])).toEqual(["/Categories(2)"]);
    // The first two events are the requests for the two parents. After them only one change may
    // come, for the second parent; the late answer ends its load with "dataReceived" and alters
    // nothing.
    expect(events.slice(2)).toEqual(["change", "dataReceived", "dataReceived"]);
  });

  test("reads again when its own entity was changed, unless that is removed, and in the batch group of a refresh", async () => {
    const { service, model } = await openShopWith("/Products");
    const binding = model.bindContext("/Products(1)", null, { batchGroupId: "own" }).initialize();
    const changes = changesOf(binding);
    for (const id of [1, 2]) {
      model.update(`/Products(${id})`, { Name: "Tea" }, {});
      await idle(model);
    }
    model.refresh(true, true, "changes");
    await idle(model);
    // The update of product 1 takes the read of the bound entity along in its batch, while that of
    // product 2 causes none. The refresh has sent nothing so far, since its group "changes" waits
    // for a submission, although the binding has a group of its own.
    expect(batchesOf(service).slice(1)).toEqual([[["MERGE Products(1)"], "GET Products(1)"], [["MERGE Products(2)"]]]);

    model.submitChanges();
    await idle(model);
    // The refresh has emptied the cache of the products from the opening read. Only the bound one
    // was read again.
    expect([changes.length, Object.keys(model.oData)]).toEqual([1, ["Products(1)"]]);
    model.remove("/Products(1)");
    await idle(model);
    expect(batchesOf(service).at(-1)).toEqual([["DELETE Products(1)"]]);
  });

  test.each(MODES)(
    "lets its removed entity go, without reading that or its lists again, $mode",
    async ({ useBatch }) => {
      const { service, model } = await openShopWith("/Categories", { useBatch });
      const pages = [1, 2].map(() => model.bindContext("/Categories(1)"));
      const list = show(model.bindList("Products", model.getContext("/Categories(1)")));
      const bound = pages.map((page) => {
        // The list follows the page, as a detail view does. When the page loses its entity, the
        // list gets null as its context and has to become empty without a request.
        page.initialize().attachChange(() => list.binding.setContext(page.getBoundContext()));
        return changesOf(page);
      });
      await idle(model);
      const failed = vi.fn();
      model.attachRequestFailed(failed);
      model.remove("/Categories(1)");
      // Creating a product makes lists of products load again. This one would then ask for the
      // products of a category that is gone, and the request would fail.
      model.create("/Products", { ID: 77, Name: "Rooibos" });
      await idle(model);
      expect(pages.map((page) => page.getBoundContext())).toEqual([null, null]);
      expect([bound.map(({ length }) => length), list.ids(), failed.mock.calls]).toEqual([[1, 1], [], []]);
      expect(requestsOf(service).map(lineOf)).not.toContain("GET Categories(1)");
    },
  );

  test.each(MODES)("has its entity read once if the service refuses to remove it, $mode", async ({ useBatch }) => {
    const { service, model } = await openShopWith("/Products", { useBatch }, { etags: true });
    const pages = [1, 2].map(() => model.bindContext("/Products(1)").initialize());
    changesOf(pages[0]);
    changesOf(pages[1]);
    // Gives the entity a new ETag on the service. The model still holds the old one, so the
    // removal is refused.
    service.change("Products(1)", { Name: "Rooibos" });
    model.remove("/Products(1)");
    await idle(model);
    // Two bindings are on the entity, yet it is read once after the refusal. That read also brings
    // the name that the other user gave it.
    expect(requestsOf(service).slice(1).map(lineOf)).toEqual(["DELETE Products(1)", "GET Products(1)"]);
    expect([pages[0].getBoundContext(), model.getProperty("/Products(1)/Name")]).toEqual([
      model.getContext("/Products(1)"),
      "Rooibos",
    ]);
    // The entity now has its current ETag in the cache, so the same removal goes through and both
    // bindings let go.
    model.remove("/Products(1)");
    await idle(model);
    expect(pages.map((page) => page.getBoundContext())).toEqual([null, null]);
  });

  type Failure = [string, Fault | undefined, reads: number];

  // The last column is the number of reads that follow. An answer, even a 404 for the batch
  // itself, leaves the state of the entity in doubt and it is read once; without an answer no read
  // is tried.
  test.each<Failure>([
    ["another entity of its change set is missing", undefined, 1],
    ["the service is not found", { match: "$batch", status: 404 }, 1],
    ["there is no answer", { match: "$batch", cut: "connection" }, 0],
  ])("stays on its entity if a removal fails because %s", async (_, fault, reads) => {
    const { service, model } = await openShopWith("/Products");
    const changes = changesOf(model.bindContext("/Products(1)").initialize());
    if (fault) service.fault(fault);
    else service.remove("Products(2)");
    // Both removals share a change set, which succeeds or fails as a whole. That product 2 is
    // missing therefore also keeps product 1 from being removed, and its binding must not take the
    // failure for its own loss.
    for (const key of ["Products(1)", "Products(2)"]) model.remove(`/${key}`, { changeSetId: "both" });
    await idle(model);
    expect(requestsOf(service).filter((request) => lineOf(request) === "GET Products(1)")).toHaveLength(reads);
    expect(changes).toEqual([]);
  });
});

test("checks that are asked for in one task run once, and then the functions that waited", async () => {
  const { model } = await openShop();
  const binding = model.bindProperty("/Products(1)/Name");
  const changes = changesOf(binding);
  const after = vi.fn(() => changes.length);
  // The outer function asks for another one while the waiting functions are being run. The inner
  // one must not get lost, and notes how many changes had been fired when its turn came.
  model.callAfterUpdate(() => model.callAfterUpdate(after));
  model.checkUpdate(true, true);
  model.checkUpdate(true, true);
  await expect.poll(() => after.mock.results).toMatchObject([{ value: 1 }]);
  model.updateBindings();
  // A further update fires nothing as the value is the same, and does not run the function again:
  // each registration is good for one call.
  expect([changes.length, after.mock.calls.length]).toEqual([1, 1]);
});
