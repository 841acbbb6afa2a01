// Columns that share the width equally can be too narrow for a word or a field while others have room to spare. Then the
// content decides on the widths. Where even that does not suffice, long words are broken, and the table can be scrolled
// sideways.

import { $ } from "../../platform/dom";
import type Table from "./Table";

/** A word or address that has no claim to stay in one piece. */
const LONG_WORD = /[\p{L}\d]{20}|\S{30}/u;
/** In em. A text that ends in an ellipsis has no claim to more. */
const LONGEST_LINE = 10;
/** What stays in one piece: a word, or the whole of a short text. */
const PIECE = /^.{1,12}$|[^\s-]+-?/gu;
const TEXTS = ".qelMText, .qelMLabel, .qelMLnk, .qelMObjectIdentifier, .qelMObjStatus, .qelMObjectAttributeDiv";

const BY_CONTENT = "qelMListTblByContent";
const HAS_LONG_TEXT = "qelMListTblCellLong";
const IS_TIGHT = "qelMListTblTight";
const IS_SCROLLED = "qelMListTblWide";
/** The column after a hidden first one has to keep off the edge. */
const HIDES_FIRST = "qelMListTblNoFirst";

/** Gives each column room for its fields and words, as far as there is any. */
export function makeRoom(table: Table): void {
  const node = table.getTableDomRef();
  if (!node) return;
  const container = node.parentElement!;
  const { scrollLeft, offsetHeight } = container;
  // Meanwhile nothing around the table may move, or the page would lose its scroll position.
  container.style.minHeight = `${offsetHeight}px`;
  fitColumns(node, container, table.getFixedLayout());
  container.style.minHeight = "";
  if (scrollLeft !== 0) container.scrollLeft = scrollLeft;
}

function fitColumns(node: HTMLElement, container: HTMLElement, isFixed: boolean): void {
  const em = parseFloat(getComputedStyle(node).fontSize);
  const room = Math.ceil($(container).width() ?? 0);
  const fits = () => node.offsetWidth <= room;
  node.style.setProperty("--table-room", `${room}px`);

  for (const cell of node.querySelectorAll(`.${HAS_LONG_TEXT}`)) cell.classList.remove(HAS_LONG_TEXT);
  node.classList.toggle(BY_CONTENT, !isFixed);
  node.classList.remove(IS_TIGHT, IS_SCROLLED);
  const first = node.querySelector(".qelMListTblCell");
  node.classList.toggle(HIDES_FIRST, first !== null && getComputedStyle(first).display === "none");
  const cells = [...node.querySelectorAll<HTMLTableCellElement>(":scope > * > tr > .qelMListTblCell:not([colspan])")];
  if (fits() && !(isFixed && anyTooSmall(cells, em))) return;

  node.classList.add(BY_CONTENT);
  if (fits()) return;
  const long = cells.filter((cell) => hasLongText(cell, em)).map((cell) => [cell, widestShortWord(cell)] as const);
  for (const [cell, width] of long) {
    cell.classList.add(HAS_LONG_TEXT);
    cell.style.setProperty("--cell-word", `${width}px`);
  }
  node.classList.toggle(IS_TIGHT, !fits());
  node.classList.toggle(IS_SCROLLED, !fits());
}

const isCut = (node: Element) => node.scrollWidth > node.clientWidth;

/** Whether any cell cuts its content or breaks a word. Measures as few of them as it can. */
function anyTooSmall(cells: HTMLTableCellElement[], em: number): boolean {
  const widths: number[] = [];
  const fields = new Set<string>();
  return cells.some((cell) => {
    const content = cell.firstElementChild;
    if (!content) return false;
    const column = cell.cellIndex;
    widths[column] ??= $(cell).width() ?? 0;
    if (hasShortWords(content, widths[column] / em)) return false;
    // The fields of a column need the same room, whatever they hold.
    const field = content.matches(".qelMInputBase") ? `${column} ${content.className}` : "";
    if (fields.has(field)) return false;
    if (field) fields.add(field);
    return isTooSmall(cell, content, em);
  });
}

/** Whether a text surely fits, since no letter is wider than 1 em. */
function hasShortWords(content: Element, letters: number): boolean {
  if (!content.matches(".qelMText, .qelMLnk")) return false;
  const text = content.textContent;
  const pieces = content.matches(".qelMTextNoWrap, .qelMLnk") ? [text] : text.match(PIECE);
  return !pieces?.some((piece) => piece.length >= letters);
}

function isTooSmall(cell: Element, content: Element, em: number): boolean {
  if (isCut(cell) || isCut(content)) return true;
  const isOneLine = content.clientHeight < 2 * em;
  return !isOneLine && piecesOf(cell).some(({ rects }) => rects.length > 1);
}

/** Whether a cell holds a text that may be broken or cut, while no column is narrower than its words. */
function hasLongText(cell: HTMLElement, em: number): boolean {
  const content = cell.firstElementChild;
  if (!content?.matches(TEXTS)) return false;
  const isCuttable = getComputedStyle(content).textOverflow === "ellipsis";
  return isCuttable ? content.scrollWidth > LONGEST_LINE * em : LONG_WORD.test(content.textContent);
}

function widestShortWord(cell: HTMLElement): number {
  const words = piecesOf(cell).filter(({ text }) => text.length < 20);
  return Math.ceil(Math.max(0, ...words.flatMap(({ rects }) => Array.from(rects, ({ width }) => width))));
}

function piecesOf(cell: Element): { text: string; rects: DOMRectList }[] {
  const range = document.createRange();
  const texts = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT);
  const pieces = [];
  while (texts.nextNode()) {
    for (const { 0: text, index } of (texts.currentNode as Text).data.matchAll(PIECE)) {
      range.setStart(texts.currentNode, index);
      range.setEnd(texts.currentNode, index + text.length);
      pieces.push({ text, rects: range.getClientRects() });
    }
  }
  return pieces;
}
