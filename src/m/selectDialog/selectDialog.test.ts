/*
 * Opens real dialogs, works them by click, key, finger or direct call, and checks what they report
 * and which rows they then show. Waiting is built on one pattern: a helper subscribes to an event,
 * triggers the action and only then awaits, so an event fired early is not lost. Expected rows are
 * compared as short texts such as "E0*", where the star marks a selected item. The cases run from
 * plain lists over JSON data through slow and OData models to phone frames, tables and bound
 * selections. Several of them change the data between the choice and the closing, since the result
 * is reported only once the dialog has closed.
 */
import { describe, expect, it, vi } from "vitest";
import { namesFired, next } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, keys, nodeOf, tap } from "../../../test/support/input";
import { linesOf, startService, until } from "../../../test/support/odata";
import { eventsOf } from "../../../test/support/popups";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import HTML from "../../core/html/HTML";
import { getCore } from "../../kit/core";
import Filter from "../../model/Filter";
import JSONModel from "../../model/json/JSONModel";
import type ListBinding from "../../model/ListBinding";
import { idle, openShop } from "../../model/odata/v2/fixtures/shop";
import ODataModel from "../../model/odata/v2/ODataModel";
import Sorter from "../../model/Sorter";
import Button from "../button/Button";
import { modelOf } from "../list/fixtures/lists";
import { type SlowBinding, slowModelOf } from "../list/fixtures/slowModel";
import CustomListItem from "../list/items/CustomListItem";
import StandardListItem from "../list/items/StandardListItem";
import { column, picture, POPIN, row } from "../table/fixtures/tables";
import Text from "../text/Text";
import type { ChooserOwner } from "./chooser";
import SelectDialog from "./SelectDialog";
import TableSelectDialog from "./TableSelectDialog";

/** Lists the model's entries E0, E1, ... and filters them as the user types. */
function bound(settings: SettingsOf<"qel.m.SelectDialog"> = {}, model: JSONModel = modelOf(3)): SelectDialog {
  const dialog = new SelectDialog({
    items: { path: "/", template: new StandardListItem({ title: "{title}" }), templateShareable: false },
    // Filtering goes through the binding that the event hands over. With the default model, typing
    // "2" leaves E2 alone, and an empty text matches every title again. A `liveChange` in
    // `settings` replaces this one, because the settings are spread last.
    liveChange(event) {
      event.getParameter("itemsBinding")?.filter([new Filter("title", "Contains", event.getParameter("value"))]);
    },
    ...settings,
  });
  return owned(dialog).setModel(model);
}

async function open<Opened extends ChooserOwner>(dialog: Opened, searchValue?: string): Promise<Opened> {
  // Subscribes before opening, so that `afterOpen` cannot slip by. Waiting for it matters to
  // callers that click at once, as rows need their final place on the screen.
  const opened = next(dialog._oChooser.oDialog, "afterOpen");
  dialog.open(searchValue);
  await opened;
  return dialog;
}

/**
 * Inner controls take the dialog's id plus a suffix, such as "ok", "cancel" or "searchField".
 * Callers use the result with `?.` or pass it on, as there may be no such control.
 */
const partOf = (dialog: ChooserOwner, part: string) => getCore().byId(`${dialog.getId()}-${part}`);
/**
 * Covers only the items that the list holds at the moment, so a selected entry that a filter has
 * hidden does not appear here. The counter and the confirmed contexts reveal those.
 */
const shown = (dialog: ChooserOwner) =>
  dialog.getItems().map((item) => item.$().text() + (item.getSelected() ? "*" : ""));
/**
 * Flushes first, because a changed selection reaches the toolbar's markup only with the next
 * rendering. The result is undefined if the list has no info toolbar.
 */
const counterOf = (dialog: ChooserOwner) => (flush(), dialog._oChooser.oList.getInfoToolbar()?.$().text());

/** The event's parameters, once `act` has led to it. */
async function after(dialog: ChooserOwner, eventName: string, act: () => Promise<void>) {
  // The listener comes before the action, which may already fire the event while it is being
  // awaited.
  const fired = next(dialog, eventName);
  await act();
  return fired;
}

