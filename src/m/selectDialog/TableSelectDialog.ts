/*
 * Declares the counterpart of the list dialog that chooses among table rows, with a Table handed
 * to the same Chooser. It differs in its CSS classes, its item type and the additional columns.
 * Its init likewise builds the Chooser first, since the hidden aggregation takes the dialog from
 * it.
 */
import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";
import Table from "../table/Table";
import { Chooser } from "./chooser";
import { addChoosing, CHOOSING_EVENTS, CHOOSING_PROPERTIES, type ChoosingMethods } from "./choosing";

/**
 * Gives the class the types of the methods that addChoosing supplies, which the compiler could not
 * see otherwise.
 */
export default interface TableSelectDialog extends ChoosingMethods {}

/** A dialog in which the user searches a table and chooses one or several of its rows. */
@published
export default class TableSelectDialog extends declareClass(Control, "qel.m.TableSelectDialog", {
  library: "qel.m",
  properties: CHOOSING_PROPERTIES,
  defaultAggregation: "items",
  aggregations: {
    items: { type: "qel.m.ColumnListItem", multiple: true, singularName: "item", bindable: true },
    columns: { type: "qel.m.Column", multiple: true, singularName: "column", bindable: true },
    _dialog: { type: "qel.m.Dialog", multiple: false, visibility: "hidden" },
  },
  events: CHOOSING_EVENTS,
}) {
  override init(): void {
    this._oChooser = new Chooser(this, new Table(`${this.getId()}-table`), {
      dialog: "qelMTableSelectDialog",
      busyIndicator: "qelMTableSelectDialogBusyIndicator",
      hiddenList: "qelMTableSelectDialogTableHide",
    });
    this.setAggregation("_dialog", this._oChooser.oDialog);
  }
}

addChoosing(TableSelectDialog.prototype, ["items", "columns"]);
