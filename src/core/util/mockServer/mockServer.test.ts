/*
 * Exercises the mock server through real callers: the OData client, fetch, XMLHttpRequest, both
 * generations of ODataModel and a component that starts a server by itself. Before each test a
 * server is started on a root of its own and filled from the fixtures, so changes made by one test
 * do not reach the next. The fixtures hold orders 1 to 3, and most expectations name entities by
 * their keys. The helper `send` performs one synchronous request and returns its data or its
 * failure status.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { MODES } from "../../../../test/support/odata";
import { logged, owned, render } from "../../../../test/support/stage";
import { sjax } from "../../../kit/http";
import StandardListItem from "../../../m/list/items/StandardListItem";
import List from "../../../m/list/List";
import Filter from "../../../model/Filter";
import type ListBinding from "../../../model/ListBinding";
import ODataModel from "../../../model/odata/v1/ODataModel";
import SecondModel from "../../../model/odata/v2/ODataModel";
import Sorter from "../../../model/Sorter";
import { sendRequest } from "../../../platform/odata/client";
import type { Feed } from "../../../platform/odata/types";
import Component from "../../component/Component";
import MockServer from "./MockServer";

const FIXTURES = "/files/src/core/util/mockServer/fixtures";
/**
 * A key as the server writes it, with the guid in lower case; a test above all replaces "0a" by
 * "0A" to show that case does not matter.
 */
const TAG = "Tags(guid'0000000a-0000-0000-0000-000000000000')";

let rootUri: string;
let server: MockServer;

beforeEach(() => {
  logged("warning");
  logged("error");
  // A fresh root keeps requests that are still under way from an earlier test away from this
  // server.
  rootUri = `/mock/${crypto.randomUUID()}/`;
  server = owned(new MockServer({ rootUri }).simulate(`${FIXTURES}/metadata.xml`, FIXTURES).start());
});

/** The data of the answer, or the status of a failure. */
function send(line: string, data?: object, Accept = "application/json"): unknown {
  // Splits "GET Orders(1)" at the first space, so the path itself may contain spaces, as filters
  // do.
  const [, method, path] = /^(\w+) (.*)$/.exec(line)!;
  let outcome: unknown;
  // With `async` false the callbacks run before `sendRequest` returns, which is why the outcome
  // can be returned directly. An answer without data leaves it undefined.
  sendRequest(
    { requestUri: rootUri + path, method, data, async: false, headers: { Accept } },
    (answer) => (outcome = answer),
    ({ response }) => (outcome = response?.statusCode),
  );
  return outcome;
}

/**
 * Items have no ID, so their Code stands in for it.
 */
const idsAt = (path: string) => (send(`GET ${path}`) as Feed).results.map(({ ID, Code }) => ID ?? Code);

