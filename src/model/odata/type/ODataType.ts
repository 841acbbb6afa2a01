import { declareClass, published } from "../../../base/classes";
import { inherit } from "../../../base/metadata/inheritance";
import SimpleType from "../../SimpleType";
import { coreText } from "../../type/failures";
import ValidateException from "../../ValidateException";
import { type ODataConstraints, readNullable, type StoredConstraints } from "./constraints";
import { normalizeNumber } from "./normalizeNumber";

const CONSTRAINTS = ["nullable", "maxLength", "precision", "scale", "displayFormat", "isDateOnly"];

/** `SimpleType` without its constructor, which would create records that these types have no use for. */
const BareSimpleType = class {} as unknown as typeof SimpleType;
inherit(BareSimpleType, SimpleType);

/**
 * The base of the types for OData's primitive types. They are immutable, format null to null, parse the empty text to
 * null, and accept null unless the constraint `nullable` is false.
 */
@published
export default abstract class ODataType extends declareClass(BareSimpleType, "qel.ui.model.odata.type.ODataType", {
  abstract: true,
}) {
  static readonly normalizeNumber = normalizeNumber;

  /** Unset while every constraint has its default. */
  declare oConstraints: StoredConstraints | undefined;
  /** The names of the given constraints that no such type knows, if there are any. @internal */
  _aUnknownConstraints?: string[];

  /** Returns the class name, which is also the component of the type's log entries. */
  abstract override getName(): string;

  /** Does nothing: constraints are given to the constructor. */
  override setConstraints(_constraints: object): void {}

  /** Does nothing: format options are given to the constructor. */
  override setFormatOptions(_formatOptions: object): void {}

  /** @internal */
  protected _storeConstraints(given?: ODataConstraints, others?: StoredConstraints): void {
    const unknown = Object.keys(given ?? {}).filter((name) => !CONSTRAINTS.includes(name));
    if (unknown.length > 0) this._aUnknownConstraints = unknown;
    const entries = Object.entries({ ...others, nullable: readNullable(this.getName(), given?.nullable) });
    const stored = entries.filter(([, value]) => value !== undefined);
    if (stored.length > 0) this.oConstraints = Object.fromEntries(stored);
  }

  /** @internal */
  protected _isAllowedNull(value: unknown): boolean {
    return value === null && this.oConstraints?.nullable !== false;
  }

  /** Makes the exception for a failed validation, with a message for the user. @internal */
  protected _invalid(messageKey: string, ...values: unknown[]): ValidateException {
    return new ValidateException(coreText(messageKey, ...values));
  }

  /** Returns the message for a value of the wrong kind, which is a programming error. @internal */
  protected _illegal(value: unknown): string {
    return `Illegal ${this.getName()} value: ${value}`;
  }
}
