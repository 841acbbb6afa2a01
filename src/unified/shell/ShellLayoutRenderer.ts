/*
 * Writes the frame of a shell in the order header, curtain, canvas, and closes it with a focus
 * stop. The id suffixes, such as hdr, curt and strgbg, are the ones ShellLayout looks up to change
 * the DOM in place, and the state classes are the ones it toggles. Both sides must therefore
 * agree, or an update would miss its element.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ShellLayout from "./ShellLayout";

const ShellLayoutRenderer = {
  render(rm: RenderWriter, shell: ShellLayout): void {
    rm.write("<div").writeControlData(shell).writeAttribute("data-qel-ui-fills-parent", true);
    addRootClasses(rm, shell);
    rm.writeClasses().write(">");
    renderHeader(rm, shell);
    renderCurtain(rm, shell);
    renderCanvas(rm, shell);
    // Focus that arrives here from behind the canvas is sent by onfocusin to the last focusable
    // element of the curtain, or else of the header. It is a Tab stop just while the curtain is
    // down, and _slideCurtain switches the same value later.
    rm.write(`<span id="${shell.getId()}-main-focusDummyOut" tabindex="${shell.getShowCurtain() ? 0 : -1}"></span>`);
    rm.write("</div>");
  },
};

function addRootClasses(rm: RenderWriter, shell: ShellLayout): void {
  rm.addClass("qelUiUfdShell").addClass(shell._animation && "qelUiUfdShellAnim");
  rm.addClass(!shell.getHeaderVisible() && "qelUiUfdShellNoHead");
  // Read from the current state, so a header that has slid away stays away when the shell is
  // rendered again.
  rm.addClass(shell._showHeader ? "qelUiUfdShellHeadVisible" : "qelUiUfdShellHeadHidden");
  // A curtain that is up is rendered as already closed, since there is no slide to wait for.
  if (shell.getShowCurtain()) rm.addClass("qelUiUfdShellCurtainVisible");
  else rm.addClass("qelUiUfdShellCurtainHidden").addClass("qelUiUfdShellCurtainClosed");
}

function renderHeader(rm: RenderWriter, shell: ShellLayout): void {
  const id = shell.getId();
  rm.write(`<hr id="${id}-brand" class="qelUiUfdShellBrand">`);
  rm.write(`<header id="${id}-hdr" class="qelUiUfdShellHead"`).writeAccessibilityState({ role: "banner" });
  rm.write(`><div><div id="${id}-hdrcntnt" class="qelUiUfdShellCntnt">`).renderControl(shell.getHeader());
  rm.write("</div></div></header>");
}

function renderCurtain(rm: RenderWriter, shell: ShellLayout): void {
  const id = shell.getId();
  rm.write(`<section id="${id}-curt" class="qelUiUfdShellCntnt qelUiUfdShellCurtain">`);
  rm.write(`<div id="${id}-curtcntnt" class="qelUiUfdShellCntnt">`).renderControl(shell._curtCont);
  // Tab leads here from the curtain's last element, and onfocusin sends the focus on to the
  // header's first focusable element, or to the curtain's if the header has none.
  rm.write(`</div><span id="${id}-curt-focusDummyOut" tabindex="0"></span></section>`);
}

function renderCanvas(rm: RenderWriter, shell: ShellLayout): void {
  const id = shell.getId();
  rm.write(`<div id="${id}-cntnt" class="qelUiUfdShellCntnt qelUiUfdShellCanvas qelUiUfdShellBackground">`);
  rm.write(`<div id="${id}-strgbg"`).addClass("qelUiUfdShellBG");
  rm.addClass(shell._useStrongBG && "qelMGlobalBackgroundColorStrong");
  rm.writeClasses().write('></div><div class="qelMGlobalBackgroundImage qelUiUfdShellBG"></div>');
  rm.renderControl(shell._cont);
  rm.write("</div>");
}

export default ShellLayoutRenderer;
