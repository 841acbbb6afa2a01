/*
 * Writes a select list as a ul whose entries are li elements. Control runs from the root to the
 * loop over the items and on to the single entry, with the state of an entry worked out in the
 * loop and handed down. Classes and styles are collected on the writer and put into the open tag
 * by writeClasses and writeStyles, so whatever adds one has to run before those calls.
 */
import type Item from "../../core/items/Item";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import { isSeparator } from "../shared/itemLookup";
import type SelectList from "./SelectList";

export interface ItemStates {
  selected: boolean;
  setsize: number;
  /** The item's position, counted from 1. */
  posinset: number;
}

const SelectListRenderer = {
  CSS_CLASS: "qelMSelectList",

  render(rm: RenderWriter, list: SelectList): void {
    rm.write("<ul").writeControlData(list);
    rm.addClass("qelMSelectList").addClass(!list.getEnabled() && "qelMSelectListDisabled");
    rm.addStyle("width", list.getWidth()).addStyle("max-width", list.getMaxWidth());
    rm.writeStyles().writeClasses();
    this.writeAccessibilityState(rm, list);
    rm.write(">");
    this.renderItems(rm, list);
    rm.write("</ul>");
  },

  renderItems(rm: RenderWriter, list: SelectList): void {
    const [items, selectedItem] = [list.getItems(), list.getSelectedItem()];
    for (const [index, item] of items.entries()) {
      // Separators count as positions too: with five items and a separator in third place, the
      // fourth item gets posinset 4 and setsize 5. The selected item is recognised by identity,
      // not by key or text.
      this.renderItem(rm, list, item, { selected: item === selectedItem, setsize: items.length, posinset: index + 1 });
    }
  },

  renderItem(rm: RenderWriter, list: SelectList, item: Item, states: ItemStates): void {
    rm.write("<li").writeElementData(item);
    if (isSeparator(item)) rm.addClass("qelMSelectListSeparatorItem");
    else decorateEntry(rm, item, states.selected);
    rm.writeClasses();
    writeTooltip(rm, item);
    this.writeItemAccessibilityState(rm, list, item, states);
    rm.write(">").writeEscaped(item.getText()).write("</li>");
  },

  writeAccessibilityState(rm: RenderWriter, _list: SelectList): void {
    rm.writeAccessibilityState({ role: "listbox" });
  },

  writeItemAccessibilityState(rm: RenderWriter, _list: SelectList, item: Item, states: ItemStates): void {
    rm.writeAccessibilityState(item, { role: isSeparator(item) ? "separator" : "option", ...states });
  },
};

/**
 * Runs for entries other than separators. Only an enabled entry gets a tabindex here, so a
 * disabled one is not made focusable.
 */
function decorateEntry(rm: RenderWriter, item: Item, selected: boolean): void {
  const enabled = item.getEnabled();
  rm.addClass("qelMSelectListItem").addClass(!enabled && "qelMSelectListItemDisabled");
  rm.addClass(enabled && Device.system.desktop && "qelMSelectListItemHoverable");
  rm.addClass(selected && "qelMSelectListItemSelected");
  if (enabled) rm.writeAttribute("tabindex", 0);
}

export default SelectListRenderer;
