import { declareClass, published } from "../base/classes";
import type { ObjectBindingInfo } from "../base/managed/bindingInfo";
import type ManagedObject from "../base/ManagedObject";
import Binding from "./Binding";
import type Context from "./Context";

/** Turns a path into the binding context of an object and its children. */
@published
export default abstract class ContextBinding extends declareClass(Binding, "qel.ui.model.ContextBinding", {
  abstract: true,
}) {
  oElementContext: Context | null = null;
  /** The object for which the binding was made, unless an application has made it for itself. @internal */
  _oUse?: { object: ManagedObject; info: ObjectBindingInfo };
  override bInitial = true;

  /** Does nothing, since a context does not change with the data behind it. */
  override checkUpdate(_force?: boolean): void {}

  /** Returns the context that the path led to; null until it is known. */
  getBoundContext(): Context | null {
    return this.oElementContext;
  }
}
