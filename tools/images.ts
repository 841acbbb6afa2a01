// Draws the themes' bitmap images. They are kept in the repository: run this after changing a colour or a glyph.
import { chromium } from "playwright";
import { launchOptions } from "./browser.ts";
import { inRoot } from "./files.ts";
import { GRID, pathOf } from "./icons.ts";
import { readTokens } from "./styles.ts";

const SIZES = [16, 32];
const LEVELS = {
  Error: { glyph: "alert-circle", color: "--qel-negative" },
  Warning: { glyph: "alert", color: "--qel-critical" },
  Success: { glyph: "check-circle", color: "--qel-positive" },
  Information: { glyph: "information", color: "--qel-accent" },
};

const EXPANDERS = { Maximize: "chevron-down", Minimize: "chevron-up" };

const tokens = readTokens();
const browser = await chromium.launch(launchOptions());
const page = await browser.newPage();

/**
 * Replaces the content of the one shared page, so calls have to be awaited in turn.
 */
async function draw(file: string, glyph: string, color: string, size: number): Promise<void> {
  const shape = `<path fill="${tokens.get(color)}" d="${pathOf(glyph)}"/>`;
  // The view box leaves out one unit on each side of the glyph's square: a GRID of 24 shows 22 by
  // 22 units, so at size 16 a unit takes 16/22 of a pixel.
  await page.setContent(`<svg width="${size}" height="${size}" viewBox="1 1 ${GRID - 2} ${GRID - 2}">${shape}</svg>`);
  // Captures the svg element alone and without the page's white backdrop, so the area around the
  // glyph stays transparent.
  await page.locator("svg").screenshot({ path: inRoot(file), omitBackground: true });
}

// Four levels in two sizes give eight files.
for (const [level, { glyph, color }] of Object.entries(LEVELS)) {
  for (const size of SIZES) {
    await draw(
      `src/core/messageElement/assets/img/message/${size}x${size}/Message_Icon_${level}.png`,
      glyph,
      color,
      size,
    );
  }
}
for (const [name, glyph] of Object.entries(EXPANDERS)) {
  await draw(`src/layout/form/assets/img/form/${name}.png`, glyph, "--qel-accent", 40);
}
await browser.close();
