import { describe, expect, it, vi } from "vitest";
import { changesOf } from "../../../../test/support/bindings";
import { recordEvents } from "../../../../test/support/events";
import { linesOf } from "../../../../test/support/odata";
import { logged, render } from "../../../../test/support/stage";
import Label from "../../../m/text/Label";
import { DOCUMENTS } from "../fixtures/annotated";
import { idle, load, openShop } from "./fixtures/shop";

describe("paths", () => {
  it.each([true, false])("leads through the cache (JSON: %s)", async (json) => {
    const { model } = openShop(json);
    await load(model, "/Categories(1)?$expand=Products/Supplier");
    const product = model.getContext("/Products(1)");

    expect(model.getProperty("/")).toBe(model.oData);
    expect(model.getProperty("", product)).toBe(model.oData["Products(1)"]);
    // The cache is flat: a collection is held as a list of keys, and each related entity has its
    // own entry under its key.
    expect(model.getProperty("/Categories(1)/Products")).toEqual(["Products(1)", "Products(3)", "Products(5)"]);
    expect(model.getProperty("Supplier/StreetAddress/Geo/Lat", product)).toBe(53.5);
    expect(model.getProperty("Released", product)).toEqual(new Date("2015-03-01T00:00Z"));
    // `Category` was not expanded, so the answer is undefined. The next line gets null instead,
    // for a supplier that was expanded, and callers can tell the two apart.
    expect(model.getProperty("Category/Name", product)).toBeUndefined();
    expect(model.getProperty("/Products(3)/Supplier/Name")).toBeNull();
    // Without a context, a relative path gives null until the legacy syntax makes it count from
    // the root.
    expect(model.getProperty("Products(1)/Name")).toBeNull();
    model.setLegacySyntax(true);
    expect(model.getProperty("Products(1)/Name")).toBe("Product 1");
  });

  it("copies entries with or without the related ones, and ends on cycles", async () => {
    const { model } = openShop();
    await load(model, "/Products(2)?$expand=Category/Products");
    // The snapshot proves that building nested copies leaves the key lists in the cache as they
    // were.
    const before = structuredClone(model.oData);

    // The cycle runs from product 2 to its category and back to products 2 and 4, where the copy
    // has to end.
    expect(model.getProperty("/Products(2)", null, true)).toMatchObject({
      Category: { Name: "Tools", Products: { results: [{ ID: 2 }, { ID: 4 }] } },
    });
    expect(model.getProperty("/Products(2)", null, false)).not.toHaveProperty("Category");
    expect(model.oData).toEqual(before);
  });

  it("copies entries that are all related to each other, the nearest ones in full", () => {
    const { model } = openShop();
    const keys = Array.from({ length: 30 }, (_, index) => `Products(${index})`);
    // Each of the 30 entries lists all 30, itself included. Following every link would give 900
    // entries at the second level and 27,000 at the third, so the copy has to be bounded.
    for (const key of keys) model.oData[key] = { __metadata: { uri: key }, Similar: { __list: keys } };

    const copy = model.getProperty("/Products(0)", null, true);
    // Product 29, one step from the start, still has its own list. Product 1 inside that list is
    // cut down to its metadata.
    expect(copy).toHaveProperty("Similar.results.29.Similar.results.1", { __metadata: { uri: "Products(1)" } });
  });

  it("tells lists from entities, and writes and reads keys", () => {
    const { model } = openShop();
    const paths = ["/Products", "/Categories(1)/Products", "/Products(1)", "Products"];
    // The last path is relative and has no context, so the answer is undefined, not false. The
    // tree binding compares with false to recognise a single entity and relies on this difference.
    expect(paths.map((path) => model.isList(path))).toEqual([true, true, false, undefined]);

    const key = model.createKey("Suppliers", { ID: "O'Neil & Co" });
    // The quote is doubled first, as a key literal requires, and then the space and the ampersand
    // are percent-encoded. With true as the last argument the encoding is left out, but the
    // doubling stays.
    expect(key).toBe("Suppliers('O''Neil%20%26%20Co')");
    expect(model.createKey("/Suppliers", { ID: "a b" }, true)).toBe("/Suppliers('a b')");
    expect(model.getKey(model.getContext(`/${key}`), true)).toBe("Suppliers('O''Neil & Co')");
  });

  it.each([false, true])("shows the service's texts through /# and /## (asynchronous: %s)", async (async) => {
    const { model } = openShop({ loadMetadataAsync: async, annotationURI: DOCUMENTS[0] });
    const paths = ["Name/#@qel:label", "Name/##qel:label", "/Products(1)/##Vocab.Ui.Label/String"];
    const labels = paths.map((path) =>
      render(new Label({ text: { path } }).bindElement("/Products(1)").setModel(model)),
    );
    // With asynchronous loading the labels are bound before the metadata is there, so their texts
    // must be polled for.
    await expect
      .poll(() => labels.map((label) => label.getText()))
      .toEqual(["Product name", "Product name", "Article"]);
  });
});

