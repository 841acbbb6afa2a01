/*
 * Declares a dialog for choosing from a list, while the behaviour lives in a Chooser built around
 * a List. The dialog made by the Chooser is kept in a hidden aggregation, and the shared methods
 * are put on the prototype when the module loads.
 */
import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";
import List from "../list/List";
import { Chooser } from "./chooser";
import { addChoosing, CHOOSING_EVENTS, CHOOSING_PROPERTIES, type ChoosingMethods } from "./choosing";

/**
 * Merges with the class below, so that TypeScript knows the methods added at run time.
 */
export default interface SelectDialog extends ChoosingMethods {}

/** A dialog in which the user searches a list and chooses one or several of its items. */
@published
export default class SelectDialog extends declareClass(Control, "qel.m.SelectDialog", {
  library: "qel.m",
  properties: CHOOSING_PROPERTIES,
  defaultAggregation: "items",
  aggregations: {
    items: { type: "qel.m.ListItemBase", multiple: true, singularName: "item", bindable: true },
    _dialog: { type: "qel.m.Dialog", multiple: false, visibility: "hidden" },
  },
  events: CHOOSING_EVENTS,
}) {
  override init(): void {
    this._oChooser = new Chooser(this, new List(`${this.getId()}-list`), {
      dialog: "qelMSelectDialog",
      busyIndicator: "qelMSelectDialogBusyIndicator",
      hiddenList: "qelMSelectDialogListHide",
    });
    this.setAggregation("_dialog", this._oChooser.oDialog);
  }
}

addChoosing(SelectDialog.prototype, ["items"]);
