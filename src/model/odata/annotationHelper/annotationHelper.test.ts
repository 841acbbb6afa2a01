/*
 * Checks the strings and meta model paths that AnnotationHelper derives from annotation values.
 * The tests start from a context inside the fixture's entity type, pass it a raw annotation value,
 * and compare the result either literally or by what a bound item finally shows. The second way
 * runs a string through the binding parser, the types and the client-side functions, so it also
 * catches a string that looks right but cannot be read. The later tests follow navigation paths to
 * types, entity sets and multiplicities.
 */
import { expect, test, vi } from "vitest";
import { loadMetadata, startService } from "../../../../test/support/odata";
import { logged, owned } from "../../../../test/support/stage";
import BindingParser from "../../../base/BindingParser";
import Item from "../../../core/items/Item";
import { getObject } from "../../../kit/objects";
import JSONModel from "../../json/JSONModel";
import AnnotationHelper from "../AnnotationHelper";
import { CATEGORY, loadMetaModel, PRODUCT, SUPPLIER } from "../fixtures/annotated";

const TYPES = "qel.ui.model.odata.type";

/**
 * The label is only a place to stand: relative paths such as Price are resolved from the Product
 * type whose path encloses it, whatever the label itself holds.
 */
const inProduct = () => loadMetaModel().getContext(`${PRODUCT}/Vocab.Ui.Label`);
const apply = (name: string, ...Parameters: unknown[]) => ({ Apply: { Name: `odata.${name}`, Parameters } });
const text = (Value: string) => ({ Type: "String", Value });
const path = (Value: string) => ({ Type: "Path", Value });

/** What a property shows that a view gives this binding string, for an entity. */
function shown(bindingString: string, entity: object): string {
  // A string from the parser is a constant and is set, anything else is a binding info and is
  // bound. When the parser returns nothing, the binding string itself is the text.
  const item = owned(new Item());
  // The entity is the root of the JSON model, so binding the item to "/" lets relative paths such
  // as {Name} find its members.
  item.setModel(owned(new JSONModel(entity))).bindElement("/");
  const parsed = BindingParser.complexParser(bindingString, null, true) ?? bindingString;
  return (typeof parsed === "string" ? item.setText(parsed) : item.bindProperty("text", parsed)).getText();
}

test("the annotations of a service give the labels, typed fields and links of its entities", () => {
  const service = startService();
  const model = loadMetaModel(loadMetadata(service));
  const values = ["Fields/0/Label", "Fields/0/Value", "Fields/1/Value", "Link/Url"].map((member) => {
    const context = model.getContext(`${PRODUCT}/Vocab.Ui.${member}`);
    return shown(AnnotationHelper.format(context, context.getObject()), service.rows("Products")[0]);
  });
  // In the link, the quote in O'Neil is doubled as an OData string key requires, and each quote
  // then becomes %27. The space becomes %20 and the ampersand %26, so neither can end the key.
  expect(values).toEqual(["Price {net}", "1,234.50", "Product 1", "Suppliers(%27O%27%27Neil%20%26%20Co%27)"]);
  expect(getObject("qel.ui.model.odata.AnnotationHelper.format.requiresIContext")).toBe(true);
});

// Category/Name crosses a navigation property and Name/X goes on below a simple one, so no
// property is found and the type reads 'undefined' with empty constraints. Values that cannot be
// formatted stay visible as text; inside concat and uriEncode that text stands in brackets. A
// fillUriTemplate without a template is unsupported as a whole.
test.each([
  [{ Path: "Name" }, `{path : 'Name', type : '${TYPES}.String', constraints : {'maxLength':'40','nullable':'false'}}`],
  [{ Path: "Released" }, `{path : 'Released', type : '${TYPES}.DateTime', constraints : {'displayFormat':'Date'}}`],
  [{ Path: "Category/Name" }, "{path : 'Category/Name', type : 'undefined', constraints : {}}"],
  [{ Path: "Name/X" }, "{path : 'Name/X', type : 'undefined', constraints : {}}"],
  [{ String: "" }, ""],
  [
    apply("concat", text("{"), path("Active"), { Type: "Int" }, undefined),
    String.raw`\{{path : 'Active', type : '${TYPES}.Boolean', constraints : {}}[Unsupported: \{'Type':'Int'\}][undefined]`,
  ],
  [apply("uriEncode", path("Price")), "{=odata.uriEncode(${Price}, 'Edm.Decimal')}"],
  [
    apply("uriEncode", { Type: "Int" }),
    String.raw`{=odata.uriEncode('[Unsupported: {\'Type\':\'Int\'}]', 'Edm.String')}`,
  ],
  [
    apply(
      "fillUriTemplate",
      text("p/{k}"),
      { Name: "k", Value: { Path: "a:b" } },
      { Name: "s", Value: { String: "x" } },
    ),
    "{=odata.fillUriTemplate('p/{k}', {'k': ${path : 'a:b'}, 's': 'Unsupported: {\\'String\\':\\'x\\'}'})}",
  ],
  [apply("fillUriTemplate"), String.raw`Unsupported: \{'Apply':\{'Name':'odata.fillUriTemplate','Parameters':[]\}\}`],
  [null, "Unsupported: null"],
  [42, "42"],
  [undefined, "undefined"],
])("formats %j", (rawValue, bindingString) => {
  expect(AnnotationHelper.format(inProduct(), rawValue)).toBe(bindingString);
});

