// On a narrow screen, a column that is too small for one of its words gets room from the others. Where they have none
// left, the table can be scrolled sideways.

import { ScreenSizes } from "../shared/sizes";
import type Table from "./Table";

/** In em. What is longer, such as an address, is broken. */
const LONGEST_WORD = 10;

const WAYS = { measured: "qelMListTblMeasured", byContent: "qelMListTblByContent", broken: "qelMListTblCellBroken" };

/** Lets the content decide on the widths too, if a word would be broken otherwise. */
export function makeRoomForWords(table: Table): void {
  const node = table.getTableDomRef();
  if (!node) return;
  node.classList.remove(WAYS.byContent);
  if (node.parentElement!.clientWidth >= ScreenSizes.tablet) return;

  const limit = LONGEST_WORD * parseFloat(getComputedStyle(node).fontSize);
  node.classList.add(WAYS.measured);
  const cells = [...node.querySelectorAll(":scope > * > tr > .qelMListTblCell")];
  const tooSmall = cells.filter((cell) => cell.scrollWidth > cell.clientWidth);
  const broken = tooSmall.filter((cell) => cell.scrollWidth > limit);
  node.classList.remove(WAYS.measured);
  for (const cell of broken) cell.classList.add(WAYS.broken);
  node.classList.toggle(WAYS.byContent, tooSmall.length > broken.length);
}
