import { declareClass, published } from "../../base/classes";
import FlexBox from "./FlexBox";

/** A flex box that is a row. */
@published
export default class HBox extends declareClass(FlexBox, "qel.m.HBox", { library: "qel.m" }) {}
