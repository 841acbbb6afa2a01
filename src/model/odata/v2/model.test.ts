/*
 * Runs the model against a simulated service and checks it from the outside: by the requests that
 * reach the service, the events and log entries that appear, and the values that the cache hands
 * out. A test typically prepares the service and its faults, opens a model, triggers a read or a
 * change, and waits before it compares. Faults and spies have to be in place before the request
 * they are meant for. The tests cover how a model starts and ends, its settings, and how its cache
 * and keys behave.
 */
import { describe, expect, test, vi } from "vitest";
import { namesFired } from "../../../../test/support/events";
import { requestsOf, startService, trafficOf } from "../../../../test/support/odata";
import { logged, owned } from "../../../../test/support/stage";
import MessageParser from "../../message/MessageParser";
import { getCore } from "../../../kit/core";
import { DOCUMENTS } from "../fixtures/annotated";
import { idle, openShop, openShopWith, read, sent } from "./fixtures/shop";
import ODataModel from "./ODataModel";

const LOAD_EVENTS = ["metadataLoaded", "metadataFailed", "annotationsLoaded", "annotationsFailed"];

describe("construction", () => {
  // The query of the service URL and the statistics flag go with every request.
  // `metadataUrlParams` reach only the metadata, `serviceUrlParams` everything but the metadata,
  // and the parameters of a read only that read.
  test("sends each URL parameter where it belongs", async () => {
    vi.spyOn(getCore().getConfiguration(), "getStatistics").mockReturnValue(true);
    const service = startService();
    const settings = { serviceUrlParams: { s: "a b" }, metadataUrlParams: "m=1" };
    const model = owned(new ODataModel({ serviceUrl: `${service.url}/?q=1`, ...settings }));
    await read(model, "/Products(1)", { urlParameters: ["r=1"] });

    const query = "q=1&qel-statistics=true";
    // The requests of the service come first and the one packed inside the batch last, which is
    // why "Products(1)" follows "$batch".
    const urls = [...service.requests(), ...requestsOf(service)].map(({ url }) => url);
    expect(urls).toEqual([
      `$metadata?${query}&m=1`,
      `?${query}&s=a%20b`,
      `$batch?${query}&s=a%20b`,
      `Products(1)?${query}&s=a%20b&r=1`,
    ]);
    expect(model.getMetadata().getParent()?.getName()).toBe("qel.ui.model.Model");
    expect(model.getDefaultBindingMode()).toBe("OneWay");
  });

  // The second model has its token header without having read anything. Its "metadataLoaded" still
  // arrives after the listener was attached, although the metadata was there before the model was
  // created.
  test("models of one service share the metadata and the token", async () => {
    const { service, model } = await openShopWith("/Products(1)", {}, { token: true });
    const second = owned(new ODataModel(`${service.url}/`));
    const events = namesFired(second, "metadataLoaded");
    expect([second.oMetadata, second.getHeaders()["x-csrf-token"]]).toEqual([model.oMetadata, "token-1"]);
    await expect.poll(() => events).toEqual(["metadataLoaded"]);
    // The metadata, the token and the batch of the first model make three. A second load of any of
    // them would raise the count.
    expect(service.requests()).toHaveLength(3);
  });

  // Creating a model on metadata that has failed starts a reload of the shared object, so the
  // first model hears of the success too. Its own read was given up with the failure and stays
  // unsent.
  test("a failed metadata load strands its operations quietly, and the next model tries again for all", async () => {
    const service = startService();
    service.fault({ match: "$metadata", status: 500 });
    const model = owned(new ODataModel(service.url));
    const events = namesFired(model, ...LOAD_EVENTS);
    model.read("/Products");
    await expect.poll(() => events).toEqual(["metadataFailed"]);

    owned(new ODataModel(service.url));
    await expect.poll(() => events).toEqual(["metadataFailed", "metadataLoaded"]);
    await idle(model);
    expect(trafficOf(service)).toEqual([]);
  });

  // The attribute in the metadata wins over `useBatch: false`, because the model turns batches on
  // if either of the two asks for them.
  test("a service that asks for batches gets them", async () => {
    const document = await (await fetch("/files/test/services/odata/metadata.xml")).text();
    const metadata = document.replace('Name="Shop"', 'Name="Shop" qel:use-batch="true"');
    const { service } = await openShopWith("/Products(1)", { useBatch: false }, { metadata });
    expect(trafficOf(service)[0].url).toBe("$batch");
  });

  // Annotations that are loaded jointly hold "metadataLoaded" back until they are there. Without
  // joining, the order is open, so the second row asks only that "metadataLoaded" is among the
  // events. In the third row one document is missing, and the joint "metadataLoaded" is not among
  // the events expected.
  test.each([
    [{ annotationURI: DOCUMENTS }, ["annotationsLoaded", "metadataLoaded"]],
    [{ annotationURI: DOCUMENTS, loadAnnotationsJoined: false }, expect.arrayContaining(LOAD_EVENTS.slice(0, 1))],
    [{ annotationURI: [DOCUMENTS[0], "/files/missing.xml"] }, ["annotationsFailed"]],
  ])("reports its documents with %j", async (settings, expected) => {
    const model = owned(new ODataModel(startService().url, settings));
    const events = namesFired(model, ...LOAD_EVENTS);
    // The read settles in all three rows, so it does not depend on the annotations, even when one
    // of them fails.
    await read(model, "/Products(1)");
    await expect.poll(() => events).toEqual(expected);
  });

  test("labels that are bound before the metadata arrives get their texts", async () => {
    const model = owned(new ODataModel(startService().url));
    const labels = ["#@qel:label", "##qel:label"].map((path) => model.bindProperty(`/Products(1)/Name/${path}`));
    for (const label of labels) label.attachChange(() => {});
    await expect.poll(() => labels.map((label) => label.getValue())).toEqual(["Product name", "Product name"]);
  });

  // Two stages are covered: the products request is on its way and held by the service, while the
  // categories read has only just been called when the model is destroyed. The first must be
  // aborted, the second must not leave at all.
  test("destroy aborts and silences what is running, and sends nothing more", async () => {
    const { service, model } = await openShop({ useBatch: false });
    const callback = vi.fn();
    service.fault({ match: "Products", delay: "until released" });
    model.read("/Products", { success: callback, error: callback });
    await sent(model);
    // Taken before `destroy`, so that the aborted handle can still be examined afterwards.
    const [handle] = model.aPendingRequestHandles;
    model.read("/Categories", { success: callback, error: callback });
    model.destroy();

    await idle(model);
    expect(handle.bAborted).toBe(true);
    expect(callback).not.toHaveBeenCalled();
    expect(trafficOf(service).map(({ url }) => url)).not.toContain("Categories");
  });
});

