/*
 * Checks the model that presents service metadata, merged with annotations, as a tree of JSON-like
 * records. The tests cover its loading and refresh, the merged records, lookups by name, the
 * mapping from data paths to metadata paths, and read-only binding. Most of them get a ready model
 * from `loadMetaModel`, while the loading tests build one from separate metadata and annotation
 * loaders to control when and how these finish. The path constants from the fixture are positions
 * in the document, so reordering its types changes them.
 */
import { describe, expect, onTestFinished, test } from "vitest";
import { pathsOf } from "../../../test/support/bindings";
import { loadMetadata, startService } from "../../../test/support/odata";
import { logged, owned } from "../../../test/support/stage";
import { log } from "../../kit/log";
import Filter from "../Filter";
import { CATEGORY, DOCUMENTS, loadMetaModel, PRODUCT, SUPPLIER } from "./fixtures/annotated";
import ODataAnnotations from "./ODataAnnotations";
import ODataMetadata from "./ODataMetadata";
import ODataMetaModel from "./ODataMetaModel";

describe("loading", () => {
  test("waits for both loaders, and follows a refresh of the metadata until destroyed", async () => {
    const metadata = owned(new ODataMetadata(`${startService().url}/$metadata`, { async: true }));
    const model = new ODataMetaModel(metadata, owned(new ODataAnnotations(DOCUMENTS, metadata, { async: true })));
    // Access before both loaders are done throws instead of giving undefined, so callers have to
    // await `loaded()`.
    expect(() => model.getProperty("/")).toThrow("not loaded");

    await model.loaded();
    const product = model.getObject(PRODUCT);
    expect(product).toMatchObject({ "Vocab.Ui.Label": { String: "Item" } });
    await metadata.refresh().loaded();
    // A refresh rebuilds the records, so an object fetched earlier is no longer the one in the
    // model and has to be fetched again.
    expect(model.getObject(PRODUCT)).not.toBe(product);

    model.destroy();
    // The metadata outlives the model here, so the model must take its listeners off when
    // destroyed.
    expect(metadata.hasListeners("failed")).toBe(false);
  });

  test("is rejected when a loader fails, or has failed", async () => {
    const service = startService();
    const metadata = loadMetadata(service);
    const annotations = owned(new ODataAnnotations(`${service.url}/missing`, metadata, { async: true }));
    // The first model sees the failure happen and can add its reason. The second is made after the
    // failure and knows only that there was one, hence the pattern anchored at both ends.
    await expect(new ODataMetaModel(metadata, annotations).loaded()).rejects.toThrow(
      "Error loading meta model: HTTP request failed",
    );
    await expect(new ODataMetaModel(metadata, annotations).loaded()).rejects.toThrow(/^Error loading meta model$/);
  });
});

// An empty object in the expectation matches any record, but array lengths must agree, so these
// placeholders fix the position and number of the records.
test("extensions and annotations land on the records of a copy", () => {
  const metadata = loadMetadata();
  const model = loadMetaModel(metadata);
  const label = (String: string) => ({ "Vocab.Ui.Label": { String } });

  expect(model.getObject("/dataServices/schema/0")).toMatchObject({
    ...label("Shop"),
    association: [{ $path: "/dataServices/schema/0/association/0", end: [{}, label("Contents")] }, {}],
    complexType: [{ property: [{ "qel:label": "Street", ...label("Road") }, {}] }, {}],
    entityContainer: [
      {
        entitySet: [{}, label("Range"), {}, {}, {}],
        functionImport: [{}, { parameter: [{}, label("New price")] }, {}],
      },
    ],
    entityType: [{}, { $path: PRODUCT, "qel:label": "Product", navigationProperty: [label("Shelf"), {}] }, {}, {}],
  });
  expect(model.getProperty(`${PRODUCT}/property/1/qel:label`)).toBe("Product name");
  // The type in the metadata object has no `$path`, which shows that the merge worked on a copy
  // and left the loader's document alone.
  expect(metadata._getEntityTypeByName("Product")).not.toHaveProperty("$path");
});

