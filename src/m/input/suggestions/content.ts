import { isA } from "../../../base/classes";
import { renderControlsInto } from "../../../core/rendering/inPlace";
import { load } from "../../../kit/load";
import type ListBase from "../../list/ListBase";
import type Table from "../../table/Table";
import type Input from "../Input";
import { listenForChoices } from "./choice";
import { filterItem, filterRow, firstTextOf } from "./filters";
import { dismiss } from "./popup";

export const HIDDEN_TABLE = "qelMInputSuggestionTableHidden";

const SETTINGS = { width: "100%", showNoData: false, mode: "SingleSelectMaster", rememberSelections: false } as const;

/** Makes the list or the table the popup's content, unless it is already. The table replaces a list that came first. */
export function createSuggestionPopupContent(input: Input, forceTabular?: boolean): ListBase {
  const former = input._oList;
  const tabular = forceTabular || input._hasTabularSuggestions();
  if (former && (!tabular || isA(former, "qel.m.Table"))) return former;

  former?.destroy();
  const content = (input._oList = tabular ? switchToTable(input) : createList(input));
  addToPopup(input, content);
  return content;
}

function createList(input: Input): ListBase {
  const popupId = `${input.getId()}-popup`;
  return listenForChoices(input, new (load("qel/m/List"))(`${popupId}-list`, { ...SETTINGS, ariaLabelledBy: popupId }));
}

function switchToTable(input: Input): Table {
  if (input._fnFilter === filterItem) input._fnFilter = filterRow;
  input._fnRowResultFilter ??= firstTextOf;
  if (input.getShowTableSuggestionValueHelp()) input._addShowMoreButton(true);
  return input._getSuggestionsTable();
}

/** Adds the content to the popup. A dialog gets only its content rendered, so that the on-screen keyboard stays. */
function addToPopup({ _oSuggestionPopup: popup, _bUseDialog: isDialog }: Input, content: ListBase): void {
  popup?.addAggregation("content", content, isDialog);
  const area = isDialog && popup?.getDomRef("scrollCont");
  if (popup && area) renderControlsInto(area, popup.getContent());
}

export function createSuggestionTable(input: Input): Table {
  const settings = { ...SETTINGS, showSeparators: "All", enableBusyIndicator: false } as const;
  const table = new (load("qel/m/Table"))(`${input.getId()}-popup-table`, settings);
  const updateItems = table.updateItems.bind(table);
  table.updateItems = (reason) => {
    updateItems(reason);
    input._refreshItemsDelayed();
    return table;
  };
  return listenForChoices(input, table.toggleStyleClass(HIDDEN_TABLE, input._bUseDialog));
}

/** Closes the popover, or empties the dialog, which only the user closes. */
export function hideSuggestions(input: Input): void {
  if (!input._bUseDialog) dismiss(input);
  else if (isA(input._oList, "qel.m.Table")) input._oList.addStyleClass(HIDDEN_TABLE);
  else input._oList?.destroyItems();
}
