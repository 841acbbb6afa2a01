/*
 * Checks how filters, sorters and parameters are turned into the text of an OData query. Literals
 * come first, then whole filter expressions, then values whose type is unknown or that are
 * function calls, where a value must stay a single operand. One test sends its expression to the
 * test service and compares the count with client-side filtering. Expressions come out
 * percent-encoded, so expectations are either encoded or compared after decoding.
 */
import { expect, test } from "vitest";
import { loadMetadata, startService } from "../../../test/support/odata";
import { logged } from "../../../test/support/stage";
import { sjax } from "../../kit/http";
import Filter from "../Filter";
import FilterProcessor from "../FilterProcessor";
import Sorter from "../Sorter";
import ODataFilter from "./Filter";
import ODataUtils, { type AnyFilter } from "./ODataUtils";

function write(filters: AnyFilter[], metadata = loadMetadata()): string | undefined {
  return ODataUtils._createFilterParams(filters, metadata, metadata._getEntityTypeByPath("/Products"));
}

/**
 * Makes one filter with two conditions on the same path. Both bounds are exclusive, unlike those
 * of the "BT" operator.
 */
const between = (path: string, low: unknown, high: unknown) =>
  new ODataFilter(path, [
    { operator: "GT", value1: low },
    { operator: "LT", value1: high },
  ]);

// Numbers are written without an exponent where the type allows none: `String(1.5e21)` would be
// "1.5e+21", but a decimal needs all its digits. A value that does not fit its type's syntax is
// quoted, even an array whose text only begins like a number. Dates lose their milliseconds, so
// 999 is still second 0.
test.each([
  ["it's", "String", "'it''s'"],
  [null, "String", "null"],
  [1.5, "Decimal", "1.5M"],
  [-0.00000012, "Decimal", "-0.00000012M"],
  [1.5e21, "Decimal", "1500000000000000000000M"],
  ["-1234567890123456789", "Int64", "-1234567890123456789L"],
  ["1.5E+10", "Single", "1.5E+10f"],
  [0.1, "Double", "0.1"],
  [false, "Boolean", "false"],
  ["PT13H20M", "Time", "time'PT13H20M'"],
  [999, "DateTime", "datetime'1970-01-01T00:00:00'"],
  [new Date("0800-03-01T23:05Z"), "DateTimeOffset", "datetimeoffset'0800-03-01T23:05:00Z'"],
  ["x' or 1 eq 1", "Guid", "guid'x'' or 1 eq 1'"],
  ["0A')/Secrets('", "Binary", "binary'0A'')/Secrets('''"],
  ["1 or true", "Int32", "'1 or true'"],
  [["1M or 1"], "Decimal", "'1M or 1'"],
  ["true or true", "Boolean", "'true or true'"],
  ["soon", "DateTime", "'soon'"],
])("%j as Edm.%s is %s", (value, type, literal) => {
  expect(ODataUtils.formatValue(value, `Edm.${type}`)).toBe(literal);
});

// Filters on the same path are joined with "or" and the groups with "and", in the order in which
// the paths first appear. A missing upper bound becomes null, but 0 is kept as a real bound. A
// filter given as a function has no counterpart in a query and is written as "true".
test.each<[AnyFilter[], string | undefined]>([
  [[], undefined],
  [
    [new Filter("Price", "GT", 100), new Filter("ID", "EQ", 3), new Filter("Price", "LT", 0)],
    "(Price gt 100M or Price lt 0M) and ID eq 3",
  ],
  [
    [new Filter("Price", "BT", -1, 0), new Filter("ID", "BT", 1)],
    "(Price ge -1M and Price le 0M) and (ID ge 1 and ID le null)",
  ],
  [
    [new Filter("Name", "Contains", "a&b"), new Filter("Category/Name", "EQ", null)],
    "substringof(%27a%26b%27,Name) and Category/Name eq null",
  ],
  [
    [new Filter("Name", "StartsWith", "a"), new Filter("Name", "EndsWith", "z")],
    "(startswith(Name,%27a%27) or endswith(Name,%27z%27))",
  ],
  [
    [
      new Filter([new Filter("ID", "NE", 1), new Filter([new Filter("ID", () => true)])], true),
      new Filter([new Filter("ID", "LE", 2)]),
    ],
    "((ID ne 1 and (true)) or (ID le 2))",
  ],
  [[between("ID", 1, 4), new Filter("ID", "EQ", 9)], "((ID gt 1 and ID lt 4) or ID eq 9)"],
])("filters are written as an expression: %#", (filters, expression) => {
  // The table uses plain spaces for legibility, while its other special characters are already
  // encoded.
  expect(write(filters)).toBe(expression?.replaceAll(" ", "%20"));
});

