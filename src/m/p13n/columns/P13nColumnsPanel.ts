/*
 * Keeps a multi-select table in which a row stands for an item, its tick for visibility and its
 * position for the order. Settings flow in from the columns items: adding, inserting or removing
 * one applies it to its row and lets the ordering check whether a new sort is due. The user's
 * ticks and moves flow out through `_reportChanges`, which writes them to the columns items, fires
 * the events and then applies the existing items to the rows. Search and the show-selected switch
 * only hide rows. Rendering, the OK payload and leaving the panel first let the row source catch
 * up.
 */
import { declareClass, type EventOf, isA, type Optional, published, typed } from "../../../base/classes";
import { getCore } from "../../../kit/core";
import Device from "../../../kit/Device";
import { domById } from "../../../kit/dom";
import { equal } from "../../../kit/objects";
import type { ResourceBundle } from "../../../kit/resources";
import { clearDelayedCall, delayedCall, type TimerId } from "../../../kit/timers";
import Button from "../../button/Button";
import type CheckBox from "../../checkbox/CheckBox";
import ScrollContainer from "../../scrollContainer/ScrollContainer";
import SearchField from "../../searchField/SearchField";
import Column from "../../table/Column";
import Table from "../../table/Table";
import Text from "../../text/Text";
import Toolbar from "../../toolbar/Toolbar";
import P13nColumnsItem from "../items/P13nColumnsItem";
import type P13nItem from "../items/P13nItem";
import P13nPanel from "../P13nPanel";
import { directionsAt, shiftedIndex } from "./moves";
import { Ordering, tickedFirst } from "./ordering";
import { type ColumnRecord, type ColumnsPayload, type Keyed, keyOf, recordOfItem, recordOfRow } from "./records";
import { applyTickAndWidth, type ColumnRow, keyOfRow, RowList, rowMatcher } from "./rows";
import { RowSource } from "./rowSource";

const ITEMS = { type: typed<P13nColumnsItem[]>("qel.m.P13nColumnsItem[]") };

const HIGHLIGHT = "qelMP13nColumnsPanelItemSelected";
const SEARCH_DELAY_MS = 300;

/**
 * Lets the user choose which columns a table shows, and in which order. The panel changes existing columns items
 * itself. New ones it only reports, and applies them when the application adds them.
 */
