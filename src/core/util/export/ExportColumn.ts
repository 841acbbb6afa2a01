import { declareClass, published } from "../../../base/classes";
import ManagedObject from "../../../base/ManagedObject";
import "./ExportCell";

/** A column of exported data. */
@published
export default class ExportColumn extends declareClass(ManagedObject, "qel.ui.core.util.ExportColumn", {
  properties: { name: { type: "string" } },
  aggregations: {
    /** The cell that is cloned for each row and gets the row's binding context. */
    template: { type: "qel.ui.core.util.ExportCell", multiple: false },
  },
}) {}
