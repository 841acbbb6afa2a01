// Columns that share the width equally can be too narrow for a word or a field while others have room to spare. Then the
// content decides on the widths. Where even that does not suffice, long words are broken, and the table can be scrolled
// sideways.

import { $ } from "../../platform/dom";
import type Table from "./Table";

/** In em. What is longer, such as an address, has no claim to stay in one piece. */
const LONGEST_WORD = 10;

const BY_CONTENT = "qelMListTblByContent";
const HAS_LONG_WORD = "qelMListTblCellLong";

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

  for (const cell of node.querySelectorAll(`.${HAS_LONG_WORD}`)) cell.classList.remove(HAS_LONG_WORD);
  node.classList.toggle(BY_CONTENT, !isFixed);
  const cells = [...node.querySelectorAll<HTMLElement>(":scope > * > tr > .qelMListTblCell:not([colspan])")];
  const tooSmall = isFixed ? cells.filter((cell) => isTooSmall(cell, em)) : [];
  if (fits() && tooSmall.length === 0) return;

  node.classList.add(BY_CONTENT);
  if (fits()) return;
  const long = new Set(cells.filter((cell) => hasLongWord(cell, em)));
  if (tooSmall.length > 0 && tooSmall.every((cell) => long.has(cell))) node.classList.remove(BY_CONTENT);
  else for (const cell of long) cell.classList.add(HAS_LONG_WORD);
}

const isCut = (node: Element) => node.scrollWidth > node.clientWidth;

/** Whether a cell cuts its content or breaks a word. A long text may end in an ellipsis, though. */
function isTooSmall(cell: HTMLElement, em: number): boolean {
  const content = cell.firstElementChild;
  if (!content) return false;
  if (isCut(cell) || (isCut(content) && content.scrollWidth <= LONGEST_WORD * em)) return true;
  const isOneLine = content.clientHeight < 2 * em;
  return !isOneLine && hasWord(cell, content.clientWidth / em, (lines) => lines.length > 1);
}

/** Whether a cell, in which no word is broken now, claims more than its share. */
function hasLongWord(cell: HTMLElement, em: number): boolean {
  const content = cell.firstElementChild;
  if (!content) return false;
  const width = LONGEST_WORD * em;
  if (getComputedStyle(content).textOverflow === "ellipsis") return content.scrollWidth > width;
  return hasWord(cell, LONGEST_WORD, ([line]) => line?.width > width);
}

/** Returns whether a word with at least so many letters passes the test, which is given the word's place on each line. */
function hasWord(cell: HTMLElement, letters: number, test: (lines: DOMRectList) => boolean): boolean {
  const range = document.createRange();
  const texts = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    for (const { 0: word, index } of (texts.currentNode as Text).data.matchAll(/[^\s-]+-?/g)) {
      if (word.length < letters) continue;
      range.setStart(texts.currentNode, index);
      range.setEnd(texts.currentNode, index + word.length);
      if (test(range.getClientRects())) return true;
    }
  }
  return false;
}
