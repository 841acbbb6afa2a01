/*
 * Renders text fields while a word is composed, while the mouse selects, or before an undo, and
 * judges the outcome by node identity, by the selection or by what the next keys do to the value.
 * The hold on a field lives in module state that outlasts a test, so each test that presses the
 * mouse or starts a composition also ends it. Where a node has to stay the same, the browser must
 * support `moveBefore`.
 */
import { expect, test } from "vitest";
import { boxOf, keys, mouse } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import { Box } from "../fixtures/controls";
import Item from "../items/Item";
import JSONModel from "../../model/json/JSONModel";
import Input from "../../m/input/Input";
import CustomListItem from "../../m/list/items/CustomListItem";
import List from "../../m/list/List";
import TextArea from "../../m/textArea/TextArea";
import VBox from "../../m/flexBox/VBox";

test("a field in which a word is being composed keeps its node while new data comes", async () => {
  const content = new Input({ value: "{name}", placeholder: "{info}" });
  const list = render(new List({ items: { path: "/", template: new CustomListItem({ content }) } }));
  const setInfo = (info: string) => list.setModel(new JSONModel([{ name: "Tea", info }, { name: "Jam" }]));
  setInfo("old");
  flush();
  const field = list.$().find("input")[0] as HTMLInputElement;
  field.focus();
  await keys("{End}s");
  field.dispatchEvent(new CompositionEvent("compositionstart", { bubbles: true }));
  setInfo("new");
  // Setting the model has only scheduled a rendering. This one runs at once, with the composition
  // still open.
  list.rerender();
  expect(list.$().find("input")[0]).toBe(field);
  expect([field.value, field.placeholder, document.activeElement]).toEqual(["Teas", "new", field]);

  field.dispatchEvent(new CompositionEvent("compositionend", { bubbles: true }));
  await keys("!{Enter}");
  list.rerender();
  // The hold ended with the composition, so an ordinary rendering replaces the node again.
  expect(list.$().find("input")[0]).not.toBe(field);
  expect(list.getModel()!.getProperty("/0/name")).toBe("Teas!");
});

test.each(["Text", "Number"] as const)(
  "what the mouse selects is replaced by what is typed next, although the field is rendered as the button goes down and again before it comes up (%s)",
  async (type) => {
    const [first, second] = [new Input(), new Input({ type, value: "1200" })];
    const box = render(new VBox({ items: [first, second] }));
    // Pressing the mouse on the second field takes the focus from the first, whose change then
    // renders the box while the button goes down.
    first.attachChange(() => box.rerender());
    const { left, top } = boxOf(second);
    first.focus();
    await keys("a");
    await mouse.down({ x: left + 100, y: top + 20 });
    // Dragging from behind the text back to its start selects all of 1200. If either rendering
    // lost that selection, the 7 would be added to the old digits instead of replacing them.
    await mouse.move({ x: left + 2, y: top + 20 });
    box.rerender();
    await mouse.up();
    await keys("7{Enter}");
    expect(second.getValue()).toBe("7");
  },
);

// The last two numbers of a row are the horizontal start and end of the drag, in pixels from the
// field's left edge. Both directions matter, because the fixed end of the selection lies behind
// the text in one and before it in the other.
test.each([
  ["Text", "rightwards", 2, 100],
  ["Number", "rightwards", 2, 100],
  ["Number", "leftwards", 100, 2],
] as const)("the mouse goes on selecting although the value changes (%s, %s)", async (type, _way, from, to) => {
  const field = new Input({ type, value: "1200" });
  render(new VBox({ items: field }));
  const { left, top } = boxOf(field);
  await mouse.down({ x: left + from, y: top + 20 });
  await mouse.move({ x: left + 25, y: top + 20 });
  // The value changes twice with the button down, once in mid-drag and once after the last move.
  // The 7 must replace all of 56, although the drag began over 1200.
  field.setValue("3400");
  await mouse.move({ x: left + to, y: top + 20 });
  field.setValue("56");
  await mouse.up();
  await keys("7");
  expect(field.getValue()).toBe("7");
});

