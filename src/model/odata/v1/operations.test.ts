import { describe, expect, it, onTestFinished, vi } from "vitest";
import { batchesOf, linesOf, MODES, requestsOf, startService } from "../../../../test/support/odata";
import { logged, owned } from "../../../../test/support/stage";
import { getCore } from "../../../kit/core";
import Filter from "../../Filter";
import Sorter from "../../Sorter";
import { idle, load, openShop } from "./fixtures/shop";
import ODataModel from "./ODataModel";

/**
 * Crosses each mode with both formats, so that every test of the first block runs twice per mode,
 * once with JSON and once without.
 */
const KINDS = [true, false].flatMap((json) => MODES.map((mode) => ({ ...mode, json })));

describe.each(KINDS)("requests sent $mode (JSON: $json)", (settings) => {
  it("reads with options, and neither stores the data nor changes the caller's list", async () => {
    const { model, service } = openShop(settings);
    const success = vi.fn();
    const urlParameters = ["$top=2"];
    // The price is given as a string on purpose: the `M` suffix in the expected URL can only come
    // from the type that the metadata declares for `Price`.
    const [sorters, filters] = [[new Sorter("ID", true)], [new Filter("Price", "LT", "1238")]];
    model.read("/Products", { urlParameters, sorters, filters, success });
    await idle(model);

    // The caller's own options come first, then the order, then the filter. The `true` of the
    // sorter becomes `desc`.
    expect(linesOf(service)).toEqual(["GET Products?$top=2&$orderby=ID desc&$filter=Price lt 1238M"]);
    expect(success.mock.lastCall).toMatchObject([{ results: [{ ID: 4 }, { ID: 3 }] }, { statusCode: 200 }]);
    // `read` copies the options into a new array before it adds the order and the filter, so the
    // caller's list keeps its single item. The results go to the callback alone, which leaves the
    // cache empty.
    expect([urlParameters, model.oData]).toEqual([["$top=2"], {}]);
  });

  it("creates, updates and removes synchronously, with the service's token", async () => {
    const { model, service } = openShop(settings, { token: true });
    // Fills the cache with a category and its products, so that the removal below has both an
    // entry and a reference to it to clear away.
    await load(model, "/Categories(2)?$expand=Products");
    const success = vi.fn();
    model.create("/Products", { Name: "Saw", Price: "9.90" }, { success });
    // The token fetched for the creation is no longer accepted from here on, so the update has to
    // fetch another and repeat itself.
    service.expireToken();
    model.update("/Products(1)", { Name: "Axe" }, { merge: true });
    // `merge` wins over `bMerge` when both are given. The change therefore goes out as a PUT,
    // which replaces the whole row: `Price` is not sent and ends up null, whereas the merged row
    // above keeps its 1234.50.
    model.update("/Products(3)", { Name: "Awl" }, { merge: false, bMerge: true });
    model.remove("/Products(2)", { urlParameters: ["why=a/b"] });

    // There is no `idle` before this line, because a change is asynchronous only when `async:
    // true` is passed.
    expect(success.mock.lastCall).toMatchObject([{ ID: 6, Name: "Saw" }, { statusCode: 201 }]);
    expect(service.rows("Products")).toMatchObject([
      { Name: "Axe", Price: "1234.50" },
      { Name: "Awl", Price: null },
      { ID: 4 },
      { ID: 5 },
      { Name: "Saw", Price: "9.90" },
    ]);
    // One fetch precedes the creation and one follows the expiry. The replacement and the removal
    // reuse the second token.
    expect(service.requests().filter(({ headers }) => headers["x-csrf-token"] === "Fetch")).toHaveLength(2);
    expect(model.getProperty("/Products(2)")).toBeUndefined();
    // The reference to the removed product must leave the category's list as well, or the list
    // would point at an entry that is no longer cached.
    expect(model.getProperty("/Categories(2)/Products")).toEqual(["Products(4)"]);
  });

  it("reports a refused change to the error callback and to the message model", () => {
    logged("error");
    const { model } = openShop(settings);
    const [success, error] = [vi.fn(), vi.fn()];
    // Uses the form with positional arguments instead of an options object. The call is
    // synchronous, so the error callback has already run when the expectations are checked.
    model.update("/Products(1)", { Name: "" }, null, success, error, true);

    expect(success).not.toHaveBeenCalled();
    // The match covers the whole list of calls, so a second report of the same failure would break
    // it. In a batch, the failure of the inner request must reach this callback too.
    expect(error.mock.calls).toMatchObject([[{ response: { statusCode: 400 } }]]);
    const messages = getCore().getMessageManager().getMessageModel().getObject("/");
    expect(messages).toMatchObject([{ message: "A product needs a name", target: "/Products(1)/Name" }]);
  });

  it("calls functions with their declared parameters", async () => {
    const { model, service } = openShop(settings);
    const [warnings, errors, success] = [logged("warning"), logged("error"), vi.fn()];
    // `price` is written as `5M` after its declared type, while `tip` is not declared, so it is
    // dropped with a warning.
    model.callFunction("/SetPrice", "POST", { ID: 2, price: "5", tip: 1 }, null, success);
    // `/Ping` declares no parameters at all. In that case the given values are dropped without a
    // warning, which is why `warnings` holds just the one for `/SetPrice`.
    model.callFunction("/Ping", { method: "POST", urlParameters: { tip: 1 } });
    // Without a method the call counts as a GET, and `/Ping` is declared for POST only. The lookup
    // needs both to match, so nothing is sent.
    expect(model.callFunction("/Ping")).toBeUndefined();
    model.callFunction("/FindProducts", { urlParameters: { text: "t 3&" }, async: false, success });
    // Only the answer of `/SetPrice` is there yet. A function called with GET goes through `read`
    // as an asynchronous request, whatever `async` says.
    expect(success.mock.calls).toMatchObject([[{ Price: "5.00" }, {}]]);
    await idle(model);

    expect(linesOf(service)).toEqual(["POST SetPrice?ID=2&price=5M", "POST Ping", "GET FindProducts?text='t 3&'"]);
    expect(success.mock.lastCall?.[0]).toEqual({ results: [] });
    expect(warnings).toEqual(["Parameter tip is not defined for function call /SetPrice!"]);
    expect(errors).toEqual(["Assertion failed: Function /Ping not found in the metadata !"]);
  });
});

