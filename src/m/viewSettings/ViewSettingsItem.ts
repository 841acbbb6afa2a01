import { declareClass, published } from "../../base/classes";
import Item from "../../core/items/Item";

/** A choice in a `ViewSettingsDialog`: a field to sort or group by, a predefined filter, or a value of a filter. */
@published
export default class ViewSettingsItem extends declareClass(Item, "qel.m.ViewSettingsItem", {
  library: "qel.m",
  properties: {
    /** Whether the item is chosen. The dialog sets it when the user chooses. */
    selected: { type: "boolean", group: "Behavior", defaultValue: false },
  },
}) {}
