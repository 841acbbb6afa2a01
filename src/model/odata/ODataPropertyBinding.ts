import { declareClass, published } from "../../base/classes";
import { equal } from "../../kit/objects";
import type { BindingParameters } from "../Binding";
import ChangeReason from "../ChangeReason";
import type Context from "../Context";
import type Model from "../Model";
import PropertyBinding from "../PropertyBinding";
import type ODataMetadata from "./ODataMetadata";

/** What the binding needs of an OData model of either generation. */
export interface ODataPropertySource extends Model {
  oMetadata?: ODataMetadata | null;
  _getObject(path?: string, context?: Context | null): unknown;
  setProperty(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean;
}

/** Binds one value in the cache of an OData model. It holds the value that it last read or wrote. */
@published
export default class ODataPropertyBinding extends declareClass(
  PropertyBinding,
  "qel.ui.model.odata.ODataPropertyBinding",
) {
  declare oModel: ODataPropertySource;
  oValue: unknown;

  constructor(model: ODataPropertySource, path: string, context?: Context | null, parameters?: BindingParameters) {
    super(model, path, context, parameters);
    this.oValue = this._getValue();
  }

  /** Does nothing before the metadata is loaded; the model then initialises all its bindings. */
  override initialize(): this {
    if (this.oModel.oMetadata?.isLoaded()) this.checkUpdate(true);
    return this;
  }

  override getValue(): unknown {
    return this.oValue;
  }

  /** Keeps the old value when the model cannot record the change. Fires no "change" either way. */
  override setValue(value: unknown): void {
    if (equal(value, this.oValue)) return;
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
    return this.oModel._getObject(this.sPath, this.oContext);
  }
}
