/*
 * Runs the XML preprocessor over short snippets and compares the serialized tree, the log entries
 * or the error with what is expected. The formatters and helpers are registered as global objects
 * first, because the snippets refer to them by dotted name. The shared `process` function supplies
 * DATA, the models and the caller name `Test`, and also checks that the run leaves no binding
 * behind on the model. The last group builds whole views, in which attributes written by
 * templating go on to work as live bindings of the rendered controls.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { loadMetadata, startService } from "../../../../test/support/odata";
import { flush, logged, owned, render, visibleText } from "../../../../test/support/stage";
import { log } from "../../../kit/log";
import { registerModulePath } from "../../../kit/modulePaths";
import { setObject } from "../../../kit/objects";
import { serializeXML } from "../../../kit/xml";
import type InputBase from "../../../m/input/InputBase";
import type Context from "../../../model/Context";
import FormatException from "../../../model/FormatException";
import JSONModel from "../../../model/json/JSONModel";
import "../../../model/odata/AnnotationHelper";
import { loadMetaModel, PRODUCT } from "../../../model/odata/fixtures/annotated";
import SimpleType from "../../../model/SimpleType";
import { parseDefinition } from "../../declarative/xmlNodes";
import XMLTemplateProcessor from "../../declarative/XMLTemplateProcessor";
import { xmlView } from "../../mvc/fixtures/views";
import XMLPreprocessor, { type IContext } from "../XMLPreprocessor";

// Maps names such as `demo.parts.Tree` to the folder of fixture files, so this has to happen
// before a test includes a fragment.
registerModulePath("demo.parts", "/files/src/core/util/templating/fixtures");

const TEMPLATE = 'xmlns:t="urn:qel:template"';
/**
 * The flag sits on the function itself. The scope looks for it there and then passes an IContext
 * in front of the value.
 */
const withContext = (format: (context: IContext, value: unknown) => unknown) =>
  Object.assign(format, { requiresIContext: true });

setObject("demo.templating", {
  // Returns text that looks like a binding. The expected `{/root}` shows that a formatter's string
  // is written as it is, neither escaped nor evaluated a second time.
  toBinding: (name: string) => `{/${name}}`,
  fail: () => JSON.parse("{"),
  where: withContext((context, value) => `${context.getSetting("mark")}${context.getPath()}=${value}`),
  steal: withContext((context) => context.getSetting("models")),
  // Gives a string, which a `with` takes as a path in the same model: for `/items` it is
  // `/items/1`, the item named "a".
  second: (context: Context) => `${context.getPath()}/1`,
  // Gives a context of another model, so the `with` has to switch models as well as paths.
  elsewhere: () => new JSONModel({ name: "far" }).getContext("/"),
  nothing: () => undefined,
  // Unlike undefined, which keeps the resolved path, an empty string is refused as a helper
  // result.
  empty: () => "",
});

// Throws from the type instead of the formatter. The error reaches the run because
// `updateProperty` in the scope reads the external value directly.
SimpleType.extend("demo.templating.Picky", {
  formatValue() {
    throw new FormatException("no");
  },
});

/**
 * `many` is longer than the 100 rows that a loop is expected to produce, and `children` nests so
 * that a fragment can recurse over it.
 */
const DATA = {
  name: "root",
  zero: 0,
  record: { a: 1 },
  many: Array.from({ length: 150 }, () => ({})),
  items: [{ name: "b" }, { name: "a" }],
  children: [{ name: "x", children: [{ name: "y" }] }, { name: "z" }],
};

/** What becomes of the content, with DATA as the default model and as "m". */
function process(content: string): string {
  const model = new JSONModel(DATA);
  const context = model.getContext("/");
  const root = parseDefinition(`<root ${TEMPLATE} xmlns:core="qel.ui.core">${content}</root>`);
  // `bare` is the same model without a binding context, so a relative path such as `bare>x` cannot
  // be resolved in it.
  const models = { undefined: model, m: model, bare: model };
  try {
    XMLPreprocessor.process(root, { models, bindingContexts: { undefined: context, m: context }, mark: "@" }, "Test");
  } finally {
    // Being in `finally`, this also covers runs that throw: scopes abandoned halfway must still
    // have released their bindings.
    expect(model.aBindings).toEqual([]);
  }
  // Strips the root tag, the namespace declarations and any line break with its indentation, so
  // that expected values can be written as bare snippets. Spaces within a line are kept.
  return serializeXML(root)
    .replace(/^<root[^>]*>|<\/root>$| xmlns[^=]*="[^"]*"|\n\s*/g, "")
    .replaceAll("&gt;", ">");
}

function logFrom(level: "WARNING" | "DEBUG"): void {
  log.setLevel(log.Level[level]);
  // The log level is global, so it is set back for the tests that follow.
  onTestFinished(() => log.setLevel(log.Level.ERROR));
}

