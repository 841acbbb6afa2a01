import { declareClass, published } from "../../../base/classes";
import { type ModelNumber, ReadOnlyFloatType } from "./numberType";

/** Edm.Single, for display only. The model holds a text. */
@published
export default class Single extends declareClass(ReadOnlyFloatType, "qel.ui.model.odata.type.Single") {
  override getName(): string {
    return "qel.ui.model.odata.type.Single";
  }

  /** Formats the value as a number, so that the format rounds it. */
  protected override _toText(value: ModelNumber): string {
    return super._toText(this._toFloat(value));
  }

  protected override _toInteger(value: ModelNumber): number {
    return Math.trunc(this._toFloat(value));
  }
}