describe("reading", () => {
  it.each([
    ["Orders?$orderby=Total desc&$skip=1&$top=1&custom=1", [3]],
    ["Orders?$orderby=Placed,ID", [3, 1, 2]],
    ["Orders?$orderby=Customer/Address/City desc", [1, 2, 3]],
    ["Orders?$filter=Total eq 100M or Placed lt datetime'2001-01-01T00:00:00'", [1, 2]],
    ["Orders?$filter=CustomerID eq null or Due eq null", [1, 3]],
    ["Orders?$filter=Due ne null&$orderby=Due", [3, 2]],
    ["Orders?$filter=Due eq time'PT09H05M00S'", [3]],
    ["Orders?$filter=Customer/ID eq 'Berg'", [2]],
    ["Tags?$filter=ID eq guid'0000000A-0000-0000-0000-000000000000'", [expect.any(String)]],
    ["Customers('O''Neil, A%2FB')/Orders", [1]],
    ["Customers(ID='O''Neil, A/B')/Orders(1)/Items", ["a", "b"]],
    [`${TAG.replace("0a", "0A")}/Orders`, [1]],
  ])("%s", (path, ids) => expect(idsAt(path)).toEqual(ids));

  // The same expectations run for both formats, which shows that Atom and JSON carry equal data
  // once the client has read them.
  it.each(["application/json", "application/atom+xml"])("answers in %s", (format) => {
    const get = (path: string) => send(`GET ${path}`, undefined, format);
    const uri = location.origin + rootUri;

    // The count stays at 3 although `$top` leaves one order. Tags is expanded but not selected, so
    // it is absent; Customer is selected but not expanded, so it stays deferred.
    expect(get("Orders?$top=1&$inlinecount=allpages&$expand=Items,Tags&$select=Placed,Items/Code,Customer")).toEqual({
      __count: "3",
      results: [
        {
          __metadata: { uri: `${uri}Orders(1)`, type: "sales.Order" },
          Placed: new Date("2000-01-01T00:00Z"),
          Customer: { __deferred: { uri: `${uri}Orders(1)/Customer` } },
          Items: {
            results: ["a", "b"].map((Code) => ({
              __metadata: { uri: `${uri}Items(Parent=1,Code='${Code}')`, type: "sales.Item" },
              Code,
            })),
          },
        },
      ],
    });
    // Order 3 has no customer, so the expansion ends in null and its second step, Orders, has
    // nothing to expand.
    expect(get("Orders(3)?$expand=Customer/Orders")).toMatchObject({ Total: "20.00", Placed: null, Customer: null });
    // The key values stand in the reverse of the order in which the server writes them.
    expect(get("Items(Code='b',Parent=1)")).toMatchObject({ Code: "b" });
    expect(get("Orders(2)/Customer/Address/City")).toEqual({ City: "Bonn" });
    // Links answer with addresses alone, without the values of the tags.
    expect(get("Orders(1)/$links/Tags")).toEqual({ results: [{ uri: uri + TAG }] });
    expect(get("")).toEqual({ EntitySets: ["Customers", "Orders", "Items", "Tags"] });
    // The first two answers are plain text, so the count is "2" and not a number. An empty
    // navigation succeeds without data and is therefore undefined, not 404.
    expect(["Orders/$count?$filter=ID gt 1", "Orders(2)/Note/$value", "Orders(3)/Customer"].map(get)).toEqual([
      "2",
      "a (b)",
      undefined,
    ]);
  });

  it.each([
    [
      404,
      [
        "GET Nothing",
        "GET Orders(9)",
        "GET Orders(2)/Items(Parent=1,Code='a')",
        "GET Orders/Note",
        "GET Orders(1)/Nope",
      ],
    ],
    [
      400,
      ["GET Items(1)", "GET Orders?$top=-1", "GET Orders?$expand=Note", "GET Orders?$orderby=No", "GET Orders?$x=1"],
    ],
    [400, ["GET Orders?$filter=Note", "GET Orders(%E0)", "POST Orders", "POST $batch"]],
    [405, ["DELETE Orders", "POST Orders(1)", "PUT $metadata"]],
    [501, ["GET Ship"]],
  ])("answers %i to %j", (status, lines) => {
    // Comparing whole lists makes a failure show which of the lines got a different status.
    expect(lines.map((line) => send(line))).toEqual(lines.map(() => status));
  });
});

