/*
 * Tests models and their bindings from path resolution up to whole pages. Most tests build a small
 * JSONModel, bind to it, and then check both what the binding shows and what reached the model's
 * data. `Count` stands in for a data type whose parsing and validation can fail separately. The
 * last two tests boot a page in a frame and run their code there, to show that the classes are
 * reachable without loading modules first.
 */
import { describe, expect, it, vi } from "vitest";
import { changesOf } from "../../test/support/bindings";
import { bootFrame } from "../../test/support/frame";
import { logged } from "../../test/support/stage";
import CompositeBinding from "./CompositeBinding";
import CompositeType from "./CompositeType";
import JSONModel from "./json/JSONModel";
import ParseException from "./ParseException";
import SimpleType from "./SimpleType";
import ValidateException from "./ValidateException";

class Count extends SimpleType {
  formatValue(value: unknown): string {
    return `#${Number(value)}`;
  }

  parseValue(text: string): number {
    // A minus sign is let through on purpose: "#-1" parses to -1 and fails in `validateValue`, so
    // the two kinds of failure can be told apart.
    if (!/^#-?\d+$/.test(text)) throw new ParseException("Not a count");
    return Number(text.slice(1));
  }

  validateValue(value: number): void {
    if (value < 0) throw new ValidateException("Negative", ["minimum"]);
  }
}

describe("a model", () => {
  // A trailing slash is dropped, an absolute path ignores the base, and a relative path without a
  // base resolves to undefined.
  it.each([
    ["name", "/items/0", "/items/0/name"],
    ["name", "/", "/name"],
    ["", "/items/0", "/items/0"],
    ["/a/b/", "/items/0", "/a/b"],
    ["/", undefined, "/"],
    ["name", undefined, undefined],
  ])("resolves %j against %j to %j", (path, base, resolved) => {
    const model = new JSONModel();
    expect(model.resolve(path, base ? model.getContext(base) : undefined)).toBe(resolved);
  });

  it("starts relative paths at the root under the legacy syntax", () => {
    const model = new JSONModel({ name: "Ada" });
    model.setLegacySyntax(true);
    expect([model.resolve("name"), model.getProperty("name")]).toEqual(["/name", "Ada"]);
  });

  it("has one context per absolute path", () => {
    const model = new JSONModel();
    const callback = vi.fn();
    expect(model.createBindingContext("0", model.getContext("/items"), callback)).toBe(model.getContext("/items/0"));
    // The callback may take the place of the context. Without one, "name" cannot be resolved, and
    // both the result and the callback's argument are null.
    expect(model.createBindingContext("name", callback)).toBeNull();
    expect(callback.mock.calls).toEqual([[model.getContext("/items/0")], [null]]);
    expect(() => model.getContext("a")).toThrow("Path a must start with a / ");
  });

  it("joins deferred checks into one, which a synchronous check or destruction cancels", () => {
    vi.useFakeTimers();
    const model = new JSONModel({ a: 1 });
    const binding = model.bindProperty("/a");
    changesOf(binding);
    const check = vi.spyOn(binding, "checkUpdate");

    model.checkUpdate(false, true);
    model.checkUpdate(true, true);
    expect(check).not.toHaveBeenCalled();
    vi.runAllTimers();
    // Both requests share one timer, and the check runs with the flag of the first, false,
    // although the second asked for true.
    expect(check.mock.calls).toEqual([[false]]);

    model.checkUpdate(false, true);
    model.checkUpdate();
    vi.runAllTimers();
    model.checkUpdate(false, true);
    model.destroy();
    vi.runAllTimers();
    model.checkUpdate();
    // The two calls are the joined check and the synchronous one. The cancelled timers and the
    // check after destruction add none.
    expect(check).toHaveBeenCalledTimes(2);
  });

  it("keeps a binding for as long as it has a listener", () => {
    const model = new JSONModel();
    const binding = model.bindProperty("/a");
    const handlers = [vi.fn(), vi.fn()];
    for (const handler of handlers) binding.attachChange(handler);
    binding.detachChange(handlers[0]);
    expect(model.aBindings).toEqual([binding]);
    binding.detachChange(handlers[1]);
    expect(model.aBindings).toEqual([]);
  });

  it("lists a binding once per registration, and removes the oldest entry", () => {
    const model = new JSONModel();
    const [a, b, c, d] = ["/a", "/b", "/c", "/d"].map((path) => model.bindProperty(path));
    for (const binding of [a, b, a, c, c, c]) model.addBinding(binding);
    // The list goes from a b a c c c to b a c c c, as the first a is the one to leave, and then to
    // b a c. Removing d, which is not listed yet, does nothing.
    for (const binding of [a, c, c, d]) model.removeBinding(binding);
    model.addBinding(d);
    expect(model.aBindings.map((binding) => binding.getPath())).toEqual(["/b", "/a", "/c", "/d"]);
  });
});

describe("a binding", () => {
  it("attaches a map of handlers and warns of unknown events", () => {
    const warnings = logged("warning");
    const dataRequested = vi.fn();
    const binding = new JSONModel().bindList("/a").attachEvents({ unknownEvent: vi.fn(), dataRequested });
    binding.fireDataRequested();
    // The second event finds no handler any more, so the count stays at one.
    binding.detachEvents({ dataRequested }).fireDataRequested();
    expect(dataRequested).toHaveBeenCalledOnce();
    expect(warnings).toEqual([expect.stringContaining("has no handler for event 'unknownEvent'")]);
  });

  it("of a context follows its parent context only when it is relative", () => {
    const model = new JSONModel();
    const [relative, absolute] = [model.bindContext("address"), model.bindContext("/owner")];
    const changes = [changesOf(relative), changesOf(absolute)];
    // Without a context a relative path leads nowhere, so the bound context is null even after
    // initializing.
    expect(relative.initialize().getBoundContext()).toBeNull();
    absolute.initialize();

    for (const binding of [relative, absolute]) binding.setContext(model.getContext("/people/1"));
    expect(relative.getBoundContext()?.getPath()).toBe("/people/1/address");
    expect(absolute.getBoundContext()?.getPath()).toBe("/owner");
    // Both report the "change" of their initialization, but the new parent context reaches only
    // the relative one, with the reason "context".
    expect(changes).toEqual([["change", "context"], ["change"]]);
  });

  it("of a property writes only what its type accepts", () => {
    const model = new JSONModel({ count: 1 });
    const binding = model.bindProperty("/count");
    binding.setType(new Count(), "string");
    // "many" fails in parsing, and "#-1" in validation. Both errors come before the write, so the
    // model still holds 1.
    expect(() => binding.setExternalValue("many")).toThrow(ParseException);
    expect(() => binding.setExternalValue("#-1")).toThrow(ValidateException);
    expect(model.getData().count).toBe(1);
    binding.setExternalValue("#2");
    expect(model.getData().count).toBe(2);
  });

  it("of a property applies the formatter after the type, and then refuses to write", () => {
    const warnings = logged("warning");
    const binding = new JSONModel({ count: 1 }).bindProperty("/count");
    binding.setType(new Count(), "string");
    binding.setFormatter((text: string) => `(${text})`);
    // A formatter has no way back from its text, so the write is dropped with a warning. Reading
    // goes from 1 to "#1" by the type and to "(#1)" by the formatter.
    binding.setExternalValue("#2");
    expect(binding.getExternalValue()).toBe("(#1)");
    expect(warnings).toEqual(["Tried to use twoway binding, but a formatter function is used"]);
  });
});

describe("a composite binding", () => {
  function pair(a: unknown, b: unknown) {
    const model = new JSONModel({ a, b });
    return { model, binding: new CompositeBinding([model.bindProperty("/a"), model.bindProperty("/b")]) };
  }

  // Surplus pieces are dropped, and two spaces in a row enclose an empty piece, which is written
  // as "". Parts without a piece keep their value, and a value that is not text goes to the first
  // part whole.
  it.each([
    ["x y z", { a: "x", b: "y" }],
    ["x  y", { a: "x", b: "" }],
    ["x", { a: "x", b: "b" }],
    [5, { a: 5, b: "b" }],
  ])("joins with spaces and splits %j back", (entered, data) => {
    const { model, binding } = pair("a", "b");
    expect(binding.getExternalValue()).toBe("a b");
    binding.setExternalValue(entered);
    expect(model.getData()).toEqual(data);
  });

  it("lets its type choose between raw and formatted values", () => {
    class Range extends CompositeType {
      formatValue = (values: unknown[]) => values.join("..");
      /**
       * Keeps the lower bound from the current values, since the text entered holds only the upper
       * one: "7" with [1, 2] gives [1, 7].
       */
      parseValue = (value: string, _type: string, current: unknown[] = []) => [current[0], Number(value)];
      validateValue(): void {}
    }
    const { model, binding } = pair(1, 2);
    binding.getBindings()[0].setType(new Count(), "string");
    binding.setType(new Range(), "string");
    // By default the type gets the parts' formatted values, so the first arrives as "#1". With raw
    // values, below, it arrives as 1.
    expect(binding.getExternalValue()).toBe("#1..2");

    binding.setType(Object.assign(new Range(), { bUseRawValues: true, bParseWithValues: true }), "string");
    binding.setExternalValue("7");
    expect([binding.getExternalValue(), model.getData()]).toEqual(["1..7", { a: 1, b: 7 }]);
    expect(() => binding.setType(new Count())).toThrow("Only CompositeType can be used");
  });

  it("fires once per listener for a part's change, and releases the parts with the last listener", () => {
    const { model, binding } = pair("a", "b");
    const handlers = [vi.fn(), vi.fn()];
    for (const handler of handlers) binding.attachChange(handler);
    model.setProperty("/b", "c");
    binding.detachChange(handlers[0]);
    model.setProperty("/a", "d");
    // The first handler saw only the change of "/b"; the second, detached last, saw that of "/a"
    // as well.
    expect(handlers.map((handler) => handler.mock.calls.length)).toEqual([1, 2]);
    binding.detachChange(handlers[1]);
    expect(model.aBindings).toEqual([]);
  });

  it("hands a context only to the parts of its model", () => {
    const models = [new JSONModel({ x: { name: "one" } }), new JSONModel({ x: { name: "two" } })];
    const binding = new CompositeBinding(models.map((model) => model.bindProperty("name")));
    // The context belongs to the second model, so the first part stays without one and its
    // relative path yields undefined. Null, below, clears the context of the second part too.
    binding.setContext(models[1].getContext("/x"));
    expect(binding.getValue()).toEqual([undefined, "two"]);
    binding.setContext(null);
    expect(binding.getValue()).toEqual([undefined, undefined]);
  });
});

it("a type finds the primitive type behind a property's type", () => {
  const names = ["int", "qel.ui.core.CSSSize", "no.such.Type"];
  // A primitive name stays as it is, a derived type gives the primitive beneath it, and an unknown
  // name comes back unchanged.
  expect(names.map((name) => new Count().getPrimitiveType(name))).toEqual(["int", "string", "no.such.Type"]);
});

it("a page binds to plain data and writes a type of its own without requiring a module", async () => {
  const { window } = await bootFrame();
  // The frame has classes of its own, so `instanceof` is evaluated inside it. The value of the
  // last expression is what `eval` returns.
  const result: unknown = window.eval(`
    const { json, BindingMode, Filter, FilterOperator, ParseException, SimpleType, Sorter } = qel.ui.model;
    const model = new json.JSONModel([{ n: 1 }, { n: 3 }, { n: 2 }]);
    const list = model.bindList("/", null, new Sorter("n"), new Filter("n", FilterOperator.GT, 1));
    const Strict = SimpleType.extend("test.Strict", { parseValue() { throw new ParseException("No"); } });
    let failure;
    try { new Strict().parseValue(); } catch (error) { failure = error; }
    [BindingMode.OneWay, list.getContexts().join(), failure instanceof qel.ui.model.ParseException];
  `);
  // The filter keeps 3 at "/1" and 2 at "/2", and sorting by `n` puts "/2" first. Contexts keep
  // the paths of the unsorted data.
  expect(result).toEqual(["OneWay", "/2,/1", true]);
});

it("a binding string names a data type that nothing has loaded yet", async () => {
  // The complex syntax makes the object notation in the strings count as a binding, and the fixed
  // language makes the separators predictable.
  const { window } = await bootFrame({ config: { libs: "qel.m", language: "en", "xx-bindingSyntax": "complex" } });
  const texts: unknown = window.eval(`
    const model = new qel.ui.model.json.JSONModel({ n: 1234 });
    [
      "{path: '/n', type: 'qel.ui.model.type.Float', formatOptions: {decimals: 2, groupingEnabled: false}}",
      "{path: '/n', type: 'qel.ui.model.odata.type.Int32'}",
      "{parts: ['/n'], type: 'qel.ui.model.type.Float', formatOptions: {decimals: 1}}",
    ].map((text) => new qel.m.Text({ text }).setModel(model).getText());
  `);
  // Int32 groups the digits without being told to, while Float does not, as the last text shows.
  expect(texts).toEqual(["1234.00", "1,234", "1234.0"]);
});
