import fc from "fast-check";
import { expect, onTestFinished, test, vi } from "vitest";
import { arrayDiff } from "../kit/arrayDiff";
import { parseXML } from "../kit/xml";
import JSONModel from "./json/JSONModel";
import type ListBinding from "./ListBinding";
import { type Likeness, listDiff } from "./listDiff";
import Sorter from "./Sorter";
import { fingerprint } from "./values";
import XMLModel from "./xml/XMLModel";

test("the fewest steps turn the old list into the new one, also when entries repeat or share a key", () => {
  const list = fc.oneof(fc.uniqueArray(fc.nat(12)), fc.array(fc.nat(4), { maxLength: 14, size: "max" }));
  const coarse: Likeness = { same: Object.is, keyOf: (entry) => Number(entry) % 2 };
  fc.assert(
    fc.property(list, list, fc.constantFrom(undefined, coarse), (before, after, likeness) => {
      const steps = listDiff(before, after, likeness);
      const patched = [...before];
      for (const { type, index } of steps) {
        if (type === "insert") patched.splice(index, 0, after[index]);
        else patched.splice(index, 1);
      }
      expect([patched, steps.length]).toEqual([after, arrayDiff(before, after).length]);
    }),
    { numRuns: 1000 },
  );
});

test("a fingerprint ignores the order of members, ends at a cycle, and sees a difference at any depth", () => {
  const cyclic = (id: number) => {
    const entry = { date: new Date(5), children: [{ deep: { id }, parent: {} }] };
    entry.children[0].parent = entry;
    return entry;
  };
  expect(fingerprint({ a: 0, b: cyclic(1) })).toBe(fingerprint({ b: cyclic(1), a: -0 }));
  expect(fingerprint(cyclic(1))).not.toBe(fingerprint(cyclic(2)));
});

const ids = Array.from({ length: 300 }, (_, index) => String(1000 + index));
const markup = `<r>${ids.map((id) => `<e id="${id}"/>`).join("")}</r>`;

test.each<[string, () => ListBinding, string]>([
  ["JSON", () => new JSONModel(ids.map((id) => ({ id }))).bindList("/"), "id"],
  ["XML", () => new XMLModel(parseXML(markup)).bindList("/r/e"), "@id"],
])("a reversed %s list costs a few comparisons for each entry", (_kind, bind, path) => {
  const binding = bind();
  onTestFinished(() => binding.destroy());
  binding.enableExtendedChangeDetection();
  binding.getContexts(0, ids.length);
  const same = vi.spyOn(binding as ListBinding & { _isSameEntry: Likeness["same"] }, "_isSameEntry");
  binding.sort(new Sorter(path, true));
  expect(binding.getContexts(0, ids.length).diff).toHaveLength(2 * (ids.length - 1));
  expect(same.mock.calls.length).toBeLessThan(2 * ids.length);
});
