import { declareClass, published } from "../../../base/classes";
import ListItemBase from "./ListItemBase";

/** A row that shows a label and a value side by side. */
@published
export default class DisplayListItem extends declareClass(ListItemBase, "qel.m.DisplayListItem", {
  library: "qel.m",
  properties: {
    label: { type: "string", group: "Misc", defaultValue: null },
    value: { type: "string", group: "Data", defaultValue: null },
    valueTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
}) {}
