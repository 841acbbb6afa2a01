/*
 * Presses a key on each focused control and checks that the browser's default action, scrolling
 * the page, was prevented. The table holds functions, so each control is made only when its test
 * runs. For controls that can open, the key must also have done its job.
 */
import { expect, onTestFinished, test } from "vitest";
import { keys } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import Item from "../../core/items/Item";
import ComboBox from "../comboBox/ComboBox";
import MultiComboBox from "../comboBox/MultiComboBox";
import Link from "../link/Link";
import ObjectAttribute from "../object/ObjectAttribute";
import ActionSelect from "../select/ActionSelect";
import Select from "../select/Select";

const items = () => [new Item({ key: "a", text: "Assam" }), new Item({ key: "b", text: "Black" })];
// The browser takes it for Page Down.
const open = "{Alt>}{ArrowDown}{/Alt}";

test.each([
  ["opens a select", () => new Select({ items: items() }), open],
  ["opens an action select", () => new ActionSelect({ items: items() }), open],
  ["opens a combo box", () => new ComboBox({ items: items() }), open],
  ["opens a combo box for several items", () => new MultiComboBox({ items: items() }), open],
  ["presses a link", () => new Link({ text: "Teas" }), " "],
  ["presses an attribute", () => new ObjectAttribute({ text: "Teas", active: true }), " "],
])("a key that %s doesn't scroll the page", async (_name, create, key) => {
  const control = render(create());
  control.focus();
  // It stays undefined if no keydown arrives, and then the test fails.
  let isKeptFromBrowser: boolean | undefined;
  const listener = ({ key: name, defaultPrevented }: KeyboardEvent) => {
    // Alt sends a keydown of its own, which says nothing about the arrow key.
    if (name !== "Alt") isKeptFromBrowser = defaultPrevented;
  };
  // A bubbling event reaches the window last, after the control has had its chance to prevent the
  // default.
  window.addEventListener("keydown", listener);
  onTestFinished(() => window.removeEventListener("keydown", listener));
  await keys(key);
  expect(isKeptFromBrowser).toBe(true);
  if ("isOpen" in control) expect(control.isOpen()).toBe(true);
});
