/*
 * Resolves the bound path to an element context synchronously, at initialization and when a
 * relative binding gets a different parent context, then fires "change".
 */
import { declareClass, published } from "../base/classes";
import ChangeReason from "./ChangeReason";
import type Context from "./Context";
import ContextBinding from "./ContextBinding";

/** The context binding of models that can create any context at once. */
@published
export default class ClientContextBinding extends declareClass(ContextBinding, "qel.ui.model.ClientContextBinding") {
  override initialize(): this {
    this._createElementContext(ChangeReason.Change);
    return this;
  }

  override setContext(context?: Context | null): void {
    // With an absolute path, the new context is stored but the element context stays and nothing
    // fires.
    if (this._adoptContext(context) && this.isRelative()) this._createElementContext(ChangeReason.Context);
  }

  private _createElementContext(reason: ChangeReason): void {
    this.oElementContext = this.oModel.createBindingContext(this.sPath, this.oContext, this.mParameters) ?? null;
    // Cleared before the event, so "change" handlers already see isInitial() return false.
    this.bInitial = false;
    this._fireChange({ reason });
  }
}
