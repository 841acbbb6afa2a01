/*
 * Checks the text area through its rendered field: the markup, the events of typing, the length
 * limit and the claiming of touch moves. The first three tests render into the test stage, while
 * the touch test boots a frame as a phone.
 */
import { expect, it } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { finger, keys } from "../../../test/support/input";
import { render } from "../../../test/support/stage";
import type { ControlEvent } from "../../kit/events";
import TextArea from "./TextArea";

const fieldOf = (area: TextArea) => area.getDomRef<HTMLTextAreaElement>("inner")!;

it("renders its size, and any value as it is", () => {
  // The leading line break would be lost in parsing unless doubled, and the end tag would close
  // the field early unless escaped.
  const value = "\n</textarea>\n";
  const area = render(new TextArea({ value, rows: 5, cols: 30, wrapping: "Hard" }));
  expect(fieldOf(area)).toMatchObject({ value, rows: 5, cols: 30, wrap: "hard" });

  const tall = render(new TextArea({ height: "200px", width: "150px" }));
  expect(fieldOf(tall)).toMatchObject({ offsetHeight: 192, offsetWidth: 150 });
});

it("follows each key, breaks the line on Enter, reverts on Escape and commits on leaving", async () => {
  const area = render(new TextArea());
  // Typing after a second rendering shows that the new field is bound to the input handler as
  // well.
  area.rerender();
  const fired = recordEvents(area, "liveChange", "change");
  area.focus();
  await keys("x{Escape}a{Enter}");
  expect(area.getValue()).toBe("a\n");
  fieldOf(area).blur();
  // Escape reports the return to "" as a liveChange. Enter adds a line break without a change
  // event, which comes once, on blur.
  expect(fired.map(([name, { value }]) => [name, value])).toEqual([
    ["liveChange", "x"],
    ["liveChange", ""],
    ["liveChange", "a"],
    ["liveChange", "a\n"],
    ["change", "a\n"],
  ]);
});

it("cuts what is set and what the browser lets through", () => {
  const area = render(new TextArea({ maxLength: 3, value: "abcdef" }));
  expect(area.getValue()).toBe("abc");
  // Setting the value by script bypasses the browser's own limit, so the input handler has to cut
  // "uvwxyz" to "uvw".
  area.$("inner").val("uvwxyz").trigger("input");
  expect([fieldOf(area).value, area.getValue()]).toEqual(["uvw", "uvw"]);
});

// Moving down by 60 at the top has nothing to scroll and is left to the page. Moving up by 60
// scrolls the text. With 90 across and 20 down the move counts as horizontal, and is claimed even
// at the top.
it.each([
  [{ y: 60 }, false],
  [{ y: -60 }, true],
  [{ x: 90, y: 20 }, true],
])("at the top of its text, claims a finger's move by %j: %s", async (by, claimed) => {
  const { load, core } = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
  const area = new (load("qel/m/TextArea"))({ value: "line\n".repeat(60), rows: 10 }).placeAt("content");
  const marks = new Set<boolean>();
  area.addDelegate({ ontouchmove: (event: ControlEvent) => marks.add(event.isMarked()) });
  core.applyChanges();
  await finger.drag(area, by);
  expect([...marks]).toEqual([claimed]);
});
