/*
 * Checks how the model keeps edits and created entries until they are saved, and how it settles
 * answers that overlap with further edits, resets and changes by other users. Edits stay apart
 * from the cache `oData` until an answer confirms them, so tests compare the cache, the value that
 * `getProperty` shows, the rows of the service and `hasPendingChanges`. Many tests run with and
 * without batches, because the outcome has to be the same. Where timing matters, `submitSlowly`
 * holds an answer back so that other steps fall between the saving and its confirmation. ETags
 * decide whether a write counts as a conflict, and are switched on by the options of the service.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { TestService } from "../../../../test/support/odata";
import { batchesOf, lineOf, MODES, requestsOf, until, writesOf } from "../../../../test/support/odata";
import { logged } from "../../../../test/support/stage";
import { idle, openShop, openShopWith, outcomeOf, read, sent, submit } from "./fixtures/shop";
import type { Entry } from "../../../platform/odata/types";
import type ODataModel from "./ODataModel";

beforeEach(() => {
  logged("fatal");
  logged("error");
});

/**
 * The rows are in the order of their IDs: index 0 is Products(1), and index 5 is the first product
 * that a test adds to the five existing ones.
 */
const namesIn = (service: TestService) => service.rows("Products").map(({ Name }) => Name);
/**
 * Works only if the writes have JSON bodies. A test that sends Atom has to look at the rows
 * instead.
 */
const bodiesOf = (service: TestService) => writesOf(service).map(({ body }) => JSON.parse(body));

/** Submits, and runs `meanwhile` when the service has carried the request out but not yet answered it. */
async function submitSlowly(service: TestService, model: ODataModel, meanwhile: () => unknown): Promise<void> {
  // Taken before the submission, so that earlier writes are not mistaken for the one that is
  // awaited. A higher count shows that the service has got the write, while the model does not
  // know it yet.
  const count = writesOf(service).length;
  service.fault({ match: "POST", delay: "until released" });
  model.submitChanges();
  await expect.poll(() => writesOf(service).length).toBeGreaterThan(count);
  await meanwhile();
  // The answer has to be let go before the wait for an idle model, which would otherwise wait for
  // a request that cannot end.
  service.release();
  await idle(model);
}

