/*
 * Checks the loader of a service's metadata document and the lookups it offers. The loading tests
 * follow one object through success, failure, refresh and destruction, and compare its events with
 * the state of its promise and flags. The others ask a loaded document for entity types,
 * properties, sets, functions and annotations, including paths that lead nowhere. `loadMetadata`
 * loads synchronously, so lookups may follow it at once, whereas objects made with `async: true`
 * have to be awaited.
 */
import { describe, expect, test, vi } from "vitest";
import { loadMetadata, startService } from "../../../test/support/odata";
import { logged, owned } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import { eventsOf } from "./fixtures/annotated";
import ODataMetadata from "./ODataMetadata";

describe("loading", () => {
  test("sends the headers and the language, and fires before the promise's handlers run", async () => {
    const service = startService();
    // The caller's own header is sent, but its "Accept-Language" gives way to the configured
    // language.
    const headers = { "X-Client": "7", "Accept-Language": "xx" };
    const metadata = owned(new ODataMetadata(`${service.url}/$metadata`, { async: true, headers }));
    const events = eventsOf(metadata);
    expect(metadata.isLoaded()).toBe(false);

    await metadata.loaded();
    // The event is already recorded when the awaiting code resumes, and the request handle has
    // been cleared.
    expect([events, metadata.isLoaded(), metadata.oRequestHandle]).toEqual([["loaded"], true, null]);
    const language = getCore().getConfiguration().getLanguage();
    expect(service.requests()[0].headers).toMatchObject({ "x-client": "7", "accept-language": language });
  });

  test("a synchronous load is over at once and fires from a timer, which destroy cancels", () => {
    // Timers must be faked before the loads, because these schedule the events. Loading is then
    // over while both event lists are still empty, and only the object that was not destroyed
    // fires.
    vi.useFakeTimers();
    const [kept, destroyed] = [loadMetadata(), loadMetadata().refresh()];
    const events = [eventsOf(kept), eventsOf(destroyed)];
    expect([kept.isLoaded(), events]).toEqual([true, [[], []]]);

    destroyed.destroy();
    vi.runAllTimers();
    expect(events).toEqual([["loaded"], []]);
  });

  // A document can fail in three ways: by its status, by being well-formed XML of another kind, or
  // by being cut off.
  test.each([
    [{ status: 503, body: "Down" }, "HTTP request failed"],
    [{ status: 200, body: "<html/>" }, "Invalid metadata document"],
    [{ status: 200, body: "<edmx:Edmx" }, "Invalid metadata document"],
  ])("%j fails, and a refresh recovers", async (answer, message) => {
    const service = startService();
    // The fault applies to one request only, as the refresh of the same address below succeeds.
    service.fault({ match: "$metadata", ...answer });
    const metadata = owned(new ODataMetadata(`${service.url}/$metadata`, { async: true }));
    const events = eventsOf(metadata);
    const failure = { message, statusCode: answer.status, responseText: answer.body, request: { method: "GET" } };

    await expect.poll(() => events).toMatchObject([failure]);
    // Asked for after the failure has been reported, the promise must still reject with the same
    // details.
    await expect(metadata.loaded()).rejects.toMatchObject(failure);
    expect([metadata.isFailed(), metadata.isLoaded()]).toEqual([true, false]);

    await metadata.refresh().loaded();
    expect([metadata.isFailed(), metadata.isLoaded()]).toEqual([false, true]);
  });

  test("destroy silences every pending load", async () => {
    const url = `${startService().url}/$metadata`;
    // The constructor starts one load and the refresh another, without ending the first.
    // Destroying the object therefore has to abort two requests.
    const metadata = new ODataMetadata(url, { async: true }).refresh();
    const events = eventsOf(metadata);
    const abort = vi.spyOn(XMLHttpRequest.prototype, "abort");
    metadata.destroy();
    expect(abort).toHaveBeenCalledTimes(2);

    // A complete load from the same service gives late answers to the aborted requests time to
    // arrive before the check that nothing was fired or stored.
    await owned(new ODataMetadata(url, { async: true })).loaded();
    expect([events, metadata.getServiceMetadata()]).toEqual([[], undefined]);
  });
});

