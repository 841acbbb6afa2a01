import { declareClass, published } from "../../../base/classes";
import type Context from "../../Context";
import { type Lookup, ServiceContextBinding } from "../serviceContextBinding";
import type ODataModel from "./ODataModel";

/** Binds an element to one entity. It requests nothing and fires nothing before the metadata is loaded. */
@published
export default class ODataContextBinding extends declareClass(
  ServiceContextBinding,
  "qel.ui.model.odata.v2.ODataContextBinding",
) {
  declare oModel: ODataModel;

  protected override _lookUp(lookup: Lookup): void {
    if (this.oModel.oMetadata.isLoaded()) super._lookUp(lookup);
  }

  /** An answer for an earlier parent context is dropped. */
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
