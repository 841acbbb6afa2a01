/*
 * Checks the object helpers on small graphs: dotted names, merging, copying, comparing, walking
 * and removing duplicates. Each test builds its own objects, so no state passes from one to the
 * next. A DOM is needed, since elements serve as values that are shared by a merge and compared by
 * identity.
 */
import { describe, expect, it } from "vitest";
import { deepCopy, each, equal, extend, getObject, setObject, unique, withDefaults } from "./objects";

describe("dotted names", () => {
  it("creates missing levels only when asked to", () => {
    const root = {};
    expect(getObject("a.b.c", undefined, root)).toBeUndefined();
    expect(root).toEqual({});
    // One level is left uncreated: 3 keys less 1 creates `a` and `b`, while `c` is only read.
    expect(getObject("a.b.c", 1, root)).toBeUndefined();
    expect(getObject("x.y", 0, root)).toEqual({});
    setObject("a.d.e", 0, root);
    expect(root).toEqual({ a: { b: {}, d: { e: 0 } }, x: { y: {} } });
    expect(getObject("a.d.e", undefined, root)).toBe(0);
  });
});

describe("extend", () => {
  it("merges objects, replaces arrays and shares only what is not plain data", () => {
    const source = { nested: { b: 2 }, list: [{ n: 1 }], date: new Date(0), node: document.body };
    // The null source is skipped. The target's two list entries give way to one, since arrays are
    // not merged by index.
    const result = extend(true, { nested: { a: 1 }, list: [{ n: 7 }, { n: 8 }] }, null, source);
    expect(result.nested).toEqual({ a: 1, b: 2 });
    expect(result.list).toEqual([{ n: 1 }]);
    expect(result.list[0]).not.toBe(source.list[0]);
    expect(result.date).toBe(source.date);
    expect(result.node).toBe(document.body);
    expect(extend({}, source).nested).toBe(source.nested);
  });

  it("cannot be made to write to a prototype", () => {
    // JSON.parse makes `__proto__` an own member, where an object literal would set the prototype.
    const hostile = JSON.parse('{"__proto__": {"a": 1}, "constructor": {"prototype": {"a": 1}}}') as object;
    const [merged, copy] = [extend(true, {}, hostile), deepCopy(hostile)];
    // The inherited `constructor` is not taken as a merge target, so the walk never reaches
    // Object.prototype through it.
    for (const object of [merged, copy, Object.prototype]) expect(object).not.toHaveProperty("a");
    expect([Object.keys(merged), Object.keys(copy)]).toEqual([["constructor"], ["__proto__", "constructor"]]);
  });

  it("leaves a default in place for an option that is undefined", () => {
    expect(withDefaults({ a: undefined, b: null }, { a: 1, b: 2, c: 3 })).toEqual({ a: 1, b: null, c: 3 });
  });

  it("copies a cycle as a cycle", () => {
    const parent = { children: [] as { parent: object }[] };
    parent.children.push({ parent });
    const copy = deepCopy(parent);
    expect(copy).not.toBe(parent);
    // The child finds the copy already registered for its parent, so the new graph closes on
    // itself.
    expect(copy.children[0].parent).toBe(copy);
  });
});

describe("equal", () => {
  it.each([
    [{ a: [1, { b: NaN }] }, { a: [1, { b: NaN }] }, true],
    [new Date(5), new Date(5), true],
    [new Date(5), new Date(6), false],
    [new Date(5), {}, false],
    [null, undefined, false],
    [1, "1", false],
    [[], {}, false],
    [Array(2), [1, 2], false],
    [{ a: undefined }, { b: undefined }, false],
    [{ a: 1 }, { a: 1, b: 2 }, false],
    [new Map([[1, 1]]), new Map(), false],
    [document.createElement("p"), document.createElement("p"), false],
  ])("%o and %o: %s", (a, b, expected) => {
    // Both directions are checked, because the comparison walks the keys of its left side only.
    expect([equal(a, b), equal(b, a)]).toEqual([expected, expected]);
  });

  it("limits the depth and can accept extra members", () => {
    // The outer pair has depth 0 and the pair under `a` depth 1, both below 2. The numbers are
    // settled by identity.
    expect(equal({ a: { b: 1 } }, { a: { b: 1 } }, 2)).toBe(true);
    expect(equal({ a: { b: 1 } }, { a: { b: 2 } }, 1)).toBe(false);
    expect(equal({ a: { b: 1 } }, { a: { b: 1, c: 2 }, d: 3 }, 3, true)).toBe(true);
    expect(equal({ a: 1, d: 3 }, { a: 1 }, 3, true)).toBe(false);
  });

  it("ends on cyclic graphs", () => {
    const ring = (label: string) => {
      const node: Record<string, unknown> = {};
      return Object.assign(node, { next: { back: node, label } });
    };
    // A pair counts as equal once it is queued, so coming back to the node finds a verdict and the
    // walk ends.
    expect(equal(ring("a"), ring("a"))).toBe(true);
    expect(equal(ring("a"), ring("b"))).toBe(false);
  });
});

it("walks an object with a member named length like any other, until told to stop", () => {
  const keys: string[] = [];
  // `push` returns the new length: 1 < 2 goes on, 2 < 2 is false and stops the walk before `b`.
  each({ length: 0, a: 1, b: 2 }, (key) => keys.push(key) < 2);
  expect(keys).toEqual(["length", "a"]);
});

it("removes duplicates in place", () => {
  const list = [3, 1, 3, "1", 1];
  expect(unique(list)).toBe(list);
  expect(list).toEqual([3, 1, "1"]);
});
