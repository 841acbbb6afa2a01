/*
 * Brings the suggestion popup up to date with the field's text and the current suggestions. A
 * refresh remembers the keyboard choice, filters rows in place or rebuilds list entries, marks the
 * choice again, and then lets the number of hits decide whether the popover opens or closes.
 * Opening and closing run on timers held by the input, and each side takes account of the other's
 * pending timer.
 */
import { isA } from "../../../base/classes";
import { showsItem } from "../../../base/managed/atWork";
import { sparingModels } from "../../../base/managed/sparedModels";
import type Item from "../../../core/items/Item";
import type { ControlEvent } from "../../../kit/events";
import { getCore } from "../../../kit/core";
import { load } from "../../../kit/load";
import { clearDelayedCall, delayedCall } from "../../../kit/timers";
import type ListBase from "../../list/ListBase";
import type ColumnListItem from "../../table/ColumnListItem";
import { showOnly } from "../../shared/standIns";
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
  // Both calls depend on the index that the next line resets, so they have to come first.
  const [chosen, typed] = [findChosenSuggestion(input), getTypedText(input)];
  input._iPopupListSelectedIndex = -1;
  const isAttended = input._bUseDialog ? input.isActive() : input.$().hasClass("qelMInputFocused");
  if (!input._oSuggestionPopup || !isAttended) return;

  const filters = input.getFilterSuggests();
  // With filtering on, an empty field offers nothing, rather than everything that an empty prefix
  // would match.
  if (filters && !typed) {
    sparingModels(() => clearContent(input));
    return hideSuggestions(input);
  }
  // Which rows are highlighted and shown is the popup's affair, even where an application has bound that.
  sparingModels(() => input._oList?.removeSelections(true));

  const hits = fillContent(input, (suggestion) => !filters || Boolean(input._fnFilter(typed, suggestion)));
  // The choice is sought among the new entries, so this has to follow the filling.
  restoreKeyboardChoice(input, chosen, typed);
  if (input._bUseDialog) input._oSuggestionTable?.toggleStyleClass(HIDDEN_TABLE, hits === 0);
  else if (hits > 0) scheduleOpening(input);
  else scheduleClosing(input);
}

/** Fills the list or table with the accepted suggestions, and returns their number. */
function fillContent(input: Input, accepts: Accepts): number {
  const items = input.getSuggestionItems();
  // Without items there may still be rows, so only an input without tabular suggestions stops
  // here.
  if (items.length === 0 && !input._hasTabularSuggestions()) {
    clearContent(input);
    return 0;
  }
  const content = createSuggestionPopupContent(input);
  return isA(content, "qel.m.Table") ? filterRows(content, accepts) : fillList(content, items, accepts);
}

/** Shows the accepted rows, and the headers of those groups that have any. */
function filterRows(table: Table, accepts: Accepts): number {
  const entries = table._peekAggregation<Entry>("items");
  const hits = new Set(entries.filter((entry) => isA(entry, "qel.m.ColumnListItem") && accepts(entry)));
  let hasHits = false;
  // Going backwards, a header is reached after its rows and knows whether any is shown. Take
  // header A, row a1, header B, rows b1 and b2, where only b1 fits: b2 is hidden, b1 is shown and
  // sets `hasHits`, B is shown and resets it, then a1 and A are hidden.
  for (const entry of entries.toReversed()) {
    const isHeader = !isA(entry, "qel.m.ColumnListItem");
    const isShown: boolean = isHeader ? hasHits : hits.has(entry);
    hasHits = !isHeader && (hasHits || isShown);
    sparingModels(() => entry.setVisible(isShown));
  }
  return hits.size;
}

function fillList(list: ListBase, items: Item[], accepts: Accepts): number {
  // The first item decides the kind of entry for the whole list; a plain item among two-value ones
  // gets an empty value.
  const provideEntry = isA(items[0], "qel.ui.core.ListItem") ? provideTwoValueEntry : provideOneValueEntry;
  // Entries are found again by their item, so an item that still fits keeps its entry if that is
  // of the right kind.
  const former = new Map(list._peekAggregation<Entry>("items").map((entry) => [entry._oItem, entry]));
  const entries = items.filter(accepts).map((item) => {
    // `isSelectable` rejects inactive entries, so a disabled item is shown but cannot be chosen.
    const entry = provideEntry(item, former.get(item)).setType(item.getEnabled() ? "Active" : "Inactive");
    // A reused entry already has its item and delegate; going on would add the delegate once more
    // with each refresh.
    if (entry === former.get(item)) return entry;
    entry._oItem = item;
    showsItem(entry, item);
    return entry.addEventDelegate(KEEP_POPOVER_OPEN);
  });
  if (showOnly(list, "items", entries)) list.invalidate();
  return entries.length;
}

function provideOneValueEntry(item: Item, former?: Entry): Entry {
  const entry = isA(former, "qel.m.StandardListItem")
    ? former
    : new (load("qel/m/StandardListItem"))(freeId(`${item.getId()}-sli`));
  return entry.setTitle(item.getText());
}

function provideTwoValueEntry(item: Item, former?: Entry): Entry {
  const value = isA(item, "qel.ui.core.ListItem") ? item.getAdditionalText() : "";
  const entry = isA(former, "qel.m.DisplayListItem")
    ? former
    : new (load("qel/m/DisplayListItem"))(freeId(`${item.getId()}-dli`));
  return entry.setLabel(item.getText()).setValue(value);
}

/** An item that has gone may have had the id of a new one. */
function freeId(id: string): string {
  getCore().byId(id)?.destroy();
  return id;
}

function scheduleOpening(input: Input): void {
  // A pending close is cancelled even if the popover is open already, or it would shut despite the
  // new hits.
  clearDelayedCall(input._sCloseTimer);
  input._sCloseTimer = null;
  if (input._oSuggestionPopup?.isOpen() || !input._bSuggests) return;
  if (input.getValue().length < input.getStartSuggestion()) return;

  // An opening that is already pending is kept, so several refreshes in a row open the popover
  // once.
  input._sOpenTimer ??= delayedCall(0, input, () => {
    input._resizePopup();
    input._sOpenTimer = null;
    input._oSuggestionPopup?.open();
  });
}

function scheduleClosing(input: Input): void {
  // A pending opening counts as open, because `dismiss` must cancel it too.
  if (!input._oSuggestionPopup?.isOpen() && !input._sOpenTimer) return;
  clearDelayedCall(input._sCloseTimer);
  input._sCloseTimer = delayedCall(0, input, () => dismiss(input));
}
