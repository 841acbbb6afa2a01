/*
 * Brings typed GUIDs into the upper-case form with hyphens and checks that form separately. A text
 * that cannot be regrouped passes through parsing unchanged, so it is `validateValue` that tells
 * the user about it. Formatting returns the model's text as it is.
 */
import { declareClass, published } from "../../../base/classes";
import { unsupportedSource, unsupportedTarget } from "../../type/failures";
import ValidateException from "../../ValidateException";
import type { ODataConstraints } from "./constraints";
import ODataType from "./ODataType";

const GUID = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i;
/**
 * Matches any 32 characters, not just hexadecimal digits; `GUID` finds the wrong ones later.
 */
const GROUPS = /^(.{8})(.{4})(.{4})(.{4})(.{12})$/;

/** Edm.Guid. Parsing only tidies separators and case; validation checks the form. */
@published
export default class Guid extends declareClass(ODataType, "qel.ui.model.odata.type.Guid") {
  constructor(_formatOptions?: object, constraints?: ODataConstraints) {
    super();
    this._storeConstraints(constraints);
  }

  override getName(): string {
    return "qel.ui.model.odata.type.Guid";
  }

  override formatValue(value: string | null | undefined, targetType: string): string | null {
    if (value == null) return null;
    if (targetType !== "string" && targetType !== "any") throw unsupportedTarget(this.getName(), targetType);
    return value;
  }

  override parseValue(text: string | null, sourceType: string): string | null {
    if (text === null || text === "") return null;
    if (sourceType !== "string") throw unsupportedSource(this.getName(), sourceType);
    // Separators may stand anywhere: "12345678 90ab-cdef 1234567890abcdef" still yields five
    // groups, while "1-23" is returned with its hyphen.
    const groups = GROUPS.exec(text.replace(/[\s-]/g, ""));
    return groups ? groups.slice(1).join("-").toUpperCase() : text;
  }

  override validateValue(value: unknown): void {
    if (this._isAllowedNull(value)) return;
    if (value !== null && typeof value !== "string") throw new ValidateException(this._illegal(value));
    // Null gets here only when `nullable` is false.
    if (value === null || !GUID.test(value)) throw this._invalid("EnterGuid");
  }
}
