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

  for (const cell of node.querySelectorAll<HTMLElement>(`.${HAS_LONG_TEXT}`)) {
    cell.classList.remove(HAS_LONG_TEXT);
    cell.style.removeProperty("--cell-word");
  }
  container.classList.toggle(BY_CONTENT, !isFixed);
  container.classList.remove(IS_TIGHT, IS_SCROLLED);
  const first = node.querySelector(".qelMListTblCell");
  node.classList.toggle(HIDES_FIRST, first !== null && getComputedStyle(first).display === "none");
  const cells = [...node.querySelectorAll<HTMLTableCellElement>(":scope > * > tr > .qelMListTblCell:not([colspan])")];
  if (fits() && !(isFixed && anyTooSmall(cells, em))) return;

  container.classList.add(BY_CONTENT);
  if (fits()) return;
  const long = cells.filter((cell) => hasLongText(cell, em));
  const mayFit = long.length === 0 || claimRoom(node, long, room, em);
  if (mayFit && fits()) return;
  container.classList.add(IS_TIGHT);
  if (mayFit && fits()) return;
  container.classList.add(IS_SCROLLED);
  node.style.setProperty("--table-room", `${room}px`);
}

/** A column with long texts: one of its cells, and the widths of its widest short and its longest word, in pixels. */
interface LongColumn {
  cell: HTMLElement;
  short: number;
  longest: number;
}

function measureWords(cells: HTMLTableCellElement[]): LongColumn[] {
  const columns: Record<number, LongColumn> = {};
  for (const cell of cells) {
    const column = (columns[cell.cellIndex] ??= { cell, short: 0, longest: 0 });
    const { short, longest } = widestWords(cell);
    column.short = Math.max(column.short, short);
    column.longest = Math.max(column.longest, longest);
  }
  return Object.values(columns);
}

/**
 * Gives the columns with long texts room for their words. The long ones stay whole, or else are broken once, before they
 * are broken anywhere. Tells whether the table fits then.
 */
function claimRoom(node: HTMLElement, cells: HTMLTableCellElement[], room: number, em: number): boolean {
  const columns = measureWords(cells);
  for (const cell of cells) cell.classList.add(HAS_LONG_TEXT);
  const widthFor = ({ short, longest }: LongColumn, share: number) =>
    Math.ceil(Math.max(short, share * longest + (share % 1) * 2 * em));
  /** Finds the greatest share of their longest words that the columns can have. */
  const findShare = (shares: number[]) => {
    node.style.width = "0";
    const least = node.offsetWidth;
    const widths = columns.map(({ cell }) => $(cell).width() ?? 0);
    node.style.width = "";
    return shares.find((share) => {
      const missing = columns.map((column, index) => Math.max(widthFor(column, share) - widths[index], 0));
      return missing.reduce((sum, pixels) => sum + pixels, least) <= room;
    });
  };
  const { classList } = node.parentElement!;
  let share = findShare([1, 0.5]);
  if (share === undefined) {
    classList.add(IS_TIGHT);
    share = findShare([0.5, 0]);
    classList.remove(IS_TIGHT);
  }
  for (const column of columns) column.cell.style.setProperty("--cell-word", `${widthFor(column, share ?? 0.5)}px`);
  return share !== undefined;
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
    // The fields of a column need the same room, whatever they hold, unless they have been given less than there is.
    const field = content.matches(".qelMInputBase, .qelMSF") ? `${column} ${content.className}` : "";
    if (fields.has(field) || (field && content.clientWidth < Math.floor(widths[column]))) return false;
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

/** Returns the widths of the widest short word and of the longest one that may not be cut, in pixels. */
function widestWords(cell: HTMLElement): { short: number; longest: number } {
  const isCuttable = getComputedStyle(cell.firstElementChild!).textOverflow === "ellipsis";
  const pieces = piecesOf(cell).map(({ text, rects }) => ({
    isShort: text.length < 20,
    width: Math.max(0, ...Array.from(rects, ({ width }) => width)),
  }));
  const widest = (some: typeof pieces) => Math.max(0, ...some.map(({ width }) => width));
  const short = widest(pieces.filter(({ isShort }) => isShort));
  return { short, longest: isCuttable ? short : widest(pieces) };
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
