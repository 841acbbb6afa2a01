/*
 * Checks the grid layout in a real document, mostly by reducing the rendered table to one string
 * per row. The first cases fix how columns and rows are shared out, the next ones how layout data
 * and the Tab key act on a form. The last three depend on width: they render in a narrow parent,
 * flush so that the measured result is rendered too, then widen the parent and poll, because the
 * resize is noticed only later.
 */
import { expect, it } from "vitest";
import { boxOf, keys } from "../../../../test/support/input";
import { flush, logged, render } from "../../../../test/support/stage";
import Button from "../../../m/button/Button";
import HBox from "../../../m/flexBox/HBox";
import SegmentedButton from "../../../m/segmentedButton/SegmentedButton";
import Label from "../../../m/text/Label";
import { field, formOf, row, section } from "../fixtures/forms";
import type Form from "../Form";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import GridContainerData from "./GridContainerData";
import GridElementData from "./GridElementData";
import GridLayout from "./GridLayout";

const sized = (hCells: string, vCells = 1) => field(new GridElementData({ hCells, vCells }));
const half = (...rows: FormElement[]) => section(rows, { layoutData: new GridContainerData({ halfGrid: true }) });
const plain = () => row("L", field());

/** Each row's cells: the columns, "x" and the rows if there are several, and "-" for an empty cell. */
function cellsIn(form: Form): string[] {
  const describe = ({ colSpan, rowSpan, firstChild }: HTMLTableCellElement) =>
    `${colSpan}${rowSpan > 1 ? `x${rowSpan}` : ""}${firstChild ? "" : "-"}`;
  // Rows without cells count as well and give an empty string, so the rows that exist only for a
  // rowspan show up in the expectations.
  return [...form.getDomRef()!.querySelectorAll("tr")].map(({ cells }) => [...cells].map(describe).join(" "));
}

// The columns of a row add up to 16, or to 17 with the separator. With a label of 3, three
// automatic fields share 13 as 4, 4 and 5, while a field of 4 leaves 9 to its neighbour. Cells
// from a rowspan above are missing in the later row, so "3 3 1- 3-" is complete although its
// numbers make only 10.
it.each<[string, () => FormContainer[], string[]]>([
  [
    "shares the free columns",
    () => [
      section([
        row("L", field(), field(), field()),
        row("L", sized("4"), field()),
        row(new Label({ layoutData: new GridElementData({ hCells: "5" }) }), field()),
        row("L"),
        plain().setVisible(false),
      ]),
    ],
    ["3 4 4 5", "3 4 9", "5 11", "3 13-"],
  ],
  ["puts a full-size field below its label", () => [section([row("L", sized("full")), plain()])], ["16", "16", "3 13"]],
  ["pairs halves", () => [half(plain()), half(plain(), plain())], ["3 5 1- 3 5", "8- 1- 3 5"]],
  ["covers the separator", () => [half(plain()), section([plain(), row("L")])], ["3 5 1- 8-", "3 14", "3 14-"]],
  [
    "leaves room for tall fields",
    () => [half(row("L", sized("2", 2), field()), plain()), half(row("L", sized("auto", 2)), plain())],
    ["3 2x2 3 1- 3 5x2", "3 3 1- 3-", "8- 1- 3 5"],
  ],
  ["skips a covered row", () => [section([row("L", sized("auto", 2)), plain()])], ["3 13x2", "", "3 13"]],
])("%s", (_, containers, expected) => {
  expect(cellsIn(render(formOf(new GridLayout(), ...containers())))).toEqual(expected);
});

// The single column has 8 cells. Label and first field take 7, so a second field of 4 is left out
// and the last cell stays empty; with 1 it fits.
it("reports what does not fit, and follows changed layout data at once", () => {
  const errors = logged("error");
  const data = new GridElementData({ hCells: "4" });
  const element = row("L", sized("4"), field(data));
  const form = render(formOf(new GridLayout({ singleColumn: true }), half(element)));
  expect(cellsIn(form)).toEqual(["3 4 1-"]);
  expect(errors).toEqual([`Element "${element.getId()}" - Too much fields for one row!`]);
  // No flush is needed after this, since the layout answers changed data with `rerender` and not
  // with `invalidate`.
  data.setHCells("1");
  expect(cellsIn(form)).toEqual(["3 4 1"]);
});

