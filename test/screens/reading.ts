// Texts can be read, and fields have room to type in.

import {
  type Box,
  boxesAround,
  contentBox,
  innerBox,
  intersect,
  linesOf,
  scrollsSideways,
  widthOf,
} from "./geometry.ts";
import { controlAround, isOnOtherPage, isShown, type Sight, TOLERANCE } from "./sight.ts";

/** Four letters, and two letters with an ellipsis. */
const [LEAST_FIELD, LEAST_TEXT] = [34, 26];

/** A date with its icon. A row that shares half a small phone with its delete button has less, and no room for long words. */
const LEAST_ROW = 148;
const isInTightRow = (node: Element) => (node.closest(".qelMLIBContent")?.clientWidth ?? LEAST_ROW) < LEAST_ROW;

/** The side of a switch that does not show, and labels for screen readers alone. */
const WAITING = ".qelMSwtText[aria-hidden], .qelUiHidden";

const TYPED_INTO = "input:not([type=file], [type=checkbox], [type=radio]), textarea";

/** A number with its unit, or either of them. Half of it says something else. */
const AMOUNT = /^[\d.,]+( \S{1,3})?$|^[A-Z]{3}$/;

const DATE = /^\d\d\.\d\d\.\d{4}$/;

/** Whole words that nobody would break. */
const SHORT_WORD = /(?<![^\s-])[^\s-]{2,14}(?![^\s-])/gu;

/** What hides parts of a text for good, from the inside to the outside. */
function hidingBoxes(text: Text): HTMLElement[] {
  const boxes = boxesAround(text);
  const scroller = boxes.findIndex(scrollsSideways);
  return scroller < 0 ? boxes : boxes.slice(0, scroller);
}

/** A text that is cut ends in an ellipsis and leaves something to read. */
export function checkText(sight: Sight, text: Text): void {
  const parent = text.parentElement!;
  if (parent.closest(WAITING) || isOnOtherPage(parent)) return;
  const hiding = hidingBoxes(text);
  const isForScreenReaders = hiding.some(
    (box) => (box.clientWidth <= 1 || box.clientHeight <= 1) && getComputedStyle(box).textOverflow !== "ellipsis",
  );
  if (isForScreenReaders) return;
  const report = (kind: string) =>
    sight.report(kind, controlAround(parent), `"${text.data.trim().replace(/\s+/g, " ").slice(0, 40)}"`);

  const lines = linesOf(text);
  for (const line of lines) {
    const cutter = hiding.findIndex((box) => {
      const frame = innerBox(box);
      return line.left < frame.left - TOLERANCE || line.right > frame.right + TOLERANCE;
    });
    if (cutter < 0) continue;
    const hasEllipsis = hiding.slice(0, cutter + 1).some((box) => getComputedStyle(box).textOverflow === "ellipsis");
    if (!hasEllipsis) return report("has a text cut without an ellipsis");
    if (AMOUNT.test(text.data.trim())) return report("cuts a number or its unit");
    const shown = widthOf(intersect(line, innerBox(hiding[cutter])));
    if (shown < Math.min(widthOf(line), LEAST_TEXT)) return report("shows nothing of its text");
  }
  const { hyphens, webkitLineClamp } = getComputedStyle(parent);
  // Browsers hyphenate with dictionaries that the one of the tests lacks. Of a text that shows one line, no word goes on.
  const mayBreak = hyphens === "auto" || webkitLineClamp === "1" || isInTightRow(parent);
  if (!mayBreak && breaksShortWord(text, lines)) report("breaks a short word");
}

const lineCount = (lines: Iterable<Box>) => new Set(Array.from(lines, ({ top }) => Math.round(top))).size;

function breaksShortWord(text: Text, lines: Box[]): boolean {
  if (lineCount(lines) < 2) return false;
  const range = document.createRange();
  return [...text.data.matchAll(SHORT_WORD)].some(({ index, 0: word }) => {
    range.setStart(text, index);
    range.setEnd(text, index + word.length);
    return lineCount(range.getClientRects()) > 1;
  });
}

export function checkFields(sight: Sight): void {
  for (const input of sight.root.querySelectorAll<HTMLElement>(TYPED_INTO)) {
    if (!isShown(input) || isOnOtherPage(input)) continue;
    const room = widthOf(contentBox(input));
    if (room < LEAST_FIELD)
      sight.report("has no room for four letters", controlAround(input), `${Math.round(room)} px`);
    const isDate = DATE.test((input as HTMLInputElement).value) && !isInTightRow(input);
    if (isDate && input.scrollWidth > input.clientWidth + TOLERANCE) sight.report("cuts a date", controlAround(input));
  }
}
