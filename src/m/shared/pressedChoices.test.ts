// What is pressed counts, whatever happens to the choices, the rows and the page while the button is down.

import { expect, it } from "vitest";
import { click, keys, mouse } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Item from "../../core/items/Item";
import Popup from "../../core/popup/Popup";
import { next } from "../../../test/support/events";
import JSONModel from "../../model/json/JSONModel";
import { idle, openShop } from "../../model/odata/v2/fixtures/shop";
import ComboBox from "../comboBox/ComboBox";
import MultiComboBox from "../comboBox/MultiComboBox";
import Dialog from "../dialog/Dialog";
import VBox from "../flexBox/VBox";
import StandardListItem from "../list/items/StandardListItem";
import CustomListItem from "../list/items/CustomListItem";
import List from "../list/List";
import SegmentedButton from "../segmentedButton/SegmentedButton";
import SegmentedButtonItem from "../segmentedButton/SegmentedButtonItem";
import Select from "../select/Select";

/**
 * Makes one entry per letter: "cyx" gives the keys c, y and x in that order. Each call builds new
 * objects, so an entry that stays on offer is equal to its former self but is not the same object.
 */
const choices = (keys: string) => Array.from(keys, (key) => ({ key, text: `choice ${key}` }));
/**
 * The path is absolute, so a field inside a bound row still gets the common choices, while a
 * relative "{key}" in the same field reads from the row.
 */
const items = <Kind extends Item>(template: Kind) => ({ path: "/choices", template: owned(template) });
const SETTINGS = { key: "{key}", text: "{text}" };

/** The last node with a text, which in a field with a list is the one in the list. */
const nodeWith = (text: string) =>
  Array.from(document.querySelectorAll("li, li *")).findLast((node) => node.textContent === text);

const key = { path: "/key" };
/**
 * These are factories, so that every case gets a control and an item template of its own. The
 * multi-combo box alone is bound to the array `/keys`; the others write to `/key`.
 */
const FIELDS: Record<string, () => Control> = {
  "segmented button": () => new SegmentedButton({ selectedKey: key, items: items(new SegmentedButtonItem(SETTINGS)) }),
  select: () => new Select({ selectedKey: key, items: items(new Item(SETTINGS)) }),
  "combo box": () => new ComboBox({ selectedKey: key, items: items(new Item(SETTINGS)) }),
  "multi-combo box": () => new MultiComboBox({ selectedKeys: { path: "/keys" }, items: items(new Item(SETTINGS)) }),
};

/**
 * What happens between the change and the release: nothing, so that the release may still meet the
 * old nodes, or a flush, so that it meets the newly rendered ones.
 */
const CHANGES = { "not yet rendered": () => {}, rendered: flush };

for (const [name, create] of Object.entries(FIELDS)) {
  it.each(Object.entries(CHANGES))(`a choice in a ${name} is the pressed one, with others %s`, async (_, settle) => {
    const model = new JSONModel({ key: "a", keys: ["a"], choices: choices("abcd") });
    const field = render(create().setModel(model));
    // A field that opens has to show its list first, since the row to press must be on the page.
    // One without `open` has its choices there from the start.
    if ("open" in field) {
      (field as Select).open();
      await expect.poll(() => (field as Select).getPicker()?.oPopup?.getOpenState()).toBe("OPEN");
    }
    await mouse.down(nodeWith("choice c"));
    // Choice c moves from index 2 to index 0, and x takes its former place. A field that
    // remembered the position or a positional id of the pressed choice would select x here.
    model.setProperty("/choices", choices("cyx"));
    settle();
    await mouse.up();
    // One check serves both kinds of binding. Both properties are joined, so "a a" becomes "c a"
    // for a field with one key, and "a a,c" if a multi-combo box appends its choice.
    await expect.poll(() => `${model.getProperty("/key")} ${model.getProperty("/keys")}`).toContain("c");
    // The record still has the choice that is not on offer any more.
    expect(String(model.getProperty("/keys"))).toContain("a");
  });
}

for (const name of ["segmented button", "select", "combo box"]) {
  it.each(Object.entries(CHANGES))(
    `the former choice of a ${name} counts over a key without a choice, %s`,
    async (_, settle) => {
      const model = new JSONModel({ key: "b", choices: choices("ab") });
      const field = render(FIELDS[name]().setModel(model));
      if ("open" in field) {
        (field as Select).open();
        await expect.poll(() => (field as Select).getPicker()?.oPopup?.getOpenState()).toBe("OPEN");
      }
      // The record's key turns into one that no choice has, so the field loses its selection, at
      // once or with the flush.
      const change = () => (model.setProperty("/key", "gone"), settle());
      // Capturing on the window puts the change after the press but before listeners further down
      // the page hear of the release. With `once`, later releases leave the key alone.
      addEventListener("mouseup", change, { once: true, capture: true });
      await click(nodeWith("choice b"));
      // Choice b was selected when the button went down. A field that still took it for the
      // current choice would see no change and leave "gone" in the record.
      await expect.poll(() => model.getProperty("/key")).toBe("b");
    },
  );
}