describe("loading", () => {
  const NEXT = "http://elsewhere/Products?$skip=3";

  it.each([NEXT, { uri: NEXT }])("reads all the pages of a collection, from its own host: %j", async (__next) => {
    const { model, service } = openShop();
    const first = { __metadata: { uri: "Products(9)" } };
    // The planted page holds one entry and points to the rest. Skipping 3 of the shop's 5 products
    // leaves 4 and 5, which makes the 3 entries expected below.
    const body = JSON.stringify({ d: { results: [first], __count: "3", __next } });
    service.fault({ match: "GET Products", body });
    const success = vi.fn();
    model._loadData("/Products", [], success);
    await idle(model);

    // The caller hears once, after the last page, and gets the entries of all pages in one list.
    expect(success.mock.calls).toEqual([[{ __count: "3", results: [first, expect.anything(), expect.anything()] }]]);
    expect(Object.keys(model.oData)).toEqual(["Products(9)", "Products(4)", "Products(5)"]);
  });

  it.each(["body", "connection"] as const)("leaves the cache alone when the %s is cut off", async (cut) => {
    logged("error");
    const { model, service } = openShop();
    const events = recordEvents(model, "requestSent", "requestCompleted", "requestFailed");
    const error = vi.fn();
    service.fault({ match: "GET Products", cut });
    model._loadData("/Products", [], null, error);
    await idle(model);

    const request = { url: `${service.url}/Products`, method: "GET", async: true };
    expect(error).toHaveBeenCalledExactlyOnceWith(expect.anything(), false);
    expect(model.oData).toEqual({});
    // Completion is announced for a failed request too, before the failure itself.
    expect(events).toMatchObject([
      ["requestSent", request],
      ["requestCompleted", { ...request, success: false }],
      ["requestFailed", request],
    ]);
  });

  it("falls silent when it is destroyed", async () => {
    const { model, service } = openShop();
    const callback = vi.fn();
    model.read("/Products", { success: callback, error: callback });
    model.destroy();
    // Changes are synchronous by default, so a removal that was still sent would already show in
    // the row count below. The call must also return something that can be aborted.
    model.remove("/Products(1)", { success: callback, error: callback }).abort();
    model.callFunction("/Ping", { method: "POST", success: callback, error: callback })!.abort();

    expect(callback).not.toHaveBeenCalled();
    expect(service.rows("Products")).toHaveLength(5);
  });
});

describe("binding contexts", () => {
  it("reads an entity only for a callback, and only when the cache lacks something", async () => {
    const { model, service } = openShop();
    const warnings = logged("warning");
    const callback = vi.fn();
    expect(model.createBindingContext("/Products(1)")).toBeUndefined();
    expect(model.createBindingContext("Category", callback)).toBeNull();

    const product = model.getContext("/Products(1)");
    // The first set causes a request and the second finds `Name` cached. Custom options cause
    // another, without `$top`, which is refused with a warning. That one brings the whole entity,
    // so the empty set needs no request.
    for (const parameters of [{ select: "Name" }, { select: "Name" }, { custom: { a: "b c", $top: 1 } }, {}]) {
      model.createBindingContext("/Products(1)", null, parameters, callback);
      await idle(model);
    }
    // The leading null comes from the relative path without a context, which calls back as well as
    // returning null.
    expect(callback.mock.calls.flat()).toEqual([null, product, product, product, product]);
    expect(linesOf(service)).toEqual(["GET Products(1)?$select=Name", "GET Products(1)?a=b c"]);
    expect(warnings).toEqual(["Trying to set OData parameter $top as custom query option!"]);
  });

  it("remembers where a navigation leads, and has null for one that leads nowhere", async () => {
    logged("error");
    const { model } = openShop();
    await load(model, "/Products(2)");
    const product = model.getContext("/Products(2)");
    const find = (path: string) => new Promise((resolve) => model.createBindingContext(path, product, resolve));

    expect(await find("Category")).toBe(model.getContext("/Categories(2)"));
    // This works only because the lookup above stored the link from the product to its category.
    expect(model.getProperty("Category/Name", product)).toBe("Tools");
    expect([await find("Supplier"), await find("/Products(99)")]).toEqual([null, null]);
  });

  it("finds an entity from the root context", async () => {
    const { model } = openShop();
    await new Promise((resolve) => model.createBindingContext("Products(1)", model.getContext("/"), resolve));
    expect(model.getProperty("/Products(1)/Name")).toBe("Product 1");
  });
});

describe("the context binding", () => {
  const EVENTS = ["dataRequested", "change", "dataReceived"];

  it("announces a load, and reads again when its entity is concerned", async () => {
    const { model } = openShop({ loadMetadataAsync: true });
    const binding = model.bindContext("/Products(1)");
    changesOf(binding);
    const events = recordEvents(binding, ...EVENTS);
    const after = async (action: () => void) => {
      action();
      await idle(model);
      // Emptying the record here lets each expectation see only the events of its own action.
      return events.splice(0).map(([name]) => name);
    };

    binding.initialize();
    expect(events).toEqual([]);
    await model.oMetadata.loaded();
    expect(await after(() => {})).toEqual(EVENTS);
    expect(await after(() => binding.initialize())).toEqual(["change"]);
    // The bound path is absolute, so a new context changes nothing.
    expect(await after(() => binding.setContext(model.getContext("/Products(2)")))).toEqual([]);
    expect(await after(() => binding.refresh(false, { "Products(2)": true }))).toEqual([]);
    expect(await after(() => binding.refresh(false, { "Products(1)": true }))).toEqual([
      "dataRequested",
      "dataReceived",
    ]);
    expect(await after(() => model.refresh(true))).toEqual(EVENTS);
  });

  it("ignores a slow answer for an earlier parent", async () => {
    const { model, service } = openShop();
    const binding = model.bindContext("Category", model.getContext("/Products(1)"));
    const received = recordEvents(binding, "dataReceived");
    service.fault({ match: "Products(1)/Category", delay: "until released" });
    binding.initialize();
    binding.setContext(model.getContext("/Products(2)"));
    // Two requests and one answer make 3. Waiting for that sum ensures that the held answer for
    // product 1 arrives last.
    await expect.poll(() => linesOf(service).length + received.length).toBe(3);
    service.release();
    await idle(model);

    expect(binding.getBoundContext()?.getPath()).toBe("/Categories(2)");
    // The late answer is still announced, so that each request has its counterpart, but it does
    // not replace the bound category.
    expect(received).toHaveLength(2);
  });
});
