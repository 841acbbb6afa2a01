/*
 * Extends the dialog's rendering so that the visible panel, if there is one, follows the content
 * in a div whose id joins the dialog's and the panel's ids.
 */
import Renderer from "../../core/rendering/Renderer";
import DialogRenderer from "../dialog/DialogRenderer";
import type P13nDialog from "./P13nDialog";

const P13nDialogRenderer = Renderer.extend(DialogRenderer, {
  CSS_CLASS: "qelMP13nDialog",

  renderAfterContent(rm, dialog: P13nDialog) {
    const panel = dialog.getVisiblePanel();
    if (!panel) return;
    rm.write(`<div id="${dialog.getId()}-panel_${panel.getId()}" class="qelMP13nDialogPanel">`);
    rm.renderControl(panel);
    rm.write("</div>");
  },
});

export default P13nDialogRenderer;
