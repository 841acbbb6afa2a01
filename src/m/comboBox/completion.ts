// How typing and the navigation keys move the selection of a combo box, and complete the text in its field.

import type Item from "../../core/items/Item";
import { startsWithIgnoreCase } from "../../kit/strings";
import type ComboBox from "./ComboBox";

const END_OF_TEXT = 9999999;

/** Selects an item, or none, and fires `selectionChange` if that is news. */
export function selectByUser(box: ComboBox, item: Item | null): void {
  const before = box.getSelectedItem();
  box.setSelection(item, { suppressInvalidate: true });
  const selectedItem = box.getSelectedItem();
  if (selectedItem !== before) box.fireSelectionChange({ selectedItem });
}

export function showSelectedRow(box: ComboBox): void {
  box.scrollToItem(box.getList()?.getSelectedItem());
}

/** Filters the list by the typed text and selects the first match. */
export function typeAhead(box: ComboBox): void {
  const typed = box.getValue();
  const match = filterRows(box, typed);
  const completion = typed && match && box._bDoTypeAhead ? match.getText() : "";
  const typedEnd = lengthOfBeginning(completion, typed);

  if (typedEnd) box._complete(completion);
  selectByUser(box, typed ? match : null);
  if (typedEnd) box.selectText(typedEnd, END_OF_TEXT);
  showSelectedRow(box);

  if (match) box.open();
  else if (box.isOpen()) box.close();
  else box.clearFilter();
}

/** Hides the rows whose text does not begin with the typed one, and returns the first item that is left. */
function filterRows(box: ComboBox, typed: string): Item | null {
  const matches = (item: Item) => startsWithIgnoreCase(item.getText(), typed);
  const items = box.getItems();
  for (const item of items) box.getListItem(item)?.setVisible(matches(item));
  return items.find(matches) ?? null;
}

export function fnHandleKeyboardNavigation(box: ComboBox, target: Item | null | undefined): void {
  if (target && target !== box.getSelectedItem()) stepTo(box, target);
  showSelectedRow(box);
}

/** Selects the item and its text. What the user has typed stays unselected, if the item still begins with it. */
function stepTo(box: ComboBox, target: Item): void {
  const { selectionStart, selectionEnd } = box.getFocusInfo();
  const typed = box.getValue().slice(0, selectionStart);

  box.updateDomValue(target.getText());
  selectByUser(box, target);

  // A listener may have chosen otherwise.
  const text = box.getSelectedItem()?.getText() ?? "";
  const typedEnd = selectionStart === selectionEnd ? 0 : lengthOfBeginning(text, typed);
  box.selectText(typedEnd, box.getValue().length);
}

/**
 * Returns how much of a text the typed beginning takes up, in any case: "STRASS" is the "straß" of "straße". Returns 0 if
 * the text begins otherwise, or the beginning ends within a letter, as "stras" does.
 */
function lengthOfBeginning(text: string, typed: string): number {
  let rest = typed.toUpperCase();
  let length = 0;
  for (const letter of text) {
    const capital = letter.toUpperCase();
    if (!rest || !rest.startsWith(capital)) break;
    rest = rest.slice(capital.length);
    length += letter.length;
  }
  return rest ? 0 : length;
}
