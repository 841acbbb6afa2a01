// The suggestion that the keys have moved to. It is known by what it stands for, so that new data leaves it chosen.

import { isA } from "../../../base/classes";
import type { ListBindingInfo } from "../../../base/ManagedObject";
import { sparingModels } from "../../../base/managed/sparedModels";
import { matchEntries } from "../../../model/entryMatching";
import type Input from "../Input";
import { entriesOf, isSelectable, type Suggestion, suggestionOf, textOf } from "./entries";

interface KeyboardChoice {
  /** What the user had typed before, by which the suggestions are still filtered. */
  typed: string;
  suggestion: Suggestion | undefined;
  index: number;
  /** What each suggestion stood for. */
  records: unknown[];
}

const choices = new WeakMap<Input, KeyboardChoice>();

function suggestionsOf(input: Input): readonly Suggestion[] {
  return isA(input._oList, "qel.m.Table") ? input._oList._peekAggregation("items") : input.getSuggestionItems();
}

/** Returns the record behind each suggestion or, if they are not bound, what they show. */
function recordsOf(input: Input, suggestions: readonly Suggestion[]): unknown[] {
  const name = isA(input._oList, "qel.m.Table") ? "suggestionRows" : "suggestionItems";
  const info = input.getBindingInfo<ListBindingInfo>(name);
  return suggestions.map((suggestion) => {
    if (info) return suggestion.getBindingContext(info.model)?.getObject();
    if (isA(suggestion, "qel.m.ColumnListItem")) return { text: textOf(input, suggestion) };
    return { key: suggestion.getKey(), text: suggestion.getText() };
  });
}

/** Notes that the keys have moved to the entry at a position. Call it before its text replaces the typed one. */
export function noteKeyboardChoice(input: Input, position: number): void {
  const typed = (input._iPopupListSelectedIndex >= 0 && choices.get(input)?.typed) || input.getValue();
  const suggestion = suggestionOf(entriesOf(input)[position]);
  const suggestions = suggestionsOf(input);
  const index = suggestions.findIndex((other) => other === suggestion);
  choices.set(input, { typed, suggestion, index, records: recordsOf(input, suggestions) });
  input._iPopupListSelectedIndex = position;
}

/** Returns the chosen suggestion, or the one that has taken its place with new data. */
export function findChosenSuggestion(input: Input): Suggestion | undefined {
  const choice = input._iPopupListSelectedIndex >= 0 ? choices.get(input) : undefined;
  if (!choice) return undefined;
  const suggestions = suggestionsOf(input);
  const { suggestion, records, index } = choice;
  if (suggestion && suggestions.includes(suggestion)) return suggestion;
  return suggestions[matchEntries(records, recordsOf(input, suggestions))(index)];
}

/** Returns the text that the suggestions have to fit: what the user has typed, not the suggestion that the field shows. */
export function getTypedText(input: Input): string {
  return (input._iPopupListSelectedIndex >= 0 && choices.get(input)?.typed) || input.getValue();
}

/** Marks the chosen suggestion among the new entries, so that the keys go on from there. */
export function restoreKeyboardChoice(input: Input, suggestion: Suggestion | undefined, typed: string): void {
  const entries = entriesOf(input);
  const position = suggestion ? entries.findIndex((entry) => suggestionOf(entry) === suggestion) : -1;
  if (position < 0 || !isSelectable(entries[position])) return;
  noteKeyboardChoice(input, position);
  choices.get(input)!.typed = typed;
  sparingModels(() => entries[position].setSelected(true));
  input.updateDomValue(textOf(input, entries[position]));
}
