import { equal } from "../kit/objects";
import ChangeReason from "./ChangeReason";
import type Context from "./Context";
import type Model from "./Model";
import type { PathArguments } from "./Model";
import PropertyBinding from "./PropertyBinding";

export interface WritableModel extends Model {
  /** Writes a value and tells whether it could. With `asyncUpdate` the bindings follow in a later task. */
  setProperty(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean;
  /** Takes back an edit that has replaced this value, and tells whether it could. */
  _withdrawEdit?(path: string, value: unknown, context?: Context | null): boolean;
}

/**
 * What the property bindings of the in-memory and the OData models have in common: such a binding holds the value
 * that it last read or wrote. It has no name or metadata of its own.
 */
export abstract class HeldValueBinding<Source extends WritableModel> extends PropertyBinding {
  declare oModel: Source;
  oValue: unknown;
  private _bIsDoubted?: boolean;

  constructor(model: Source, ...args: PathArguments) {
    super(model, ...args);
    this.oValue = this._getValue();
  }

  /** Reads the present value from the model. */
  abstract _getValue(): unknown;

  override getValue(): unknown {
    return this.oValue;
  }

  /**
   * Writes a value to the model, and keeps the old one if the model refuses. Only the other bindings fire "change", in
   * a later task.
   */
  override setValue(value: unknown): void {
    if (this._holds(value)) return;
    if (!this.oModel.setProperty(this.sPath, value, this.oContext, true)) return;
    this.oValue = value;
    this.oModel._oEntered.add(this.oModel.resolve(this.sPath, this.oContext));
  }

  override _restoreValue(value: unknown): void {
    if (this.oModel._withdrawEdit?.(this.sPath, value, this.oContext)) this.oValue = value;
    else this.setValue(value);
  }

  override setContext(context?: Context | null): void {
    if (!this._adoptContext(context) || !this.isRelative()) return;
    this._catchUpOnMessages();
    this.checkUpdate();
  }

  /** Fires "change" if the model holds another value or `force` is set, even while the binding is suspended. */
  override checkUpdate(force?: boolean): void {
    const value = this._getValue();
    if (!force && !this._bIsDoubted && equal(value, this.oValue)) return;
    this._bIsDoubted = false;
    this.oValue = value;
    this._fireChange({ reason: ChangeReason.Change });
  }

  override _catchUp(): void {
    this.oValue = this._getValue();
  }

  /**
   * Lets the next check fire "change" even if the model still has the same value, because the property shows another
   * that the model may never take. @internal
   */
  _doubtValue(): void {
    this._bIsDoubted = true;
  }

  /** Returns whether writing the value would change nothing. @internal */
  protected _holds(value: unknown): boolean {
    return equal(value, this.oValue);
  }
}
