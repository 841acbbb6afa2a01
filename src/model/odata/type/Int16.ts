/*
 * Supplies the name and the limits of a 16-bit integer; `Int` does the parsing, formatting and
 * checking with them.
 */
import { declareClass, published } from "../../../base/classes";
import Int, { type IntRange } from "./Int";

const RANGE = { minimum: -32_768, maximum: 32_767 };

/** Edm.Int16: a signed integer of 16 bits. */
@published
export default class Int16 extends declareClass(Int, "qel.ui.model.odata.type.Int16") {
  override getName(): string {
    return "qel.ui.model.odata.type.Int16";
  }

  override getRange(): IntRange {
    return RANGE;
  }
}