describe("settings", () => {
  // "ACCEPT" and "X-CSRF-Token" each cause one warning, whatever their case. For Team, "c" from
  // the request replaces "a" from the application, and Shop keeps "b".
  test("the model's own headers cannot be replaced, and a request's win over the application's", async () => {
    const warnings = logged("warning");
    const headers = { ACCEPT: "text/html", "X-CSRF-Token": "mine", Team: "a", Shop: "b" };
    const { service, model } = await openShop({ headers, useBatch: false, maxDataServiceVersion: "3.0" });
    await read(model, "/Products(1)", { headers: { Team: "c" } });
    expect(warnings).toHaveLength(2);
    expect(requestsOf(service)[0].headers).toMatchObject({
      accept: "application/json;odata=fullmetadata",
      dataserviceversion: "2.0",
      maxdataserviceversion: "3.0",
      team: "c",
      shop: "b",
    });

    // Called without an argument, this turns token handling off. The token header is then no
    // longer private, and the application may set its own.
    model.setTokenHandlingEnabled();
    model.setHeaders({ "X-CSRF-Token": "mine" });
    expect(model.mCustomHeaders).toEqual({ "X-CSRF-Token": "mine" });
  });

  test("the credentials go with the requests for the metadata, the token and the data", async () => {
    const service = startService({ token: true });
    const open = vi.spyOn(XMLHttpRequest.prototype, "open");
    const model = owned(new ODataModel(service.url, { user: "ann", password: "secret", withCredentials: true }));
    expect(await read(model, "/Products(1)")).toMatchObject({ ID: 1 });
    // The first three arguments of `open` are the method, the URL and the async flag, so the rest
    // are the user and the password. One pair is expected for each of the three requests.
    expect(open.mock.calls.map(([, , , ...credentials]) => credentials.join(":"))).toEqual(Array(3).fill("ann:secret"));
    expect(open.mock.contexts.map((request) => (request as XMLHttpRequest).withCredentials)).not.toContain(false);
  });

  test("a parser that throws does not stop the answer, and only a parser is accepted", async () => {
    const errors = logged("error");
    const { model } = await openShop();
    const parser = new MessageParser();
    vi.spyOn(parser, "parse").mockImplementation(() => {
      throw new Error("broken");
    });
    expect(model.setMessageParser(parser)).toBe(model);
    // Refusing the object leaves the earlier parser in place: the read below still runs into its
    // error.
    expect(model.setMessageParser({} as MessageParser)).toBeUndefined();
    expect(await read(model, "/Products(1)")).toMatchObject({ ID: 1 });
    expect(errors[1]).toBe("Error parsing OData messages: Error: broken");
  });
});

