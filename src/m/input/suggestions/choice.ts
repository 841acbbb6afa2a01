/*
 * Carries a chosen suggestion from the popup to the input, along two paths. A choice made with the
 * keys is only reported here, since its text is already in the field. A choice by pointer is
 * reported, written into the field and followed by closing the popup. Both paths rely on
 * `_iPopupListSelectedIndex`, where -1 means that the keys have chosen nothing.
 */
import { isA } from "../../../base/classes";
import type Item from "../../../core/items/Item";
import type { ControlEvent } from "../../../kit/events";
import type ListBase from "../../list/ListBase";
import type ColumnListItem from "../../table/ColumnListItem";
import type Input from "../Input";
import { entriesOf, type Entry, isSelectable, type Suggestion, suggestionOf, textOf } from "./entries";
import { findChosenSuggestion } from "./keyboardChoice";
import { dismiss } from "./popup";

export interface Choice {
  selectedItem?: Item;
  selectedRow?: ColumnListItem;
}

const choiceOf = (suggestion: Suggestion | undefined): Choice =>
  isA(suggestion, "qel.m.ColumnListItem") ? { selectedRow: suggestion } : { selectedItem: suggestion };

/**
 * At -1 the lookup yields undefined, so callers need no check of their own.
 */
const findKeyboardChoice = (input: Input): Entry | undefined => entriesOf(input)[input._iPopupListSelectedIndex];

/** Forgets the suggestion that the keys have moved to. */
export function dropKeyboardChoice(input: Input): void {
  // The entry is looked up by the index, so it must be deselected before the index is reset.
  findKeyboardChoice(input)?.setSelected(false);
  input._iPopupListSelectedIndex = -1;
}

export function fireKeyboardChoice(input: Input): void {
  // The suggestion is read first, because nothing is found once the index is -1. Resetting before
  // the event keeps a listener that leads back here from reporting the choice twice.
  const suggestion = findChosenSuggestion(input);
  input._iPopupListSelectedIndex = -1;
  if (suggestion) input.fireSuggestionItemSelected(choiceOf(suggestion));
}

export function listenForChoices<Content extends ListBase>(input: Input, content: Content): Content {
  content.attachSelectionChange((event) => chooseByPointer(input, event.getParameter("listItem")));
  // The entry that the keys have moved to is selected already, so the list does not report a tap on it.
  return content.addDelegate({
    ontap({ target }: ControlEvent) {
      const entry = findKeyboardChoice(input);
      if (entry?.getDomRef()?.contains(target)) chooseByPointer(input, entry);
    },
  });
}

function chooseByPointer(input: Input, entry: Entry): void {
  // The list has already moved its selection to the tapped entry, so it goes back to the one that
  // the keys had chosen. The text stays and the popup remains open.
  if (!isSelectable(entry)) {
    entry.setSelected(false);
    findKeyboardChoice(input)?.setSelected(true);
    return;
  }

  input._iPopupListSelectedIndex = -1;
  // A text returned by the report wins, even an empty one; only null or undefined falls back to
  // the entry's own text.
  const text = input._reportChoice(choiceOf(suggestionOf(entry))) ?? textOf(input, entry);
  // Reporting can end with the input destroyed, and then there is no field left to write to.
  if (input.bIsDestroyed) return;
  if (input._oPopupInput) input._oPopupInput.setValue(text)._doSelect();
  else input.updateDomValue(text)._changeProxy();

  if (!input._staysOpenAfterChoice()) dismiss(input);
  input._doSelect();
  // What was typed before the choice must not bring the suggestions back.
  input._cancelSuggest();
  // `scheduleOpening` does nothing while this is false, so a late refresh cannot reopen the
  // popover. The next typing sets it again in `askAfterPause`.
  input._bSuggests = false;
}
