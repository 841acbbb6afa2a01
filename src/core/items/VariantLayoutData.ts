import { declareClass, published } from "../../base/classes";
import LayoutData from "./LayoutData";

/** Lets one control carry hints for several kinds of layout. */
@published
export default class VariantLayoutData extends declareClass(LayoutData, "qel.ui.core.VariantLayoutData", {
  library: "qel.ui.core",
  aggregations: {
    /** A layout takes the first entry of the class that it understands. */
    multipleLayoutData: { type: "qel.ui.core.LayoutData", multiple: true, singularName: "multipleLayoutData" },
  },
}) {}