describe("edits", () => {
  test("wait on copies, and leave as one request per entity without its navigations", async () => {
    const { service, model } = await openShopWith("/Products(1)?$expand=Supplier", {}, { etags: true });
    const product = model.getContext("/Products(1)");
    // A copy is needed here. Comparing `oData` with itself later on would hide an edit that was
    // written into the cache.
    const cache = structuredClone(model.oData);
    const edits = { Name: "Tea", "Supplier/Name": "Quay", "Supplier/StreetAddress/Geo/Lat": 1 };
    for (const [path, value] of Object.entries(edits)) expect(model.setProperty(path, value, product)).toBe(true);
    // These are refused since they lead to no cached entity: a relative path without a context, a
    // product that was not read, and a navigation that was not expanded.
    for (const path of ["Name", "/Products(9)/Name", "/Products(1)/Category/Name"])
      expect(model.setProperty(path, 1)).toBe(false);
    await idle(model);
    expect([model.oData, writesOf(service)]).toEqual([cache, []]);
    for (const [path, value] of Object.entries(edits)) expect(product.getProperty(path)).toBe(value);

    await submit(model);
    // The edits through the navigation belong to the supplier and go to its own address, two of
    // them in one request. The first batch is the opening read, hence the index 1.
    expect(batchesOf(service)[1]).toEqual([["MERGE Products(1)", "MERGE Suppliers('O''Neil & Co')"]]);
    const [productBody, supplierBody] = bodiesOf(service);
    expect(productBody.__metadata).toEqual({ type: "my.shop.Product", etag: 'W/"0"' });
    // The payload is the full entity, so the unedited Price is there, but the navigations Supplier
    // and Category are not. Of the three names that the pattern lets through, one remains.
    expect(Object.keys(productBody).filter((name) => /^(Price|Supplier|Category)$/.test(name))).toEqual(["Price"]);
    // An edit deep in a complex value sends that value as a whole, so the street that nobody
    // touched has to be in it.
    expect(supplierBody).toMatchObject({ Name: "Quay", StreetAddress: { Street: "1 Quay Road", Geo: { Lat: 1 } } });
    expect([model.hasPendingChanges(), product.getProperty("Supplier/Name")]).toEqual([false, "Quay"]);
  });

  test("hide nothing from an explicit update that somebody else has written meanwhile", async () => {
    const settings = { useBatch: false, refreshAfterChange: false };
    const { service, model } = await openShopWith("/Products(1)", settings, { etags: "header" });
    const update = (values: Entry) =>
      outcomeOf((callbacks) => model.update("/Products(1)", values, { merge: true, ...callbacks }));
    service.fault({ match: "GET Products(1)", delay: "until released" });
    service.fault({ match: "Products(1)", delay: 300 });
    const isSaved = update({ Price: "2.00" });
    // The new price shows that the update was carried out, while its answer takes a while longer.
    // The edit, the other user's change and the read all fall into this gap.
    await until(() => service.rows("Products")[0].Price === "2.00");
    model.setProperty("/Products(1)/Name", "Mine");
    service.change("Products(1)", { Name: "Theirs" });
    const count = requestsOf(service).length;
    model.read("/Products(1)");
    await isSaved;
    await until(() => requestsOf(service).length > count);
    service.release();
    await idle(model);
    await update({ Name: "Again" });
    // The last update has to be refused. If it went out with an ETag that already covers the other
    // user's name, it would overwrite that with "Again".
    expect(namesIn(service)[0]).toBe("Theirs");
  });

  test("follow the change groups of their entity types", async () => {
    const { service, model } = await openShopWith("/Products?$expand=Category");
    model.setDeferredBatchGroups(["products"]);
    // Products wait in a deferred group and get a change set for each entity. Other types go into
    // "now", which is not deferred, so their edits leave without a submission.
    model.setChangeBatchGroups({ Product: { batchGroupId: "products", single: true }, "*": { batchGroupId: "now" } });
    for (const key of ["Products(1)", "Products(2)", "Products(1)", "Categories(1)", "Categories(1)"]) {
      model.setProperty(`/${key}/Name`, "New");
    }
    await idle(model);
    model.submitChanges({ batchGroupId: "products" });
    await idle(model);
    // The two edits of the category went one by one in a shared change set. Products(1) was edited
    // twice as well, but its edits waited and were merged into one request.
    expect(batchesOf(service).slice(1)).toEqual([
      [["MERGE Categories(1)", "MERGE Categories(1)"]],
      [["MERGE Products(1)"], ["MERGE Products(2)"]],
    ]);
    expect(model.hasPendingChanges()).toBe(false);
  });

  test("survive answers without content to other requests for their entity", async () => {
    const { service, model } = await openShopWith("/Products(2)");
    model.setProperty("/Products(2)/Name", "Tea");
    // Neither this read nor the update below has content in its answer. That must not be taken for
    // the confirmation of the pending name, which neither of them carried.
    await read(model, "/Products(2)/Supplier");
    await outcomeOf((callbacks) => model.update("/Products(2)", { Weight: 2 }, callbacks));
    expect(model.getPendingChanges()).toMatchObject({ "Products(2)": { Name: "Tea" } });
    await submit(model);
    expect(namesIn(service)[1]).toBe("Tea");
  });

  test("go with their entity when it is removed", async () => {
    const { service, model } = await openShopWith("/Products(1)");
    model.setProperty("/Products(1)/Name", "Tea");
    await outcomeOf((callbacks) => model.remove("/Products(1)", callbacks));
    await submit(model);
    // The submission after the removal has nothing to send: a MERGE for the removed product would
    // fail and stay pending.
    expect([model.hasPendingChanges(), writesOf(service).map(lineOf)]).toEqual([false, ["DELETE Products(1)"]]);
  });
});

