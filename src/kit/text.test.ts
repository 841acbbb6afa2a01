/*
 * Runs the text helpers on awkward input and compares the exact results: patterns hidden in
 * values, invisible characters, broken encodings and names that every object inherits. The tests
 * share no state, so their order does not matter. Only the HTML encoding test needs a document,
 * because it lets the browser's own parser decode what was encoded.
 */
import { describe, expect, it } from "vitest";
import { encodeHTML, encodeURL } from "./encoders";
import { createJSTokenizer, parseJS } from "./jsTokenizer";
import { escapeRegExp, formatMessage } from "./strings";
import { getUriParameters } from "./uriParameters";
import { isSafeUrl } from "./urlSafety";
import { Version } from "./version";

it("formats a message without reading the values as patterns", () => {
  // With two values, {2} has none and stays as written, as does the single apostrophe in "isn't".
  // The inserted "{1}''" must not be scanned again, nor "$&" be taken as a replacement pattern.
  expect(formatMessage("''{1}'' isn't {0} or {2}", ["{1}''", "$&"])).toBe("'$&' isn't {1}'' or {2}");
  // A value of 0 still counts as given, because the index is checked and not the value.
  expect(formatMessage("{0} left", 0)).toBe("0 left");
});

it("escapes every special character of a regular expression", () => {
  const text = "\\^$.*+?()[a-z]{2}|/";
  expect(new RegExp(`^${escapeRegExp(text)}$`).test(text)).toBe(true);
});

it("encodes a text so that it comes back unchanged from content and attributes", () => {
  // An HTML parser turns a raw carriage return into a line feed, so it survives only when encoded.
  // Both kinds of quotes are needed as each one delimits an attribute below.
  const text = `<img src=x>"'&amp;\r\n ä😀`;
  const host = document.createElement("div");
  host.innerHTML = `<p title="${encodeHTML(text)}" lang='${encodeHTML(text)}'>${encodeHTML(text)}</p>`;
  const paragraph = host.querySelector("p");
  expect([paragraph?.title, paragraph?.lang, paragraph?.textContent]).toEqual([text, text, text]);
  expect([encodeHTML("a\nb"), encodeHTML(undefined)]).toEqual(["a&#xa;b", ""]);
});

it("percent-encodes as UTF-8, even half a surrogate pair", () => {
  // The lone surrogate would make encodeURIComponent throw; here it becomes the replacement
  // character, %EF%BF%BD.
  expect(encodeURL("a-1 '/ä😀\ud800")).toBe("a-1%20%27%2F%C3%A4%F0%9F%98%80%EF%BF%BD");
});

it("tells script URLs from others, however they are disguised", () => {
  // The second entry reads "JaVaScript:x" once blanks and control characters are gone.
  const unsafe = ["javascript:x", " \u0001JaVa\tScr\nipt:x", "vbscript:x", "data:text/html,x"];
  // These contain the same words, but not as a scheme at the very start.
  const safe = ["", "https://a.test/javascript:x", "mailto:a@a.test", "#data:", "javascript/a.js"];
  expect([...unsafe, ...safe].filter(isSafeUrl)).toEqual(safe);
});

it("reads and orders versions", () => {
  const version = new Version("1.27.1-SNAPSHOT");
  expect([version.getMajor(), version.getMinor(), version.getPatch(), version.getSuffix()]).toEqual([
    1,
    27,
    1,
    "-SNAPSHOT",
  ]);
  // A version passed in is turned into text and read again, so the suffix has to survive that for
  // a tie.
  expect(Version(version).compareTo(version)).toBe(0);
  expect(Version("1.16").compareTo("1.16.0")).toBe(0);
  // Numbers decide, 9 against 16; compared as text, "1.9" would come last.
  expect(Version("1.9").compareTo("1.16")).toBeLessThan(0);
});

describe("URL parameters", () => {
  // A pair without a name is dropped, a plus becomes a blank only in values, and "a=b=c" keeps
  // just "b". A question mark behind the hash starts no query.
  it.each([
    ["index?x=1&x=2&y&z=&=q&a+b=c+d#k=v", { x: ["1", "2"], y: [""], z: [""], "a+b": ["c d"] }],
    ["?%41=%42&a=b=c&bad=%E4", { A: ["B"], a: ["b"], bad: ["%E4"] }],
    ["index#?a=1", {}],
  ])("reads %s", (url, expected) => {
    expect(getUriParameters(url).mParams).toEqual(expected);
  });

  it("gives null for empty and absent values, whatever their name", () => {
    // Plain assignment to "__proto__" would change the prototype instead of storing an entry, and
    // a plain read of "toString" would find the inherited function.
    const parameters = getUriParameters("?y&__proto__=1&__proto__=2");
    expect([parameters.get("y"), parameters.get("toString")]).toEqual([null, null]);
    expect([parameters.get("__proto__", true), parameters.get("toString", true)]).toEqual([["1", "2"], []]);
  });
});

describe("script literals", () => {
  it("reads one object out of a longer text", () => {
    const literal = String.raw`{ path : 'it\'s \u00e4\n', "n": [-1.5e2, .5, true, null, {}], __proto__: {a: 1} }`;
    // Reading starts at 7, the length of "before ". The unclosed quote behind the object would
    // fail if the parser read on.
    const { result, at } = parseJS(`before ${literal} 'after`, 7);
    expect(Object.entries(result)).toEqual([
      ["path", "it's ä\n"],
      ["n", [-150, 0.5, true, null, {}]],
      ["__proto__", { a: 1 }],
    ]);
    expect(at).toBe(7 + literal.length);
  });

  // An unclosed text fails at its length, the others at the index of the first character that does
  // not fit.
  it.each([
    ["{a: 'open}", 10],
    ["{a: 1", 5],
    ["{a: 1,}", 6],
    ["{a 1}", 3],
    ["{a: alert(1)}", 4],
  ])("says where %s goes wrong", (text, at) => {
    expect(() => parseJS(text)).toThrow(expect.objectContaining({ name: "SyntaxError", text, at }));
  });

  it("leaves the cursor behind a number, before the next operator", () => {
    const tokenizer = createJSTokenizer();
    tokenizer.init("x 2-1", 1);
    tokenizer.white();
    // The number must be read first, since that moves the cursor from index 2 to 3.
    expect([tokenizer.number(), tokenizer.getCh(), tokenizer.getIndex()]).toEqual([2, "-", 3]);
  });
});