describe("cache", () => {
  // The second answer carries only a part of the product. The cached object must stay the same
  // one, with Name changed to "Tea" and the unselected Price kept. The supplier that was expanded
  // earlier must survive as well.
  test.each([true, false])("keeps each entity once and merges later answers into it (JSON: %s)", async (json) => {
    const { service, model } = await openShopWith("/Categories(1)?$expand=Products/Supplier", { json });
    const product = model.getProperty("/Products(1)");
    service.change("Products(1)", { Name: "Tea" });
    await read(model, "/Products(1)", { urlParameters: "$select=Name,Supplier" });

    expect(model.getProperty("/Products(1)")).toBe(product);
    // The last entries are the misses: a navigation that was not loaded, a name that every object
    // inherits, and a relative path without a context.
    const paths = {
      "/Categories(1)/Products": ["Products(1)", "Products(3)", "Products(5)"],
      "/Products(1)/Name": "Tea",
      "/Products(1)/Price": "1234.50",
      "/Products(1)/Supplier/StreetAddress/Geo/Lat": 53.5,
      "/Products(3)/Supplier/Name": null,
      "/Products(3)/Category": undefined,
      "/constructor": undefined,
      Name: undefined,
    };
    for (const [path, value] of Object.entries(paths)) expect(model.getProperty(path), path).toEqual(value);
  });

  // Category 2 leads to its products, and each of them back to its category, so copying has to end
  // somewhere. The cache is cloned beforehand to prove that handing out copies leaves it
  // unchanged.
  test("hands out copies with or without the related entries, also when they lead in a circle", async () => {
    const { model } = await openShopWith("/Categories(2)?$expand=Products/Category");
    const cache = structuredClone(model.oData);
    expect(model.getProperty("/Categories(2)", null, true)).toMatchObject({
      Products: { results: [{ ID: 2, Category: { Name: "Tools" } }, { ID: 4 }] },
    });
    expect(model.getProperty("/Categories(2)", null, false)).not.toHaveProperty("Products");
    expect(model.oData).toEqual(cache);
  });

  test("neither an answer nor a path reaches a prototype", async () => {
    const { service, model } = await openShopWith("/Products(1)");
    // Written as text on purpose: in an object literal `__proto__` would set the prototype, while
    // parsed JSON makes it an ordinary property of the entry.
    const entry = (key: string) => `{"__metadata":{"uri":"/${key}"},"hacked":1,"__proto__":{"hacked":1}}`;
    const body = `{"d":{"results":[${["__proto__", "constructor", "Products(1)"].map(entry).join()}]}}`;
    service.fault({ match: "GET Products", body });
    await read(model, "/Products");

    expect(model.setProperty("/Products(1)/__proto__/hacked", 1)).toBe(false);
    // The `in` operator also sees inherited properties, so a changed `Object.prototype` would show
    // up in all three objects.
    expect([{}, Object, model.oData].filter((object) => "hacked" in object)).toEqual([]);
    expect(Object.getPrototypeOf(model.oData["Products(1)"])).toBe(Object.prototype);
  });

  // The quote, the ampersand and the slash must be encoded just as in the cached key, or the
  // lookup by the created key would find nothing.
  test("createKey gives the key that the service uses", async () => {
    const { model } = await openShopWith("/Suppliers");
    expect(model.getProperty(`/${model.createKey("Suppliers", { ID: "O'Neil & Co" })}/Name`)).toBe("O'Neil");
    expect(model.createKey("/Suppliers", { ID: "a/b?#" })).toBe("/Suppliers('a%2Fb%3F%23')");

    const errors = logged("error");
    // A missing key value is logged and written as null, whereas an unknown entity set throws.
    expect(model.createKey("Products", {})).toBe("Products(null)");
    expect(() => model.createKey("Nothing", {})).toThrow();
    expect(errors[0]).toContain('Key property "ID" is missing in object!');
  });

  test("a key of several properties follows the order of the metadata", async () => {
    const document = await (await fetch("/files/test/services/odata/metadata.xml")).text();
    // A string pattern replaces only its first match, so just one entity type gets the second key
    // property.
    const { model } = await openShop({}, { metadata: document.replace("</Key>", '<PropertyRef Name="Name"/></Key>') });
    // Name is given first but written second. With several properties each value carries its name,
    // and the comma inside "a,b" is encoded so that it cannot pass for a separator.
    expect(model.createKey("Categories", { Name: "a,b", ID: 1 })).toBe("Categories(ID=1,Name='a%2Cb')");
  });

  // `$top` is dropped with a warning, while `find` goes through with its ampersand encoded. The
  // count mode "None" adds no option.
  test("a binding's options keep their order, and a custom one cannot pass for the protocol's", async () => {
    const warnings = logged("warning");
    const { model } = await openShop();
    const parameters = { select: "ID,Name", custom: { $top: 1, find: "a&b" }, expand: "Category", countMode: "None" };
    expect(model.createCustomParams(parameters)).toBe("$select=ID%2CName&find=a%26b&$expand=Category");
    expect(warnings).toEqual([`${model} - Trying to set OData parameter '$top' as custom query option!`]);
  });
});
