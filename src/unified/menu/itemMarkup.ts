import IconPool from "../../core/icon/IconPool";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Menu from "./Menu";
import type { default as MenuItemBase, ItemRenderInfo } from "./MenuItemBase";

// The style sheet draws the submenu arrow with the icon font, whether or not any item has an icon.
IconPool.getIconInfo("", "");

export interface Row {
  item: MenuItemBase;
  menu: Menu;
  info: ItemRenderInfo;
  /** The id suffixes of the parts that name the item. */
  labelParts: string[];
  className?: string;
}

/**
 * Writes the frame that the built-in items share. `writeContent` fills the space between the icon and the submenu
 * arrow.
 */
export function writeRow(rm: RenderWriter, row: Row, writeContent: () => void): void {
  const { item } = row;
  rm.write("<li").writeElementData(item);
  writeTooltip(rm, item);
  writeRowClasses(rm, row);
  if (row.info.bAccessible) writeAccessibility(rm, row);
  rm.write('><div class="qelUiMnuItmL"></div><div class="qelUiMnuItmIco">');
  const icon = item.getIcon?.();
  if (icon) rm.writeIcon(icon);
  rm.write("</div>");

  writeContent();

  const arrow = item.getSubmenu() ? '<div class="qelUiIconMirrorInRTL"></div>' : "";
  rm.write(`<div class="qelUiMnuItmSbMnu">${arrow}</div><div class="qelUiMnuItmR"></div></li>`);
}

function writeRowClasses(rm: RenderWriter, { item, menu, info, className }: Row): void {
  rm.addClass("qelUiMnuItm").addClass(className);
  if (info.iItemNo === 1) rm.addClass("qelUiMnuItmFirst");
  else if (info.iItemNo === info.iTotalItems) rm.addClass("qelUiMnuItmLast");
  rm.addClass(!menu.checkEnabled(item) && "qelUiMnuItmDsbl");
  rm.addClass(item.getStartsSection() && "qelUiMnuItmSepBefore");
  rm.writeClasses(item);
}

function writeAccessibility(rm: RenderWriter, { item, menu, info, labelParts }: Row): void {
  const labels = [`${menu.getId()}-label`, ...labelParts.map((part) => `${item.getId()}-${part}`)];
  const submenu = item.getSubmenu();
  rm.writeAccessibilityState(menu, {
    role: "menuitem",
    disabled: !menu.checkEnabled(item),
    posinset: info.iItemNo,
    setsize: info.iTotalItems,
    labelledby: { value: labels.join(" "), append: true },
    ...(submenu && { haspopup: true, owns: submenu.getId() }),
  });
}
