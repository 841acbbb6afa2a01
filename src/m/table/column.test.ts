/*
 * Checks how columns react to their minimum screen width, to being hidden and to their own width.
 * Settings are tested on bare columns, and the layout on rendered tables, mostly by comparing a
 * text picture of the visible rows. Tests that need a changing screen run the table inside a frame
 * that is made narrower and wider. They poll for the result, because the table reacts to a resize
 * only after a while. Several tests also compare the root element, to prove that the table was not
 * replaced.
 */
import { describe, expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { flush, owned, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import Device from "../../kit/Device";
import GroupHeaderListItem from "../list/items/GroupHeaderListItem";
import Column from "./Column";
import { column, picture, POPIN, row, table } from "./fixtures/tables";

describe("a column's minimum screen width", () => {
  // The given text is kept in lower case, while a size that equals a named screen also gets that
  // name. At 16 pixels per em, 37.5em is 600px and so counts as a tablet.
  it.each([
    ["Tablet", "600px", "tablet"],
    ["37.5EM", "600px", "tablet"],
    ["240px", "240px", "phone"],
    ["40rem", "40rem", ""],
  ])("%s is %s", (given, size, screen) => {
    const made = owned(new Column({ minScreenWidth: given }));
    expect([made.getMinScreenWidth(), made._minWidth, made._screen]).toEqual([given.toLowerCase(), size, screen]);
  });

  // The word "constructor" is a name that plain objects inherit, so a simple lookup among the
  // named sizes would wrongly find something. The number 600 already fails on its type, before its
  // format matters.
  it.each([
    ["600", "invalid CSS size"],
    ["10pt", "invalid CSS size"],
    ["constructor", "invalid CSS size"],
    [600, "expected string"],
  ])("%s is refused", (given, message) => {
    const made = owned(new Column({ minScreenWidth: "Tablet" }));
    expect(() => made.prop("minScreenWidth", given)).toThrow(message);
    // A refused value must leave both the earlier setting and its style class as they were.
    expect([made.getMinScreenWidth(), made.getStyleClass(true)]).toEqual(["tablet", "qelMSize-tablet"]);
  });

  it("is watched until it is cleared or the column destroyed", () => {
    const [cleared, destroyed] = [owned(new Column(POPIN)), new Column(POPIN)];
    cleared.setMinScreenWidth("");
    destroyed.destroy();
    // The range is registered under the column's id, so it has to go in both cases, or it would
    // outlive its use.
    expect([cleared, destroyed].map((one) => Device.media.hasRangeSet(one.getId()))).toEqual([false, false]);
    expect(cleared.isPopin()).toBe(false);
  });

  it("beyond the screen leaves the column out altogether", () => {
    const shown = render(table({ columns: [column("A"), column("B", { minScreenWidth: "9000px" })] }));
    // The header and the two rows have 2 cells each, for A and for the type, which makes 6. Were B
    // only hidden in place, there would be 9.
    expect(shown.$().find("th, td")).toHaveLength(6);
    expect(shown.getColCount()).toBe(2);
  });
});

describe("a screen that becomes narrow and wide again", () => {
  async function tableInFrame(...columns: SettingsOf<"qel.m.Column">[]) {
    // The starting width is above all the minimum widths used here: 600px, 40em, which is 640px,
    // and 650px. The later 500 is below them.
    const frame = await bootFrame({ width: 700 });
    // The classes are loaded through the frame, so that the controls live in its document and
    // follow its width, not that of the test page.
    const text = (value: string) => new (frame.load("qel/m/Text"))({ text: value });
    const names = ["a", "b", "c"].slice(0, columns.length);
    const shown = new (frame.load("qel/m/Table"))({
      columns: columns.map(
        (settings, index) =>
          new (frame.load("qel/m/Column"))({ header: text(names[index].toUpperCase()), ...settings }),
      ),
      items: [new (frame.load("qel/m/ColumnListItem"))({ cells: names.map(text) })],
    }).placeAt("content");
    frame.core.applyChanges();
    return { shown, resize: (width: number) => (frame.element.style.width = `${width}px`) };
  }

  it.each<SettingsOf<"qel.m.Column">>([{ minScreenWidth: "Tablet" }, { minScreenWidth: "40em" }])(
    "keeps the next column off the edge when the first is hidden by %o",
    async (settings) => {
      const { shown, resize } = await tableInFrame(settings, {});
      const cells = () => [...shown.getDomRef()!.querySelectorAll(".qelMListTblCell")].slice(0, 2);
      const padding = () => cells().map((cell) => getComputedStyle(cell).paddingLeft);
      // The first cell has the wider padding of the table's edge. Once it is hidden, the second
      // must take that over, while the hidden cell still reports its own.
      expect(padding()).toEqual(["16px", "8px"]);
      resize(500);
      await expect.poll(padding).toEqual(["16px", "16px"]);
    },
  );

  it("hides columns in place, by the style sheet or by their range", async () => {
    const { shown, resize } = await tableInFrame({}, { minScreenWidth: "Tablet" }, { minScreenWidth: "40em" });
    const root = shown.getDomRef();
    resize(500);
    // The count of 2 is column A and the type cell. Back at full width it is 4.
    await expect.poll(() => [...picture(shown), shown.getColCount()]).toEqual(["A", "a", 2]);

    // Switching visibility off and on must not bring back a column that the screen is too narrow
    // for.
    for (const one of shown.getColumns()) one.setVisible(false).setVisible(true);
    expect(picture(shown)).toEqual(["A", "a"]);
    resize(700);
    await expect.poll(() => [...picture(shown), shown.getColCount()]).toEqual(["A|B|C", "a|b|c", 4]);
    expect(shown.getDomRef()).toBe(root);
  });

  it("moves a column into the pop-in and back, and leaves an invisible one hidden", async () => {
    const { shown, resize } = await tableInFrame({}, { minScreenWidth: "Tablet", demandPopin: true });
    resize(500);
    await expect.poll(() => picture(shown)).toEqual(["A", "a", "B:b"]);
    resize(700);
    await expect.poll(() => picture(shown)).toEqual(["A|B", "a|b"]);

    // At 700px the column's new range is met, so only its own invisibility can keep it hidden in
    // the check below.
    const second = shown.getColumns()[1].setDemandPopin(false).setMinScreenWidth("650px");
    shown.rerender();
    second.setVisible(false).setDisplayViaMedia(shown.getTableDomRef());
    expect(picture(shown)).toEqual(["A", "a"]);
  });
});

describe("hiding a rendered column", () => {
  it("switches its own cells in place, and keeps the spanning ones across the rest", () => {
    const items = [new GroupHeaderListItem({ title: "Group" }), row(["a", "b", "c"])];
    const shown = render(table({ columns: [column("A"), column("B"), column("C", POPIN)], items }));
    const root = shown.getDomRef();
    const spans = () => Array.from(shown.$().find("[colspan]"), (cell) => cell.getAttribute("colspan"));

    shown.getColumns()[0].setVisible(false);
    flush();
    expect(picture(shown)).toEqual(["B", "Group", "b", "C:c"]);
    expect(shown.getDomRef("tblHead0")).toHaveAttribute("aria-hidden", "true");
    // The group title spans all but the type cell, and the pop-in spans that too. With B alone
    // these are 1 and 2, and with A back they are 2 and 3.
    expect(spans()).toEqual(["1", "2"]);

    shown.getColumns()[0].setVisible(true);
    flush();
    expect(spans()).toEqual(["2", "3"]);
    expect(shown.getDomRef()).toBe(root);
  });

  it("takes the header row along when no header is left, and frees the width of the last column", async () => {
    const shown = render(table({ columns: [column("A"), column("", { width: "50px" })], items: [] }));
    // The remaining column has no header, so the header row disappears. As the only column left it
    // also has to give up its 50px, to fill the table.
    shown.getColumns()[0].setVisible(false);
    await expect.poll(() => picture(shown)).toEqual(["No data"]);
    expect(shown.getDomRef("tblHead1")?.style.width).toBe("");

    shown.getColumns()[0].setVisible(true);
    await expect.poll(() => picture(shown)).toEqual(["A|", "No data"]);
    expect(shown.getDomRef("tblHead1")?.style.width).toBe("50px");
  });

  it("brings back the cell of a row that was rendered meanwhile", () => {
    const shown = render(table());
    shown.getColumns()[0].setVisible(false);
    // Rendered while A is hidden, this row has no cell for it. Showing A in place would leave a
    // gap, so the whole table has to be rendered again.
    shown.getItems()[0].rerender();
    shown.getColumns()[0].setVisible(true);
    flush();
    expect(picture(shown)).toEqual(["A|B", "a1|b1", "a2|b2"]);
  });
});

it("widens an absolute column by its padding where the browser counts that in", () => {
  const columns = [column("A", { width: "100px" }), column("B", { width: "20%" }), column("C")];
  expect(columns[0].bContentBoxSupport).toBe(true);
  // Set on each column before the rendering, because the width is worked out when the header cell
  // is written.
  for (const one of columns) one.bContentBoxSupport = false;
  const shown = render(table({ columns }), "width: 600px");
  // The absolute width grows by 48 pixels, from 100 to 148, while the percentage is passed on
  // unchanged.
  expect([0, 1].map((index) => shown.$(`tblHead${index}`).attr("data-qel-width"))).toEqual(["148px", "20%"]);
});
