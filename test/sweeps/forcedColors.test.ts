// Under the few colours of a user's own palette, what is selected looks different from what is not.

import { afterAll, beforeAll, expect, it } from "vitest";
import { commands, page } from "vitest/browser";
import type Control from "../../src/core/Control";
import Item from "../../src/core/items/Item";
import CheckBox from "../../src/m/checkbox/CheckBox";
import IconTabBar from "../../src/m/iconTabBar/IconTabBar";
import IconTabFilter from "../../src/m/iconTabBar/IconTabFilter";
import StandardListItem from "../../src/m/list/items/StandardListItem";
import List from "../../src/m/list/List";
import ProgressIndicator from "../../src/m/progressIndicator/ProgressIndicator";
import RadioButton from "../../src/m/radio/RadioButton";
import RatingIndicator from "../../src/m/rating/RatingIndicator";
import SegmentedButton from "../../src/m/segmentedButton/SegmentedButton";
import SegmentedButtonItem from "../../src/m/segmentedButton/SegmentedButtonItem";
import SelectList from "../../src/m/select/SelectList";
import Slider from "../../src/m/slider/Slider";
import Switch from "../../src/m/switch/Switch";
import ToggleButton from "../../src/m/button/ToggleButton";
import Calendar from "../../src/unified/dates/Calendar";
import DateRange from "../../src/unified/dates/DateRange";
import { flush, render } from "../support/stage";

/** Each makes a control in one of its two states. */
const CHOICES: Record<string, (chosen: boolean) => Control> = {
  "a check box": (selected) => new CheckBox({ selected }),
  "a radio button": (selected) => new RadioButton({ selected }),
  "a switch": (state) => new Switch({ state, customTextOn: " ", customTextOff: " " }),
  "a toggle button": (pressed) => new ToggleButton({ text: "Bold", pressed }),
  "a rating": (full) => new RatingIndicator({ value: full ? 5 : 2 }),
  "a slider": (far) => new Slider({ value: far ? 90 : 20, width: "12rem" }),
  "a progress bar": (far) => new ProgressIndicator({ percentValue: far ? 90 : 20, width: "12rem" }),
  "a row": (selected) =>
    new List({ mode: "SingleSelectMaster", items: new StandardListItem({ title: "Sencha", selected }) }),
  "a segment": (first) =>
    new SegmentedButton({
      items: ["a", "b"].map((key) => new SegmentedButtonItem({ key, text: "Tea" })),
      selectedKey: first ? "a" : "b",
    }),
  "a choice in a list": (first) =>
    new SelectList({ items: ["a", "b"].map((key) => new Item({ key, text: "Tea" })), selectedKey: first ? "a" : "b" }),
  "a tab": (first) =>
    new IconTabBar({
      items: ["a", "b"].map((key) => new IconTabFilter({ key, text: "Tea" })),
      selectedKey: first ? "a" : "b",
      expandable: false,
    }),
  "a day": (early) => new Calendar({ selectedDates: new DateRange({ startDate: new Date(2025, 2, early ? 11 : 18) }) }),
};
/** Pixels. A caret or a rounded corner is no difference that anybody notices. */
const LEAST_DIFFERENCE = 40;

// Test files share one window, so the palette has to be reset afterwards or later files would be
// rendered with it.
beforeAll(() => commands.emulateForcedColors(true));
afterAll(() => commands.emulateForcedColors(false));

/**
 * Returns the control's pixels as rows of four bytes each: red, green, blue and alpha. The
 * screenshot arrives as base64 text, so it is decoded as a PNG and drawn on a canvas, from which
 * the bytes can be read.
 */
async function photograph(control: Control): Promise<ImageData> {
  const base64 = await page.screenshot({ element: control.getDomRef()!, save: false });
  const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob());
  const canvas = new OffscreenCanvas(image.width, image.height).getContext("2d")!;
  canvas.drawImage(image, 0, 0);
  return canvas.getImageData(0, 0, image.width, image.height);
}

it.each(Object.entries(CHOICES))("%s shows what is selected", async (_, make) => {
  const looks = [];
  // For a segment, a choice in a list or a tab, both pictures show a selected item: first "b",
  // then "a". The difference is then the selection that has moved.
  for (const chosen of [false, true]) {
    const control = render(make(chosen));
    // `render` has already flushed once; this renders whatever became pending during that.
    flush();
    // A font that arrived between the two pictures would change the text, and the test could pass
    // without any visible selection.
    await document.fonts.ready;
    looks.push(await photograph(control));
    // Destroyed before the next one is made, so that the two are never on the page together.
    // `render` has also registered a destroy for the end of the test, so `destroy` runs twice on
    // each control.
    control.destroy();
  }
  // Views four bytes as one number, so a pixel counts once however many of its channels differ. A
  // picture of 100 by 20 pixels has 8000 bytes and gives 2000 numbers.
  const [before, after] = looks.map(({ data }) => new Uint32Array(data.buffer));
  // Pixels are compared by index, which only makes sense if both pictures have the same size. That
  // is why the two states of a choice share their texts and widths. Exactly 40 differing pixels
  // still fail; 41 pass.
  expect(before.filter((pixel, index) => pixel !== after[index]).length).toBeGreaterThan(LEAST_DIFFERENCE);
});
