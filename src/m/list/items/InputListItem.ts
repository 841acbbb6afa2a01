import { declareClass, published } from "../../../base/classes";
import ListItemBase from "./ListItemBase";

/** A row with a label at its start and input controls at its end. */
@published
export default class InputListItem extends declareClass(ListItemBase, "qel.m.InputListItem", {
  library: "qel.m",
  properties: {
    label: { type: "string", group: "Misc", defaultValue: null },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content", bindable: "bindable" },
  },
}) {}
