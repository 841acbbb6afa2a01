/*
 * Renders tables into a page of real size and checks what only a browser can tell: the cells of
 * each row, the path of the focus, the state of the select-all box and the measured widths of
 * columns. Cases build a table from the fixtures, act on it by input or by its methods, call flush
 * where a change still has to be rendered, and then read the elements. The cases on widths give
 * the surroundings a fixed width and conclude from heights and scroll widths whether text was
 * wrapped or the table has to scroll.
 */
import { describe, expect, it, vi } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, centreOf, click, keys } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import DatePicker from "../datePicker/DatePicker";
import Input from "../input/Input";
import GroupHeaderListItem from "../list/items/GroupHeaderListItem";
import Link from "../link/Link";
import List from "../list/List";
import ObjectIdentifier from "../object/ObjectIdentifier";
import ObjectNumber from "../object/ObjectNumber";
import Text from "../text/Text";
import Toolbar from "../toolbar/Toolbar";
import ToolbarSpacer from "../toolbar/ToolbarSpacer";
import type ColumnListItem from "./ColumnListItem";
import { column, picture, POPIN, row, table } from "./fixtures/tables";
import type Table from "./Table";

const SHIFT_TAB = "{Shift>}{Tab}{/Shift}";

/**
 * Names each cell of a row by its class: Sel or Nav for the table's own columns, Cell for the
 * rest, as in "Sel Cell Cell Nav". A missing row gives an empty text, which matches none of the
 * expected ones.
 */
const kindsOf = (tr: Element | null) =>
  Array.from(tr?.children ?? [], ({ className }) => /qelMListTbl(Sel|Nav)Col/.exec(className)?.[1] ?? "Cell").join(" ");

/**
 * A function, so that each case gets controls of its own. One column with a footer is enough for
 * the table to have a footer row, in which B still needs a cell.
 */
const footed = () => [column("A", { footer: new Text({ text: "sum" }) }), column("B")];