// A call is kept only if the path is a call too. In the second row the texts become 0 first, then
// the inner calls, leaving "concat( 0, 0 )" and at last "0", which proves a single call.
// "tolower('a' or 'b')" becomes "tolower(0 or 0)", which cannot be reduced, so it is quoted.
test.each([
  ["tolower(Name)", "tolower('Sencha')", "tolower('Sencha')"],
  ["tolower(Name)", "concat( trim('a) or (''b'), substring(Category/Name, 1) )", undefined],
  ["tolower(Name)", "tolower('a') or true", "'tolower(''a'') or true'"],
  ["tolower(Name)", "tolower('a'))or(true", "'tolower(''a''))or(true'"],
  ["tolower(Name)", "tolower('a' or 'b')", "'tolower(''a'' or ''b'')'"],
  ["tolower(Name)", "Name", "'Name'"],
  ["Bogus", "tolower('a')", "'tolower(''a'')'"],
  ["Name", "tolower('a')", "'tolower(''a'')'"],
])("beside the path %s, the value %s is written as %s", (path, value, operand = value) => {
  // A missing operand in the table means that the value is expected unchanged.
  logged("error");
  expect(decodeURIComponent(write([new Filter(path, "EQ", value)])!)).toBe(`${path} eq ${operand}`);
});

test("a path that names no property is reported, and its value passed through", () => {
  const errors = logged("error");
  // The value already is one complete text literal, so it gets no second pair of quotes.
  expect(write([new Filter("tolower(Name)", "Contains", "'a b'")])).toBe("substringof(%27a%20b%27,tolower(Name))");
  expect(errors).toEqual([
    "Assertion failed: PropertyType for property tolower(Name) of EntityType Product not found!",
    "Assertion failed: Type for filter property could not be found in metadata!",
  ]);
});

// "'a' or 'b'" starts and ends with a quote, yet its inner quotes are not doubled, so it is no
// single literal and gets quoted as a whole. Numbers pass as they are.
test.each([
  ["x' or 1 eq 1 or 'a", "'x'' or 1 eq 1 or ''a'"],
  ["'a' or 'b'", "'''a'' or ''b'''"],
  ["1 or true", "'1 or true'"],
  ["Name", "'Name'"],
  ["", "''"],
  ["'it''s'", "'it''s'"],
  ["guid'01'", "guid'01'"],
  ["1.5M", "1.5M"],
  [2015, "2015"],
])("%j stays one operand where its type is unknown", (value, operand) => {
  logged("error");
  const metadata = loadMetadata();
  const suppliers = metadata._getEntityTypeByPath("/Suppliers");
  // The type is unknown for three reasons: no entity type is given, the property does not exist,
  // or its type is a complex one that has no literal form.
  for (const [path, type] of [
    ["Name", undefined],
    ["Bogus", suppliers],
    ["StreetAddress", suppliers],
  ] as const) {
    const expression = ODataUtils._createFilterParams([new Filter(path, "EQ", value)], metadata, type);
    expect(decodeURIComponent(expression!)).toBe(`${path} eq ${operand}`);
  }
});

test("converted filters select what the originals do, in the service and on the client", () => {
  const service = startService();
  const metadata = loadMetadata(service);
  const originals = [between("ID", 1, 5), between("Price", 1236, 1240)];
  const converted = originals.map((filter) => filter.convert());
  expect(write(converted, metadata)).toBe(write(originals, metadata));

  // The service only returns a count, so the client-side filter below supplies the IDs of the two
  // rows.
  expect(sjax({ url: `${service.url}/Products/$count?$filter=${write(originals, metadata)}` }).data).toBe("2");
  const passing = FilterProcessor.apply(service.rows("Products"), converted, (row, path) => row[path]);
  expect(passing.map(({ ID }) => ID)).toEqual([3, 4]);
});

test("sorters and URL parameters", () => {
  expect(ODataUtils.createSortParams([new Sorter("Name"), new Sorter("Price", true)])).toBe(
    "$orderby=Name%20asc,Price%20desc",
  );
  expect([ODataUtils.createSortParams([]), ODataUtils.createFilterParams([])]).toEqual([undefined, undefined]);

  const list = ["a=1"];
  // An array is handed back itself, not as a copy.
  expect(ODataUtils._createUrlParamsArray(list)).toBe(list);
  // The method is passed unbound, so it must work without `this`. An object becomes one joined
  // string in which names and values are encoded but a leading "$" stays.
  const lists = [{ $top: 5, $expand: "a/b c", "x&y": true }, {}, "a=1", "", null].map(ODataUtils._createUrlParamsArray);
  expect(lists).toEqual([["$top=5&$expand=a%2Fb%20c&x%26y=true"], [], ["a=1"], [], []]);
});
