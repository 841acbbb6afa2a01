/*
 * Drives rendered controls and the OData model together against a shop service, and checks both
 * what the user would see and what requests were sent. Every test opens its own shop, binds
 * controls to its model, and waits for the model to be idle before it edits, sorts, filters or
 * removes anything that must be loaded already. Edits reach the service through the model's
 * batches; the service can be told to fail, delay or change rows in between. Faults therefore have
 * to be set before the save that they are meant to hit.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { changesOf } from "../../../../test/support/bindings";
import { click, keys } from "../../../../test/support/input";
import { batchesOf, trafficOf, until, writesOf } from "../../../../test/support/odata";
import { flush, logged, owned, render } from "../../../../test/support/stage";
import App from "../../../m/navigation/App";
import Dialog from "../../../m/dialog/Dialog";
import Input from "../../../m/input/Input";
import StandardListItem from "../../../m/list/items/StandardListItem";
import List from "../../../m/list/List";
import InstanceManager from "../../../m/instanceManager/InstanceManager";
import MessageBox from "../../../m/messageBox/MessageBox";
import MessagePage from "../../../m/messagePage/MessagePage";
import Page from "../../../m/page/Page";
import SearchField from "../../../m/searchField/SearchField";
import Filter from "../../Filter";
import Sorter from "../../Sorter";
import { idle, openShop, submit } from "./fixtures/shop";
import type ODataListBinding from "./ODataListBinding";
import type ODataModel from "./ODataModel";

beforeEach(() => {
  logged("fatal");
  logged("error");
});

/**
 * The threshold is the page size that the list asks for, so it shows up as $top=200 in the
 * expected requests.
 */
function showList(model: ODataModel): List {
  const items = { path: "/Products", template: new StandardListItem({ title: "{Name}" }) };
  return render(
    new List({ growing: true, growingThreshold: 200, items }).setModel(model),
    "height: 300px; overflow: auto",
  );
}

const showField = (model: ODataModel) => render(new Input({ value: "{Name}" }).setModel(model));
const titlesOf = (list: List) => list.getItems().map((item) => (item as StandardListItem).getTitle());

async function type(field: Input | SearchField, text: string): Promise<void> {
  flush();
  await click(field.getFocusDomRef());
  // Selecting and deleting the old text first makes the new text replace it instead of being added
  // to it. Enter then commits the value of an input or starts the search of a search field.
  await keys(`{Control>}a{/Control}{Delete}${text}{Enter}`);
}

test("a growing list pages through the products and follows a search", { timeout: 60_000 }, async () => {
  const { service, model } = await openShop({}, { products: 500 });
  const search = render(new SearchField());
  const list = showList(model);
  const binding = list.getBinding("items") as ODataListBinding;
  search.attachSearch(() => binding.filter(new Filter("Name", "Contains", search.getValue())));
  await idle(model);
  // The count and the first page have to share one batch.
  expect(batchesOf(service)).toEqual([["GET Products/$count", "GET Products?$skip=0&$top=200"]]);

  // Two presses on the trigger finish the list: 200 + 200 gives 400, and the next page holds only
  // the 100 products that are left, so it ends at 500 and not at 600.
  for (const actual of [400, 500]) {
    flush();
    await click(list.getDomRef("trigger"));
    await expect.poll(() => list.getGrowingInfo(), { timeout: 10_000 }).toEqual({ actual, total: 500 });
  }
  expect(titlesOf(list).at(-1)).toBe("Product 500");

  await type(search, "t 49");
  // "t 49" includes the end of "Product", so the number must begin with 49: product 49 and
  // products 490 to 499 make 11, while 149 does not match.
  await expect.poll(() => list.getGrowingInfo(), { timeout: 10_000 }).toEqual({ actual: 11, total: 11 });
  expect(titlesOf(list).slice(0, 2)).toEqual(["Product 49", "Product 490"]);
});

test("a form is edited, reset, edited and saved in the batch that reloads the list", async () => {
  const { service, model } = await openShop({ defaultBindingMode: "TwoWay" }, { token: true, etags: true });
  // The form is bound before the list, which is why its read also comes first among the reloads
  // expected below.
  const field = showField(model).bindElement("/Products(2)");
  const list = showList(model);
  await idle(model);
  await type(field, "Dropped");
  model.resetChanges();
  expect(field.getValue()).toBe("Product 2");

  await type(field, "Tea");
  await submit(model);
  const reloads = ["GET Products(2)", "GET Products/$count", "GET Products?$skip=0&$top=200"];
  // Batch 0 was the first load, so the save is batch 1. The inner array is the change set; the
  // reads follow it, so that they return the data as saved.
  expect(batchesOf(service)[1]).toEqual([["MERGE Products(2)"], ...reloads]);
  expect([trafficOf(service)[1].headers["x-csrf-token"], writesOf(service)[0].headers["if-match"]]).toEqual([
    "token-1",
    'W/"0"',
  ]);
  expect([titlesOf(list)[1], model.hasPendingChanges()]).toEqual(["Tea", false]);

  const failed = vi.fn();
  model.attachRequestFailed((event) => failed(event.getParameter("response")));
  await type(field, "Coffee");
  // The row changes on the service after the model has read it, so the ETag that the save sends is
  // outdated and the answer is 412.
  service.change("Products(2)", { Weight: 3 });
  await submit(model);
  expect(failed.mock.calls).toMatchObject([[{ statusCode: 412 }]]);
  // A refused save must keep the user's edit, still pending, so that it can be sent again.
  expect([field.getValue(), model.hasPendingChanges()]).toEqual(["Coffee", true]);
});

