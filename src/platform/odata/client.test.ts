/*
 * Runs `sendRequest` with the batch, JSON and Atom handlers against a test service that each test
 * starts for itself. `send` turns the two callbacks into a promise, so a failure of the whole
 * request shows up as a rejection, and `sendBatch` builds on it. The tests look at what the caller
 * receives and, in places, at the requests or rows that the service recorded. Within a test the
 * calls build on each other: later steps rely on entries and etags that earlier ones left behind.
 */
import { describe, expect, test, vi } from "vitest";
import { loadMetadata, startService, type TestService } from "../../../test/support/odata";
import { batchHandler } from "./batch";
import { sendRequest } from "./client";
import { atomHandler, jsonHandler } from "./handlers";
import type { ServiceMetadata } from "./serviceMetadata";
import type { ODataError, ODataRequest, ODataResponse, PayloadHandler } from "./types";

/**
 * Resolves with the whole response, and rejects with the plain `ODataError` object, not an
 * `Error`. The `undefined` keeps the default HTTP client.
 */
function send(request: ODataRequest, handler?: PayloadHandler, metadata?: ServiceMetadata): Promise<ODataResponse> {
  return new Promise((resolve, reject) => {
    sendRequest(request, (_, response) => resolve(response), reject, handler, undefined, metadata);
  });
}

/**
 * A part that fails does not reject this promise: its error sits in `__batchResponses` at the
 * part's place. No metadata is passed, so the parts' values are typed by their payloads alone.
 */
function sendBatch(service: TestService, parts: unknown[]): Promise<ODataResponse> {
  return send({ requestUri: `${service.url}/$batch`, method: "POST", data: { __batchRequests: parts } }, batchHandler);
}

/**
 * Holds what a format may damage: outer spaces, markup, a ready-made entity, characters of two,
 * three and four UTF-8 bytes, a backslash, and a line that begins like a multipart delimiter. XML
 * parsers turn a bare CR LF into LF, so it returns intact only if the CR was escaped.
 */
const AWKWARD_TEXT = ` <a href="x">&amp; ü € 😀\r\n--answer\\ `;

