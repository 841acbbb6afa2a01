/*
 * Checks the diff by applying its steps to a copy of the old list, and its length against a
 * separately computed longest common subsequence. Further tests fix where appended duplicates are
 * reported and how often entries are compared.
 */
import { array, assert, nat, property } from "fast-check";
import { expect, it, vi } from "vitest";
import { arrayDiff } from "./arrayDiff";

function commonLength(a: number[], b: number[]): number {
  let row = Array.from({ length: b.length + 1 }, () => 0);
  for (const entry of a) {
    const next = [0];
    // For [1, 2] and [2] the rows go from [0, 0] over [0, 0] to [0, 1], so the common length is 1.
    b.forEach((other, index) => next.push(entry === other ? row[index] + 1 : Math.max(row[index + 1], next[index])));
    row = next;
  }
  return row[b.length];
}

it("turns any list into any other in the fewest steps, comparing only their entries", () => {
  // Only the values 0 to 3 occur, so lists are full of duplicates and partial matches.
  const list = array(nat(3), { maxLength: 14, size: "max" });
  assert(
    property(list, list, (before, after) => {
      const steps = arrayDiff(before, after, (a, b) => a.valueOf() === b.valueOf());
      const copy = [...before];
      for (const { type, index } of steps) {
        if (type === "insert") copy.splice(index, 0, after[index]);
        else copy.splice(index, 1);
      }
      expect(copy).toEqual(after);
      expect(steps).toHaveLength(before.length + after.length - 2 * commonLength(before, after));
    }),
    { numRuns: 2000 },
  );
});

it("reports appended entries at the end, even when they equal the last one", () => {
  expect(arrayDiff([1, 1], [1, 1, 1, 1])).toEqual([
    { type: "insert", index: 2 },
    { type: "insert", index: 3 },
  ]);
});

it("compares a long list about once per entry when only its ends change", () => {
  const middle = Array.from({ length: 5000 }, (_, index) => index);
  const same = vi.fn(Object.is);
  // Each changed end costs one delete and one insert, hence four steps.
  expect(arrayDiff([-1, ...middle, -2], [-3, ...middle, -4], same)).toHaveLength(4);
  expect(same.mock.calls.length).toBeLessThan(5100);
});