describe("the markup of a table", () => {
  it.each([
    ["None", "Cell Cell Nav"],
    ["SingleSelectMaster", "Cell Cell Nav"],
    ["MultiSelect", "Sel Cell Cell Nav"],
    ["SingleSelectLeft", "Sel Cell Cell Nav"],
    ["SingleSelect", "Cell Cell Nav Sel"],
    ["Delete", "Cell Cell Nav Sel"],
  ] as const)("has the same cells in header, rows and footer in the mode %s", (mode, kinds) => {
    // The Nav cell is there in each mode, even though no row here leads anywhere. Selection or
    // deletion adds a cell at the start or the end. Were one of the three rows to lack it, its
    // cells would stand under the wrong headers.
    const shown = render(table({ mode, columns: footed() }));
    const rows = [shown.getDomRef("tblHeader"), shown.getItems()[0].getDomRef(), shown.getDomRef("tblFooter")];
    expect(rows.map(kindsOf)).toEqual([kinds, kinds, kinds]);
    expect(shown.getColCount()).toBe(kinds.split(" ").length);
    expect(shown._aNavSections).toEqual(["tblHeader", "tblBody", "tblFooter"].map((part) => shown.getId(part)));
  });

  it("shows the columns in their order, which a row rendered alone takes from the header", () => {
    const shown = table({ columns: [column("A"), column("x", { visible: false }), column("C")], items: [] });
    // The row has one cell more than there are columns. Neither that one nor the cell of the
    // invisible column may be shown.
    const [first] = shown.addItem(row(["a", "x", "c", "surplus"])).getItems();
    shown.getColumns()[0].setOrder(5);
    render(shown);
    expect(picture(shown)).toEqual(["C|A", "c|a"]);
    expect(first.$().children().first().attr("id")).toBe(`${first.getId()}_cell1`);

    // Without a flush the header still shows the old order when the row is rendered. The row must
    // keep to that order, or its values would stand under the wrong headers until the table is
    // rendered.
    shown.getColumns()[0].setOrder(0);
    first.rerender();
    expect(picture(shown)).toEqual(["C|A", "c|a"]);
  });

  it("styles the cells as their column says", () => {
    // Written into the markup as it stands, the quote would end the class attribute and start a
    // further one named injected, which the last expectation looks for.
    const styleClass = 'x" injected="1';
    const styled = column("A", { width: "100px", hAlign: "End", vAlign: "Top", styleClass });
    const shown = render(table({ columns: [styled, column("B")] }));
    const cell = shown.getItems()[0].getDomRef()?.firstElementChild;
    expect(shown.getDomRef("tblHead0")).toHaveStyle({ width: "100px", textAlign: "right" });
    expect(cell).toHaveStyle({ verticalAlign: "top", textAlign: "right" });
    expect(cell?.firstElementChild).toHaveStyle({ textAlign: "right" });
    expect(cell).toHaveAccessibleDescription("A");
    expect(shown.$().find("[injected]")).toHaveLength(0);
  });

  it("gives a single column no width, and a header without controls no height", () => {
    const shown = render(table({ mode: "MultiSelect", columns: [column("", { width: "100px" })] }));
    // A single column takes the whole width, so the style stays empty. The width asked for is kept
    // in the data attribute, from which fitHeader restores it once more columns are shown.
    expect(shown.getDomRef("tblHead1")?.style.width).toBe("");
    expect(shown.getDomRef("tblHead1")).toHaveAttribute("data-qel-width", "100px");
    expect(picture(shown)).toEqual(["a1", "a2"]);
    expect(shown.getDomRef("sa")).toBeNull();
  });

  it("lets the no-data text and a group's title span the columns", () => {
    const shown = render(table({ mode: "MultiSelect", items: [] }));
    expect(picture(shown)).toEqual(["A|B", "No data"]);
    // The no-data cell spans all four columns: selection, A, B and type. The group's title below
    // spans one fewer.
    expect(shown.getDomRef("nodata-text")).toHaveAttribute("colspan", "4");

    const [header] = shown.addItem(new GroupHeaderListItem({ title: "Group" })).getItems();
    flush();
    expect(header.getDomRef()).toHaveRole("row");
    expect(header.getDomRef()?.firstElementChild).toHaveAttribute("colspan", "3");
  });

  it("opens the type column while any row needs it, however the rows come and go", () => {
    const rows = [row(["a"], { type: "Navigation" }), row(["b"], { type: "Detail" }), row(["c"], { type: "Detail" })];
    const shown = render(table({ columns: [column("A")], items: rows }));
    const other = render(table());
    // The type column has a header cell even when closed, so its width is what tells the two
    // states apart.
    const isOpen = (one: Table) => one.$("tblHeadNav").width() !== 0;
    expect(isOpen(shown)).toBe(true);
    expect(shown.getDomRef("tblHeadNav")).toHaveAttribute("aria-hidden", "false");

    // Destroying the first row leaves two that need the column. Moving one of them opens the
    // column in the other table without closing it here, and hiding the last one closes it.
    rows[0].destroy();
    other.addItem(rows[1]);
    flush();
    expect([isOpen(shown), isOpen(other)]).toEqual([true, true]);
    rows[2].setVisible(false);
    flush();
    expect(isOpen(shown)).toBe(false);
  });

  it("keeps the user from the rows under the overlay", async () => {
    const press = vi.fn();
    const shown = render(table({ showOverlay: true, items: [row(["a", new Button({ text: "b", press })])] }));
    // The position is taken once and used for both clicks, so the overlay, while shown, gets the
    // click in place of the button.
    const button = centreOf(shown.$().find("button").get(0));
    await click(button);
    expect(press).not.toHaveBeenCalled();
    shown.setShowOverlay(false);
    await click(button);
    expect(press).toHaveBeenCalledOnce();
  });
});

