/*
 * Tests how `Message` ranks severities and which icon it falls back on, using real elements and,
 * for the theme images, real image loading.
 */
import { expect, it } from "vitest";
import { logged, owned } from "../../../test/support/stage";
import Message from "./Message";

const LEVELS = ["None", "Information", "Success", "Warning", "Error"] as const;

it("orders messages by severity, with a missing one last", () => {
  const ascending = [undefined, ...LEVELS.map((level) => owned(new Message({ level })))];
  // The position in `ascending` serves as the expected rank, so every pair is checked both ways:
  // Warning at 4 against None at 1 must give 1, and the reverse -1.
  for (const [i, first] of ascending.entries()) {
    const results = ascending.map((second) => Message.compareByType(first, second));
    expect(results).toEqual(ascending.map((_, j) => Math.sign(i - j)));
  }
});

it("ranks an unknown level below success, and logs an error if it comes first", () => {
  const errors = logged("error");
  const unknown = { getLevel: () => "Odd" };
  // The unknown level ranks 2, between Information at 1 and Success at 3, so the sign changes
  // there. As the second operand it logs nothing.
  expect(LEVELS.map((level) => owned(new Message({ level })).compareByType(unknown))).toEqual([-1, -1, 1, 1, 1]);
  expect(Message.compareByType(unknown, owned(new Message()))).toBe(0);
  expect(errors).toEqual(["Comparison error"]);
});

// `None` is left out because `getDefaultIcon` then returns the message's own icon, not a theme
// image.
it.each(LEVELS.slice(1))("has images for the level %s in the configured theme", async (level) => {
  const widths = ["32x32", "48x48"].map(async (size) => {
    const image = Object.assign(new Image(), { src: owned(new Message({ level })).getDefaultIcon(size) });
    expect(image.src).toContain("/themes/qel_frostline/img/message/");
    // Decoding rejects if the image can't be loaded, so a missing file fails the test. Afterwards
    // `width` is the image's real width, and "48x48" has fallen back to 16.
    await image.decode();
    return image.width;
  });
  expect(await Promise.all(widths)).toEqual([32, 16]);
});

it("uses its own icon when it has no level", () => {
  expect(owned(new Message({ icon: "qel-icon://add" })).getDefaultIcon()).toBe("qel-icon://add");
});
