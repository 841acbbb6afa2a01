import { declareClass, published } from "../../base/classes";
import Element from "../Element";

/** One entry of a choice. The control that aggregates it renders it. */
@published
export default class Item extends declareClass(Element, "qel.ui.core.Item", {
  library: "qel.ui.core",
  properties: {
    text: { type: "string", defaultValue: "" },
    /** Whether the entry can be chosen. */
    enabled: { type: "boolean", defaultValue: true },
    textDirection: { type: "qel.ui.core.TextDirection", defaultValue: "Inherit" },
    /** Identifies the entry, whatever its text. */
    key: { type: "string", defaultValue: null },
  },
}) {}
