import { declareClass, published } from "../base/classes";
import { assert } from "../kit/assert";
import { equal } from "../kit/objects";
import ChangeReason from "./ChangeReason";
import CompositeType from "./CompositeType";
import type Context from "./Context";
import type Model from "./Model";
import PropertyBinding from "./PropertyBinding";
import type SimpleType from "./SimpleType";

/** Stands for the model, path and context that only the parts have. Callers ask the parts, by `getBindings`. */
const NONE = null as never;

/** Binds one property to several values, which a formatter, a composite type or plain spaces join into one. */
@published
export default class CompositeBinding extends declareClass(PropertyBinding, "qel.ui.model.CompositeBinding", {
  publicMethods: ["getBindings", "attachChange", "detachChange"],
}) {
  declare oType?: CompositeType | null;
  aBindings: PropertyBinding[];
  aValues: unknown[] | null = null;
  bRawValues?: boolean;

  /** Joins the parts into one binding. With `rawValues`, their types and formatters are bypassed. */
  constructor(parts: PropertyBinding[], rawValues?: boolean) {
    super(NONE, "");
    this.aBindings = parts;
    this.bRawValues = rawValues;
  }

  getBindings(): PropertyBinding[] {
    return this.aBindings;
  }

  override getPath(): never {
    assert(false, "Composite Binding has no path!");
    return NONE;
  }

  override getModel(): never {
    assert(false, "Composite Binding has no model!");
    return NONE;
  }

  override getContext(): null {
    assert(false, "Composite Binding has no context!");
    return null;
  }

  /** Sets the composite type, which also decides whether raw values are used. Throws for any other type. */
  override setType(type?: SimpleType | null, internalType?: string): void {
    if (type && !(type instanceof CompositeType)) {
      throw new Error("Only CompositeType can be used as type for composite bindings!");
    }
    super.setType(type, internalType);
    if (type) this.bRawValues = type.getUseRawValues();
  }

  /** Hands a context to the parts of its model, and the lack of one to all parts. */
  override setContext(context?: Context | null): void {
    for (const part of this.aBindings) {
      if (!context || part.updateRequired(context.getModel())) part.setContext(context);
    }
  }

  override updateRequired(model: Model | null | undefined): boolean {
    return this.aBindings.some((part) => part.updateRequired(model));
  }

  override getValue(): unknown[] {
    return this.aBindings.map((part) => part.getValue());
  }

  /** Writes one value per part. A part whose entry is missing keeps its value. */
  override setValue(values: readonly unknown[]): void {
    for (const [index, part] of this.aBindings.entries()) {
      if (values[index] !== undefined) part.setValue(values[index]);
    }
  }

  override getExternalValue(): unknown {
    const values = this._getPartValues();
    if (this.fnFormatter) return Reflect.apply(this.fnFormatter, this, values);
    if (this.oType) return this.oType.formatValue(values, this.sInternalType ?? "any");
    return values.length > 1 ? values.join(" ") : values[0];
  }

  override checkUpdate(force?: boolean): void {
    const values = this.getValue();
    if (!force && equal(values, this.aValues)) return;
    this.aValues = values;
    this._fireChange({ reason: ChangeReason.Change });
  }

  protected override _writeExternalValue(value: unknown): void {
    const values = this._split(value);
    if (this.bRawValues) {
      // What the text leaves out stays as it was, although an earlier key may have changed it.
      const keep = (part: PropertyBinding) => part._oReplaced?.value;
      this.setValue(this.aBindings.map((part, index) => (values[index] === undefined ? keep(part) : values[index])));
      return;
    }
    for (const [index, part] of this.aBindings.entries()) {
      if (values[index] !== undefined) part.setExternalValue(values[index]);
    }
  }

  protected override _startObserving(): void {
    for (const part of this.aBindings) part.attachChange(this._onPartChange, this);
  }

  protected override _stopObserving(): void {
    for (const part of this.aBindings) part.detachChange(this._onPartChange, this);
  }

  private _onPartChange(): void {
    for (const part of this.aBindings) part._catchUp();
    this.checkUpdate(true);
  }

  private _getPartValues(): unknown[] {
    return this.bRawValues ? this.getValue() : this.aBindings.map((part) => part.getExternalValue());
  }

  private _split(value: unknown): readonly unknown[] {
    const type = this.oType;
    if (!type) return typeof value === "string" ? value.split(" ") : [value];
    const internalType = this.sInternalType ?? "any";
    const present = () =>
      this.bRawValues ? this.aBindings.map((part) => part._getReplacedValue()) : this._getPartValues();
    const parsed = type.getParseWithValues()
      ? type.parseValue(value, internalType, present())
      : type.parseValue(value, internalType);
    return typeof parsed === "string" ? [parsed] : parsed;
  }
}
