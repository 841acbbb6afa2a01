import { declareClass, published } from "../../../base/classes";
import type Context from "../../Context";
import ContextBinding from "../../ContextBinding";
import { isIn, type NameSet } from "../keys";
import type ODataModel from "./ODataModel";

/** Binds an element to one entity, and reads it unless the cache has all that the binding's parameters ask for. */
@published
export default class ODataContextBinding extends declareClass(
  ContextBinding,
  "qel.ui.model.odata.ODataContextBinding",
) {
  declare oModel: ODataModel;
  /** Counts the lookups, so that a slow answer can tell that it is no longer wanted. */
  private _iLookups = 0;

  /** Does nothing before the metadata is loaded; the model then initialises all its bindings. */
  override initialize(): this {
    if (this.oModel.oMetadata.isLoaded()) this._bind();
    return this;
  }

  override setContext(context?: Context | null): void {
    if (this.isRelative() && this._adoptContext(context)) this._bind();
  }

  /** Reads the entity again, unless the given keys show that it has not changed. */
  override refresh(force?: boolean, changedEntities?: NameSet): void {
    if (force || !changedEntities || isIn(changedEntities, this.oModel._getKey(this._getCached()))) {
      this._lookUp({ reload: true, force });
    }
  }

  private _bind(): void {
    const path = this.oModel.resolve(this.sPath, this.oContext);
    this._lookUp({ reload: this.oModel._isReloadNeeded(path, this._getCached(), this.mParameters), force: true });
  }

  private _getCached(): unknown {
    return this.oModel._getObject(this.sPath, this.oContext);
  }

  /** With `force`, "change" fires even when the context is the one already bound. */
  private _lookUp({ reload, force }: { reload: boolean; force?: boolean }): void {
    const lookup = ++this._iLookups;
    const reads = reload && !!this.oModel.resolve(this.sPath, this.oContext);

    const receive = (context: Context | null = null) => {
      if (lookup === this._iLookups && (force || context !== this.oElementContext)) {
        this.oElementContext = context;
        this._fireChange();
      }
      if (reads) this.fireDataReceived();
    };

    if (reads) this.fireDataRequested();
    this.oModel.createBindingContext(this.sPath, this.oContext, this.mParameters, receive, reload);
  }
}