describe("requests", () => {
  it("carry the application's headers and the query of the service's URL, but no private header", () => {
    const [service, warnings] = [startService(), logged("warning")];
    // The query of the service URL has to reappear on each request, the metadata request included.
    // `ACCEPT` is in capitals to show that private headers are recognised in any case.
    const model = owned(new ODataModel(`${service.url}/?client=7`, { headers: { ACCEPT: "a/b", "X-App": "1" } }));
    model.forceNoCache(true);
    // The path lacks its leading slash, which is reported but tolerated, and its own query is cut
    // off in favour of the given parameters. The final `false` makes the read synchronous, so the
    // requests can be compared at once.
    model.read("Products(1)?ignored", null, { $select: "ID" }, false);

    expect(service.requests()).toMatchObject([
      { url: "$metadata?client=7", headers: { "x-app": "1" } },
      {
        url: "Products(1)?client=7&$select=ID",
        headers: { "x-app": "1", accept: "application/json", "cache-control": "no-cache" },
      },
    ]);
    expect(warnings).toEqual([
      "Not allowed to modify private header: ACCEPT",
      `${model.toString()} path /Products(1) should be absolute if no Context is set`,
    ]);
  });

  it("carry the credentials, also when the token is fetched", async () => {
    const { url } = startService();
    // User and password are passed as arguments of `open`, so they are observed there and not in
    // the recorded requests.
    const open = vi.spyOn(XMLHttpRequest.prototype, "open");
    onTestFinished(() => open.mockRestore());
    const model = owned(new ODataModel(url, { user: "ann", password: "pw", withCredentials: true }));
    model.read("/Products(1)");
    model.getSecurityToken();
    await idle(model);

    expect(open.mock.calls).toEqual([
      ["GET", `${url}/$metadata`, false, "ann", "pw"],
      ["GET", `${url}/Products(1)`, true, "ann", "pw"],
      ["GET", `${url}/`, false, "ann", "pw"],
    ]);
    // The contexts are the request objects themselves, inspected after the fact. The flag is set
    // on the read and on the token request, but not on the synchronous metadata request.
    expect(open.mock.contexts).toMatchObject([false, true, true].map((withCredentials) => ({ withCredentials })));
  });

  it("go out without their filters when the model has no metadata object", () => {
    const { model, service } = openShop();
    const entries = logged("fatal");
    // Takes the metadata away after the model has been set up. Without types no filter literal can
    // be written, so the request goes out unfiltered and the loss is logged as fatal.
    Object.assign(model, { oMetadata: undefined });
    model.read("/Products", { filters: [new Filter("ID", "EQ", 1)], async: false });

    expect(linesOf(service)).toEqual(["GET Products"]);
    expect(entries).toEqual(["Tried to use filters in read method before metadata is available."]);
  });

  it("give up when the service rejects the new token too, and ask one without tokens only once", () => {
    logged("error");
    const { model, service } = openShop();
    const error = vi.fn();
    model.remove("/Products(1)");
    model.remove("/Products(2)");
    // Five refusals are prepared, more than the model should use up, so an endless repetition
    // would show as extra DELETE requests.
    service.fault({ match: "DELETE", status: 403, headers: { "x-csrf-token": "Required" }, times: 5 });
    model.remove("/Products(3)", { fnError: error });

    const methods = service.requests().map(({ method }) => method);
    // Leaves out the first request. The first removal asks for a token and gets none, and the
    // second one does not ask again. The third is refused with the demand for a token, asks once
    // more, repeats itself once and then gives up.
    expect(methods.slice(1)).toEqual(["GET", "DELETE", "DELETE", "DELETE", "GET", "DELETE"]);
    expect(error).toHaveBeenCalledOnce();
  });

  it("refresh the bindings that a change concerns, unless that is switched off", async () => {
    const { model } = openShop();
    // The keys of a change are looked up in the cache, so the product has to be loaded for the
    // update to name it.
    await load(model, "/Products(1)");
    const refresh = vi.spyOn(model, "_refresh");
    model.update("/Products(1)", { Name: "a" });
    model.create("Products", { Name: "b" }, model.getContext("/Categories(1)"));
    // Called without an argument, this switches the refresh off, so the removal below adds no
    // third call.
    model.setRefreshAfterChange();
    model.remove("/Products(1)");

    // An update names the entry it touches. A creation has no key to name yet, so it names the
    // entity type instead, found here through the relative path and the category's context.
    expect(refresh.mock.calls).toEqual([
      [false, { "Products(1)": true }, {}],
      [false, {}, { "my.shop.Product": true }],
    ]);
  });
});

