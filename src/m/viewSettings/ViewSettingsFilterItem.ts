import { declareClass, published } from "../../base/classes";
import { keepingSelection } from "./refills";
import ViewSettingsItem from "./ViewSettingsItem";

/** A filter whose values the user picks from a list. */
@published
export default class ViewSettingsFilterItem extends declareClass(ViewSettingsItem, "qel.m.ViewSettingsFilterItem", {
  library: "qel.m",
  properties: {
    /** Whether several values may be selected at once. */
    multiSelect: { type: "boolean", group: "Behavior", defaultValue: true },
  },
  aggregations: {
    items: { type: "qel.m.ViewSettingsItem", multiple: true, singularName: "item", bindable: true },
  },
}) {
  override updateAggregation(name: string): void {
    keepingSelection(this, name, () => super.updateAggregation(name));
  }

  /** Asks the service for the values. The present ones, and the choice among them, stay until the answer. */
  refreshItems(): void {
    this.refreshAggregation("items");
  }
}
