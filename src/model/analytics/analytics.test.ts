/*
 * Checks analytical bindings against a sample sales service, read as flat rows or as trees, and
 * the merging of remembered ranges. The row tests bind `/Sales`, mostly through `show`, and
 * compare short texts whose numbers are sums of the sample sales. Loading is asynchronous: a first
 * read returns what is there and requests the rest, so tests await `texts()` or `settled` before
 * they look at the outcome. Many expectations rest on country CH with its items 0 to 29: the ten
 * multiples of 3 have quantity 3 in mixed currencies, the other twenty have 1 in CHF, which makes
 * 50.
 */
import { describe, expect, test } from "vitest";
import { namesFired } from "../../../test/support/events";
import { click } from "../../../test/support/input";
import { linesOf, MODES, requestsOf, trafficOf } from "../../../test/support/odata";
import { logged, owned } from "../../../test/support/stage";
import { getObject } from "../../kit/objects";
import Filter from "../Filter";
import { buildOutline } from "../fixtures/outline";
import { settled, showRows } from "../fixtures/rowList";
import { openShop } from "../odata/v1/fixtures/shop";
import type { ModelSettings } from "../odata/v1/ODataModel";
import Sorter from "../Sorter";
import type { AnalyticalParameters } from "./AnalyticalBinding";
import type { Column } from "./columns";
import { type ExpandedGroups, recordRange } from "./expandedGroups";
import ODataModelAdapter, { type AnalyticalModel } from "./ODataModelAdapter";
import queryModel from "./QueryModel";

const [REGION, COUNTRY] = ["Region", "Country"].map((name): Column => ({ name, grouped: true }));
const [QUANTITY, REVENUE] = ["Quantity", "Revenue"].map((name): Column => ({ name, total: true }));
const ITEM = { name: "Item" };
const REGIONS = ["Americas 7", "Europe/East 8", "Europe/West 66"];

function open(settings?: ModelSettings) {
  const { service, model } = openShop(settings, { company: true });
  // The adapter extends the model in place, which is why the cast below is enough to reach the
  // analytical members.
  ODataModelAdapter.apply(model);
  return { service, model: model as AnalyticalModel };
}

/** Opens a model for which the properties of the sales have further attributes. */
function openWith(Sales: Record<string, object>) {
  const opened = open();
  const reference = new queryModel.Model.ReferenceByModel(opened.model);
  // Replaces the query model of this one model before anything is bound, so the extra attributes
  // already hold when the bindings of the test look up dimensions and measures.
  opened.model.oAnalyticalQueryModel = new queryModel.Model(reference, {
    sAnnotationJSONDoc: JSON.stringify({ Sales }),
  });
  return opened;
}

/** A row reads as its own dimension, or "Σ" for a sum, followed by its measures. */
function show(
  analyticalInfo: Column[],
  parameters?: AnalyticalParameters,
  filters?: Filter[],
  length = 10,
  { service, model } = open(),
) {
  // Without an explicit model, the default parameter opens a new one for each call, so requests
  // and faults of one table do not reach another. Tests about sharing pass the same opened model
  // instead.
  const rows = owned(model.bindList("/Sales", null, null, filters, { ...parameters, analyticalInfo }));
  const view = showRows(
    rows,
    (context, row) => {
      // A sum row has the same context as its group, so only the row's info can tell "Σ 7" from
      // "Americas 7".
      const { sum, level } = rows.getContextInfo(row)!;
      const values = ["Quantity", "Revenue", "Currency"]
        .map((name) => context.getProperty(name))
        .filter((value) => value !== undefined);
      // Level 1 is the first grouping column, hence the index `level - 1`. The grand total has
      // level 0 but is a sum, so the lookup is skipped. Undefined measures were dropped above,
      // while null stays and reads as "null", as in "Europe/West 66 null *".
      return [sum ? "Σ" : context.getProperty(rows.aMaxAggregationLevel[level - 1]), ...values].map(String).join(" ");
    },
    length,
  );
  return { ...view, service, rows };
}