describe("an explicit batch", () => {
  it("describes its operations", async () => {
    const { model } = openShop({}, { etags: true });
    await load(model, "/Products(1)");

    // The method is converted to upper case, the leading slash is dropped, and the ETag comes from
    // the cached entry.
    expect(model.createBatchOperation("/Products(1)", "put", { Name: "a" })).toMatchObject({
      requestUri: "Products(1)",
      method: "PUT",
      headers: { "Content-Type": "application/json", "If-Match": 'W/"0"' },
      keys: { "Products(1)": true },
    });
    // The type is found although the path carries a query.
    expect(model.createBatchOperation("Products?a=1", "POST", {})).toMatchObject({
      requestUri: "Products?a=1",
      entityTypes: { "my.shop.Product": true },
    });
    // This product was not loaded, so there is neither an ETag nor a key to attach, and without a
    // payload there is no `data` member either.
    expect(Object.keys(model.createBatchOperation("Products(2)", "DELETE"))).toEqual([
      "requestUri",
      "method",
      "headers",
    ]);
    const { headers } = openShop(false).model.createBatchOperation("Products", "GET");
    expect(headers["Content-Type"]).toBe("application/atom+xml");
  });

  it("refuses operations of the wrong kind, and sends nothing when it is empty", () => {
    const { model } = openShop();
    const warnings = logged("warning");
    const [get, put] = ["GET", "PUT"].map((method) => model.createBatchOperation("Products(1)", method));
    // Five refusals give only four warnings, because one of the two empty arrays is turned down
    // silently.
    const results = [
      model.submitBatch(),
      model.addBatchReadOperations([]),
      model.addBatchChangeOperations([]),
      model.addBatchChangeOperations([put, get]),
      model.addBatchReadOperations([get, put, get]),
    ];

    expect(results).toEqual([false, false, false, false, false]);
    // Operations are taken one by one until the first of the wrong kind. From `[get, put, get]`
    // the first read stays in the batch although the call returns false, and the last one is not
    // reached.
    expect(model.aBatchOperations).toEqual([get]);
    expect(warnings).toEqual([
      "No batch operations in batch. No request will be triggered!",
      "No array with batch operations provided!",
      "Batch operation should be a POST/PUT/MERGE/DELETE operation!",
      "Batch operation should be a GET operation!",
    ]);
  });

  it.each([true, false])("reports a failing operation to the success callback (JSON: %s)", (json) => {
    logged("error");
    const { model, service } = openShop(json);
    const [success, error] = [vi.fn(), vi.fn()];
    const operation = model.createBatchOperation.bind(model);
    model.addBatchChangeOperations([operation("Products", "POST", { Name: "Saw" })]);
    // Each call adds one change set of its own. The refusal of the empty name therefore takes the
    // deletion beside it down, but not the creation above or the read below.
    model.addBatchChangeOperations([
      operation("Products(1)", "DELETE"),
      operation("Products(2)", "MERGE", { Name: "" }),
    ]);
    model.addBatchReadOperations([operation("Categories(1)", "GET")]);
    // The leading `false` makes the batch synchronous, so the results can be checked without
    // `idle`.
    model.submitBatch(false, success, error, true);

    expect(batchesOf(service)).toEqual([
      [["POST Products"], ["DELETE Products(1)", "MERGE Products(2)"], "GET Categories(1)"],
    ]);
    // Two requests failed together, but a change set that fails has one answer, so one error is
    // listed. The batch as a whole still counts as a success.
    expect(success.mock.lastCall?.[2]).toMatchObject([{ response: { statusCode: 400 } }]);
    expect(error).not.toHaveBeenCalled();
    // The answers of the creation and of the read are stored in the cache. The failed change set
    // leaves no entry there.
    expect(Object.keys(model.oData)).toEqual(["Products(6)", "Categories(1)"]);
    expect(model.aBatchOperations).toEqual([]);
  });
});

