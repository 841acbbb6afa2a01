import { declareClass, type Optional, published, typed } from "../../../base/classes";
import Item from "../../../core/items/Item";

/** The position, visibility and width that are in force for a column. What is not set is left as it is. */
@published
export default class P13nColumnsItem extends declareClass(Item, "qel.m.P13nColumnsItem", {
  library: "qel.m",
  properties: {
    columnKey: { type: "string", group: "Misc" },
    index: { type: typed<number | undefined>("int"), group: "Appearance" },
    visible: { type: typed<boolean | undefined>("boolean"), group: "Appearance" },
    width: { type: "string", group: "Misc" },
  },
}) {
  override init(): void {
    this.setIndex(undefined).setVisible(undefined);
  }

  /**
   * Leaves `index` and `visible` unset for null. The defaults of their types, 0 and false, would move and hide the
   * column.
   */
  override validateProperty<Value>(name: string, value: Optional<Value>): Value {
    const isUnset = value == null && (name === "index" || name === "visible");
    return isUnset ? (undefined as Value) : super.validateProperty(name, value);
  }
}
