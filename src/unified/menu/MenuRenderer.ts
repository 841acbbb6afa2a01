/*
 * Writes a menu as a focusable div around a list of its shown items, with a hidden label when
 * accessibility is on. The full rendering goes through renderItems, which can also run alone and
 * then leaves the outer div and the label untouched.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { libraryText } from "../shared/texts";
import { isShown } from "./itemList";
import type Menu from "./Menu";

const MenuRenderer = {
  render(rm: RenderWriter, menu: Menu): void {
    // Must come before the accessibility state, which reads oHoveredItem for activedescendant.
    menu._forgetRemovedHighlight();
    rm.write('<div tabindex="-1" hideFocus="true"').writeControlData(menu);
    writeTooltip(rm, menu);
    rm.writeAccessibilityState({
      role: "menu",
      level: menu.getMenuLevel(),
      activedescendant: menu.oHoveredItem?.getId(),
    });
    rm.addClass("qelUiMnu").addClass(menu.getRootMenu().bUseTopStyle && "qelUiMnuTop");
    rm.writeClasses().write(">");
    this.renderItems(rm, menu);
    if (rm.getConfiguration().getAccessibility()) renderLabel(rm, menu);
    rm.write("</div>");
  },

  /** Writes the list of items, which is also rendered by itself when items change. */
  renderItems(rm: RenderWriter, menu: Menu): void {
    const items = menu.getItems();
    const bAccessible = rm.getConfiguration().getAccessibility();
    rm.write("<ul").writeAccessibilityState({ role: "presentation" }).addClass("qelUiMnuLst");
    // Looks at hidden items too, so an icon on a hidden item still keeps this class off.
    rm.addClass(!items.some((item) => item.getIcon?.()) && "qelUiMnuNoIco");
    rm.addClass(!items.some((item) => item.getSubmenu()) && "qelUiMnuNoSbMnu");
    rm.writeClasses().write(">");

    // Filtering comes first so that positions have no gaps: with the second of three items hidden,
    // the third gets number 2 of 2.
    const shown = items.filter(isShown);
    for (const [index, item] of shown.entries()) {
      if (item.getStartsSection()) renderSeparator(rm);
      item.render?.(rm, item, menu, { bAccessible, iItemNo: index + 1, iTotalItems: shown.length });
    }
    rm.write("</ul>");
  },
};

function renderSeparator(rm: RenderWriter): void {
  // Has no data-qel-ui attribute, so limitHeight does not count it as a row.
  rm.write('<li class="qelUiMnuDiv"').writeAccessibilityState({ role: "separator" });
  rm.write('><div class="qelUiMnuDivL"></div><hr><div class="qelUiMnuDivR"></div></li>');
}

function renderLabel(rm: RenderWriter, menu: Menu): void {
  rm.write(`<span id="${menu.getId()}-label" class="qelUiInvisibleText" aria-hidden="true">`);
  // An empty description falls back to the library's text.
  rm.writeEscaped(menu.getAriaDescription() || libraryText("MNU_ARIA_NAME")).write("</span>");
}

export default MenuRenderer;
