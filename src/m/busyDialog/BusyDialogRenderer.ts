/*
 * Writes the dialog's markup in a single pass: the root with its state classes, the escaped title
 * if there is one, then the label, the indicator and, if asked for, the cancel button. Label,
 * indicator and button are controls that the dialog holds in its own fields, and they render
 * themselves here.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import { mobile } from "../../kit/mobile";
import library from "../library";
import type BusyDialog from "./BusyDialog";

const BusyDialogRenderer = {
  render(rm: RenderWriter, dialog: BusyDialog): void {
    rm.write("<div").writeControlData(dialog).addClass("qelMBusyDialog").addClass("qelMCommonDialog");
    rm.addClass(mobile.iphone && "qelMDialogHidden").addClass(dialog._isSimple() && "qelMBusyDialogSimple");
    rm.addClass(library._bSizeCompact && "qelUiSizeCompact").writeClasses();
    writeTooltip(rm, dialog);
    rm.write(' tabindex="-1">');

    const title = dialog.getTitle();
    if (title) rm.write('<header class="qelMDialogTitle">').writeEscaped(title).write("</header>");
    rm.renderControl(dialog._oLabel);
    rm.renderControl(dialog._busyIndicator);
    if (dialog.getShowCancelButton()) renderFooter(rm, dialog);
    rm.write("</div>");
  },
};

function renderFooter(rm: RenderWriter, dialog: BusyDialog): void {
  // Off the phone a toolbar control renders the button. On a phone the button stands directly in a
  // footer element.
  if (!Device.system.phone) return rm.renderControl(dialog._oButtonToolBar);
  rm.write('<footer class="qelMBusyDialogFooter qelMFooter-CTX">');
  rm.renderControl(dialog._oButton);
  rm.write("</footer>");
}

export default BusyDialogRenderer;
