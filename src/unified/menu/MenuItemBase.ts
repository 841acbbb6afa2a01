import { declareClass, published } from "../../base/classes";
import Element from "../../core/Element";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type Menu from "./Menu";

/** What an item learns of its place in the list. */
export interface ItemRenderInfo {
  bAccessible: boolean;
  /** The item's position among the rendered items, counted from 1. */
  iItemNo: number;
  iTotalItems: number;
}

/** An entry of a menu. Each subclass writes its own markup. */
@published
export default class MenuItemBase extends declareClass(Element, "qel.ui.unified.MenuItemBase", {
  library: "qel.ui.unified",
  properties: {
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    visible: { type: "boolean", group: "Behavior", defaultValue: true },
    /** Puts a separator line before the item. */
    startsSection: { type: "boolean", group: "Behavior", defaultValue: false },
  },
  defaultAggregation: "submenu",
  aggregations: { submenu: { type: "qel.ui.unified.Menu", multiple: false } },
  events: {
    /** The user has chosen the item. */
    select: {
      parameters: {
        item: { type: "qel.ui.unified.MenuItemBase" },
        /** Whether Ctrl or Meta was held during the click. */
        ctrlKey: { type: "boolean" },
      },
    },
  },
}) {
  /** Hook: writes the item as one `li`. An item that lacks it is left out. */
  render?(rm: RenderWriter, item: MenuItemBase, menu: Menu, info: ItemRenderInfo): void;
  /** Returns the icon. Only items that can show one have this method. */
  getIcon?(): string;

  /** Shows or removes the highlight. */
  hover(hovered: boolean, _menu: Menu): void {
    this.$().toggleClass("qelUiMnuItmHov", hovered);
  }

  /** Marks the item while its submenu is open. */
  onSubmenuToggle(opened: boolean): void {
    this.$().toggleClass("qelUiMnuItmSubMnuOpen", opened);
  }
}
