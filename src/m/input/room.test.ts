/*
 * Checks in laid-out pages how wide an input becomes inside other controls. The first test renders
 * two inputs in four kinds of container, one input with a width limit from a style sheet and one
 * without. The others cover the opposite needs: inputs give way when they share a tight box, and
 * they don't push table columns apart.
 */
import { expect, it, onTestFinished } from "vitest";
import { boxOf } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import type Control from "../../core/Control";
import Bar from "../bar/Bar";
import Button from "../button/Button";
import HBox from "../flexBox/HBox";
import InputListItem from "../list/items/InputListItem";
import List from "../list/List";
import Column from "../table/Column";
import ColumnListItem from "../table/ColumnListItem";
import Table from "../table/Table";
import Toolbar from "../toolbar/Toolbar";
import Input from "./Input";

const button = () => new Button({ text: "All orders of this customer" });

it.each<[string, (field: Input) => Control]>([
  ["a toolbar", (field) => new Toolbar({ content: [field, button()] })],
  ["a bar", (field) => new Bar({ contentLeft: [field, button()] })],
  ["an input row", (field) => new List({ items: new InputListItem({ label: "Customer number", content: field }) })],
  [
    "a table",
    (field) =>
      new Table({
        columns: ["10%", "90%"].map((width) => new Column({ width })),
        items: new ColumnListItem({ cells: [field, button()] }),
      }),
  ],
])("keeps room for an entry in %s, or the width that its application gives it", (_, make) => {
  const style = document.head.appendChild(document.createElement("style"));
  // The rule sits in the document's head, so it would reach later tests if it were not removed,
  // even after a failed expectation.
  onTestFinished(() => style.remove());
  style.textContent = ".narrow { max-width: 60px }";
  const [field, narrow] = [new Input(), new Input().addStyleClass("narrow")];
  // `make` runs once for each field, so both get a container of their own. In the table, the
  // field's column has 10% of 250px, just 25px, and yet 104px is expected.
  for (const each of [field, narrow]) render(make(each), "width: 250px");
  expect([field, narrow].map((each) => Math.round(boxOf(each).width))).toEqual([104, 60]);
});

it("shares a box with others as far as that has room", () => {
  const box = render(new HBox({ items: [1, 2, 3, 4].map(() => new Input()) }), "width: 320px");
  // Four inputs of 104px would need 416px, so they have to shrink for the content to end at 320px.
  expect(box.getDomRef()!.scrollWidth).toBe(320);
});

it("leaves the columns of a table as they are when it has been given a small width", () => {
  const cells = [new Input({ width: "60px" }), new Input()];
  const row = new ColumnListItem({ cells });
  render(new Table({ columns: cells.map(() => new Column()), items: row }), "width: 800px");
  // The 60px input must not narrow its column: two columns without widths share 800px as 400px
  // each.
  expect(Array.from(row.$().children(".qelMListTblCell"), (cell) => cell.offsetWidth)).toEqual([400, 400]);
});