describe("changing", () => {
  it("creates with new keys and related entities, in full or not at all", () => {
    // The item gives no Parent and the first tag no ID; the second tag only names an existing
    // entity by its address.
    const order = { Items: [{ Code: "z" }], Tags: [{ Name: "new" }, { __metadata: { uri: TAG } }] };
    expect(send("POST Customers('Berg')/Orders", order)).toMatchObject({ ID: 4, CustomerID: "Berg", Note: null });
    // The item is found below the new order, the existing tag is now linked with orders 1 and 4,
    // and just one tag was added to the one in the fixtures.
    expect([idsAt("Orders(4)/Items"), idsAt(`${TAG}/Orders`), idsAt("Tags").length]).toEqual([["z"], [1, 4], 2]);

    expect(send("POST Orders", { ID: 4 })).toBe(409);
    // The tag's address leads nowhere, so the request fails. The list that follows shows that the
    // order itself was not kept either.
    expect(send("POST Orders", { Tags: [{ __metadata: { uri: "Tags(guid'0')" } }] })).toBe(404);
    expect(idsAt("Orders")).toEqual([1, 2, 3, 4]);
  });

  it("refuses to change a link that is part of a key", () => {
    const uri = "Items(Parent=1,Code='a')";
    // An item's Parent is half of its key. Linking it to order 2, or unlinking it from order 1,
    // would change that key, so both are refused.
    expect([send("POST Orders(2)/$links/Items", { uri }), send(`DELETE Orders(1)/$links/${uri}`)]).toEqual([400, 400]);
    // Linking the item to the parent it already has changes nothing and is accepted.
    expect(send("POST Orders(1)/$links/Items", { uri })).toBeUndefined();
    expect(idsAt("Orders(1)/Items")).toEqual(["a", "b"]);
  });

  it("merges, replaces, links and removes, until it is simulated anew", () => {
    // The ID in the body has no effect: the order is still number 1 below. Total keeps its "9.50",
    // because a merge leaves unnamed values alone.
    send("MERGE Orders(1)", { ID: 7, Note: "merged" });
    // Unlike the merge, a replacement resets what it does not name, so Total becomes null.
    send("PUT Orders(2)", { Note: "replaced" });
    // Setting the link shows up as the foreign key CustomerID in the order's own data.
    send("PUT Orders(3)/$links/Customer", { uri: `${rootUri}Customers('Berg')` });
    send("POST Orders(3)/$links/Tags", { uri: TAG });
    send(`DELETE Orders(1)/$links/${TAG}`);
    expect(send("GET Orders")).toMatchObject({
      results: [{ ID: 1, Note: "merged", Total: "9.50" }, { Note: "replaced", Total: null }, { CustomerID: "Berg" }],
    });
    // Read from the other end, the tag has lost order 1 and gained order 3.
    expect(idsAt(`${TAG}/Orders`)).toEqual([3]);

    send("DELETE Orders(3)");
    // Deleting the order also removes it from the tag's links.
    expect([idsAt("Orders"), idsAt(`${TAG}/Orders`)]).toEqual([[1, 2], []]);
    // Simulating again on the running server brings back the fixture data without a restart.
    server.simulate(`${FIXTURES}/metadata.xml`, FIXTURES);
    expect(idsAt("Orders")).toEqual([1, 2, 3]);
  });
});

describe("the page's requests", () => {
  it("reach the server only below its root, and only while it runs", async () => {
    // The server is already running, so this is the `open` in place while it runs; the last
    // expectation shows that stopping puts another one there.
    const { open } = XMLHttpRequest.prototype;
    expect(await (await fetch(`${rootUri}Orders/$count`)).text()).toBe("3");
    // This path begins like the root but goes on with "x" where the root has its slash, so it must
    // not count as lying below it.
    expect(sjax({ url: `${rootUri.slice(0, -1)}x/Orders` }).data ?? "").not.toContain("Jerry");
    expect(sjax({ url: `${FIXTURES}/Orders.json` }).data).toContain("Jerry");

    server.stop();
    expect(sjax({ url: `${rootUri}Orders` }).data ?? "").not.toContain("Jerry");
    expect(XMLHttpRequest.prototype.open).not.toBe(open);
  });

  it("are answered later, can be aborted, and leave their object fit for the network", async () => {
    // One object serves all three requests, so anything a mocked answer left behind on it would
    // disturb the later network request.
    const xhr = new XMLHttpRequest();
    const events: string[] = [];
    for (const type of ["load", "abort"]) xhr.addEventListener(type, () => events.push(`${type} ${xhr.status}`));
    const request = (url: string) => {
      xhr.open("GET", url);
      xhr.responseType = "json";
      xhr.send();
      return new Promise((resolve) => xhr.addEventListener("loadend", () => resolve(xhr.response)));
    };

    void request(`${rootUri}Orders`);
    // The abort comes right after sending. Status 0 and the lack of a first "load" event show that
    // no answer had arrived by then.
    xhr.abort();
    expect(await request(`${rootUri}Orders(2)/Note`)).toEqual({ d: { Note: "a (b)" } });
    expect(await request(`${FIXTURES}/Orders.json`)).toHaveLength(3);
    expect(events).toEqual(["abort 0", "load 200", "load 200"]);
  });

  it("fail where there is no metadata", () => {
    // The file exists but holds orders, not metadata, so the server runs without a description.
    server.simulate(`${FIXTURES}/Orders.json`);
    expect(send("GET $metadata")).toBe(500);
  });
});

/**
 * Each model is combined with both formats and with every entry of `MODES`.
 */