describe.each(MODES)("sales, read $mode", ({ useBatch: useBatchRequests }) => {
  test("groups, sums and the grand total add up, and open groups open again after a filter", async () => {
    const { rows, list, texts } = show([REGION, COUNTRY, ITEM, QUANTITY], { useBatchRequests }, undefined, 12);
    expect(await texts()).toEqual([...REGIONS, "Σ 81"]);
    expect(rows.getTotalSize()).toBe(35);

    // Opening Americas adds CA, US and its sum to the four rows, which makes 7. Row 2 is US only
    // after that, so the test has to wait for this length before it expands the row.
    await click(list.getItems()[0].getDomRef()!);
    await expect.poll(texts).toHaveLength(7);
    rows.expand(2);
    const americas = ["Americas 7", "CA 1", "US 6", "1 2", "2 4", "Σ 6", "Σ 7"];
    expect(await texts()).toEqual([...americas, "Europe/East 8", "Europe/West 66", "Σ 81"]);
    // US has two items and a sum, so 3 rows belong to it. Americas counts those as well as CA, US
    // and its own sum: 3 + 3 = 6. The grand total counts nothing.
    expect(rows._aContextInfos.map(({ childCount }) => childCount)).toEqual([6, 0, 3, 0, 0, 0, 0, 0, 0, 0]);
    // In turn: a region, an item on the last level, the sum of US, and the grand total, which has
    // no parent.
    expect([0, 3, 5, 9].map((row) => rows.indexHasChildren(row))).toEqual([true, false, false, false]);

    // Filtering drops the rows, but Americas and US are remembered as open groups and open again
    // by themselves. US now has a single item, and a group of one member gets no sum row.
    rows.filter(new Filter("Item", "EQ", 1));
    expect(await texts()).toEqual([
      "Americas 3",
      "CA 1",
      "US 2",
      "1 2",
      "Σ 3",
      "Europe/East 8",
      "Europe/West 17",
      "Σ 28",
    ]);

    // The second level changes from Country to Item. Americas is still a group of the first level
    // and opens again, whereas what was remembered below it is forgotten, since it was grouped by
    // Country. Item 1 now adds up CA and US: 1 + 2 = 3.
    rows.updateAnalyticalInfo([REGION, { ...ITEM, grouped: true }, QUANTITY]);
    rows.initialize();
    expect((await texts()).slice(0, 3)).toEqual(["Americas 3", "1 3", "Europe/East 8"]);
  });

  test("automatic expansion takes one request for each level", async () => {
    // With `sumOnTop` no sum row follows the members of a group, so Americas ends with "US 6". The
    // grand total is a row of its own and stays.
    const parameters = { useBatchRequests, numberOfExpandedLevels: 1, sumOnTop: true, provideTotalResultSize: false };
    const { service, rows, texts } = show([REGION, COUNTRY, QUANTITY], parameters);
    expect(await texts()).toEqual([
      "Americas 7",
      "CA 1",
      "US 6",
      "Europe/East 8",
      "PL 8",
      "Europe/West 66",
      "CH 50",
      "FR 16",
      "Σ 81",
    ]);
    // The grand total, the regions and the countries take one request each. In batch mode the
    // three travel together in one round trip.
    expect([requestsOf(service).length, trafficOf(service).length]).toEqual([3, useBatchRequests ? 1 : 3]);
    rows.collapseAll();
    expect(await texts()).toEqual([...REGIONS, "Σ 81"]);
  });

  // Level 2 runs without a grand total, so the last expanded country ends the list. Removing rows
  // at the very end fires no "contextChange", and both ways must agree on that too.
  test.each([1, 2])("collapsing level %i at once equals collapsing its rows one by one", async (level) => {
    const parameters = { useBatchRequests, numberOfExpandedLevels: 2, provideGrandTotals: level === 1 };
    const outcomes = [];
    for (const atOnce of [true, false]) {
      const { rows, texts } = show([REGION, COUNTRY, ITEM, QUANTITY], parameters, undefined, 100);
      await texts();
      const moves = namesFired(rows, "contextChange");
      // The loop below walks the live array while `collapse` splices it. That works because only
      // rows behind the present one are removed, so the iterator goes on with the next row that is
      // left.
      if (atOnce) rows.collapseAll(level);
      else for (const [row, info] of rows._aContextInfos.entries()) if (info.level === level) rows.collapse(row, true);
      const shape = rows._aContextInfos.map((info) => [info.position, info.level, info.expanded, info.childCount]);
      // Guards the comparison below, which would also succeed if neither way had fired anything.
      expect(moves.length).toBeGreaterThan(1);
      outcomes.push([moves, shape, rows._aContexts.map(String), structuredClone(rows._oExpanded)]);
    }
    expect(outcomes[0]).toEqual(outcomes[1]);
  });

  test("a failure is not retried until somebody asks, and leaves the root to come", async () => {
    logged("error");
    const { service, rows, texts, scrollTo } = show([REGION, QUANTITY], {
      useBatchRequests,
      provideGrandTotals: false,
    });
    await texts();
    service.fault({ match: "$orderby", status: 500, times: 2 });
    // With no root loaded, `_createFirstRows` returns before it clears `_bInitial`. The list stays
    // empty, and the next read, here caused by scrolling, asks for the root once more.
    rows.refresh();
    expect(await texts()).toEqual([]);
    scrollTo(0);
    expect(await texts()).toEqual(REGIONS);
  });
});