describe("a select dialog", () => {
  it("keeps its choice when another row is tapped while it closes", async () => {
    const dialog = await open(bound());
    // Measured while the dialog is fully open, since the place is probed after closing has begun.
    const { x, y } = boxOf(dialog.getItems()[2]);
    const confirmed = next(dialog, "confirm");
    // Selects through the list without a simulated click, so that the next line runs in the same
    // turn, while the dialog is still closing.
    dialog._oChooser.oList.setSelectedItem(dialog.getItems()[0], true, true);
    // A point inside the third row must no longer hit a list item, so a second tap there cannot
    // replace the first choice.
    expect(document.elementFromPoint(x + 5, y + 5)?.closest("li")).toBeNull();
    await confirmed;

    // The block must end with the closing: after reopening, the same row has to accept a click and
    // be confirmed.
    await open(dialog);
    const { selectedItem } = await after(dialog, "confirm", () => click(dialog.getItems()[2]));
    expect(selectedItem).toBe(dialog.getItems()[2]);
  });

  it("confirms the choice although a new model comes before it has closed", async () => {
    for (const multiSelect of [false, true]) {
      const dialog = await open(bound({ multiSelect }));
      const confirmed = next(dialog, "confirm");
      await click(dialog.getItems()[1]);
      // The new entry goes in front, so E1 moves from "/1" to "/2". With a single choice the
      // dialog is already closing by now; with several, OK is still to come. Both must report E1
      // at its new place.
      dialog.setModel(new JSONModel([{ title: "New" }, ...(modelOf(3).getData() as object[])]));
      if (multiSelect) await click(partOf(dialog, "ok"));
      const { selectedItem, selectedContexts } = await confirmed;
      expect([selectedItem, String(selectedContexts)]).toEqual([dialog.getItems()[2], "/2"]);
    }
  });

  it("stays cancelled when OK is pressed while it closes", async () => {
    const dialog = await open(bound({ multiSelect: true }));
    // Whichever event fires first decides the answer, so both listeners have to be in place before
    // the buttons are pressed.
    const answer = Promise.race(["confirm", "cancel"].map((name) => next(dialog, name).then(() => name)));
    // Fires the presses directly and back to back. OK thus reaches its handler during the closing,
    // even where a click would no longer land on it.
    for (const part of ["cancel", "ok"]) partOf(dialog, part)?.fireEvent("press");
    expect(await answer).toBe("cancel");
  });

  it("confirms a single choice when it has closed, and forgets it", async () => {
    const dialog = await open(bound());
    const second = dialog.getItems()[1];
    expect(partOf(dialog, "ok")?.getDomRef()).toBeNull();
    const { selectedItem, selectedItems, selectedContexts } = await after(dialog, "confirm", () => click(second));
    // An array with one element turns into the same string as the element, and a context into its
    // path. That lets one comparison cover the item, the list of items and the contexts.
    expect([selectedItem, selectedItems, selectedContexts].map(String)).toEqual([String(second), String(second), "/1"]);
    expect(dialog.isOpen()).toBe(false);
    expect(shown(await open(dialog))).toEqual(["E0", "E1", "E2"]);
  });

  it("lets a remembered item be chosen again, by mouse and by keys", async () => {
    const dialog = await open(bound({ rememberSelections: true }));
    const fired = eventsOf(dialog, "confirm", "cancel");
    await after(dialog, "confirm", () => click(dialog.getItems()[0]));
    expect(shown(await open(dialog))).toEqual(["E0*", "E1", "E2"]);
    // E0 is already selected, so this click changes no selection. It must close the dialog with a
    // confirmation nonetheless.
    await after(dialog, "confirm", () => click(dialog.getItems()[0]));
    await open(dialog);
    await after(dialog, "confirm", () => keys("{Tab}{Enter}"));
    expect(fired).toEqual(["confirm", "confirm", "confirm"]);
  });

  it("leaves Space and Enter to a field of the application's own in the selected row", async () => {
    const field = new HTML({ content: "<textarea></textarea>" });
    const dialog = owned(new SelectDialog({ items: new CustomListItem({ selected: true, content: field }) }));
    const answers = namesFired(dialog, "confirm", "cancel");
    await open(dialog);
    // The row is selected from the start, so a key that reached the row could count as choosing it
    // again. Typing into the field must produce text only, and neither close the dialog nor fire
    // an event.
    field.$().trigger("focus");
    await keys("a {Enter}b");
    expect([field.$().val(), dialog._oChooser.oDialog.isOpen(), answers]).toEqual(["a \nb", true, []]);
  });

  it("counts and confirms a multiple selection across searches", async () => {
    const dialog = await open(bound({ multiSelect: true }));
    await click(dialog.getItems()[0]);
    partOf(dialog, "searchField")?.focus();
    await keys("2");
    // The search for "2" has left E2 as the only item, so index 0 now means E2. E0 stays selected
    // while hidden, which makes the count 2.
    await click(dialog.getItems()[0]);
    expect([...shown(dialog), counterOf(dialog)]).toEqual(["E2*", "Items selected: 2"]);

    const { selectedContexts } = await after(dialog, "confirm", () => click(partOf(dialog, "ok")));
    expect(String(selectedContexts)).toBe("/0,/2");
    // Opening without a text differs from the last search "2", so `liveChange` fires with an empty
    // value and the filter lets all three entries back in. Nothing is remembered by default, hence
    // the count of 0.
    expect([...shown(await open(dialog)), counterOf(dialog)]).toEqual(["E0", "E1", "E2", "Items selected: 0"]);
  });

  it("returns to the remembered selection after Cancel and Escape", async () => {
    const dialog = await open(bound({ multiSelect: true, rememberSelections: true }));
    await click(dialog.getItems()[0]);
    await after(dialog, "confirm", () => click(partOf(dialog, "ok")));

    expect(shown(await open(dialog, "E1"))).toEqual(["E1"]);
    await click(dialog.getItems()[0]);
    await after(dialog, "cancel", () => click(partOf(dialog, "cancel")));
    // E1 was ticked and then cancelled, so only the confirmed E0 returns. The search for "E1" had
    // hidden it in the meantime.
    expect(shown(await open(dialog))).toEqual(["E0*", "E1", "E2"]);
    await click(dialog.getItems()[0]);
    const model = dialog.getModel() as JSONModel<object[]>;
    // E0 has just been unticked and now moves from "/0" to "/1". After Escape the star must follow
    // the entry and not its old position, where "New" stands.
    model.setData([{ title: "New" }, ...model.getData()]);
    await after(dialog, "cancel", () => keys("{Escape}"));
    expect(shown(await open(dialog))).toEqual(["New", "E0*", "E1", "E2"]);
  });

  it("is busy until its first page arrives, and loads the next by scrolling", async () => {
    const dialog = await open(bound({ growingThreshold: 15 }, slowModelOf(40)));
    const { oList: list, oDialog: popup } = dialog._oChooser;
    const binding = dialog.getBinding<SlowBinding>("items");
    const isBusy = () => popup.$().find(".qelMSelectDialogBusyIndicator").is(":visible");
    // Polled because the model answers only on `answer()`, and the indicator need not show at
    // once.
    await expect.poll(isBusy).toBe(true);
    expect(list.getDomRef()).not.toBeVisible();

    binding?.answer();
    await expect.poll(isBusy).toBe(false);
    expect(dialog.getItems()).toHaveLength(15);
    // Scrolls anew at each poll until the list reports that it is loading. 5000 lies beyond the
    // content, and the browser limits it to the end.
    const scrollToEnd = () => {
      nodeOf(popup.getDomRef("cont")).scrollTop = 5000;
      return list._oGrowingDelegate?._bLoading;
    };
    await expect.poll(scrollToEnd).toBe(true);
    binding?.answer();
    expect(dialog.getItems()).toHaveLength(30);
    expect(list.getDomRef()).toBeVisible();

    // With fake timers a whole second passes at once while the refresh stays unanswered. The list
    // must remain visible, as only the first page may hide it.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    binding?.refresh();
    vi.advanceTimersByTime(1000);
    expect(list.getDomRef()).toBeVisible();
  });

  it("searches an OData service, and confirms an entry that the search has hidden", async () => {
    const model = owned(new ODataModel(startService({ products: 30 }).url));
    const items = { path: "/Products", template: new StandardListItem({ title: "{Name}" }), templateShareable: false };
    const dialog = await open(owned(new SelectDialog({ multiSelect: true, items })).setModel(model));
    await expect.poll(() => dialog.getItems()[0]?.$().is(":visible")).toBe(true);
    await click(dialog.getItems()[0]);

    // Of the names "Product 1" to "Product 30" only one contains "25". Product 1, ticked before,
    // is hidden from here on and must still be among the confirmed contexts.
    dialog.getBinding<ListBinding>("items")?.filter([new Filter("Name", "Contains", "25")]);
    await expect.poll(() => [...shown(dialog), dialog.getItems()[0]?.$().is(":visible")]).toEqual(["Product 25", true]);
    await click(dialog.getItems()[0]);
    const { selectedContexts } = await after(dialog, "confirm", () => click(partOf(dialog, "ok")));
    expect(String(selectedContexts)).toBe("/Products(1),/Products(25)");
  });

  it("confirms what was ticked although a service is sending the list in another order", async () => {
    const { model, service } = await openShop({ useBatch: false }, { pageSize: 2 });
    const items = { path: "/Products", template: owned(new StandardListItem({ title: "{ID}" })) };
    const dialog = await open(owned(new SelectDialog({ multiSelect: true, items })).setModel(model));
    await idle(model);
    // The dialog shows its list a little later.
    await expect.poll(() => dialog.getItems()[0].getDomRef()?.checkVisibility()).toBe(true);
    await click(dialog.getItems()[0]);
    await keys("{Tab}");
    // Holds back the second page of the list that is about to be sorted, so that the new order is
    // incomplete when Enter is pressed.
    service.fault({ match: "skip=2", delay: "until released" });
    dialog.getBinding<ListBinding>("items")?.sort(new Sorter("ID", true));
    // The first request with "skip=2" belongs to the initial load and the second to the sorted
    // list. Two such lines therefore show that the held request is under way.
    await until(() => linesOf(service).filter((line) => line.includes("skip=2")).length === 2);
    const { selectedItem } = await after(dialog, "confirm", () => keys("{Enter}"));
    expect((selectedItem as StandardListItem | null)?.getTitle()).toBe("1");
  });

  it("renders nothing in its place, follows its settings while open, and may be destroyed by its listener", async () => {
    const items = ["A", "B"].map((title) => new StandardListItem({ title, selected: true }));
    const dialog = render(
      new SelectDialog({ items, multiSelect: true, cancel: (event) => event.getSource().destroy() }),
    );
    await open(dialog.addStyleClass("mine"));
    // Passed to the setter, the braces are plain text and not a binding, so the popup's accessible
    // name must contain them literally.
    dialog.setTitle("{Pick}").addItem(new StandardListItem({ title: "C" }));
    flush();
    expect(dialog.getDomRef()).toBeNull();
    expect(shown(dialog)).toEqual(["A*", "B*", "C"]);
    expect(document.querySelector(".qelMSelectDialog.mine")).toHaveAccessibleName(/\{Pick\}/);

    await keys("{Escape}");
    // The `cancel` listener destroys the dialog from within its own event. The popup has to vanish
    // from the document as well.
    await expect.poll(() => dialog.bIsDestroyed).toBe(true);
    expect(document.querySelector(".qelMSelectDialog")).toBeNull();
  });

  it("takes its owner's model, and is cloned with its binding", () => {
    const opener = owned(new Button()).setModel(modelOf(2));
    const dialog = bound().setModel(null);
    // The clone outlives the original, which is destroyed before the clone gets any data. The
    // opener's model has two entries instead of three, so the result shows whose model is used.
    const clone = dialog.clone();
    dialog.destroy();
    opener.addDependent(clone);
    expect(clone.getItems().map((item) => item.getProperty("title"))).toEqual(["E0", "E1"]);
  });

  it("fills a phone's screen, without calling up the keyboard", async () => {
    const frame = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const dialog = await open(new (frame.load("qel/m/SelectDialog"))({ multiSelect: true }));
    expect(dialog._oChooser.oDialog.getDomRef()?.offsetWidth).toBe(frame.window.innerWidth);
    // A focused input would bring up the soft keyboard over the dialog, so the focus has to go
    // elsewhere on opening.
    expect(frame.document.activeElement?.localName).not.toBe("input");
  });

  it("searches, selects and confirms by finger", async () => {
    const { load } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const items = ["Ann", "Bob", "Abe"].map((title) => new (load("qel/m/StandardListItem"))({ title }));
    const dialog = await open(new (load("qel/m/SelectDialog"))({ multiSelect: true, items }));
    // These items are not bound, so there is no binding to filter. Hiding them by `visible` does
    // the search: "A" leaves Ann and Abe.
    dialog.attachLiveChange((event) => {
      for (const item of items) item.setVisible(item.getTitle().includes(event.getParameter("value")));
    });
    dialog._oChooser.oDialog.getDomRef()?.querySelector("input")?.focus();
    await keys("A");
    await expect.poll(() => items[1].getDomRef()).toBeNull();
    await tap(items[0]);
    await tap(items[2]);
    const { selectedItems } = await after(dialog, "confirm", () => tap(dialog._oChooser.oDialog.getBeginButton()!));
    expect(String(selectedItems)).toBe(String([items[0], items[2]]));
  });
});

