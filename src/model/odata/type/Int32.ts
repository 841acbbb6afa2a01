/*
 * Supplies the name and the limits of a 32-bit integer; `Int` does the parsing, formatting and
 * checking with them.
 */
import { declareClass, published } from "../../../base/classes";
import Int, { type IntRange } from "./Int";

const RANGE = { minimum: -2_147_483_648, maximum: 2_147_483_647 };

/** Edm.Int32: a signed integer of 32 bits. */
@published
export default class Int32 extends declareClass(Int, "qel.ui.model.odata.type.Int32") {
  override getName(): string {
    return "qel.ui.model.odata.type.Int32";
  }

  override getRange(): IntRange {
    return RANGE;
  }
}