test.each([503, 404])("a save that fails with %i leaves the form and the list as they were", async (status) => {
  const { service, model } = await openShop({ defaultBindingMode: "TwoWay" });
  const field = showField(model).bindElement("/Products(2)");
  const list = showList(model);
  await idle(model);
  await type(field, "Tea");
  // Taken after the edit but before the save, so the comparison below shows what the failure
  // itself does to the list.
  const shown = titlesOf(list);
  service.fault({ match: "$batch", status, times: 2 });
  await submit(model);
  expect([field.getValue(), titlesOf(list), list.getGrowingInfo()?.total]).toEqual(["Tea", shown, 5]);

  // Nobody edits this row in the model. Its new name can reach the list only by a reload, which
  // proves that the successful save reads the list again.
  service.change("Products(3)", { Name: "Coffee" });
  await submit(model);
  expect([titlesOf(list).slice(1, 3), model.hasPendingChanges()]).toEqual([["Tea", "Coffee"], false]);
});

test("a form that opens while a save fails still gets its data", async () => {
  const { service, model } = await openShop();
  service.fault({ match: "$batch", status: 503 });
  model.update("/Products(1)", { Name: "Tea" }, {});
  // Nothing is awaited since the update, so the form asks for its data before the save can have
  // been answered.
  const field = showField(model).bindElement("/Products(2)");
  await idle(model);
  // The form has its data although the batch failed, and the count of one shows that the update
  // was not sent again to get it.
  expect([field.getValue(), writesOf(service).length]).toEqual(["Product 2", 1]);
});

test("a new entry is refused with a message on its field alone, corrected and saved", async () => {
  const { service, model } = await openShop({ defaultBindingMode: "TwoWay" });
  const field = showField(model).setBindingContext(model.createEntry("/Products", { properties: { Name: "" } }));
  const savedWithIt = showField(model).bindElement("/Products(1)");
  const list = showList(model);
  await idle(model);
  // Puts a valid change to another entity into the same save, so that a message shown on the wrong
  // field would be noticed.
  model.setProperty("/Products(1)/Weight", 3);
  await submit(model);
  expect([field.getValueState(), field.getValueStateText()]).toEqual(["Error", "A product needs a name"]);
  expect(savedWithIt.getValueState()).toBe("None");

  await type(field, "Tea");
  await submit(model);
  expect([field.getValueState(), field.getValue(), field.getBindingContext()?.getPath()]).toEqual([
    "None",
    "Tea",
    "/Products(6)",
  ]);
  // The shop starts with five products. One more row, and one more title after the first five,
  // show that the corrected entry was created once, not twice.
  expect([titlesOf(list).slice(5), service.rows("Products").length]).toEqual([["Tea"], 6]);
});

test("a save that is repeated with a new token does not undo a later one", async () => {
  const { service, model } = await openShop({ defaultBindingMode: "TwoWay" }, { token: true });
  const field = showField(model).bindElement("/Products(1)");
  await idle(model);
  service.expireToken();
  service.fault({ match: "$batch", delay: "until released" });
  field.setValue("Tea");
  model.submitChanges();
  // The first load and the held save make two requests. Waiting for the second ensures that "Tea"
  // has left before the field changes again.
  await until(() => trafficOf(service).length === 2);
  field.setValue("Coffee");
  // Waits for this save alone, because the earlier one stays held until the release below. Only
  // then is the older save free to be repeated, with "Coffee" already stored.
  await new Promise((success) => model.submitChanges({ success }));
  service.release();
  await idle(model);
  expect([service.rows("Products")[0].Name, field.getValue()]).toEqual(["Coffee", "Coffee"]);
});

test("a list that is sorted while it loads still gets its count", async () => {
  const { model } = await openShop({}, { products: 210 });
  const list = showList(model);
  await idle(model);
  const binding = list.getBinding("items") as ODataListBinding;
  binding.refresh();
  // Follows the refresh without a wait, so the sort meets reads that are still under way. The
  // total of 210 must survive that, although only 200 items are loaded.
  binding.sort(new Sorter("ID", true));
  await idle(model);
  expect(list.getGrowingInfo()).toEqual({ actual: 200, total: 210 });
});

