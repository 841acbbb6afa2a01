/*
 * Drives rendered search fields with real keys, mouse and taps, and compares the fired events, the
 * text and the focus. Most tests run in the test page as on a desktop; the last boots a frame as a
 * phone, where focusing the input would call up the soft keyboard.
 */
import { expect, it } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, mouse, tap } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import type { SettingsOf } from "../../base/classes";
import { createEvent } from "../../platform/dom";
import CustomListItem from "../list/items/CustomListItem";
import List from "../list/List";
import SearchField from "./SearchField";

const inputOf = (field: SearchField) => field.getDomRef<HTMLInputElement>("I")!;

/**
 * Recording starts after the rendering, so `fired` holds just what the test itself sets off, with
 * both events in their common order.
 */
function shown(settings: SettingsOf<"qel.m.SearchField"> = {}) {
  const field = render(new SearchField(settings), "width: 300px");
  return { field, fired: recordEvents(field, "liveChange", "search") };
}

it("follows the typing, and searches on Enter and F5", async () => {
  const { field, fired } = shown({ showRefreshButton: true });
  field.rerender();
  expect(inputOf(field).placeholder).toBe("Search");
  await click(field);
  await keys("ab{Enter}{F5}");
  // F5 counts as a refresh although the field has the focus, unlike a click on the button. Enter
  // remains a search even with a refresh button.
  expect(fired).toEqual([
    ["liveChange", { newValue: "a" }],
    ["liveChange", { newValue: "ab" }],
    ["search", { query: "ab", refreshButtonPressed: false }],
    ["search", { query: "ab", refreshButtonPressed: true }],
  ]);
});

it("offers the reset button only with a text, which it clears", async () => {
  const { field, fired } = shown();
  expect(field.getDomRef("reset")).not.toBeVisible();
  // Setting the value by code shows the button but fires nothing, so the two events below stem
  // from the click alone.
  field.setValue("pear");
  await click(field.getDomRef("reset"));
  expect(fired).toEqual([
    ["liveChange", { newValue: "" }],
    ["search", { query: "" }],
  ]);
  expect(document.activeElement).toBe(inputOf(field));
});

it.each([false, true])("keeps its text if the mouse leaves the reset button before it comes up", async (isRendered) => {
  const { field } = shown({ value: "pear" });
  await mouse.down(field.getDomRef("reset"));
  // In the second case the rendering replaces the pressed button while the mouse is down, and the
  // release must still not count as a press.
  if (isRendered) field.rerender();
  await mouse.move(inputOf(field));
  await mouse.up();
  expect(field.getValue()).toBe("pear");
});

it("keeps the focus while its button is down, also in a list's row", async () => {
  const field = new SearchField({ value: "pear" });
  render(new List({ items: new CustomListItem({ content: field }) }));
  field.focus();
  // Pressing the mouse outside an input would normally blur it; the field prevents that, and the
  // list item around it must not undo this.
  await mouse.down(field.getDomRef("reset"));
  expect(document.activeElement).toBe(inputOf(field));
  await mouse.up();
});

it("refreshes by its button only while it does not have the focus", async () => {
  const { field, fired } = shown({ showRefreshButton: true, refreshButtonTooltip: "Reload" });
  const button = field.getDomRef("search")!;
  await click(button);
  // With the focus, the same button searches: its title goes, and the next click reports false for
  // `refreshButtonPressed`.
  field.focus();
  expect(button.title).toBe("");
  await click(button);
  expect(fired.map(([, parameters]) => parameters.refreshButtonPressed)).toEqual([true, false]);
  inputOf(field).blur();
  expect(button.title).toBe("Reload");
  expect(inputOf(field)).toHaveAccessibleDescription("Press F5 to refresh");
});

// The mouse comes up over the second field as after dragging a selection out of the first. Taking
// the focus then would lose that selection.
it("does not take the focus from the field in which the mouse went down", async () => {
  const [first, second] = [shown({ value: "pear" }).field, shown().field];
  await mouse.down(inputOf(first));
  await mouse.move(second.getDomRef("reset")!.parentElement);
  await mouse.up();
  expect(document.activeElement).toBe(inputOf(first));
});

it("neither clears nor searches while disabled", () => {
  const { field, fired } = shown({ value: "pear", enabled: false });
  // The event is triggered directly on the buttons, so that the field's own check of `enabled` is
  // what stops it.
  for (const part of ["reset", "search"]) field.$(part).trigger(createEvent("touchend"));
  expect([field.getValue(), fired]).toEqual(["pear", []]);
});

it("keeps the caret at the end across a rendering, if told not to select", () => {
  const { field } = shown({ value: "pear", selectOnFocus: false });
  field.focus();
  field.rerender();
  // "pear" has four characters, so 4 for both ends means a caret behind the text and no selection.
  expect(document.activeElement).toMatchObject({ selectionStart: 4, selectionEnd: 4 });
});

it("leaves the page while invisible, and never submits its form", () => {
  const { field } = shown();
  field.setVisible(false);
  flush();
  expect(field.getDomRef()).toBeNull();
  field.setVisible(true);
  flush();
  // `dispatchEvent` returns false when a listener has prevented the default, here the submission.
  expect(inputOf(field).form?.dispatchEvent(new Event("submit", { bubbles: true, cancelable: true }))).toBe(false);
});

it("on a phone, clears without opening or closing the keyboard, and closes it after a search", async () => {
  const { load, core, document, window } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  const field = new (load("qel/m/SearchField"))({ value: "pear" }).placeAt("content");
  core.applyChanges();
  const hasFocus = () => document.activeElement === inputOf(field);
  // The field has no focus, so the keyboard is closed and clearing must not open it.
  await tap(field.getDomRef("reset"));
  expect([field.getValue(), hasFocus()]).toEqual(["", false]);

  // `setValue` returns the field, so this tap lands on the field and focuses it. The keyboard then
  // counts as open, and clearing keeps it so.
  await tap(field.setValue("plum"));
  await tap(field.getDomRef("reset"));
  expect([field.getValue(), hasFocus()]).toEqual(["", true]);

  inputOf(field).dispatchEvent(new window.Event("search"));
  // The blur comes after a short delay, hence the poll.
  await expect.poll(hasFocus).toBe(false);
});
