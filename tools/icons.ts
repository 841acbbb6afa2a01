// Makes the icon font. src/theme/icons.json gives each built-in icon a glyph of the @mdi/js set: "poll"; turned
// clockwise by some degrees, "poll 90"; or enlarged as well, "poll 90 1.3".
import * as iconSet from "@mdi/js";
import svg2ttf from "svg2ttf";
import svgpath from "svgpath";
import { BUILT_IN_ICONS } from "../src/core/icon/builtInIcons.ts";
import { FONT_FAMILY, STARTER_ICONS } from "../src/core/icon/starterIcons.ts";
import { type Output, readText } from "./files.ts";

/** The side of the square in which the set's glyphs are drawn. It becomes one em. */
export const GRID = 24;
/** Coarse, because most coordinates then fit into one byte; a unit is still a tenth of a pixel at 24 px. */
const EM = 240;
const ASCENT = (EM * 7) / 8;

const paths: Record<string, unknown> = iconSet;

/** The SVG path of a glyph of the set. */
export function pathOf(glyph: string): string {
  const path = paths[`mdi-${glyph}`.replace(/-(\w)/g, (_, initial: string) => initial.toUpperCase())];
  if (typeof path !== "string") throw new Error(`The icon set has no glyph "${glyph}"`);
  return path;
}

function outlineOf(choice: string): string {
  const [glyph, degrees = 0, zoom = 1] = choice.split(" ");
  return svgpath(pathOf(glyph))
    .translate(-GRID / 2, -GRID / 2)
    .rotate(Number(degrees))
    .scale(Number(zoom))
    .translate(GRID / 2, GRID / 2)
    .scale(EM / GRID, -EM / GRID)
    .translate(0, ASCENT)
    .toString();
}

function svgFont(icons: typeof BUILT_IN_ICONS): string {
  const choices = JSON.parse(readText("src/theme/icons.json")) as Record<string, string>;
  const glyphs = new Map<number, string>();
  for (const { name, codePoint } of icons) {
    if (!choices[name]) throw new Error(`src/theme/icons.json has no glyph for "${name}"`);
    glyphs.set(codePoint, `<glyph unicode="&#${codePoint};" d="${outlineOf(choices[name])}"/>`);
  }
  return `<svg xmlns="http://www.w3.org/2000/svg"><font id="${FONT_FAMILY}" horiz-adv-x="${EM}">
    <font-face font-family="${FONT_FAMILY}" units-per-em="${EM}" ascent="${ASCENT}" descent="${ASCENT - EM}"/>
    ${[...glyphs.values()].join("")}</font></svg>`;
}

/** The uncompressed Embedded OpenType form of a TrueType font, for old Internet Explorer. */
function toEot(ttf: Buffer): Buffer {
  const names = [FONT_FAMILY, "Regular", "Version 1.0", FONT_FAMILY, ""].map((name) => {
    const field = Buffer.alloc(4 + 2 * name.length);
    field.writeUInt16LE(field.write(name, 4, "utf16le"), 2);
    return field;
  });
  const eot = Buffer.concat([Buffer.alloc(80), ...names, ttf]);
  const field = { size: 0, fontSize: 4, version: 8, charset: 26, weight: 28, magicNumber: 34, checksum: 60 };
  eot.writeUInt32LE(eot.length, field.size);
  eot.writeUInt32LE(ttf.length, field.fontSize);
  eot.writeUInt32LE(0x20001, field.version);
  eot.writeUInt8(1, field.charset);
  eot.writeUInt32LE(400, field.weight);
  eot.writeUInt16LE(0x504c, field.magicNumber);
  const headTable = ttf.readUInt32BE(ttf.indexOf("head") + 8);
  eot.writeUInt32LE(ttf.readUInt32BE(headTable + 8), field.checksum);
  return eot;
}

export function buildIconFont(): Output {
  const copyright = "Glyphs from Material Design Icons by Pictogrammers, under the Apache License 2.0";
  // A fixed time stamp makes every build give the same bytes.
  const fontOf = (icons: typeof BUILT_IN_ICONS) => Buffer.from(svg2ttf(svgFont(icons), { copyright, ts: 0 }).buffer);
  const ttf = fontOf(BUILT_IN_ICONS);
  const file = `qel/ui/core/themes/base/fonts/${FONT_FAMILY}`;
  return { [`${file}.ttf`]: ttf, [`${file}.eot`]: toEot(ttf), [`${file}-starter.ttf`]: fontOf(STARTER_ICONS) };
}