test("a list in the client mode follows changes to the entities that its filter hides", async () => {
  const { model } = await openShop({ defaultOperationMode: "Client" });
  const list = showList(model);
  await idle(model);
  const binding = list.getBinding("items") as ODataListBinding;
  binding.filter(new Filter("CategoryID", "EQ", 2));
  // Product 1 is hidden by the filter until this update moves it into category 2, where it joins
  // products 2 and 4.
  model.update("/Products(1)", { CategoryID: 2 }, {});
  await idle(model);
  expect(titlesOf(list)).toEqual(["Product 1", "Product 2", "Product 4"]);
});

test("a second save gets its ETag from the list's reload in the first, which it has superseded", async () => {
  const { service, model } = await openShop({}, { etags: true });
  showList(model);
  await idle(model);
  service.fault({ match: "MERGE", status: 204 });
  service.fault({ match: "$batch", delay: "until released" });
  // Gives the row a new ETag after the list has loaded. The name equals that of the first save, so
  // the reload shows no foreign change to the edited property.
  service.change("Products(1)", { Name: "Tea" });
  for (const name of ["Tea", "Coffee"]) {
    model.setProperty("/Products(1)/Name", name);
    model.submitChanges();
    // In the second round the count is already 1, so the loop ends with "Coffee" submitted while
    // the first save is still held.
    await until(() => writesOf(service).length === 1);
  }
  service.release();
  await idle(model);
  expect(service.rows("Products")[0].Name).toBe("Coffee");
});

/** Resolves when the application has been told that a removed entry is not found. */
function told(model: ODataModel): Promise<unknown> {
  // This input stays bound to the entry whatever the page does, so its change event marks the
  // moment to check the result. It must be bound before the removal starts.
  const other = render(new Input().setModel(model).bindElement("/Products(1)"));
  return new Promise((resolve) => other.getElementBinding()!.attachChange(resolve));
}

function leaveAfterMessage(leave: () => void): void {
  MessageBox.show("Deleted", { onClose: leave });
  const dialog = InstanceManager.getOpenDialogs()[0] as Dialog;
  // The button is pressed only once the dialog has opened; closing the message then runs `leave`.
  dialog.attachAfterOpen(() => dialog.getBeginButton()!.firePress());
}

test.each<[string, "list" | "page" | "notFound", (model: ODataModel, leave: () => void, page: Page) => void]>([
  ["stays", "notFound", (model) => model.remove("/Products(1)")],
  ["is left in answer to it", "list", (model, success) => model.remove("/Products(1)", { success })],
  [
    "is left once a promise is kept",
    "list",
    async (model, leave, page) => {
      // The code after the await runs later than the success callback itself, so the page is left
      // a little after the removal is reported.
      await new Promise((success) => model.remove("/Products(1)", { success }));
      if (page.getBindingContext()?.getPath() === "/Products(1)") leave();
    },
  ],
  [
    "is left after a message",
    "list",
    (model, leave) => model.remove("/Products(1)", { success: () => leaveAfterMessage(leave) }),
  ],
  [
    "is left when all is saved",
    "list",
    (model, success) => {
      // Deferring the group holds the removal back until the submit, so leaving depends on the
      // success of the whole batch and not on the removal's own callback.
      model.setDeferredBatchGroups(["deletions"]);
      model.remove("/Products(1)", { batchGroupId: "deletions" });
      model.submitChanges({ success });
    },
  ],
  [
    "was left before",
    "list",
    (model, leave) => {
      leave();
      model.remove("/Products(1)");
    },
  ],
  [
    "shows another entry by then",
    "page",
    (model, _, page) => model.remove("/Products(1)", { success: () => page.bindElement("/Products(2)") }),
  ],
])("only a page that stays says that its removed entry is not found: one that %s", async (_, shown, remove) => {
  const { model } = await openShop();
  const [list, page, notFound] = [new Page(), new Page(), new MessagePage()];
  const app = render(new App({ pages: [list, page, notFound] }).setModel(model), "height: 300px");
  page.bindElement("/Products(1)");
  const binding = page.getElementBinding()!;
  // Keeps hold of the page's first binding. If the page is bound to another entry later, a late
  // notice on the old binding would still navigate, and the test would fail.
  binding.attachChange(() => {
    if (!binding.getBoundContext()) app.to(notFound);
  });
  app.to(page, "show");
  await idle(model);
  const ended = told(model);
  remove(model, () => app.back(), page);
  await ended;
  expect(app.getCurrentPage()).toBe({ list, page, notFound }[shown]);
});

test("a dialog that closes with its entry's removal does not say that it is not found", async () => {
  const { model } = await openShop();
  const dialog = owned(new Dialog()).setModel(model).bindElement("/Products(1)").open();
  await idle(model);
  // Collected only after the first load, so any entry in it comes from the removal.
  const changes = changesOf(dialog.getElementBinding()!);
  const ended = told(model);
  model.remove("/Products(1)", { success: () => dialog.close() });
  await ended;
  expect(changes).toEqual([]);
});
