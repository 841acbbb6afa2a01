// What the text in the field of a multi-combo box does: it filters the list, and names the item that Enter selects.

import type Item from "../../../core/items/Item";
import { startsWithIgnoreCase } from "../../../kit/strings";
import { delayedCall } from "../../../kit/timers";
import { isPickerShown } from "../../shared/picker";
import type MultiComboBox from "../MultiComboBox";

const FLASH_MS = 300;

export const beginsWith = (item: Item, text: string): boolean => startsWithIgnoreCase(item.getText(), text);

/** Filters the list, or takes back a text with which no item begins. */
export function handleInput(box: MultiComboBox, text: string): void {
  const hasCandidates = box._getItemsStartingText(text).length > 0;
  if (text && !hasCandidates) return refuse(box);

  // A text that only goes on cannot bring a hidden item back.
  const goesOn = startsWithIgnoreCase(text, box._sOldInput ?? "");
  filterRows(box, goesOn ? box.getSelectableItems() : box.getItems(), text);
  box._setContainerSizes();
  if (!box.getValue() || !hasCandidates) box.close();
  // A phone's dialog would take the field away from whoever is typing. It opens at the arrow, filtered by the text.
  else if (box.getPickerType() === "Popover") box.open();
  box._sOldInput = text;
  // In fast typing, the next key goes down before this one is released.
  box._noteAcceptedText();
}

/** Shows the rows of those items that begin with the text, and hides the others. */
export function filterRows(box: MultiComboBox, items: Item[], text: string): void {
  for (const item of items) box.getListItem(item)?.setVisible(beginsWith(item, text) && box._isOffered(item));
}

/** Empties the field, and forgets the text to which a refused input would return. */
export function clearText(box: MultiComboBox): void {
  box.setValue("");
  box._sOldValue = "";
}

function refuse(box: MultiComboBox): void {
  box.updateDomValue(box._sOldValue ?? "");
  if (box._iOldCursorPos) box.$("inner").cursorPos(box._iOldCursorPos);
  box._showWrongValueVisualEffect();
}

/** Signals a refused input: a field without a value state briefly shows an error, and one with a state briefly loses it. */
export function flash(box: MultiComboBox): void {
  const [root, state] = [box.$(), box.getValueState()];
  const flashed = state === "None" ? "Error" : state;
  const styleClass = `qelMInputBase${flashed}`;
  root.toggleClass(styleClass, state === "None");
  delayedCall(FLASH_MS, box, () => root.toggleClass(styleClass, box.getValueState() === flashed));
}

/** Selects the item that the text stands for, if there is only one. A list that is closing still shows a former text's. */
export function takeOverCandidate(box: MultiComboBox): void {
  const text = box.getValue();
  const candidates = isPickerShown(box) ? box.getSelectableItems() : box._getItemsStartingText(text);
  if (candidates.length > 1) return box._showWrongValueVisualEffect();

  const item = candidates.at(0);
  if (!item || !beginsWith(item, text)) return;
  if (box.isItemSelected(item)) clearText(box);
  else box.setSelection(box._optionsFor(item, { fireChangeEvent: true, fireFinishEvent: true }));
}

/** Shows the found item's text in the field. Selecting the item takes Enter. */
export function traverse(box: MultiComboBox, findItem: () => Item | null): void {
  if (box._oTokenizer?.getSelectedTokens().length) return;
  const item = (box._oTraversalItem = findItem());
  if (item) box.updateDomValue(item.getText()).selectText(0, box.getValue().length);
  box._setContainerSizes();
}

/** Returns the unselected item whose text Down (1) or Up (-1) puts into the field. */
export function findTraversalItem(box: MultiComboBox, step: 1 | -1): Item | null {
  const text = box.getValue();
  const selected = new Set(box.getSelectedItems());
  const candidates = box._getItemsStartingText(text).filter((item) => !selected.has(item));
  const nearest = (items: Item[]) => items.at(step > 0 ? 0 : -1);

  const current = [candidates.find((item) => item === box._oTraversalItem), nearest(candidates)].find(
    (item) => item?.getText() === text,
  );
  if (current) return step > 0 ? box._getNextUnselectedItemOf(current) : box._getPreviousUnselectedItemOf(current);
  return nearest(candidates) ?? nearest(box._getUnselectedItems()) ?? null;
}
