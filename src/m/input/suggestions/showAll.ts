// The button below tabular suggestions that asks for the value help.

import { isA } from "../../../base/classes";
import { load } from "../../../kit/load";
import type Button from "../../button/Button";
import { libraryText } from "../../shared/texts";
import type Toolbar from "../../toolbar/Toolbar";
import type Input from "../Input";
import { dismiss } from "./popup";

/** Tells whether the suggestions are a table, even if its bound columns have not arrived yet. */
const isTabular = (input: Input) => input._hasTabularSuggestions() || isA(input._oList, "qel.m.Table");

/**
 * The class is looked up through load when a button is made; the import of Button above is for its
 * type and is gone at run time.
 */
export function createButton(input: Input): Button {
  const press = () => {
    // Read at each press, so a button that already exists goes quiet once the setting is off, and
    // the suggestions stay open.
    if (!input.getShowTableSuggestionValueHelp()) return;
    input.fireValueHelpRequest({ fromSuggestions: true });
    // Comes after the request, so the event is fired before the suggestions go.
    dismiss(input);
  };
  return new (load("qel/m/Button"))({ press }).setText(libraryText("INPUT_SUGGESTIONS_SHOW_ALL"));
}

export function createToolbar(button: Button): Toolbar {
  return new (load("qel/m/Toolbar"))({ content: [new (load("qel/m/ToolbarSpacer"))(), button] });
}

/**
 * With forceTabular the check for a table is skipped.
 */
export function add(input: Input, forceTabular?: boolean): void {
  const popup = input._oSuggestionPopup;
  if (!forceTabular && !isTabular(input)) return;
  if (isA(popup, "qel.m.Dialog")) popup.setEndButton(input._getShowMoreButton());
  else popup?.setFooter(input._getButtonToolbar());
}

/**
 * Asks nothing about tables, so the slot is also cleared once the list is no longer tabular.
 */
export function remove(input: Input): void {
  const popup = input._oSuggestionPopup;
  if (isA(popup, "qel.m.Dialog")) popup.setEndButton(null);
  else popup?.setFooter(null);
}
