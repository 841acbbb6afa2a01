import { declareClass, published } from "../../../base/classes";
import Item from "../../../core/items/Item";

/** A column by which the table is grouped. Its `key` is the key of the condition. */
@published
export default class P13nGroupItem extends declareClass(Item, "qel.m.P13nGroupItem", {
  library: "qel.m",
  properties: {
    /** "GroupAscending" or "GroupDescending". */
    operation: { type: "string", group: "Misc" },
    columnKey: { type: "string", group: "Misc" },
    /** Whether the column is still shown as one. */
    showIfGrouped: { type: "boolean", group: "Misc", defaultValue: false },
  },
}) {}
