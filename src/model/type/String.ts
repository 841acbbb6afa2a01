/*
 * Passes texts through to text properties, converts them for numeric and boolean ones, and turns a
 * control's value back into a text. The target's primitive type picks the conversion; a text that
 * does not fit it raises a format error.
 */
import { declareClass, published } from "../../base/classes";
import FormatException from "../FormatException";
import SimpleType from "../SimpleType";
import { readBoolean } from "./booleanText";
import { unsupportedSource, unsupportedTarget } from "./failures";

type Primitive = string | number | boolean;

/** Texts. Formatting and parsing use no state of the instance, so that other types can borrow them. */
@published
export default class StringType extends declareClass(SimpleType, "qel.ui.model.type.String") {
  constructor(formatOptions?: object, constraints?: object) {
    super(formatOptions, constraints);
    this.sName = "String";
  }

  /**
   * Declaring `this` as the base type keeps the body from using members of this class, which is
   * what allows another type to call it on itself.
   */
  override formatValue(this: SimpleType, text: string | null | undefined, internalType: string): Primitive | null {
    if (text == null) return null;
    switch (this.getPrimitiveType(internalType)) {
      case "string":
      case "any":
        return text;
      case "int":
        // Truncation goes towards zero, so "-1.9" gives -1, whereas the numeric types round down
        // to -2.
        return Math.trunc(numberIn(text));
      case "float":
        return numberIn(text);
      case "boolean":
        return booleanIn(text);
      default:
        throw unsupportedTarget("String", internalType);
    }
  }

  override parseValue(this: SimpleType, value: Primitive | null, internalType: string): string | null {
    // The type is checked before the value, so even null is refused for an unsupported source
    // type.
    switch (this.getPrimitiveType(internalType)) {
      case "string":
      case "int":
      case "float":
      case "boolean":
        return value == null ? null : String(value);
      default:
        throw unsupportedSource("String", internalType);
    }
  }

  override validateValue(_value: unknown): void {}
}

function numberIn(text: string): number {
  // `parseFloat` accepts trailing characters: "12 kg" gives 12. An empty text gives NaN and is
  // refused.
  const number = Number.parseFloat(text);
  if (Number.isNaN(number)) throw new FormatException(`${text} is not a valid number`);
  return number;
}

function booleanIn(text: string): boolean {
  const flag = readBoolean(text);
  // The comparison is with undefined because false is a valid result, for example for "false" or
  // an empty text.
  if (flag === undefined) throw new FormatException(`${text} is not a valid boolean`);
  return flag;
}
