// What ticking, pressing and tapping a row does to a multi-combo box.

import type ListItemBase from "../../list/items/ListItemBase";
import { isPickerShown } from "../../shared/picker";
import type MultiComboBox from "../MultiComboBox";
import { chosenItem } from "../rows";
import { clearText } from "./typing";

export function followRow(box: MultiComboBox, row: ListItemBase, selected: boolean): void {
  const item = chosenItem(box, row);
  if (!item) return;
  if (!box._acceptsInput()) return box.getList()?.setSelectedItem(row, !selected);

  // Before the listeners, which may have the row replaced. The focus then passes to its successor.
  if (isPickerShown(box)) row.focus();
  const options = box._optionsFor(item, { fireChangeEvent: true, listItemUpdated: true });
  box.fireChangeEvent(item.getText());
  if (selected) {
    box.setSelection(options);
  } else {
    box.removeSelection(options);
    clearText(box);
  }
}

/** Shows all rows again after a press in a filtered list. */
export function endFiltering(box: MultiComboBox): void {
  if (!isPickerShown(box) || !box._isListInSuggestMode()) return;
  box.clearFilter();
  box.getListItem(box._getLastSelectedItem())?.focus();
}

/** Closes an unfiltered list after a tap on a row or its text. A tap on the check box leaves it open for more. */
export function closeByTap(box: MultiComboBox, target: Element): void {
  const isRowOrText = target.childElementCount === 0 || target.childElementCount === 2;
  if (isRowOrText && box.isOpen() && !box._isListInSuggestMode()) box.close();
}