describe("an attribute", () => {
  // The JSON of `{record}` has its braces escaped, so that a view reads it as text and not as a
  // binding. In the last row the formatter belongs to the second part of a composite, and its
  // context reports that part's path, `/zero`.
  it.each([
    ["{m>/name}", "root"],
    ["is {name}, {zero}", "is root, 0"],
    ["{= ${zero} + 1 }", "1"],
    ["{record}", "\\{&quot;a&quot;:1\\}"],
    ["{path: 'name', formatter: 'demo.templating.toBinding'}", "{/root}"],
    ["{path: 'name', formatter: 'demo.templating.where'}", "@/name=root"],
    ["{name} {path: 'm>zero', formatter: 'demo.templating.where'}", "root @/zero=0"],
  ])("%s gets its value", (binding, value) => {
    expect(process(`<a b="${binding}"/>`)).toBe(`<a b="${value}"/>`);
  });

  // Unknown models and errors from formatters or types leave the attribute as written. `where`
  // fails in the row with `parts` because it formats the composite as a whole, which has no single
  // path.
  it.each([
    "\\{name\\}",
    "{= 1 + 1 }",
    "{name} {other>name}",
    "{path: 'name', formatter: 'demo.templating.fail'}",
    "{path: 'name', formatter: 'demo.templating.steal'}",
    "{parts: ['name', 'zero'], formatter: 'demo.templating.where'}",
    "{path: 'zero', type: 'demo.templating.Picky'}",
  ])("%s stays", (text) => {
    expect(process(`<a b="${text}"/>`)).toBe(`<a b="${text}"/>`);
  });

  it("goes if its binding has no value, and tells of a failing formatter at the debug level", () => {
    logFrom("DEBUG");
    const entries = logged("debug");
    const failing = `<a b="{path: 'name', formatter: 'demo.templating.fail'}"/>`;
    expect(process(`<a b="{absent}"/>${failing}`)).toBe(`<a/>${failing}`);
    expect(entries).toContain(`Test: Error in formatter of ${failing}`);
  });
});

describe("an instruction", () => {
  const A = '<a n="{name}"/>';
  // Reads two models, to show that a variable `v` is added while the outer `m` keeps its own
  // context.
  const V = '<a n="{v>name}" m="{m>name}"/>';

  // Content that is not chosen is never visited, which is why the unknown `t:bad` does no harm in
  // the second row. The plain `A` after the nested `with` shows that the outer context applies
  // again afterwards.
  it.each([
    ['<t:if test="{zero}"><a/><t:else/></t:if>', ""],
    ['<t:if test="{name}"> <t:then><a/></t:then><t:else><t:bad/></t:else></t:if>', "<a/>"],
    ['<t:if test="{zero}"><t:then/><t:elseif test="{name}"><b/></t:elseif><t:else><c/></t:else></t:if>', "<b/>"],
    ['<t:if test="{zero}"><t:then/><t:elseif test="{zero}"/><t:else>c</t:else></t:if>', "c"],
    [`<x/><t:repeat list="{items}">${A}</t:repeat><y/>`, '<x/><a n="b"/><a n="a"/><y/>'],
    [
      `<t:repeat list="{path: 'm>items', sorter: {path: 'name'}}" var="v">${V}</t:repeat>`,
      '<a n="a" m="root"/><a n="b" m="root"/>',
    ],
    ['<t:repeat list="{absent}"><a/></t:repeat>', ""],
    ['<t:repeat list="{many}">.</t:repeat>', ".".repeat(100)],
    [`<t:with path="items"><t:with path="1">${A}</t:with></t:with>${A}`, '<a n="a"/><a n="root"/>'],
    [`<t:with path="m>items" var="v" helper="demo.templating.second">${V}</t:with>`, '<a n="a" m="root"/>'],
    [`<t:with path="items/0" helper="demo.templating.nothing">${A}</t:with>`, '<a n="b"/>'],
    [`<t:with path="items" helper="demo.templating.elsewhere">${A}</t:with>`, '<a n="far"/>'],
    ['<core:Fragment type="JS" fragmentName="{name}"/>', '<core:Fragment type="JS" fragmentName="root"/>'],
  ])("%s is carried out", (content, expected) => {
    expect(process(content)).toBe(expected);
  });

  // A constant test is judged as text, so "0" holds although the number 0 would not. A test that
  // cannot be evaluated counts as false.
  it.each([
    ['test="0"', true, "Constant test condition in"],
    ['test="false"', false, "Constant test condition in"],
    ['test="{other>x}"', false, "Binding not ready in"],
    [`test="{path: 'name', formatter: 'demo.templating.fail'}"`, false, "Error in formatter of"],
  ])("with %s holds: %s, and warns", (test, holds, warning) => {
    logFrom("WARNING");
    const warnings = logged("warning");
    expect(process(`<t:if ${test}>x</t:if>`)).toBe(holds ? "x" : "");
    expect(warnings).toEqual([`Test: ${warning} <t:if ${test}>`]);
  });

  // In the first row the `if` does not begin with `then`, so its content is handled as ordinary
  // nodes, where a lone `else` is an unexpected instruction.
  it.each([
    ['<t:if test="true"><a/><t:else/></t:if>', "Unexpected tag <t:else/>"],
    ["<t:if><t:then/><t:else/><t:else>x</t:else></t:if>", "Expected </t:if>, but instead saw <t:else>"],
    ["<t:if><t:then/><a/></t:if>", "Expected <t:elseif> or <t:else>, but instead saw <a/>"],
    ['<t:repeat var=""/>', 'Missing variable name for <t:repeat var=""/>'],
    ['<t:repeat list="items"/>', "Missing binding for "],
    [`<t:repeat list="{path: 'other>/x'}"/>`, "Missing model 'other' in "],
    ['<t:with path="other>/x" var="v"/>', "Missing model 'other' in "],
    ['<t:with path="bare>x" var="v"/>', "Cannot resolve path for "],
    ['<t:with path="x" helper="demo.templating"/>', "Cannot resolve helper for "],
    ['<t:with path="items"><t:with path="x" helper="demo.templating.empty"/></t:with>', "Illegal helper result '' in "],
  ])("%s is refused", (content, message) => {
    expect(() => process(content)).toThrow(`Test: ${message}`);
  });
});

