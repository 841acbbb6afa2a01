import { declareClass, published } from "../../../base/classes";
import Control from "../../../core/Control";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import { safeUrl, writeHref } from "../links";

/** A card that presents one thing. It stands where it is placed, for instance in a popover. */
@published
export default class QuickView extends declareClass(Control, "qel.ui.vq7.QuickView", {
  properties: {
    firstTitle: { type: "string" },
    /** An address, which makes a link of the title. */
    firstTitleHref: { type: "string" },
    /** The kind of thing. */
    type: { type: "string" },
    /** An icon or an image. */
    icon: { type: "string" },
    /** Has no effect, since this card has no actions. */
    showActionBar: { type: "boolean", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: { content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" } },
  renderer: render,
}) {}

function render(rm: RenderWriter, view: QuickView): void {
  rm.write("<div").writeControlData(view).addClass("qelUiQv").writeClasses().write('><div class="qelUiQvHeader">');
  if (safeUrl(view.getIcon())) rm.writeIcon(view.getIcon(), "qelUiQvIcon", { alt: "" });
  rm.write('<div><div class="qelUiQvType">').writeEscaped(view.getType()).write("</div>");
  if (view.getFirstTitle()) {
    rm.write('<a class="qelUiQvTitle qelUiQvLink"');
    writeHref(rm, view.getFirstTitleHref());
    rm.write(">").writeEscaped(view.getFirstTitle()).write("</a>");
  }
  rm.write("</div></div>");
  for (const control of view.getContent()) rm.renderControl(control);
  rm.write("</div>");
}
