/*
 * Exercises the segmented button through rendered controls: how clicks, keys and setters move the
 * selection, how items, key and model stay in step, and how the room is divided among the
 * segments. The small helpers build controls and read back what the page shows, so most
 * expectations compare the DOM and not the control's fields. The width tests need an environment
 * that really lays out the page. Changes of the parent's width reach the control through a resize
 * listener, and so they are polled for.
 */
import { describe, expect, it, vi } from "vitest";
import { click, keys } from "../../../test/support/input";
import { flush, owned, render } from "../../../test/support/stage";
import JSONModel from "../../model/json/JSONModel";
import Button from "../button/Button";
import SegmentedButton from "./SegmentedButton";
import SegmentedButtonItem from "./SegmentedButtonItem";

const buttons = (...texts: string[]) => texts.map((text) => new Button({ text }));
/**
 * Class and aria-checked must agree for a segment to count. With no selection this is "", and two
 * selected segments would show as joined texts.
 */
const shown = (control: SegmentedButton) => control.$().children(".qelMSegBBtnSel[aria-checked=true]").text();
const outerWidths = (control: SegmentedButton) => control.getButtons().map((button) => button.$().outerWidth());

/**
 * The returned array keeps filling as events fire. An entry is text and key, so a button without
 * an item gives "Two:".
 */
function selections(control: SegmentedButton): string[] {
  const fired: string[] = [];
  control.attachSelect((event) => fired.push(`${event.getParameter("button").getText()}:${event.getParameter("key")}`));
  return fired;
}

/**
 * The third key looks like a binding, and has to come through as plain text in the key, the button
 * and the model.
 */
function bound(key: string) {
  const model = new JSONModel({ key, items: [{ key: "a" }, { key: "b" }, { key: "{c}" }] });
  const template = owned(new SegmentedButtonItem({ key: "{key}", text: "{key}" }));
  const control = new SegmentedButton({ selectedKey: "{/key}", items: { path: "/items", template } });
  return { model, control: render(control.setModel(model)) };
}

describe("selection", () => {
  it("follows a click on another enabled segment", async () => {
    const control = render(new SegmentedButton({ buttons: buttons("One", "Two", "Three") }));
    const fired = selections(control);
    const [one, two, three] = control.getButtons();
    three.setEnabled(false);
    flush();
    // The first click hits the segment selected by default and the second a disabled one, so only
    // the third fires.
    for (const button of [one, three, two]) await click(button);
    expect([fired, shown(control)]).toEqual([["Two:"], "Two"]);
    // Null falls back to the first segment. An unknown id is kept as the selection, matches no
    // button, and leaves nothing selected.
    expect(shown(control.setSelectedButton(null))).toBe("One");
    expect(shown(control.setSelectedButton("elsewhere"))).toBe("");
  });

  it("moves the focus past disabled segments, and selects by Space or Enter", async () => {
    const control = new SegmentedButton({ buttons: buttons("One", "Two", "Three", "Four") });
    control.getButtons()[1].setEnabled(false);
    const fired = selections(render(control));
    control.focus();
    // The arrow skips disabled Two, and Space selects Three. PageDown goes to Four, where the next
    // arrow stays because the navigation does not cycle, and Enter selects it. PageUp moves only
    // the focus.
    await keys("{ArrowRight} {PageDown}{ArrowRight}{Enter}{PageUp}");
    expect(fired).toEqual(["Three:", "Four:"]);
    expect(document.activeElement?.textContent).toBe("One");

    // The focus leaves backwards first, so that the later Tab would enter the control again if any
    // segment could still take it.
    await keys("{Shift>}{Tab}{/Shift}");
    control.setEnabled(false);
    flush();
    await keys("{Tab}");
    expect(control.getDomRef()!.contains(document.activeElement)).toBe(false);
  });

  it("lets go of a removed button, and selects the first", () => {
    const control = render(new SegmentedButton({ buttons: buttons("One", "Two", "Three") }));
    const fired = selections(control);
    const [, two, three] = control.getButtons();
    // The selection moves to One although the selected Two is still there, since removeButton
    // selects the first whichever button goes.
    control.setSelectedButton(two).removeButton(owned(three));
    three.firePress();
    expect([fired, shown(control), Object.hasOwn(three, "setEnabled")]).toEqual([[], "One", false]);
  });

  it("is a clone's own", () => {
    const control = render(new SegmentedButton({ buttons: buttons("One", "Two") }));
    const clone = render(control.clone());
    // If the original still listened to this button, its selection would name a button it does not
    // have, and it would show "".
    clone.getButtons()[1].firePress();
    expect([shown(control), shown(clone)]).toEqual(["One", "Two"]);
  });
});

