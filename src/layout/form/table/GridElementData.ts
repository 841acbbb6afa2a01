import { declareClass, published } from "../../../base/classes";
import LayoutData from "../../../core/items/LayoutData";

/** The size of a label's or field's cell in the grid form layout. */
@published
export default class GridElementData extends declareClass(LayoutData, "qel.ui.layout.form.GridElementData", {
  library: "qel.ui.layout",
  properties: {
    /**
     * A number of columns, or "auto" for an equal share of those left (a label takes 3). "full" gives the only field
     * of an element a row of its own, below the label; beside other fields it counts as "auto".
     */
    hCells: { type: "qel.ui.layout.form.GridElementCells", group: "Appearance", defaultValue: "auto" },
    /** The rows that a field covers. */
    vCells: { type: "int", group: "Appearance", defaultValue: 1 },
  },
}) {}
