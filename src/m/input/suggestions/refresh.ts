import { isA } from "../../../base/classes";
import { showsItem } from "../../../base/managed/atWork";
import { sparingModels } from "../../../base/managed/sparedModels";
import type Item from "../../../core/items/Item";
import type { ControlEvent } from "../../../kit/events";
import { load } from "../../../kit/load";
import { clearDelayedCall, delayedCall } from "../../../kit/timers";
import type ListBase from "../../list/ListBase";
import type ColumnListItem from "../../table/ColumnListItem";
import type Table from "../../table/Table";
import type Input from "../Input";
import type { Entry } from "./entries";
import { createSuggestionPopupContent, HIDDEN_TABLE, hideSuggestions } from "./content";
import { findChosenSuggestion, getTypedText, restoreKeyboardChoice } from "./keyboardChoice";
import { clearContent, dismiss } from "./popup";

type Accepts = (suggestion: Item | ColumnListItem) => boolean;

const KEEP_POPOVER_OPEN = { ontouchstart: (event: ControlEvent) => event.setMarked("cancelAutoClose") };

/** Shows the suggestions that fit the field's text. Opens the popover if there are any, and closes it if not. */
export function refreshListItems(input: Input): void {
  const [chosen, typed] = [findChosenSuggestion(input), getTypedText(input)];
  input._iPopupListSelectedIndex = -1;
  const isAttended = input._bUseDialog ? input.isActive() : input.$().hasClass("qelMInputFocused");
  if (!input._oSuggestionPopup || !isAttended) return;

  const filters = input.getFilterSuggests();
  // Which rows are highlighted and shown is the popup's affair, even where an application has bound that.
  sparingModels(() => clearContent(input));
  if (filters && !typed) return hideSuggestions(input);

  const hits = fillContent(input, (suggestion) => !filters || Boolean(input._fnFilter(typed, suggestion)));
  restoreKeyboardChoice(input, chosen, typed);
  if (input._bUseDialog) input._oSuggestionTable?.toggleStyleClass(HIDDEN_TABLE, hits === 0);
  else if (hits > 0) scheduleOpening(input);
  else scheduleClosing(input);
}

/** Fills the list or table with the accepted suggestions, and returns their number. */
function fillContent(input: Input, accepts: Accepts): number {
  const items = input.getSuggestionItems();
  if (items.length === 0 && !input._hasTabularSuggestions()) return 0;
  const content = createSuggestionPopupContent(input);
  return isA(content, "qel.m.Table") ? filterRows(content, accepts) : fillList(content, items, accepts);
}

function filterRows(table: Table, accepts: Accepts): number {
  const rows = table.getAggregation<ColumnListItem[]>("items", []);
  for (const row of rows) {
    const isAccepted = accepts(row);
    sparingModels(() => row.setVisible(isAccepted));
  }
  return rows.filter((row) => row.getVisible()).length;
}

function fillList(list: ListBase, items: Item[], accepts: Accepts): number {
  const createEntry = isA(items[0], "qel.ui.core.ListItem") ? createTwoValueEntry : createOneValueEntry;
  const hits = items.filter(accepts);
  for (const item of hits) {
    const entry = createEntry(item).setType(item.getEnabled() ? "Active" : "Inactive");
    entry._oItem = item;
    showsItem(entry, item);
    list.addItem(entry.addEventDelegate(KEEP_POPOVER_OPEN));
  }
  return hits.length;
}

function createOneValueEntry(item: Item): Entry {
  return new (load("qel/m/StandardListItem"))(`${item.getId()}-sli`).setTitle(item.getText());
}

function createTwoValueEntry(item: Item): Entry {
  const value = isA(item, "qel.ui.core.ListItem") ? item.getAdditionalText() : "";
  return new (load("qel/m/DisplayListItem"))(`${item.getId()}-dli`).setLabel(item.getText()).setValue(value);
}

function scheduleOpening(input: Input): void {
  clearDelayedCall(input._sCloseTimer);
  input._sCloseTimer = null;
  if (input._oSuggestionPopup?.isOpen() || input.getValue().length < input.getStartSuggestion()) return;

  input._sOpenTimer ??= delayedCall(0, input, () => {
    input._resizePopup();
    input._sOpenTimer = null;
    input._oSuggestionPopup?.open();
  });
}

function scheduleClosing(input: Input): void {
  if (!input._oSuggestionPopup?.isOpen() && !input._sOpenTimer) return;
  clearDelayedCall(input._sCloseTimer);
  input._sCloseTimer = delayedCall(0, input, () => dismiss(input));
}
