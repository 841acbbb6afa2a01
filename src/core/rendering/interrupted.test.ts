// What the user is in the middle of goes on, although a listener has caused a rendering.

import { describe, expect, it, onTestFinished, vi } from "vitest";
import { commands } from "vitest/browser";
import { bootFrame } from "../../../test/support/frame";
import { click, keys, mouse, tap } from "../../../test/support/input";
import { flush, render } from "../../../test/support/stage";
import Input from "../../m/input/Input";
import Link from "../../m/link/Link";
import List from "../../m/list/List";
import SearchField from "../../m/searchField/SearchField";
import TextArea from "../../m/textArea/TextArea";
import Toolbar from "../../m/toolbar/Toolbar";
import { Box } from "../fixtures/controls";

// Each liveChange renders the list before the next key arrives, so every key shows whether the
// caret was put back. A native number input reports null as its selectionStart, so keptFocus has
// no selection to restore for it.
it.each([
  ["a search field", () => new SearchField()],
  ["a number field", () => new Input({ type: "Number" })],
])("%s whose every liveChange renders its list keeps the order of the keys", async (_, create) => {
  const field = create();
  const list = render(new List({ headerToolbar: new Toolbar({ content: field }) }));
  field.attachEvent("liveChange", () => list.rerender()).focus();
  // 1 and 3 give 13, the arrow puts the caret between them, 2 gives 123 and 4 gives 1243. If the
  // caret fell to the end after the 2, the result would be 1234.
  await keys("13{ArrowLeft}24");
  expect(field.getValue()).toBe("1243");
});

describe("leaving a field whose change renders the form", () => {
  it("by Tab reaches the next field", async () => {
    // The listener reads `form` only when it fires, by which time the next line has assigned it.
    const fields = [new TextArea({ change: () => form.rerender() }), new Input()];
    const form: Box = render(new Box({ content: fields }));
    fields[0].focus();
    // Tab makes the first field commit while the focus is on its way, so the rendering replaces
    // the field that the browser is moving to. The b arrives only if the move is completed on the
    // new node.
    await keys("a{Tab}b");
    expect(fields.map((field) => field.getValue())).toEqual(["a", "b"]);
  });

  it("by a tap reaches the next field", async () => {
    const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    const [Field, Panel] = [load("qel/m/Input"), load("qel/m/Panel")];
    const fields = [new Field(), new Field()];
    const form = new Panel({ content: fields }).placeAt("content");
    core.applyChanges();
    // The browser's own mouse events, which focus the field, come after the tap.
    fields[1].addDelegate({ ontap: () => form.rerender() });
    await tap(fields[0]);
    await keys("a");
    await tap(fields[1]);
    await keys("b");
    expect(fields.map((field) => field.getValue())).toEqual(["a", "b"]);
  });

  it("by the mouse presses a link once", async () => {
    const press = vi.fn();
    // Invalidating only schedules the rendering, so that `flush` can run it between the press and
    // the release. The count rules out a lost press as well as a doubled one.
    const [field, link] = [new TextArea({ change: () => form.invalidate() }), new Link({ text: "Save", press })];
    const form: Box = render(new Box({ content: [field, link] }));
    field.focus();
    await keys("a");
    await mouse.down(link);
    flush();
    await mouse.up();
    expect(press).toHaveBeenCalledOnce();
  });
});

it.each([
  { device: "mouse", press: click },
  { device: "finger", press: tap },
])("a press of a $device on something native that renders it has its effect", async ({ device, press }) => {
  if (device === "finger") {
    await commands.emulateTouch(true);
    // Runs even if an expectation fails, so that the emulation does not stay on for later tests.
    onTestFinished(() => commands.emulateTouch(false));
  }
  const markup =
    '<form><input type="checkbox"><label for="name">Name</label><input id="name"><button>Send</button></form>';
  const order = render(new Box({ markup }));
  const effects: string[] = [];
  const note = (event: { type: string; preventDefault(): void }) => {
    // Without this, submitting the form would navigate away from the test page.
    event.preventDefault();
    effects.push(event.type);
  };
  order.attachBrowserEvent("change", note).attachBrowserEvent("submit", note);
  // The click comes before the native change or submit that it causes, so the form is rendered
  // while that effect is still due.
  order.attachBrowserEvent("click", () => void order.setText(`${order.getText()}…`));
  // Each part is looked up just before its press, because the press before it may have replaced
  // the nodes.
  for (const part of ["[type=checkbox]", "button"]) await press(order.$().find(part)[0]);
  await expect.poll(() => effects).toEqual(["change", "submit"]);
  await press(order.$().find("label")[0]);
  await expect.poll(() => document.activeElement?.id).toBe("name");
});

it("an empty field does not ask for suggestions again when a rendering gives it the focus back", () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const suggest = vi.fn(() => field.rerender());
  const field: Input = render(new Input({ showSuggestion: true, startSuggestion: 0, suggest }));
  field.focus();
  // The focus that the rendering gives back could ask again, since a `startSuggestion` of 0
  // accepts an empty value. Two seconds of faked time let such a repeat come due.
  vi.advanceTimersByTime(2000);
  expect(suggest).toHaveBeenCalledOnce();
});