describe("a table select dialog", () => {
  const inTable = (settings: SettingsOf<"qel.m.TableSelectDialog">) => {
    const template = row([new Text({ text: "{title}" }), new Text({ text: "{index}" })]);
    const items = { path: "/", template, templateShareable: false };
    // The second column moves into a pop-in below its row, which is why the picture reads "No:0"
    // after "E0".
    const columns = [column("Name"), column("No", POPIN)];
    return owned(new TableSelectDialog({ columns, items, ...settings })).setModel(modelOf(2));
  };

  it("shows columns and rows, and confirms the row whose pop-in is tapped", async () => {
    const dialog = await open(inTable({}));
    const second = dialog.getItems()[1];
    expect(picture(dialog._oChooser.oList)).toEqual(["Name", "E0", "No:0", "E1", "No:1"]);
    // The pop-in has an element of its own apart from the row's. A click there must still choose
    // the row that it belongs to.
    const { selectedItem } = await after(dialog, "confirm", () => click(second.$Popin().get(0)));
    expect(String(selectedItem)).toBe(String(second));
  });

  it("counts what select-all selects, and takes no items but rows", async () => {
    const dialog = await open(inTable({ multiSelect: true }));
    await click(partOf(dialog, "table-sa"));
    expect(counterOf(dialog)).toBe("Items selected: 2");
    expect(() => dialog.addAggregation("items", owned(new StandardListItem()))).toThrow("not valid");
  });
});

