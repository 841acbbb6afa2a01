/*
 * Runs the row adapter of a tree binding end to end: a ten-row list shows the tree, and the tests
 * read back its texts, row numbers, selection and requests. Each test calls `show` for a model and
 * binding of its own, so none depends on another's expansion or selection. Expanding, scrolling
 * and sorting take effect through the list, so a test awaits `texts` before it looks at rows that
 * such a step has moved or loaded.
 */
import { expect, test } from "vitest";
import { click } from "../../../../test/support/input";
import { lineOf, requestsOf } from "../../../../test/support/odata";
import { logged, owned } from "../../../../test/support/stage";
import { showRows } from "../../fixtures/rowList";
import Sorter from "../../Sorter";
import ODataTreeBindingAdapter, { type TreeRows } from "../ODataTreeBindingAdapter";
import { openShop } from "../v2/fixtures/shop";
import type { ODataTreeParameters } from "../v2/ODataTreeBinding";
import type { TreeNode } from "./layout";
import type { TreeSelectionChange } from "./treeSelection";

async function show(parameters: ODataTreeParameters, path = "/Units", threshold = 0) {
  const { service, model } = await openShop({}, { company: true });
  const binding = owned(model.bindTree(path, null, null, parameters));
  // Must come before the list is made, whose row texts already call `findNode`.
  ODataTreeBindingAdapter.apply(binding);
  const rows = binding as TreeRows;
  const view = showRows(
    rows,
    (context, row) => `${rows.findNode(row)?.level} ${context.getProperty("ID")}`,
    10,
    threshold,
  );
  await view.texts();
  return { ...view, service, rows, lines: () => requestsOf(service).map(lineOf) };
}

test("an organisation is expanded, scrolled through, collapsed and sorted", async () => {
  const { rows, list, texts, scrollTo } = await show({ rootLevel: 0 });
  await click(list.getItems()[0].getDomRef()!);
  await expect.poll(texts).toEqual(["0 Board", "1 Sales", "1 Research", "1 Legal", "0 Odd"]);

  rows.expand(1);
  await texts();
  // Sales adds its 100 children to the five rows. Row 50 counts towards the length but is a gap,
  // so it has no node.
  expect([rows.getLength(), rows._oRootNode?.magnitude, rows.findNode(50)]).toEqual([105, 105, undefined]);
  // S00 is row 2, below Board and Sales, which puts S97 at row 99.
  scrollTo(99);
  expect(await texts()).toEqual(["2 S97", "2 S98", "2 S99", "1 Research", "1 Legal", "0 Odd"]);
  expect([rows.getLength(), rows._oRootNode?.magnitude]).toEqual([105, 105]);

  // If Sales had stayed open below Board, its children would fill all ten visible rows. Five rows
  // show that collapsing Board closed it too.
  scrollTo(0);
  rows.collapse(0);
  rows.expand(0);
  expect(await texts()).toHaveLength(5);
  rows.sort(new Sorter("ID", true));
  expect(await texts()).toEqual(["0 Odd", "0 Board"]);
});

test("levels expand by themselves below a single root, but not a node that was collapsed", async () => {
  const { rows, texts } = await show({ rootNodeID: "Research", displayRootNode: true, numberOfExpandedLevels: 2 });
  expect(await texts()).toEqual(["0 Research", "1 Lab", "2 Bench"]);
  rows.collapseToLevel(1);
  expect(await texts()).toEqual(["0 Research", "1 Lab"]);
  rows.expandToLevel(2);
  expect(await texts()).toHaveLength(3);
});

test("collapsing a level closes and deselects what lies below it, and nothing else", async () => {
  const { rows, texts } = await show({ rootNodeID: "Board", numberOfExpandedLevels: 2 });
  // Sales and its 100 children take rows 0 to 100, then come Research, Lab and Bench.
  expect(rows.findNode(103)?.groupID).toBe("/Research/Lab/Bench/");
  rows.selectAll();
  rows.collapseToLevel();
  await texts();
  rows.expand(1);
  // Lab is row 2 here. It comes back closed, without Bench, and is missing from the selection
  // below.
  expect(await texts()).toEqual(["0 Sales", "0 Research", "1 Lab", "0 Legal"]);
  expect(rows.getSelectedIndices()).toEqual([0, 1, 3]);
});

test("the bundled mode loads whole groups", async () => {
  const { rows, lines } = await show({ rootNodeID: "Board", numberOfExpandedLevels: 1, autoExpandMode: "Bundled" });
  // Only the first ten rows were shown, yet row 90 is there without waiting.
  expect(rows.getContexts(90, 5).map((context) => context?.getProperty("ID"))).toEqual([
    "S89",
    "S90",
    "S91",
    "S92",
    "S93",
  ]);
  expect(lines()).toHaveLength(3);
});

test("the walks visit gaps too, and stop when they have enough", async () => {
  const { rows } = await show({ rootNodeID: "Board", numberOfExpandedLevels: 1 });
  const visited: (TreeNode | undefined)[] = [];
  rows._map(rows._oRootNode, (node) => visited.push(node));
  // The first visit is the artificial root, which is no row. The 104 others are three top rows,
  // the 100 children of Sales, and Lab.
  expect(visited.slice(1)).toEqual(Array.from({ length: 104 }, (_, row) => rows.findNode(row)));

  const leaves: TreeNode[] = [];
  expect(rows._match(rows._oRootNode, leaves, 2, (node) => node?.isLeaf)).toBe(true);
  expect(leaves.map(({ groupID }) => groupID)).toEqual(["/Sales/S00/", "/Sales/S01/"]);
});

