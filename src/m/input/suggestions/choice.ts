import { isA } from "../../../base/classes";
import type Item from "../../../core/items/Item";
import type { ControlEvent } from "../../../kit/events";
import type ListItemBase from "../../list/items/ListItemBase";
import type ListBase from "../../list/ListBase";
import type ColumnListItem from "../../table/ColumnListItem";
import type Input from "../Input";
import { firstTextOf } from "./filters";
import { dismiss } from "./popup";

/** A row of the table, or a list item together with the suggestion item that it shows. */
export type Entry = ListItemBase & { _oItem?: Item };

export interface Choice {
  selectedItem?: Item;
  selectedRow?: ColumnListItem;
}

const choiceOf = (entry: Entry): Choice =>
  isA(entry, "qel.m.ColumnListItem") ? { selectedRow: entry } : { selectedItem: entry._oItem };

/** Tells whether the user can choose the entry. A row's type is ignored, since a bound row has that of its template. */
export const isSelectable = (entry: Entry): boolean =>
  entry.getVisible() && (isA(entry, "qel.m.ColumnListItem") || entry.getType() !== "Inactive");

/** Returns the text that choosing the entry puts into the field. */
export function textOf(input: Input, entry: Entry): string {
  if (isA(entry, "qel.m.ColumnListItem")) return (input._fnRowResultFilter ?? firstTextOf)(entry);
  if (isA(entry, "qel.m.DisplayListItem")) return entry.getLabel();
  return isA(entry, "qel.m.StandardListItem") ? entry.getTitle() : "";
}

function findKeyboardChoice(input: Input): Entry | undefined {
  return input._oList?._peekAggregation<Entry>("items")[input._iPopupListSelectedIndex];
}

/** Forgets the suggestion that the keys have moved to. */
export function dropKeyboardChoice(input: Input): void {
  findKeyboardChoice(input)?.setSelected(false);
  input._iPopupListSelectedIndex = -1;
}

export function fireKeyboardChoice(input: Input): void {
  const entry = findKeyboardChoice(input);
  input._iPopupListSelectedIndex = -1;
  if (entry) input.fireSuggestionItemSelected(choiceOf(entry));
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
  if (!isSelectable(entry)) {
    entry.setSelected(false);
    findKeyboardChoice(input)?.setSelected(true);
    return;
  }

  input._iPopupListSelectedIndex = -1;
  const text = input._reportChoice(choiceOf(entry)) ?? textOf(input, entry);
  if (input.bIsDestroyed) return;
  if (input._oPopupInput) input._oPopupInput.setValue(text)._doSelect();
  else input.updateDomValue(text)._changeProxy();

  if (!input._staysOpenAfterChoice()) dismiss(input);
  input._doSelect();
  // What was typed before the choice must not bring the suggestions back.
  input._cancelSuggest();
}
