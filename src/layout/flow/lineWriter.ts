/*
 * Turns the lines worked out by `wrapping` into nested `div` elements: a row, a container for each
 * item, and a content element that holds either the control or the members of a group. The writer
 * is a render manager with two more methods, and it only collects output; the layout flushes it
 * into its root after the last line.
 */
import type { RenderFacade } from "../../core/rendering/RenderManager";
import { getCore } from "../../kit/core";
import { groupMinWidth, type Item, lineShares, memberShares } from "./wrapping";

/** The render manager with which a flow layout writes its lines. */
export interface LineWriter extends RenderFacade {
  writeStylesAndClasses(): void;
  /** Opens a `div`. */
  writeHeader(id: string, styles: Record<string, string>, classes: (string | false)[]): void;
}

export function createLineWriter(): LineWriter {
  return Object.assign(getCore().createRenderManager(), { writeStylesAndClasses, writeHeader });
}

function writeStylesAndClasses(this: LineWriter): void {
  this.writeStyles().writeClasses();
}

/**
 * Styles and classes are gathered first and written together before the tag closes. An empty `id`
 * writes no attribute, and `false` stands for a class that does not apply.
 */
function writeHeader(this: LineWriter, id: string, styles: Record<string, string>, classes: (string | false)[]): void {
  this.write("<div");
  if (id) this.writeAttribute("id", id);
  for (const [name, value] of Object.entries(styles)) this.addStyle(name, value);
  // Compares the text made by `sized`, so a change of its format would lose this class.
  this.addClass(styles.width === "100%" && "qelUiRFLFullLength");
  for (const name of classes) this.addClass(name);
  this.writeStylesAndClasses();
  this.write(">");
}

/** Writes one line of a layout that is `width` pixels wide. */
export function writeLine(rm: LineWriter, id: string, line: Item[], width: number): void {
  const shares = lineShares(line, width);
  rm.writeHeader(id, {}, ["qelUiRFLRow", line.length <= 1 && "qelUiRFLCompleteRow"]);
  line.forEach((item, index) => writeContainer(rm, item, shares[index]));
  rm.write("</div>");
}

function writeContainer(rm: LineWriter, item: Item, share: number): void {
  const isGroup = item.breakWith.length > 0;
  // The cap keeps a container inside a narrow layout: with minima of 100 and 50 pixels in a layout
  // of 120, it asks for 120, not 150.
  rm.writeHeader(item.id, sized(`min(${groupMinWidth(item)}px, 100%)`, share), ["qelUiRFLContainer"]);
  rm.writeHeader("", {}, ["qelUiRFLContainerContent", isGroup && "qelUiRFLMultiContainerContent", paddingClass(item)]);
  if (isGroup) writeMembers(rm, [item, ...item.breakWith]);
  else rm.renderControl(item.control);
  rm.write("</div></div>");
}

function writeMembers(rm: LineWriter, members: Item[]): void {
  // These shares are percentages of the group's container and ignore the minima, which only the
  // `min-width` style enforces.
  const shares = memberShares(members);
  members.forEach((member, index) => {
    const styles = sized(`${member.minWidth}px`, shares[index]);
    rm.writeHeader(`${member.id}-multi${index}`, styles, ["qelUiRFLMultiContent", paddingClass(member)]);
    rm.renderControl(member.control);
    rm.write("</div>");
  });
}

const sized = (minWidth: string, share: number) => ({ "min-width": minWidth, width: `${share}%` });

const paddingClass = (item: Item) => item.padding && "qelUiRFLPaddingClass";
