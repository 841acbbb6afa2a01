import { declareClass, published } from "../../../base/classes";
import Item from "../../../core/items/Item";
import { plainText } from "../conditions/records";

/** A condition by which the table is filtered. Its `key` is the key of the condition. */
@published
export default class P13nFilterItem extends declareClass(Item, "qel.m.P13nFilterItem", {
  library: "qel.m",
  properties: {
    /** A filter operation of `qel.m.P13nConditionOperation`. */
    operation: { type: "string", group: "Misc" },
    value1: { type: "string", group: "Misc" },
    /** The upper end of "BT". */
    value2: { type: "string", group: "Misc" },
    columnKey: { type: "string", group: "Misc" },
    /** Whether the rows that match are left out. */
    exclude: { type: "boolean", group: "Misc", defaultValue: false },
  },
}) {
  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    return super.setProperty(name, typeof value === "number" ? plainText(value) : value, suppressInvalidate);
  }
}