describe.each(MODES)("changes submitted $mode", (settings) => {
  it("sends the edited properties of several entities with their ETags", async () => {
    // With the refresh switched off, no reload of the bindings comes between the two saves below.
    const { model, service } = openShop({ ...settings, refreshAfterChange: false }, { etags: true });
    await load(model, "/Products(1)?$expand=Supplier");
    const [product, success] = [model.getContext("/Products(1)"), vi.fn()];
    // The first two paths lead to loaded values. The others must be refused: `Category` was not
    // expanded, `Name/x` goes below a plain value, the second product is not cached, and
    // `__proto__` is no property of the entity.
    const paths = [
      "Name",
      "Supplier/StreetAddress/Geo/Lat",
      "Category/Name",
      "Name/x",
      "/Products(2)/Name",
      "__proto__",
    ];
    expect(paths.map((path) => model.setProperty(path, 7, product))).toEqual([true, true, false, false, false, false]);

    // The first round saves the product together with the edited supplier, the second the product
    // alone. `Axe` replaces the 7 that was set above before anything is sent.
    for (const name of ["Axe", "Awl"]) {
      model.setProperty("Name", name, product);
      model.submitChanges(success);
      await idle(model);
    }
    // The callback runs once per submit, not once per entity.
    expect(success).toHaveBeenCalledTimes(2);
    expect(model.hasPendingChanges()).toBe(false);
    // Only the property edited since the last save is sent, with the type the service needs. The
    // exact string would expose any other property of the product.
    expect(requestsOf(service).at(-1)?.body).toBe('{"__metadata":{"type":"my.shop.Product"},"Name":"Awl"}');
    // Editing `Lat` alone must not wipe out its neighbours in the complex value, so `Street` has
    // to survive the save.
    expect(service.rows("Suppliers")[0].StreetAddress).toMatchObject({ Street: "1 Quay Road", Geo: { Lat: 7 } });
  });

  it("keeps an edit over a reload and a refusal, until it is reset", async () => {
    logged("error");
    const { model, service } = openShop(settings, { etags: true });
    const [success, error] = [vi.fn(), vi.fn()];
    await load(model, "/Products(1)");
    model.setProperty("/Products(1)/Name", "Mine");
    service.change("Products(1)", { Name: "Theirs" });
    // The reload brings the new ETag into the cache, but the edit must keep the one it was based
    // on. With the new one, the save would silently overwrite the other change instead of ending
    // in a 412.
    await load(model, "/Products(1)");
    model.submitChanges(success, error);
    await idle(model);

    expect([success.mock.calls, error.mock.calls]).toMatchObject([[], [[{ response: { statusCode: 412 } }]]]);
    expect([model.getProperty("/Products(1)/Name"), model.hasPendingChanges()]).toEqual(["Mine", true]);
    model.resetChanges();
    // Resetting returns to the value that was read last, not to the one from before the edit.
    expect([model.getProperty("/Products(1)/Name"), model.hasPendingChanges()]).toEqual(["Theirs", false]);
  });

  it("keeps what is typed while a change is under way", async () => {
    const { model } = openShop(settings);
    await load(model, "/Products(1)");
    model.setProperty("/Products(1)/Name", "First");
    model.submitChanges();
    model.setProperty("/Products(1)/Name", "Second");
    await idle(model);

    expect(model.getProperty("/Products(1)/Name")).toBe("Second");
    model.resetChanges();
    // The saved value has become the new base, so a reset goes back to `First` and not to the name
    // that was loaded.
    expect(model.getProperty("/Products(1)/Name")).toBe("First");
  });

  it("sends a created entry until the service takes it, and then leads its context to the new entity", async () => {
    logged("error");
    const { model, service } = openShop(settings);
    // The service refuses an empty name, so the first submit fails and the entry has to stay
    // pending for the next one.
    const context = model.createEntry("Categories(1)/Products", { Name: "" })!;
    model.submitChanges();
    await idle(model);
    model.setProperty("Name", "Saw", context);
    model.submitChanges();
    // The corrected entry is already under way, so there is nothing left to send and no handle to
    // return.
    expect(model.submitChanges()).toBeUndefined();
    // Typed after the submit, so the value must be missing from the body below and still be
    // pending afterwards.
    model.setProperty("Weight", 2, context);
    await idle(model);

    expect(requestsOf(service).at(-1)?.body).toBe('{"Name":"Saw","__metadata":{"type":"my.shop.Product"}}');
    expect(context.getObject()).toMatchObject({ ID: 6, Name: "Saw", Weight: 2 });
    // The temporary key must be gone from cache and queue. The weight that was not sent is now an
    // ordinary change of `Products(6)`.
    expect([Object.keys(model.oData), model.oRequestQueue, model.sChangeKey]).toEqual([
      ["Products(6)"],
      {},
      "Products(6)",
    ]);
  });
});

