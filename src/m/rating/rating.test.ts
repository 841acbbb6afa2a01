/*
 * Drives a rating by setters, mouse, finger and keys, and compares its value, its events and the
 * widths of its rows. The expected numbers rest on five symbols in a row 126 px wide. The phone
 * tests wait for the theme before they create the control, because symbol sizes are measured at
 * rendering and then kept for the page.
 */
import { describe, expect, it } from "vitest";
import { bootFrame } from "../../../test/support/frame";
import { centreOf, finger, keys, mouse } from "../../../test/support/input";
import { flush, logged, render } from "../../../test/support/stage";
import { getCore } from "../../kit/core";
import RatingIndicator from "./RatingIndicator";

function create(settings = {}) {
  const rating = render(new RatingIndicator(settings), "margin-left: 50px");
  const fired: string[] = [];
  rating.attachChange((event) => fired.push(`change ${event.getParameter("value")}`));
  rating.attachLiveChange((event) => fired.push(`live ${event.getParameter("value")}`));
  /** The point at a share of the row's width. */
  const at = (share: number) => ({ ...centreOf(rating), x: centreOf(rating).x + (share - 0.5) * 126 });
  return { rating, fired, at };
}

describe("rating indicator", () => {
  it("shows a rounded value by clipping rows that lie exactly over each other", () => {
    const { rating } = create();
    // 2.3 is rounded to 2.5, which fills half of the 126 px.
    rating.setValue(2.3);
    expect(["sel", "unsel-wrapper", "unsel"].map((part) => rating.$(part).width())).toEqual([63, 63, 126]);
    expect(rating.$("unsel").offset()).toEqual(rating.$("sel").offset());
    expect(rating.$().attr("aria-valuetext")).toBe("2.5 of 5");
    expect(rating.setVisualMode("Full").setValue(2.3).getValue()).toBe(2);
  });

  it("corrects a value that is too high before rendering, and ignores one afterwards", () => {
    const warnings = logged("warning");
    const { rating } = create({ value: 7 });
    // The 7 was accepted while nothing was rendered, and the first rendering cut it to 5. Now 6
    // and NaN are refused with a warning, and -1 without one.
    expect(rating.setValue(6).setValue(-1).setValue(NaN).getValue()).toBe(5);
    expect(warnings).toEqual([
      "Set value to maxValue because value is > maxValue (7 > 5).",
      'Ignored new rating value "6" because it is out  of range (0-5)',
      'Ignored new rating value "NaN" because it is NAN',
    ]);
  });

  it("previews a drag, and stores its end", async () => {
    const { rating, fired, at } = create();
    await mouse.down(at(0.3));
    // 0.3 of the row is 1.5 symbols, which the threshold of 0.25 lifts to 1.75, so 2 are
    // previewed: 2 * 22 + 4 = 48 px.
    expect([rating.getValue(), rating.$("hov").width(), rating.$("sel").is(":visible")]).toEqual([0, 48, false]);
    await mouse.move(at(1.3));
    await mouse.up();
    // The set drops repeats, since the end of a press reports its live value once more before the
    // change.
    expect([rating.getValue(), ...new Set(fired)]).toEqual([5, "live 2", "live 5", "change 5"]);
  });

  it("takes what a finger has pressed, even if new data moves it away meanwhile", async () => {
    const frame = await bootFrame({ device: "phone", config: { libs: "qel.m" } });
    await expect.poll(() => frame.core.isThemeApplied()).toBe(true);
    const rating = new (frame.load("qel/m/RatingIndicator"))().placeAt(frame.document.body);
    frame.core.applyChanges();
    await finger.down(rating);
    rating.$().css("margin-left", "-40px");
    await finger.up();
    expect(rating.getValue()).toBe(3);
  });

  it("takes what the mouse has pressed, even if the page scrolls under it", async () => {
    const { rating, at } = create();
    rating.$().parent().width(5000);
    scrollTo(40, 0);
    await mouse.down(at(0.5));
    // Scrolling back moves the row 40 px to the right under the resting pointer. Measured anew,
    // the pointer would be at 23 of 126 px and give 1.
    scrollTo(0, 0);
    await mouse.up();
    expect(rating.getValue()).toBe(3);
  });

  it("drops a press during which it was disabled", async () => {
    const { rating, fired, at } = create();
    await mouse.down(at(0.3));
    rating.setEnabled(false);
    await mouse.up();
    rating.setEnabled(true);
    await mouse.move(at(0.9));
    expect([rating.getValue(), fired]).toEqual([0, ["live 2"]]);
  });

  it("counts from the right on a right-to-left phone", async () => {
    const frame = await bootFrame({ device: "phone", config: { rtl: "true", libs: "qel.m" } });
    await expect.poll(() => frame.core.isThemeApplied()).toBe(true);
    const rating = new (frame.load("qel/m/RatingIndicator"))().placeAt(frame.document.body);
    frame.core.applyChanges();
    // On a row of 126 px, this ends at 33 px, or 1.31 symbols from the left. That is 3.69 from the
    // right, which becomes 4.
    await finger.drag(rating, { x: -30 });
    expect(rating.getValue()).toBe(4);
  });

  it("takes keys, and digits without an event", async () => {
    const { rating, fired } = create({ value: 4.5 });
    rating.focus();
    // Up reaches 5 and then changes nothing, Enter at the maximum starts over at 0, Down stays
    // there, Space adds 0.5, and the digit 7 is cut to 5 silently.
    await keys("{ArrowUp}{ArrowUp}{Enter}{ArrowDown} 7");
    expect([rating.getValue(), fired.filter((entry) => entry.startsWith("change"))]).toEqual([
      5,
      ["change 5", "change 0", "change 0.5"],
    ]);
  });

  it("changes glyphs in place, and releases the symbols of a former rendering", () => {
    const { rating } = create({ id: "stars" });
    rating.setIconSelected("qel-icon://flag");
    flush();
    expect(getCore().byId("stars__icon0")?.prop("src")).toBe("qel-icon://flag");
    // An image can't replace a glyph in place, so the rows are rendered again. Symbols 0 to 14 are
    // destroyed, and the numbering goes on at 15.
    rating.setIconSelected("/files/src/m/image/fixtures/dot.svg");
    flush();
    expect([getCore().byId("stars__icon0"), rating.$("sel").children("img")[0].id]).toEqual([
      undefined,
      "stars__icon15",
    ]);
  });
});
