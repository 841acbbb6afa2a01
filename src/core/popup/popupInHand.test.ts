// A popup under the mouse stays where it is, so that no entry changes under a person's hand.

import { expect, it } from "vitest";
import { boxOf, click, mouse } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import Button from "../../m/button/Button";
import DatePicker from "../../m/datePicker/DatePicker";
import VBox from "../../m/flexBox/VBox";
import CustomListItem from "../../m/list/items/CustomListItem";
import List from "../../m/list/List";
import Popover from "../../m/popover/Popover";
import Select from "../../m/select/Select";
import Text from "../../m/text/Text";
import JSONModel from "../../model/json/JSONModel";
import type Control from "../Control";
import Item from "../items/Item";

/**
 * One kind of field with a popup: `opener` is looked up inside the control, `entry` inside its
 * popup.
 */
interface Field {
  create(): Control;
  opener: string;
  entry: string;
  /**
   * The value that a click on `entry` has to write into the model.
   */
  key: string;
}

const FIELDS: Record<string, Field> = {
  "date picker": {
    // The value format makes the picked day reach the model as the same string as `key`.
    create: () => new DatePicker({ value: "{key}", valueFormat: "yyyy-MM-dd" }),
    opener: "[id$=-icon]",
    entry: "[data-qel-day='20150318']",
    key: "2015-03-18",
  },
  select: {
    // Four items, "a" to "d", so the third `li` is the one with key "c".
    create: () =>
      new Select({ selectedKey: "{key}", items: Array.from("abcd", (key) => new Item({ key, text: key })) }),
    opener: "[id$=-arrow]",
    entry: "li:nth-child(3)",
    key: "c",
  },
};

it.each(Object.entries(FIELDS))(
  "a %s takes the entry under the mouse although its row has moved",
  { retry: 2 },
  async (_, field) => {
    // Starts from another value than `key`, or the last check would pass without a click. The date
    // stays in March 2015, so that the calendar opens on the month that has the entry.
    const row = { key: field.key === "c" ? "a" : "2015-03-11" };
    const model = new JSONModel([row]);
    const box = render(new VBox({ items: { path: "/", template: owned(field.create()) } }).setModel(model));
    const control = box.getItems()[0];
    // Looked up anew on each call, since rendering the popup again may replace the node.
    const findEntry = () => document.querySelector(`[data-qel-ui-popup] ${field.entry}`);
    const isAtRest = () => findEntry()?.checkVisibility() && document.getAnimations().length === 0;
    const topOf = (target: Element | Control | null) => Math.round(boxOf(target).top);
    // A busy page hears late of the mouse.
    const pointAtEntry = async () => {
      await mouse.move(findEntry());
      await expect.poll(() => findEntry()?.matches(":hover")).toBe(true);
    };
    // That something stays put can't be polled for, as it would be true at once; hence a fixed
    // wait.
    const looks = () => new Promise((resolve) => setTimeout(resolve, 450));

    await click(control.getDomRef()!.querySelector(field.opener));
    await expect.poll(isAtRest).toBe(true);
    await pointAtEntry();
    const [top, gap] = [topOf(findEntry()), topOf(findEntry()) - topOf(control)];
    const addRow = async () => {
      // The new row goes in front, which moves the field from index 0 to 1, and to 2 the second
      // time.
      model.setData([{ key: "" }, ...structuredClone(model.getData())]);
      // The news may be for the popup, too.
      (getCore().byId(findEntry()!.closest("[data-qel-ui-popup]")!.id) as Control).invalidate();
      flush();
      await looks();
    };
    await addRow();
    // The entry has kept its place while the field went down by the 48 pixels of the new row. With
    // the entry at 300 and a gap of 100, the field goes from 200 to 248.
    expect([topOf(findEntry()), topOf(control)]).toEqual([top, top - gap + 48]);

    // It catches up once the mouse has left it.
    await mouse.move({ x: 600, y: 700 });
    await expect.poll(() => topOf(findEntry()) - topOf(control)).toBe(gap);

    await pointAtEntry();
    // Measured before the row moves: the click goes to this old place, and picks the right entry
    // only if the popup has stayed.
    const { x, y } = boxOf(findEntry());
    await addRow();
    await click({ x: x + 10, y: y + 10 });
    await expect.poll(() => model.getProperty("/2/key")).toBe(field.key);
  },
);

it("a popover under the mouse stays where it is while its row moves away and back", async () => {
  const model = new JSONModel(["a", "b", "c"]);
  const entries = <Entry extends Control>(create: () => Entry) => ({ path: "/", template: owned(create()) });
  const open = (by: Control) =>
    new Popover({ content: new VBox("inner", { items: entries(() => new Text({ text: "{}" })) }) })
      .setModel(model)
      .openBy(by);
  const createRow = () =>
    new CustomListItem({ content: new Button({ text: "{}", press: (event) => void open(event.getSource()) }) });
  const list = render(new List({ growing: true, items: entries(createRow) }).setModel(model));
  // Found by place and not by text, because the popover shares the model and its own entries
  // change order too.
  const findLast = () => document.querySelector("#inner > :last-child");
  const looks = () => new Promise((resolve) => setTimeout(resolve, 450));

  await click(list.getDomRef()!.querySelector("button"));
  await expect.poll(() => findLast()?.checkVisibility() && document.getAnimations().length === 0).toBe(true);
  await mouse.move(findLast());
  await looks();
  const { top } = boxOf(findLast());
  // The popover hangs on the button of "a", which goes from first to last place and back.
  for (const order of ["bca", "abc"]) {
    model.setData(Array.from(order));
    await looks();
    expect(boxOf(findLast()).top).toBe(top);
  }
});
