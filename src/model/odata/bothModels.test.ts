/*
 * Runs one suite of tests against both OData models, so that what it states holds for the two
 * generations alike. `open` starts a service, builds the model on it and waits for its metadata; a
 * test then binds controls, prepares failures or changes rows behind the model's back, and
 * compares fields, stored rows and sent requests. The order of steps carries the meaning: a
 * prepared answer has to be in place before the request it is meant for, `idle` waits until the
 * model's requests have settled, and `until` stops at a point while some are still open.
 */
import { describe, expect, it, vi } from "vitest";
import type { ServiceOptions } from "../../../test/services/odata/protocol";
import { linesOf, MODES, requestsOf, startService, until } from "../../../test/support/odata";
import { click, keys } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import Item from "../../core/items/Item";
import { getCore } from "../../kit/core";
import { sjax } from "../../kit/http";
import Input from "../../m/input/Input";
import CustomListItem from "../../m/list/items/CustomListItem";
import StandardListItem from "../../m/list/items/StandardListItem";
import List from "../../m/list/List";
import Select from "../../m/select/Select";
import TextArea from "../../m/textArea/TextArea";
import Filter from "../Filter";
import type Message from "../message/Message";
import Sorter from "../Sorter";
import { idle as firstIdle } from "./v1/fixtures/shop";
import type FirstListBinding from "./v1/ODataListBinding";
import FirstModel from "./v1/ODataModel";
import { idle as secondIdle } from "./v2/fixtures/shop";
import SecondModel from "./v2/ODataModel";

const listOf = (path: string) =>
  owned(new List({ items: { path, template: new StandardListItem({ title: "{ID}" }) } }));
/**
 * Without an argument `join` separates by commas, so rows 2 and 4 give "2,4" and a list without
 * rows gives an empty string. One comparison thus covers both membership and order.
 */
const idsOf = (list: List) => (list.getItems() as StandardListItem[]).map((item) => item.getTitle()).join();
const nameField = () => owned(new Input({ value: "{Name}" }));

/**
 * Called at the start of a test that provokes refusals, conflicts or outages, before its first
 * request goes out.
 */
function expectFailures(): void {
  logged("error");
  logged("fatal");
}