it("creates entries on the client, and drops them again", () => {
  const { model, service } = openShop();
  const errors = logged("error");
  const names = ["Name", "Bogus", "StreetAddress"];
  const context = model.createEntry("/Suppliers", names)!;

  // `toStrictEqual` is needed because `toEqual` ignores members whose value is undefined, and
  // those are the point here: the complex type is laid out down to its innermost members.
  expect(context.getObject()).toStrictEqual({
    Name: undefined,
    StreetAddress: { Street: undefined, Geo: { Lat: undefined } },
    _bCreate: true,
    __metadata: { type: "my.shop.Supplier" },
  });
  // A binding to the temporary path must yield this very context, not a second one for the same
  // path.
  expect(model.bindContext(context.getPath()).initialize().getBoundContext()).toBe(context);
  expect(model.createEntry("Nothing")).toBeUndefined();
  expect(errors).toEqual([
    "Assertion failed: No metadata for the following properties found: Bogus",
    "Assertion failed: No Metadata for collection /Nothing found",
  ]);

  model.setProperty("Name", "New", context);
  model.deleteCreatedEntry(context);
  expect([model.oData, model.oRequestQueue, model.mContexts, model.hasPendingChanges()]).toEqual([{}, {}, {}, false]);
  // Nothing was sent at any time, and the caller's list still holds the unknown name that was
  // skipped.
  expect([linesOf(service), names.length]).toEqual([[], 3]);
});

it("never addresses a created entry by its temporary key", async () => {
  const { model, service } = openShop({ defaultCountMode: "Both" });
  const context = model.createEntry("/Categories", ["Name"]);
  const products = model.bindList("Products", context);
  products.attachChange(() => {});
  model.setProperty("Name", "Toys", context);
  // The refresh, the list's request for contexts and the removal of the data could each cause a
  // request below the temporary key. The expected list admits nothing but the creation, which has
  // to survive `removeData` as well.
  model.refresh();
  products.getContexts(0, 20);
  model.removeData();
  model.submitChanges();
  await idle(model);

  expect(linesOf(service)).toEqual(["POST Categories"]);
});