const MODELS = [ODataModel, SecondModel].flatMap((Model, index) =>
  [true, false].flatMap((json) => MODES.map((mode) => ({ Model, generation: index + 1, json, ...mode }))),
);

it.each(MODELS)("serves generation $generation $mode (JSON: $json)", async ({ Model, json, useBatch }) => {
  const model = owned(new Model(rootUri, { json, useBatch, defaultCountMode: "Request" }));
  const template = new StandardListItem({ title: "{Note}", description: "{Customer/Address/City}" });
  // The list shows two of the three orders, while the binding still has to learn the full length
  // of 3.
  const items = { path: "/Orders", template, length: 2, parameters: { expand: "Customer" } };
  const list = render(new List({ items }).setModel(model));
  const binding = list.getBinding("items") as ListBinding;
  const textOf = (item: StandardListItem) => `${item.getTitle()}:${item.getDescription()}`;
  // Polls because the items change some time after the model is told to act.
  const shows = (...texts: string[]) =>
    expect.poll(() => (list.getItems() as StandardListItem[]).map(textOf)).toEqual(texts);

  await shows("Tom and Jerry:Cork", "a (b):Bonn");
  expect(binding.getLength()).toBe(3);
  binding.sort(new Sorter("Total", true));
  await shows("a (b):Bonn", "plain:");
  // The two conditions on Note are alternatives, and Total must hold as well. Order 1 passes with
  // 9.50 and its matching note; the second alternative lets in the order created next.
  binding.filter([
    new Filter("Note", "Contains", "m and J"),
    new Filter("Note", "EQ", "new"),
    new Filter("Total", "BT", 1, 50),
  ]);
  await shows("Tom and Jerry:Cork");

  // The first generation takes the new values directly, the second inside `properties`.
  model.createEntry(
    "/Orders",
    Model === ODataModel ? { Note: "new", Total: "30" } : { properties: { Note: "new", Total: "30" } },
  );
  model.setProperty("/Orders(1)/Placed", new Date(0));
  model.submitChanges();
  // The earlier sorter still applies, so the new order with Total 30 stands before the one with
  // 9.50.
  await shows("new:", "Tom and Jerry:Cork");
  expect(send("GET Orders(1)/Placed")).toEqual({ Placed: new Date(0) });
  model.remove("/Orders(1)");
  await shows("new:");
});

it("takes back a change set that fails, and answers the rest of the batch", () => {
  const model = owned(new ODataModel(rootUri));
  const success = vi.fn();
  const operation = model.createBatchOperation.bind(model);
  // The third operation names an order that does not exist. It comes last so that the merge and
  // the deletion before it have something to be undone.
  model.addBatchChangeOperations([
    operation("Orders(1)", "MERGE", { Note: "lost" }),
    operation("Orders(2)", "DELETE"),
    operation("Orders(9)", "DELETE"),
  ]);
  model.addBatchReadOperations([operation("Orders?$select=Note", "GET")]);
  model.submitBatch(false, success);

  // The failed change set yields one response with 404. The read after it still finds three
  // orders, the first with its old note.
  expect(success.mock.lastCall?.[0].__batchResponses).toMatchObject([
    { response: { statusCode: 404 } },
    { data: { results: [{ Note: "Tom and Jerry" }, {}, {}] } },
  ]);
});

it.each(["ODataModel", "v2.ODataModel"])("is started by a component for its %s, and stopped with it", async (name) => {
  // The root has no slash at its end here, unlike in the other tests.
  const uri = `/mock/${name}`;
  const mockserver = { model: `${FIXTURES}/metadata.xml`, data: FIXTURES };
  const models = { sales: { type: `qel.ui.model.odata.${name}`, uri, mockserver } };
  const Mocked = Component.extend(`test.mocked.${name}.Component`, { metadata: { models } });
  const component = new Mocked() as Component;
  const item = owned(new StandardListItem({ title: "{sales>Note}" })).bindElement("sales>/Orders(1)");
  item.setModel(owned(component.getModel("sales")!), "sales");
  await expect.poll(() => item.getTitle()).toBe("Tom and Jerry");

  component.destroy();
  // Once the component is gone, the same address no longer yields mock data.
  await expect.poll(() => sjax({ url: `${uri}/Orders` }).data ?? "").not.toContain("Jerry");
});
