// Contact sheets: many pictures of screens in one file.

import { writeFileSync } from "node:fs";
import type { Browser } from "playwright";

export interface Picture {
  caption: string;
  isFailure: boolean;
  /** A JPEG file. */
  image: Buffer;
  width: number;
}

/** How large the screens are shown, and how wide a sheet is. */
const [SCALE, SHEET_WIDTH] = [0.6, 1900];

const escape = (text: string) => text.replaceAll("&", "&amp;").replaceAll("<", "&lt;");

/** Writes pictures as one file. */
export async function writeSheet(browser: Browser, file: string, pictures: Picture[]): Promise<void> {
  const page = await browser.newPage({ viewport: { width: SHEET_WIDTH, height: 100 } });
  const figures = pictures.map(({ caption, isFailure, image, width }) => {
    const shown = Math.round(width * SCALE);
    const colour = isFailure ? "#ffc9c9" : "#fff";
    return `<figure style="margin:0;width:${shown}px"><figcaption style="color:${colour}">${escape(caption)}</figcaption>
      <img width="${shown}" src="data:image/jpeg;base64,${image.toString("base64")}"></figure>`;
  });
  await page.setContent(`<body style="margin:12px;background:#445;font:13px sans-serif;display:flex;flex-wrap:wrap;
    gap:12px;align-items:flex-start">${figures.join("")}`);
  writeFileSync(file, await page.screenshot({ fullPage: true }));
  await page.close();
}
