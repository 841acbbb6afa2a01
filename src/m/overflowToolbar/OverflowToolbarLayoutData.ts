import { declareClass, published } from "../../base/classes";
import ToolbarLayoutData from "../toolbar/ToolbarLayoutData";

/** Whether a button of an overflow toolbar may, or must, stand in the toolbar's sheet. */
@published
export default class OverflowToolbarLayoutData extends declareClass(
  ToolbarLayoutData,
  "qel.m.OverflowToolbarLayoutData",
  {
    library: "qel.m",
    properties: {
      /** Whether the button moves to the sheet when the toolbar is too narrow. */
      moveToOverflow: { type: "boolean", defaultValue: true },
      /** Whether the button stands in the sheet however wide the toolbar is. */
      stayInOverflow: { type: "boolean", defaultValue: false },
    },
  },
) {}