describe.each([
  ["JSON", jsonHandler, "application/json"],
  ["Atom", atomHandler, "application/atom+xml"],
])("in %s", (_, handler, mediaType) => {
  function connect() {
    // Etags are needed for the `etag` expected in the feed and for the refusal of an outdated
    // `If-Match`.
    const service = startService({ etags: true });
    const metadata = loadMetadata(service).getServiceMetadata();
    const call = (path: string, rest?: Partial<ODataRequest>) =>
      send({ requestUri: `${service.url}/${path}`, ...rest }, handler, metadata);
    return { service, call };
  }

  // Decimals and 64-bit integers stay texts: 1234567890123456789 is beyond 2^53 and would lose
  // digits as a number. The count is the total of 5, not the 2 entries of the page. `null` means
  // expanded but empty, `__deferred` not expanded.
  test("a feed arrives with its count, typed values, and expanded, empty and deferred navigations", async () => {
    const { service, call } = connect();
    const { data } = await call("Products?$top=2&$inlinecount=allpages&$expand=Supplier/Products");

    expect(data).toMatchObject({
      __count: "5",
      results: [
        {
          __metadata: { uri: `${service.url}/Products(1)`, type: "my.shop.Product", etag: 'W/"0"' },
          ID: 1,
          Price: "1234.50",
          Stock: "1234567890123456789",
          Weight: 0.5,
          Active: true,
          Released: new Date("2015-03-01T00:00Z"),
          Checked: null,
          Category: { __deferred: { uri: `${service.url}/Products(1)/Category` } },
          Supplier: {
            __metadata: { uri: `${service.url}/Suppliers('O''Neil%20%26%20Co')` },
            Opens: "PT08H30M00S",
            StreetAddress: { Geo: { Lat: 53.5 } },
            Products: { results: [{ ID: 1 }] },
          },
        },
        { ID: 2, Active: false, Supplier: null },
      ],
    });
  });

  test("entries are created, changed and removed", async () => {
    const { service, call } = connect();
    // One second before 1970, for a negative time value, and a leap day with milliseconds.
    // `SupplierID` below is a text that only looks like a date and must come back as text.
    const dates = { Released: new Date(-1000), Checked: new Date("2020-02-29T23:59:58.123Z") };
    const product = { Name: AWKWARD_TEXT, Price: "0.10", Weight: 2, Active: false, SupplierID: "/Date(5)/", ...dates };

    const created = await call("Products", { method: "POST", data: product });
    expect(created).toMatchObject({ statusCode: 201, headers: { etag: 'W/"0"' }, data: { ID: 6, ...product } });
    expect(service.requests().at(-1)?.headers["content-type"]).toBe(mediaType);

    // A deferred navigation, as a read delivers it, may be sent back without harm. `readResult`
    // adds `data` only if the handler returns a value, so an answer without content lacks the
    // member altogether.
    const merged = await call("Products(6)", { method: "MERGE", data: { Price: null, Category: { __deferred: {} } } });
    expect(merged).not.toHaveProperty("data");
    expect(service.rows("Products")[5]).toMatchObject({ Name: AWKWARD_TEXT, Price: null });

    // This etag dates from the creation, and the merge has replaced it since, hence 412. The
    // deletion after it succeeds with the etag from the merge's answer.
    const refused = call("Products(6)", { method: "DELETE", headers: { "If-Match": 'W/"0"' } });
    await expect(refused).rejects.toMatchObject({
      response: { statusCode: 412, body: expect.stringContaining("E412") },
    });
    await call("Products(6)", { method: "DELETE", headers: { "If-Match": merged.headers.etag } });
    expect((await call("Products/$count")).data).toBe("5");
  });

  // The later reads show what the change sets did. The name of product 1 contains "ü €", so the
  // filter counts 1, while product 2 keeps its old name because the empty name for product 3
  // undoes the whole second set.
  test("a batch answers each part in its place, and a refused change set with one error", async () => {
    const service = startService();
    const headers = { Accept: mediaType };
    const rename = (id: number, Name: string) => ({
      method: "MERGE",
      requestUri: `Products(${id})`,
      headers,
      data: { Name },
    });

    const { data } = await sendBatch(service, [
      { __changeRequests: [rename(1, AWKWARD_TEXT), { ...rename(0, "New"), method: "POST", requestUri: "Products" }] },
      { __changeRequests: [rename(2, "Undone"), rename(3, "")] },
      { requestUri: "Products?$top=2", headers },
      { requestUri: "Products/$count?$filter=substringof('ü €',Name)" },
      { requestUri: "Products(99)", headers },
    ]);

    expect(data).toMatchObject({
      __batchResponses: [
        { __changeResponses: [{ statusCode: 204 }, { statusCode: 201, statusText: "Created", data: { ID: 6 } }] },
        { message: "HTTP request failed", response: { statusCode: 400 } },
        { requestUri: "Products?$top=2", data: { results: [{ Name: AWKWARD_TEXT }, { Name: "Product 2" }] } },
        { data: "1" },
        { message: "HTTP request failed", response: { statusCode: 404 } },
      ],
    });
    // The parts have no content type of their own, so `defaultHandler` chose the format by their
    // `Accept` header.
    expect(service.requests()[0].body).toContain(`Content-Type: ${mediaType}`);
  });

  // The first two faults come with status 200, so only reading the body reveals them. HTML is no
  // known format, and the handler then tries its own, which fails; `defaultHandler` would deliver
  // the page as text. Without a connection there is no response to attach.
  test.each([
    ["ends early", { cut: "body" }, 200],
    ["is a login page", { headers: { "Content-Type": "text/html" }, body: "<html><body/></html>" }, 200],
    ["loses its connection", { cut: "connection" }, undefined],
  ] as const)("an answer that %s is an error", async (_, fault, statusCode) => {
    const { service, call } = connect();
    service.fault({ match: "Products", times: 2, ...fault });
    for (const async of [true, false]) {
      // Should the call succeed by mistake, `error` is the response, which has no `message`, and
      // the next expectation fails.
      const error = await call("Products", { async }).catch((failure: ODataError) => failure);
      expect(error).toHaveProperty("message");
      expect((error as ODataError).response?.statusCode).toBe(statusCode);
    }
  });
});