describe("the select-all check box", () => {
  it("changes all rows with one event, by mouse and by Space on the header row", async () => {
    const changes: unknown[] = [];
    const shown = render(table({ mode: "MultiSelect" }));
    shown.attachSelectionChange((event) =>
      changes.push(event.getParameter("listItems").map((item) => item.getSelected())),
    );
    await click(shown.getDomRef("sa"));
    // The selected state is set on each of the row's four cells: selection, A, B and type.
    expect(shown.getItems()[0].$().children("[aria-selected=true]")).toHaveLength(4);
    shown.getDomRef("tblHeader")?.focus();
    await keys(" ");
    // One entry for each event, holding the state of both rows as it was when the event came.
    // Separate events for the rows would give more entries.
    expect(changes).toEqual([
      [true, true],
      [false, false],
    ]);
  });

  it("follows the rows", () => {
    // The group header cannot be selected, so it must not keep the box from being checked.
    const shown = render(table({ mode: "MultiSelect" }).insertItem(new GroupHeaderListItem(), 0));
    const [, first, second] = shown.getItems();
    const steps = [
      () => second.setSelected(true),
      () => first.setSelected(true),
      () => shown.removeSelections(),
      () => shown.selectAll(),
      () => second.setSelected(false),
      () => second.destroy(),
      () => shown.addItem(row([])),
    ];
    const states = steps.map((step) => {
      step();
      flush();
      return shown.$("sa").attr("aria-checked") === "true";
    });
    // The box is checked after the second step, when both rows are selected, and after selectAll.
    // Destroying the unselected row checks it again, since the one left is selected, and the new
    // row clears it.
    expect(states).toEqual([false, true, false, true, false, true, false]);
  });

  it("is cleared by a further page of rows, which leaves the others alone", () => {
    const items = { path: "/", template: row([new Text({ text: "{}" })]), templateShareable: false };
    const shown = table({ mode: "MultiSelect", growing: true, growingThreshold: 2, columns: [column("A")], items });
    render(shown.setModel(new JSONModel(["a", "b", "c"]))).selectAll();
    // Kept to show later that the first row's element is still the same, and so was not rendered
    // again for the new page.
    const node = shown.getItems()[0].getDomRef();
    shown._oGrowingDelegate?.requestNewPage();
    flush();
    expect(picture(shown)).toEqual(["A", "a", "b", "c"]);
    expect(node).toBeInTheDocument();
    expect(shown.getDomRef("sa")).not.toBeChecked();
  });
});

describe("the keys of a table", () => {
  // Places the table between two buttons, so that Tab has somewhere to come from and to go, and
  // returns the text of the focused element after each step. A row is recognised by the joined
  // texts of its cells, such as a1b1.
  async function walk(shown: Table, ...steps: string[]): Promise<unknown[]> {
    const before = render(new Button({ text: "before" }));
    render(shown);
    render(new Button({ text: "behind" }));
    before.focus();
    const stops = [];
    for (const step of steps) {
      await keys(step);
      stops.push(document.activeElement?.textContent);
    }
    return stops;
  }

  it("move through header, rows and footer, and count only the rows", async () => {
    const shown = table({ columns: footed() });
    const stops = await walk(shown, "{Tab}", "{ArrowDown}", "{ArrowDown}", "{Alt>}{ArrowDown}{/Alt}");
    // The arrows go from row to row, starting in the header, while Alt with an arrow jumps to the
    // next section, here the footer.
    expect(stops).toEqual(["AB", "a1b1", "a2b2", "sum"]);
    // Position and size leave out header and footer: the last of two rows is 2 of 2, though it is
    // the third row in the page.
    expect(shown.getItems()[1].getDomRef()).toHaveAttribute("aria-posinset", "2");
    expect(shown.getItems()[1].getDomRef()).toHaveAttribute("aria-setsize", "2");
    expect(shown.getTableDomRef()).not.toHaveAttribute("aria-activedescendant");
  });

  it("go on from the header row after a rendering", async () => {
    const shown = table({ columns: footed() });
    await walk(shown, "{Tab}");
    // The rendering replaces the header row that has the focus. Both the focus and the place in
    // the navigation must survive, or the arrow would not lead to the first row.
    shown.rerender();
    await keys("{ArrowDown}");
    expect(document.activeElement?.textContent).toBe("a1b1");
  });

  it("leave the table from the header's last control, and backwards from the row itself", async () => {
    const columns = [column("", { header: new Button({ text: "sort" }) }), column("B")];
    const shown = table({ columns, items: [row([new Button({ text: "inner" })])] });
    const stops = await walk(shown, "{Tab}", "{Tab}", "{Tab}", SHIFT_TAB, SHIFT_TAB, SHIFT_TAB);
    // Tab goes from the header row to its button and then out of the table, without a stop at the
    // button in the body. Backwards it enters at the button it left from, then reaches the header
    // row, then leaves.
    expect(stops).toEqual(["sortB", "sort", "behind", "sort", "sortB", "before"]);
  });

  it("pass a hidden header and leave from the no-data row", async () => {
    const stops = await walk(table({ columns: [column("")], items: [] }), "{Tab}", "{Tab}", SHIFT_TAB, SHIFT_TAB);
    // The column has no header control, so the header row is hidden and the no-data row is the
    // first and only stop.
    expect(stops).toEqual(["No data", "behind", "No data", "before"]);
  });
});

