import { declareClass, published } from "../../../base/classes";
import { delayedCall } from "../../../kit/timers";
import type Context from "../../Context";
import { segmentsOf } from "../../paths";
import { keyOf, type NameSet } from "../keys";
import { type Lookup, ServiceContextBinding } from "../serviceContextBinding";
import { unlessLeft } from "./leaving";
import type ODataModel from "./ODataModel";

/** Binds an element to one entity. It requests nothing and fires nothing before the metadata is loaded. */
@published
export default class ODataContextBinding extends declareClass(
  ServiceContextBinding,
  "qel.ui.model.odata.v2.ODataContextBinding",
) {
  declare oModel: ODataModel;
  /** Set if it was bound to the temporary path of a created entry. That context moves when the entry is saved. */
  private _oCreatedContext?: Context;

  override refresh(force?: boolean, changedEntities?: NameSet): void {
    if (this._oCreatedContext) this.sPath = this._oCreatedContext.getPath();
    const isLeaving = Object.entries(changedEntities ?? {}).some(([key, remains]) => !remains && this._isOn(key));
    if (force || !isLeaving) super.refresh(force, changedEntities);
  }

  /** Tells whether the binding shows this entity, and leads straight to it. @internal */
  _isOn(key: string): boolean {
    const path = this.oModel.resolve(this.sPath, this.oContext) ?? "";
    return keyOf(this.oElementContext) === key && segmentsOf(path).length === 1;
  }

  /** Empties the controls, since the entity is removed. The application is told later, unless it leaves them. @internal */
  _letGo(): void {
    if (!this._oUse) return this._setElementContext(null);
    const { object, info } = this._oUse;
    const removed = this.oElementContext;
    delayedCall(0, null, () => {
      if (info.binding !== this || this.oElementContext !== removed) return;
      this.oElementContext = null;
      info.fChangeHandler?.();
      unlessLeft(object, () => {
        if (info.binding === this && !this.oElementContext) this._fireChange();
      });
    });
  }

  /** Finds the bound entity. A created entry that is not saved yet is never read from the service. */
  protected override _lookUp(lookup: Lookup): void {
    const model = this.oModel;
    if (!model.oMetadata.isLoaded()) return;
    const isUnsaved = model._oChanges.isCreated(model._getObject(this.sPath, this.oContext));
    if (isUnsaved && !this.isRelative()) this._oCreatedContext = model.getContext(this.sPath);
    super._lookUp({ ...lookup, reload: lookup.reload && !isUnsaved });
  }

  /** Returns the callback for a lookup. It ignores an answer that was meant for an earlier parent context. */
  protected override _createReceiver({ force, cached }: Lookup, reads: boolean) {
    const parent = this.oContext ?? null;
    return (context?: Context | null) => {
      const isCurrent = parent === (this.oContext ?? null);
      if (isCurrent) this._setElementContext(context ?? null, force);
      if (!reads) return;
      const data = context ? context.getObject() : cached;
      this.oModel.callAfterUpdate(() => this.fireDataReceived(isCurrent ? { data } : undefined));
    };
  }
}
