/*
 * Sends requests to a mirror service and compares what `sendRequest` reports through its
 * callbacks, both asynchronously and synchronously. The mirror answers with the posted body or the
 * `body` parameter of the query, and takes its status from `status`.
 */
import { expect, it } from "vitest";
import { type RequestSettings, sendRequest } from "./http";

const MIRROR = "/services/mirror";

/**
 * Both callbacks resolve the promise, so an expected failure is compared like a success.
 */
const outcomeOf = (settings: Partial<RequestSettings>) =>
  new Promise((resolve) => {
    sendRequest({
      url: MIRROR,
      ...settings,
      // The final address shows the query as it was sent; `slice(1)` drops its question mark.
      success: (data, status, { responseURL }) => resolve([status, data, new URL(responseURL).search.slice(1)]),
      error: (request, status) => resolve([status, request.status]),
    });
  });

const POSTED = { method: "POST", data: { size: [1, 2], of: { name: "a&b ü" } } };
/**
 * Brackets are escaped too, and the space becomes `%20`, not a plus sign.
 */
const FIELDS = "size%5B%5D=1&size%5B%5D=2&of%5Bname%5D=a%26b%20%C3%BC";

it.each<[string, Partial<RequestSettings>, unknown[]]>([
  ["fields in a query", { url: `${MIRROR}?a=1#b`, data: { body: "a&b" } }, ["success", "a&b", "a=1&body=a%26b"]],
  ["a written query", { data: 'body={"a":1}', dataType: "json" }, ["success", { a: 1 }, "body={%22a%22:1}"]],
  ["fields in the body", { url: `${MIRROR}/${crypto.randomUUID()}`, ...POSTED }, ["success", FIELDS, ""]],
  ["no cached answer", { data: "body=a", cache: false }, ["success", "a", expect.stringMatching(/^body=a&_=\d+$/)]],
  ["an error status", { url: `${MIRROR}?status=404` }, ["error", 404]],
  ["a malformed answer", { data: "body={", dataType: "json" }, ["parsererror", 200]],
  ["a server that is not there", { url: "http://localhost:1" }, ["error", 0]],
  ["an address that is none", { url: "http://[" }, ["error", 0]],
])("reports on a request: %s", async (_, settings, outcome) => {
  expect(await outcomeOf(settings)).toEqual(outcome);
  expect(await outcomeOf({ ...settings, async: false })).toEqual(outcome);
});

it("leaves out parameters that are undefined, and names no type when there is no body", async () => {
  // The undefined field leaves no fields at all, so there is no body and `Content-Type` is not
  // set.
  const settings = { url: `${MIRROR}/${crypto.randomUUID()}`, method: "POST", data: { name: undefined } };
  const answer = await new Promise((success) => {
    sendRequest({
      ...settings,
      success: (data, _, request) => success([data, request.getResponseHeader("x-received-type")]),
    });
  });
  expect(answer).toEqual(["", "none"]);
});
