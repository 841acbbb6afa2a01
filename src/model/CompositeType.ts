import { declareClass, published } from "../base/classes";
import SimpleType from "./SimpleType";

/** A type that formats the values of several parts into one, and parses that one back into several. */
@published
export default abstract class CompositeType extends declareClass(SimpleType, "qel.ui.model.CompositeType", {
  abstract: true,
}) {
  override sName = "CompositeType";
  bUseRawValues = false;
  bParseWithValues = false;

  /**
   * Parses a value into one per part, or into one text if the model holds them joined. Only a type that parses with
   * values is given the current ones.
   */
  abstract override parseValue(
    value: unknown,
    internalType: string,
    currentValues?: readonly unknown[],
  ): unknown[] | string;

  /**
   * Returns whether the type works on model values, and not on what the parts' own types and formatters make of them.
   */
  getUseRawValues(): boolean {
    return this.bUseRawValues;
  }

  getParseWithValues(): boolean {
    return this.bParseWithValues;
  }
}
