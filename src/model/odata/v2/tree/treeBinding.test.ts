/*
 * Runs tree bindings against a simulated service and checks both the nodes they return and the
 * requests they send. Most cases go through `bind`, which opens the service and a binding, and
 * through its `load`, which queries, waits for the model to settle and queries again. Faults that
 * delay, fail or replace an answer put the binding into states that depend on the order of query,
 * reset and release.
 */
import { expect, test } from "vitest";
import { namesFired } from "../../../../../test/support/events";
import { lineOf, requestsOf } from "../../../../../test/support/odata";
import { logged, owned } from "../../../../../test/support/stage";
import type Context from "../../../Context";
import Filter from "../../../Filter";
import { buildOutline } from "../../../fixtures/outline";
import { settled } from "../../../fixtures/rowList";
import Sorter from "../../../Sorter";
import { cutOut, mergeSections } from "../../sectionLists";
import { openShop } from "../fixtures/shop";
import type { ODataTreeParameters } from "../ODataTreeBinding";

const BY_NAVIGATION = { navigation: { Folders: "Children" } };

const idsOf = (contexts: (Context | undefined)[]) => contexts.map((context) => context?.getProperty("ID"));

/**
 * Batches are off, so that each read shows up as a request line of its own. A case that needs
 * batches switches them on afterwards.
 */
async function bind(path: string, parameters: ODataTreeParameters, filters?: Filter[], contextPath?: string) {
  const { service, model } = await openShop({ useBatch: false }, { company: true });
  const binding = owned(model.bindTree(path, contextPath ? model.getContext(contextPath) : null, filters, parameters));
  binding.attachChange(() => {});
  binding.initialize();

  /** Asks, waits for what that loads, and asks again. */
  async function load(query: () => (Context | undefined)[]) {
    // This result is dropped, because the first query mainly starts the requests. What they
    // brought is in the second result.
    query();
    await settled(model);
    return idsOf(query());
  }
  const unit = (id: string) => model.getContext(`/Units('${id}')`);
  return { service, model, binding, load, unit, lines: () => requestsOf(service).map(lineOf) };
}

// Sections that touch become one: [0, 5] and [5, 5] give [0, 10]. [11, 2] stays apart from [0,
// 10], since index 10 lies between them. A merged section moves to the end of the list, as the
// last row shows: [3, 2] vanishes in [0, 10], which then follows [30, 5].
test.each([
  { given: [[0, 5]], added: [5, 5], merged: [[0, 10]] },
  {
    given: [[0, 10]],
    added: [11, 2],
    merged: [
      [0, 10],
      [11, 2],
    ],
  },
  { given: [[5, 5]], added: [0, 20], merged: [[0, 20]] },
  {
    given: [
      [0, 10],
      [30, 5],
    ],
    added: [3, 2],
    merged: [
      [30, 5],
      [0, 10],
    ],
  },
])("$added is merged into $given", ({ given, added, merged }) => {
  const toSection = ([startIndex, length]: number[]) => ({ startIndex, length });
  expect(mergeSections(given.map(toSection), toSection(added))).toEqual(merged.map(toSection));
  // Taking 10 to 19 out of 0 to 29 leaves a piece on either side.
  expect(cutOut([toSection([0, 30])], toSection([10, 10]))).toEqual(
    [
      [0, 10],
      [20, 10],
    ].map(toSection),
  );
});

test("children are read once, section by section, with the binding's filters and the properties it needs", async () => {
  const filters = [new Filter("Level", "GT", 0)];
  const { binding, load, lines } = await bind("/Units", { rootNodeID: "Sales", select: "ID" }, filters);
  // This query is repeated before its answer arrives. The repetition finds the section recorded as
  // requested and sends nothing, so one line for `$skip=0` is expected below.
  binding.getRootContexts(0, 10, 5);
  expect(await load(() => binding.getRootContexts(0, 10, 5))).toHaveLength(10);
  expect(binding.getChildCount()).toBe(100);
  // The section is requested but not loaded, so its places are undefined. The list still has the
  // length of the window.
  expect(binding.getRootContexts(40, 2, 5)).toEqual([undefined, undefined]);
  expect(await load(() => binding.getRootContexts(40, 2, 5))).toEqual(["S40", "S41"]);
  await load(() => binding.getRootContexts(10, 40));

  const common = "GET Units?$filter=Parent eq 'Sales' and Level gt 0&$select=ID,Level,Parent,State&";
  // The first window, 0 to 9 with a threshold of 5, asks for 15 children and the count, which
  // later sections no longer need. Window 40 to 41 grows by 5 on both sides, to 35 to 46. Window
  // 10 to 49 has no threshold and asks just for its two gaps, 15 to 34 and 47 to 49.
  const paging = ["$skip=0&$top=15&$inlinecount=allpages", "$skip=35&$top=12", "$skip=15&$top=20", "$skip=47&$top=3"];
  expect(lines().sort()).toEqual(paging.map((options) => common + options).sort());
  // The download address has the binding's own filter but not the condition on the parent, so it
  // is not limited to one node's children.
  expect(decodeURIComponent(binding.getDownloadUrl("json")!)).toMatch(
    /\/Units\?\$format=json&\$filter=Level gt 0&\$select=/,
  );
});

