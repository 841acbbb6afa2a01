import { declareClass, published } from "../../../base/classes";
import Element from "../../Element";

/** A cell of exported data, and a column's template for its cells. */
@published
export default class ExportCell extends declareClass(Element, "qel.ui.core.util.ExportCell", {
  properties: { content: { type: "string" } },
}) {}
