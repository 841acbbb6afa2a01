import { declareClass, published } from "../../base/classes";
import FlexBox from "./FlexBox";

/** A flex box that is a column. */
@published
export default class VBox extends declareClass(FlexBox, "qel.m.VBox", { library: "qel.m" }) {}
