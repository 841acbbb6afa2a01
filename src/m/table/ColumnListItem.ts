import { declareClass, isA, type Optional, published } from "../../base/classes";
import { callMethod, hasMethod } from "../../base/managed/members";
import type { Linked, MaybeParent } from "../../base/ManagedObject";
import type Control from "../../core/Control";
import { removeNode } from "../../core/rendering/markup";
import { preserveContent } from "../../core/rendering/preserveArea";
import { getCore } from "../../kit/core";
import { containsOrEquals, owningControl } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { $, type ElementSet } from "../../platform/dom";
import { ListType } from "../enums";
import ListItemBase from "../list/items/ListItemBase";
import type Column from "./Column";
import { continueAbove, reviewBelow } from "./merging";
import type Table from "./Table";

type Container = HTMLElement | null | undefined;

const POPIN = ".qelMListTblSubRow";

/** A row of a table. While some columns are pop-ins, a second row element with their values follows its own. */
@published
export default class ColumnListItem extends declareClass(ListItemBase, "qel.m.ColumnListItem", {
  library: "qel.m",
  properties: {
    /** Aligns all cells of the row, except those of a column with a `vAlign` of its own. */
    vAlign: { type: "qel.ui.core.VerticalAlign", group: "Appearance", defaultValue: "Inherit" },
  },
  defaultAggregation: "cells",
  aggregations: {
    /** One control per column, in the order of the table's `columns`, however those are shown. */
    cells: { type: "qel.ui.core.Control", multiple: true, singularName: "cell", bindable: "bindable" },
  },
}) {
  /** Returns the row in whose pop-in the event began, if that pop-in lies inside `container`. */
  static getItemByPopinEvent(event: ControlEvent, container?: Container): ColumnListItem | undefined {
    const popin = $(event.target).closest(POPIN).get(0);
    if (!popin || (container && !container.contains(popin))) return undefined;
    return getCore().byId<ColumnListItem>(popin.previousElementSibling?.id);
  }

  /** Hands an event that began in a pop-in to its row, and returns the row if that has a handler for it. */
  static handleEvents(event: ControlEvent, container?: Container): ColumnListItem | undefined {
    const row = ColumnListItem.getItemByPopinEvent(event, container);
    if (!row) return undefined;

    const owner = owningControl(event.target);
    event.srcControl = owner && containsOrEquals(row.$Popin().get(0), owner.getDomRef()) ? owner : row;
    if (!hasMethod(row, `on${event.type}`)) return undefined;
    callMethod(row, `on${event.type}`, event, true);
    return row;
  }

  static isPopinFocused(_event?: ControlEvent): boolean {
    return document.activeElement?.matches(POPIN) ?? false;
  }

  /** The id of the pop-in's element, or "" while the row has none. */
  declare _popinId: string;
  /** Whether the row needs the type column, as last reported to the table. */
  declare private _bNeedsTypeColumn: boolean;
  /** The copies of column headers that the pop-in shows. */
  declare private _aClonedHeaders: Control[];
  /** While the row is rendered on its own: the pop-in that its new one is to replace. */
  private _oFormerPopin?: HTMLElement;

  override init(): void {
    super.init();
    this._popinId = "";
    this._bNeedsTypeColumn = false;
    this._aClonedHeaders = [];
  }

  override onBeforeRendering(): void {
    const table = this._getRestingTable();
    if (!table) return;
    table._bCellsMissing ||= table._getRenderedColumns().some((column) => column._index >= 0 && !column.getVisible());
    continueAbove(table, this);
    this._oFormerPopin = this.$Popin().get(0);
    if (this._oFormerPopin) preserveContent(this._oFormerPopin);
  }

  override onAfterRendering(): void {
    removeNode(this._oFormerPopin);
    this._oFormerPopin = undefined;
    super.onAfterRendering();
    this._reportTypeColumn(this.needsTypeColumn());

    const table = this._getRestingTable();
    if (table) reviewBelow(table, this);
  }

  override exit(): void {
    super.exit();
    this._reportTypeColumn(false);
    this.destroyClonedHeaders();
    this.removePopin();
  }

  override setParent<To extends MaybeParent>(
    parent: To,
    aggregation?: string | null,
    suppress?: boolean,
  ): Linked<this, To> {
    this._reportTypeColumn(false);
    return super.setParent(parent, aggregation, suppress);
  }

  getTable(): Table | undefined {
    const parent = this.getParent();
    return isA(parent, "qel.m.Table") ? parent : undefined;
  }

  /** Returns the table, unless it is being rendered as a whole. */
  private _getRestingTable(): Table | undefined {
    const table = this.getTable();
    return table?._bRendering ? undefined : table;
  }

  // Cells

  /** @internal */
  _getCell(column: Column): Control | undefined {
    return this._peekAggregation<Control>("cells")[column.getInitialOrder()];
  }

  /**
   * Returns the id of a cell's element. `position` counts the columns in display order, those without cells included.
   * @internal
   */
  _getCellId(position: number): string {
    return `${this.getId()}_cell${position}`;
  }

  needsTypeColumn(): boolean {
    return this.getVisible() && (this.hasDetailType() || this.getType() === ListType.Navigation);
  }

  private _reportTypeColumn(needed: boolean): void {
    if (needed === this._bNeedsTypeColumn) return;
    this._bNeedsTypeColumn = needed;
    this.informList("TypeColumnChange", needed);
  }

  override updateSelectedDOM(selected: boolean, row: ElementSet): void {
    super.updateSelectedDOM(selected, row);
    row.children().attr("aria-selected", String(selected));
  }

  // The pop-in

  hasPopin(): boolean {
    return this._popinId !== "";
  }

  $Popin(): ElementSet {
    return this.hasPopin() ? this.$("sub") : $();
  }

  removePopin(): void {
    if (!this.hasPopin()) return;
    removeNode(this.$Popin().get(0));
    this._popinId = "";
  }

  /** Notes a header copy for destruction with the pop-in, and returns the number of copies. */
  addClonedHeader(header: Control): number {
    return this._aClonedHeaders.push(header);
  }

  destroyClonedHeaders(): void {
    for (const header of this._aClonedHeaders.splice(0)) header.destroy(true);
  }

  override setVisible(visible: Optional<boolean>): this {
    super.setVisible(visible);
    if (!this.getVisible()) this.removePopin();
    return this;
  }

  override getTabbables(): ElementSet {
    return this.$().add(this.$Popin()).find(":qelTabbable");
  }

  override _activeHandlingInheritor(): void {
    this.$Popin().addClass("qelMLIBActive");
  }

  override _inactiveHandlingInheritor(): void {
    this.$Popin().removeClass("qelMLIBActive");
  }
}
