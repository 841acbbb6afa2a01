import { declareClass, type Optional, published, typed } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { $ } from "../../platform/dom";
import type Column from "../table/Column";
import type Table from "../table/Table";
import { adoptStates, type ColumnState } from "./columnStates";
import type TablePersoDialog from "./TablePersoDialog";
import type { default as TablePersoProvider, PersoBundle } from "./TablePersoProvider";

/** A provider, or any object with its two main methods. */
export type PersoService = Pick<TablePersoProvider, "getPersData" | "setPersData"> & Partial<TablePersoProvider>;

/**
 * Gives a table the columns that a provider has stored for the user, and lets the user change them in a dialog.
 * Columns are recognised by their ids, and those without ids of their own by their positions.
 */
@published
export default class TablePersoController extends declareClass(ManagedObject, "qel.m.TablePersoController", {
  library: "qel.m",
  properties: {
    /** The provider that reads and stores the columns. The controller does not destroy it. */
    persoService: { type: typed<PersoService>("object") },
    contentWidth: { type: "qel.ui.core.CSSSize" },
    contentHeight: { type: "qel.ui.core.CSSSize" },
    /** Whether the dialog lists the columns in the groups that the provider names. */
    hasGrouping: { type: "boolean", defaultValue: false },
    showSelectAll: { type: "boolean", defaultValue: true },
    showResetAll: { type: "boolean", defaultValue: true },
  },
  aggregations: {
    _dialog: { type: "qel.m.TablePersoDialog", multiple: false, visibility: "hidden" },
  },
  associations: {
    table: { type: "qel.m.Table", multiple: false },
  },
  events: {
    /** The user's changes have been applied and stored. */
    personalizationsDone: {},
  },
}) {
  /** The columns as the application made them. */
  private _aInitialStates?: ColumnState[];
  /** A token for the latest read from the provider. Answers to earlier reads are ignored. */
  private _oReading?: object;

  override exit(): void {
    this._oReading = undefined;
  }

  override setTable(table: Optional<Table | string>): this {
    this._aInitialStates = this._oReading = undefined;
    return super.setTable(table);
  }

  /** Applies the stored bundle as soon as the provider has it. Call it again when that has changed elsewhere. */
  activate(): this {
    const reading = (this._oReading = {});
    $.when<PersoBundle | null | void>(this.getPersoService()?.getPersData())
      .done((bundle) => reading === this._oReading && this.applyPersonalizations(bundle ?? null))
      .fail((reason: unknown) => this._logFailure("read", reason));
    return this;
  }

  /** Shows the columns as the bundle says, or without one as the application made them. Nothing is stored. */
  applyPersonalizations(bundle: PersoBundle | null): this {
    const columns = this._getColumnsByKey();
    const initial = adoptStates(this._readStates(), this._getInitialStates());
    const stored = Array.isArray(bundle?.aColumns) ? bundle.aColumns.filter(Boolean) : [];
    for (const { id, order, visible } of adoptStates(initial, stored))
      columns.get(id)?.setVisible(visible).setOrder(order);
    this._getTable()?.invalidate();
    return this;
  }

  /**
   * Opens the dialog in which the user chooses and orders the columns. What the user confirms is applied and stored.
   */
  openDialog(): this {
    const provider = this.getPersoService();
    const keys = Array.from(this._getColumnsByKey(), ([key, column]) => [column.getId(), key]);
    this.getTablePersoDialog()
      .setPersoDialogFor(this.getTable())
      .setPersoMap(Object.fromEntries(keys))
      .setInitialColumnState(this._getInitialStates())
      .setColumnInfoCallback((column) => ({
        text: provider?.getCaption?.(column),
        group: this.getHasGrouping() ? provider?.getGroup?.(column) : null,
      }))
      .setHasGrouping(this.getHasGrouping())
      .setShowSelectAll(this.getShowSelectAll())
      .setShowResetAll(this.getShowResetAll())
      .setContentWidth(this.getContentWidth())
      .setContentHeight(this.getContentHeight())
      .open();
    return this;
  }

  /** Returns the dialog, which is made on first use. */
  getTablePersoDialog(): TablePersoDialog {
    const existing = this.getAggregation<TablePersoDialog>("_dialog");
    if (existing) return existing;

    const dialog = new (load("qel/m/TablePersoDialog"))(`${this.getId()}-dialog`);
    dialog.attachConfirm(() => this._adoptChoice(dialog.retrievePersonalizations().aColumns));
    this.setAggregation("_dialog", dialog);
    return dialog;
  }

  private _adoptChoice(chosen: ColumnState[]): void {
    const bundle = { aColumns: chosen.map(({ id, order, visible }) => ({ id, order, visible })) };
    this._oReading = undefined;
    this.applyPersonalizations(bundle);
    $.when(this.getPersoService()?.setPersData(bundle))
      .done(() => this.firePersonalizationsDone())
      .fail((reason: unknown) => this._logFailure("stored", reason));
  }

  private _logFailure(action: string, reason: unknown): void {
    log.error(`The columns of the table ${this.getTable()} could not be ${action}`, String(reason));
  }

  private _getTable(): Table | undefined {
    return getCore().byId<Table>(this.getTable());
  }

  private _getColumnsByKey(): Map<string, Column> {
    return new Map(
      this._getTable()
        ?.getColumns()
        .map((column, position) => [keyOf(column, position), column]),
    );
  }

  private _readStates(): ColumnState[] {
    return Array.from(this._getColumnsByKey(), ([id, column]) => ({
      id,
      order: column.getOrder(),
      visible: column.getVisible(),
    }));
  }

  /** Returns each column's state from before its first personalisation, also for columns that were added later. */
  private _getInitialStates(): ColumnState[] {
    const known = this._aInitialStates ?? [];
    const added = this._readStates().filter(({ id }) => !known.some((state) => state.id === id));
    return (this._aInitialStates = [...known, ...added]);
  }
}

/**
 * Returns the key under which a column is stored: its id, or its position if the id is generated and so differs between
 * starts. A view's generated prefix is left out.
 */
function keyOf(column: Column, position: number): string {
  const key = column.getId().replace(/^__.*--/, "");
  return key.startsWith("__") ? `#${position}` : key;
}
