/*
 * Converts texts with the methods of the simple string type, but turns empty input into null and
 * checks the length against the stored constraint.
 */
import { declareClass, published } from "../../../base/classes";
import SimpleString from "../../type/String";
import ValidateException from "../../ValidateException";
import { type StringConstraints, readCount } from "./constraints";
import ODataType from "./ODataType";

/** Edm.String, limited by `maxLength`. An emptied field becomes null, so that `nullable` decides whether it may be. */
@published
export default class StringType extends declareClass(ODataType, "qel.ui.model.odata.type.String") {
  constructor(_formatOptions?: object, constraints?: StringConstraints) {
    super();
    // A missing or illegal length gives undefined, which is not stored and means no limit. Zero
    // counts as illegal.
    const maxLength = readCount(this.getName(), "maxLength", constraints?.maxLength, 1);
    this._storeConstraints(constraints, { maxLength });
  }

  override getName(): string {
    return "qel.ui.model.odata.type.String";
  }

  override formatValue(text: string | null | undefined, targetType: string): string | number | boolean | null {
    // Borrowed through the prototype, because this class descends from `ODataType` and not from
    // `SimpleString`.
    return SimpleString.prototype.formatValue.call(this, text, targetType);
  }

  override parseValue(value: string | number | boolean | null, sourceType: string): string | null {
    return value === "" ? null : SimpleString.prototype.parseValue.call(this, value, sourceType);
  }

  override validateValue(value: unknown): void {
    if (this._isAllowedNull(value)) return;
    if (value !== null && typeof value !== "string") throw new ValidateException(this._illegal(value));

    const maxLength = this.oConstraints?.maxLength;
    if (value !== null && value.length <= (maxLength ?? Infinity)) return;
    // Reached by a text that is too long, and by null when `nullable` is false. With a
    // `maxLength`, both get the message that names the limit.
    throw maxLength ? this._invalid("EnterTextMaxLength", maxLength) : this._invalid("EnterText");
  }
}