test("a failed section is asked for again, and not before somebody asks", async () => {
  logged("fatal");
  const { service, model, binding, load, lines } = await bind("/Units", { rootLevel: 0 });
  const events = namesFired(binding, "dataRequested", "dataReceived", "change");
  service.fault({ match: "GET Units", status: 500 });
  binding.getRootContexts();
  await settled(model);
  // No change event follows the failure, so nothing prompts a new query. The section has been
  // given back, and the next query requests it again.
  expect(events).toEqual(["dataRequested", "dataReceived"]);
  expect(await load(() => binding.getRootContexts())).toEqual(["Board", "Odd"]);
  expect(lines()).toHaveLength(2);
});

test("without the inline count, a full page is followed by a count request", async () => {
  const fatal = logged("fatal");
  const { binding, load, lines } = await bind("/Units", { rootNodeID: "Sales", countMode: "Request" });
  await load(() => binding.getRootContexts(0, 10));
  expect(fatal).toEqual(["ODataTreeBinding only supports CountMode.Inline!"]);
  // Ten children for a page of ten do not tell whether more exist, so the length stays open and a
  // `$count` request settles it.
  expect(lines()).toEqual([
    "GET Units?$filter=Parent eq 'Sales'&$skip=0&$top=10",
    "GET Units/$count?$filter=Parent eq 'Sales'",
  ]);
  expect(binding.getChildCount()).toBe(100);
});

// The topmost level is kept under the text "null", and a node id that reads the same gets a
// prefix. Without it, the children of such a node would replace the roots, which the last line
// checks.
test("any text can be a node id", async () => {
  const { binding, load, unit } = await bind("/Units", { rootLevel: 0 });
  await load(() => binding.getRootContexts());
  await load(() => binding.getNodeContexts(unit("Odd")));
  const odd = binding.getNodeContexts(unit("Odd")) as Context[];
  expect(await load(() => odd.flatMap((node) => binding.getNodeContexts(node)))).toEqual(["n", "p", "c", "o", "s"]);
  expect(idsOf(binding.getRootContexts())).toEqual(["Board", "Odd"]);
});

test.each([
  { path: "/Units", parameters: { rootNodeID: "Board", displayRootNode: true }, roots: ["Board"] },
  { path: "/Units", parameters: { rootNodeID: "Nobody", displayRootNode: true }, roots: [] },
  {
    path: "Children",
    context: "/Units('Board')",
    parameters: { rootNodeID: "Legal", displayRootNode: true },
    roots: ["Legal"],
  },
  { path: "/Folders('F00')", parameters: { ...BY_NAVIGATION, displayRootNode: true }, roots: ["F00"] },
  { path: "/Folders('F00')", parameters: BY_NAVIGATION, roots: ["F00.00", "F00.01"], count: 2 },
  { path: "Children", context: "/Folders('F00')", parameters: BY_NAVIGATION, roots: ["F00.00", "F00.01"], count: 2 },
])("one request finds the roots of $path with $parameters", async ({ path, context, parameters, roots, count }) => {
  const { model, binding, load, lines } = await bind(path, { ...parameters }, undefined, context);
  expect(await load(() => binding.getRootContexts())).toEqual(roots);
  // The second query within `load` could itself have started a read, so the model must settle
  // again before requests are counted. For "Nobody" this shows that a missing root is not read
  // anew by each query.
  await settled(model);
  expect(lines()).toHaveLength(1);
  if (count) expect(binding.getChildCount()).toBe(count);
});

// In the outline, the parentheses after a node enclose its children.
test.each([
  { path: "/Units", parameters: { rootNodeID: "Research", displayRootNode: true }, outline: "Research(Lab(Bench))" },
  { path: "/Folders('F00')", parameters: BY_NAVIGATION, outline: "F00.00(F00.00.00) F00.01(F00.01.00)" },
])("a tree aggregation gets all levels of $path", async ({ path, parameters, outline }) => {
  const { model } = await openShop({}, { company: true });
  expect(await buildOutline(model, { path, parameters }, "ID")).toBe(outline);
});

