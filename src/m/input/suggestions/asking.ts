// When an input asks the application for suggestions.

import { delayedCall } from "../../../kit/timers";
import type Input from "../Input";
import { hideSuggestions } from "./content";

const PAUSE_MS = 300;

/**
 * Fires `suggest` after a pause in the typing, then refreshes the list. If a listener binds suggestions, the binding
 * does.
 */
export function askAfterPause(input: Input, suggestValue: string): void {
  input._cancelSuggest();
  input._bSuggests = true;
  if (suggestValue.length < input.getStartSuggestion()) return hideSuggestions(input);

  input._iSuggestDelay = delayedCall(PAUSE_MS, input, () => {
    input._bBindingUpdated = false;
    input.fireSuggest({ suggestValue });
    if (!input._bBindingUpdated) input._refreshItemsDelayed();
  });
}
