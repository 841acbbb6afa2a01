/*
 * Specialises `Int` through two overrides, its name and its range, and leaves everything else to
 * that base class.
 */
import { declareClass, published } from "../../../base/classes";
import Int, { type IntRange } from "./Int";

const RANGE = { minimum: 0, maximum: 255 };

/** Edm.Byte: an unsigned integer of 8 bits. */
@published
export default class Byte extends declareClass(Int, "qel.ui.model.odata.type.Byte") {
  override getName(): string {
    return "qel.ui.model.odata.type.Byte";
  }

  override getRange(): IntRange {
    return RANGE;
  }
}