test("lookups give a record or null, and a path or nothing", () => {
  const model = loadMetaModel();
  const supplier = model.getODataEntityType("my.shop.Supplier");
  const names = ["StreetAddress", "Street", "X"];

  // The lookup removes the names it could resolve from the caller's array: "StreetAddress" and
  // then "Street" are used up, and "X" remains.
  expect([model.getODataProperty(supplier, names)?.name, names]).toEqual(["Street", ["X"]]);
  expect(model.getODataEntitySet("Suppliers", true)).toBe("/dataServices/schema/0/entityContainer/0/entitySet/2");
  expect(model.getODataComplexType("my.shop.Geo", true)).toBe("/dataServices/schema/0/complexType/1");
  expect(model.getODataAssociationEnd(supplier, "Products")).toMatchObject({ multiplicity: "*" });
  expect(model.getODataAssociationSetEnd(supplier, "Products")).toMatchObject({ entitySet: "Products" });

  // Type names need their namespace here, and "Products" misses because it is a navigation
  // property. A miss is null when a record is asked for and undefined when a path is.
  const misses = (asPath: boolean) => [
    model.getODataEntityType("Supplier", asPath),
    model.getODataEntitySet("Gadgets", asPath),
    model.getODataProperty(supplier, "Products", asPath),
  ];
  expect([...misses(false), model.getODataAssociationEnd(null, "Products")]).toEqual([null, null, null, null]);
  expect(misses(true)).toEqual([undefined, undefined, undefined]);
});

// Keys drop out and navigations are followed to the target type, so three segments can end at the
// plain path of the supplier type. An empty path gives no context and no error.
test.each([
  ["", undefined],
  ["/Categories", CATEGORY],
  ["/Categories(1)/Products(2)/Supplier('a')", SUPPLIER],
  ["/Products(1)/Category/Name", `${CATEGORY}/property/1`],
  ["/Suppliers('a')/StreetAddress/Geo/Lat", "/dataServices/schema/0/complexType/1/property/0"],
])("the meta context of %s", (path, metaPath) => {
  expect(loadMetaModel().getMetaContext(path)?.getPath()).toBe(metaPath);
});

// A key after a navigation to a single entity is refused. Once "Name" is resolved, all that
// follows it is reported as one piece, "Foo/Bar".
test.each([
  ["Products", "Not an absolute path: Products"],
  ["/Gadgets(1)", "Entity set not found: Gadgets(1)"],
  ["/Products(1)/Category(2)", "Multiplicity is 1: Category(2)"],
  ["/Products(1)/Name/Foo/Bar", "Property not found: Foo/Bar"],
])("%s has no meta context", (path, message) => {
  expect(() => loadMetaModel().getMetaContext(path)).toThrow(new Error(message));
});

test("paths that lead nowhere are logged", () => {
  const [errors, warnings] = [logged("error"), logged("warning")];
  const level = log.getLevel();
  log.setLevel(log.Level.WARNING);
  // The level belongs to the shared logger, so it has to be put back for later tests even if this
  // one fails.
  onTestFinished(() => log.setLevel(level));
  const model = loadMetaModel();

  // Appending 9 turns type index 1 into 19, which does not exist. The warning names the first part
  // that cannot be followed, and "x" is not reported as well.
  expect([model.getProperty("name"), model.getProperty(`${PRODUCT}9/name/x`)]).toEqual([null, undefined]);
  expect([errors, warnings]).toEqual([["Invalid relative path w/o context"], ["Invalid part: name"]]);
});

test("binds like a JSON model, but cannot be changed", () => {
  const model = loadMetaModel();
  const product = model.getMetaContext("/Products");
  // The filter runs over the members of a metadata record, here the `type` of a property, and
  // keeps the original index 2 in the path.
  const decimals = model.bindList("property", product, null, new Filter("type", "EQ", "Edm.Decimal")).initialize();
  expect(pathsOf(decimals.getContexts())).toEqual([`${PRODUCT}/property/2`]);
  expect(model.bindContext("key", product).initialize().getBoundContext()?.getPath()).toBe(`${PRODUCT}/key`);
  expect(model.isList("property", product)).toBe(true);

  // The binding passes the new value on to the model, so it is the model's `setProperty` that
  // refuses.
  expect(() => model.bindProperty("name", product).setValue("x")).toThrow(
    "Unsupported operation: ODataMetaModel#setProperty",
  );
  expect(() => model.refresh()).toThrow("Unsupported operation: ODataMetaModel#refresh");
  expect(() => model.setLegacySyntax(true)).toThrow("Legacy syntax not supported by ODataMetaModel");
  expect(() => model.setDefaultBindingMode("OneWay")).toThrow("not supported");
});
