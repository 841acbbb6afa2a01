import { declareClass, published } from "../../../base/classes";
import Element from "../../../core/Element";

/** A column of the application's table, as the personalisation panels offer it. */
@published
export default class P13nItem extends declareClass(Element, "qel.m.P13nItem", {
  library: "qel.m",
  properties: {
    columnKey: { type: "string", group: "Data" },
    text: { type: "string", group: "Misc", defaultValue: "" },
    /** Whether the table shows the column. */
    visible: { type: "boolean", group: "Misc" },
    /** "string", "numeric" and "date" get operations and value fields of their own. */
    type: { type: "string", group: "Misc", defaultValue: "text" },
    /** The most integer digits of a number, as a decimal text. */
    precision: { type: "string", group: "Misc" },
    /** The most fraction digits of a number, as a decimal text. */
    scale: { type: "string", group: "Misc" },
    /** The most characters of a value, as a decimal text. */
    maxLength: { type: "string", group: "Misc" },
    width: { type: "string", group: "Misc" },
    /** Whether an empty filter row preselects the column. */
    isDefault: { type: "boolean", group: "Misc", defaultValue: false },
  },
}) {}
