/*
 * Checks that an input keeps its DOM node through a model change and a rendering while a
 * composition is open, and that it gets a new node once the composition has ended.
 */
import { expect, test } from "vitest";
import { keys } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Input from "../../m/input/Input";
import CustomListItem from "../../m/list/items/CustomListItem";
import List from "../../m/list/List";

test("a field in which a word is being composed keeps its node while new data comes", async () => {
  const content = new Input({ value: "{name}", placeholder: "{info}" });
  const list = render(new List({ items: { path: "/", template: new CustomListItem({ content }) } }));
  const setInfo = (info: string) => list.setModel(new JSONModel([{ name: "Tea", info }, { name: "Jam" }]));
  setInfo("old");
  flush();
  const field = list.$().find("input")[0] as HTMLInputElement;
  field.focus();
  await keys("{End}s");
  // The event only marks the field as composing for the capturing listeners. The letters
  // themselves come from `keys`.
  field.dispatchEvent(new CompositionEvent("compositionstart", { bubbles: true }));
  setInfo("new");
  list.rerender();
  expect(list.$().find("input")[0]).toBe(field);
  // The typed s survives although the new record says Tea again, while the placeholder is taken
  // from the new data.
  expect([field.value, field.placeholder, document.activeElement]).toEqual(["Teas", "new", field]);

  field.dispatchEvent(new CompositionEvent("compositionend", { bubbles: true }));
  await keys("!{Enter}");
  list.rerender();
  expect(list.$().find("input")[0]).not.toBe(field);
  expect(list.getModel()!.getProperty("/0/name")).toBe("Teas!");
});
