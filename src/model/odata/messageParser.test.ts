/*
 * Checks how back-end responses become messages, by feeding the parser hand-made responses and one
 * real refusal from the test service. `setUp` connects a parser to a JSON model as its processor
 * and records the model's message changes, which is where the tests look for results. Problems in
 * reading a response show up in the captured log instead. The `in...` helpers wrap an error in the
 * header, JSON or XML form that the parser has to tell apart.
 */
import { expect, test } from "vitest";
import { loadMetadata, startService } from "../../../test/support/odata";
import { logged, owned } from "../../../test/support/stage";
import type Message from "../message/Message";
import { sendRequest } from "../../platform/odata/client";
import { atomHandler, jsonHandler } from "../../platform/odata/handlers";
import JSONModel from "../json/JSONModel";
import ODataMessageParser, { type MessageSource } from "./ODataMessageParser";

/**
 * A message without a severity has no type and so starts with "undefined", which several
 * expectations below rely on.
 */
const summary = ({ type, message, target }: Message) => `${type} ${message} ${target}`;
const inHeader = (error: object): MessageSource => ({
  statusCode: "204",
  headers: { "qel-message": JSON.stringify(error) },
});
/**
 * Has no headers at all, so the parser must recognise JSON without a content type. The XML helper
 * names its header in capitals, so the lookup must ignore case.
 */
const inJson = (body: object): MessageSource => ({ statusCode: 400, body: JSON.stringify(body) });
const inXml = (body: string): MessageSource => ({ statusCode: 500, headers: { "CONTENT-TYPE": "text/xml" }, body });

function setUp(service = startService()) {
  const errors = logged("error");
  const model = owned(new JSONModel());
  const parser = new ODataMessageParser(`${service.url}?client=1`, loadMetadata(service)).setProcessor(model);
  const changes: { oldMessages?: unknown; newMessages?: Message[] }[] = [];
  model.attachMessageChange((event) => changes.push(event.getParameters()));
  const parse = (response: MessageSource, requestUri = "Products(1)") => {
    parser.parse(response, { requestUri });
    // Gives the newest change so far, even if this call caused none. The result is undefined only
    // while no change has ever been recorded.
    return changes.at(-1)?.newMessages?.map(summary);
  };
  return { service, model, parser, changes, errors, parse };
}

test.each([jsonHandler, atomHandler])("a refused change gives a technical message on its field", (handler) => {
  const { service, model, parser, changes } = setUp();
  const request = {
    requestUri: `${service.url}/Products(1)?client=1`,
    method: "MERGE",
    data: { Name: "" },
    async: false,
  };
  // The request is synchronous, so the error callback has run by the time the expectations are
  // checked. Neither the host nor the `client` parameter may turn up in the target.
  sendRequest(request, undefined, ({ response }) => parser.parse(response!, request), handler);

  expect(changes[0].newMessages).toMatchObject([
    { type: "Error", code: "E400", message: "A product needs a name", target: "/Products(1)/Name", technical: true },
  ]);
  expect(changes[0].newMessages?.[0].getMessageProcessor()).toBe(model);
});

test.each<[string, MessageSource, string[]]>([
  [
    "a header with details",
    inHeader({ message: "a", severity: "info", details: [{ message: { value: "b" }, propertyref: "Name" }] }),
    ["Information a /Products(1)/", "undefined b /Products(1)/Name"],
  ],
  [
    "JSON of version 2",
    inJson({
      error: {
        message: "a",
        severity: "warning",
        innererror: { errordetails: [{ message: "b", severity: "Odd", target: "/X" }] },
      },
    }),
    ["Error a /Products(1)/", "Odd b /X"],
  ],
  [
    "JSON with details, which win",
    inJson({
      "odata.error": { message: "a", "@qel.severity": "warning", details: [], innererror: { errordetails: [{}] } },
    }),
    ["Warning a /Products(1)/"],
  ],
  [
    "XML with nested errors",
    inXml(`<m:error xmlns:m="urn:m"><message><value>a</value></message><innererror><errordetails>
      <errordetail><message><![CDATA[<b>]]></message><severity>success</severity><target>Name</target></errordetail>
      </errordetails><errordetail/></innererror></m:error>`),
    ["Error a /Products(1)/", "Success <b> /Products(1)/Name"],
  ],
])("reads %s", (_, response, messages) => {
  expect(setUp().parse(response)).toEqual(messages);
});

// A row must give exactly one log entry and no message change. With status 404 even the readable
// message in the header is not delivered when the body cannot be parsed.
test.each<[MessageSource, string]>([
  [
    { statusCode: 200, headers: { "qel-message": "{" } },
    "The message string returned by the back-end could not be parsed",
  ],
  [inJson({}), "Error message returned by server did not contain error-field"],
  [
    { ...inHeader({ message: "a" }), statusCode: 404, body: "Gone" },
    "Error message returned by server could not be parsed",
  ],
  [inXml("<error>"), "Error message returned by server could not be parsed"],
])("logs what it cannot read: %j", (response, message) => {
  const { parse, errors } = setUp();
  expect(parse(response)).toBeUndefined();
  expect(errors).toEqual([message]);
});

test("a message replaces the earlier ones of its target only", () => {
  const { parse, changes } = setUp();
  parse(inHeader({ message: "a", target: "Name", details: [{ message: "b", target: "Price" }] }));
  // A response without messages fires no change and removes nothing, which is why only three
  // changes are expected for four calls.
  parse({ statusCode: 200 });
  // The fragment "#top" is dropped and a target that starts with a key is joined without a slash:
  // "Products" and "(1)/Name" give "/Products(1)/Name".
  expect(parse(inHeader({ message: "c", target: "(1)/Name" }), "Products#top")).toEqual([
    "undefined c /Products(1)/Name",
  ]);
  parse(inHeader({ message: "d", target: "Price" }));
  // "c" replaces "a" on the name and leaves "b" on the price, so "b" is still there for "d" to
  // replace.
  expect(changes.map(({ oldMessages }) => oldMessages)).toMatchObject([[], [{ message: "a" }], [{ message: "b" }]]);
});

test("without a processor, messages go to the log", () => {
  const { parser, parse } = setUp();
  const warnings = logged("warning");
  // Both setters return the parser. From here on messages are read from the header "x-note" and
  // have no model to go to.
  parser.setProcessor(null).setHeaderField("x-note");
  parse({ statusCode: 200, headers: { "x-note": '{"message":"a","severity":"warning"}' } });
  parse({ statusCode: 304 });
  expect(warnings).toEqual([
    "[OData Message] a -  (/Products(1)/)",
    "No rule to parse OData response with status 304 for messages",
  ]);
});
