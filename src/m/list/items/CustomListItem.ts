import { declareClass, published } from "../../../base/classes";
import ListItemBase from "./ListItemBase";

/** A row that shows any controls. */
@published
export default class CustomListItem extends declareClass(ListItemBase, "qel.m.CustomListItem", {
  library: "qel.m",
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content", bindable: "bindable" },
  },
}) {}