describe("a list with columns", () => {
  it("becomes a table under an old compatibility version", async () => {
    // The version is part of the configuration a page starts with, so the case needs a frame of
    // its own. The classes come from that frame too, and its own core has to apply the changes,
    // not this page's.
    const frame = await bootFrame({ config: { compatVersion: "1.14" } });
    const text = (value: string) => new (frame.load("qel/m/Text"))({ text: value });
    const list = new (frame.load("qel/m/List"))({
      mode: "MultiSelect",
      columns: [new (frame.load("qel/m/Column"))({ header: text("A") })],
      items: [new (frame.load("qel/m/ColumnListItem"))({ type: "Navigation", cells: [text("a")] })],
    }).placeAt("content");
    frame.core.applyChanges();

    expect(picture(list)).toEqual(["A", "a"]);
    expect(list.$().is(".qelMListBGTranslucent:has(> .qelMListTblHasNav)")).toBe(true);
    expect(list.selectAll().$("sa").attr("aria-checked")).toBe("true");
  });

  it("is otherwise not rendered", () => {
    const warnings = logged("warning");
    const list = owned(new List({ columns: [column("A")] }));
    vi.spyOn(list, "_isColumnsIncompatible").mockReturnValue(true);
    expect(render(list).getDomRef()).toBeNull();
    // The comparison with a list of one also proves that the warning is given just once.
    expect(warnings).toEqual([expect.stringContaining("Instead use qel.m.Table control!")]);
  });
});

