import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";

/** A thin line between two items of a toolbar. */
@published
export default class ToolbarSeparator extends declareClass(Control, "qel.m.ToolbarSeparator", { library: "qel.m" }) {}
