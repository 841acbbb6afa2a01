/*
 * Feeds binding texts to the parser and compares what comes back: a binding object, a plain
 * string, or nothing when the text can stand as it is. Values then go through the resulting
 * formatter to check the joined text or the computed expression. Bad input is checked by the
 * thrown message and by the `errors` list, which `beforeEach` replaces, so a test sees just its
 * own log entries. Two property tests add random texts to the fixed rows.
 */
import fc from "fast-check";
import { beforeEach, describe, expect, it } from "vitest";
import { logged } from "../../test/support/stage";
import Filter from "../model/Filter";
import Sorter from "../model/Sorter";
import BindingParser from "./BindingParser";

const { simpleParser, complexParser } = BindingParser;

let errors: string[];
beforeEach(() => void (errors = logged("error")));

/**
 * Takes one value per part, in the order of `parts`. The text must contain a binding, because
 * otherwise the parser returns no object and there is no formatter to call.
 */
function format(text: string, ...values: unknown[]): unknown {
  return Reflect.apply(complexParser(text)!.formatter!, undefined, values);
}

describe("binding strings", () => {
  // The first ">" splits model from path, so "i18n>a>b" keeps "a>b" as its path. With nothing
  // before it, the ">" stays in the path.
  it.each([
    ["{title}", { path: "title" }],
    ["{i18n>a>b}", { model: "i18n", path: "a>b" }],
    ["{>a}", { path: ">a" }],
    ["plain }", undefined],
  ])("read %s alike in both syntaxes", (text, binding) => {
    expect(simpleParser(text)).toEqual(binding);
    expect(complexParser(text, undefined, true)).toEqual(binding);
  });

  it("that need the complex syntax are reported by the simple one", () => {
    // The last two texts look like the keywords `path` and `parts` but are ordinary paths, so they
    // must add nothing to the log.
    for (const text of ["{path: 'price', type: 'Float'}", "{= 1}", "{path}", "{parts/0}"]) simpleParser(text);
    expect(errors).toEqual([expect.stringContaining("{path: 'price'"), expect.stringContaining("{= 1}")]);
  });

  it("join bindings with the text around them", () => {
    // An escaped brace becomes literal text, while the backslash before "n" stays, as it escapes
    // no brace. The value 0 must show as "0" and null as nothing.
    const text = String.raw`\{{a}\} of {m>b}\n`;
    expect(complexParser(text)?.parts).toEqual([{ path: "a" }, { model: "m", path: "b" }]);
    expect(format(text, 0, null)).toBe(String.raw`{0} of \n`);
    expect(complexParser("{a} {b}")?.formatter?.textFragments).toEqual([0, " ", 1]);
  });

  it("resolve the names in an object notation", () => {
    class Money {
      constructor(
        readonly options: unknown,
        readonly constraints: unknown,
      ) {}
    }
    // A leading dot looks a name up in this object. `self` returns its receiver, so getting
    // `context` back proves that the formatter was bound to it.
    const context = {
      Money,
      self() {
        return this;
      },
    };
    const binding = complexParser(
      "{path: 'a', type: '.Money', constraints: {max: 2}, formatter: '.self', factory: '.none', " +
        "events: {change: 'parseInt'}, filters: [{path: 'b', operator: 'EQ', value1: 1}], sorter: {path: 'c', group: '.self'}}",
      context,
    )!;

    expect(binding.type).toStrictEqual(new Money(undefined, { max: 2 }));
    expect(binding).not.toHaveProperty("constraints");
    expect(binding.formatter!()).toBe(context);
    expect(binding).toMatchObject({
      events: { change: parseInt },
      filters: [expect.any(Filter)],
      sorter: expect.any(Sorter),
    });
    expect(errors).toEqual(["factory function .none not found!"]);

    const { parts } = complexParser("{parts: ['b', {path: 'a', formatter: '.self'}]}", context)!;
    expect(parts).toEqual(["b", { path: "a", formatter: expect.any(Function) }]);

    complexParser("{path: 'a', type: 'qel.ui.model.type.Flaot'}");
    expect(errors[1]).toBe("type qel.ui.model.type.Flaot not found!");
  });

  it("give back any escaped text", () => {
    const text = fc.string({ unit: fc.constantFrom("{", "}", "\\", "=", "a") });
    // The parser returns undefined when there was nothing to unescape, hence the fallback to the
    // literal itself.
    fc.assert(
      fc.property(text, (literal) => (complexParser(complexParser.escape(literal), null, true) ?? literal) === literal),
    );
  });

  it.each([
    ["a {b", "no closing braces found in 'a {b' after pos:2"],
    ["a {= ${b}}", "Expression not allowed in composite binding: a {= ${b}}"],
    ["{= 1 == 1}", "Expected '}' and instead saw '=' in expression binding {= 1 == 1} at position 5"],
    ["{= a ! b}", "Unexpected !"],
    ["{= f(1,)}", "Unexpected )"],
    ["{= a.1}", "Expected '}'"],
    ["{= a.'b'}", "Expected IDENTIFIER"],
    ["{= {true: 1}}", "Expected IDENTIFIER"],
    ["{= 1 +", "Unexpected end of expression"],
    ["{= $a}", "Expected '{'"],
    ["{= ''.constructor.constructor('alert(1)')()}", "Access to constructor is not allowed"],
    ["{= ${a}.prototype}", "Access to prototype is not allowed"],
  ])("reject %s", (text, message) => {
    expect(() => complexParser(text)).toThrow(message);
  });

  it("log where an expression is wrong", () => {
    // The star has index 3 in the text, and the expected `at` is 4, the index right after it.
    expect(() => complexParser("{= * 2}")).toThrow(expect.objectContaining({ at: 4, text: "{= * 2}" }));
    expect(errors).toEqual(["Unexpected * at position 4"]);
  });

  it("fail with nothing but syntax errors", () => {
    const pieces = "{= { } ${ ${a} {a: ' \\ ( ) . , : ? ! - + === && 1 null a Math typeof [ ]".split(" ");
    const text = fc.array(fc.constantFrom(...pieces)).map((list) => list.join(""));
    const failsCleanly = (input: string) => {
      try {
        complexParser(input, undefined, true);
        return true;
      } catch (error) {
        return error instanceof SyntaxError;
      }
    };
    // Wrapping the same input in "{=" and "}" drives it into the expression parser too. The fixed
    // seed repeats the same 3000 inputs on each run.
    fc.assert(
      fc.property(text, (input) => failsCleanly(input) && failsCleanly(`{=${input}}`)),
      { numRuns: 3000, seed: 1 },
    );
  });
});

