import { declareClass, published } from "../../../base/classes";
import ManagedObject from "../../../base/ManagedObject";
import "./ExportCell";

/** A row of exported data. The export makes these itself. */
@published
export default class ExportRow extends declareClass(ManagedObject, "qel.ui.core.util.ExportRow", {
  aggregations: { cells: { type: "qel.ui.core.util.ExportCell", multiple: true } },
}) {}