describe.each(MODES)("submitting $mode", ({ useBatch }) => {
  test("a reset stops the queued request, also after an earlier submission, until the next edit", async () => {
    const warnings = logged("warning");
    const { service, model } = await openShopWith("/Products", { useBatch }, { etags: true });
    model.setProperty("/Products(1)/Name", "Saved");
    await submit(model);
    for (const id of [1, 2]) model.setProperty(`/Products(${id})/Name`, "Dropped");
    // The third key has no edits. It is reported with a warning, and the other two are still
    // reset.
    model.resetChanges(["Products(1)", "Products(2)", "Products(3)"]);
    model.setProperty("/Products(2)/Weight", 2);
    await submit(model);

    // Product 1 is not sent a second time. For product 2 the new edit brings a request back, which
    // has the name from the cache and not the one that was dropped.
    expect(bodiesOf(service)).toMatchObject([{ Name: "Saved" }, { Name: "Product 2", Weight: 2 }]);
    // A reset goes back to what was last saved, not to the value from before the first submission.
    expect(model.getProperty("/Products(1)/Name")).toBe("Saved");
    expect(warnings).toEqual([`${model} - resetChanges: Products(3) is not changed nor a valid change key!`]);
  });

  test("a refused edit stays pending and can go again, as a PUT if asked", async () => {
    const { service, model } = await openShopWith("/Products(1)", { useBatch });
    const callbacks = { success: vi.fn(), error: vi.fn() };
    model.setProperty("/Products(1)/Name", "Tea");
    service.fault({ match: "POST", status: 503 });
    // The fault hits the first round only. The refused edit is still pending at the start of the
    // second, which needs no new edit and differs in the method alone.
    for (const merge of [true, false]) {
      expect(model.hasPendingChanges()).toBe(true);
      model.submitChanges({ merge, ...callbacks });
      await idle(model);
    }
    expect(writesOf(service).map(lineOf)).toEqual(["MERGE Products(1)", "PUT Products(1)"]);
    expect(callbacks.error.mock.calls).toMatchObject([[{ response: { statusCode: 503 } }]]);
    expect(callbacks.success.mock.calls).toMatchObject([[{ __batchResponses: [{}] }]]);
    expect(model.hasPendingChanges()).toBe(false);
  });

  test("an edit made while its entity is being saved stays pending, and then goes with the new ETag", async () => {
    const { service, model } = await openShopWith("/Products(1)", { useBatch }, { etags: true });
    model.setProperty("/Products(1)/Name", "First");
    await submitSlowly(service, model, async () => {
      // The edit is already on its way, so this submission must send nothing. `sent` leaves enough
      // time for a wrong second request to show up.
      model.submitChanges();
      await sent(model);
      model.setProperty("/Products(1)/Name", "Second");
    });
    // The answer confirms "First" for the cache, but the newer value stays on top and is what
    // readers see.
    expect([model.oData["Products(1)"].Name, model.getProperty("/Products(1)/Name")]).toEqual(["First", "Second"]);

    await submit(model);
    // Just two writes were made. The second has the ETag that the first one led to; with the old
    // one the model would conflict with its own save.
    expect(writesOf(service).map(({ headers }) => headers["if-match"])).toEqual(['W/"0"', 'W/"1"']);
    expect([namesIn(service)[0], model.hasPendingChanges()]).toEqual(["Second", false]);
  });

  test("a late answer to an earlier change does not undo a later one", async () => {
    const { service, model } = await openShopWith("/Products(1)", { useBatch });
    model.setProperty("/Products(1)/Name", "First");
    await submitSlowly(service, model, () => {
      model.setProperty("/Products(1)/Name", "Second");
      // Waits until the later save has its answer, so that the answer to "First" comes last.
      // Taking it over then would bring back the old name.
      return outcomeOf((callbacks) => model.submitChanges(callbacks));
    });
    expect([model.getProperty("/Products(1)/Name"), model.hasPendingChanges()]).toEqual(["Second", false]);
  });

  test("what was not edited follows the cache, so that a save does not undo an update", async () => {
    const { service, model } = await openShopWith("/Products(1)", { useBatch }, { etags: true });
    model.setProperty("/Products(1)/Name", "Tea");
    // The save sends the full entity, including the weight. If the copy with the edit kept the
    // weight it was made with, the save would write the old one over the 7.
    await outcomeOf((callbacks) => model.update("/Products(1)", { Weight: 7 }, callbacks));
    await submit(model);
    expect(service.rows("Products")[0]).toMatchObject({ Name: "Tea", Weight: 7 });
  });

  test("an edit conflicts with another user's change, until it is reset and made again", async () => {
    const { service, model } = await openShopWith("/Products(1)", { useBatch }, { etags: true });
    for (const resets of [false, true]) {
      model.setProperty("/Products(1)/Name", "Dropped");
      service.change("Products(1)", { Name: `Theirs ${resets}` });
      if (resets) model.resetChanges();
      // The read brings the other user's name and ETag into the cache. A pending edit keeps the
      // ETag on which it was based, so in the first round "Mine" is refused and stays pending. In
      // the second round the reset has dropped that edit, the next one starts from the new state,
      // and it is saved.
      await read(model, "/Products");
      model.setProperty("/Products(1)/Name", "Mine");
      await submit(model);
      expect([namesIn(service)[0], model.hasPendingChanges()]).toEqual(
        resets ? ["Mine", false] : ["Theirs false", true],
      );
    }
  });

  test("an edit does not conflict with an earlier one whose save was carried out, but not confirmed", async () => {
    const { service, model } = await openShopWith("/Products(1)", { useBatch }, { etags: true });
    // The service saves the name, but the connection ends before the model learns of it. The ETag
    // that the model knows is then out of date through its own write, which must not count as
    // somebody else's.
    service.fault({ match: "POST", cut: "connection" });
    for (const name of ["Unconfirmed", "Second"]) {
      model.setProperty("/Products(1)/Name", name);
      await submit(model);
    }
    model.submitChanges();
    await expect.poll(() => [namesIn(service)[0], model.hasPendingChanges()]).toEqual(["Second", false]);
  });

  test.each(["update edit update", "edit update edit", "update edit edit", "update edit update edit"])(
    "of the calls '%s' in one task, the last counts and none goes twice",
    async (sequence) => {
      const calls = sequence.split(" ");
      const { service, model } = await openShopWith("/Products(1)", { useBatch }, { etags: true });
      // With no deferred groups edits are queued to be sent at once, just like the updates, and
      // both meet in the same task.
      model.setDeferredBatchGroups([]);
      for (const [index, call] of calls.entries()) {
        if (call === "edit") model.setProperty("/Products(1)/Name", `Word ${index}`);
        else model.update("/Products(1)", { Name: `Word ${index}` }, {});
      }
      await idle(model);
      const names = bodiesOf(service).map(({ Name }) => Name);
      // For "update edit update" the last index is 2, so the name must end as "Word 2". Comparing
      // the names with their own set finds one that was sent twice, but allows calls to be merged
      // into fewer requests.
      expect([namesIn(service)[0], names]).toEqual([`Word ${calls.length - 1}`, [...new Set(names)]]);
    },
  );

  test("an edit gets the ETag on which the service insists, but passes over no conflict", async () => {
    const { service, model } = await openShopWith("/Products", { useBatch }, { etags: "required" });
    const save = async (id: number) => {
      const count = writesOf(service).length;
      model.setProperty(`/Products(${id})/Name`, "Mine");
      model.submitChanges();
      // Waits for the write itself, since a read of the ETag may have to come before it.
      await until(() => writesOf(service).length > count);
      await idle(model);
      return [service.rows("Products")[id - 1].Name, model.hasPendingChanges()];
    };
    // The first save is refused for want of an ETag and stays pending, and the same edit goes
    // through at the second attempt. From then on the model knows what the service insists on, so
    // product 2 needs only one.
    expect(await save(1)).toEqual(["Product 1", true]);
    expect(await save(1)).toEqual(["Mine", false]);
    expect(await save(2)).toEqual(["Mine", false]);
    // Fetching the latest ETag and sending the edit with it would overwrite this change unseen.
    // The save has to fail instead.
    service.change("Products(3)", { Name: "Theirs" });
    expect(await save(3)).toEqual(["Theirs", true]);
  });

  test("an update of an entity that was not cached yet does not make the next edit a conflict", async () => {
    const { service, model } = await openShop({ useBatch }, { etags: true });
    // The update waits in the deferred group, so the read below still brings the state from before
    // it. Update and edit then leave with one submission, where the update alters the ETag on
    // which the edit was based.
    model.update("/Products(1)", { Weight: 7 }, { batchGroupId: "changes" });
    await read(model, "/Products(1)");
    model.setProperty("/Products(1)/Name", "Tea");
    await submit(model);
    expect(service.rows("Products")[0]).toMatchObject({ Name: "Tea", Weight: 7 });
  });

  test("an update takes the ETag of what it replaces, and not that of an older edit beside it", async () => {
    const { service, model } = await openShop({ useBatch }, { etags: true });
    service.fault({ match: useBatch ? "$batch" : "GET Products(1)", delay: "until released" });
    const reading = read(model, "/Products(1)");
    // Makes sure that the read has reached the service before the update does. Its answer is held
    // back until after the update, and so has older values and an older ETag than the model has by
    // then.
    await until(() => requestsOf(service).length > 0);
    await outcomeOf((callbacks) => model.update("/Products(1)", { Name: "Tea" }, { merge: true, ...callbacks }));
    service.release();
    await reading;
    model.setProperty("/Products(1)/SupplierID", "Quay");
    // The pending edit of the supplier holds an ETag too. The update must go by the one of the
    // entity it replaces, and afterwards the edit must still be saved beside it.
    await outcomeOf((callbacks) => model.update("/Products(1)", { Name: "Coffee" }, { merge: true, ...callbacks }));
    model.submitChanges();
    await expect.poll(() => service.rows("Products")[0]).toMatchObject({ Name: "Coffee", SupplierID: "Quay" });
  });

  test("an edit is saved although its group has stopped being deferred", async () => {
    const { service, model } = await openShopWith("/Products(1)", { useBatch });
    model.setProperty("/Products(1)/Name", "Tea");
    // The edit was queued for a group that waited for a submission. That group no longer counts as
    // deferred, but its queued request must not be left behind.
    model.setDeferredBatchGroups(["other"]);
    await submit(model);
    expect([bodiesOf(service), model.hasPendingChanges()]).toMatchObject([[{ Name: "Tea" }], false]);
  });

  // The number after the time is an offset in minutes: +0120 is +02:00, and -0210 is -03:30. The
  // time of day stays 10:09 in both. The third value has more digits than a JavaScript date can
  // hold, so an untouched text has to pass unchanged.
  test.each([
    ["/Date(1577873340000+0120)/", "2020-01-01T10:09:00+02:00"],
    ["/Date(1577873340000-0210)/", "2020-01-01T10:09:00-03:30"],
    ["2020-01-01T10:09:00.1234567+02:00", "2020-01-01T10:09:00.1234567+02:00"],
  ])("the untouched date %s keeps its zone", async (Checked, expected) => {
    const { service, model } = await openShop({ useBatch });
    const body = JSON.stringify({ d: { __metadata: { uri: "Products(1)", etag: "1" }, Checked } });
    service.fault({ match: "GET Products(1)", body });
    await read(model, "/Products(1)");
    model.setProperty("/Products(1)/Name", "Tea");
    await submit(model);
    expect(bodiesOf(service)).toMatchObject([{ Name: "Tea", Checked: expected }]);
  });

  test.each(["own", undefined])("a refused creation goes again as it was ordered (group: %s)", async (batchGroupId) => {
    const { service, model } = await openShop({ useBatch });
    model.setDeferredBatchGroups(["changes", "own"]);
    const success = vi.fn();
    // The second attempt has to keep the header, the option and the callback from here, whether
    // its group is named or the submission covers the deferred groups in general.
    const order = { batchGroupId: "own", headers: { "x-till": "4" }, urlParameters: { draft: "no" }, success };
    const context = model.createEntry("/Products", { properties: { Name: "" }, ...order });
    await submit(model);
    model.setProperty("Name", "Tea", context);
    model.submitChanges({ batchGroupId });
    await idle(model);

    const sent = writesOf(service).map((write) => `${lineOf(write)} ${write.headers["x-till"]}`);
    expect(sent).toEqual(["POST Products?draft=no 4", "POST Products?draft=no 4"]);
    expect([namesIn(service)[5], success.mock.calls.length]).toEqual(["Tea", 1]);
  });

  test("edits and created entries can travel as Atom", async () => {
    const { service, model } = await openShopWith("/Products(1)", { useBatch, json: false }, { etags: true });
    const context = model.createEntry("/Products")!;
    // The characters have a meaning in XML, so they must be escaped in the payload and come back
    // unchanged.
    model.setProperty("Name", "Tea & <more>", context);
    model.setProperty("/Products(1)/Weight", 2);
    const [before] = service.rows("Products");
    await submit(model);
    // Apart from the weight, the row must equal the one from before the save. As the full entity
    // is sent, a value that Atom garbles would show up here.
    expect(service.rows("Products")[0]).toMatchObject({ ...before, Weight: 2 });
    expect([context.getPath(), namesIn(service)[5], model.hasPendingChanges()]).toEqual([
      "/Products(6)",
      "Tea & <more>",
      false,
    ]);
  });

  test("a refused creation is sent again as one, and is saved once", async () => {
    const { service, model } = await openShop({ useBatch });
    const error = vi.fn();
    const context = model.createEntry("Products", { properties: { Name: "" }, error })!;
    await submit(model);
    model.setProperty("Name", "Tea", context);
    // The corrected entry must go as a POST again, because the service has no entity yet that a
    // MERGE could address. The submission after it finds nothing left to send.
    await submit(model);
    await submit(model);

    expect(error.mock.calls).toMatchObject([[{ statusCode: 400 }]]);
    expect(writesOf(service).map(lineOf)).toEqual(["POST Products", "POST Products"]);
    expect(bodiesOf(service)[0].__metadata).not.toHaveProperty("created");
    // The entry moves from its provisional key to the one of the service and leaves nothing
    // behind. Its context is the same object as before, so whoever holds it sees the saved entity.
    expect([Object.keys(model.oData), model.hasPendingChanges()]).toEqual([["Products(6)"], false]);
    expect(model.getContext("/Products(6)")).toBe(context);
  });

  test("an entry that is edited while it is being created is created once, and the submitted edits follow", async () => {
    const { service, model } = await openShop({ useBatch }, { etags: "body" });
    const context = model.createEntry("/Products", { properties: { Name: "New" } })!;
    model.setProperty("Name", "Tea", context);
    await submitSlowly(service, model, async () => {
      // The POST is under way, and the entry has no key yet that an edit could be sent to. Both
      // submitted edits have to wait for the answer, and neither may cause a second POST.
      for (const [name, value] of [["Weight", 2] as const, ["Name", "Coffee"] as const]) {
        model.setProperty(name, value, context);
        model.submitChanges();
        await sent(model);
      }
    });
    await expect.poll(() => model.hasPendingChanges()).toBe(false);
    // Each submission becomes a MERGE of its own with the new key. The later one must find the
    // ETag that the earlier one led to.
    expect(writesOf(service).map(lineOf)).toEqual(["POST Products", "MERGE Products(6)", "MERGE Products(6)"]);
    expect(service.rows("Products")[5]).toMatchObject({ Name: "Coffee", Weight: 2 });
  });
});