test("placeholders are filled as they come into view, and every row keeps its position", async () => {
  const { rows, texts, scrollTo } = show([COUNTRY, ITEM, QUANTITY], { numberOfExpandedLevels: 1 });
  const moves = namesFired(rows, "contextChange");
  await texts();
  // Only CA and CH lie within reach of the first window of 10 rows. Five countries, the grand
  // total, one item of CA, 30 items of CH and the sum of CH make 38. FR, PL and US have been
  // pushed out of reach and stay closed. Row 25 is item 22 of CH, still a placeholder.
  expect([rows.getLength(), rows.getContextInfo(25)?.context]).toEqual([38, undefined]);
  moves.length = 0;
  scrollTo(20);
  expect((await texts()).slice(0, 2)).toEqual(["17 1", "18 3"]);
  // Members take the place of as many placeholders, so no row moves and no "contextChange" is due.
  expect(moves).toEqual([]);

  // CH is row 2 and its items begin at row 3, so row 31 is item 28. FR comes into reach here and
  // expands, which puts "1 16" below it.
  scrollTo(31);
  expect((await texts()).slice(0, 6)).toEqual(["28 1", "29 1", "Σ 50", "FR 16", "1 16", "PL 8"]);
  rows.collapse(2);
  // Reads the infos directly, because `getContextInfo` writes the position itself and would hide a
  // row that was not renumbered.
  expect(rows._aContextInfos.filter(({ position }, row) => position !== row)).toEqual([]);
});

test("automatic expansion fills the window also where the levels loaded ahead are cut off", async () => {
  const { rows, texts } = show([REGION, COUNTRY, ITEM, QUANTITY], { numberOfExpandedLevels: 2 }, undefined, 4);
  rows.sort(new Sorter("Quantity", true));
  expect(await texts()).toEqual(["Europe/West 66", "CH 50", "0 3", "3 3"]);
});

// Quantity has no total here, so there is no grand total row and the members of the root come
// first in the list. They are built from row 0 even if the window begins at 28; of the 30 items in
// descending order, 1 and 0 are then left.
test("without a grand total the root is no row, also when the first window is further down", async () => {
  const { rows, texts, scrollTo } = show([ITEM, { name: "Quantity" }]);
  expect(rows.getRootContexts()).toBeUndefined();
  await texts();
  scrollTo(28);
  rows.sort(new Sorter("Item", true));
  expect(await texts()).toEqual(["1 28", "0 3"]);

  rows.filter(new Filter("Item", "GT", 99));
  expect([await texts(), rows.getGroupSize(null), rows.getTotalSize()]).toEqual([[], 0, 0]);
});

test("an entry in several currencies is one row, with the measures that can still be added up", async () => {
  const { texts } = show([REGION, QUANTITY, REVENUE]);
  // Europe/West was sold in CHF and EUR. Its quantities still add up to 66, but the revenue
  // becomes null and the currency "*", and the same goes for the grand total.
  expect(await texts()).toEqual(["Americas 7 70 USD", "Europe/East 8 80 PLN", "Europe/West 66 null *", "Σ 81 null *"]);
});

