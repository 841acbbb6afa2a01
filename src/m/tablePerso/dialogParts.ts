/*
 * Builds the controls of the personalisation dialog and routes their events to the owner's
 * methods, which hold the logic. The check boxes and labels are bound to a named model that the
 * owner sets on the dialog in `open`, where it also binds the list's rows to the item template.
 * Some adjustments are made on the rendered elements, so they hang on `onAfterRendering` and are
 * repeated whenever a control is rendered again.
 */
import type { EventOf } from "../../base/classes";
import type Control from "../../core/Control";
import Device from "../../kit/Device";
import Button from "../button/Button";
import CheckBox from "../checkbox/CheckBox";
import Dialog from "../dialog/Dialog";
import InputListItem from "../list/items/InputListItem";
import List from "../list/List";
import ScrollContainer from "../scrollContainer/ScrollContainer";
import SearchField from "../searchField/SearchField";
import { libraryText } from "../shared/texts";
import Toolbar from "../toolbar/Toolbar";
import type TablePersoDialog from "./TablePersoDialog";

export const MODEL = "Personalization";

/** The controls of a personalisation dialog. All but the template belong to `dialog`. */
export type Parts = ReturnType<typeof createParts>;

/**
 * Runs inside the owner's `init`, before `_oParts` is assigned. The owner's methods read
 * `_oParts`, so they may only be called from handlers here, not while the parts are being created.
 */
export function createParts(owner: TablePersoDialog) {
  const columns = createColumnList(owner);
  const tools = createTools(owner);
  const selectAll = createSelectAll(owner);
  const subHeader = new Toolbar({ active: true, content: [tools.upButton, tools.downButton, tools.searchField] });

  const dialog = new Dialog({
    stretch: Device.system.phone,
    horizontalScrolling: false,
    verticalScrolling: false,
    initialFocus: Device.system.desktop ? columns.list : undefined,
    content: [selectAll.selectAllToolbar, columns.scrollContainer],
    subHeader: skippedByTab(subHeader),
    leftButton: new Button({ press: () => owner._close("confirm") }).setText(libraryText("PERSODIALOG_OK")),
    rightButton: new Button({ press: () => owner._close("cancel") }).setText(libraryText("PERSODIALOG_CANCEL")),
    // `open` updates the arrows before the dialog opens, when the first entry may not be selected
    // yet. That happens in `_onListRendered`, so the arrows are worked out again here.
    afterOpen: () => owner._updateArrowButtons(),
    // After OK or Cancel this reports nothing more, because `_close` clears `_bAwaitsAnswer`
    // before it closes the dialog.
    afterClose: () => owner._onClosed(),
  });
  dialog.setTitle(libraryText("PERSODIALOG_COLUMNS_TITLE")).addStyleClass("qelMPersoDialog");
  dialog.addDelegate({ onAfterRendering: () => owner._fitHeight() });
  columns.list.applySettings({ ariaLabelledBy: dialog._getAnyHeader() });
  return { dialog, ...columns, ...tools, ...selectAll };
}

function createColumnList(owner: TablePersoDialog) {
  // The paths have no leading slash, so each row's copy reads and writes its own entry of
  // `aColumns`.
  const checkBox = new CheckBox({
    selected: `{${MODEL}>visible}`,
    tooltip: `{${MODEL}>text}`,
    select: reportTo(owner),
  });
  const itemTemplate = new InputListItem({ label: `{${MODEL}>text}`, content: checkBox });
  itemTemplate.addStyleClass("qelMPersoDialogLI");

  const list = new List({
    includeItemInSelection: true,
    mode: "SingleSelectMaster",
    selectionChange: () => owner._updateArrowButtons(),
  });
  list.setNoDataText(libraryText("PERSODIALOG_NO_DATA"));
  // `_rearrange` renders the list again after a move or reset, and this call then restores the
  // selection and the check boxes' place.
  list.addDelegate({ onAfterRendering: () => owner._onListRendered() });

  const scrollContainer = new ScrollContainer({ horizontal: false, vertical: true, width: "100%", content: list });
  return { itemTemplate, list, scrollContainer: skippedByTab(scrollContainer) };
}

function createTools(owner: TablePersoDialog) {
  // The direction is added to the selected entry's index in the list: with index 2 selected, -1
  // swaps it with index 1.
  const arrow = (icon: string, direction: 1 | -1, tooltipKey: string) =>
    new Button({ icon, enabled: false, press: () => owner._move(direction) }).setTooltip(libraryText(tooltipKey));

  return {
    upButton: arrow("qel-icon://arrow-top", -1, "PERSODIALOG_MOVE_UP"),
    downButton: arrow("qel-icon://arrow-bottom", 1, "PERSODIALOG_MOVE_DOWN"),
    searchField: new SearchField(`${owner.getId()}-searchField`, {
      width: "100%",
      liveChange: (event) => owner._onSearchTyped(event.getParameter("newValue")),
      search: () => owner._search(),
    }),
  };
}

function createSelectAll(owner: TablePersoDialog) {
  const resetButton = new Button({ icon: "qel-icon://undo", press: () => owner._reset() });
  resetButton.setTooltip(libraryText("PERSODIALOG_UNDO")).addStyleClass("qelMPersoDialogResetBtn");

  // The paths are absolute, as this box belongs to no row. With no columns it is ticked, since
  // `every` is true for an empty array.
  const selectAllCheckBox = new CheckBox(`${owner.getId()}-selectAll`, {
    selected: `{${MODEL}>/aHeader/visible}`,
    text: `{${MODEL}>/aHeader/text}`,
    select: reportTo(owner),
  }).addStyleClass("qelMPersoDialogSelectAllCb");

  const toolbar = new Toolbar({ active: true, design: "Transparent", content: [selectAllCheckBox, resetButton] });
  toolbar.addStyleClass("qelMPersoDialogFixedBar");
  return { resetButton, selectAllCheckBox, selectAllToolbar: skippedByTab(toolbar) };
}

const reportTo = (owner: TablePersoDialog) => (event: EventOf<"qel.m.CheckBox", "select">) =>
  owner._onCheckBoxSelect(event.getSource(), event.getParameter("selected"));

/**
 * Takes the control's root element out of the Tab order but leaves it focusable by script.
 * Rendering can replace the element, so the attribute is set each time.
 */
function skippedByTab<Skipped extends Control>(control: Skipped): Skipped {
  return control.addDelegate({ onAfterRendering: () => control.$().attr("tabindex", -1) });
}

/** Makes the check boxes look like the marks of a multiple selection, before the captions. */
export function putCheckBoxesFirst(list: List): void {
  for (const block of list.$().find(".qelMCb").parent()) {
    // Only a parent with exactly two children is reordered. Repeating this on the same elements
    // changes nothing, as the block is then already first.
    if (block.parentElement?.childElementCount === 2) block.parentElement.prepend(block);
    block.className = "qelMLIBSelectM";
  }
}