describe("a fragment", () => {
  const include = (name: string) => `<core:Fragment type="XML" fragmentName="demo.parts.${name}"/>`;

  // The loop gives each level a new scope with its own set of open fragments, so the inner include
  // is not taken for a cycle. The second include in the same run uses the cached original.
  it("may include itself below a loop, and is fetched once", () => {
    const loadTemplate = vi.spyOn(XMLTemplateProcessor, "loadTemplate");
    const tree = '<node name="root"><node name="x"><node name="y"></node></node><node name="z"></node></node>';
    expect(process(include("Tree") + include("Tree"))).toBe(tree + tree);
    expect(loadTemplate).toHaveBeenCalledOnce();
  });

  it("is stopped if it includes itself directly, or without end", () => {
    const errors = logged("error");
    // The inner include stays in the tree and carries the message, while the content around it is
    // kept.
    expect(process(include("Loop"))).toMatch(
      /^<loop><core:Fragment [^>]+>Error: Stopped due to cyclic fragment reference</,
    );
    expect(errors).toEqual(["Stopped due to cyclic reference in fragment demo.parts.Loop"]);

    // The `with` opens a new scope at each level, so the check by name never applies and only the
    // depth limit ends the recursion.
    const endless = `<t:with ${TEMPLATE} xmlns:core="qel.ui.core" path="/">${include("Endless")}</t:with>`;
    vi.spyOn(XMLTemplateProcessor, "loadTemplate").mockReturnValue(parseDefinition(endless));
    expect(() => process(include("Endless"))).toThrow("Test: Fragments nest too deeply in <core:Fragment");
  });
});

describe("a templated view", () => {
  it("turns a description into a form whose fields follow another model, also as a clone", () => {
    const fields = [
      { name: "city", label: "City", editable: true },
      { name: "zip", label: "Code" },
    ];
    // Templating runs while the view is created and sees only `meta`. The bindings to the data are
    // left in the finished attributes.
    const view = xmlView(
      `<t:with path="meta>/form" var="form"><VBox><t:repeat list="{form>fields}" var="field">
        <core:Fragment type="XML" fragmentName="demo.parts.Field"/>
      </t:repeat></VBox></t:with>`,
      TEMPLATE,
      { preprocessors: { xml: { models: { meta: new JSONModel({ form: { fields } }) } } } },
    );
    // The data model arrives after templating, and the change to `/zip` after cloning, so the new
    // code is visible only if the clone's bindings are live.
    const data = new JSONModel({ city: "Ulm", zip: "89073" });
    const clone = render(view.setModel(data).clone());
    data.setProperty("/zip", "89075");
    flush();
    expect(visibleText(clone.getDomRef())).toBe("City Code 89075");
    expect(view.byId<InputBase>("city")!.getValue()).toBe("Ulm");
  });

  it("takes labels and typed fields from the annotations of a service", () => {
    const service = startService();
    const meta = loadMetaModel(loadMetadata(service));
    const format = (member: string) =>
      `{path: 'field>${member}', formatter: 'qel.ui.model.odata.AnnotationHelper.format'}`;
    // The formatter turns annotations into attribute text for the view to parse afterwards.
    // `Vocab.Ui.Fields` is relative and needs the `meta` context for the product.
    const view = xmlView(
      `<t:repeat list="{meta>Vocab.Ui.Fields}" var="field">
        <VBox><Label text="${format("Label")}"/><Text text="${format("Value")}"/></VBox>
      </t:repeat>`,
      TEMPLATE,
      { preprocessors: { xml: { models: { meta }, bindingContexts: { meta: meta.getContext(PRODUCT) } } } },
    );
    // The label `Price {net}` must come out with its braces, so they may not be read as a binding,
    // and the price shows that its type was applied.
    view.setModel(owned(new JSONModel(service.rows("Products")[0]))).bindElement("/");
    expect(visibleText(render(view).getDomRef())).toBe("Price {net} 1,234.50 Name Product 1");
  });
});
