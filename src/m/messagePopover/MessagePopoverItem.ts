import { declareClass, published } from "../../base/classes";
import Item from "../../core/items/Item";

/** One message of a message popover. */
@published
export default class MessagePopoverItem extends declareClass(Item, "qel.m.MessagePopoverItem", {
  library: "qel.m",
  properties: {
    type: { type: "qel.ui.core.MessageType", group: "Appearance", defaultValue: "Error" },
    /** Shown in the list, and above the description. */
    title: { type: "string", group: "Misc" },
    /** Shown in the details view only. */
    description: { type: "string", group: "Misc" },
  },
}) {}