test("a relative binding follows its context", async () => {
  const { model, binding, load } = await bind("Children", { ...BY_NAVIGATION });
  // Without a context the relative path cannot be resolved, so there are no roots yet.
  expect(binding.getRootContexts()).toEqual([]);
  for (const id of ["F00", "F02"]) {
    binding.setContext(model.getContext(`/Folders('${id}')`));
    expect(await load(() => binding.getRootContexts())).toEqual([`${id}.00`, `${id}.01`]);
    expect(binding.hasChildren()).toBe(true);
  }
});

test("an answer for the old root level does not land in the new state", async () => {
  const { service, binding, load, lines } = await bind("/Units", { rootLevel: 0 });
  const events = namesFired(binding, "refresh", "dataReceived");
  service.fault({ match: "GET Units", delay: "until released" });
  binding.getRootContexts();
  // The request must have left before the root level changes, or there would be no old answer to
  // hold back.
  await expect.poll(lines).toHaveLength(1);
  binding.setRootLevel("3");
  service.release();
  expect(await load(() => binding.getRootContexts())).toEqual(["Bench"]);
  // One `dataReceived` belongs to the new level. The held answer for level 0 fires none, because
  // its read was given up.
  expect(events).toEqual(["refresh", "dataReceived"]);
});

test("the late failure of a batch does not take away the root that a newer one has brought", async () => {
  logged("fatal");
  const { service, model, binding, lines } = await bind("/Units", { rootNodeID: "Board", displayRootNode: true });
  model.setUseBatch(true);
  service.fault({ match: "$batch", status: 500, delay: "until released" });
  binding.getRootContexts();
  await expect.poll(lines).toHaveLength(1);
  // The refresh gives up the first read, but the model still reports the failure of its batch
  // after the release. That report must not reach the binding, which by then reads the root again.
  binding.refresh();
  binding.getRootContexts();
  service.release();
  await settled(model);
  expect([idsOf(binding.getRootContexts()), binding._bRootMissing]).toEqual([["Board"], false]);
});

test("of two reads of the root, the one that fails does not make it missing", async () => {
  logged("fatal");
  const { service, model, binding } = await bind("/Units", { rootNodeID: "Board", displayRootNode: true });
  service.fault({ match: "GET Units", status: 500 });
  // The different thresholds make two separate reads, so the second does not replace the first.
  // One fails and the other brings the root, and the order of the two answers must not matter.
  for (const threshold of [0, 5]) binding.getRootContexts(0, 10, threshold);
  await settled(model);
  expect([idsOf(binding.getRootContexts()), binding._bRootMissing]).toEqual([["Board"], false]);
});

test("what a service with small pages leaves out of a section is asked for again", async () => {
  const { service, binding, load } = await bind("/Units", { rootNodeID: "Sales" });
  const results = [{ __metadata: { uri: `${service.url}/Units('S00')` }, ID: "S00" }];
  // The answer holds one of the three children asked for, and `__next` tells that the service cut
  // it short. Indexes 1 and 2 are therefore given back, while the count of 100 still sets the
  // final length.
  const body = JSON.stringify({ d: { results, __count: "100", __next: "Units?$skiptoken=1" } });
  service.fault({ match: "GET Units", status: 200, headers: { "Content-Type": "application/json" }, body });
  expect(await load(() => binding.getRootContexts(0, 3))).toEqual(["S00", undefined, undefined]);
  expect(await load(() => binding.getRootContexts(0, 3))).toEqual(["S00", "S01", "S02"]);
});

test("only what concerns the binding refreshes it, and a sorter reaches the requests", async () => {
  const { binding, load } = await bind("/Units", { rootLevel: 0 });
  const events = namesFired(binding, "refresh");
  await load(() => binding.getRootContexts());
  // Neither the changed key nor the changed type occurs among the loaded nodes, so the binding
  // stays as it is.
  binding.refresh(false, { "Units('Legal')": true }, { "my.company.Folder": true });
  expect(events).toHaveLength(0);
  binding.refresh(false, { "Units('Board')": true });
  binding.refresh(false, {}, { "my.company.Unit": true });
  expect(binding.sort(new Sorter("ID", true), true)).toBe(true);
  // The three are the refresh for a loaded key, the one for the binding's entity type, and the
  // sorting.
  expect(events).toHaveLength(3);
  expect(await load(() => binding.getRootContexts())).toEqual(["Odd", "Board"]);
});

test("incomplete annotations mean navigation mode", async () => {
  const [warnings, errors] = [logged("warning"), logged("error")];
  // One of the four roles is named, which brings the warning and rules out annotation mode. No
  // navigation is given either, hence the error.
  const { binding } = await bind("/Units", { treeAnnotationProperties: { hierarchyNodeFor: "ID" } });
  expect(binding.bHasTreeAnnotations).toBe(false);
  expect([warnings, errors]).toEqual([[expect.stringMatching(/^Incomplete/)], [expect.stringMatching(/^Neither/)]]);
});
