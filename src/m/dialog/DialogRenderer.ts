import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import library from "../library";
import { freeContentClass } from "../shared/freeContent";
import { renderSentinel } from "../shared/popups";
import Dialog from "./Dialog";

const DialogRenderer = {
  render(rm: RenderWriter, dialog: Dialog): void {
    const header = dialog._getAnyHeader()?.applyTagAndContextClassFor("header");
    const subHeader = dialog.getSubHeader()?.applyTagAndContextClassFor("subheader");
    const isAlert = dialog.getState() === "Error" || dialog.getState() === "Warning";

    rm.write("<div").writeControlData(dialog);
    addRootClasses(rm, dialog);
    rm.writeClasses();
    rm.writeAccessibilityState(dialog, { role: isAlert ? "alertdialog" : "dialog", labelledby: header?.getId() });
    writeTooltip(rm, dialog);
    rm.write(' tabindex="-1">');

    if (Device.system.desktop) renderSentinel(rm, dialog, "firstfe");
    rm.renderControl(header);
    rm.renderControl(subHeader?.addStyleClass("qelMDialogSubHeader"));
    this.renderContent(rm, dialog);
    renderFooter(rm, dialog);
    if (Device.system.desktop) renderSentinel(rm, dialog, "lastfe");
    rm.write("</div>");
  },

  renderContent(rm: RenderWriter, dialog: Dialog): void {
    const id = dialog.getId();
    rm.write(`<section id="${id}-cont"`).addStyle("width", dialog.getContentWidth()).writeStyles();
    rm.write(' class="qelMDialogSection">');
    rm.write(`<div id="${id}-scroll" class="qelMDialogScroll"><div id="${id}-scrollCont"`);
    rm.addClass("qelMDialogScrollCont").addClass(freeContentClass(dialog.getContent())).writeClasses().write(">");
    for (const control of dialog.getContent()) rm.renderControl(control);
    rm.write("</div>");
    this.renderAfterContent(rm, dialog);
    rm.write("</div></section>");
  },

  /** Hook: writes markup after the content, inside the scrolling pane. */
  renderAfterContent(_rm: RenderWriter, _dialog: Dialog): void {},
};

function addRootClasses(rm: RenderWriter, dialog: Dialog): void {
  rm.addClass("qelMDialog").addClass("qelMDialog-CTX").addClass("qelMPopup-CTX");
  rm.addClass(Dialog._mStateClasses[dialog.getState()]);
  rm.addClass(dialog._forceDisableScrolling && "qelMDialogWithScrollCont");
  rm.addClass(dialog.getSubHeader() && "qelMDialogWithSubHeader");
  rm.addClass(dialog.getType() === "Message" && "qelMMessageDialog");
  rm.addClass(!dialog.getVerticalScrolling() && "qelMDialogVerScrollDisabled");
  rm.addClass(!dialog.getHorizontalScrolling() && "qelMDialogHorScrollDisabled");
  rm.addClass(Device.system.phone && "qelMDialogPhone");
  rm.addClass(library._bSizeCompact && "qelUiSizeCompact");
}

function renderFooter(rm: RenderWriter, dialog: Dialog): void {
  if (dialog.getButtons().length > 0) return rm.renderControl(dialog._oToolbar);

  const buttons = [dialog.getBeginButton(), dialog.getEndButton()].filter((button) => button !== null);
  if (buttons.length === 0) return;
  rm.write(`<footer id="${dialog.getId()}-footer" class="qelMDialogActions qelMBar-CTX qelMFooter-CTX qelMIBar-CTX">`);
  for (const button of buttons) {
    rm.write('<div class="qelMDialogAction">');
    rm.renderControl(button.addStyleClass("qelMDialogBtn", true));
    rm.write("</div>");
  }
  rm.write("</footer>");
}

export default DialogRenderer;
