/*
 * Checks how requests travel from a call on the model to the service and back, by comparing what
 * the test service received with the events, callbacks and cache that result. The first group
 * covers what is peculiar to batches: grouping, order and partial failure. The second runs the
 * same operations in each mode, since callers should see the same outcome with or without batches.
 * The last tests watch the model's internal steps and the fetching of tokens. Requests are queued
 * first, so a test awaits idle, submit or an outcome before it looks at the service.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { namesFired } from "../../../../test/support/events";
import { batchesOf, lineOf, MODES, requestsOf, trafficOf, writesOf } from "../../../../test/support/odata";
import { logged } from "../../../../test/support/stage";
import Filter from "../../Filter";
import Sorter from "../../Sorter";
import type { RequestEventInfo } from "./transport/eventInfo";
import { idle, openShop, openShopWith, outcomeOf, read, submit } from "./fixtures/shop";

const REQUEST_EVENTS = ["requestSent", "requestCompleted", "requestFailed"];
const EVENTS = [...REQUEST_EVENTS, "batchRequestSent", "batchRequestCompleted", "batchRequestFailed"];
const ABORTED = { message: "Request aborted", statusCode: 0, statusText: "abort", headers: {}, responseText: "" };

let fatals: string[];
// Some tests pick fatal messages by index or expect none, so each needs a list of its own.
beforeEach(() => {
  fatals = logged("fatal");
  logged("error");
});

describe("batches", () => {
  test("what one task starts travels as one batch per group, change sets first", async () => {
    const { service, model } = await openShop();
    model.read("/Products(1)", { batchGroupId: "b" });
    model.update("/Products(1)", { Name: "A" }, { batchGroupId: "b" });
    model.remove("/Products(2)", { batchGroupId: "b", changeSetId: "own" });
    model.create("/Products", { Name: "B" }, { batchGroupId: "b" });
    model.read("/Categories", { batchGroupId: "7" });
    model.remove("/Products(3)", { batchGroupId: "changes" });
    const order: unknown[] = [];
    model.attachBatchRequestSent((event) => order.push(event.getParameter("requests")?.[0].url));
    await idle(model);

    // Group "7" leaves first although "b" was filled before it, because JavaScript enumerates
    // integer-like property names ahead of others.
    expect(order).toEqual(["Categories", "Products(1)"]);
    expect(batchesOf(service)).toHaveLength(2);
    // Inner arrays are change sets. The update and the creation share one, the removal named its
    // own, and the read comes last although it was started first. The position of this batch among
    // the two is left open.
    expect(batchesOf(service)).toContainEqual([
      ["MERGE Products(1)", "POST Products"],
      ["DELETE Products(2)"],
      "GET Products(1)",
    ]);
    // The removal of Products(3) was put into a deferred group, so it has stayed behind until now
    // and makes up the third batch.
    await submit(model);
    expect(batchesOf(service)[2]).toEqual([["DELETE Products(3)"]]);
  });

  test("a refused change set fails each of its changes, and neither the read nor the batch", async () => {
    const { model } = await openShop();
    const events = namesFired(model, ...EVENTS);
    const infos: RequestEventInfo[] = [];
    model.attachBatchRequestSent((event) => infos.push(event.getParameters()));
    model.attachBatchRequestCompleted((event) => infos.push(event.getParameters()));
    // The three calls start in one task and share a batch, with both updates in one change set.
    // The empty name therefore spoils the valid update too, while the read still finds the old
    // name.
    const outcomes = await Promise.all([
      outcomeOf((callbacks) => model.update("/Products(1)", { Name: "A" }, callbacks)),
      outcomeOf((callbacks) => model.update("/Products(2)", { Name: "" }, callbacks)),
      read(model, "/Products(1)"),
    ]);

    expect(outcomes).toMatchObject([{ statusCode: 400 }, { statusCode: 400 }, { Name: "Product 1" }]);
    // Only the lower-case "request" is cut, so requestSent becomes Sent and batchRequestSent stays
    // whole. A refused change fires Completed and then Failed, the read Completed alone.
    expect(events.join(" ").replaceAll("request", "")).toBe(
      "Sent Sent Sent batchRequestSent Completed Failed Completed Failed Completed batchRequestCompleted",
    );
    const refused = { success: false, response: { statusCode: 400, responseText: expect.stringContaining("a name") } };
    // The ID ties both events to one batch. Its success means that it was answered, even though
    // two of its parts failed.
    expect(infos[1]).toMatchObject({ ID: infos[0].ID, success: true, requests: [refused, refused, { success: true }] });
    expect(fatals[0]).toMatch(/^The following problem occurred: HTTP request failed400,Bad Request,\{/);
  });

  // The last column tells whether the batch itself counts as failed. An answer without parts does
  // not fail the batch, yet each request in it must still end with an error.
  test.each([
    ["fails as a whole", { status: 500 }, true],
    ["is cut off", { cut: "connection" as const }, true],
    ["has no body", { body: "" }, false],
    ["has no parts", { body: "--answers--\r\n" }, false],
  ])("every caller hears when the answer %s", async (_, fault, batchFails) => {
    const { service, model } = await openShop();
    const events = namesFired(model, "batchRequestFailed");
    service.fault({ match: "$batch", ...fault });
    const outcomes = [read(model, "/Products"), outcomeOf((callbacks) => model.remove("/Products(1)", callbacks))];
    expect(await Promise.all(outcomes)).toMatchObject(outcomes.map(() => ({ message: expect.any(String) })));
    expect(events.length > 0).toBe(batchFails);
  });

  test("a callback that throws leaves the other requests of its batch their answers", async () => {
    // The callback's exception is passed to reportError, and the mock keeps this deliberate one
    // from surfacing as an error of the test run.
    const reportError = vi.spyOn(window, "reportError").mockImplementation(() => {});
    const { model } = await openShop();
    model.read("/Products(1)", { success: () => JSON.parse("{") });
    expect(await read(model, "/Products(2)")).toMatchObject({ ID: 2 });
    expect(reportError).toHaveBeenCalledOnce();
  });
});

describe.each(MODES)("operations $mode", ({ useBatch }) => {
  test("read writes sorters and filters, also for a count, and leaves the caller's options alone", async () => {
    const { service, model } = await openShop({ useBatch });
    const urlParameters = ["x=1"];
    // Of the five products, IDs 5 and 4 pass the filter, so the count is "2". The options are used
    // twice, which would show a sorter or filter left behind in urlParameters by the first read.
    const parameters = { urlParameters, sorters: [new Sorter("ID", true)], filters: [new Filter("ID", "GT", 3)] };
    expect(await read(model, "/Products", parameters)).toMatchObject({ results: [{ ID: 5 }, { ID: 4 }] });
    expect(await read(model, "/Products/$count", parameters)).toBe("2");
    expect(lineOf(requestsOf(service)[1])).toBe("GET Products/$count?x=1&$orderby=ID desc&$filter=ID gt 3");
    expect(urlParameters).toEqual(["x=1"]);
  });

  test("update chooses its method and its ETag, and keeps the new ETag", async () => {
    const { service, model } = await openShopWith("/Products(1)", { useBatch }, { etags: true });
    // An empty parameter object leads to MERGE, but leaving the parameters out leads to PUT. The
    // third update brings metadata without an ETag, which suppresses If-Match, and the fourth
    // overrides the cached ETag with "*".
    for (const [data, parameters] of [
      [{ Name: "A" }, {}],
      [{ Name: "B" }, undefined],
      [{ Name: "C", __metadata: {} }, { merge: false }],
      [{ Name: "D" }, { eTag: "*", urlParameters: { x: "/" } }],
    ] as const) {
      model.update("/Products(1)", data, parameters);
      // Each update has to finish first, because the next one takes its If-Match from the ETag
      // that this answer brings.
      await idle(model);
    }
    expect(writesOf(service).map((request) => [lineOf(request), request.headers["if-match"]])).toEqual([
      ["MERGE Products(1)", 'W/"0"'],
      ["PUT Products(1)", 'W/"1"'],
      ["PUT Products(1)", undefined],
      ["MERGE Products(1)?x=/", "*"],
    ]);
    // Without batches a MERGE travels as a POST, although lineOf still names it MERGE.
    expect(writesOf(service)[0].method).toBe(useBatch ? "MERGE" : "POST");
    expect(model.getProperty("/Products(1)/__metadata/etag")).toBe('W/"4"');
  });

  test("remove forgets the entity that it names, and no other", async () => {
    const { service, model } = await openShopWith("/Products?$expand=Category", { useBatch });
    const context = model.getContext("/Products(3)");
    // Here a fault supplies a successful answer to the removal of the link.
    service.fault({ match: "$links", status: 204 });
    service.fault({ match: "Products(4)", status: 500 });
    for (const path of [
      "/Categories(1)/$links/Products(1)",
      "/Categories(2)/Products(2)",
      "/Products(3)",
      "/Products(4)",
    ]) {
      await outcomeOf((callbacks) => model.remove(path, callbacks));
    }
    // Removing a link leaves both of its ends, and a refused removal leaves Products(4).
    // Products(2) goes although it was addressed through its category.
    expect(Object.keys(model.oData).sort().join()).toBe(
      "Categories(1),Categories(2),Products(1),Products(4),Products(5)",
    );
    expect(model.getContext("/Products(3)")).not.toBe(context);
  });

  test("callFunction writes the declared arguments as literals, and caches the result", async () => {
    const warnings = logged("warning");
    const { service, model } = await openShop({ useBatch });
    // A path without a leading slash is refused at once, so there is no handle to abort.
    expect(model.callFunction("Ping")).toBeUndefined();
    model.callFunction("/Ping")?.abort();
    model.callFunction("/FindProducts", { urlParameters: { text: "O'Neil", other: 1 } });
    model.callFunction("/SetPrice", { method: "POST", urlParameters: { ID: 2, price: "9.5" } });
    await idle(model);

    // Sorting evens out the modes, as a batch puts its change sets before its reads. The quote in
    // the text is doubled, the price gets the suffix of a decimal, and the undeclared argument is
    // left out.
    expect(requestsOf(service).map(lineOf).sort()).toEqual([
      "GET FindProducts?text='O''Neil'",
      "POST SetPrice?ID=2&price=9.5M",
    ]);
    // The argument was "9.5", so "9.50" can only come from the service's answer.
    expect(model.getProperty("/Products(2)/Price")).toBe("9.50");
    expect(warnings).toEqual([`${model} - Parameter 'other' is not defined for function call '/FindProducts'!`]);
    expect(fatals).toEqual([`${model} callFunction: path 'Ping' must be absolute!`]);
  });

  test("an abort keeps a queued request from leaving, and disowns the answer to one that has left", async () => {
    const { service, model } = await openShop({ useBatch });
    const events = namesFired(model, ...REQUEST_EVENTS);
    const error = vi.fn();
    model.read("/Categories", { error }).abort();
    await idle(model);
    expect([events, trafficOf(service), error.mock.calls]).toEqual([[], [], [[ABORTED, true]]]);

    // The listener reads handle when the request leaves, which must be after read has returned it.
    // The microtask delays the abort until the code that fired the event is done. As abort is
    // passed on its own, it must work without its receiver.
    model.attachRequestSent(() => queueMicrotask(handle.abort));
    const handle = model.read("/Products", { error });
    await idle(model);
    // A request aborted on its way still fires requestCompleted, but not requestFailed, and its
    // data does not reach the cache.
    expect([events, model.oData, error.mock.calls[1]]).toEqual([REQUEST_EVENTS.slice(0, 2), {}, [ABORTED, true]]);
  });

  test("an answer that lacks its data and a path that does not resolve are errors", async () => {
    const { service, model } = await openShop({ useBatch });
    const completed = vi.fn();
    model.attachRequestCompleted((event) => completed(event.getParameters()));
    service.fault({ match: "GET Products", body: "" });
    expect(await read(model, "/Products")).toMatchObject({
      statusCode: 200,
      message: expect.stringContaining("No data"),
    });
    expect(completed.mock.calls).toMatchObject([
      [{ type: "GET", success: false, info: "Accept headers:application/json" }],
    ]);

    // The relative path fails before anything is sent, so the service still counts one request.
    // Its message is the second fatal one, after that of the empty answer.
    expect(await read(model, "Products")).toHaveProperty("message");
    expect(fatals[1]).toBe(`${model} path Products must be absolute if no Context is set`);
    expect(requestsOf(service)).toHaveLength(1);
  });

  test("an expired token is renewed unseen, but only once per request", async () => {
    const { service, model } = await openShop({ useBatch }, { token: true });
    const events = namesFired(model, ...REQUEST_EVENTS);
    const rename = () => outcomeOf((callbacks) => model.update("/Products(1)", { Name: "A" }, callbacks));
    expect(model.getSecurityToken()).toBe("token-1");
    service.expireToken();
    expect(await rename()).toBeUndefined();
    // One fetch brings token-1, the update is refused with it, a second fetch brings token-2 and
    // the update is repeated. The caller and the events see a single request.
    expect(service.requests().map(({ headers }) => headers["x-csrf-token"])).toEqual([
      undefined,
      "Fetch",
      "token-1",
      "Fetch",
      "token-2",
    ]);
    expect([events, fatals]).toEqual([REQUEST_EVENTS.slice(0, 2), []]);

    // Three refusals are on offer, but only two may be used: the first attempt and its one repeat.
    // With the two from the earlier update that makes four, and the refused token is forgotten.
    service.fault({ match: "POST", status: 403, headers: { "x-csrf-token": "required" }, times: 3 });
    expect(await rename()).toMatchObject({ statusCode: 403 });
    expect([trafficOf(service).length, model.oServiceData.securityToken]).toEqual([4, undefined]);
  });
});

const STEPS = [
  ...["_normalizePath", "_getETag", "_getHeaders", "_createRequestID", "_createRequest", "_processRequest"],
  ...["_resolveGroup", "_processChange", "_pushToRequestQueue", "_processRequestQueue", "_refresh", "_submitRequest"],
  ...["refreshSecurityToken", "updateSecurityToken", "resetSecurityToken", "_getODataHandler", "_request"],
  ...["_processSuccess", "_processError", "_processAborted", "_handleError", "_parseResponse", "_importData"],
  ...["_getHeader", "_updateETag", "_createEventInfo"],
];

test.each([
  { useBatch: true, steps: [...STEPS, "_collectChangedEntities", "_createBatchRequest", "_submitBatchRequest"] },
  { useBatch: false, steps: [...STEPS, "_submitSingleRequest", "_isRefreshNeeded"] },
])("a request takes each step that an application has replaced (batches: $useBatch)", async ({ useBatch, steps }) => {
  const { service, model } = await openShopWith("/Products(1)", { useBatch }, { token: true, etags: true });
  const taken = new Set<string>();
  for (const name of steps) {
    const step = Reflect.get(model, name) as (...args: unknown[]) => unknown;
    // The wrapper becomes a property of this one model and shadows the method of its class. A step
    // is recorded only if the code calls it through the model, which is what lets a replacement
    // take effect.
    Reflect.set(model, name, (...args: unknown[]) => {
      taken.add(name);
      return step.apply(model, args);
    });
  }

  // These calls between them lead through an abort, a successful edit, the renewal of a token and
  // a refused update, so that each listed step has an occasion to run.
  model.read("/Products").abort();
  model.setProperty("/Products(1)/Name", "A");
  await submit(model);
  service.expireToken();
  await outcomeOf((callbacks) => model.update("/Products(1)", { Name: "" }, callbacks));
  // Comparing the missing names, not a count, makes a failure say which steps were bypassed.
  expect(steps.filter((name) => !taken.has(name))).toEqual([]);
});

test("a single read needs no token, and a service without one is asked only once", async () => {
  const { service, model } = await openShopWith("/Products(1)", { useBatch: false });
  // Opening the shop with one read takes two requests, which leaves no room for a token fetch.
  expect(service.requests()).toHaveLength(2);
  model.remove("/Products(1)");
  // Both removals start without waiting for each other, yet a single request carries the token
  // header. The service has no token to give, so the removals themselves go without one.
  model.remove("/Products(2)");
  await idle(model);
  expect(service.requests().filter(({ headers }) => headers["x-csrf-token"])).toHaveLength(1);
});
