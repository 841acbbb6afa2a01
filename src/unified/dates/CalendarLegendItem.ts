import { declareClass, published } from "../../base/classes";
import Element from "../../core/Element";

/** Explains one day type in a calendar legend. */
@published
export default class CalendarLegendItem extends declareClass(Element, "qel.ui.unified.CalendarLegendItem", {
  library: "qel.ui.unified",
  properties: {
    text: { type: "string", group: "Misc" },
  },
}) {}