test("a save that has to read its ETag first is not held up by a later one", async () => {
  const settings = { refreshAfterChange: false };
  const { service, model } = await openShopWith("/Products(1)", settings, { etags: "body" });
  const path = "/Products(1)/Name";
  model.setProperty(path, "First");
  // Attached after the opening read, so the first completion is that of "First". The explicit
  // update thus enters while "Second" still has to learn its ETag, and must not go ahead of it or
  // block it.
  model.attachEventOnce("requestCompleted", () => model.update("/Products(1)", { Name: "Third" }, { merge: true }));
  await submitSlowly(service, model, () => {
    model.setProperty(path, "Second");
    model.submitChanges();
  });
  await expect.poll(() => bodiesOf(service).map(({ Name }) => Name)).toEqual(["First", "Second", "Third"]);
});

test("a waiting save takes its ETag from the reload if the answer to the earlier one has none", async () => {
  const { service, model } = await openShop({}, { etags: true });
  // The bound entity is read again after a change. That reload is the only source of a new ETag
  // here, as the answer to the save brings none.
  model.addBinding(model.bindContext("/Products(1)").initialize());
  await idle(model);
  service.fault({ match: "MERGE Products", headers: { ETag: "" } });
  model.setProperty("/Products(1)/Name", "First");
  await submitSlowly(service, model, () => {
    model.setProperty("/Products(1)/Name", "Second");
    model.submitChanges();
    return sent(model);
  });
  expect([namesIn(service)[0], model.hasPendingChanges()]).toEqual(["Second", false]);
});

