/*
 * Checks both directions of a route pattern, from hash to arguments and from arguments to hash,
 * including which required values are reported as missing.
 */
import { expect, it } from "vitest";
import { type RouteArguments, RoutePattern } from "./routePatterns";

// With "{a?}/{b?}", the slash in "/2" belongs to the pattern and isn't skipped as an extra one, so
// "2" goes to `b` and the empty `a` gets no entry.
it.each<[string, string, RouteArguments | undefined]>([
  ["", "", {}],
  ["", "a", undefined],
  ["Product/{id}", "Product/42/", { id: "42" }],
  ["Product/{id}", "/Product/42", { id: "42" }],
  ["{a?}/{b?}", "/2", { b: "2" }],
  ["Product/{id}", "Product/", undefined],
  ["Product/{id}", "Product/4/2", undefined],
  ["Products('{id}').x", "Products('%E0').x", { id: "%E0" }],
  ["a.b", "axb", undefined],
  ["list/{a?}/{b?}", "list", {}],
  ["list/{a?}/{b?}", "list//2", { b: "2" }],
  ["list/{a?}/edit", "list/edit", {}],
])("'%s' reads '%s' as %j", (pattern, hash, expected) => {
  expect(new RoutePattern(pattern).match(hash)).toEqual(expected);
});

// Zero counts as a value, "$1" is kept as it is, and an empty `tab` leaves its slash when a later
// value follows. The name `toString` shows that a property every object inherits isn't taken for a
// value.
it.each([
  [{ id: 0 }, "item/0"],
  [{ id: "a b&$1", tab: "x" }, "item/a b&$1/x"],
  [{ id: 1, toString: "last" }, "item/1//last"],
])("fills in %j", (values, hash) => {
  const pattern = new RoutePattern("item/{id}/{tab?}/{toString?}");
  expect(pattern.fill(values as RouteArguments)).toBe(hash);
  // An empty string counts as missing for a required parameter; optional ones are not reported.
  expect(pattern.findMissing({ id: "" })).toEqual(["id"]);
});
