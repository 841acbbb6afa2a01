// Contact sheets: many pictures of screens in one file.

import { writeFileSync } from "node:fs";
import type { Browser } from "playwright";

export interface Picture {
  caption: string;
  isFailure: boolean;
  /** A JPEG file. */
  image: Buffer;
  width: number;
  height: number;
}

/** Small enough to be seen in full size. */
const [SHEET_WIDTH, SHEET_HEIGHT] = [1500, 1500];
/** Phones are shown as they are, and of larger screens two fit side by side. */
const scaleFor = (width: number) => Math.min(1, Math.max(0.65, 480 / width));
const GAP = 12;
const CAPTION = 48;

/** Shares pictures out to sheets, those of a height side by side. */
export function arrange(pictures: Picture[]): Picture[][] {
  const sheets: Picture[][] = [[]];
  let [x, y, row] = [0, 0, 0];
  for (const picture of pictures.toSorted((one, other) => one.height - other.height)) {
    const scale = scaleFor(picture.width);
    const [width, height] = [picture.width * scale + GAP, picture.height * scale + CAPTION + GAP];
    if (x + width > SHEET_WIDTH - GAP) [x, y, row] = [0, y + row, 0];
    if (y + Math.max(row, height) > SHEET_HEIGHT) {
      sheets.push([]);
      [x, y, row] = [0, 0, 0];
    }
    sheets.at(-1)!.push(picture);
    x += width;
    row = Math.max(row, height);
  }
  return sheets.filter((sheet) => sheet.length > 0);
}

const escape = (text: string) => text.replaceAll("&", "&amp;").replaceAll("<", "&lt;");

/** Writes pictures as one file. */
export async function writeSheet(browser: Browser, file: string, pictures: Picture[]): Promise<void> {
  const page = await browser.newPage({ viewport: { width: SHEET_WIDTH, height: 100 } });
  const figures = pictures.map(({ caption, isFailure, image, width }) => {
    const shown = Math.round(width * scaleFor(width));
    const colour = isFailure ? "#ffc9c9" : "#fff";
    return `<figure style="margin:0;width:${shown}px"><figcaption style="color:${colour};height:${CAPTION}px;overflow:hidden">${escape(caption)}</figcaption>
      <img width="${shown}" src="data:image/jpeg;base64,${image.toString("base64")}"></figure>`;
  });
  await page.setContent(`<body style="margin:${GAP}px;background:#445;font:13px sans-serif;display:flex;flex-wrap:wrap;
    gap:${GAP}px;align-items:flex-start">${figures.join("")}`);
  writeFileSync(file, await page.screenshot({ fullPage: true }));
  await page.close();
}
