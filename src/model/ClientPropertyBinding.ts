import { declareClass, published } from "../base/classes";
import { equal } from "../kit/objects";
import type { BindingParameters } from "./Binding";
import ChangeReason from "./ChangeReason";
import type { ClientDataSource } from "./ClientModel";
import type Context from "./Context";
import PropertyBinding from "./PropertyBinding";

/** As the last segment of a path, it stands for the key under which the context's object is found in its parent. */
const NAME_SEGMENT = "__name__";

/** The base of the property bindings of in-memory models. It holds the value that it last read or wrote. */
@published
export default abstract class ClientPropertyBinding extends declareClass(
  PropertyBinding,
  "qel.ui.model.ClientPropertyBinding",
) {
  declare oModel: ClientDataSource;
  oValue: unknown;

  constructor(model: ClientDataSource, path: string, context?: Context | null, parameters?: BindingParameters) {
    super(model, path, context, parameters);
    this.oValue = this._getValue();
  }

  override getValue(): unknown {
    return this.oValue;
  }

  /** The other bindings of the model follow in a later task; this one fires no "change" for its own write. */
  override setValue(value: unknown): void {
    if (this._holds(value)) return;
    if (this.oModel.setProperty(this.sPath, value, this.oContext, true)) this.oValue = value;
  }

  override setContext(context?: Context | null): void {
    if (this._adoptContext(context) && this.isRelative()) this.checkUpdate();
  }

  /** Fires even while the binding is suspended. */
  override checkUpdate(force?: boolean): void {
    const value = this._getValue();
    if (!force && equal(value, this.oValue)) return;
    this.oValue = value;
    this._fireChange({ reason: ChangeReason.Change });
  }

  _getValue(): unknown {
    if (this.sPath.endsWith(NAME_SEGMENT) && lastSegment(this.sPath) === NAME_SEGMENT) {
      return this.oContext ? lastSegment(this.oContext.getPath()) : undefined;
    }
    return this.oModel.getProperty(this.sPath, this.oContext);
  }

  /** Whether writing the value would change nothing. */
  protected _holds(value: unknown): boolean {
    return equal(value, this.oValue);
  }
}

function lastSegment(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}
