// On a narrow screen, a column that is too small for one of its words gets room from the others. Where they have none
// left, the table can be scrolled sideways.

import { ScreenSizes } from "../shared/sizes";
import type Table from "./Table";

/** In em. What is longer, such as an address, is broken. */
const LONGEST_WORD = 10;

const MEASURED = "qelMListTblCellMeasured";
const BROKEN = "qelMListTblCellBroken";
const BY_CONTENT = "qelMListTblByContent";

/** Lets the content decide on the widths too, if a word would be broken otherwise. */
export function makeRoomForWords(table: Table): void {
  const node = table.getTableDomRef();
  if (!node) return;
  node.classList.remove(BY_CONTENT);
  if (node.parentElement!.clientWidth >= ScreenSizes.tablet) return;

  // Only these cells are laid out once more, without breaking words. For all of them that takes long.
  const breaksWord = createWordCheck();
  const cells = [...node.querySelectorAll(":scope > * > tr > .qelMListTblCell")];
  const doubtful = cells.filter((cell) => isTooSmall(cell) || breaksWord(cell.firstElementChild));
  for (const cell of doubtful) cell.classList.add(MEASURED);
  const limit = LONGEST_WORD * parseFloat(getComputedStyle(node).fontSize);
  const tooSmall = doubtful.filter(isTooSmall);
  const broken = tooSmall.filter((cell) => cell.scrollWidth > limit);
  for (const cell of doubtful) cell.classList.remove(MEASURED);
  for (const cell of broken) cell.classList.add(BROKEN);
  node.classList.toggle(BY_CONTENT, tooSmall.length > broken.length);
}

const isTooSmall = (cell: Element) => cell.scrollWidth > cell.clientWidth;

/** Creates a check for texts with a word as wide as themselves. Such a word may be broken, unless it has a hyphen. */
function createWordCheck(): (content: Element | null) => boolean {
  const canvas = document.createElement("canvas").getContext("2d")!;
  return (content) => {
    if (!content?.classList.contains("qelMText")) return false;
    const { width, height } = content.getBoundingClientRect();
    const style = getComputedStyle(content);
    if (height < 2 * parseFloat(style.lineHeight)) return false;
    canvas.font = style.font;
    return content.textContent.split(/\s+/).some((word) => canvas.measureText(word).width > width - 1);
  };
}