describe("the widths of the columns", () => {
  // Measures the cells' controls. A line of text is 20 pixels high, so 20 means unbroken and 40
  // means two lines.
  const heights = (of: ColumnListItem) => of.getCells().map((cell) => cell.getDomRef()!.offsetHeight);

  it("leave each word in one piece, except one that is long as an address is", () => {
    // The last text has 67 characters without a space. It alone may be broken, which lets the
    // table fit into 360 pixels.
    const words = ["Lighthouse", "Ferry", "To", "2", `orders/${"4711".repeat(15)}`];
    const only = row(words);
    const columns = words.map((_, index) => column(`${index}`));
    const shown = render(table({ columns, items: [only] }), "width: 360px");
    expect(heights(only).slice(0, -1)).toEqual([20, 20, 20, 20]);
    expect(heights(only).at(-1)).toBeGreaterThan(20);
    expect(shown.getDomRef()!.scrollWidth).toBe(360);

    // At this width breaking the long text is no longer enough. The table scrolls sideways and
    // does not break the short words.
    shown.$().parent().css("width", "100px");
    expect(shown.getDomRef()!.scrollWidth).toBeGreaterThan(100);
  });

  it.each([true, false])("leave no word broken while others have room to spare (fixed layout: %s)", (fixedLayout) => {
    const only = row(["Hamburg", "Geschirrspülmaschinenanschluss", "2"]);
    // The first column asks for 3rem only. Its word and the long one beside it must still stay
    // whole, and the table must not exceed its 600 pixels, whichever layout is set.
    const columns = [column("Ort", { width: "3rem" }), column("Leistung"), column("Menge")];
    const shown = render(table({ fixedLayout, columns, items: [only] }), "width: 600px");
    expect([heights(only), shown.getDomRef()!.scrollWidth]).toEqual([[20, 20, 20], 600]);
  });

  it.each([true, false])(
    "give room to fields and numbers, and keep the last button in reach (fixed layout: %s)",
    async (fixedLayout) => {
      const price = new ObjectNumber({ number: "1.249,00", unit: "EUR" });
      const only = row(["Waschmaschine", new Input({ value: "1200" }), new DatePicker({ value: "17.03.2026" }), price]);
      const columns = ["Artikel", "Menge", "Termin", "Preis"].map((text) => column(text));
      const shown = render(table({ mode: "Delete", fixedLayout, columns, items: [only] }), "width: 320px");
      const [, amount, date] = only.getCells();
      for (const field of [amount, date]) {
        const input = field.getDomRef("inner")!;
        // An input whose content is wider than its box has a scroll width above its client width,
        // so this shows that the whole value can be seen.
        expect(input.scrollWidth).toBeLessThanOrEqual(input.clientWidth);
      }
      expect(price.getDomRef()!.scrollWidth).toBeLessThanOrEqual(price.getDomRef()!.clientWidth);

      expect(shown.getDomRef()!.scrollWidth).toBeGreaterThan(320);
      const box = shown.getDomRef()!.getBoundingClientRect();
      // The table is wider than its box here, so the delete button is in reach without scrolling
      // only if it stays at the box's right edge.
      await expect.poll(() => only.getDomRef("imgDel")!.getBoundingClientRect().right).toBeLessThanOrEqual(box.right);
    },
  );

  it("show by a shadow beside the arrow and the delete button that there are more", async () => {
    const only = row(["Lieferbedingungen", "Waschmaschinen"], { type: "Navigation" });
    const shown = render(table({ mode: "Delete", items: [only] }), "width: 200px");
    const arrow = only.getDomRef("imgNav")!;
    // The shadow is drawn by a pseudo-element, whose computed content is a pair of quotes while it
    // exists and none otherwise.
    const shadow = () => getComputedStyle(arrow.parentElement!, "::before").content;
    await expect.poll(shadow).toBe('""');
    const { left, right } = arrow.getBoundingClientRect();
    expect(right).toBeLessThanOrEqual(only.getDomRef("imgDel")!.getBoundingClientRect().left);
    expect(left).toBeGreaterThan(100);

    // The browser limits the value to the largest possible one, so this scrolls to the end, where
    // no column is left to hint at.
    shown.getDomRef()!.scrollLeft = 1000;
    await expect.poll(shadow).toBe("none");
  });

  it("leave the table where it is while its toolbar is used, and the arrow of a focused row in sight", () => {
    const add = new Button({ text: "Add" });
    const only = row(["Lieferbedingungen", "Waschmaschinen"], { type: "Navigation" });
    const headerToolbar = new Toolbar({ content: [new ToolbarSpacer(), add] });
    const shown = render(table({ headerToolbar, items: [only] }), "width: 200px");
    // Focusing an element makes the browser scroll it into view. The table would move sideways
    // here if the button lay outside the visible part.
    add.focus();
    expect(shown.getDomRef()!.scrollLeft).toBe(0);
    only.focus();
    expect(boxOf(only.getDomRef("imgNav")).right).toBeLessThanOrEqual(boxOf(shown.getDomRef()).right);
  });

  it("leave a field the width that it was given", () => {
    const only = row([new Input({ width: "60px" })]);
    render(table({ columns: [column("Packs")], items: [only] }), "width: 360px");
    expect(boxOf(only.getCells()[0]).width).toBe(60);
  });

  it("leave a pop-in the width of the screen", () => {
    const words = ["Lieferbedingungen", "Waschmaschinen", "Kundendienst"];
    const popin = new Text({ text: "Hamburg" });
    const columns = [...words.map((word) => column(word)), column("Ort", POPIN)];
    const shown = render(table({ columns, items: [row([...words, popin])] }), "width: 200px");
    const { right } = shown.getDomRef()!.getBoundingClientRect();
    expect(shown.getDomRef()!.scrollWidth).toBeGreaterThan(200);
    // The columns need more than 200 pixels, but the pop-in must end within the visible part, or
    // its text could be read only by scrolling.
    expect(popin.$().closest(".qelMListTblSubCnt")[0].getBoundingClientRect().right).toBeLessThanOrEqual(right);
  });

  it("give a long line what the others leave", () => {
    const mail = new Link({ text: "angelika.mustermann@example-company.com" });
    const price = new ObjectNumber({ number: "1.234.567,89", unit: "EUR" });
    const only = row(["Spülmaschinenfilter", "2", "4", mail, price]);
    const columns = ["Artikel", "kg", "m", "E-Mail", "Preis"].map((text) => column(text));
    const shown = render(table({ columns, items: [only] }), "width: 560px");
    const { offsetWidth: width, offsetHeight: height } = mail.getDomRef()!;
    // A height below 25 pixels means one line. The link thus gets a fair share of the 560 pixels
    // without being wrapped, while the table does not scroll.
    expect(width).toBeGreaterThan(130);
    expect(height).toBeLessThan(25);
    expect(shown.getDomRef()!.scrollWidth).toBe(560);
  });

  it("put an amount's unit below it only where the table would scroll", () => {
    const lines = [400, 240].map((width) => {
      const only = row(["Donaudampfschifffahrtsgesellschaft", new ObjectNumber({ number: "98.420,00", unit: "EUR" })]);
      const shown = render(table({ items: [only] }), `width: ${width}px`);
      expect(shown.getDomRef()!.scrollWidth).toBe(width);
      // Turns the height into a number of lines: 18 to 35 pixels count as one, 36 to 53 as two. At
      // 400 pixels the unit fits beside the number, at 240 it moves below.
      return Math.floor(heights(only)[1] / 18);
    });
    expect(lines).toEqual([1, 2]);
  });

  it.each([
    [330, 1],
    [200, 2],
  ])("at %i pixels, break a long word into %i", (width, lines) => {
    const only = row(["Feuchtigkeitsmessgerät", new Link({ text: "Bitte vor Freitag an den Nachbarn liefern" })]);
    render(table({ items: [only] }), `width: ${width}px`);
    // The long word takes one line of 20 pixels at a width of 330 and two, so 40, at 200. The link
    // stays on one line in both.
    expect(heights(only)).toEqual([20 * lines, 20]);
  });

  it("keep short words and short texts whole beside long ones", () => {
    const texts = ["Wartungsvertrag für Donaudampfschifffahrtsgesellschaften", "1.249,00 €", "E-Mail"];
    const only = row([...texts, new ObjectIdentifier({ title: "Hamburg" }), new Link({ text: texts[0] })]);
    const columns = ["1", "2", "3", "4", "5"].map((text) => column(text));
    render(table({ columns, items: [only] }), "width: 360px");
    const [long, price, mail, city, link] = only.getCells().map((cell) => cell.getDomRef()!);
    expect([price, mail, city.querySelector(".qelMText")!].map(({ clientHeight }) => clientHeight)).toEqual([
      20, 20, 20,
    ]);
    // The long texts may wrap between words but not within the first one. A range over its 15
    // letters yields a rectangle for each line it touches, so a single top edge means the word is
    // whole.
    for (const { firstChild } of [long, link]) {
      const word = document.createRange();
      word.setStart(firstChild!, 0);
      word.setEnd(firstChild!, "Wartungsvertrag".length);
      expect(new Set(Array.from(word.getClientRects(), ({ top }) => top))).toHaveProperty("size", 1);
    }
  });

  it("stay equal if no word is broken", () => {
    const shown = render(table({ items: [row(["In a tiny bay by the sea", "Two cups"])] }), "width: 200px");
    const [first, second] = [0, 1].map((index) => shown.getDomRef(`tblHead${index}`)!.offsetWidth);
    // The texts differ in length but consist of short words, so neither column has a reason to
    // take width from the other.
    expect(first).toBe(second);
  });
});
