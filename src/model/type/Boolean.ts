/*
 * Converts truth values for display and back. The primitive type of the other side picks the
 * conversion, and texts are read by `readBoolean` in both directions, whose undefined for an
 * unknown text becomes an exception.
 */
import { declareClass, published } from "../../base/classes";
import ParseException from "../ParseException";
import SimpleType from "../SimpleType";
import { readBoolean } from "./booleanText";
import { coreText, unsupportedSource, unsupportedTarget, wrongFormat } from "./failures";

/** Truth values. As texts, such as those of an XML model, they are "true" and "false"; "X" also reads as true, and a blank as false. */
@published
export default class BooleanType extends declareClass(SimpleType, "qel.ui.model.type.Boolean") {
  constructor(formatOptions?: object, constraints?: object) {
    super(formatOptions, constraints);
    this.sName = "Boolean";
  }

  override formatValue(value: boolean | string | null | undefined, internalType: string): boolean | string | null {
    // This comes before the look at the type, so a missing value gives null even for an
    // unsupported target.
    if (value == null) return null;
    switch (this.getPrimitiveType(internalType)) {
      case "boolean": {
        const flag = typeof value === "string" ? readBoolean(value) : value;
        // Compares with undefined because false is a valid result, as for the text "false".
        if (flag === undefined) throw wrongFormat("boolean", value);
        return flag;
      }
      case "any":
        return value;
      case "string":
        return String(value);
      default:
        throw unsupportedTarget("Boolean", internalType);
    }
  }

  override parseValue(value: boolean | string, internalType: string): boolean | string {
    switch (this.getPrimitiveType(internalType)) {
      case "boolean":
        return value;
      case "string": {
        // `String` lets a real boolean through as well: true is read as "true".
        const flag = readBoolean(String(value));
        if (flag === undefined) throw new ParseException(coreText("Boolean.Invalid"));
        return flag;
      }
      default:
        throw unsupportedSource("Boolean", internalType);
    }
  }

  /**
   * Accepts every value, so constraints have no effect here.
   */
  override validateValue(_value: unknown): void {}
}
