/*
 * Checks how submitted edits behave when saves overlap, fail, are aborted or meet changes made by
 * others. The tests edit cached entries through the model or a bound control, submit, wait with
 * `idle`, and then compare the rows of the service with what the model still holds as pending. The
 * first block repeats this for each way of sending. ETags are switched on where an edit has to be
 * tied to the version it was based on.
 */
import { describe, expect, it, vi } from "vitest";
import { linesOf, MODES, writesOf } from "../../../../test/support/odata";
import { logged, owned } from "../../../../test/support/stage";
import Input from "../../../m/input/Input";
import Label from "../../../m/text/Label";
import { idle, load, openShop } from "./fixtures/shop";

describe.each(MODES)("saves $mode", (settings) => {
  // All saves of a test share the two callbacks, so their call counts add up. `save` submits
  // everything that is pending, not just the values passed in, which makes `save({})` a plain
  // submit.
  async function openProduct() {
    logged("error");
    const { model, service } = openShop(settings, { etags: true });
    await load(model, "/Products(1)?$expand=Supplier");
    const [success, error] = [vi.fn(), vi.fn()];
    function save(values: Record<string, unknown>) {
      for (const [name, value] of Object.entries(values)) model.setProperty(`/Products(1)/${name}`, value);
      return model.submitChanges(success, error);
    }
    return { model, service, success, error, save };
  }

  it("send each value once, in order, and nothing that was typed after the submit", async () => {
    const { model, service, success, error, save } = await openProduct();
    save({ Name: "First" });
    // `First` is already under way, so there is nothing to send.
    expect(save({})).toBeUndefined();
    save({ Name: "Second" });
    model.setProperty("/Products(1)/Name", "Unsent");
    await idle(model);

    const sent = writesOf(service).map(({ headers, body }) => `${headers["if-match"]} ${JSON.parse(body).Name}`);
    // The second save must wait for the first, since its ETag `W/"1"` exists only once the first
    // has been answered.
    expect(sent).toEqual(['W/"0" First', 'W/"1" Second']);
    expect([success.mock.calls.length, error.mock.calls.length]).toEqual([2, 0]);
    expect(model.getProperty("/Products(1)/Name")).toBe("Unsent");
  });

  it("let a correction take along what was refused with the mistake", async () => {
    const { model, service, success, error, save } = await openProduct();
    save({ Name: "", Weight: 7 });
    // The weight was valid but was refused along with the empty name. It has to travel again here
    // although only the name is passed.
    save({ Name: "Axe" });
    await idle(model);

    expect(service.rows("Products")[0]).toMatchObject({ Name: "Axe", Weight: 7 });
    expect([success.mock.calls.length, error.mock.calls.length, model.hasPendingChanges()]).toEqual([1, 1, false]);
  });

  it("stay pending when they are aborted while they wait", async () => {
    const { model, service, error, save } = await openProduct();
    save({ Name: "First" });
    model.createEntry("/Products", { Name: "New" });
    model.setUseBatch(true);
    // This save waits behind `First`, so aborting it keeps both the second name and the new entry
    // from being sent. One write and one error remain.
    save({ Name: "Second" })?.abort();
    await idle(model);
    expect([writesOf(service).length, error.mock.calls]).toEqual([1, [[{ message: "Request aborted" }]]]);

    save({});
    await idle(model);
    // Both aborted changes were still pending, so an empty save delivers them.
    expect(service.rows("Products")).toMatchObject([{ Name: "Second" }, {}, {}, {}, {}, { Name: "New" }]);
  });

  it("do not let the user's own update hide another user's change", async () => {
    const { model, service, error, save } = await openProduct();
    model.setProperty("/Products(1)/Name", "Mine");
    service.change("Products(1)", { Name: "Theirs" });
    await load(model, "/Products(1)");
    // The user's own update gives the product yet another version. If the pending edit took over
    // that version, or the reloaded one, it would overwrite `Theirs` instead of being refused.
    model.update("/Products(1)", { Weight: 2 }, { merge: true });
    save({});
    await idle(model);

    expect(error.mock.calls).toMatchObject([[{ response: { statusCode: 412 } }]]);
  });

  it("leave the members of a complex value that were not edited as they were last read", async () => {
    const { model, service, save } = await openProduct();
    const supplier = model.createKey("Suppliers", { ID: "O'Neil & Co" })!;
    // Only `Street` is edited. `Lat` has to follow the later reload, because sending the value
    // from the time of the edit would undo the 9 set by the service.
    model.setProperty(`/${supplier}/StreetAddress/Street`, "2 Dock Lane");
    model.update(`/${supplier}`, { Name: "Neil" }, { merge: true });
    service.change("Suppliers('O''Neil & Co')", { StreetAddress: { Street: "1 Quay Road", Geo: { Lat: 9 } } });
    await load(model, `/${supplier}`);
    save({});
    await idle(model);

    expect(service.rows("Suppliers")[0].StreetAddress).toMatchObject({ Street: "2 Dock Lane", Geo: { Lat: 9 } });
  });

  it.each(["/Products", "/Categories(1)/Products"])("keep a form on the path of an entry made in %s", async (path) => {
    const { model, service } = openShop(settings);
    const context = model.createEntry(path, { Name: "Saw" })!;
    const temporaryPath = context.getPath();
    // The input depends on an element binding and the label on an absolute path. Both use the
    // temporary path and must go on working once the entity has its real key.
    const field = owned(new Input({ value: "{Name}" }).setModel(model).bindElement(temporaryPath));
    const label = owned(new Label({ text: { path: `${temporaryPath}/Name` } }).setModel(model));
    expect([field.getValue(), label.getText()]).toEqual(["Saw", "Saw"]);

    model.submitChanges();
    // Typed while the creation is under way, so the second submit has to reach the entity that the
    // first one creates.
    field.setValue("Hacksaw");
    model.submitChanges();
    await idle(model);
    // The entry is no longer a created one, so this must have no effect: the row and the context
    // both survive.
    model.deleteCreatedEntry(context);
    expect([service.rows("Products").at(-1)?.Name, context.getProperty("ID")]).toEqual(["Hacksaw", 6]);

    service.change("Products(6)", { Name: "Fretsaw" });
    model.refresh();
    await idle(model);
    expect([field.getValue(), label.getText()]).toEqual(["Fretsaw", "Fretsaw"]);
    // Temporary keys contain `id-`, and the service must not be asked for one.
    expect(linesOf(service).join()).not.toContain("id-");
  });
});