test.each(["GET Units", "$batch"])("a failure of %s leaves gaps, and starts no loop of requests", async (match) => {
  logged("fatal");
  const { service, rows, texts, scrollTo, lines } = await show({ rootNodeID: "Sales" });
  // Set only now, so that the first page loads. It allows for more failures than the one expected,
  // so repeated requests would raise the count above two.
  service.fault({ match, status: 500, times: 9 });
  scrollTo(50);
  expect(new Set(await texts())).toEqual(new Set(["…"]));
  expect([rows.getLength(), lines().length]).toEqual([100, 2]);
});

test("a slash in a key makes no node the descendant of another", async () => {
  const { rows, texts } = await show({ rootNodeID: "Odd", numberOfExpandedLevels: 1 });
  rows.collapse(6);
  expect((await texts()).slice(6)).toEqual(["0 O'Neil", "0 O'Neil/Son", "1 s"]);
  // The slash is encoded in the group id, which leaves one segment and so depth 1. Unencoded it
  // would give 2, and the id would begin with that of O'Neil, whose collapse would then reach this
  // node.
  expect(rows._getGroupIdLevel(rows.findNode(7)?.groupID)).toBe(1);
});

test("a tree by navigation opens what came expanded without a request, and pages its top level", async () => {
  const { rows, texts, scrollTo, lines } = await show(
    { navigation: { Folders: "Children" }, expand: "Children" },
    "/Folders",
    2,
  );
  rows.expand(0);
  expect((await texts()).slice(0, 4)).toEqual(["0 F00", "1 F00.00", "1 F00.01", "0 F01"]);
  expect([rows.findNode(3)?.isLeaf, lines().length]).toEqual([true, 1]);

  scrollTo(30);
  // The two open children of F00 shift the later folders, so F28 is at row 30.
  expect(await texts()).toEqual(["0 F28", "0 F29"]);
  scrollTo(0);
  rows.expand(1);
  expect((await texts()).slice(0, 3)).toEqual(["0 F00", "1 F00.00", "2 F00.00.00"]);
});

test("select-all takes in the rows that load later, except one that was deselected", async () => {
  const { rows, texts, scrollTo } = await show({ rootNodeID: "Board", numberOfExpandedLevels: 1 });
  rows.selectAll();
  rows.removeSelectionInterval(2, 2);
  scrollTo(50);
  await texts();
  expect(rows.getSelectedIndices()).toEqual(expect.arrayContaining([0, 1, 3, 50, 59]));
  expect(rows.getSelectedIndices()).not.toContain(2);

  // Clearing must also end the select-all mode, or the rows that load at 80 would arrive selected.
  rows.removeSelectionInterval(0, 0);
  rows.clearSelection();
  scrollTo(80);
  await texts();
  expect(rows.getSelectedIndices()).toEqual([]);
});

test("each selection tells which rows changed and where the lead went", async () => {
  const warnings = logged("warning");
  const { rows } = await show({ rootNodeID: "Board", numberOfExpandedLevels: 1 });
  const changes: TreeSelectionChange[] = [];
  rows.attachSelectionChanged((event) => changes.push(event.getParameters()));
  // `rowIndices` holds only rows whose state flips: going from 2–5 to 4–7 reports 2, 3, 6 and 7.
  // The lead is the higher end of an added interval, even at row 12, which is not loaded and so
  // not selected.
  const steps: [action: () => void, rowIndices: number[], oldIndex: number, leadIndex: number][] = [
    [() => rows.setSelectionInterval(5, 2), [2, 3, 4, 5], -1, 5],
    [() => rows.setSelectionInterval(4, 7), [2, 3, 6, 7], 5, 7],
    [() => rows.setSelectedIndex(4), [5, 6, 7], 7, 4],
    [() => rows.addSelectionInterval(0, 0), [0], 4, 0],
    [() => rows.removeSelectionInterval(4, 5), [4], 0, 0],
    [() => rows.removeSelectionInterval(0, 1), [0], 0, -1],
    [() => rows.addSelectionInterval(9, 12), [9, 10], -1, 12],
  ];
  for (const [action, rowIndices, oldIndex, leadIndex] of steps) {
    action();
    expect(changes.splice(0)).toMatchObject([{ rowIndices, oldIndex, leadIndex }]);
  }
  expect(rows.getSelectedIndex()).toBe(10);
  expect(rows.getSelectedContexts().map((context) => context.getProperty("ID"))).toEqual(["S08", "S09"]);

  // Row 50 is a gap, so selecting it only warns. Collapsing Sales raises no event either, though
  // no row is selected afterwards; `resetData` does raise one, with no rows in it.
  rows.setSelectedIndex(50);
  rows.collapse(0);
  expect([warnings.length, changes, rows.getSelectedIndices()]).toEqual([1, [], []]);
  rows.resetData();
  expect(changes).toEqual([{ rowIndices: [], oldIndex: -1, leadIndex: -1 }]);
});
