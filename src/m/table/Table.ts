import { declareClass, type Optional, published } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import type { default as ItemNavigation, NavigationEvent } from "../../core/delegate/ItemNavigation";
import { whenShown } from "../../core/rendering/whenShown";
import ResizeHandler from "../../core/ResizeHandler";
import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { $ } from "../../platform/dom";
import type CheckBox from "../checkbox/CheckBox";
import type { BackgroundDesign } from "../enums";
import type ListItemBase from "../list/items/ListItemBase";
import { findItemNodes } from "../list/keyboard";
import ListBase, { type GrowingInfo } from "../list/ListBase";
import type Column from "./Column";
import ColumnListItem from "./ColumnListItem";
import { makeRoom } from "./columnRoom";
import * as selectAllBox from "./selectAllBox";
import * as shownColumns from "./shownColumns";

/** The events that the table passes from a pop-in to its row, besides the keys that have handlers of their own. */
const POPIN_EVENTS = new Set([
  "touchstart",
  "touchmove",
  "touchend",
  "touchcancel",
  "tap",
  "swipeleft",
  "swiperight",
  "focusin",
  "keydown",
]);

/** A list whose items are rows of cells. On a narrow screen its columns are hidden, or move below the rows. */
@published
export default class Table extends declareClass(ListBase, "qel.m.Table", {
  library: "qel.m",
  properties: {
    backgroundDesign: { type: "qel.m.BackgroundDesign", group: "Appearance", defaultValue: "Translucent" },
    /** Whether the widths come from the columns alone, or else from the content of the cells too. */
    fixedLayout: { type: "boolean", group: "Behavior", defaultValue: true },
    /** Veils the rows and keeps the user from them, while they are out of date, for example. */
    showOverlay: { type: "boolean", group: "Appearance", defaultValue: false },
  },
  aggregations: {
    columns: { type: "qel.m.Column", multiple: true, singularName: "column" },
  },
}) {
  declare _hasPopin: boolean;
  /** The cells of the header row that are not hidden, those for selection and type included. */
  declare _colCount: number;
  declare _hasFooter: boolean;
  declare _headerHidden: boolean;
  /** How many rows have a navigation or detail icon. */
  declare _iItemNeedsColumn: number;
  /** The columns in the order of the rendered header, which a row that is rendered later has to follow. @internal */
  _aRenderedColumns?: readonly Column[];
  /** Whether a row was rendered while a column was hidden in place, so that it has no cell to show again. @internal */
  _bCellsMissing?: boolean;
  private _sResizeListenerId?: string | null;

  _selectAllCheckBox?: CheckBox;

  override onBeforeRendering(): void {
    super.onBeforeRendering();
    ResizeHandler.deregister(this._sResizeListenerId);
    this._bCellsMissing = false;
    for (const column of this.getColumns()) column.clearLastValue();
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    for (const column of this.getColumns()) column.onColumnRendered(this.$("listUl"), !this.getFixedLayout());
    this._updateOverlay();
    const fitColumns = () => makeRoom(this);
    whenShown(this.getDomRef(), fitColumns);
    this._sResizeListenerId = ResizeHandler.register(this.getDomRef(), fitColumns);
  }

  override exit(): void {
    super.exit();
    ResizeHandler.deregister(this._sResizeListenerId);
    this._selectAllCheckBox?.destroy();
    this._selectAllCheckBox = this._aRenderedColumns = undefined;
  }

  getTableDomRef(): HTMLElement | null {
    return this.getDomRef("listUl");
  }

  override getItemsContainerDomRef(): HTMLElement | null {
    return this.getDomRef("tblBody");
  }

  override setBackgroundDesign(design: Optional<BackgroundDesign>): this {
    ListBase.prototype.setBackgroundDesign.call(this, design);
    return this;
  }

  override setShowOverlay(show: Optional<boolean>): this {
    this.setProperty("showOverlay", show, true);
    this._updateOverlay();
    return this;
  }

  private _updateOverlay(): void {
    const veiled = this.$("listUl").add(this.$("after")).add(this.$("triggerList"));
    veiled.toggleClass("qelMListTblOverlay", this.getShowOverlay()).prop("inert", this.getShowOverlay());
  }

  // Columns

  /** Returns the columns; with `sorted`, in the order in which they are shown. */
  override getColumns(sorted?: boolean): Column[] {
    const columns = super.getColumns();
    return sorted ? columns.sort((a, b) => a.getOrder() - b.getOrder()) : columns;
  }

  /** @internal */
  _getRenderedColumns(): readonly Column[] {
    return this._aRenderedColumns ?? this.getColumns(true);
  }

  hasPopin(): boolean {
    return this._hasPopin;
  }

  getColCount(): number {
    return this._colCount;
  }

  /** Returns how many columns a group header's title spans: all but the type cell. */
  getColSpan(): number {
    return Math.max(this._colCount - 1, 1);
  }

  /** Shows, hides or moves a column after the screen has become wider or narrower than its minimum width. */
  onColumnResize(column: Column): void {
    const tableNode = this.getTableDomRef();
    if (!tableNode) return;
    if (column.getDemandPopin() || column.isNeverVisible(true) || this._bCellsMissing) this.invalidate();
    else column.setDisplayViaMedia(tableNode);
  }

  /** Fits the header and the spanning cells after a column was shown or hidden in place. */
  setTableHeaderVisibility(_display?: boolean): void {
    shownColumns.fitHeader(this);
    this._fitSpanningCells();
    makeRoom(this);
  }

  /** @internal */
  _fitSpanningCells(): void {
    shownColumns.fitSpanningCells(this);
  }

  // Rows

  /** Counts the rows that need the type column, which has a width only while there are any. */
  onItemTypeColumnChange(_item: ListItemBase, needsTypeColumn: boolean): void {
    const wasNeeded = this._iItemNeedsColumn > 0;
    this._iItemNeedsColumn = Math.max(this._iItemNeedsColumn + (needsTypeColumn ? 1 : -1), 0);
    const isNeeded = this._iItemNeedsColumn > 0;
    if (isNeeded === wasNeeded) return;

    this.$("listUl").toggleClass("qelMListTblHasNav", isNeeded);
    this.$("tblHeadNav").add(this.$("tblFootNav")).attr("aria-hidden", String(!isNeeded));
  }

  /** Returns whether cells are merged, in which case a row that comes or goes affects its neighbours. */
  override checkGrowingFromScratch(): boolean {
    return !this.hasPopin() && this.getColumns().some((column) => column.getVisible() && column.getMergeDuplicates());
  }

  override removeAllAggregation<Child extends ManagedObject = ManagedObject>(
    name: string,
    suppress?: boolean,
  ): Child[] {
    if (name === "items") this._reportItemsRemoved();
    return super.removeAllAggregation<Child>(name, suppress);
  }

  override destroyAggregation(name: string, suppress?: boolean): this {
    if (name === "items") this._reportItemsRemoved();
    return super.destroyAggregation(name, suppress);
  }

  private _reportItemsRemoved(): void {
    for (const column of this.getColumns()) column.onItemsRemoved();
  }

  // The select-all check box

  _getSelectAllCheckbox(): CheckBox {
    this._selectAllCheckBox ??= selectAllBox.create(this);
    selectAllBox.followSelection(this);
    return this._selectAllCheckBox;
  }

  override onItemSelectedChange(item: ListItemBase, selected: boolean): void {
    super.onItemSelectedChange(item, selected);
    // A row that is still to be rendered is counted then, along with all that were added with it.
    if (item.bOutput) selectAllBox.followRow(this, item, selected);
  }

  override selectAll(fireEvent?: boolean): this {
    super.selectAll(fireEvent);
    selectAllBox.followSelection(this);
    return this;
  }

  override removeSelections(all?: boolean, fireEvent?: boolean): this {
    super.removeSelections(all, fireEvent);
    selectAllBox.followSelection(this);
    return this;
  }

  override onAfterPageLoaded(info: GrowingInfo, reason?: string): void {
    selectAllBox.followSelection(this);
    super.onAfterPageLoaded(info, reason);
  }

  // Events from the pop-ins, which lie outside their rows' elements

  override _handleEvent(event: ControlEvent): void {
    if (POPIN_EVENTS.has(event.type)) this._handlePopinEvent(event);
    super._handleEvent(event);
  }

  /**
   * Passes an event from a pop-in to its row, and returns the row if it has a handler. With `rowOnly`, does so only if
   * the pop-in itself has the focus.
   */
  _handlePopinEvent(event: ControlEvent, rowOnly?: boolean): ColumnListItem | undefined {
    if (!this._findPopinOwner(event) || (rowOnly && !ColumnListItem.isPopinFocused(event))) return undefined;
    return ColumnListItem.handleEvents(event, this.getItemsContainerDomRef());
  }

  /** Returns this table's row in whose pop-in the event began. Ignores the pop-ins of a table inside a cell. */
  private _findPopinOwner(event: ControlEvent): ColumnListItem | undefined {
    const row = this.hasPopin() ? ColumnListItem.getItemByPopinEvent(event, this.getItemsContainerDomRef()) : undefined;
    return row?.getTable() === this ? row : undefined;
  }

  /**
   * Gives the tab stop to the row of a clicked pop-in. The click focuses the table, which passes the focus on to that
   * row.
   */
  override onmousedown(event: ControlEvent): void {
    super.onmousedown(event);
    const row = this._findPopinOwner(event);
    if (row) this.setItemFocusable(row);
  }

  // Keyboard and focus

  isHeaderRowEvent(event: ControlEvent): boolean {
    return containsOrEquals(this.getDomRef("tblHeader"), event.target);
  }

  isFooterRowEvent(event: ControlEvent): boolean {
    return containsOrEquals(this.getDomRef("tblFooter"), event.target);
  }

  override setNavigationItems(navigation: ItemNavigation): void {
    const body = this.getItemsContainerDomRef();
    const header = this._headerHidden ? null : this.getDomRef("tblHeader");
    const rows = [header, ...(body ? findItemNodes(this, body) : []), this.getDomRef("tblFooter")];
    navigation.setItemDomRefs(rows.filter((row) => row !== null));
    if (navigation.getFocusedIndex() === -1) navigation.setFocusedIndex(0);
  }

  override onNavigationItemFocus(event: NavigationEvent): void {
    const node = this.getItemNavigation()?.getItemDomRefs()[event.getParameter("index")];
    if (containsOrEquals(this.getItemsContainerDomRef(), node)) {
      super.onNavigationItemFocus(event, !this._headerHidden, this._hasFooter);
    } else {
      this.getNavigationRoot()?.removeAttribute("aria-activedescendant");
    }
  }

  /** Returns whether keys may select all rows, which they may not while the select-all box is disabled. @internal */
  override _offersSelectAll(): boolean {
    return super._offersSelectAll() && this._selectAllCheckBox?.getEnabled() !== false;
  }

  onqelspace(event: ControlEvent): void {
    if (event.isMarked()) return;
    const box = this._selectAllCheckBox;
    if (box?.getEnabled() && event.target === this.getDomRef("tblHeader")) {
      box.setSelected(!box.getSelected()).fireSelect();
      event.preventDefault();
      event.setMarked();
    }
    this._handlePopinEvent(event, true);
  }

  onqelenter(event: ControlEvent): void {
    this._handlePopinEvent(event, true);
  }

  onqeldelete(event: ControlEvent): void {
    this._handlePopinEvent(event, true);
  }

  override onqeltabnext(event: ControlEvent): void {
    if (this._handlePopinEvent(event)) return;
    const row = this._findOwnRow(event);
    if (row && event.target === ($(row).find(":qelTabbable").get(-1) ?? row)) this.forwardTab(true);
  }

  override onqeltabprevious(event: ControlEvent): void {
    if (event.target === this._findOwnRow(event)) this.forwardTab(false);
    else if (event.target.id === this.getId("trigger")) super.onqeltabprevious(event);
    else this._handlePopinEvent(event);
  }

  /** Returns the header, footer or no-data row that the event comes from, or null. */
  private _findOwnRow(event: ControlEvent): HTMLElement | null {
    if (this.isHeaderRowEvent(event)) return this.getDomRef("tblHeader");
    if (this.isFooterRowEvent(event)) return this.getDomRef("tblFooter");
    return event.target.id === this.getId("nodata") ? event.target : null;
  }
}

// On the prototype, since a list that takes over a table's members has not run the table's `init`.
Object.assign(Table.prototype, {
  _hasPopin: false,
  _colCount: 0,
  _hasFooter: false,
  _headerHidden: false,
  _iItemNeedsColumn: 0,
});
