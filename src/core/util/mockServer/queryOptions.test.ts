/*
 * Checks how the mock server evaluates $filter and $select on plain lists of entries. The cases
 * call the server's methods directly, without a request, on a MockServer made anew for each test.
 * The filter tables compare the ids that remain, or the error thrown. The select tests compare the
 * records built and, where nothing needs rebuilding, the identity of the objects.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { logged, owned } from "../../../../test/support/stage";
import MockServer from "./MockServer";

/**
 * Price is a number, null or text, and Code is text or a number, so a filter meets values of
 * unlike kinds. The Price "10" of entry 4 passes "Price gt 5M" as a number; compared as text, it
 * would come before "5".
 */
const ENTRIES = [
  { ID: 1, Name: "x", Price: 3, Code: "5", Active: true, Day: "/Date(946684800000)/", Address: { City: "Bonn" } },
  { ID: 2, Name: "y", Price: 7.5, Code: 5, Active: false, Day: "/Date(1425168000000)/", Address: { City: "Cork" } },
  { ID: 3, Name: "abab", Price: null, Code: "", Address: null },
  { ID: 4, Name: "Tom and Jerry, it's (a) eq b", Price: "10" },
];

let server: MockServer;
beforeEach(() => {
  logged("error");
  server = owned(new MockServer());
});

/**
 * Hands back the result if nothing is thrown, so a call that wrongly succeeds fails the match on
 * status and message.
 */
function failureOf(action: () => unknown): unknown {
  try {
    return action();
  } catch (error) {
    return error;
  }
}

describe("$filter", () => {
  // The order of the ids counts: entry 3 matches the left side of the "or" with endswith and so
  // comes before entry 1, which matches the right side.
  it.each([
    ["Price gt 5M", [2, 4]],
    ["((Price le 3L))", [1, 3]],
    ["Price gt (5f)", [2, 4]],
    ["Code eq 5", [2]],
    ["Code eq '5'", [1]],
    ["Code lt 1", [3]],
    ["Active ne true", [2, 3, 4]],
    ["Name ge 'x'", [1, 2]],
    ["Address/City eq Cork", [2]],
    ["Day eq datetime'2000-01-01T00:00:00'", [1]],
    ["Day lt datetimeoffset'2010-01-01T00:00:00Z'", [1]],
    ["startswith(Name,'Ab')", []],
    ["endswith(Name, 'ab') or substringof(5,Code)", [3, 1]],
    ["Name eq 'x' or Name eq 'y' and Price gt 5", [2]],
    ["Name eq 'x' or (Name eq 'y') and Price gt 5", [1, 2]],
    ["(ID eq 1 or ID eq 2) and startswith(Name,'y') and (Price ge 1 and Price le 9)", [2]],
    ["ID eq 1 or ID eq 2 and ID eq 1 and ID eq 2", []],
    ["ID eq 9 and Missing eq 1", []],
    ["Name eq 'Tom and Jerry, it''s (a) eq b'", [4]],
    ["substringof(', it''s (a) eq',Name) or Name eq ') or ('", [4]],
  ])("%s keeps %j", (filter, ids) => {
    expect(server._recursiveOdataQueryFilter(ENTRIES, filter).map(({ ID }) => ID)).toEqual(ids);
  });

  it.each([
    ["Name EQ 'x'", "Invalid filter condition"],
    ["startswith(Name)", "Invalid filter condition"],
    ["not startswith(Name,'T')", "Invalid filter condition"],
    ["Name eq tolower('T')", "Invalid filter condition"],
    ["startswith(Name,'x'))", "Invalid filter condition"],
    ["Name eq Code", "Invalid filter condition"],
    ["5 lt Price", "No such property: 5"],
    ["Address/Geo/Lat eq 1", "No such property: Geo/Lat"],
    ["toString eq 1", "No such property: toString"],
    ["Day eq datetime'soon'", "Invalid date: datetime'soon'"],
  ])("refuses %s, unless there are no entries", (filter, message) => {
    expect(failureOf(() => server._recursiveOdataQueryFilter(ENTRIES, filter))).toMatchObject({ status: 400, message });
    // Without entries, even a malformed filter gives an empty list instead of an error.
    expect(server._recursiveOdataQueryFilter([], filter)).toEqual([]);
  });
});

describe("$select", () => {
  const __metadata = { type: "T" };
  const entries = [{ __metadata, ID: 1, Address: { __metadata, City: "Bonn", Zip: "1", Geo: { Lat: 5, Lon: 7 } } }];

  it("builds new records from paths of any depth", () => {
    expect(server._getOdataQuerySelect(entries, "Address/City, Address/Geo/Lat")).toEqual([
      { __metadata, Address: { __metadata, City: "Bonn", Geo: { Lat: 5 } } },
    ]);
    // A path that ends at a record hands over that same object, not a copy.
    expect(server._getOdataQuerySelect(entries, "Address")[0].Address).toBe(entries[0].Address);
    expect(server._getOdataQuerySelect(entries, "ID,*")).toBe(entries);
  });

  it.each([
    ["ID, *", "*"],
    ["Address/Street", "Street"],
    ["__proto__/x", "__proto__"],
  ])("refuses %s", (select, name) => {
    // The message names only the segment that is missing: Street, not Address/Street.
    const failure = failureOf(() => server._getOdataQuerySelect(entries, select));
    expect(failure).toMatchObject({ status: 404, message: `No such resource: ${name}` });
  });
});