describe("a select dialog whose items' selection is bound", () => {
  // The model starts as true, false, true. With multiple selection, clicks untick E0 and tick E1,
  // giving false, true, true; OK keeps that and Cancel restores the start. The single case clicks
  // no row, and its two selected entries must both survive opening and cancelling.
  it.each([
    ["confirm", true, "ok", [false, true, true]],
    ["cancel", true, "cancel", [true, false, true]],
    ["cancel", false, "cancel", [true, false, true]],
  ])("after %s (multiple: %s) leaves the model as the user meant it", async (event, multiSelect, button, expected) => {
    const model = new JSONModel([true, false, true].map((on, index) => ({ title: `E${index}`, on })));
    const template = owned(new StandardListItem({ title: "{title}", selected: "{on}" }));
    const dialog = await open(bound({ multiSelect, items: { path: "/", template } }, model));
    if (multiSelect) for (const item of dialog.getItems().slice(0, 2)) await click(item);
    // Only E2 is left in the list when the dialog closes, so the values of E0 and E1 have to come
    // out right without items to show them.
    dialog._oChooser.oList.getBinding<ListBinding>("items")?.filter([new Filter("title", "EQ", "E2")]);
    await after(dialog, event, () => click(partOf(dialog, button)));
    expect(model.getData().map(({ on }) => on)).toEqual(expected);
  });
});