@published
export default class P13nColumnsPanel extends declareClass(P13nPanel, "qel.m.P13nColumnsPanel", {
  library: "qel.m",
  properties: {
    /** With more ticked rows the dialog warns. -1 is no limit. */
    visibleItemsThreshold: { type: "int", group: "Behavior", defaultValue: -1 },
  },
  aggregations: {
    /** The settings in force, at most one for each column. They override what `items` say. */
    columnsItems: { type: "qel.m.P13nColumnsItem", multiple: true, singularName: "columnsItem", bindable: true },
  },
  events: {
    /** The user has changed a column that has no columns item yet. */
    addColumnsItem: { parameters: { newItem: { type: "qel.m.P13nColumnsItem" } } },
    /** Reports all columns items that one action of the user has created or changed. */
    changeColumnsItems: { parameters: { newItems: ITEMS, existingItems: ITEMS } },
    /** Fired last in every action of the user. This is the moment to write the model. */
    setData: {},
  },
}) {
  declare _oMoveToTopButton: Button;
  declare _oMoveUpButton: Button;
  declare _oMoveDownButton: Button;
  declare _oMoveToBottomButton: Button;
  declare _oShowSelectedButton: Button;
  declare _oSearchField: SearchField;
  declare _oToolbar: Toolbar;
  declare _oTable: Table;
  declare _oScrollContainer: ScrollContainer;
  declare private _oHeaderText: Text;
  declare private _oRows: RowList;
  declare private _oSource: RowSource;
  declare private _oRb: ResourceBundle;

  /** The highlighted row, which the move buttons move. */
  declare _oSelectedItem: ColumnRow | null;
  /**
   * Outlives the row itself, so that a new row for the same column can take over the highlight.
   */
  declare private _sSelectedKey?: string;
  declare _bShowSelected: boolean;
  /**
   * True while the last search ran with a text. Moving and the select-all box are then switched
   * off.
   */
  declare _bSearchFilterActive: boolean;
  /**
   * The search that is still waiting. Further typing and `exit` cancel it.
   */
  declare private _iSearchTimer?: TimerId;

  /**
   * Remembers whether a sort is due and whether it has been done. `onAfterRendering` asks it
   * before it sorts.
   */
  declare _oTableItemsOrdering: Ordering;
  /** The columns items as the rows last took them. @internal */
  declare _aExistingColumnsItems?: ColumnRecord[];
  /** The rows as they were first shown. */
  declare private _aExistingTableItems?: ColumnRecord[];
  /**
   * Guards the steps in `onAfterRendering` that may run only once, such as attaching the resize
   * handler.
   */
  declare private _bOnAfterRenderingFirstTimeExecuted: boolean;
  /**
   * Stays true once a reset payload has been asked for, but counts only until the first rendered
   * rows are recorded.
   */
  declare private _bIsRestored: boolean;
  /**
   * Kept in a field because `exit` must detach the very function that was attached.
   */
  declare _fnHandleResize: () => void;

  override init(): void {
    this._oSelectedItem = null;
    this._bShowSelected = this._bSearchFilterActive = this._bOnAfterRenderingFirstTimeExecuted = false;
    this._bIsRestored = false;
    this._oTableItemsOrdering = new Ordering();
    // Not before the dialog has its own size.
    this._fnHandleResize = () => void delayedCall(0, this, () => this._fitIntoParent());
    this.setVerticalScrolling(false);
    // Both create methods read their texts from this bundle, so it has to be set before them.
    this._oRb = getCore().getLibraryResourceBundle("qel.m");
    this._createToolbar();
    this._createTable();
  }

  private _createToolbar(): void {
    const button = (icon: string, tooltipKey: string, press: () => void) =>
      new Button({ icon: `qel-icon://${icon}`, press }).setTooltip(this._oRb.getText(tooltipKey));
    this._oMoveToTopButton = button("collapse-group", "COLUMNSPANEL_MOVE_TO_TOP", () => this._ItemMoveToTop());
    this._oMoveUpButton = button("slim-arrow-up", "COLUMNSPANEL_MOVE_UP", () => this._ItemMoveUp());
    this._oMoveDownButton = button("slim-arrow-down", "COLUMNSPANEL_MOVE_DOWN", () => this._ItemMoveDown());
    this._oMoveToBottomButton = button("expand-group", "COLUMNSPANEL_MOVE_TO_BOTTOM", () => this._ItemMoveToBottom());

    // The text names what the next press does, so it starts as "show selected" while all rows are
    // displayed.
    this._oShowSelectedButton = new Button({ press: () => this._swopShowSelectedButton() });
    this._oShowSelectedButton.setText(this._oRb.getText("COLUMNSPANEL_SHOW_SELECTED"));
    this._oSearchField = new SearchField(`${this.getId()}-searchField`, {
      width: "100%",
      // Live changes go through the delay, whereas the search event filters at once.
      liveChange: () => this._scheduleSearch(),
      search: () => this._executeSearch(),
    });

    const moveButtons = [this._oMoveToTopButton, this._oMoveUpButton, this._oMoveDownButton, this._oMoveToBottomButton];
    const content = [...moveButtons, this._oSearchField, this._oShowSelectedButton];
    // The renderer writes the toolbar explicitly, and `exit` destroys it. The same holds for the
    // scroll container.
    this._oToolbar = new Toolbar({ active: true, design: "Solid", content }).setParent(this);
  }

  private _createTable(): void {
    this._oHeaderText = new Text().setText(this._oRb.getText("COLUMNSPANEL_SELECT_ALL"));
    this._oTable = new Table({
      mode: "MultiSelect",
      rememberSelections: false,
      columns: new Column({ header: this._oHeaderText }),
      itemPress: (event) => this._itemPressed(event),
      selectionChange: (event) => this._ticksChanged(event),
    });
    // The order matters: the row list needs the table, and the row source needs the row list.
    this._oRows = new RowList(this._oTable);
    this._oSource = new RowSource(this, this._oRows);
    this._oScrollContainer = new ScrollContainer({
      horizontal: false,
      vertical: true,
      width: "100%",
      height: "100%",
      content: this._oTable,
    }).setParent(this);
  }

  /**
   * Runs before the table is written, so that row changes made here are part of the same
   * rendering.
   */
  override onBeforeRendering(): void {
    this._oSource.catchUp();
  }

  /**
   * Sorting waits until here because it needs the items, the columns items and the ticks together.
   * The first run also sets the buttons and starts listening for size changes.
   */
  override onAfterRendering(): void {
    const ordering = this._oTableItemsOrdering;
    if (!this._bOnAfterRenderingFirstTimeExecuted) {
      this._bOnAfterRenderingFirstTimeExecuted = true;
      this._calculateMoveButtonAppearance();
      ordering.fOrderOnlyFirstTime();
      Device.resize.attachHandler(this._fnHandleResize);
    }
    this._fnHandleResize();

    // Without items the flags stay as they are, so items that arrive late are still sorted at a
    // later rendering. The columns items are applied before the sort, because they can change the
    // ticks that it goes by.
    if (!ordering.fIsOrderingDone() && ordering.fIsOrderingToBeDone() && this.getItems().length > 0) {
      this._updateTableItems();
      this._reOrderExistingTableItems();
      ordering.fIsOrderingDone(true);
      // If the sort was asked for only once, it is no longer due after this. Otherwise it remains
      // to be done, and the done flag alone holds it back.
      ordering.fIsOrderingToBeDone(!ordering.fIsOrderingToBeDoneOnlyFirstTime());
    }
    // Recorded after the sort, so that the sort itself does not count as a change. Since an empty
    // table yields undefined, the assignment is tried again until there are rows, and then never
    // overwritten.
    this._aExistingTableItems ??= this._extractExistingTableItems();
    this._updateSelectAllDescription();
  }

  override exit(): void {
    Device.resize.detachHandler(this._fnHandleResize);
    // A search that ran later would reach for controls that are destroyed below.
    clearDelayedCall(this._iSearchTimer);
    this._oToolbar.destroy();
    this._oScrollContainer.destroy();
    Object.assign(this, Object.fromEntries(INNER_CONTROLS.map((name) => [name, null])));
  }

  /** Sorts the rows once more, at the next rendering. */
  reInitialize(): void {
    this._oTableItemsOrdering.fOrderOnlyFirstTime();
    this._oTableItemsOrdering.fCheckReOrdering();
  }

  /** Gives the table the height that the toolbar leaves in the dialog. */
  private _fitIntoParent(): void {
    const parent = this.getParent();
    const pane = parent && domById(`${parent.getId()}-cont`)?.firstElementChild;
    const toolbar = pane && this._oToolbar.getDomRef();
    // A pane of 400px with a toolbar of 50px leaves 350px. If the toolbar is higher than the pane,
    // the result is 0px and not a negative height. Before the parent and the toolbar are rendered,
    // the height stays as it is.
    if (pane && toolbar) this._oScrollContainer.setHeight(`${Math.max(pane.clientHeight - toolbar.clientHeight, 0)}px`);
  }

  // Results

  override getOkPayload(): ColumnsPayload | undefined {
    this._oSource.catchUp();
    const tableItems = this._extractExistingTableItems();
    if (!tableItems) return undefined;
    const selectedItems = tableItems.filter(({ visible }) => visible).map(({ columnKey }) => ({ columnKey }));
    return { tableItems, tableItemsChanged: this._getTableItemsChangeStatus(), selectedItems };
  }

  /**
   * Besides handing over the panel, this marks it as restored, which `_getTableItemsChangeStatus`
   * reports as a change as long as no rows have been recorded.
   */
  override getResetPayload(): { oPanel: P13nColumnsPanel } {
    this._bIsRestored = true;
    return { oPanel: this };
  }

  /**
   * Returns false if more rows are ticked than the threshold allows. With three ticks, a threshold
   * of 2 gives false and one of 3 gives true.
   */
  override onBeforeNavigationFrom(): boolean {
    this._oSource.catchUp();
    const threshold = this.getVisibleItemsThreshold();
    return threshold === -1 || this._oRows.ticked().length <= threshold;
  }

  /** Tells whether the rows differ from those of the first rendering. Rows appended since then do not count. */
  _getTableItemsChangeStatus(): boolean {
    // The comparison goes by position, so a moved row counts just as a ticked one does. If rows
    // have been removed, the last old records are compared with undefined.
    const [before, now] = [this._aExistingTableItems, this._extractExistingTableItems()];
    // Rows that nobody has seen can only have been changed by a restore.
    return before ? before.some((record, index) => !equal(record, now?.[index])) : this._bIsRestored;
  }

  /**
   * Undefined instead of an empty list is relied on by `onAfterRendering`, which then records
   * later, and by `getOkPayload`, which then returns nothing.
   */
  _extractExistingTableItems(): ColumnRecord[] | undefined {
    const rows = this._oRows.all();
    return rows.length > 0 ? rows.map(recordOfRow) : undefined;
  }

  _extractExistingColumnsItems(): ColumnRecord[] | undefined {
    const items = this.getColumnsItems();
    return items.length > 0 ? items.map(recordOfItem) : undefined;
  }

  /** Returns the position of the first element with the key, or -1. An empty key is never found. */
  _getArrayIndexByItemKey(key: Optional<string>, list: Optional<readonly Keyed[]>): number {
    return key && list ? list.findIndex((element) => keyOf(element) === key) : -1;
  }

  /**
   * Without a match the index is -1, and reading the array there yields undefined.
   */
  private _findColumnsItem(key: string | undefined): P13nColumnsItem | undefined {
    const items = this._peekAggregation<P13nColumnsItem>("columnsItems");
    return items[this._getArrayIndexByItemKey(key, items)];
  }

  // Items and their rows

  override addItem(item: Optional<P13nItem>): this {
    super.addItem(item);
    if (item) this._addTableItem(item);
    return this;
  }

  override insertItem(item: Optional<P13nItem>, index: number): this {
    super.insertItem(item, index);
    if (item) this._insertTableItem(item, index);
    return this;
  }

  /**
   * The row is looked up by the key of the item that was really removed, since the argument may
   * also be an id or an index. Removing an item leaves its columns item alone.
   */
  override removeItem(which: P13nItem | string | number): P13nItem | null {
    const item = super.removeItem(which);
    const row = this._oRows.find(item?.getColumnKey());
    if (row) this._oRows.destroy(row);
    return item;
  }

  override removeAllItems(): P13nItem[] {
    this._oRows.destroyAll();
    return super.removeAllItems();
  }

  override destroyItems(): this {
    this._oRows.destroyAll();
    return super.destroyItems();
  }

  override updateAggregation(name: string): void {
    // A refill of bound items goes through the row source, so that a model refresh keeps the order
    // and the ticks of the rows. Other aggregations need no such care.
    if (name === "items") this._oSource.refillItems(() => super.updateAggregation(name));
    else super.updateAggregation(name);
  }

  /** Makes the rows anew, in the order of the items. @internal */
  _rebuildRows(): void {
    this._oRows.destroyAll();
    for (const item of this.getItems()) this._addTableItem(item);
    // The highlight may now be on a new row at another position, so the buttons are worked out
    // again.
    this._calculateMoveButtonAppearance();
  }

  private _addTableItem(item: P13nItem): void {
    this._insertTableItem(item, undefined);
  }

  /**
   * Makes the row for an item and puts it in place. A columns item that was added earlier is found
   * here and applied, so items and columns items may come in either order.
   */
  private _insertTableItem(item: P13nItem, fallbackIndex: number | undefined): void {
    const setting = this._findColumnsItem(item.getColumnKey());
    const row = this._createNewTableItemBasedOnP13nItem(item);
    if (setting) applyTickAndWidth(recordOfItem(setting), row);
    this._oSource.noteNewRow(item);
    // The index of the columns item wins over the position that the caller asks for, and an index
    // of 0 counts too. When items are added at the end and no index is set, the row list gets
    // undefined.
    this._oRows.add(row, setting?.getIndex() ?? fallbackIndex);

    // A binding that refills the items is not to cost the user the highlight.
    const succeedsHighlighted = this._oSelectedItem?.bIsDestroyed && item.getColumnKey() === this._sSelectedKey;
    if (succeedsHighlighted) this._oSelectedItem = row.addStyleClass(HIGHLIGHT);
  }

  private _createNewTableItemBasedOnP13nItem(item: P13nItem): ColumnRow {
    const row = this._oSource.provideRow(item);
    // A row that is made during a search is hidden at once if it does not match, as the filter
    // does not run again for it.
    return row.setVisible(!this._bSearchFilterActive || rowMatcher(this._oSearchField.getValue())(row));
  }

  /**
   * Puts the ticked rows first. If Z and B are ticked, the rows c10, Z, c2, {a}, B become Z, B,
   * {a}, c2, c10.
   */
  private _reOrderExistingTableItems(): void {
    this._oRows.arrange(tickedFirst(this._oRows.all()));
  }

  // Columns items

  override addColumnsItem(item: Optional<P13nColumnsItem>): this {
    super.addColumnsItem(item);
    // The check is needed because `_follow` without an item would apply all columns items instead
    // of none.
    if (item) this._follow(item);
    return this;
  }

  override insertColumnsItem(item: Optional<P13nColumnsItem>, index: number): this {
    super.insertColumnsItem(item, index);
    if (item) this._follow(item);
    return this;
  }

  override removeColumnsItem(which: P13nColumnsItem | string | number): P13nColumnsItem | null {
    const item = super.removeColumnsItem(which);
    // The removed item is applied once more, so its row keeps the tick and does not go back to
    // what the item says. If nothing was removed, null makes all remaining columns items apply.
    this._follow(item);
    return item;
  }

  override removeAllColumnsItems(): P13nColumnsItem[] {
    // Only lets the ordering check for a new sort. No row is touched here directly.
    this._oTableItemsOrdering.fCheckReOrdering();
    return super.removeAllColumnsItems();
  }

  override destroyColumnsItems(): this {
    this._oTableItemsOrdering.fCheckReOrdering();
    return super.destroyColumnsItems();
  }

  /**
   * The row changes at once, while a sort that becomes due waits for the next rendering.
   */
  private _follow(item: P13nColumnsItem | null): void {
    this._updateTableItems(item);
    this._oTableItemsOrdering.fCheckReOrdering();
  }

  /** Applies a columns item to its row, or without one all of them. */
  _updateTableItems(only?: P13nColumnsItem | null): void {
    if (!only) return this._oSource.applyAll();
    const row = this._oRows.find(only.getColumnKey());
    // A columns item may come before its item. It has no row then, and `_insertTableItem` picks it
    // up later.
    if (row) this._applyColumnsItem2TableItem(only, row);
  }

  private _applyColumnsItem2TableItem(item: P13nColumnsItem, row: ColumnRow): void {
    const setting = recordOfItem(item);
    // The row stays where it is if no index is set, or if the row source knows this index already.
    // Tick and width are applied in either case.
    if (setting.index !== undefined && !this._oSource.knowsIndex(setting)) this._oRows.move(row, setting.index);
    applyTickAndWidth(setting, row);
  }

  // Reporting what the user changes

  private _ticksChanged(event: EventOf<"qel.m.Table", "selectionChange">): void {
    const rows = event.getParameter("listItems") as ColumnRow[];
    const ticked = event.getParameter("selected");
    this._updateSelectAllDescription();
    // Has to precede the report, which reads the new visibility from the ticks of the rows.
    for (const row of rows) row.setSelected(ticked);
    // The key is read now, as the row may be destroyed once the change has been reported.
    const newlyTickedKey = rows.length === 1 && ticked ? keyOfRow(rows[0]) : undefined;
    this._handleItemVisibilityChanged(rows);

    // The listeners may have had the rows made anew.
    const row = rows[0]?.bIsDestroyed ? this._oRows.find(newlyTickedKey) : rows[0];
    // Only a single row that is newly ticked takes the highlight. The highlighted row itself is
    // left out, because `_changeSelectedItem` would take the highlight away from it.
    if (rows.length === 1 && row?.getSelected() && row !== this._oSelectedItem) this._changeSelectedItem(row);
    else this._followFilter();
  }

  _handleItemVisibilityChanged(rows: readonly ColumnRow[]): void {
    if (rows.length === 0) return;
    // A hidden column has no place in the order, so its index is cleared. Ticking keeps the index
    // that the item has, if any.
    const tick = (item: P13nColumnsItem, { visible }: ColumnRecord) =>
      item.setVisible(visible).setIndex(visible ? item.getIndex() : null);
    this._oSource.forUser(() => this._reportChanges(rows, tick));
  }

  _handleItemIndexChanged(row: ColumnRow, index: number): void {
    // Read first, since the row may have been replaced by the time it is needed again.
    const key = keyOfRow(row);
    this._oSource.forUser(() => this._reportChanges([row], (item) => item.setIndex(index)));
    // The item may have held this index already, while the first sort had put its row elsewhere.
    const current = this._oRows.find(key);
    // Moves the row only if the columns item in force holds the index. A listener may have set
    // another one, or may not have added the new item.
    if (current && this._findColumnsItem(key)?.getIndex() === index) this._oRows.move(current, index);
  }

  /**
   * Writes one user action into the columns items and reports it. The records of the columns items
   * are taken before anything changes. Each new item is announced on its own, then follows one
   * event with all changes, and `setData` comes last.
   */
  private _reportChanges(rows: readonly ColumnRow[], change: (item: P13nColumnsItem, row: ColumnRecord) => unknown) {
    this._aExistingColumnsItems = this._extractExistingColumnsItems();
    const newItems: P13nColumnsItem[] = [];
    const existingItems: P13nColumnsItem[] = [];
    // All rows are turned into records before the loop starts, so a listener that replaces rows
    // midway does not disturb it. The columns items, however, are looked up afresh in each round.
    for (const row of rows.map(recordOfRow)) {
      const existing = this._findColumnsItem(row.columnKey);
      const item = existing ?? new P13nColumnsItem().setColumnKey(row.columnKey);
      // The values are set before the add event, so that its listeners read the final state.
      change(item, row);
      (existing ? existingItems : newItems).push(item);
      if (!existing) this.fireAddColumnsItem({ newItem: item });
    }
    this.fireChangeColumnsItems({ newItems, existingItems });
    this.fireSetData();
    // Only items that existed before are applied here. New ones reach their rows when the
    // application adds them.
    for (const item of existingItems) this._follow(item);
  }

  private _updateSelectAllDescription(): void {
    // Three ticks among five rows show as 3/5.
    const counts = [this._oRows.ticked().length, this._oRows.all().length];
    this._oHeaderText.setText(this._oRb.getText("COLUMNSPANEL_SELECT_ALL_WITH_COUNTER", counts));
    // While unticked rows are hidden, a changed tick also changes which rows are displayed.
    if (this._bShowSelected) this._filterItems();
  }

  // The highlight

  _itemPressed(event: EventOf<"qel.m.Table", "itemPress">): void {
    const row = event.getParameter("listItem");
    if (isA(row, "qel.m.ColumnListItem")) this._changeSelectedItem(row);
  }

  /** Highlights a row, or takes the highlight from the one that has it. */
  _changeSelectedItem(row: ColumnRow): void {
    this._oSelectedItem?.removeStyleClass(HIGHLIGHT);
    this._oSelectedItem = row === this._oSelectedItem ? null : row.addStyleClass(HIGHLIGHT);
    // The key is kept even if the highlight has just been removed. That does not bring it back,
    // because `_insertTableItem` also asks for a highlighted row that is destroyed.
    this._sSelectedKey = keyOfRow(row);
    this._calculateMoveButtonAppearance();
  }

  /**
   * Relies on the toggle: passing the highlighted row itself clears the highlight.
   */
  _deactivateSelectedItem(): void {
    if (this._oSelectedItem) this._changeSelectedItem(this._oSelectedItem);
  }

  /**
   * Counts within the given list, which can be the ticked rows alone. Yields -1 if nothing is
   * highlighted or the row is not in the list.
   */
  private _positionOfHighlight(rows = this._oRows.all()): number {
    return this._getArrayIndexByItemKey(this._oSelectedItem && keyOfRow(this._oSelectedItem), rows);
  }

  /** Scrolls a row into view by focusing it, and then gives the focus back. */
  _scrollToSelectedItem(row: Optional<ColumnRow>): void {
    if (!row) return;
    // Brings the pending rendering into the page first, so that the focus goes to the row at its
    // new place.
    getCore().applyChanges();
    if (!row.getDomRef()) return;
    const focused = document.activeElement;
    row.focus();
    if (focused instanceof HTMLElement) focused.focus();
  }

  // Moving

  _calculateMoveButtonAppearance(): void {
    // With unticked rows hidden, the ends are the first and last ticked row. A highlighted row at
    // the top of those cannot go up, even if hidden rows lie above it.
    const candidates = this._bShowSelected ? this._oRows.ticked() : this._oRows.all();
    // During a search the position is -1, just as without a highlight.
    const position = this._bSearchFilterActive ? -1 : this._positionOfHighlight(candidates);
    const { up, down } = directionsAt(position, candidates.length);
    for (const button of [this._oMoveToTopButton, this._oMoveUpButton]) enableAtOnce(button, up);
    for (const button of [this._oMoveDownButton, this._oMoveToBottomButton]) enableAtOnce(button, down);
  }

  _ItemMoveToTop(): void {
    this._moveHighlighted(() => 0);
  }

  _ItemMoveUp(): void {
    this._moveHighlighted((position) => this._getPreviousItemIndex(position));
  }

  _ItemMoveDown(): void {
    this._moveHighlighted((position) => this._getNextItemIndex(position));
  }

  _ItemMoveToBottom(): void {
    // The target is the end of all rows, also when hidden ones lie there.
    this._moveHighlighted(() => this._oRows.all().length - 1);
  }

  /** Returns the position above, or -1 if there is none. Skips the unticked rows while those are hidden. */
  _getPreviousItemIndex(position: number): number {
    if (!this._bShowSelected) return position - 1;
    const ticks = this._oRows.all().map((row) => row.getSelected());
    // With the ticks true, false, true and position 2, the slice is true, false and the result is
    // 0, so the hidden row is passed. At position 0 the slice is empty, which gives -1.
    return ticks.slice(0, position).lastIndexOf(true);
  }

  _getNextItemIndex(position: number): number {
    // Past the last candidate nothing is found, and -1 tells the caller not to move.
    return this._oRows.all().findIndex((row, index) => index > position && (!this._bShowSelected || row.getSelected()));
  }

  /**
   * The target is computed as a position among all rows, also while some are hidden. Without a
   * highlight, without a target or without a difference it ends here, and no event is fired.
   */
  private _moveHighlighted(targetFor: (position: number) => number): void {
    const from = this._positionOfHighlight();
    const to = from < 0 ? from : targetFor(from);
    const row = this._oSelectedItem;
    if (!row || to < 0 || to === from) return;
    // The outer call spans both steps: the moved item is reported first, and then the others make
    // room for it.
    this._oSource.forUser(() => {
      this._handleItemIndexChanged(row, to);
      this._changeColumnsItemsIndexes(from, to);
    });
    this._afterMoveItem();
  }

  /** Shifts the columns items that the highlighted row has passed, without an event. */
  _changeColumnsItemsIndexes(from: number, to: number): void {
    if (from < 0 || to < 0 || from === to) return;
    const movedKey = this._oSelectedItem && keyOfRow(this._oSelectedItem);
    const last = this._oRows.all().length - 1;
    for (const item of this.getColumnsItems()) {
      const index = item.getIndex();
      // If C moves from 2 to 0, A goes from 0 to 1. A columns item without an index stays without
      // one, and the moved item already has its new index.
      if (index !== undefined && item.getColumnKey() !== movedKey) item.setIndex(shiftedIndex(index, from, to, last));
    }
  }

  _afterMoveItem(): void {
    this._scrollToSelectedItem(this._oSelectedItem);
    this._calculateMoveButtonAppearance();
  }

  // Narrowing what is displayed

  private _scheduleSearch(): void {
    // Each change restarts the delay, so that only the text after a pause is searched for.
    clearDelayedCall(this._iSearchTimer);
    // An emptied field shows the rows again at once.
    if (this._oSearchField.getValue()) this._iSearchTimer = delayedCall(SEARCH_DELAY_MS, this, "_executeSearch");
    else this._executeSearch();
  }

  _executeSearch(): void {
    this._bSearchFilterActive = this._oSearchField.getValue() !== "";
    // Select all would otherwise tick rows that the search hides. The box may not exist yet, hence
    // the optional call.
    getCore().byId<CheckBox>(`${this._oTable.getId()}-sa`)?.setEnabled(!this._bSearchFilterActive);
    this._filterItems();
    this._followFilter();
    this._scrollToSelectedItem(this._oSelectedItem);
  }

  _swopShowSelectedButton(): void {
    this._bShowSelected = !this._bShowSelected;
    const textKey = this._bShowSelected ? "COLUMNSPANEL_SHOW_ALL" : "COLUMNSPANEL_SHOW_SELECTED";
    this._oShowSelectedButton.setText(this._oRb.getText(textKey));
    this._filterItems();
    this._followFilter();
    this._scrollToSelectedItem(this._oSelectedItem);
    // The changed button text can change the height of the toolbar, which the scroll container has
    // to leave free.
    this._fnHandleResize();
  }

  _filterItems(): void {
    const matches = rowMatcher(this._bSearchFilterActive ? this._oSearchField.getValue() : "");
    // A row is displayed only if it passes both filters. Ticks and positions stay as they are.
    for (const row of this._oRows.all()) row.setVisible((!this._bShowSelected || row.getSelected()) && matches(row));
  }

  private _followFilter(): void {
    // A highlight on a hidden row is dropped, or the move buttons would act on a row that the user
    // does not see.
    if (this._oSelectedItem?.getVisible() === false) this._deactivateSelectedItem();
    this._calculateMoveButtonAppearance();
  }
}

/**
 * The fields that `exit` sets to null after the controls are destroyed. A new inner control
 * belongs here too.
 */
const INNER_CONTROLS: (keyof P13nColumnsPanel)[] = [
  "_oMoveToTopButton",
  "_oMoveUpButton",
  "_oMoveDownButton",
  "_oMoveToBottomButton",
  "_oShowSelectedButton",
  "_oSearchField",
  "_oToolbar",
  "_oTable",
  "_oScrollContainer",
];

/**
 * Renders a changed button directly instead of waiting for the next rendering. An equal value
 * costs nothing, and a button that is not in the page yet only takes the property.
 */
function enableAtOnce(button: Button, enabled: boolean): void {
  if (button.getProperty("enabled") === enabled) return;
  button.setEnabled(enabled);
  if (button.getDomRef()) button.rerender();
}
