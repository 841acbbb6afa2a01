/*
 * Replays the steps of `identityDiff` on a copy of the old list, for random pairs of lists, and
 * compares their number with that of `arrayDiff`.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { arrayDiff } from "../../kit/arrayDiff";
import { identityDiff } from "./identityDiff";

test("the steps turn the old list into the new one, and are the fewest unless entries repeat", () => {
  // Values from so small a range make the two lists share entries; five possible values also make
  // repeats likely.
  const list = fc.oneof(fc.uniqueArray(fc.nat(12)), fc.array(fc.nat(4)));
  const isUnique = (entries: number[]) => new Set(entries).size === entries.length;
  fc.assert(
    fc.property(list, list, (before, after) => {
      const steps = identityDiff(before, after);
      const patched = [...before];
      for (const { type, index } of steps) {
        // Steps apply in order, so all before `index` is already final: [1,2] to [2,3] deletes at
        // 0, then inserts `after[1]`.
        if (type === "insert") patched.splice(index, 0, after[index]);
        else patched.splice(index, 1);
      }
      expect([patched, identityDiff(before, before)]).toEqual([after, []]);
      if (isUnique(before) && isUnique(after)) expect(steps).toHaveLength(arrayDiff(before, after).length);
    }),
  );
});
