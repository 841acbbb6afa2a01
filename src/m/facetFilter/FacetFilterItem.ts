import { declareClass, type Optional, published } from "../../base/classes";
import ListItemBase from "../list/items/ListItemBase";

/** One value of a facet. */
@published
export default class FacetFilterItem extends declareClass(ListItemBase, "qel.m.FacetFilterItem", {
  library: "qel.m",
  properties: {
    /** Identifies the value within its list. Without a key, the text does. */
    key: { type: "string", group: "Data", defaultValue: null },
    text: { type: "string", group: "Misc", defaultValue: null },
    /** How many objects have this value. Shown as the row's counter. */
    count: { type: "int", group: "Misc", defaultValue: null },
  },
}) {
  override setCount(count: Optional<number>): this {
    return super.setCount(count).setCounter(count);
  }
}