it("bases an edit on an ETag that came only as a header", async () => {
  logged("error");
  const { model, service } = openShop({}, { etags: true });
  const body = JSON.stringify({ d: { __metadata: { uri: "Products(1)" }, Name: "Old" } });
  // The body has no ETag in its metadata, so the header is the only source for the version.
  service.fault({ match: "GET Products(1)", body, headers: { ETag: 'W/"0"' } });
  await load(model, "/Products(1)");
  service.change("Products(1)", { Name: "Theirs" });
  model.setProperty("/Products(1)/Name", "Mine");
  model.submitChanges();
  await idle(model);

  // The save was refused as outdated, which shows that it carried the version from the header.
  expect([service.rows("Products")[0].Name, model.hasPendingChanges()]).toEqual(["Theirs", true]);
});

it("finds a created entity by the Location header of an answer without a body", async () => {
  const { model, service } = openShop();
  // With no body to read, the key can come only from the header, and the name has to be kept from
  // the entry itself.
  service.fault({ match: "POST Products", status: 204, headers: { Location: `${service.url}/Products(9)` } });
  const context = model.createEntry("/Products", { Name: "Saw" })!;
  model.submitChanges();
  await idle(model);

  expect([context.getPath(), context.getProperty("Name")]).toEqual(["/Products(9)", "Saw"]);
});

it("runs a formatter of a whole entry when a refresh changes the entry, and only then", async () => {
  const { model, service } = openShop();
  const formatter = vi.fn((product?: { Name: string }) => product?.Name);
  // The empty path hands the formatter the whole entry, so a comparison of single properties
  // cannot tell whether it has to run.
  const label = owned(new Label({ text: { path: "", formatter } }).setModel(model).bindElement("/Products(1)"));
  await idle(model);
  service.change("Products(1)", { Name: "Axe" });
  formatter.mockClear();
  // The first refresh brings `Axe` and runs the formatter. The second brings equal data and must
  // not run it again.
  for (const _ of [1, 2]) {
    model.refresh();
    await idle(model);
  }
  expect([label.getText(), formatter.mock.calls.length]).toEqual(["Axe", 1]);
});
