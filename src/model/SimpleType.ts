import { declareClass, published } from "../base/classes";
import DataType from "../base/DataType";
import Type from "./Type";

/** Converts a single value between the model's form and the form of a control property, and checks its constraints. */
@published
export default abstract class SimpleType extends declareClass(Type, "qel.ui.model.SimpleType", {
  abstract: true,
  publicMethods: ["setConstraints", "setFormatOptions", "formatValue", "parseValue", "validateValue"],
}) {
  declare oFormatOptions: object | undefined;
  declare oConstraints: object | undefined;

  /** Calls `setFormatOptions` and `setConstraints`, before a subclass has initialised its own fields. */
  constructor(formatOptions?: object | null, constraints?: object | null) {
    super();
    this.sName = "SimpleType";
    this.setFormatOptions(formatOptions ?? {});
    this.setConstraints(constraints ?? {});
  }

  /** Converts a model value for a property of the data type `internalType`. Throws a `FormatException`. */
  abstract formatValue(value: unknown, internalType: string): unknown;

  /**
   * Converts the value of a property of the data type `internalType` for the model, which has the value `present` so
   * far. Throws a `ParseException`.
   */
  abstract parseValue(value: unknown, internalType: string, present?: unknown): unknown;

  /** Throws a `ValidateException` when a model value violates the constraints. */
  abstract validateValue(value: unknown): void;

  /** Makes the formats of a type that has any, from its options and the present locale. */
  protected _createFormats?(): void;

  _handleLocalizationChange(): void {
    this._createFormats?.();
  }

  setFormatOptions(formatOptions: object): void {
    this.oFormatOptions = formatOptions;
    this._createFormats?.();
  }

  setConstraints(constraints: object): void {
    this.oConstraints = constraints;
  }

  /**
   * Returns the name of the primitive type ("string", "int", …) that a data type derives from; other names stay as they
   * are.
   */
  getPrimitiveType(internalType: string): string {
    const type = DataType.getType(internalType);
    return (type instanceof DataType && type.getPrimitiveType().getName()) || internalType;
  }
}
