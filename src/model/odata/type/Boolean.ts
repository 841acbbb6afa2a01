/*
 * Converts a nullable boolean between the model and a control, which may want the raw value or a
 * word. `formatValue` and `parseValue` both take their words from `wordFor`, so a text that was
 * shown is also accepted as input in the same language. Null passes through both conversions, and
 * an empty input becomes null. Whether null is acceptable is decided separately, in
 * `validateValue`.
 */
import { declareClass, published } from "../../../base/classes";
import ParseException from "../../ParseException";
import { coreText, unsupportedSource, unsupportedTarget } from "../../type/failures";
import ValidateException from "../../ValidateException";
import type { ODataConstraints } from "./constraints";
import ODataType from "./ODataType";

/** Edm.Boolean. As a text it is "Yes" or "No" in the user's language. */
@published
export default class BooleanType extends declareClass(ODataType, "qel.ui.model.odata.type.Boolean") {
  constructor(_formatOptions?: object, constraints?: ODataConstraints) {
    super();
    this._storeConstraints(constraints);
  }

  override getName(): string {
    return "qel.ui.model.odata.type.Boolean";
  }

  override formatValue(value: boolean | null | undefined, targetType: string): boolean | string | null {
    if (value == null) return null;
    switch (targetType) {
      case "any":
      case "boolean":
        return value;
      case "string":
        return wordFor(value);
      default:
        throw unsupportedTarget(this.getName(), targetType);
    }
  }

  override parseValue(value: boolean | string | null, sourceType: string): boolean | null {
    if (value === null || value === "") return null;
    switch (sourceType) {
      case "boolean":
        return Boolean(value);
      case "string": {
        const word = String(value).trim().toLowerCase();
        const flag = [true, false].find((candidate) => wordFor(candidate).toLowerCase() === word);
        // `find` returns the matching candidate itself, which is false for "No". A test for a
        // falsy result would reject that word, so only undefined means that neither word matched.
        if (flag === undefined) throw new ParseException(enterYesOrNo());
        return flag;
      }
      default:
        throw unsupportedSource(this.getName(), sourceType);
    }
  }

  override validateValue(value: unknown): void {
    if (this._isAllowedNull(value) || typeof value === "boolean") return;
    throw new ValidateException(value === null ? enterYesOrNo() : this._illegal(value));
  }
}

function wordFor(flag: boolean): string {
  return coreText(flag ? "YES" : "NO");
}

function enterYesOrNo(): string {
  return coreText("EnterYesOrNo", wordFor(true), wordFor(false));
}
