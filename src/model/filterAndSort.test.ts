/*
 * Checks filtering and sorting without a model: plain values go straight into the processors,
 * along with a function that reads a path from an entry. Filtering hands back the passing entries
 * in their old order, while sorting rearranges the given array itself. The tables go from single
 * operators to combined filters, and separate cases cover custom functions and malformed
 * descriptions.
 */
import { describe, expect, it } from "vitest";
import { logged } from "../../test/support/stage";
import Filter from "./Filter";
import type FilterOperator from "./FilterOperator";
import FilterProcessor from "./FilterProcessor";
import Sorter from "./Sorter";
import SorterProcessor from "./SorterProcessor";

const itself = (value: unknown) => value;
const member = (entry: Record<string, unknown>, path: string) => entry[path];

describe("filtering", () => {
  // A number and a text compare as numbers, so "10" is greater than 9, but two texts compare as
  // texts, so "10" is not greater than "9". Null and undefined fail even NE, because they are
  // turned away before a test runs. Upper-casing turns "ße" into "SSE", which "GASSE" also ends
  // with.
  it.each<[FilterOperator, unknown[], unknown[], unknown[]]>([
    ["EQ", [0], [0, "0", false], [1, null]],
    ["EQ", [new Date(5)], [new Date(5)], [new Date(6)]],
    ["EQ", ["e\u0301"], ["\u00c9"], ["e\u0301"]],
    ["NE", ["a"], ["b"], ["A", null, undefined]],
    ["GT", [9], ["10"], [9, "x"]],
    ["GT", ["9"], ["91"], ["10"]],
    ["LE", [2], [1, 2], [3, NaN]],
    ["BT", [10, 20], [10, 15, 20], [9, 21]],
    ["Contains", ["B"], ["abc"], ["ac"]],
    ["StartsWith", [1], ["12"], ["21"]],
    ["EndsWith", ["ße"], ["Straße", "GASSE"], ["e"]],
  ])("%s %j passes %j and not %j", (operator, [value1, value2], passing, failing) => {
    const filter = new Filter("", operator, value1, value2);
    expect(FilterProcessor.apply([...failing, ...passing], [filter], itself)).toEqual(passing);
  });

  const entries = [1, 2, 3].flatMap((a) => [1, 2].map((b) => ({ a, b })));
  const is = (path: string, value: number) => new Filter(path, "EQ", value);
  const both = (a: number, b: number) => new Filter({ filters: [is("a", a), is("b", b)], and: true });

  // In the first row a may be 1 or 3 and b must be 2, which leaves 12 and 32. In the third the
  // multi filter lets 11, 31 and 32 through, and b = 1 then removes 32. The last row needs its own
  // rule, since "and" over no members would otherwise pass everything.
  it.each<[string, Filter[], string[]]>([
    ["one path by or, several by and", [is("a", 1), is("b", 2), is("a", 3)], ["12", "32"]],
    ["multi filters side by side by or", [both(1, 1), both(2, 2)], ["11", "22"]],
    ["multi filters and paths by and", [new Filter([both(1, 1), is("a", 3)], false), is("b", 1)], ["11", "31"]],
    ["no members to nothing", [new Filter([], true)], []],
  ])("joins %s", (_, filters, expected) => {
    expect(FilterProcessor.apply(entries, filters, member).map(({ a, b }) => `${a}${b}`)).toEqual(expected);
  });

  it("gives a custom test the normalised value, and takes any name for a path", () => {
    const filter = new Filter("__proto__", (text: string) => text === "ABC");
    expect(FilterProcessor.apply(["abc", "x", null], [filter], itself)).toEqual(["abc"]);
  });

  it("refuses a text operator on a number", () => {
    expect(() => FilterProcessor.apply([1], [new Filter("", "Contains", "1")], itself)).toThrow(
      'Only "String" values are supported for the FilterOperator: "Contains".',
    );
  });

  it("reports a description that makes no filter", () => {
    const errors = logged("error");
    // Only the last two are reported. The one with a bad member still counts as a multi filter,
    // while the one without a value stays undecided.
    const filters = [new Filter("a", "EQ", ""), new Filter({ path: "a", operator: "EQ" }), new Filter([{} as Filter])];
    expect(filters.map((filter) => filter._bMultiFilter)).toEqual([false, undefined, true]);
    expect(errors).toEqual(["Wrong parameters defined for filter.", expect.stringContaining("has to be instance of")]);
  });
});

describe("sorting", () => {
  // Null and undefined come last in ascending order and therefore first in descending order. Ties
  // are not reversed: "a" stays ahead of "A" in both directions.
  it.each<[unknown[], boolean, unknown[]]>([
    [[null, 10, 2], false, [2, 10, null]],
    [[2, undefined, 10], true, [undefined, 10, 2]],
    [["b", "ä", "a", "A"], false, ["a", "A", "ä", "b"]],
    [["a", "A", "b"], true, ["b", "a", "A"]],
    [[new Date(9), new Date(1)], false, [new Date(1), new Date(9)]],
  ])("orders %j (descending: %j) in place, keeping ties", (values, descending, expected) => {
    SorterProcessor.apply(values, [new Sorter("", descending)], itself);
    expect(values).toEqual(expected);
  });

  it("asks the next sorter on a tie, and prefers a sorter's own comparison", () => {
    const byLength = new Sorter("name");
    // "b" and "c" tie at length 1, so the second sorter puts "c" first. By name alone, "aaa" would
    // lead.
    byLength.fnCompare = (a: string, b: string) => a.length - b.length;
    const entries = [{ name: "aaa" }, { name: "b" }, { name: "c" }];
    const sorted = SorterProcessor.apply(entries, [byLength, new Sorter({ path: "name", descending: true })], member);
    expect(sorted.map(({ name }) => name)).toEqual(["c", "b", "aaa"]);
  });

  it("drops a model's name from the path", () => {
    expect([new Sorter("shop>price").sPath, new Sorter(">price").sPath]).toEqual(["price", ">price"]);
  });
});