// In the document, the right half's field comes between `first` and `second`, so the browser's own
// order would go there. The field that is not editable is passed over.
it("tabs through the editable fields container by container, not row by row", async () => {
  const [first, second] = [field(), field()];
  const left = half(row("L", first, field().setEditable(false)), row("L", second));
  render(formOf(new GridLayout(), left, half(plain())));
  first.focus();
  await keys("{Tab}");
  expect(document.activeElement).toBe(second.getFocusDomRef());
  await keys("{Shift>}{Tab}{/Shift}");
  expect(document.activeElement).toBe(first.getFocusDomRef());
});

// Stops 1 and 2 sit together in a box within a nested form, and the segmented button counts as one
// stop despite its two buttons. Four tabs forward and four back must therefore visit each stop in
// turn.
it("tabs through all controls of a field that holds several", async () => {
  const group = new SegmentedButton({ buttons: [new Button({ text: "a" }), new Button({ text: "b" })] });
  const stops = [field(), field(), field(), group, field()];
  const box = formOf(new GridLayout(), section([row("L", new HBox({ items: stops.slice(1, 3) }))]));
  render(formOf(new GridLayout(), section([stops[0], box, group, stops[4]].map((each) => row("L", each)))));
  stops[0].focus();
  const visited = [];
  for (const key of ["{Tab}", "{Shift>}{Tab}{/Shift}"].flatMap((each) => [each, each, each, each])) {
    await keys(key);
    visited.push(stops.findIndex((stop) => stop.getDomRef()!.contains(document.activeElement)));
  }
  expect(visited).toEqual([1, 2, 3, 4, 3, 2, 1, 0]);
});

// At 600 pixels each label fills the 8 columns of its half, and two fields below share them as 4
// and 4. The lone field fills its row too, although its data asks for 2 columns and 2 rows.
it("puts the labels above their fields while a word lacks room beside them", async () => {
  const pair = () => half(row("Street and neighbourhood", field(), field()), row("Town", sized("2", 2)));
  const form = render(formOf(new GridLayout(), pair(), pair()), "width: 600px");
  flush();
  expect(cellsIn(form)).toEqual(["8 1- 8", "4 4 1- 4 4", "8 1- 8", "8 1- 8"]);
  form.$().parent().width(1100);
  await expect.poll(() => cellsIn(form)[0]).toBe("3 2 3 1- 3 2 3");
});

// At 320 pixels a column has about 20, so a field of 2 columns would get some 40. In the shared
// cell of 13 columns it has far more.
it("has fields share one cell while one lacks room in its own", async () => {
  const narrow = sized("2");
  const form = render(
    formOf(new GridLayout(), section([row("L", field(), narrow), row("L", field())])),
    "width: 320px",
  );
  flush();
  expect(cellsIn(form)).toEqual(["3 13", "3 13"]);
  expect(boxOf(narrow).width).toBeGreaterThan(100);
  form.$().parent().width(1000);
  await expect.poll(() => cellsIn(form)).toEqual(["3 11 2", "3 13"]);
});

// Stacked, the field's 10 columns turn into 5. Side by side they become 11, as the cell also spans
// the separator, and 3 stay empty.
it("stacks halves that lack room side by side, and halves the columns of the others", async () => {
  const others = section([row("L", sized("10"))]);
  const form = render(formOf(new GridLayout(), half(plain()), half(plain()), others), "width: 400px");
  flush();
  expect(cellsIn(form)).toEqual(["3 5", "3 5", "3 5"]);
  form.$().parent().width(900);
  await expect.poll(() => cellsIn(form)).toEqual(["3 5 1- 3 5", "3 11 3-"]);
});