test.each([
  { order: "by item", sorters: [], last: ["27 null null *", "28 1 10 CHF", "29 1 10 CHF"] },
  {
    order: "by a measure",
    sorters: [new Sorter("Revenue", true)],
    last: ["26 1 10 CHF", "28 1 10 CHF", "29 1 10 CHF"],
  },
])("a group with mixed currencies is paged $order", async ({ sorters, last }) => {
  const parameters = { provideGrandTotals: false, reloadSingleUnitMeasures: false };
  const { rows, texts, scrollTo } = show([ITEM, QUANTITY, REVENUE], parameters, [new Filter("Country", "EQ", "CH")]);
  rows.sort(sorters);
  expect(await texts()).not.toContain("…");
  // One row for each item, although an item in several currencies consists of several entries of
  // the service. Counting entries would make the list too long and shift the last page.
  expect(rows.getLength()).toBe(30);
  scrollTo(27);
  expect(await texts()).toEqual(last);
});

test("the measures of mixed entries are read for the rows in view, in one request, and again after a refusal", async () => {
  logged("error");
  const swiss = [new Filter("Country", "EQ", "CH")];
  const { service, rows, texts, scrollTo } = show([ITEM, QUANTITY, REVENUE], { provideGrandTotals: false }, swiss, 4);
  await texts();
  // Marks where the requests after the sorting begin, so that earlier reloads are not counted.
  const earlier = linesOf(service).length;
  rows.sort(new Sorter("Quantity", true));
  expect(await texts()).toEqual(["0 3 null *", "3 3 null *", "6 3 null *", "9 3 null *"]);
  const reloads = linesOf(service).filter((line, index) => index >= earlier && line.includes("Item eq"));
  // A single request names exactly the four items in view.
  expect(reloads.map((line) => line.match(/(?<=Item eq )\d+/g))).toEqual([["0", "3", "6", "9"]]);

  // Row 8 is item 24, the ninth multiple of 3. After the refusal its quantity stays null, and the
  // next read of the window requests it again.
  service.fault({ match: "Item", status: 500 });
  scrollTo(8);
  expect((await texts())[0]).toBe("24 null null *");
  scrollTo(8);
  expect(await texts()).toEqual(["24 3 null *", "27 3 null *", "1 1 10 CHF", "2 1 10 CHF"]);
});

test("an open group opens again also when its members take more than one request", async () => {
  const { rows, texts } = show([COUNTRY, ITEM, QUANTITY, REVENUE], {}, [new Filter("Country", "EQ", "CH")], 3);
  await texts();
  rows.expand(0);
  await texts();
  // When CH is to open again, its members may still be on their way. `_expandMembers` then forgets
  // the open group but leaves `autoExpand` at 1, so a later `getContexts` opens it. The filter
  // further down takes away item 0 with its 3: 50 - 3 = 47.
  rows.sort(new Sorter("Revenue", true));
  expect(await texts()).toEqual(["CH 50 null *", "0 3 null *", "3 3 null *"]);
  rows.filter(new Filter("Item", "GT", 0));
  expect(await texts()).toEqual(["CH 47 null *", "3 3 null *", "6 3 null *"]);
});

test.each(["Country", "Item"])("an unsortable %s stays out of the order, and the rows are complete", async (name) => {
  const opened = openWith({ [name]: { sortable: false } });
  const filters = [new Filter("Region", "EQ", "Europe/West")];
  const columns = [COUNTRY, ITEM, QUANTITY, REVENUE];
  const { service, rows, texts, scrollTo } = show(columns, { numberOfExpandedLevels: 1 }, filters, 4, opened);
  rows.sort(new Sorter(name));
  expect(await texts()).toEqual(["CH 50 null *", "0 3 null *", "1 1 10 CHF", "2 1 10 CHF"]);
  // CH is row 0 and its 30 items are rows 1 to 30, so row 31 is the sum of CH. A lost or doubled
  // item would shift it.
  scrollTo(31);
  expect(await texts()).toEqual(["Σ 50 null *", "FR 16 160 EUR", "1 16 160 EUR", "Σ 66 null *"]);
  expect(linesOf(service).filter((line) => /\$orderby=[^&]*/.exec(line)?.[0].includes(name))).toEqual([]);
});

