/*
 * Checks parsing, failure reports, serialising and comparison of XML with the parser of the
 * environment. Reports and comparisons that this parser would not bring about are provoked by
 * changing the browser flag or hiding a method.
 */
import { expect, it, onTestFinished } from "vitest";
import Device from "./Device";
import { getParseError, isEqualNode, parseXML, serializeXML } from "./xml";

// The second text has an element of its own named like a browser's error report, which must not
// count as a failure.
it.each(["<a><b/></a>", "<a><parsererror>mine</parsererror></a>"])("parses and serialises %s", (text) => {
  const xml = parseXML(text);
  expect(xml.parseError).toEqual({ errorCode: 0 });
  expect(serializeXML(xml)).toBe(text);
});

it.each(["<a>\n<b></a>", "\nno markup"])("reports where %j goes wrong", (text) => {
  const { parseError } = parseXML(text);
  expect(parseError).toMatchObject({ errorCode: -1, line: 2 });
  expect(parseError.reason).not.toBe("unknown error");
});

it("reads the report of Firefox", () => {
  const { firefox } = Device.browser;
  // The browser record is shared, so the flag is restored even when an expectation fails.
  onTestFinished(() => void Object.assign(Device.browser, { firefox }));
  Object.assign(Device.browser, { firefox: true });
  // The text around this report is well-formed; only the root's name and the Firefox flag make it
  // a failure.
  const report = "XML Parsing Error: mismatched tag\nLocation: a.xml\nLine Number 3, Column 7:text";
  expect(parseXML(`<parsererror>${report}</parsererror>`).parseError).toEqual({
    errorCode: -1,
    reason: "mismatched tag",
    url: "a.xml",
    line: 3,
    linepos: 7,
    srcText: "text",
    filepos: -1,
  });
});

it("takes no document for a failure", () => {
  expect(getParseError()).toMatchObject({ errorCode: -1, reason: "unknown error" });
});

it("compares nodes, also those without a comparison of their own", () => {
  const node = (text: string) => parseXML(text).documentElement;
  // An own undefined property hides the inherited method, which forces the comparison by traits,
  // attributes and children.
  const legacy = Object.assign(node('<a x="1"><b/></a>'), { isEqualNode: undefined });
  const others = [node('<a x="1"><b/></a>'), node('<a x="2"><b/></a>'), node('<a x="1"><c/></a>'), null];
  expect(others.map((other) => isEqualNode(legacy, other))).toEqual([true, false, false, false]);
});
