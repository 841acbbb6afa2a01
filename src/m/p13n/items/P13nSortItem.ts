import { declareClass, published } from "../../../base/classes";
import Item from "../../../core/items/Item";

/** A column by which the table is sorted. Its `key` is the key of the condition. */
@published
export default class P13nSortItem extends declareClass(Item, "qel.m.P13nSortItem", {
  library: "qel.m",
  properties: {
    /** "Ascending" or "Descending". */
    operation: { type: "string", group: "Misc" },
    columnKey: { type: "string", group: "Misc" },
  },
}) {}
