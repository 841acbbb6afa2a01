// In multi-line mode, a phone shows all tokens at the top of the suggestion dialog.

import { hideSuggestions } from "../input/suggestions/content";
import { destroyRow } from "./copies";
import type MultiInput from "./MultiInput";

export function openWithTokens(input: MultiInput): void {
  const { _oSuggestionPopup: dialog, _oPopupInput: field } = input;
  if (!dialog || !field || dialog.isOpen() || !input._acceptsInput()) return;

  // The dialog works on copies, so a deletion there reaches the original tokens only when the
  // dialog has closed.
  const row = (input._tokenizerInPopup = input.cloneTokenizer(input._tokenizer));
  input._setAllTokenVisible(row);
  row.selectAllTokens(false).addStyleClass("qelMTokenizerMultiLine")._oScroller.setHorizontal(false);
  // Without table rows to choose from, Enter turns the typed text into a token.
  if (!input._oSuggestionTable?.getItems().length) field.onqelenter = () => takeTypedText(input);

  input.setValue("");
  dialog.insertContent(row, 0);
  dialog.open();
}

function takeTypedText(input: MultiInput): void {
  input._validateCurrentText();
  // The text goes even if no validator accepts it. An asynchronous validator still has it in its
  // request.
  input.setValue("");
  returnToTokens(input);
}

/** Hides the dialog's tokens while there is a text, to make way for the suggestions. */
export function followTyping(input: MultiInput, text: string): void {
  const row = input._tokenizerInPopup;
  // The row of tokens is itself one content of the dialog, so only a second one means suggestions.
  const hasSuggestions = (input._oSuggestionPopup?.getContent().length ?? 0) > 1;
  if (hasSuggestions && text) row?.setVisible(false);
  else if (row) input._setAllTokenVisible(row);
}

export function returnToTokens(input: MultiInput): void {
  if (input._tokenizerInPopup) input._setAllTokenVisible(input._tokenizerInPopup);
  hideSuggestions(input);
  input._oPopupInput?.focus();
}

export function dropTokens(input: MultiInput): void {
  // Clearing the reference lets a second call do nothing, as when the control is destroyed after
  // its dialog has closed.
  if (input._tokenizerInPopup) destroyRow(input._tokenizerInPopup);
  input._tokenizerInPopup = undefined;
}
