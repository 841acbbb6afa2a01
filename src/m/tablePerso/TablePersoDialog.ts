import { declareClass, isA, type Optional, published, typed } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import Filter from "../../model/Filter";
import JSONModel from "../../model/json/JSONModel";
import type ListBinding from "../../model/ListBinding";
import Sorter from "../../model/Sorter";
import type ListItemBase from "../list/items/ListItemBase";
import { libraryText } from "../shared/texts";
import type Column from "../table/Column";
import type Table from "../table/Table";
import { adoptStates, captionFromHeader, type ColumnEntry, type ColumnState } from "./columnStates";
import { createParts, MODEL, type Parts, putCheckBoxesFirst } from "./dialogParts";
import type TablePersoProvider from "./TablePersoProvider";

/** The data that the dialog edits. */
export interface Personalizations {
  aColumns: ColumnEntry[];
  /** The select-all check box. */
  aHeader: { text: string; visible: boolean };
}

export type ColumnInfoCallback = (column: Column) => Optional<{ text?: string | null; group?: unknown }>;

/** How long the user has to stop typing before the search runs. */
const SEARCH_DELAY_MS = 300;

/** Lets the user choose and order the columns of a table. It changes no column itself: its owner does, on `confirm`. */
@published
export default class TablePersoDialog extends declareClass(ManagedObject, "qel.m.TablePersoDialog", {
  library: "qel.m",
  properties: {
    contentWidth: { type: "qel.ui.core.CSSSize" },
    contentHeight: { type: "qel.ui.core.CSSSize" },
    /** Maps a column's id to the id that its entry gets in the data. */
    persoMap: { type: typed<Record<string, string>>("object") },
    /** Returns a column's caption and group. The provider is asked for what it leaves out. */
    columnInfoCallback: { type: typed<ColumnInfoCallback>("object") },
    /** What the reset button restores; by default, the columns as they were at opening. */
    initialColumnState: { type: typed<Partial<ColumnState>[]>("object") },
    /** Whether the columns are listed in their groups. */
    hasGrouping: { type: "boolean", defaultValue: false },
    showSelectAll: { type: "boolean", defaultValue: false },
    showResetAll: { type: "boolean", defaultValue: false },
  },
  aggregations: {
    persoService: { type: typed<Partial<TablePersoProvider>>("Object"), multiple: false },
  },
  associations: {
    persoDialogFor: { type: "qel.m.Table", multiple: false },
  },
  events: {
    confirm: {},
    /** The dialog was closed in any other way than by OK. */
    cancel: {},
  },
}) {
  /** @internal */
  declare _oParts: Parts;
  declare private _oModel: JSONModel;
  declare private _oData: Personalizations;
  /** The entry whose item is to be selected after the list's next rendering. */
  private _sIdToSelect?: string;
  /** True from `open` until the user's answer has been reported. */
  private _bAwaitsAnswer?: boolean;
  declare private _iSearchTimer: TimerId;

  override init(): void {
    this._oModel = new JSONModel();
    this._oModel.setSizeLimit(Number.MAX_VALUE);
    this._readColumns();
    this._iSearchTimer = 0;
    this._oParts = createParts(this);
    this._updateSelectAllToolbar();
  }

  override exit(): void {
    clearDelayedCall(this._iSearchTimer);
    Device.resize.detachHandler(this._fitHeight, this);
    this._oParts.dialog.destroy();
    this._oParts.itemTemplate.destroy();
    this._oModel.destroy();
  }

  override setContentWidth(width: Optional<string>): this {
    this._oParts.dialog.setContentWidth(width);
    return super.setContentWidth(width);
  }

  override setContentHeight(height: Optional<string>): this {
    this._oParts.dialog.setContentHeight(height);
    return super.setContentHeight(height);
  }

  override setShowSelectAll(show: Optional<boolean>): this {
    return super.setShowSelectAll(show)._updateSelectAllToolbar();
  }

  override setShowResetAll(show: Optional<boolean>): this {
    return super.setShowResetAll(show)._updateSelectAllToolbar();
  }

  /** Returns the data that the dialog edits, not a copy. After a cancellation it holds the discarded changes. */
  retrievePersonalizations(): Personalizations {
    return this._oData;
  }

  // Opening and closing

  open(): void {
    const { dialog, list, itemTemplate } = this._oParts;
    const sorter = this.getHasGrouping() ? new Sorter("group", false, true) : undefined;
    this._readColumns();
    dialog.setModel(this._oModel, MODEL);
    list.bindItems({ path: `${MODEL}>/aColumns`, sorter, template: itemTemplate });
    if (!list.getSelectedItem()) this._sIdToSelect = this._getListedEntries().at(0)?.id;

    this._bAwaitsAnswer = true;
    this._updateArrowButtons();
    dialog.open();
    this._fitHeight();
    Device.resize.detachHandler(this._fitHeight, this);
    Device.resize.attachHandler(this._fitHeight, this);
  }

  /** Closes the dialog and reports the answer. A second tap while it closes is ignored. @internal */
  _close(answer: "confirm" | "cancel"): void {
    if (!this._bAwaitsAnswer) return;
    this._bAwaitsAnswer = false;
    this._oParts.dialog.close();
    clearDelayedCall(this._iSearchTimer);
    this._oParts.searchField.setValue("");
    this._updateSelectAllToolbar();
    Device.resize.detachHandler(this._fitHeight, this);
    this.fireEvent(answer);
  }

  /** Reports a cancellation if the dialog was closed without a button, by Escape or a navigation. @internal */
  _onClosed(): void {
    if (!this._oParts.dialog.isOpen()) this._close("cancel");
  }

  /** Fits the list below the select-all toolbar, so that only the list scrolls. @internal */
  _fitHeight(): void {
    const { dialog, selectAllToolbar, scrollContainer } = this._oParts;
    const available = dialog.$("cont").children().first().height();
    if (available !== undefined)
      scrollContainer.setHeight(`${available - (selectAllToolbar.$().outerHeight() ?? 0)}px`);
  }

  // The entries

  private _describeColumns(): ColumnEntry[] {
    const columns = getCore().byId<Table>(this.getPersoDialogFor())?.getColumns(true) ?? [];
    const provider = this.getPersoService();
    return columns.map((column, order) => {
      const info = this.getColumnInfoCallback()?.(column);
      return {
        id: this.getPersoMap()?.[column.getId()] ?? column.getId(),
        text: info?.text ?? provider?.getCaption?.(column) ?? captionFromHeader(column),
        visible: column.getVisible(),
        order,
        ...(this.getHasGrouping() && { group: info?.group ?? provider?.getGroup?.(column) ?? null }),
      };
    });
  }

  private _readColumns(): void {
    const aHeader = { text: libraryText("PERSODIALOG_SELECT_ALL"), visible: true };
    this._oData = { aColumns: this._describeColumns(), aHeader };
    this._publish();
  }

  private _publish(): void {
    this._oData.aHeader.visible = this._oData.aColumns.every((entry) => entry.visible);
    this._oModel.setData(this._oData);
  }

  private _getListedEntries(): ColumnEntry[] {
    return this._oParts.list.getItems().flatMap((item) => entryOf(item) ?? []);
  }

  /**
   * Updates the entries after a tick on "select all", or that box after a tick on a column, whose binding has written
   * its entry.
   * @internal
   */
  _onCheckBoxSelect(source: ManagedObject, selected: boolean): void {
    if (source === this._oParts.selectAllCheckBox) for (const entry of this._oData.aColumns) entry.visible = selected;
    this._publish();
  }

  /** @internal */
  _onListRendered(): void {
    const { list } = this._oParts;
    putCheckBoxesFirst(list);
    const item = this._sIdToSelect && list.getItems().find((one) => entryOf(one)?.id === this._sIdToSelect);
    if (item) list.setSelectedItem(item);
    this._sIdToSelect = undefined;
  }

  /** Lists these entries at once, with the same one selected as before. */
  private _rearrange(entries: ColumnEntry[]): void {
    const { list } = this._oParts;
    this._sIdToSelect = entryOf(list.getSelectedItem())?.id;
    this._oData.aColumns = entries.map((entry, order) => ({ ...entry, order }));
    this._publish();
    list.rerender();
  }

  /** @internal */
  _reset(): void {
    this._rearrange(adoptStates(this._oData.aColumns, this.getInitialColumnState() ?? this._describeColumns()));
    this._enableArrowButtons();
  }

  // Moving

  /** Swaps the selected column with the one listed next to it. Does nothing at the edge of its group. */
  _move(direction: 1 | -1): void {
    const { list, upButton, downButton } = this._oParts;
    const listed = this._getListedEntries();
    const selected = entryOf(list.getSelectedItem());
    const neighbour = selected && listed[listed.findIndex(({ id }) => id === selected.id) + direction];
    if (!selected || !neighbour || neighbour.group !== selected.group) return;

    const entries = this._oData.aColumns;
    this._rearrange(entries.with(selected.order, neighbour).with(neighbour.order, selected));
    list.getSelectedItem()?.getDomRef()?.scrollIntoView({ block: "nearest" });
    this._enableArrowButtons();

    // At the end of the way the pressed button is disabled, and the other may only now be able to take the focus.
    const [pressed, other] = direction < 0 ? [upButton, downButton] : [downButton, upButton];
    if (pressed.getEnabled()) return;
    other.rerender();
    other.focus();
  }

  /** Enables the arrows for the possible moves. If only one is enabled, it gets the focus. @internal */
  _updateArrowButtons(): void {
    const { upButton, downButton } = this._oParts;
    const { up, down } = this._findPossibleMoves();
    if (up !== down) (up ? upButton : downButton).focus();
    this._enableArrowButtons();
  }

  private _enableArrowButtons(): void {
    const { up, down } = this._findPossibleMoves();
    this._oParts.upButton.setEnabled(up);
    this._oParts.downButton.setEnabled(down);
  }

  private _findPossibleMoves(): { up: boolean; down: boolean } {
    const { list, searchField } = this._oParts;
    const selected = searchField.getValue() ? null : list.getSelectedItem();
    const canLeave = (end: 0 | -1) => selected !== null && selected !== list.getItems().at(end);
    return { up: canLeave(0), down: canLeave(-1) };
  }

  // Searching

  /** @internal */
  _onSearchTyped(value: string): void {
    if (!value) return this._search();
    clearDelayedCall(this._iSearchTimer);
    this._iSearchTimer = delayedCall(SEARCH_DELAY_MS, this, this._search);
    this._enableArrowButtons();
  }

  _search(): void {
    const { list, searchField, selectAllToolbar } = this._oParts;
    const value = searchField.getValue();
    clearDelayedCall(this._iSearchTimer);
    list.getBinding<ListBinding>("items")?.filter(value ? [new Filter("text", "Contains", value)] : []);
    this._enableArrowButtons();
    this._updateSelectAllToolbar();
    selectAllToolbar.rerender();
    this._fitHeight();
  }

  /** Shows or hides the select-all toolbar. It acts on all columns, so it is hidden while a search shows only some. */
  private _updateSelectAllToolbar(): this {
    const { selectAllToolbar, selectAllCheckBox, resetButton, searchField } = this._oParts;
    selectAllCheckBox.setVisible(this.getShowSelectAll());
    resetButton.setVisible(this.getShowResetAll());
    selectAllToolbar.setVisible((this.getShowSelectAll() || this.getShowResetAll()) && !searchField.getValue());
    return this;
  }
}

function entryOf(item: ListItemBase | null): ColumnEntry | undefined {
  if (isA(item, "qel.m.GroupHeaderListItem")) return undefined;
  return item?.getBindingContext(MODEL)?.getObject() as ColumnEntry | undefined;
}
