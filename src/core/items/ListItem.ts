import { declareClass, published } from "../../base/classes";
import Item from "./Item";

/** An item with an icon and a second text, for entries shown in two columns. */
@published
export default class ListItem extends declareClass(Item, "qel.ui.core.ListItem", {
  library: "qel.ui.core",
  properties: {
    /** The URI of an image or of an icon. */
    icon: { type: "string", group: "Appearance", defaultValue: null },
    additionalText: { type: "string", group: "Data", defaultValue: null },
  },
}) {}
