/*
 * Draws the overlay as a dialog with a head, made of search field and close button, above its
 * content. ShellOverlay finds the search box by its id to set a minimum width, and the close
 * button to recognise a click on it.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { libraryText } from "../shared/texts";
import type ShellOverlay from "./ShellOverlay";

const ShellOverlayRenderer = {
  render(rm: RenderWriter, overlay: ShellOverlay): void {
    // With -1 a script can focus the dialog itself, but Tab does not stop at it.
    rm.write('<div tabindex="-1"').writeControlData(overlay).writeAccessibilityState(overlay, { role: "dialog" });
    // The overlay sets this flag before its popup opens, so the first rendering already has the
    // class.
    rm.addClass("qelUiUfdShellOvrly").addClass(overlay._bOpen && "qelUiUfdShellOvrlyOpen");
    rm.writeClasses().write(">");
    renderHead(rm, overlay);
    rm.write(`<div id="${overlay.getId()}-cntnt" class="qelUiUfdShellOvrlyCntnt">`);
    for (const control of overlay.getContent()) rm.renderControl(control);
    rm.write("</div></div>");
  },
};

function renderHead(rm: RenderWriter, overlay: ShellOverlay): void {
  const id = overlay.getId();
  rm.write(`<div class="qelUiUfdShellOvrlyHead"><div id="${id}-search" class="qelUiUfdShellOvrlySearch">`);
  rm.renderControl(overlay.getSearch());
  rm.write(`</div><button type="button" id="${id}-close" class="qelUiUfdShellOvrlyHeadClose">`);
  rm.writeEscaped(libraryText("SHELL_OVERLAY_CLOSE")).write("</button></div>");
}

export default ShellOverlayRenderer;