test("a group and its member stay apart, although the service gives both one key", async () => {
  const { model } = openWith({ Currency: { "aggregation-role": "dimension" } });
  const tree = owned(model.bindTree("/Sales", null, null, { analyticalInfo: [REGION, { name: "Currency" }, REVENUE] }));
  tree.getRootContexts();
  await settled(model);
  const regions = tree.getNodeContexts(tree.getRootContexts()![0]);
  const currencies = () =>
    regions.map((region) => tree.getNodeContexts(region).map((leaf) => leaf.getProperty("Currency")));
  // This call only starts the requests; its result is of no use yet.
  currencies();
  await settled(model);
  const expected = [["USD"], ["PLN"], ["CHF", "EUR"]];
  // Reads twice, since a second look must find the same members as the first.
  expect([currencies(), currencies()]).toEqual([expected, expected]);
});

test("a measure without a total has none, although it had one before or has one in another table", async () => {
  const opened = open();
  const showAmericas = (columns: Column[]) => show(columns, {}, [new Filter("Region", "EQ", "Americas")], 10, opened);
  const first = showAmericas([REGION, QUANTITY, REVENUE]);
  expect(await first.texts()).toContain("Σ 7 70 USD");
  // A measure without a total is undefined in a sum and drops out of the text, so "Σ 7 70 USD"
  // becomes "Σ 70 USD".
  first.rows.updateAnalyticalInfo([REGION, { name: "Quantity" }, REVENUE]);
  first.scrollTo(0);
  expect(await first.texts()).toContain("Σ 70 USD");

  // The second table loads the total of Quantity into the same model. The first one must still not
  // show it when it reads its rows again.
  expect(await showAmericas([REGION, QUANTITY, REVENUE]).texts()).toContain("Σ 7 70 USD");
  first.scrollTo(0);
  expect(await first.texts()).toContain("Σ 70 USD");
});

test("the control's filter narrows the application's, and an answer for the old filter is dropped", async () => {
  const { service, rows, texts } = show([COUNTRY, QUANTITY], {}, [new Filter("Country", "GE", "P")]);
  // Holds back an answer, so that the one for the old filter can arrive after the new filter is
  // set. Both filters apply together: from P on there are PL and US, and without US only PL with 8
  // is left. A second "change" would betray that the late answer was used.
  service.fault({ match: "$orderby", delay: 20 });
  const events = namesFired(rows, "refresh", "change");
  rows.filter(new Filter("Country", "NE", "US"));
  expect(await texts()).toEqual(["PL 8", "Σ 8"]);
  expect(events).toEqual(["refresh", "change"]);
});

test("two tables with different filters keep their own sums, although the service gives them the same keys", async () => {
  const { model } = open();
  const [all, some] = [[], [new Filter("Item", "EQ", 1)]].map((filters) => {
    const rows = owned(model.bindList("/Sales", null, null, filters, { analyticalInfo: [REGION, QUANTITY] }));
    return showRows(rows, (context) => String(context.getProperty("Quantity")));
  });
  await all.texts();
  for (const view of [all, some]) view.scrollTo(0);
  expect([(await all.texts()).join(), (await some.texts()).join()]).toEqual(["7,8,66,81", "3,8,17,28"]);
});

test("a tree is walked without levels, and describes its properties", async () => {
  const { model } = open();
  const tree = model.bindTree("/Sales", null, null, { analyticalInfo: [REGION, COUNTRY, QUANTITY] });
  tree.getRootContexts();
  await settled(model);
  const [americas] = tree.getNodeContexts(tree.getRootContexts()![0]);
  // The size is asked for before the members, while it is still unknown, hence -1.
  // `getNodeContexts` then returns an empty list and requests them.
  expect([tree.getGroupSize(americas), tree.getNodeContexts(americas)]).toEqual([-1, []]);
  await settled(model);
  expect(tree.getNodeContexts(americas).map((country) => tree.hasChildren(country))).toEqual([false, false]);

  // Only list bindings get the row operations; a tree binding of the same model does without them.
  expect("getContexts" in tree).toBe(false);
  expect([tree.getPropertyHeading("Region"), tree.getPropertyHeading("Country")]).toEqual(["Sales region", "Ctry"]);
  expect(tree.getSortablePropertyNames()).not.toContain("ID");
});

