/*
 * Supplies the name and the limits of a signed 8-bit integer; `Int` does the parsing, formatting
 * and checking with them.
 */
import { declareClass, published } from "../../../base/classes";
import Int, { type IntRange } from "./Int";

const RANGE = { minimum: -128, maximum: 127 };

/** Edm.SByte: a signed integer of 8 bits. */
@published
export default class SByte extends declareClass(Int, "qel.ui.model.odata.type.SByte") {
  override getName(): string {
    return "qel.ui.model.odata.type.SByte";
  }

  override getRange(): IntRange {
    return RANGE;
  }
}