describe("items", () => {
  it("keeps key and model in step, across renderings", async () => {
    const { model, control } = bound("b");
    expect(shown(control)).toBe("b");
    await click(control.getButtons()[2]);
    expect(model.getProperty("/key")).toBe("{c}");
    control.setSelectedButton(control.getButtons()[0]).rerender();
    expect([shown(control), model.getProperty("/key")]).toEqual(["a", "a"]);
  });

  it("replaces the buttons when the binding changes, also by none", () => {
    const { model, control } = bound("");
    const [former] = control.getButtons();
    // No new item has the key "", so the first one is selected by default.
    model.setProperty("/items", [{ key: "x" }, { key: "y" }]);
    flush();
    expect([former.bIsDestroyed, shown(control)]).toEqual([true, "x"]);
    // With no items left, updateItems skips removeAllButtons, and the old buttons go through
    // _destroyButtonsWithoutItem instead.
    model.setProperty("/items", []);
    expect(control.getButtons()).toEqual([]);
  });

  it("fires an item's press, and keeps the selection of items without keys", async () => {
    const press = vi.fn();
    const items = [new SegmentedButtonItem({ text: "One" }), new SegmentedButtonItem({ text: "Two", press })];
    const control = render(new SegmentedButton({ items }));
    await click(control.getButtons()[1]);
    // Both items have the same empty key. A search by key while rendering would find One first and
    // lose the user's choice.
    control.rerender();
    expect([press.mock.calls.length, shown(control)]).toEqual([1, "Two"]);
  });
});

describe("widths", () => {
  it("makes every segment as wide as the widest needs", () => {
    const control = new SegmentedButton({ buttons: buttons("A") });
    const widest = control.createButton("A longer text", "qel-icon://add");
    // The comma expression renders before the node is read, as there is none earlier.
    const node = (render(control, "width: 400px"), widest.getDomRef()!);
    expect(new Set(outerWidths(control)).size).toBe(1);
    expect(node.scrollWidth).toBeLessThanOrEqual(node.clientWidth);
    expect(control.$().outerWidth()).toBeLessThan(400);
  });

  // In the first case equal thirds of 230 pixels would be too narrow for the long text, while A
  // and B have room to give. In the second, four segments get 60 pixels each, and the padding has
  // to yield.
  it.each([
    ["another segment", "100%", 230, ["Measurements", "A", "B"]],
    ["the padding", "", 240, ["Tag", "Monat", "Quartal", "Woche"]],
  ])("cuts no text while %s has the room", (_, width, room, texts) => {
    const control = new SegmentedButton({ width, buttons: buttons(...texts) });
    render(control, `width: ${room}px`);
    const rooms = control.getButtons().map((button) => button.$().width() ?? 0);
    expect(rooms.filter((present, index) => present < Math.floor(control._aButtonWidth[index]))).toEqual([]);
  });

  it("goes on in further lines where its texts could not be read side by side", async () => {
    const control = new SegmentedButton({ buttons: buttons("Filter", "Sichern", "Drucken", "Prüfen") });
    // Side by side, each segment would get at most 110 / 4 = 27.5 pixels, below the 40 that
    // sizeSegments wants for a longer text.
    render(control, "width: 110px");
    expect(new Set(control.getButtons().map((button) => button.$().offset()!.top)).size).toBeGreaterThan(1);
    control.$().parent().css("width", "500px");
    await expect.poll(() => new Set(control.getButtons().map((button) => button.$().offset()!.top)).size).toBe(1);
  });

  it("cuts no text in a parent that fits its content", () => {
    // The parent takes its width from the segments, so there may be no pixel to spare.
    // contentWidths shortens nothing while less than two pixels a segment are missing.
    const segments = render(new SegmentedButton({ buttons: buttons("Measurements", "A") }), "display: inline-block");
    const cut = segments
      .$()
      .children()
      .toArray()
      .filter((segment) => segment.scrollWidth > segment.clientWidth);
    expect(cut).toEqual([]);
  });

  it("shares what a fixed width leaves over", () => {
    const control = new SegmentedButton({ width: "300px", buttons: buttons("A", "B", "C") });
    control.getButtons()[0].setWidth("140px");
    // The fixed 140 comes off first, and the other two share the rest: (300 - 140) / 2 = 80.
    expect(outerWidths(render(control))).toEqual([140, 80, 80]);
  });

  it("follows the parent with a percentage", async () => {
    const control = render(new SegmentedButton({ width: "100%", buttons: buttons("A", "B") }), "width: 200px");
    expect(outerWidths(control)).toEqual([100, 100]);
    control.$().parent().css("width", "300px");
    await expect.poll(() => outerWidths(control)).toEqual([150, 150]);
  });
});

it("a segmented button shows items that come or go after its key", () => {
  const [a, b, c] = ["a", "b", "c"].map((key) => owned(new SegmentedButtonItem({ key, text: key })));
  // The key "c" is set while no item has it, and is kept. Rendering then finds the added item and
  // selects its segment.
  const control = render(new SegmentedButton({ items: [a, b], selectedKey: "c" }).addItem(c));
  control.removeItem(a);
  flush();
  expect([control.$().text(), shown(control), control.getSelectedKey()]).toEqual(["bc", "c", "c"]);
});
