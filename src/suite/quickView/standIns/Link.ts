/*
 * Renders its text as an anchor, with the text escaped and the address left to writeHref.
 */
import { declareClass, published } from "../../../base/classes";
import Control from "../../../core/Control";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import { writeHref } from "../links";

/** A value in a quick view that leads somewhere. */
@published
export default class Link extends declareClass(Control, "qel.ui.brallow.Link", {
  properties: { text: { type: "string" }, href: { type: "string" } },
  renderer: render,
}) {}

function render(rm: RenderWriter, link: Link): void {
  rm.write("<a").writeControlData(link).addClass("qelUiQvLink").writeClasses();
  // Has to come before the closing bracket is written, because the address is an attribute of the
  // still open start tag.
  writeHref(rm, link.getHref());
  rm.write(">").writeEscaped(link.getText()).write("</a>");
}