test("a text survives the binding parser, as a constant and inside an expression", () => {
  // Mixes the characters that mean something in a binding string or an expression: both quotes,
  // braces, a line break and backslashes, one of them last, where it could swallow a closing
  // quote.
  const awkward = `it's "{a}" \\' \n\\`;
  const context = inProduct();
  expect(shown(AnnotationHelper.format(context, { String: awkward }), {})).toBe(awkward);
  // As an Edm.String the text is wrapped in single quotes and its own quotes are doubled; nothing
  // is percent-encoded at this stage.
  expect(shown(AnnotationHelper.format(context, apply("uriEncode", text(awkward))), {})).toBe(
    `'${awkward.replaceAll("'", "''")}'`,
  );
});

test("texts can be bound, paths left untyped, and illegal values are logged", () => {
  const warnings = logged("warning");
  const context = inProduct();
  // Answers true to whatever setting is asked for, so format returns a binding to the text's place
  // in the meta model instead of the escaped text.
  const binding = { getModel: () => context.getModel(), getPath: () => context.getPath(), getSetting: () => true };

  expect(AnnotationHelper.format(binding, { String: "x" })).toBe(`{/##${PRODUCT}/Vocab.Ui.Label/String}`);
  expect(AnnotationHelper.simplePath(context, { Path: "Name" })).toBe("{Name}");
  // The array is no valid path, so its text "{" is logged and shown as an escaped constant rather
  // than used as a binding.
  expect(AnnotationHelper.simplePath(context, { Path: ["{"] })).toBe("\\{");
  expect(warnings).toEqual(["Illegal value for Path: {"]);
});

// The columns are the raw value, the navigation binding, whether it leads to many, the meta path
// reached and the index of the entity set. Category/Nothing has still passed Category when it
// fails, so it keeps a binding and a set but resolves to no path. Products leads to many, which is
// allowed because no navigation follows it.
test.each([
  [{ AnnotationPath: "@T#Q" }, "{}", "false", `${PRODUCT}/T#Q`, undefined],
  [{ Path: "" }, "{}", "false", PRODUCT, undefined],
  [{ AnnotationPath: "Supplier/@T" }, "{Supplier}", "false", `${SUPPLIER}/T`, 2],
  [{ AnnotationPath: "Category/Products/Name/@T" }, "{Category/Products}", "true", `${PRODUCT}/property/1/T`, 1],
  [{ Path: "Category/Name" }, "{Category}", "false", `${CATEGORY}/property/1`, 0],
  [{ Path: "Category/Nothing" }, "{Category}", "false", undefined, 0],
  [{ String: "x" }, "", "", undefined, undefined],
])("follows %j", (rawValue, navigationPath, isMultiple, resolved, setIndex) => {
  const context = inProduct();
  // resolvePath and gotoEntitySet receive only the context and read the value from it, while the
  // other two take the raw value as an argument.
  vi.spyOn(context, "getObject").mockReturnValue(rawValue);
  expect(AnnotationHelper.getNavigationPath(context, rawValue)).toBe(navigationPath);
  expect(AnnotationHelper.isMultiple(context, rawValue)).toBe(isMultiple);
  expect(AnnotationHelper.resolvePath(context)).toBe(resolved);
  expect(AnnotationHelper.gotoEntitySet(context)?.split("/entitySet/")[1]).toBe(setIndex?.toString());
});

test("nothing can follow a navigation to many", () => {
  expect(() => AnnotationHelper.isMultiple(inProduct(), { AnnotationPath: "Category/Products/Supplier/@T" })).toThrow(
    'Association end with multiplicity "*" is not the last one: Category/Products/Supplier/@T',
  );
});

test("outside an entity type, names can be followed but paths cannot", () => {
  const model = loadMetaModel();
  const set = model.getODataEntitySet("Suppliers", true);
  expect(AnnotationHelper.gotoEntitySet(model.getContext(`${set}/name`))).toBe(set);
  expect(AnnotationHelper.gotoEntityType(model.getContext(`${set}/entityType`))).toBe(SUPPLIER);
  // The context stands at an entity set, not below an entity type, so there is no type from which
  // Products could be followed.
  expect(AnnotationHelper.getNavigationPath(model.getContext(`${set}`), { Path: "Products" })).toBe("");
});
