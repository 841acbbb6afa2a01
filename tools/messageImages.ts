// Draws the images of the message levels. They are kept in the repository: run this after changing a colour or a glyph.
import { chromium } from "playwright";
import { launchOptions } from "./browser";
import { inRoot } from "./files";
import { GRID, pathOf } from "./icons";
import { readTokens } from "./styles";

const SIZES = [16, 32];
const LEVELS = {
  Error: { glyph: "alert-circle", color: "--qel-negative" },
  Warning: { glyph: "alert", color: "--qel-critical" },
  Success: { glyph: "check-circle", color: "--qel-positive" },
  Information: { glyph: "information", color: "--qel-accent" },
};

const tokens = readTokens();
const browser = await chromium.launch(launchOptions());
const page = await browser.newPage();

for (const [level, { glyph, color }] of Object.entries(LEVELS)) {
  // The shape has no size of its own; the svg around it scales it, so one string serves both
  // sizes.
  const shape = `<path fill="${tokens.get(color)}" d="${pathOf(glyph)}"/>`;
  for (const size of SIZES) {
    // Cuts a margin of one unit off the glyph's square: a GRID of 24 leaves 22 units, which 32
    // pixels enlarge by about 1.45.
    await page.setContent(`<svg width="${size}" height="${size}" viewBox="1 1 ${GRID - 2} ${GRID - 2}">${shape}</svg>`);
    const path = inRoot(`src/core/messageElement/assets/img/message/${size}x${size}/Message_Icon_${level}.png`);
    // Has to finish before the next setContent replaces the drawing. omitBackground leaves the
    // area around the glyph transparent.
    await page.locator("svg").screenshot({ path, omitBackground: true });
  }
}
await browser.close();