test.each([true, false])("groups may be dates or null, and a dimension brings its text (JSON: %s)", async (json) => {
  const { model } = open({ json });
  const analyticalInfo = [{ name: "Shipped", grouped: true }, { name: "Overseas" }, QUANTITY];
  const rows = owned(
    model.bindList("/Sales", null, null, [new Filter("Region", "EQ", "Americas")], { analyticalInfo }),
  );
  const { texts } = showRows(rows, (context) =>
    ["CountryName", "Overseas", "Quantity"].flatMap((name) => context.getProperty(name) ?? []).join(" "),
  );
  expect(await texts()).toEqual(["1", "6", "7"]);
  // The lower row goes first: members that appear below row 0 would move the other group away from
  // index 1.
  for (const row of [1, 0]) rows.expand(row);
  expect(await texts()).toEqual(["1", "Canada true 1", "6", "United States true 6", "7"]);
});

test("a relative binding waits for its context, and is empty again without it", async () => {
  const { model } = open();
  const rows = owned(model.bindList("Sales", null, null, null, { analyticalInfo: [REGION, QUANTITY] }));
  const { texts } = showRows(rows, (context) => String(context.getProperty("Quantity")));
  expect(await texts()).toEqual([]);
  rows.setContext(model.getContext("/"));
  expect(await texts()).toEqual(["7", "8", "66", "81"]);
  rows.setContext(null);
  expect(await texts()).toEqual([]);
});

// From P on there are US with 6 in Americas and PL with 8 in Europe/East, so the grand total is 6
// + 8 = 14. Without it the root has no value, but the levels below stay the same.
test.each([true, false])("a tree aggregation gets all levels (grand total: %s)", async (provideGrandTotals) => {
  const parameters = { analyticalInfo: [REGION, COUNTRY, QUANTITY], provideGrandTotals };
  const filters = [new Filter("Country", "GE", "P")];
  expect(await buildOutline(open().model, { path: "/Sales", parameters, filters }, "Quantity")).toBe(
    `${provideGrandTotals ? 14 : ""}(6(6) 8(8))`,
  );
});

test("the model needs its metadata and a query result, which a document can declare", async () => {
  const early = open({ loadMetadataAsync: true }).model;
  expect(() => early.getAnalyticalExtensions()).toThrow(/^Failed to instantiate analytical extensions.*not loaded$/);

  const { model } = open();
  expect(() => model.bindList("/Units", null, null, null, { analyticalInfo: [] })).toThrow("The QueryResult 'Units'");
  // Without `analyticalInfo` the model returns an ordinary list binding, so an entity set that is
  // no query result can still be bound.
  expect([model.isCountSupported(), "getContextInfo" in model.bindList("/Units")]).toEqual([false, false]);

  const extensions = open().model.getAnalyticalExtensions("/files/src/model/analytics/fixtures/roles.json");
  expect(extensions.findQueryResultByName("Units")?.getAllDimensionNames()).toEqual(["Parent"]);
  expect(getObject("qel.ui.model.analytics.queryModel")).toBe(queryModel);
  expect(getObject("qel.ui.model.analytics.ODataModelAdapter")).toBe(ODataModelAdapter);
});

// Each triple is start, length and threshold. Ranges 0 to 100 and 50 to 150 overlap and become one
// of length 150, and a range inside another adds nothing. Ranges 20 to 30 and 0 to 10 become 0 to
// 30, including the gap, whereas 300 to 310 stays apart from 0 to 100.
test.each([
  { first: [0, 100, 50], second: [50, 100, 50], sections: [[0, 150, 50]] },
  { first: [0, 150, 50], second: [10, 50, 20], sections: [[0, 150, 50]] },
  { first: [50, 10, 0], second: [0, 100, 0], sections: [[0, 100, 0]] },
  { first: [20, 10, 0], second: [0, 10, 0], sections: [[0, 30, 0]] },
  {
    first: [0, 100, 50],
    second: [300, 10, 0],
    sections: [
      [0, 100, 50],
      [300, 10, 0],
    ],
  },
])("an expanded group remembers $second beside $first, whatever its name", ({ first, second, sections }) => {
  const toSection = ([startIndex, length, threshold]: number[]) => ({ startIndex, length, threshold });
  const memory: ExpandedGroups = {};
  for (const range of [first, second]) recordRange(memory, "/__proto__/", ["Region"], toSection(range));
  // `Object.values` sees own properties only, so a group named `__proto__` has to be stored as an
  // ordinary key to be found here.
  expect(Object.values(memory.root?.children ?? {})).toEqual([{ sections: sections.map(toSection) }]);
});
