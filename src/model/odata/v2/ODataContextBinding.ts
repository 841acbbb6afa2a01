import { declareClass, published } from "../../../base/classes";
import type Context from "../../Context";
import ContextBinding from "../../ContextBinding";
import { isIn, type NameSet } from "../keys";
import type ODataModel from "./ODataModel";

/** Binds an element to one entity, and reads it unless the cache has all that the binding's parameters ask for. */
@published
export default class ODataContextBinding extends declareClass(
  ContextBinding,
  "qel.ui.model.odata.v2.ODataContextBinding",
) {
  declare oModel: ODataModel;

  /** Does nothing before the metadata is loaded; the model then initialises all its bindings. */
  override initialize(): this {
    const model = this.oModel;
    if (!model.oMetadata.isLoaded()) return this;
    const cached = model._getObject(this.sPath, this.oContext);
    const reload = model._isReloadNeeded(model.resolve(this.sPath, this.oContext), cached, this.mParameters);
    this._findElementContext({ reload, force: true, fallbackData: cached });
    return this;
  }

  override setContext(context?: Context | null): void {
    if (this.isRelative() && this._adoptContext(context)) this.initialize();
  }

  /** Reads the entity again, unless the given keys show that it has not changed. */
  override refresh(force?: boolean, changedEntities?: NameSet): void {
    const model = this.oModel;
    if (!model.oMetadata.isLoaded()) return;
    const key = model._getKey(model._getObject(this.sPath, this.oContext));
    if (force || !changedEntities || isIn(changedEntities, key)) this._findElementContext({ reload: true, force });
  }

  /** With `force`, "change" fires even for the same context. An answer for an earlier parent context is dropped. */
  private _findElementContext(options: { reload: boolean; force?: boolean; fallbackData?: unknown }): void {
    const { reload, force, fallbackData } = options;
    const { oModel: model, oContext: parent } = this;
    const reads = reload && !!model.resolve(this.sPath, parent);

    const receive = (context?: Context | null) => {
      const isCurrent = (parent ?? null) === (this.oContext ?? null);
      if (isCurrent) this._setElementContext(context ?? null, force);
      if (!reads) return;
      const data = context ? context.getObject() : fallbackData;
      model.callAfterUpdate(() => this.fireDataReceived(isCurrent ? { data } : undefined));
    };

    if (reads) this.fireDataRequested();
    model.createBindingContext(this.sPath, parent, this.mParameters, receive, reload);
  }

  private _setElementContext(context: Context | null, force?: boolean): void {
    if (context === this.oElementContext && !force) return;
    this.oElementContext = context;
    this._fireChange();
  }
}
