import { declareClass, published } from "../../../base/classes";
import LayoutData from "../../../core/items/LayoutData";

/** How wide a form container is in the grid form layout. */
@published
export default class GridContainerData extends declareClass(LayoutData, "qel.ui.layout.form.GridContainerData", {
  library: "qel.ui.layout",
  properties: {
    /** Whether the container takes half of the grid. Two such containers in a row stand side by side. */
    halfGrid: { type: "boolean", group: "Misc", defaultValue: false },
  },
}) {}