it("the segment that is selected for want of the record's key can be chosen", async () => {
  const model = new JSONModel({ key: "gone", choices: choices("ab") });
  render(FIELDS["segmented button"]().setModel(model));
  // The segment for a already shows as selected while the record says "gone", so the click has to
  // write the key although the display stays the same.
  await click(nodeWith("choice a"));
  expect(model.getProperty("/key")).toBe("a");
});

it("a press on a choice that goes meanwhile reaches no other record", async () => {
  const rows = ["ash", "birch", "cedar"].map((name) => ({ name, key: "a" }));
  const model = new JSONModel({ rows, choices: choices("abc") });
  const template = owned(
    new VBox({ items: new SegmentedButton({ selectedKey: "{key}", items: items(new SegmentedButtonItem(SETTINGS)) }) }),
  );
  const box = render(new VBox({ items: { path: "/rows", template } }).setModel(model));
  // Presses choice a in the row of birch, the second of three.
  await mouse.down(box.getItems()[1].$().find("li")[0]);
  model.setProperty("/choices", choices("bc"));
  flush();
  // Without ash, birch moves to index 0 and cedar to index 1, where the pressed row was. A late
  // write by position would therefore reach cedar.
  model.setProperty("/rows", rows.slice(1));
  flush();
  await mouse.up();
  // The key is spelled out because the model may hold these very row objects. Compared with
  // themselves alone, they would match even after a wrong write.
  expect(model.getProperty("/rows")).toEqual(rows.slice(1).map((row) => ({ ...row, key: "a" })));
});

it("a list reports the row that was pressed by a key, or none if its entry goes", async () => {
  const model = new JSONModel({ choices: choices("abc") });
  const template = owned(new StandardListItem({ title: "{text}", type: "Active" }));
  const list = render(new List({ items: { path: "/choices", template } }).setModel(model));
  const pressed: unknown[] = [];
  list.attachItemPress((event) => pressed.push(event.getParameter("listItem").getBindingContext()?.getProperty("key")));
  // The rounds build on each other, and `pressed` is not emptied between them. First b moves from
  // index 1 to 2 and is reported; then b goes, so the second round must add nothing to ["b"].
  for (const [change, reported] of [
    ["xabc", ["b"]],
    ["xac", ["b"]],
  ] as const) {
    // The row is looked up by its key in each round, since the first change has moved it.
    const row = list.getItems().find((item) => item.getBindingContext()?.getProperty("key") === "b");
    row?.focus();
    // Changes the entries while the key press is being handled. The delegate of the first round
    // stays attached, so the second Enter runs both.
    list.addDelegate({ onqelenter: () => model.setProperty("/choices", choices(change)) });
    await keys("{Enter}");
    expect(pressed).toEqual(reported);
  }
});

it("a list of choices stays open when a row above its field goes", async () => {
  const model = new JSONModel(["first", "second"]);
  const template = owned(new CustomListItem({ content: new Select({ items: new Item({ text: "one" }) }) }));
  const list = render(new List({ growing: true, items: { path: "/", template } }).setModel(model));
  const select = (list.getItems()[1] as CustomListItem).getContent()[0] as Select;
  select.open();
  const popup = select.getPicker()!.oPopup!;
  await expect.poll(() => popup.getOpenState()).toBe("OPEN");
  // The entry "second" moves from index 1 to 0. Its row, with the select that the open list is
  // docked to, has to survive this.
  model.setData(["second"]);
  await Promise.resolve();
  // Called directly, with the popup as `this`, so that the test need not wait for the next check.
  // A popup whose field had left the page or moved could close here.
  Popup.checkDocking.call(popup);
  expect(popup.getOpenState()).toBe("OPEN");
});

it("a list of choices opens although a service is being asked for them again", async () => {
  const { model } = await openShop();
  const template = owned(new Item({ key: "{ID}", text: "{Name}" }));
  const field = render(new ComboBox({ items: { path: "/Products", template } }).setModel(model));
  await idle(model);
  await mouse.down(field.$().find("input ~ button")[0]);
  // The refresh falls between press and release, so the click that opens the list comes while the
  // products are being requested again.
  model.refresh();
  await mouse.up();
  await expect.poll(() => nodeWith("Product 2")?.checkVisibility()).toBe(true);
});

it("a list of choices stays open when the dialog around its field makes room for more", async () => {
  const select = new Select({ items: new Item({ text: "one" }) });
  const dialog = owned(new Dialog({ content: select })).open();
  await next(dialog, "afterOpen");
  select.open();
  await expect.poll(() => select.getPicker()?.oPopup?.getOpenState()).toBe("OPEN");
  const { top } = select.getDomRef()!.getBoundingClientRect();
  dialog.addContent(new VBox({ height: "20rem" }));
  // Waits until the field has moved up by more than 32 pixels. Without this, the last check could
  // pass before the dialog had made any room.
  await expect.poll(() => top - select.getDomRef()!.getBoundingClientRect().top).toBeGreaterThan(32);
  expect(select.getPicker()?.oPopup?.getOpenState()).toBe("OPEN");
});