describe("expressions", () => {
  // Grouping decides several rows: 6 / -2 * 3 is -9 from the left, but would be -1 if the product
  // came first.
  it.each([
    ["1 + 2 * 3", "7"],
    ["10 - 3 - 2", "5"],
    ["6 / -2 * 3", "-9"],
    ["-1 + .5", "-0.5"],
    ["(1 + 2) % 2 + 'a'", "1a"],
    ["1 < 2 === !0", "true"],
    ["0 || '' || null", "null"],
    ["0 && none.none", "0"],
    ["true ? 1 : false ? 2 : 3", "1"],
    ["'abc'.slice(1).toUpperCase().length", "2"],
    ["typeof toString + typeof window", "undefinedundefined"],
    ["Math.max(1, 2)", "2"],
  ])("%s is %s", (expression, value) => {
    expect(complexParser(`= {= ${expression} }`, undefined, true)).toBe(`= ${value}`);
  });

  it("make a part of every embedded binding, and of none behind them", () => {
    // The repeated `${a}` is not merged, so three values are needed: 1 + 2 * 3 gives 7. Behind the
    // closing brace, "$" is plain text again.
    const text = "{= ${a} + ${a} * ${path: 'b'} }";
    expect(complexParser(text)?.parts).toEqual([{ path: "a" }, { path: "a" }, { path: "b" }]);
    expect(format(text, 1, 2, 3)).toBe(7);
    expect(format("{= 2 } for ${price}", 5)).toBe("2 for $5");
  });

  it("take __proto__ as an ordinary key", () => {
    // A plain assignment to `__proto__` would replace the object's prototype and leave just "b"
    // among its keys.
    const object = format("{= {'__proto__': ${a}, b: {}} }", { polluted: true }) as object;
    expect(Object.keys(object)).toEqual(["__proto__", "b"]);
    expect(object).not.toHaveProperty("polluted");
  });

  it.each([
    ["p/{text}{none}", "p/a%20%27b%2F"],
    ["{+text}{#text:1}", "a%20'b/#a"],
    ["{/list*}{?list,empty}{&map*}", "/1/2?list=1,2&empty=&k=v"],
  ])("fill the URI template %s", (template, uri) => {
    const variables = { text: "a 'b/", list: [1, 2], empty: "", map: { k: "v" } };
    expect(format("{= odata.fillUriTemplate(${t}, ${v}) }", template, variables)).toBe(uri);
  });
});
