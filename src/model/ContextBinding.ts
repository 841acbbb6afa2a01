import { declareClass, published } from "../base/classes";
import Binding from "./Binding";
import type Context from "./Context";

/** Turns a path into the binding context of an object and its children. */
@published
export default abstract class ContextBinding extends declareClass(Binding, "qel.ui.model.ContextBinding", {
  abstract: true,
}) {
  oElementContext: Context | null = null;
  override bInitial = true;

  /** Does nothing, since a context does not change with the data behind it. */
  override checkUpdate(_force?: boolean): void {}

  /** Returns the context that the path led to; null until it is known. */
  getBoundContext(): Context | null {
    return this.oElementContext;
  }
}
