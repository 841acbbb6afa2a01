/*
 * Checks that list changes are found both correctly and cheaply. Random lists measure `listDiff`
 * against the step count of `arrayDiff`, and a second test covers fingerprints of nested and
 * cyclic values. The remaining tests drive real model bindings and count work instead of time:
 * calls of `same` for a reversed list, and member listings for entries that refer to one another.
 */
import fc from "fast-check";
import { expect, onTestFinished, test, vi } from "vitest";
import { arrayDiff } from "../kit/arrayDiff";
import { createFingerprinter } from "../kit/objects";
import { parseXML } from "../kit/xml";
import JSONModel from "./json/JSONModel";
import type ListBinding from "./ListBinding";
import { type Likeness, listDiff } from "./listDiff";
import Sorter from "./Sorter";
import XMLModel from "./xml/XMLModel";

test("the fewest steps turn the old list into the new one, also when entries repeat or share a key", () => {
  const list = fc.oneof(fc.uniqueArray(fc.nat(12)), fc.array(fc.nat(4), { maxLength: 14, size: "max" }));
  // The key is the parity, so 1 and 3 share a key without being the same. This makes the lookup
  // compare entries within one key.
  const coarse: Likeness = { same: Object.is, keyOf: (entry) => Number(entry) % 2 };
  fc.assert(
    fc.property(list, list, fc.constantFrom(undefined, coarse), (before, after, likeness) => {
      const steps = listDiff(before, after, likeness);
      const patched = [...before];
      for (const { type, index } of steps) {
        // Steps run front to back on the partly patched list, so an insert's index is also the
        // entry's final place in `after`. From [1, 2] to [2, 3], "delete 0" leaves [2] and "insert
        // 1" adds `after[1]`, which is 3.
        if (type === "insert") patched.splice(index, 0, after[index]);
        else patched.splice(index, 1);
      }
      expect([patched, steps.length]).toEqual([after, arrayDiff(before, after).length]);
    }),
    { numRuns: 1000 },
  );
});

test("a fingerprint ignores the order of members, ends at a cycle, and sees a difference in nested objects", () => {
  const fingerprint = createFingerprinter();
  const cyclic = (id: number) => {
    const entry = { date: new Date(5), children: [{ deep: { id }, parent: {} }] };
    // Replaces the empty placeholder, so that the child leads back to its owner and closes the
    // cycle.
    entry.children[0].parent = entry;
    return entry;
  };
  expect(fingerprint({ a: 0, b: cyclic(1) })).toBe(fingerprint({ b: cyclic(1), a: -0 }));
  expect(fingerprint(cyclic(1))).not.toBe(fingerprint(cyclic(2)));
});

/**
 * All ids have four digits, so they sort alike as text and as numbers, and descending order is an
 * exact reversal.
 */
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
  const comparing = binding as ListBinding & { _createLikeness(): Likeness };
  const likeness = comparing._createLikeness();
  const same = vi.spyOn(likeness, "same");
  // The binding must get this very object, or the spy would see no calls. It is in place before
  // the sort because `listDiff` takes `same` off the likeness as it starts.
  vi.spyOn(comparing, "_createLikeness").mockReturnValue(likeness);
  binding.sort(new Sorter(path, true));
  // In a reversed list only one entry can keep its place: the other 299 are deleted and inserted
  // again, 598 steps in all.
  expect(binding.getContexts(0, ids.length).diff).toHaveLength(2 * (ids.length - 1));
  expect(same.mock.calls.length).toBeLessThan(2 * ids.length);
});

type Person = Record<string, unknown>;

test.each<[string, number, (person: Person, index: number, owner: { people: Person[] }) => unknown]>([
  ["all each other", 9, (_person, _index, { people }) => [...people]],
  ["their owner", 300, (_person, _index, owner) => owner],
  ["their neighbours", 5000, (_person, index, { people }) => [people[index - 1], people[index + 1]]],
])("entries that refer to %s are each visited a few times per update", (_kind, count, linksOf) => {
  const owner = { people: Array.from({ length: count }, (_, id): Person => ({ id })) };
  // Links are set once all people exist, since a neighbour may come later in the list.
  owner.people.forEach((person, index) => (person.links = linksOf(person, index, owner)));
  const model = new JSONModel(owner);
  const binding = model.bindList("/people");
  onTestFinished(() => binding.destroy());

  // Every walk lists the members of the objects that it visits. A walk that explodes is cut short.
  let visits = 0;
  const [keys, entries] = [Object.keys, Object.entries];
  const counted =
    <Result>(list: (object: object) => Result) =>
    (object: object) => {
      if (++visits > 100 * count) throw new Error("too many visits");
      return list(object);
    };
  // The counters replace global functions, so they must be undone in `finally`, or later tests
  // would run with them.
  Object.assign(Object, { keys: counted(keys), entries: counted(entries) });
  try {
    binding.enableExtendedChangeDetection();
    binding.attachChange(() => binding.getContexts(0, count));
    binding.getContexts(0, count);
    model.updateBindings();
    model.setProperty(`/people/${count >> 1}/id`, "edited");
  } finally {
    Object.assign(Object, { keys, entries });
  }
  // Still fails if something on the way caught the error thrown by the counter.
  expect(visits).toBeLessThan(100 * count);
});