describe("a created entry", () => {
  test("loses the edits that are reset while it is being created, and nothing else", async () => {
    const { service, model } = await openShop();
    const context = model.createEntry("/Products", { properties: { Name: "Tea" } })!;
    await submitSlowly(service, model, () => {
      // The second round shows that the entry can still be edited after a reset. Both times only
      // the edit goes; the entry itself is being created and must not be dropped with it.
      for (const name of ["Coffee", "Cocoa"]) {
        model.setProperty("Name", name, context);
        model.resetChanges();
      }
    });
    expect([context.getPath(), context.getProperty("Name"), model.hasPendingChanges()]).toEqual([
      "/Products(6)",
      "Tea",
      false,
    ]);
  });

  test("has the properties of its type, or those asked for", async () => {
    const errors = logged("error");
    const { model } = await openShop();
    const supplier = model.createEntry("/Suppliers")!;
    // Until the service assigns a key, the entry has a provisional one in the same form as a real
    // key.
    expect(supplier.getPath()).toMatch(/^\/Suppliers\('id-\d+-\d+'\)$/);
    // The strict comparison matters: a looser one treats a property that is undefined like one
    // that is absent, and would not notice if the nested ones were missing.
    expect(supplier.getProperty("StreetAddress")).toStrictEqual({ Street: undefined, Geo: { Lat: undefined } });

    const context = await new Promise<unknown>((created) =>
      model.createEntry("/Products", { properties: ["Name", "Colour"], created }),
    );
    // A name that the type does not have is left out with a message, while the entry is still
    // created. An unknown collection gives no entry at all.
    expect(Object.keys(model.oData[model.getKey(context)!])).toEqual(["Name", "__metadata"]);
    expect(model.createEntry("/Nothing")).toBeUndefined();
    expect(errors).toEqual([
      "Assertion failed: No metadata for the following properties found: Colour",
      "Assertion failed: No Metadata for collection /Nothing found",
    ]);
  });

  test("takes its edits along in its one POST, whatever its group and its collection", async () => {
    const { service, model } = await openShop();
    const context = model.createEntry("Products", {
      context: model.getContext("/Categories(1)"),
      batchGroupId: "now",
    })!;
    // The group "now" does not wait for a submission, yet the name is set in the same task and has
    // to be in the POST. The later submission must not send it again as a MERGE.
    model.setProperty("Name", "Tea", context);
    await idle(model);
    await submit(model);
    expect(writesOf(service).map(lineOf)).toEqual(["POST Categories(1)/Products"]);
    // The entry is created through the category, but its key is the one of its own entity set.
    expect([context.getPath(), namesIn(service)[5]]).toEqual(["/Products(6)", "Tea"]);
  });

  test("finds its key in the location of an answer without content", async () => {
    const { service, model } = await openShop();
    const context = model.createEntry("/Products")!;
    model.setProperty("Name", "Tea", context);
    // There is no body to take the key or the values from. The key comes from the header, and the
    // name from what the entry was sent with.
    service.fault({ match: "POST Products", status: 204, headers: { Location: `${service.url}/Products(9)` } });
    await submit(model);
    expect([context.getPath(), context.getProperty("Name"), model.hasPendingChanges()]).toEqual([
      "/Products(9)",
      "Tea",
      false,
    ]);
  });

  test("can be withdrawn before it is sent, and after a refusal", async () => {
    const { service, model } = await openShopWith("/Products(1)");
    const error = vi.fn();
    const refused = model.createEntry("/Products", { properties: { Name: "" } });
    await submit(model);
    // The edit queues the refused entry for another attempt, which the withdrawal has to stop as
    // well.
    model.setProperty("Name", "Tea", refused);
    // The last context belongs to an entity that the service has. It was not created here, so the
    // call must leave it in the cache.
    for (const context of [refused, model.createEntry("/Products", { error }), model.getContext("/Products(1)")]) {
      model.deleteCreatedEntry(context);
    }
    await submit(model);
    // The one write is the refused POST from the beginning. Neither withdrawn entry is sent by the
    // last submission.
    expect([writesOf(service).length, Object.keys(model.oData), model.hasPendingChanges()]).toEqual([
      1,
      ["Products(1)"],
      false,
    ]);
    // The entry that was never sent still gets an outcome: its error callback is told once of an
    // abort.
    expect(error.mock.calls).toMatchObject([[{ statusText: "abort" }, true]]);
  });
});
