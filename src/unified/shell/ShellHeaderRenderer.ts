/*
 * Draws the header bar of a shell as a begin, a center and an end area, taking what it shows from
 * the shell that is the bar's parent. Head items and the user become native buttons through one
 * shared opener. The callers queue their classes first and the opener writes them into the tag, so
 * each caller adds its icon and texts afterwards and closes the button itself.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { AccessibilityProperties, RenderWriter } from "../../core/rendering/RenderManager";
import Parameters from "../../core/theming/Parameters";
import { libraryText } from "../shared/texts";
import type Shell from "./Shell";
import type ShellHeader from "./ShellHeader";
import type ShellHeadItem from "./ShellHeadItem";
import type ShellHeadUserItem from "./ShellHeadUserItem";

const ShellHeaderRenderer = {
  render(rm: RenderWriter, bar: ShellHeader): void {
    // The bar holds no items of its own, so it must have a shell as its parent when it is
    // rendered; without one the getters below would throw.
    const shell = bar.getParent<Shell>()!;
    rm.write("<div").writeControlData(bar).addClass("qelUiUfdShellHeader").writeClasses().write(">");

    rm.write('<div class="qelUiUfdShellHeadBegin">');
    for (const item of shell.getHeadItems()) renderItem(rm, item);
    renderLogo(rm, shell);

    rm.write('</div><div class="qelUiUfdShellHeadCenter">');
    rm.write(`<div id="${bar.getId()}-search"`).addClass("qelUiUfdShellSearch");
    // A search field that is switched off stays in the DOM and is hidden by a class.
    rm.addClass(!shell.getSearchVisible() && "qelUiUfdShellHidden");
    rm.writeClasses().write(">").renderControl(shell.getSearch());

    rm.write('</div></div><div class="qelUiUfdShellHeadEnd">');
    for (const item of shell.getHeadEndItems()) renderItem(rm, item);
    const user = shell.getUser();
    if (user) renderUser(rm, user);
    rm.write("</div></div>");
  },
};

function renderLogo(rm: RenderWriter, shell: Shell): void {
  // The shell's own icon wins over the theme's image. With neither, the whole logo box is left
  // out.
  const logo = shell.getIcon() || Parameters._getThemeImage();
  if (!logo) return;
  const text = libraryText("SHELL_LOGO_TOOLTIP");
  rm.write('<div class="qelUiUfdShellIco" role="img"');
  rm.writeAttributeEscaped("title", text).write(">").writeIcon(logo).write("</div>");
}

function renderItem(rm: RenderWriter, item: ShellHeadItem): void {
  rm.addClass("qelUiUfdShellHeadItm").addClass(!item.getVisible() && "qelUiUfdShellHidden");
  rm.addClass(item.getStartsSection() && "qelUiUfdShellHeadItmDelim");
  rm.addClass(item.getShowSeparator() && "qelUiUfdShellHeadItmSep");
  rm.addClass(item.getSelected() && "qelUiUfdShellHeadItmSel");
  // False and the empty text become undefined, so an item that is not selected passes no pressed
  // state and one without a tooltip passes no label.
  openButton(rm, item, { pressed: item.getSelected() || undefined, label: item.getTooltip_Text() || undefined });
  if (item.getIcon()) rm.writeIcon(item.getIcon());
  if (item.getShowMarker()) rm.write('<span class="qelUiUfdShellHeadItmMarker"></span>');
  rm.write("</button>");
}

function renderUser(rm: RenderWriter, user: ShellHeadUserItem): void {
  const hasPopup = user.getShowPopupIndicator();
  rm.addClass("qelUiUfdShellHeadUsrItm");
  openButton(rm, user, { haspopup: hasPopup || undefined, label: user.getUsername() || undefined });
  rm.writeIcon(user.getImage() || "qel-icon://person-placeholder", "qelUiUfdShellHeadUsrItmImg");
  rm.write('<span class="qelUiUfdShellHeadUsrItmName">').writeEscaped(user.getUsername()).write("</span>");
  if (hasPopup) rm.writeIcon("qel-icon://slim-arrow-down", "qelUiUfdShellHeadUsrItmExp");
  rm.write("</button>");
}

function openButton(rm: RenderWriter, item: ShellHeadItem | ShellHeadUserItem, aria: AccessibilityProperties): void {
  rm.write('<button type="button"').writeElementData(item);
  writeTooltip(rm, item);
  // The ids are joined with blanks, as the ARIA attribute expects: "a" and "b" give "a b". An
  // empty list gives "", which becomes undefined.
  rm.writeAccessibilityState({ ...aria, labelledby: item.getAriaLabelledBy().join(" ") || undefined });
  rm.writeClasses(item).write(">");
}

export default ShellHeaderRenderer;