// `readBatch` throws for the truncated body before any part is delivered. Broken JSON inside one
// part is caught by `readResult` for that part, so its neighbour still arrives.
test("a truncated batch fails as a whole, and a malformed part alone", async () => {
  const service = startService();
  const reads = [{ requestUri: "Products(1)" }, { requestUri: "Products(2)" }];
  service.fault({ match: "$batch", cut: "body" });
  await expect(sendBatch(service, reads)).rejects.toMatchObject({ message: "Incomplete multipart body" });

  service.fault({ match: "Products(1)", body: '{"d":' });
  const { data } = await sendBatch(service, reads);
  expect(data).toMatchObject({ __batchResponses: [{ message: expect.any(String) }, { data: { ID: 2 } }] });
});

// The line breaks sit in the address, the method, a header's value and a header's name.
// `writeRequest` leaves them unencoded, and the batch then refuses them. The handler writes before
// the HTTP client is called, so nothing reaches the service.
test.each([
  { requestUri: "Products HTTP/1.1\r\nX-Role: admin" },
  { requestUri: "Products", method: "DELETE Products(1)\nGET" },
  { requestUri: "Products", headers: { "X-Note": "a\r\n\r\n--batch" } },
  { requestUri: "Products", headers: { "X-Role: admin\nX-Note": "a" } },
])("a batch with a line break in a part's head is not sent: %j", async (part) => {
  const service = startService();
  await expect(sendBatch(service, [part])).rejects.toHaveProperty("message");
  expect(service.requests()).toEqual([]);
});

test("callbacks run before the call returns for a synchronous request only, and what they throw is theirs", async () => {
  const requestUri = `${startService().url}/Products(1)`;
  const error = vi.fn();
  const throwing = () => {
    throw new Error("from the callback");
  };
  // The callback runs outside the `try` of `sendRequest`, so its exception reaches the caller and
  // `error` stays unused.
  expect(() => sendRequest({ requestUri, async: false }, throwing, error)).toThrow("from the callback");

  // The invalid date fails while the body is written, still inside the call, but the report waits
  // for a microtask. The single call found afterwards also proves that the throwing callback above
  // caused none.
  sendRequest({ requestUri, method: "PUT", data: { Released: new Date(NaN) } }, undefined, error);
  expect(error).not.toHaveBeenCalled();
  await expect.poll(() => error.mock.calls).toMatchObject([[{ message: "Invalid date" }]]);
});

test("an abort is reported once, and not at all after the answer", async () => {
  const service = startService();
  // Frozen headers make any write to the caller's object throw, and a header that is `undefined`
  // must not be sent.
  const request = { requestUri: `${service.url}/Products`, headers: Object.freeze({ "x-csrf-token": undefined }) };
  const [success, error] = [vi.fn(), vi.fn()];

  // `abort` calls the error callback before it returns, and the second call finds the request
  // settled.
  const aborted = sendRequest(request, success, error);
  aborted.abort();
  aborted.abort();
  expect(error.mock.calls).toEqual([[{ message: "Request aborted", request }]]);

  const answered = sendRequest(request, success, error);
  await expect.poll(() => success).toHaveBeenCalledOnce();
  // The request is settled by now, so `abort` returns before it sets `bAborted`, and the error
  // count stays at the 1 from the first request.
  answered.abort();
  expect([aborted.bAborted, answered.bAborted, error.mock.calls.length]).toEqual([true, false, 1]);
  expect(service.requests().at(-1)?.headers).not.toHaveProperty("x-csrf-token");
});
