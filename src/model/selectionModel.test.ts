/*
 * Runs a selection model through lists of steps and compares what is selected, which row leads and
 * what the last step announced. A step is a function that still lacks its model, so the rows can
 * be written as data and each case starts with a fresh model.
 */
import { expect, it } from "vitest";
import { logged } from "../../test/support/stage";
import SelectionModel, { type SelectionParameters } from "./SelectionModel";

type Step = (model: SelectionModel) => unknown;

/**
 * The two numbers are the ends of a range, except for `move`, where they are a position and a
 * distance: `move(3, 2)` turns rows 2 to 4 into 2, 5 and 6.
 */
function intervalStep(verb: "set" | "add" | "remove" | "move" | "slice"): (first: number, second: number) => Step {
  return (first, second) => (model) => model[`${verb}SelectionInterval`](first, second);
}

const [set, add, remove, move, slice] = (["set", "add", "remove", "move", "slice"] as const).map(intervalStep);
const clear: Step = (model) => model.clearSelection();
const single: Step = (model) => model.setSelectionMode(SelectionModel.SINGLE_SELECTION);
const askForMax: Step = (model) => model.getMaxSelectionIndex();

// Each row: the steps, then the selection, the lead, and the rows that the last step reported.
it.each<[string, Step[], number[], number, number[] | undefined]>([
  ["replacing", [set(2, 5), set(4, 7)], [4, 5, 6, 7], 7, [2, 3, 6, 7]],
  ["a new lead alone", [set(4, 5), set(5, 4)], [4, 5], 4, []],
  ["no change", [set(4, 4), set(4, 4)], [4], 4, undefined],
  ["adding", [set(4, 5), add(7, 5)], [4, 5, 6, 7], 7, [6, 7]],
  ["removing", [set(4, 7), remove(5, 6)], [4, 7], 7, [5, 6]],
  ["removing the lead", [set(4, 5), remove(5, 9)], [4], -1, [5]],
  ["inserted rows", [set(2, 4), move(3, 2)], [2, 5, 6], 6, [3, 4, 5, 6]],
  ["deleted rows", [set(2, 2), add(5, 5), add(8, 8), slice(4, 5)], [2, 6], 6, [5, 6, 8]],
  ["a deleted row between two runs", [set(2, 3), add(8, 9), slice(3, 3)], [2, 7, 8], 8, [3, 7, 9]],
  ["a deleted lead", [add(5, 6), add(1, 3), slice(3, 3)], [1, 2, 4, 5], -1, [3, 4]],
  ["a deleted row, stored descending", [set(1, 3), askForMax, slice(0, 0)], [0, 1, 2], 2, [0]],
  ["clearing", [set(0, 1), clear], [], -1, [0, 1]],
  ["clearing nothing", [clear], [], -1, undefined],
  ["single mode, adding", [single, set(2, 7), add(1, 3)], [3], 3, [3, 7]],
  ["single mode, removing another row", [single, set(3, 3), remove(3, 2)], [3], 3, undefined],
])("%s", (_, steps, selection, lead, rows) => {
  const model = new SelectionModel(SelectionModel.MULTI_SELECTION);
  for (const step of steps.slice(0, -1)) step(model);
  const oldIndex = model.getLeadSelectedIndex();
  // Stays undefined when the last step fires no event, which differs from an event with an empty
  // list of rows, as for a new lead alone.
  let reported: SelectionParameters | undefined;
  model.attachSelectionChanged((event) => (reported = event.getParameters()));

  steps.at(-1)?.(model);
  expect([model.getSelectedIndices(), model.getLeadSelectedIndex()]).toEqual([selection, lead]);
  // An unchanged lead is expected as undefined: removing 5 and 6 from 4 to 7 keeps 7, while
  // removing the lead 5 reports -1.
  expect(reported).toEqual(rows && { rowIndices: rows, oldIndex, leadIndex: lead === oldIndex ? undefined : lead });
});

it("reports an end that is no number, even one that single mode ignores, and goes on", () => {
  const errors = logged("error");
  // The second index alone counts in the default mode, so 7 is selected although the first one is
  // refused.
  expect(new SelectionModel().setSelectionInterval("2" as never, 7).getSelectedIndices()).toEqual([7]);
  expect(errors).toEqual([expect.stringContaining("iFromIndex must be an integer")]);
});

it("copes with selecting all of a long list", () => {
  const model = new SelectionModel(SelectionModel.MULTI_SELECTION);
  // Of 201,000 rows the slice takes 100,000, so the last index is 100,999. Spreading lists of this
  // size into the arguments of one call can overflow the stack.
  model.setSelectionInterval(0, 199_999).addSelectionInterval(0, 200_999).sliceSelectionInterval(0, 99_999);
  expect([model.getMinSelectionIndex(), model.getMaxSelectionIndex()]).toEqual([0, 100_999]);
});
