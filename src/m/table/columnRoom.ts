// Columns that share the width equally can be too narrow for a word or a field while others have room to spare. Then the
// content decides on the widths. Where even that does not suffice, long words are broken, and the table can be scrolled
// sideways.

import { $ } from "../../platform/dom";
import type Table from "./Table";

/** A word or address that has no claim to stay in one piece. */
const LONG_WORD = /[\p{L}\d]{20}|\S{40}/u;
/** In em. A text that ends in an ellipsis has no claim to more. */
const LONGEST_WORD = 10;
const TEXTS = ".qelMText, .qelMLabel, .qelMLnk, .qelMObjectIdentifier, .qelMObjStatus, .qelMObjectAttributeDiv";

const BY_CONTENT = "qelMListTblByContent";
const HAS_LONG_TEXT = "qelMListTblCellLong";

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
  const cells = [...node.querySelectorAll<HTMLElement>(":scope > * > tr > .qelMListTblCell:not([colspan])")];
  const tooSmall = isFixed ? cells.filter((cell) => isTooSmall(cell, em)) : [];
  if (fits() && tooSmall.length === 0) return;

  node.classList.add(BY_CONTENT);
  if (fits()) return;
  const long = new Set(cells.filter((cell) => hasLongText(cell, em)));
  if (tooSmall.length > 0 && tooSmall.every((cell) => long.has(cell))) node.classList.remove(BY_CONTENT);
  else for (const cell of long) cell.classList.add(HAS_LONG_TEXT);
}

const isCut = (node: Element) => node.scrollWidth > node.clientWidth;

/** Whether a cell cuts its content or breaks a word. A long text may end in an ellipsis, though. */
function isTooSmall(cell: HTMLElement, em: number): boolean {
  const content = cell.firstElementChild;
  if (!content) return false;
  if (isCut(cell) || (isCut(content) && content.scrollWidth <= LONGEST_WORD * em)) return true;
  const isOneLine = content.clientHeight < 2 * em;
  return !isOneLine && breaksWord(cell, content.clientWidth / em);
}

/** Whether a cell holds a text that may be broken or cut, while no column is narrower than its words. */
function hasLongText(cell: HTMLElement, em: number): boolean {
  const content = cell.firstElementChild;
  if (!content?.matches(TEXTS)) return false;
  const isCuttable = getComputedStyle(content).textOverflow === "ellipsis";
  return isCuttable ? content.scrollWidth > LONGEST_WORD * em : LONG_WORD.test(content.textContent);
}

/** Whether a word goes on in the next line. Shorter ones than with so many letters cannot. */
function breaksWord(cell: HTMLElement, letters: number): boolean {
  const range = document.createRange();
  const texts = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    for (const { 0: word, index } of (texts.currentNode as Text).data.matchAll(/[^\s-]+-?/g)) {
      if (word.length < letters) continue;
      range.setStart(texts.currentNode, index);
      range.setEnd(texts.currentNode, index + word.length);
      if (range.getClientRects().length > 1) return true;
    }
  }
  return false;
}
