/*
 * Exercises a button group through clicks, arrow keys, changes to its buttons and data binding.
 * Many of the groups are built from a string with one button per letter, so the rendered text
 * gives the order and the marked letter the choice. Where the fired indexes are compared too, they
 * show that only the user's own choices raise an event.
 */
import { describe, expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { boxOf, click, finger, keys } from "../../../test/support/input";
import { flush, logged, owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import RadioButton from "./RadioButton";
import RadioButtonGroup from "./RadioButtonGroup";

function create(texts: string, settings = {}) {
  const group = new RadioButtonGroup({
    buttons: texts.split("").map((text) => new RadioButton({ text })),
    ...settings,
  });
  const fired: number[] = [];
  group.attachSelect((event) => fired.push(event.getParameter("selectedIndex")));
  return { group: render(group), fired };
}

function shown(group: RadioButtonGroup): string {
  // Pending changes must be rendered first, or the DOM could still show the former choice. An
  // empty result means that no button is marked.
  flush();
  return group.$().find(".qelMRbSel").text();
}

describe("radio button group", () => {
  it("selects once per click, and follows the arrows through the grid", async () => {
    const { group, fired } = create("abcdefg", { columns: 3 });
    await click(group.aRBs![4]);
    // The rows are abc, def and g. Down from e (4) finds nothing below it and goes on at the top
    // of the next column with c (2), then f (5), then wraps to a (0). Up from there returns to f
    // (5). Right with Control held selects nothing.
    await keys("{ArrowDown}{ArrowDown}{ArrowDown}{ArrowUp}{Control>}{ArrowRight}{/Control}");
    expect([fired, shown(group)]).toEqual([[4, 2, 5, 0, 5], "f"]);
    const [a, , , d] = group.aRBs!.map(boxOf);
    expect([d.left, d.top]).toEqual([a.left, a.bottom]);
  });

  it("only moves the focus while read-only", async () => {
    const { group, fired } = create("abc", { editable: false });
    group.focus();
    await keys("{ArrowDown} ");
    expect([fired, shown(group), document.activeElement?.textContent]).toEqual([[], "a", "b"]);
  });

  it("keeps the selected choice while others come and go", () => {
    const { group, fired } = create("abc", { selectedIndex: 1 });
    // The index -1 puts x in front, so b moves from 1 to 2. Destroying a, then at 1, brings it
    // back to 1.
    group.insertButton(new RadioButton({ text: "x" }), -1);
    expect([group.getSelectedIndex(), shown(group)]).toEqual([2, "b"]);
    group.getButtons()[1].destroy();
    expect([group.getSelectedIndex(), shown(group)]).toEqual([1, "b"]);
    owned(group.removeButton(group.getSelectedButton()!.getId())!);
    expect([shown(group), group.$().text(), fired]).toEqual(["x", "xc", []]);
    expect(owned(new RadioButtonGroup()).removeAllButtons()).toBeNull();
  });

  it("moves a button of its own, and keeps the selected choice", () => {
    const { group } = create("abc", { selectedIndex: 1 });
    const [a, b, c] = group.getButtons();
    // A button that is already in the group is moved, not doubled: abc becomes cab, b at 1 makes
    // that cba, and adding a leaves it last.
    expect([shown(group.insertButton(c, 0)), group.$().text()]).toEqual(["b", "cab"]);
    expect([shown(group.insertButton(b, 1).addButton(a)), group.$().text()]).toEqual(["b", "cba"]);
    expect(group.getSelectedButton()).toBe(b);
  });

  it("refuses a negative index, and corrects one that is too high", () => {
    const warnings = logged("warning");
    const { group } = create("abc", { selectedIndex: 1 });
    expect(shown(group.setSelectedIndex(-1))).toBe("b");
    // Unlike -1, the 5 is accepted although there are only three buttons, so none is marked. The
    // next rendering sets it to 0.
    expect(shown(group.setSelectedIndex(5))).toBe("");
    group.invalidate();
    expect(shown(group)).toBe("a");
    expect(warnings).toEqual(["Invalid index, will not be changed", "Invalid index, set to 0"]);
  });

  it("follows bound buttons, and writes the index back", async () => {
    // The braces in the data must come out as plain text, not be taken for another binding.
    const model = new JSONModel({ index: 1, choices: [{ text: "a" }, { text: "{b}" }] });
    const buttons = { path: "/choices", template: owned(new RadioButton({ text: "{text}" })) };
    const group = render(new RadioButtonGroup({ selectedIndex: "{/index}", buttons }).setModel(model));
    expect(shown(group)).toBe("{b}");
    model.setProperty("/choices/1/text", "c");
    expect(shown(group)).toBe("c");
    await click(group.aRBs![0]);
    expect(model.getProperty("/index")).toBe(0);
  });

  it("keeps the user's choice among bound buttons when others come before it", async () => {
    const choices = (texts: string) => texts.split("").map((text) => ({ text }));
    const model = new JSONModel(choices("abc"));
    const buttons = { path: "/", template: owned(new RadioButton({ text: "{text}" })) };
    const group = render(new RadioButtonGroup({ buttons }).setModel(model));
    await click(group.aRBs![1]);
    // Each call passes newly made objects, so neither position nor object identity leads back to
    // b, whose index becomes 2, 2 and 0.
    const seen = ["xabc", "cxba", "bc"].map((texts) => (model.setData(choices(texts)), shown(group)));
    expect([seen, group.getSelectedIndex(), document.activeElement?.textContent]).toEqual([["b", "b", "b"], 0, "b"]);
  });

  it("takes a tap on a bound button that moves meanwhile", async () => {
    const choices = (texts: string) => texts.split("").map((text) => ({ text }));
    const { core, load } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const model = new (load("qel/ui/model/json/JSONModel"))(choices("abc"));
    const buttons = { path: "/", template: new (load("qel/m/RadioButton"))({ text: "{text}" }) };
    const group = new (load("qel/m/RadioButtonGroup"))({ buttons }).setModel(model).placeAt("content");
    core.applyChanges();
    await finger.down(group.aRBs![1]);
    // The press began on b at index 1. The new data puts b at 2 before the finger lifts, and the
    // tap must still select b.
    model.setData(choices("xabc"));
    core.applyChanges();
    await finger.up();
    await expect.poll(() => [group.getSelectedButton()?.getText(), group.getSelectedIndex()]).toEqual(["b", 2]);
  });

  it("works after having been made disabled and invisible", async () => {
    const { group, fired } = create("ab", { enabled: false, visible: false });
    group.setEnabled(true).setVisible(true);
    flush();
    group.focus();
    await keys("{End}");
    expect(fired).toEqual([1]);
  });
});
