/*
 * Extends the basic menu entry with a text and an icon, and passes writeRow a callback that writes
 * the two text cells.
 */
import { declareClass, published } from "../../base/classes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { writeRow } from "./itemMarkup";
import type Menu from "./Menu";
import MenuItemBase, { type ItemRenderInfo } from "./MenuItemBase";

/** A menu entry with a text and an icon. */
@published
export default class MenuItem extends declareClass(MenuItemBase, "qel.ui.unified.MenuItem", {
  library: "qel.ui.unified",
  properties: {
    text: { type: "string", group: "Appearance", defaultValue: "" },
    /** An icon URI or the address of an image. */
    icon: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: "" },
  },
}) {
  override render(rm: RenderWriter, item: MenuItem, menu: Menu, info: ItemRenderInfo): void {
    const id = item.getId();
    // The label parts are the id suffixes of the two cells below, so they must change together:
    // item "m1" gives "m1-txt" and "m1-scuttxt".
    writeRow(rm, { item, menu, info, labelParts: ["txt", "scuttxt"] }, () => {
      rm.write(`<div id="${id}-txt" class="qelUiMnuItmTxt">`).writeEscaped(item.getText()).write("</div>");
      rm.write(`<div id="${id}-scuttxt" class="qelUiMnuItmSCut"></div>`);
    });
  }
}
