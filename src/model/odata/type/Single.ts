import { declareClass, published } from "../../../base/classes";
import { unsupportedTarget } from "../../type/failures";
import { ReadOnlyFloatType } from "./numberType";

/** Edm.Single, for display only. The model holds a text. */
@published
export default class Single extends declareClass(ReadOnlyFloatType, "qel.ui.model.odata.type.Single") {
  override getName(): string {
    return "qel.ui.model.odata.type.Single";
  }

  override formatValue(value: string | null | undefined, targetType: string): string | number | null {
    if (value == null) return null;
    const number = Number.parseFloat(value);
    switch (targetType) {
      case "any":
        return value;
      case "string":
        return this._getFormat().format(number);
      case "int":
        return Math.trunc(number);
      case "float":
        return number;
      default:
        throw unsupportedTarget(this.getName(), targetType);
    }
  }
}
