/*
 * Renders tables into a page and checks two things a row cannot settle alone: whether a cell
 * merges with the one above, and how a pop-in, an element of its own, follows its row. The picture
 * helper gives one text per line shown, in which a double quote stands for a merged cell, a bar
 * parts cells, and B:b1 is a header and value in a pop-in. Changed properties wait for flush,
 * while rerender acts on one control at once, so the order of these calls decides what a case
 * covers.
 */
import { describe, expect, it, vi } from "vitest";
import { click, keys, mouse } from "../../../test/support/input";
import { flush, logged, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import CheckBox from "../checkbox/CheckBox";
import GroupHeaderListItem from "../list/items/GroupHeaderListItem";
import Text from "../text/Text";
import { column, picture, POPIN, row, table } from "./fixtures/tables";

describe("merging", () => {
  const merging = (settings = {}) => column("", { mergeDuplicates: true, ...settings });

  it("blanks a repeated value, but not across a group header or a rendering", () => {
    const items = [row(["A"]), row(["A"]), row(["B"]), new GroupHeaderListItem({ title: "G" }), row(["B"]), row(["A"])];
    // The items end with the value they begin with, so a last value left in the column by the
    // first rendering would blank the first row in the second one.
    const shown = render(table({ columns: [merging()], items }));
    shown.rerender();
    expect(picture(shown)).toEqual(["A", '"', "B", "G", "B", "A"]);
  });

  it("renders a repeated value only for the sake of accessibility", () => {
    const items = [row(["A"]), row(["A"])];
    const shown = render(table({ columns: [merging()], items }));
    expect(items[1].getDomRef()?.textContent).toBe("A");
    // With accessibility on, the merged cell still holds its text in the page; switched off, the
    // same cell is rendered empty.
    vi.spyOn(getCore().getConfiguration(), "getAccessibility").mockReturnValue(false);
    shown.rerender();
    expect(items[1].getDomRef()?.textContent).toBe("");
  });

  it("is off while there are pop-ins", () => {
    const shown = render(table({ columns: [merging(), column("", POPIN)], items: [row(["A"]), row(["A"])] }));
    expect(picture(shown)).toEqual(["A", "A"]);
  });

  it("compares what the named method answers, and warns of a cell without it", () => {
    const warnings = logged("warning");
    const items = ["x", "y"].map((text) => row([new Text({ text }).data("key", 1), new CheckBox()]));
    // The name data#key is split into the method data and its argument key, which answers 1 for
    // both rows. The second cell is therefore merged although the texts x and y differ. The check
    // boxes lack the other method, so isDuplicate warns and leaves them unmerged.
    const columns = [merging({ mergeFunctionName: "data#key" }), merging({ mergeFunctionName: "nothing" })];
    expect(picture(render(table({ columns, items })))).toEqual(["x|", '"|']);
    expect(warnings[0]).toMatch(
      /^mergeFunctionName property is defined on Element qel.m.Column#.* of Element qel.m.Ch/,
    );
  });

  it("compares a row that is rendered alone with its neighbours", () => {
    const items = [row(["A"]), row(["A"]), row(["B"])];
    const shown = render(table({ columns: [merging()], items }));
    // Going from the last row up leaves the wrong value in the column each time: after B, the
    // second A would count as new, and after that A, the first would count as a repetition. The
    // picture holds only if each row is compared with the one above it.
    for (const item of items.toReversed()) item.rerender();
    expect(picture(shown)).toEqual(["A", '"', "B"]);

    // The second row now has no visible row above. Its neighbour's value becomes NaN, which equals
    // nothing, so its mark as a duplicate is outdated and the row has to be rendered again.
    items[0].setVisible(false);
    flush();
    flush();
    expect(picture(shown)).toEqual(["A", "B"]);
  });

  it("goes on through the pages of a growing table, and follows a change of its data", () => {
    const model = new JSONModel(["A", "A", "A", "B"].map((name, id) => ({ name, id })));
    const items = { path: "/", template: row([new Text({ text: "{name}" })]), templateShareable: false };
    const shown = render(table({ columns: [merging()], items, growing: true, growingThreshold: 2 }).setModel(model));
    shown._oGrowingDelegate?.requestNewPage();
    expect(picture(shown)).toEqual(["A", '"', '"', "B"]);

    // The new data are the last two entries of the old, with the ids 2 and 3. An A that was merged
    // into the one above now comes first and must show its value.
    model.setData(["A", "B"].map((name, id) => ({ name, id: id + 2 })));
    flush();
    expect(picture(shown)).toEqual(["A", "B"]);
  });
});

describe("a pop-in", () => {
  const withPopin = (items = [row(["a1", "b1"]), row(["a2", "b2"])], settings = {}) =>
    render(table({ columns: [column("A"), column("B", POPIN)], items, ...settings }));

  it("lists header and value of each pop-in column, and labels the row", () => {
    const columns = [
      column("A"),
      column("B", { ...POPIN, popinDisplay: "Inline", hAlign: "End", footer: new Text() }),
      column("C", { ...POPIN, popinDisplay: "WithoutHeader" }),
      column("", POPIN),
    ];
    const first = row(["a", "b", "c"]);
    const shown = render(table({ columns, items: [first] }));
    // B shows header and value, C its value alone, and the fourth column nothing, as the row has
    // no fourth cell. That makes two lines in the pop-in.
    expect(picture(shown)).toEqual(["A", "a", "B:bc"]);
    expect(first.$Popin().find(".qelMListTblSubCntRow")).toHaveLength(2);
    // The column's alignment to the end does not carry over into the pop-in.
    expect(first.$Popin().find(".qelMListTblSubCntValInline > *").css("text-align")).toBe("left");
    expect(first.getDomRef()).toHaveAttribute("aria-labelledby", `${first.getId()} ${first.getId()}-sub`);
  });

  it("is there exactly once, with one copy of the header, for as long as its row is shown", () => {
    const shown = withPopin();
    const [first, second] = shown.getItems();
    first.rerender();
    expect(picture(shown)).toEqual(["A", "a1", "B:b1", "a2", "B:b2"]);
    // The column holds one copy of its header for each pop-in. Two rows make two copies, and
    // rendering the first again must replace its copy, not add a third.
    expect(shown.getColumns()[1].getDependents()).toHaveLength(2);

    first.setVisible(false);
    second.destroy(true);
    flush();
    expect(picture(shown)).toEqual(["A"]);
    first.setVisible(true);
    flush();
    expect(picture(shown)).toEqual(["A", "a1", "B:b1"]);
    expect(shown.getColumns()[1].getDependents()).toHaveLength(1);
  });

  it("keeps the focus when its row is rendered again", () => {
    const button = new Button({ text: "b" });
    const shown = withPopin([row(["a", button])]);
    button.focus();
    shown.getItems()[0].rerender();
    expect(button.getDomRef()).toHaveFocus();
  });

  it("is pressed as a part of its row, except on a control that takes the tap", async () => {
    const pressed: unknown[] = [];
    const button = new Button({ text: "b", press: () => pressed.push("button") });
    const items = [row(["a1", button], { type: "Active" }), row(["a2", "b2"], { type: "Active" })];
    const shown = withPopin(items);
    shown.attachItemPress((event) => pressed.push(event.getParameter("listItem"), event.getParameter("srcControl")));
    await click(button);

    const popin = items[1].$Popin().get(0);
    await mouse.down(popin);
    // The button is held until the row looks active, since a quick click could be over before that
    // state shows.
    await expect.poll(() => popin?.classList.contains("qelMLIBActive")).toBe(true);
    await mouse.up();
    await expect.poll(() => pressed).toEqual(["button", items[1], items[1]]);
    expect(items[1].getDomRef()).toHaveFocus();
  });

  it("belongs to its row for Tab and F7", async () => {
    const [first, second] = [new Button({ text: "b1" }), new Button({ text: "b2" })];
    const shown = withPopin([row(["a1", first]), row(["a2", second])]);
    const behind = render(new Button({ text: "behind" }));
    shown.getItems()[0].focus();
    await keys("{F7}");
    expect(first.getDomRef()).toHaveFocus();
    // F7 returns to the row, the first Tab enters its pop-in and the second leaves the table,
    // passing over the button in the other row.
    await keys("{F7}{Tab}{Tab}");
    expect(behind.getDomRef()).toHaveFocus();
    await keys("{Shift>}{Tab}{/Shift}");
    expect(first.getDomRef()).toHaveFocus();
  });

  it("takes Space, Enter and Delete for its row when it has the focus itself, not when its content has", async () => {
    const [itemPress, onDelete] = [vi.fn(), vi.fn()];
    const button = new Button({ text: "b" });
    const item = row(["a", button], { type: "Active" });
    const shown = withPopin([item]).attachItemPress(itemPress).attachDelete(onDelete);
    const outcomes = [];
    // The targets are functions because changing the mode can render the row anew, so the element
    // must be looked up after flush. The pop-in needs a tabindex to take the focus at all.
    for (const target of [() => button.$(), () => item.$Popin().attr("tabindex", -1)]) {
      for (const [mode, key] of [
        ["MultiSelect", " "],
        ["Delete", "{Enter}{Delete}"],
      ] as const) {
        shown.setMode(mode);
        flush();
        target().get(0)?.focus();
        await keys(key);
        outcomes.push([item.getSelected(), itemPress.mock.calls.length, onDelete.mock.calls.length]);
      }
    }
    // The first two outcomes belong to the button, the last two to the pop-in. Calls add up over
    // the rounds, while the selection made by Space is gone once the mode is Delete.
    expect(outcomes).toEqual([
      [false, 0, 0],
      [false, 0, 0],
      [true, 0, 0],
      [false, 1, 1],
    ]);
  });

  it("of a table inside a cell is pressed once", async () => {
    const press = vi.fn();
    const inner = row(["a", "b"], { type: "Active" });
    const nested = table({ columns: [column("A"), column("B", POPIN)], items: [inner], itemPress: press });
    withPopin([row([nested, "b"])]);
    // The click bubbles from the inner pop-in through the outer row as well, yet must count as one
    // press of the inner row.
    await click(inner.$Popin().get(0));
    await expect.poll(() => press).toHaveBeenCalledOnce();
  });
});

it("renders no row outside a table", () => {
  const stray = render(row(["a"]));
  expect(getCore().createRenderManager().getHTML(stray)).toBe("");
});

it("shows a header's new text in the pop-ins", () => {
  const shown = render(table({ columns: [column("A"), column("B", POPIN)] }));
  shown.getColumns()[1].getHeader()?.setProperty("text", "New", true);
  flush();
  // Two rows have a pop-in each, and each pop-in has its own copy of the header, hence the text
  // twice.
  expect(shown.$().find(".qelMListTblSubCntHdr").text()).toBe("NewNew");
});
