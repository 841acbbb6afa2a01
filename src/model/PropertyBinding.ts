import { declareClass, published } from "../base/classes";
import { log } from "../kit/log";
import Binding from "./Binding";
import type BindingMode from "./BindingMode";
import type SimpleType from "./SimpleType";

/** Makes the value for a control from the value of a binding, or from the values of a composite binding's parts. */
export type Formatter = (...values: never[]) => unknown;

/** Binds one value, and converts between the form that the model holds and the external one that a control shows. */
@published
export default abstract class PropertyBinding extends declareClass(Binding, "qel.ui.model.PropertyBinding", {
  abstract: true,
  publicMethods: [
    "getValue",
    "setValue",
    "setType",
    "getType",
    "setFormatter",
    "getFormatter",
    "getExternalValue",
    "setExternalValue",
    "getBindingMode",
  ],
}) {
  oType?: SimpleType | null;
  sInternalType?: string;
  fnFormatter?: Formatter | null;
  sMode?: BindingMode;
  /** While someone types, the value that the whole entry replaces. An earlier key may have changed the present one. @internal */
  _oReplaced?: { value: unknown };
  /** While a typed entry is stored, the value over which the typing began. A later one has not been seen. @internal */
  _oSeen?: { value: unknown };

  /** Returns the value as the model holds it. */
  abstract getValue(): unknown;

  abstract setValue(value: unknown): void;

  /** Returns the value as converted by the type and then the formatter. Throws the type's `FormatException`. */
  getExternalValue(): unknown {
    let value = this.getValue();
    if (this.oType) value = this.oType.formatValue(value, this.sInternalType ?? "any");
    return this.fnFormatter ? Reflect.apply(this.fnFormatter, this, [value]) : value;
  }

  /** Parses, validates and writes a value. When the type throws, the model stays as it was. */
  setExternalValue(value: unknown): void {
    if (this.fnFormatter) log.warning("Tried to use twoway binding, but a formatter function is used");
    else this._writeExternalValue(value);
  }

  /** Sets the type that converts values to and from `internalType`, the data type of the bound property. */
  setType(type?: SimpleType | null, internalType?: string): void {
    this.oType = type;
    this.sInternalType = internalType;
  }

  getType(): SimpleType | null | undefined {
    return this.oType;
  }

  setFormatter(formatter?: Formatter | null): void {
    this.fnFormatter = formatter;
  }

  getFormatter(): Formatter | null | undefined {
    return this.fnFormatter;
  }

  /** Stores the mode. Acting on it is up to whoever uses the binding. */
  setBindingMode(mode: BindingMode): void {
    this.sMode = mode;
  }

  getBindingMode(): BindingMode | undefined {
    return this.sMode;
  }

  /** @internal */
  protected _writeExternalValue(value: unknown): void {
    const parsed = this.oType
      ? this.oType.parseValue(value, this.sInternalType ?? "any", this._getReplacedValue())
      : value;
    this.oType?.validateValue(parsed);
    this.setValue(parsed);
  }

  /** Takes up the model's present value, of which the next check then has nothing to tell. @internal */
  _catchUp(): void {}

  /** Returns what a new external value takes the place of. @internal */
  _getReplacedValue(): unknown {
    return this._oReplaced ? this._oReplaced.value : this.getValue();
  }

  /** Gives back a value that an unfinished entry has replaced. @internal */
  _restoreValue(value: unknown): void {
    this.setValue(value);
  }
}
