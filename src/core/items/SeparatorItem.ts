import { declareClass, published } from "../../base/classes";
import Item from "./Item";

/** An item that stands for a line between entries. */
@published
export default class SeparatorItem extends declareClass(Item, "qel.ui.core.SeparatorItem", {
  library: "qel.ui.core",
}) {}