describe("lookups", () => {
  // A property at the end keeps the type that owns it, so "/Products(1)/Supplier/Name" gives the
  // supplier. Function names lead to the type they return, also behind another segment as in
  // "/Svc/SetPrice". "constructor" must not be found as an inherited member of an object.
  test.each([
    ["Products(555)", "Product"],
    ["/Products/", "Product"],
    ["/Categories(1)/Products(1)/Category", "Category"],
    ["/Products(1)/Supplier/Name", "Supplier"],
    ["/FindProducts", "Product"],
    ["/SetPrice/Category", "Category"],
    ["/Svc/SetPrice", "Product"],
    ["/Ping", undefined],
    ["/constructor", undefined],
  ])("the entity type of %s is %s", (path, name) => {
    expect(loadMetadata()._getEntityTypeByPath(path)?.entityType).toBe(name && `my.shop.${name}`);
  });

  test("a property is found one step into a complex type or over a navigation", () => {
    const metadata = loadMetadata();
    const supplier = metadata._getEntityTypeByName("my.shop.Supplier");
    const paths = [
      "/StreetAddress/Street/",
      "StreetAddress/Geo/Lat",
      "Products/Price",
      "Name/Extra",
      "Products",
      "X/Y",
    ];
    const names = paths.map((path) => metadata._getPropertyMetadata(supplier, path)?.name);
    // Slashes at the ends make no difference, and what follows a simple property is ignored, so
    // "Name/Extra" gives "Name". A navigation alone is no property.
    expect(names).toEqual(["Street", "Lat", "Price", "Name", undefined, undefined]);
  });

  test("types, sets and functions are found by name", () => {
    const metadata = loadMetadata();
    const product = metadata._getEntityTypeByName("Product")!;
    expect(product).toMatchObject({ namespace: "my.shop", key: { propertyRef: [{ name: "ID" }] } });
    expect(metadata._getNavigationPropertyNames(product)).toEqual(["Category", "Supplier"]);
    // A type name may omit its namespace, but a wrong one does not match. "toString" guards
    // against finding inherited members.
    expect(["other.Product", "toString"].map((name) => metadata._getEntityTypeByName(name))).toEqual([
      undefined,
      undefined,
    ]);
    // The set is the one the navigation leads to, and the property after it is ignored.
    expect(metadata._getEntitySetByPath("/Products(1)/Category/Name")?.name).toBe("Categories");
    expect(metadata._getFunctionImportMetadata("/FindProducts", "GET")?.parameter).toEqual([
      { name: "text", type: "Edm.String" },
    ]);
    expect(metadata._getFunctionImportMetadata("FindProducts", "get")).toBeNull();
  });

  // What counts is the namespace behind the prefix, not the prefix itself. The value is compared
  // without regard to case.
  test.each([
    ['xmlns:q="urn:qel:odata" q:use-batch="TRUE"', true],
    ['xmlns:q="urn:qel:odata" q:use-batch="false"', false],
    ['xmlns:q="urn:other" q:use-batch="true"', false],
  ])("a container with %s uses batches: %s", (attributes, expected) => {
    const metadata = `<Edmx xmlns="http://schemas.microsoft.com/ado/2007/06/edmx"><DataServices>
      <Schema Namespace="n"><EntityContainer Name="C" ${attributes}/></Schema></DataServices></Edmx>`;
    expect(loadMetadata(startService({ metadata })).getUseBatch()).toBe(expected);
  });

  test("before the document is there, lookups report it or throw", () => {
    const errors = logged("error");
    const metadata = owned(new ODataMetadata(`${startService().url}/$metadata`, { async: true }));
    expect([metadata._getEntityTypeByPath(""), metadata._getEntityTypeByName("Product")]).toEqual([
      undefined,
      undefined,
    ]);
    // The empty path is reported as such before the missing document is noticed. Lookups by path
    // or name log and give undefined, while `getUseBatch` throws, as it has no neutral answer.
    expect(errors).toEqual(["Assertion failed: sPath not defined!", "Assertion failed: No metadata loaded!"]);
    expect(() => metadata.getUseBatch()).toThrow("not loaded");
  });
});

describe("paths into the document", () => {
  // A path is either "/#Type/property/annotation" or a data path followed by "#" and the
  // annotation. With "@" the result is the bare value, without it the whole record. "qel:label"
  // and "label" are different extensions, told apart by their namespaces.
  test.each([
    ["/#Category/Name/@qel:label", "Category name"],
    ["/#my.shop.Supplier/StreetAddress/Street/@qel:label", "Street"],
    ["/Products(1)/Name/#@qel:label", "Product name"],
    ["/Products(1)/Name/#@maxLength", "40"],
    ["/Products(1)/Name/#qel:label", { name: "label", namespace: "urn:qel:odata", value: "Product name" }],
    ["/Products(1)/Name/#extensions/0/value", "Other"],
    ["/Products(1)/Name/#label/namespace", "urn:other"],
    ["/Products(1)/Name/#@constructor", undefined],
    ["/Products(1)/Price/#Vocab.Ui.Label", { term: "Vocab.Ui.Label", string: "Net price" }],
  ])("%s is %j", (path, value) => {
    expect(loadMetadata()._getAnnotation(path)).toEqual(value);
  });

  // Such paths give undefined and one failed assertion, not an exception. "/Products(1)" is
  // refused because it ends at an entity and names no property.
  test.each([
    ["/#Gadget/Name/@qel:label", "Gadget is not a valid EnityType"],
    ["/Gadgets(1)/Name/#@maxLength", "/Gadgets(1)/Name is not a valid path"],
    ["/Products(1)/#@qel:label", "Products(1) is not a valid property path"],
    ["/Products(1)/Price/#Vocab.Ui.Label/string", "'Vocab.Ui.Label/string' is not a valid annotation path"],
  ])("%s is reported", (path, message) => {
    const errors = logged("error");
    expect(loadMetadata()._getAnnotation(path)).toBeUndefined();
    expect(errors).toEqual([`Assertion failed: ${message}`]);
  });
});
