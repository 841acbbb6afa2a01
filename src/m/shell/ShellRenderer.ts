/*
 * Writes the HTML of a shell: an outer element with the background, then the image, a branding bar
 * and a central box that holds the header and the application. `render` goes from top to bottom
 * and leaves the header and the content to methods of their own. The ids given to the title, the
 * right-hand text and the logout link are a contract with `Shell`, which finds these elements by
 * them to change texts in place and to recognise a tap. Renaming one here would break that without
 * an error.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Parameters from "../../core/theming/Parameters";
import Device from "../../kit/Device";
import { encodeHTML } from "../../kit/encoders";
import BackgroundHelper from "../shared/BackgroundHelper";
import { libraryText } from "../shared/texts";
import type Shell from "./Shell";

const ShellRenderer = {
  render(rm: RenderWriter, shell: Shell): void {
    const color = shell.getBackgroundColor();
    const image = shell.getBackgroundImage();

    rm.write("<div").writeControlData(shell).addClass("qelMShell");
    rm.addClass(shell.getAppWidthLimited() && "qelMShellAppWidthLimited");
    // Has to come before `writeClasses` and `writeStyles`, which put what was gathered so far into
    // the tag that is still open.
    BackgroundHelper.addBackgroundColorStyles(rm, color, image, "qelMShellGlobalOuterBackground");
    rm.writeClasses().writeStyles();
    writeTooltip(rm, shell);
    rm.write(">");

    const repeat = shell.getBackgroundRepeat();
    BackgroundHelper.renderBackgroundImageTag(rm, shell, "qelMShellBG", image, repeat, shell.getBackgroundOpacity());
    rm.write('<div class="qelMShellBrandingBar"></div><div class="qelMShellCentralBox">');
    this.renderHeader(rm, shell);
    this.renderContent(rm, shell);
    rm.write("</div></div>");
  },

  renderHeader(rm: RenderWriter, shell: Shell): void {
    // Only an image of the shell's own displaces the theme's. With just a background colour set,
    // both classes for the default are still written.
    const hasThemeImage = !shell.getBackgroundImage();
    rm.write(`<header id="${shell.getId()}-hdr"`).addClass("qelMShellHeader");
    rm.addClass(hasThemeImage && "qelMShellBackgroundColorOnlyIfDefault").writeClasses();
    rm.write(`><div class="${hasThemeImage ? "qelMGlobalBackgroundImageOnlyIfDefault" : ""}"></div>`);

    rm.write(this.getLogoImageHtml(shell));
    rm.write(`<h1 id="${shell.getId()}-hdrTxt" class="qelMShellHeaderText">`).writeEscaped(shell.getTitle());
    rm.write("</h1>");
    this.renderHeaderRight(rm, shell);
    rm.write("</header>");
  },

  renderHeaderRight(rm: RenderWriter, shell: Shell): void {
    const text = shell.getHeaderRightText();
    rm.write('<span class="qelMShellHeaderRight">');
    rm.write(`<span id="${shell.getId()}-hdrRightTxt" class="qelMShellHeaderRightText"`);
    // An empty text is hidden rather than left out, because `setHeaderRightText` later fills and
    // shows this element without a rendering.
    if (!text) rm.writeAttribute("style", "display:none;");
    rm.write(">").writeEscaped(text).write("</span>");

    if (shell.getShowLogout()) {
      // The link has no `href`, so `tabindex` makes it focusable. `Shell.ontap` compares the
      // event's target with this very element; a tap on a child element around the text would not
      // count as a logout.
      rm.write(`<a id="${shell.getId()}-logout" tabindex="0" role="button" class="qelMShellHeaderLogout">`);
      rm.writeEscaped(libraryText("SHELL_LOGOUT")).write("</a>");
    }
    rm.write("</span>");
  },

  renderContent(rm: RenderWriter, shell: Shell): void {
    rm.write(`<section id="${shell.getId()}-content" class="qelMShellContent qelMShellGlobalInnerBackground"`);
    rm.writeAttribute("data-qel-ui-root-content", "true").write(">");
    rm.renderControl(shell.getApp());
    rm.write("</section>");
  },

  /** Returns the markup of the shell's logo or else the theme's; "" if there is neither. */
  getLogoImageHtml(shell: Shell): string {
    const logo = shell.getLogo() || Parameters._getThemeImage("qelUiGlobalLogo");
    if (!logo) return "";

    const aligner = Device.browser.internet_explorer ? '<span class="qelMShellLogoImgAligner"></span>' : "";
    // The result goes through `rm.write`, which does not escape, so both values are encoded here.
    // A quote in the logo's URL would otherwise end the attribute.
    const source = `src="${encodeHTML(logo)}" alt="${encodeHTML(libraryText("SHELL_ARIA_LOGO"))}"`;
    return `<div class="qelMShellLogo">${aligner}<img id="${shell.getId()}-logo" class="qelMShellLogoImg" ${source}></div>`;
  },
};

export default ShellRenderer;