// Only the class reaches the tests; the generation just names the suite. Where the two classes
// want different arguments, a test asks `model instanceof FirstModel`.
describe.each([
  { generation: "first", Model: FirstModel },
  { generation: "second", Model: SecondModel },
])("the model of the $generation generation", ({ Model }) => {
  // The metadata is awaited here, so tests can create keys and entries synchronously right after
  // `open`. A test that needs ETags, tokens, short pages or other metadata passes them as options
  // of the service.
  async function open(settings: { useBatch: boolean }, options?: ServiceOptions) {
    const service = startService(options);
    const model = owned(new Model(service.url, settings));
    // Has to come before any control is bound: with one-way bindings, `setValue` and typing would
    // never become pending changes of the model.
    model.setDefaultBindingMode("TwoWay");
    await model.oMetadata.loaded();
    const idle = () => (model instanceof FirstModel ? firstIdle(model) : secondIdle(model));
    // Resolves when the traffic has settled, whether or not the service has accepted the changes.
    // Tests therefore look at the stored rows, the field or `hasPendingChanges` afterwards.
    const save = () => {
      model.submitChanges();
      return idle();
    };
    return { service, model, idle, save };
  }

  /** Begins to type in a row of a list of products. */
  async function typeInRow(index: number, { growing = true, countMode = "Request" }, options?: ServiceOptions) {
    const shop = await open({ useBatch: false }, options);
    const template = new CustomListItem({ content: [new Input({ value: "{Name}" })] });
    const items = { path: "/Products", parameters: { countMode }, template };
    const list = render(new List({ growing, growingThreshold: 4, items }).setModel(shop.model));
    await shop.idle();
    // The threshold is 4 and the service has five products, so a growing list needs a second page
    // before row index 4 exists. A list that doesn't grow may have no delegate, hence the optional
    // call.
    list._oGrowingDelegate?.requestNewPage();
    await shop.idle();
    // The rows must be in the DOM before one of them can be clicked.
    flush();
    await click((list.getItems()[index] as CustomListItem).getContent()[0]);
    // The text is left without Enter, so the model doesn't know it yet. The caller disturbs the
    // list first and then ends the edit with "{Enter}".
    await keys("x");
    // Reads the names from the model, not from the inputs. Typed text shows up here only after it
    // has been committed, which proves that the row still writes to the right entity.
    const names = () => list.getItems().map((row) => row.getBindingContext()?.getProperty("Name"));
    return { ...shop, binding: list.getBinding("items") as FirstListBinding, names };
  }

  it("knows inherited properties, types named through an alias, and long paths", async () => {
    logged("error");
    const kennel = sjax({ url: "/files/src/model/odata/fixtures/kennel.xml", dataType: "text" }).data;
    const { service, model } = await open({ useBatch: false }, { metadata: String(kennel) });
    // All three filters get the same value "1". The literal has to follow the type found at the
    // end of each path: quoted for the names, `1M` for the area, also after two steps through
    // `Mother` and one into `Home`.
    const filters = ["Name", "Home/Area", "Mother/Mother/Home/Town"].map((path) => new Filter(path, "EQ", "1"));
    // The promise's resolve function is passed as `error`, so the test goes on once the read has
    // failed. What counts is the request line, not the answer.
    await new Promise((error) => model.read("/Dogs", { filters, error }));
    expect(linesOf(service)).toEqual([
      "GET Dogs?$filter=Name eq '1' and Home/Area eq 1M and Mother/Mother/Home/Town eq '1'",
    ]);

    expect(model.createKey("Dogs", { Name: "Rex" })).toBe("Dogs('Rex')");
    expect(model.oMetadata._getEntitySetByPath("/Dogs('Rex')/Mother")?.name).toBe("Dogs");
    expect(model.createEntry("/Dogs")?.getObject()).toStrictEqual(
      expect.objectContaining({
        Name: undefined,
        Home: { Area: undefined, Town: undefined },
        __metadata: expect.objectContaining({ type: "my.kennel.Dog" }),
      }),
    );
    // The path below asks with `##` for metadata of a property instead of its value, so the meta
    // model is awaited first.
    await model.getMetaModel().loaded();
    expect(model.getProperty("/Dogs('Rex')/Mother/Name/##maxLength")).toBe("20");
  });

  it.each(MODES)("shows the present members of an expanded collection on returning to it, $mode", async (settings) => {
    const { model, idle } = await open(settings);
    const list = listOf("Products");
    async function visit(category: number): Promise<string> {
      // Lets a create or an update that was started between two visits finish, so that the
      // expansion read next already contains its effect. The second wait is for that expansion.
      await idle();
      list.setModel(model).bindElement(`/Categories(${category})`, { expand: "Products" });
      await idle();
      return idsOf(list);
    }

    expect([await visit(2), await visit(1)]).toEqual(["2,4", "1,3,5"]);
    model.create("/Products", { Name: "Saw", CategoryID: 1 });
    // Category 1 was shown before with 1,3,5. Reusing that expansion as it stands would leave out
    // the new product 6.
    expect([await visit(2), await visit(1)]).toEqual(["2,4", "1,3,5,6"]);
    model.update("/Products(3)", { CategoryID: 2 }, { merge: true });
    // Moving product 3 has to show on both sides: it joins 2,4 and leaves 1,5,6.
    expect([await visit(2), await visit(1)]).toEqual(["2,3,4", "1,5,6"]);
  });

  it.each(MODES)("keeps a form on a created entry's path through refreshes, $mode", async (settings) => {
    const { service, model, idle } = await open(settings);
    const path = model.createEntry("/Products")!.getPath();
    const field = nameField().setModel(model).bindElement(path);
    field.setValue("Saw");
    // Comes before the save on purpose: a refresh must neither discard the entry, which exists
    // only in the model, nor ask the service for it.
    model.refresh();
    model.submitChanges();
    await idle();
    expect(field.getValue()).toBe("Saw");

    // The service now knows the entry as `Products(6)`, while the field is still bound to the path
    // it had before the save. A refresh has to bring the stored value to that older path.
    service.change("Products(6)", { Name: "Fretsaw" });
    model.refresh();
    await idle();
    // The second value collects request lines that contain the temporary key. There must be none,
    // since the service couldn't resolve it.
    expect([field.getValue(), linesOf(service).filter((line) => line.includes("id-"))]).toEqual(["Fretsaw", []]);
  });

  // Each row gives the parameters of the form, those of the table, and the one request that may
  // follow the master's own. A form that expands reads the category again; otherwise the table
  // reads the collection, limited to the columns it selects.
  it.each([
    ["the form expands", { expand: "Products" }, {}, "GET Categories(1)?$expand=Products"],
    [
      "the table selects",
      undefined,
      { select: "ID,Price" },
      "GET Categories(1)/Products?$skip=0&$top=100&$select=ID,Price",
    ],
    ["the table shows", undefined, {}, "GET Categories(1)/Products?$skip=0&$top=100"],
  ])("reads what a master list has left out of an expansion and %s", async (_, form, table, request) => {
    const { service, model, idle } = await open({ useBatch: false });
    // The expansion brings the products with ID and Name only. Their Price is missing, so the
    // entries exist in the model but are not enough for the table below.
    const parameters = { expand: "Products", select: "ID,Name,Products/ID,Products/Name", countMode: "None" };
    const master = { path: "/Categories", parameters, template: new StandardListItem({ title: "{Name}" }) };
    render(new List({ items: master }).setModel(model));
    await idle();
    const template = new StandardListItem({ title: "{Name}", description: "{Price}" });
    const showPrices = async () => {
      const items = { path: "Products", parameters: { countMode: "None", ...table }, template: template.clone() };
      const details = render(new List({ items }).setModel(model).bindElement("/Categories(1)", form));
      const prices = () => (details.getItems() as StandardListItem[]).map((item) => item.getDescription());
      await expect.poll(prices).toEqual(["1234.50", "1236.50", "1238.50"]);
      await idle();
    };
    await showPrices();
    await showPrices();
    // The first line is the master's read and is cut off. Since `showPrices` ran twice, a single
    // remaining request means that the second table found the prices already loaded.
    expect(linesOf(service).slice(1)).toEqual([request]);
  });

  it("reads a collection itself if its expansion was cut short", async () => {
    const { service, model, idle } = await open({ useBatch: false });
    const entry = (key: string, values: object) => ({ __metadata: { uri: `${service.url}/${key}` }, ...values });
    // `__next` says that the expanded collection goes on. It holds product 1 alone, although the
    // category has 1, 3 and 5, so a list that took it for complete would show "1".
    const Products = { results: [entry("Products(1)", { ID: 1 })], __next: "Categories(1)/Products?$skiptoken=1" };
    const body = JSON.stringify({ d: entry("Categories(1)", { ID: 1, Name: "Food", Products }) });
    service.fault({ match: "$expand", status: 200, headers: { "Content-Type": "application/json" }, body });
    const list = listOf("Products").setModel(model).bindElement("/Categories(1)", { expand: "Products" });
    await idle();
    expect(idsOf(list)).toBe("1,3,5");
  });

  it.each(MODES)(
    "keeps the rows of a list when a refresh fails, but none of another context, $mode",
    async (settings) => {
      expectFailures();
      const { service, model, idle } = await open(settings);
      const list = listOf("Products").setModel(model).setBindingContext(model.getContext("/Categories(1)"));
      await idle();
      service.remove("Products(5)");
      // Two failures in a row, because the first must not leave a state in which the second
      // empties the list. Product 5 stays visible although it is gone, as no successful read has
      // said so yet.
      for (let failure = 0; failure < 2; failure++) {
        service.fault({ match: "$top", status: 503 });
        model.refresh();
        await idle();
        expect(idsOf(list)).toBe("1,3,5");
      }
      model.refresh();
      await idle();
      expect(idsOf(list)).toBe("1,3");

      service.fault({ match: "$top", status: 503 });
      // The rows on display belong to category 1. Keeping them after this failure would show them
      // under category 2, so here the list has to end up empty.
      list.setBindingContext(model.getContext("/Categories(2)"));
      await idle();
      expect(idsOf(list)).toBe("");
    },
  );

  it("keeps all pages of a list when the service goes down between two refreshes", async () => {
    expectFailures();
    const { service, model, idle } = await open({ useBatch: false });
    const template = new StandardListItem({ title: "{ID}" });
    const items = { path: "/Products", parameters: { countMode: "None" }, template };
    const list = owned(new List({ growing: true, growingThreshold: 2, items }).setModel(model));
    await idle();
    list._oGrowingDelegate?.requestNewPage();
    await idle();
    service.fault({ match: "$skip=2", delay: "until released" });
    const sentBefore = linesOf(service).length;
    model.refresh();
    // A list with two pages of two rows sends two requests per refresh. Waiting for both keeps the
    // 503 answers prepared next for the second refresh.
    await until(() => linesOf(service).length === sentBefore + 2);
    service.fault({ match: "$top", status: 503, times: 9 });
    model.refresh();
    await idle();
    // The answer from the first refresh arrives after the second refresh has failed. Neither the
    // failures nor this late half may shorten the list to fewer than its four rows.
    service.release();
    await idle();
    expect(idsOf(list)).toBe("1,2,3,4");
  });

  describe.each([{ growing: false }, { growing: true }])("in a list with growing: $growing", ({ growing }) => {
    it("leaves a row alone in which somebody types while a filter, a refresh and a sorter fail", async () => {
      expectFailures();
      const { service, model, idle, binding, names } = await typeInRow(3, { growing }, { pageSize: 2 });
      for (const change of [
        () => binding.filter(new Filter("ID", "GT", 1)),
        () => model.refresh(),
        () => binding.sort(new Sorter("ID", true)),
      ]) {
        // The service answers with two rows at a time, so the failure hits the continuation of a
        // read whose first part has succeeded. Rows rebuilt from that first part alone would take
        // the focused input away.
        service.fault({ match: "skip=2", status: 503 });
        change();
        await idle();
        // Goes to whatever has the focus. Three rounds add three letters after the "x", so "xyyyz"
        // at the end shows that the same input kept its focus and text throughout.
        await keys("y");
      }
      model.refresh();
      await idle();
      await keys("z{Enter}");
      // The reads of the filter and of the sorter failed, yet both settings still apply to the
      // later refresh: ID above 1 in descending order gives 5, 4, 3, 2.
      expect(names()).toEqual(["Product 5", "Product 4xyyyz", "Product 3", "Product 2"]);
    });

    it("leaves a row alone in which somebody types while a filter is half answered and another row changes", async () => {
      const { service, model, idle, binding, names } = await typeInRow(3, { growing }, { pageSize: 2 });
      service.fault({ match: "skip=2", delay: "until released" });
      const sentBefore = linesOf(service).length;
      binding.filter(new Filter("ID", "GT", 1));
      // Earlier reads have sent such lines too, so only those from `sentBefore` on count. At this
      // point the filter has its first two rows and waits for the rest.
      await until(() => linesOf(service).some((line, index) => index >= sentBefore && line.includes("skip=2")));
      // An edit of another row makes the bindings update while the filter is half answered. The
      // list must not take that moment to rebuild itself from the incomplete result.
      model.setProperty("/Products(2)/Name", "New");
      service.release();
      await idle();
      await keys("y{Enter}");
      expect(names()).toEqual(["New", "Product 3", "Product 4xy", "Product 5"]);
    });

    it("keeps a row in which somebody types when a list is sorted that others have added to", async () => {
      const { service, idle, binding, names } = await typeInRow(0, { growing });
      const headers = { "Content-Type": "application/json", Accept: "application/json" };
      // Posted past the model, which learns of product 900 only through the sorted read. In
      // descending order that gives 900, 5, 4, 3, 2, 1, so the row being typed in moves from the
      // first place to the sixth.
      await fetch(`${service.url}/Products`, { method: "POST", headers, body: JSON.stringify({ ID: 900 }) });
      binding.sort(new Sorter("ID", true));
      await idle();
      flush();
      await keys("y{Enter}");
      expect([names().length, names().at(-1)]).toEqual([6, "Product 1xy"]);
    });
  });

  it("keeps a row in which somebody types when an entry before it goes between two reads of a refresh", async () => {
    const { service, model, idle, names } = await typeInRow(4, { countMode: "None" });
    // The service makes up this answer on arrival and only holds it back, so it still contains
    // products 1 to 4. Once product 1 is removed, a read that skips four of the remaining 2 to 5
    // finds nothing. Product 5 is then in neither answer, and the list must keep it nevertheless.
    service.fault({ match: "$skip=0", delay: "until released" });
    const sentBefore = linesOf(service).length;
    model.refresh();
    await until(() => linesOf(service).length > sentBefore);
    service.remove("Products(1)");
    service.release();
    await idle();
    await keys("y{Enter}");
    expect(names()).toEqual(["Product 2", "Product 3", "Product 4", "Product 5xy"]);
  });

  it("reads a list again when it is sorted after a failed load", async () => {
    expectFailures();
    const { service, model, idle } = await open({ useBatch: false });
    service.fault({ match: "$top", status: 503 });
    const list = listOf("/Products").setModel(model);
    await idle();
    expect(idsOf(list)).toBe("");
    // There are no rows to reorder after the failed load, so only a new read can fill the list.
    (list.getBinding("items") as FirstListBinding).sort(new Sorter("ID", true));
    await idle();
    expect(idsOf(list)).toBe("5,4,3,2,1");
  });

  it.each(MODES)("takes a refusal off its field when the edit is reset or corrected, $mode", async (settings) => {
    expectFailures();
    const { model, idle, save } = await open(settings);
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await idle();
    // The two ways out of a refusal: giving the edit up, or typing another value. The state is
    // compared directly after each, without waiting, so it has to clear before any new save.
    for (const resolve of [() => model.resetChanges(), () => field.setValue("Tea")]) {
      field.setValue("");
      await save();
      expect(field.getValueState()).toBe("Error");
      resolve();
      expect(field.getValueState()).toBe("None");
    }
  });

  it.each(MODES)(
    "shows the refusal of a new entry on its field, and forgets it with the entry, $mode",
    async (settings) => {
      expectFailures();
      const { model, save } = await open(settings);
      const context = model.createEntry("/Products");
      const field = nameField().setModel(model).setBindingContext(context);
      model.setProperty("Name", "", context);
      await save();
      expect(field.getValueState()).toBe("Error");
      model.deleteCreatedEntry(context);
      // The message must go together with the entry. Otherwise it would stay in the message model
      // for a path that no longer exists.
      expect(getCore().getMessageManager().getMessageModel().getData()).toEqual([]);
    },
  );

  it.each([false, true])("puts the refusal of a change set to the entry that was meant, ETags: %s", async (etags) => {
    expectFailures();
    const { service, model, idle, save } = await open({ useBatch: true }, { etags });
    const fields = [1, 2, 3].map((id) => nameField().setModel(model).bindElement(`/Products(${id})`));
    await idle();
    // Changes one property each of products 1, 2 and 3, and has the service refuse the one of
    // product 2. `also` decides whether product 1 changes its Price or its Name, and so whether
    // the target "Name" is ambiguous.
    const saveRefused = async (also: string, error: object) => {
      const headers = { "Content-Type": "application/json" };
      const body = JSON.stringify({ error: { message: "Not saved", ...error } });
      service.fault({ match: "MERGE Products(2)", status: 400, headers, body });
      for (const path of [`(1)/${also}`, "(2)/Name", "(3)/Price"]) model.setProperty(`/Products${path}`, "7");
      await save();
    };
    const statesOf = () => fields.map((field) => field.getValueState());

    await saveRefused("Price", { target: "Name" });
    // Products 1 and 3 have changed only their Price, so a target of "Name" can mean product 2
    // alone.
    expect(statesOf()).toEqual(["None", "Error", "None"]);
    model.resetChanges();

    // The detail names the entity along with the property, so it reaches the second field even
    // though product 1 has changed its Name as well.
    const errordetails = [{ message: "Too short", propertyref: "/Products(2)/Name", severity: "error" }];
    await saveRefused("Name", { innererror: { errordetails } });
    expect(statesOf()).toEqual(["None", "Error", "None"]);
    const messages: Message[] = getCore().getMessageManager().getMessageModel().getData();
    // The outer message names no property and is attached to the entity; the detail is attached to
    // the property.
    expect(new Set(messages.map((message) => message.getTarget()))).toEqual(
      new Set(["/Products(2)/", "/Products(2)/Name"]),
    );
    model.resetChanges();

    await saveRefused("Name", { target: "Name" });
    // Both names were changed and the target doesn't say whose is meant, so both fields show the
    // error. Editing either one then has to clear it from both, or a field that was never wrong
    // would stay red.
    expect(statesOf()).toEqual(["Error", "Error", "None"]);
    model.setProperty("/Products(2)/Name", "Tea");
    expect(statesOf()).toEqual(["None", "None", "None"]);
  });

  it("fetches the token again after a save that was tried offline", async () => {
    expectFailures();
    const { service, model, idle, save } = await open({ useBatch: false }, { token: true });
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await idle();
    field.setValue("Tea");
    // A request line such as "GET Products(1)" has a space after its method, so the next two
    // requests fail whatever they ask for.
    service.fault({ match: " ", status: 503, times: 2 });
    await save();
    // The edit is still pending after the first save. This one can write only if the model asks
    // for a token again instead of going by the failed attempt.
    await save();
    expect(service.rows("Products")[0].Name).toBe("Tea");
  });

  it.each(["during", "after"])("uses the ETag that only the reload brings, for a save %s that reload", async (when) => {
    const { service, model, idle, save } = await open({ useBatch: false }, { etags: true });
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await idle();
    // Meant for the save: success, but without an ETag. The answer is given in place of the
    // service's own, so the test stores "Tea" itself below, and only the held reload can tell the
    // ETag that goes with it.
    service.fault({ match: "Products(1)", status: 204 });
    service.fault({ match: "GET Products(1)", delay: "until released" });
    field.setValue("Tea");
    service.change("Products(1)", { Name: "Tea" });
    model.submitChanges();
    // The three requests are the first read, the save and the reload that follows it.
    await until(() => linesOf(service).length === 3);
    field.setValue("Coffee");
    // This save is asked for before the current ETag is known. It has to wait for the reload,
    // because the ETag of the first read belongs to a version that is no longer stored.
    if (when === "during") model.submitChanges();
    service.release();
    await idle();
    if (when === "after") await save();
    expect(service.rows("Products")[0].Name).toBe("Coffee");
  });

  it.each(MODES.flatMap((settings) => ([true, "header", "body"] as const).map((etags) => ({ ...settings, etags }))))(
    "reports a conflict however often the entity is read meanwhile, $mode, ETags in: $etags",
    async ({ useBatch, etags }) => {
      expectFailures();
      const { service, model, idle, save } = await open({ useBatch }, { etags });
      const field = nameField().setModel(model).bindElement("/Products(1)");
      await idle();
      // In the first round somebody changes another field, so the edit of the name may be saved.
      // In the second they change the name itself, so the save has to be refused and the edit
      // stays pending.
      for (const [theirs, saved] of [[{ SupplierID: "Theirs" }, true] as const, [{ Name: "Theirs" }, false] as const]) {
        field.setValue(`Mine ${saved}`);
        service.change("Products(1)", theirs);
        // Each refresh brings the newest ETag. If the model simply sent the last one it has read,
        // the save in the second round would overwrite the other user's name.
        for (let read = 0; read < 2; read++) {
          model.refresh();
          await idle();
        }
        await save();
        expect([field.getValue(), model.hasPendingChanges()]).toEqual([`Mine ${saved}`, !saved]);
      }
      expect(service.rows("Products")[0]).toMatchObject({ Name: "Theirs", SupplierID: "Theirs" });

      model.resetChanges();
      // Giving up the edit uncovers the value that the refreshes have read underneath it.
      expect(field.getValue()).toBe("Theirs");
    },
  );

  it.each(MODES)(
    "shows what has refused an edit once that is given up, and saves the next, $mode",
    async (settings) => {
      expectFailures();
      const { service, model, idle, save } = await open(settings, { etags: true });
      // Without the automatic reload, the value shown after the reset has to come from how the
      // model deals with the refusal.
      model.setRefreshAfterChange(false);
      const field = nameField().setModel(model).bindElement("/Products(1)");
      await idle();
      for (const theirs of ["before the reset", "after it"]) {
        field.setValue("Mine");
        service.change("Products(1)", { Name: theirs });
        const { length } = linesOf(service);
        if (theirs === "after it") service.fault({ match: "", delay: "until released" });
        const answered = save();
        await until(() => linesOf(service).length > length);
        // In the first round the refusal has arrived before the reset; in the second the reset
        // happens while the request is still held. Both orders have to end with the other user's
        // value and nothing pending.
        if (theirs === "before the reset") await answered;
        model.resetChanges();
        service.release();
        await idle();
        expect([field.getValue(), model.hasPendingChanges()]).toEqual([theirs, false]);
      }
      const { length } = linesOf(service);
      field.setValue("Ours");
      await save();
      // A single MERGE and no read before it: after the conflicts the model already holds the
      // current ETag.
      expect([service.rows("Products")[0].Name, linesOf(service).slice(length)]).toEqual([
        "Ours",
        ["MERGE Products(1)"],
      ]);
    },
  );

  it.each(
    MODES.flatMap((settings) => [
      { ...settings, property: "Price", typed: "17.5", stored: "17.50", next: "18.5" },
      { ...settings, property: "Name", typed: " fine tea", stored: "FINE TEA", next: "coffee" },
    ]),
  )("tells what the service makes of a saved $property from somebody else's change, $mode", async (given) => {
    expectFailures();
    const { property, typed, stored, next, ...settings } = given;
    const { service, model, idle, save } = await open(settings, { etags: "body" });
    model.setRefreshAfterChange(false);
    const field = owned(new Input({ value: `{${property}}` }))
      .setModel(model)
      .bindElement("/Products(1)");
    // Stores `present` behind the model's back, reads it, and then tries to save the pending edit.
    // The result is the value that has won.
    const saveOver = async (present: string) => {
      service.change("Products(1)", { [property]: present });
      model.refresh();
      await idle();
      await save();
      return service.rows("Products")[0][property];
    };
    await idle();
    field.setValue(typed);
    await save();
    field.setValue(next);
    // `stored` is the saved value in another form, as 17.50 is for 17.5. That is no foreign
    // change, so the next edit must go through.
    expect(await saveOver(stored)).toBe(next);

    model.refresh();
    await idle();
    field.setValue(typed);
    // Changes the first "c" or ".5": "coffee" becomes "Coffee" and "18.5" becomes "18.6". Each is
    // close to what was saved last, yet counts as somebody else's value, and the edit must not
    // replace it.
    const theirs = next.replace("c", "C").replace(".5", ".6");
    expect(await saveOver(theirs)).toBe(theirs);
  });

  it.each(MODES)("reports a conflict over a value that arrived during the typing, $mode", async (settings) => {
    expectFailures();
    const { service, model, idle, save } = await open(settings, { etags: true });
    const field = render(nameField().setModel(model).bindElement("/Products(1)"));
    await idle();
    await click(field.getDomRef("inner"));
    await keys("Mine");
    service.change("Products(1)", { Name: "Theirs" });
    model.refresh();
    await idle();
    // Only now does the model get the edit, when it already holds "Theirs" with the matching ETag.
    // The conflict can be noticed only by what the field showed when the typing began.
    await keys("{Enter}");
    await save();
    expect([service.rows("Products")[0].Name, model.hasPendingChanges()]).toEqual(["Theirs", true]);
  });

  it.each(MODES)("reports a conflict although the entity had no ETag when it was edited, $mode", async (settings) => {
    expectFailures();
    const { service, model, idle, save } = await open(settings, { etags: "header" });
    const entry = {
      __metadata: { uri: `${service.url}/Products(1)`, type: "my.shop.Product" },
      ID: 1,
      Name: "Product 1",
    };
    const headers = { "Content-Type": "application/json" };
    // This entry carries no ETag, so the edit below starts from a version that the model can't
    // name.
    service.fault({ match: "$top", status: 200, headers, body: JSON.stringify({ d: { results: [entry] } }) });
    listOf("/Products").setModel(model);
    await idle();
    model.setProperty("/Products(1)/Name", "Mine");
    service.change("Products(1)", { Name: "Theirs" });
    // The last argument forces a read although the product is already loaded. It brings the first
    // ETag the model gets for it, which belongs to "Theirs"; sending that without comparing the
    // values would overwrite the other change.
    await new Promise((done) => model.createBindingContext("/Products(1)", null, {}, done, true));
    await save();
    expect([service.rows("Products")[0].Name, model.hasPendingChanges()]).toEqual(["Theirs", true]);
  });

  it.each(MODES)(
    "saves an edit at the second try if somebody else has changed other fields, $mode",
    async (settings) => {
      expectFailures();
      const { service, model, save } = await open(settings, { etags: true });
      await new Promise<unknown>((done) => model.createBindingContext("/Products(1)", done));
      model.setProperty("/Products(1)/Name", "Mine");
      service.change("Products(1)", { SupplierID: "Theirs" });
      await save();
      // The ETag is from before the foreign change, so the first try is refused. The second may
      // succeed because the edited name itself is untouched, and it must leave the other user's
      // `SupplierID` in place.
      expect([service.rows("Products")[0].Name, model.hasPendingChanges()]).toEqual(["Product 1", true]);
      model.submitChanges();
      await until(() => !model.hasPendingChanges());
      expect(service.rows("Products")[0]).toMatchObject({ Name: "Mine", SupplierID: "Theirs" });
    },
  );

  it.each([
    { etags: "body", meanwhile: "nothing" },
    { etags: "header", meanwhile: "another save" },
  ] as const)("reports a conflict that arose before a save was answered, with $meanwhile meanwhile", async (given) => {
    expectFailures();
    const { service, model, idle, save } = await open({ useBatch: false }, { etags: given.etags });
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await idle();
    field.setValue("First");
    service.fault({ match: "Products(1)", delay: "until released" });
    model.submitChanges();
    // The service stores the value at once and holds back only its answer, so the row tells when
    // the request has arrived.
    await until(() => service.rows("Products")[0].Name === "First");
    if (given.meanwhile === "another save") {
      // "*" matches any version. The update passes although the first save has already changed the
      // ETag and its answer is still open.
      const options = { merge: true, eTag: "*" };
      await new Promise((success) => model.update("/Products(1)", { SupplierID: "Mine" }, { ...options, success }));
    }
    service.change("Products(1)", { Name: "Theirs" });
    await new Promise((success) => model.read("/Products(1)", { success }));
    field.setValue("Second");
    // The late answer confirms "First", which "Theirs" has replaced since. It must not make the
    // model believe that "Second" was typed over the current version.
    service.release();
    await idle();
    await save();
    expect([service.rows("Products")[0].Name, model.hasPendingChanges()]).toEqual(["Theirs", true]);
  });

  it("reports a conflict with what is newer than the first read, though a save was answered before that", async () => {
    expectFailures();
    const { service, model, idle, save } = await open({ useBatch: false }, { etags: "header" });
    model.setRefreshAfterChange(false);
    service.fault({ match: "GET Products(1)", delay: "until released" });
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await until(() => linesOf(service).length === 1);
    // The held read already contains the old name. The update below is answered first and reports
    // an ETag newer than this change, so the model ends up with an old value and a new ETag.
    service.change("Products(1)", { Name: "Theirs" });
    await new Promise((success) => model.update("/Products(1)", { SupplierID: "Mine" }, { merge: true, success }));
    service.release();
    await idle();
    field.setValue("Mine");
    model.refresh();
    await idle();
    await save();
    expect([service.rows("Products")[0].Name, model.hasPendingChanges()]).toEqual(["Theirs", true]);
  });

  it("removes an entity whose own save is not answered yet, though it was edited over a value without an ETag", async () => {
    const { service, model, idle } = await open({ useBatch: false }, { etags: "header" });
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await idle();
    field.setValue("First");
    service.fault({ match: "Products(1)", delay: "until released" });
    model.submitChanges();
    await until(() => service.rows("Products")[0].Name === "First");
    // With ETags in headers only, the list brings product 1 without one. "Second" is then typed
    // over that value while the save of "First" is still unanswered, and the removal has to
    // succeed all the same.
    const list = listOf("/Products").setModel(model);
    await until(() => list.getItems().length === 5);
    field.setValue("Second");
    model.remove("/Products(1)");
    service.release();
    await idle();
    await until(() => service.rows("Products").length === 4);
  });

  it("goes on reporting a conflict when an earlier save is answered last", async () => {
    expectFailures();
    const { service, model, idle, save } = await open({ useBatch: false }, { etags: "header" });
    model.setRefreshAfterChange(false);
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await idle();
    const update = (Name: string, success?: () => void) =>
      model.update("/Products(1)", { Name }, { merge: true, async: true, eTag: "*", success });
    service.fault({ match: "Products(1)", delay: "until released" });
    update("First");
    await until(() => service.rows("Products")[0].Name === "First");
    // The second update overtakes the first, whose answer is still held. When that answer arrives
    // at last, its ETag is older than what the model has read by then.
    await new Promise<void>((done) => update("Second", done));
    field.setValue("Mine");
    service.change("Products(1)", { Name: "Theirs" });
    await new Promise((done) => model.createBindingContext("/Products(1)", null, {}, done, true));
    service.release();
    await idle();
    model.refresh();
    await idle();
    await save();
    expect([service.rows("Products")[0].Name, model.hasPendingChanges()]).toEqual(["Theirs", true]);
  });

  it("goes on reporting a conflict although a late answer has named the ETag of what the user has not seen", async () => {
    expectFailures();
    const { service, model, idle, save } = await open({ useBatch: false }, { etags: "header" });
    model.setRefreshAfterChange(false);
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await idle();
    // The save doesn't match the first of these two, so it takes the second; the read of the
    // refresh then finds the first.
    service.fault({ match: "GET Products(1)", delay: "until released" });
    service.fault({ match: "Products(1)", delay: "until released" });
    field.setValue("First");
    model.submitChanges();
    await until(() => service.rows("Products")[0].Name === "First");
    service.change("Products(1)", { Name: "Theirs" });
    model.refresh();
    await until(() => linesOf(service).length === 3);
    // Lets the answer to the save through before the read that followed it. The read is released
    // only after the edit has stopped being pending.
    service.releaseOldest();
    await until(() => !model.hasPendingChanges());
    service.release();
    await idle();
    // Tries twice, since a refusal must not teach the model an ETag with which the next save would
    // get through.
    for (const name of ["Second", "Third"]) {
      field.setValue(name);
      await save();
    }
    expect([service.rows("Products")[0].Name, model.hasPendingChanges()]).toEqual(["Theirs", true]);
  });

  it.each(MODES)("leaves alone what the user has not edited, even without ETags, $mode", async (settings) => {
    const { service, model, idle, save } = await open(settings);
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await idle();
    field.setValue("Mine");
    service.change("Products(1)", { SupplierID: "Theirs" });
    await save();
    // Without ETags the service can't notice an outdated write. The save must therefore send the
    // edited name alone, or it would put the old `SupplierID` back.
    expect(service.rows("Products")[0]).toMatchObject({ Name: "Mine", SupplierID: "Theirs" });
  });

  it.each(MODES)("does not let a partial read hide what it has not read, $mode", async (settings) => {
    expectFailures();
    const { service, model, idle, save } = await open(settings, { etags: true });
    const field = nameField().setModel(model).bindElement("/Products(1)");
    await idle();
    field.setValue("Mine");
    service.change("Products(1)", { Name: "Theirs" });
    const template = new StandardListItem({ title: "{ID}" });
    // This read brings the current ETag of product 1 but not its name. Taking the ETag as proof
    // that the known name is current would let the save overwrite "Theirs".
    owned(new List({ items: { path: "/Products", parameters: { select: "ID" }, template } }).setModel(model));
    await idle();
    await save();
    expect([service.rows("Products")[0].Name, model.hasPendingChanges()]).toEqual(["Theirs", true]);
  });

  it.each(MODES)(
    "keeps a form filled when its reload fails, and empties it when its entity is gone, $mode",
    async (settings) => {
      expectFailures();
      const { service, model, idle, save } = await open(settings);
      const field = nameField().setModel(model).bindElement("/Products(1)");
      await idle();
      field.setValue("Saved");
      // Both the save and the refresh read the product again, and both reads fail. The index is
      // part of the comparison only to tell which round has broken.
      for (const [index, act] of [save, () => model.refresh()].entries()) {
        service.fault({ match: "GET Products(1)", status: 503 });
        act();
        await idle();
        expect([index, field.getValue()]).toEqual([index, "Saved"]);
      }
      service.remove("Products(1)");
      model.refresh();
      await idle();
      expect(field.getValue()).toBe("");
    },
  );

  it("saves the other changes although somebody has removed an edited entity", async () => {
    expectFailures();
    const { service, model, idle, save } = await open({ useBatch: true });
    const fields = [1, 2, 3].map((id) => nameField().setModel(model).bindElement(`/Products(${id})`));
    await idle();
    service.remove("Products(1)");
    fields[0].setValue("Lost");
    fields[1].setValue("First");
    await save();
    await save();
    fields[2].setValue("Second");
    await save();
    // Product 1 is gone, so the rows begin with product 2. Its edit can never be saved and stays
    // pending, but must not hold back edits made before or after the failure.
    expect(service.rows("Products").map(({ Name }) => Name)).toEqual(["First", "Second", "Product 4", "Product 5"]);
    expect(model.hasPendingChanges()).toBe(true);
  });

  it.each(MODES)("sends a new entry again that was refused, though nobody has edited it, $mode", async (settings) => {
    expectFailures();
    const { service, model, save } = await open(settings);
    for (const Name of ["", "Saw"]) {
      if (model instanceof FirstModel) model.createEntry("/Products", { Name });
      else model.createEntry("/Products", { properties: { Name } });
    }
    await save();
    await save();
    // Skips the five products that were there from the start. Exactly one new row may follow:
    // "Saw" has to survive the refusal of its nameless neighbour, and two saves must not create it
    // twice.
    expect(service.rows("Products").slice(5)).toMatchObject([{ Name: "Saw" }]);
  });

  it("returns to one page when it is sorted and refreshed at once", async () => {
    const { model, idle } = await open({ useBatch: false });
    const items = { path: "/Products", template: new StandardListItem({ title: "{ID}" }) };
    const list = owned(new List({ growing: true, growingThreshold: 2, items }).setModel(model));
    await idle();
    list._oGrowingDelegate?.requestNewPage();
    await idle();
    expect(idsOf(list)).toBe("1,2,3,4");
    (list.getBinding("items") as FirstListBinding).sort(new Sorter("ID", true));
    // A refresh alone keeps the loaded pages, while sorting starts again with the first. Here
    // sorting has to win, so the list shows "5,4" and not four rows.
    model.refresh();
    await idle();
    expect(idsOf(list)).toBe("5,4");
  });

  it.each(MODES)("shows each entry once if others add or remove some between two pages, $mode", async (settings) => {
    const { service, model, idle } = await open(settings);
    const template = new CustomListItem({ content: [new Input({ value: "{Name}" })] });
    const items = { path: "/Products", sorter: new Sorter("Name"), template };
    const list = owned(new List({ growing: true, growingThreshold: 2, items }).setModel(model));
    render(list);
    await idle();
    const namesAfter = async (rowCount: number) => {
      list._oGrowingDelegate?.requestNewPage();
      await idle();
      await expect.poll(() => list.getItems().length).toBe(rowCount);
      return list.getItems().map((row) => row.getBindingContext()?.getProperty("Name"));
    };
    flush();
    const field = (list.getItems()[1] as CustomListItem).getContent()[0] as Input;
    await click(field);
    await keys("x");
    // "A" sorts to the front and pushes the others down by one. A next page that skips two rows
    // would begin with Product 2 again and never show "A".
    service.change("Products(5)", { Name: "A" });
    expect(await namesAfter(4)).toEqual(["A", "Product 1", "Product 2", "Product 3"]);
    // Now the rows move up. Skipping the four known ones would find nothing and leave out Product
    // 4, so the list has to notice that its earlier rows are outdated.
    service.remove("Products(1)");
    expect(await namesAfter(4)).toEqual(["A", "Product 2", "Product 3", "Product 4"]);

    await keys("y");
    // The row of Product 2 has changed its place twice. Its input must still be the same focused
    // element, or the "y" would have gone elsewhere.
    expect([field.getFocusDomRef(), field.getDomRef("inner")]).toEqual([
      document.activeElement,
      document.activeElement,
    ]);
    expect((document.activeElement as HTMLInputElement).value).toBe("Product 2xy");
  });

  it.each(MODES)("leaves a field in a form's list alone while the form is read again, $mode", async (settings) => {
    const { model, idle } = await open(settings);
    const template = new CustomListItem({ content: [new Input({ value: "{Name}" })] });
    const list = render(new List({ items: { path: "Products", template } }).setModel(model));
    list.bindElement("/Categories(1)", { expand: "Products" });
    await idle();
    flush();
    // Category 1 holds products 1, 3 and 5, so the second row is product 3.
    const field = (list.getItems()[1] as CustomListItem).getContent()[0] as Input;
    await click(field);
    await keys("x");
    model.refresh(true);
    await idle();
    await keys("y{Enter}");
    expect(model.getProperty("/Products(3)/Name")).toMatch(/xy/);
  });

  it("has a text area report what was typed before its form was read again", async () => {
    const { model, idle } = await open({ useBatch: true });
    const change = vi.fn();
    const field = render(new TextArea({ value: "{Name}", change }).setModel(model).bindElement("/Products(1)"));
    await idle();
    flush();
    await click(field);
    await keys("x");
    model.refresh(true);
    await idle();
    await keys("{Tab}");
    // The event has to fire once, on leaving the field, and with what was typed before the forced
    // refresh. The new read may neither swallow it nor put the old text back.
    expect([change.mock.calls.length, model.getProperty("/Products(1)/Name")]).toEqual([1, "Product 1x"]);
  });

  it("keeps the choices of a field and the pages of a list while they are read again", async () => {
    const { model, idle } = await open({ useBatch: false });
    const items = { path: "/Products", template: new Item({ key: "{ID}", text: "{Name}" }) };
    const select = owned(new Select({ selectedKey: "2", items }).setModel(model));
    const rows = { path: "/Products", template: new StandardListItem({ title: "{ID}" }) };
    const list = owned(new List({ growing: true, growingThreshold: 2, items: rows }).setModel(model));
    await idle();
    list._oGrowingDelegate?.requestNewPage();
    await idle();
    model.refresh();
    model.resetChanges();
    // Compared without waiting, while the reads of the refresh are still open. The choices and
    // both pages have to stay in place until the answers arrive.
    expect([select.getItems().length, select.getSelectedItem()?.getText()]).toEqual([5, "Product 2"]);
    expect(idsOf(list)).toBe("1,2,3,4");
    await idle();
    expect(idsOf(list)).toBe("1,2,3,4");
  });

  it("writes half an emoji as the replacement character", async () => {
    const { service, model } = await open({ useBatch: false });
    // Takes the first of the two UTF-16 units of the emoji. `encodeURIComponent` throws on such a
    // lone surrogate, so it has to be replaced before encoding; U+FFFD is EF BF BD in UTF-8.
    const half = "🙂".slice(0, 1);
    await new Promise((success) => model.callFunction("/FindProducts", { urlParameters: { text: half }, success }));
    await new Promise((success) => model.read("/Products", { urlParameters: { search: half }, success }));
    expect([...linesOf(service), model.createKey("Suppliers", { ID: half })]).toEqual([
      "GET FindProducts?text='\uFFFD'",
      "GET Products?search=\uFFFD",
      "Suppliers('%EF%BF%BD')",
    ]);
  });

  it.each(MODES)("finds an entity by a key that is encoded otherwise than the service's, $mode", async (settings) => {
    const { model, idle } = await open(settings);
    const list = listOf("/Suppliers").setModel(model);
    await idle();
    // Writes the key with a plain space and ampersand. The list must recognise its own row by it,
    // however the service has encoded the same key in its answer.
    model.remove("/Suppliers('O''Neil & Co')");
    await idle();
    expect(list.getItems()).toEqual([]);
  });

  it("keeps new entries apart, alive and away from the service until they are saved", async () => {
    const { service, model, idle, save } = await open({ useBatch: true });
    const properties = { Name: "New" };
    const fields = ["Toys", "Books"].map((name) => {
      const context =
        model instanceof FirstModel
          ? model.createEntry("/Categories", properties)
          : model.createEntry("/Categories", { properties });
      // A list below an entry that isn't saved yet has nothing to ask the service for. It is bound
      // here so that the empty request log further down covers that case as well.
      listOf("Products").setModel(model).setBindingContext(context);
      return { name, field: nameField().setModel(model).setBindingContext(context) };
    });
    // Forces an update and drops the loaded data. The two entries exist nowhere else, so they have
    // to be spared.
    model.refresh(true, true);
    await idle();
    for (const { name, field } of fields) field.setValue(name);
    expect([fields.map(({ field }) => field.getValue()), linesOf(service)]).toEqual([["Toys", "Books"], []]);
    await save();
    expect(service.rows("Categories").map(({ Name }) => Name)).toEqual(["Food", "Tools", "Toys", "Books"]);
  });

  it.each(MODES)("accepts plain text for a count and a raw value, $mode", async (settings) => {
    const { service, model } = await open(settings);
    service.fault({ match: "Name/$value", status: 200, body: "Axe" });
    // The extra parameter puts a query string after the path, so `$count` and `$value` have to be
    // recognised although the URL doesn't end with them.
    const read = (path: string) => new Promise((success) => model.read(path, { success, urlParameters: { a: 1 } }));

    expect([await read("/Products/$count"), await read("/Products(1)/Name/$value")]).toEqual(["5", "Axe"]);
    for (const { headers } of requestsOf(service)) expect(headers.accept).toBe("text/plain, */*;q=0.5");
  });
});