test("the mouse also goes on selecting where the browser stops to do so", () => {
  const input = new Input({ value: "1200" });
  const box = render(new VBox({ items: input }));
  const field = input.getFocusDomRef() as HTMLInputElement;
  // Made by a script, these events select nothing by themselves.
  const point = (type: string, clientX: number) =>
    field.dispatchEvent(
      new PointerEvent(type, { pointerType: "mouse", bubbles: true, clientX, clientY: boxOf(field).top + 20 }),
    );
  field.focus();
  // Puts the caret behind the fourth character, where a real press to the right of the text would
  // have put it. The selection has to grow from there.
  field.setSelectionRange(4, 4);
  point("pointerdown", boxOf(field).left + 100);
  box.rerender();
  // After the rendering, the pointermove listener extends the selection itself, from offset 4 back
  // to 0. It does so whether the node was moved or replaced.
  point("pointermove", boxOf(field).left + 2);
  expect([field.selectionStart, field.selectionEnd]).toEqual([0, 4]);
  // Releases the field, which would otherwise still count as being selected in when the next test
  // starts.
  point("pointerup", boxOf(field).left + 2);
});

test("a field on which the mouse is down shows the text that its control renders next", async () => {
  // The id is what links the held node to its successor. A field without one is not held, and its
  // node would be replaced.
  const box = render(new Box({ markup: '<textarea id="note">old</textarea>' }));
  const field = box.$().find("textarea")[0] as HTMLTextAreaElement;
  await mouse.down(field);
  box.setMarkup('<textarea id="note">new</textarea>');
  flush();
  // The node stays, but both its default text and its current text differ from the new markup, so
  // the new text is taken over. Text typed since the last rendering would stay if the default were
  // unchanged.
  expect([box.$().find("textarea")[0], field.value]).toEqual([field, "new"]);
  await mouse.up();
});

test("a long text does not scroll under the mouse that selects in it", async () => {
  const area = new TextArea({ value: "line\n".repeat(60) });
  const box = render(new VBox({ items: area }));
  const field = area.getFocusDomRef()!;
  field.scrollTop = 400;
  await mouse.down(field);
  box.rerender();
  // Moving the node and focusing it can make the browser scroll to the caret, so the position is
  // checked together with the identity of the node.
  expect([area.getFocusDomRef(), field.scrollTop]).toEqual([field, 400]);
  await mouse.up();
});

test("a field that is rendered while the mouse is down on it looks focused, and suggests what fits the next keys", async () => {
  const suggestionItems = ["Riga", "Rome"].map((text) => new Item({ text }));
  const field = render(new Input({ showSuggestion: true, suggestionItems }));
  await mouse.down(field.getFocusDomRef());
  field.rerender();
  await mouse.up();
  expect(field.getDomRef()).toHaveClass("qelMFocus");
  // Ri fits Riga but not Rome, and the popup may open with a delay, hence the polling.
  await keys("Ri");
  await expect.poll(() => field._oSuggestionPopup?.isOpen()).toBe(true);
});

test("undo in a field that has been rendered leaves the other fields alone", async () => {
  const items = { path: "/", template: new Input({ value: "{name}" }) };
  const box = render(new VBox({ items }).setModel(new JSONModel([{ name: "Tea" }, { name: "Jam" }])));
  const [first, second] = box.getItems() as Input[];
  first!.focus();
  // Tab commits Teas in the first field. In the second, End drops the selection that tabbing into
  // a field makes, so that my is added to Jam.
  await keys("{End}s{Tab}{End}my");
  second!.rerender();
  // The new node has no typing to undo, so the browser would turn to the s in the first field.
  // With that prevented, Teas stays, and the exclamation mark still goes to the second field.
  await keys("{Control>}z{/Control}!{Enter}");
  expect(box.getModel()!.getProperty("/")).toEqual([{ name: "Teas" }, { name: "Jammy!" }]);
  expect(document.activeElement).toBe(second!.getFocusDomRef());
});
