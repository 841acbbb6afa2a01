import { declareClass, published } from "../../base/classes";
import type Context from "../Context";
import { HeldValueBinding, type WritableModel } from "../heldValueBinding";
import type ODataMetadata from "./ODataMetadata";

/** What the binding needs of an OData model of either generation. */
export interface ODataPropertySource extends WritableModel {
  oMetadata?: ODataMetadata | null;
  _getObject(path?: string, context?: Context | null): unknown;
}

/** Binds one value in the cache of an OData model. */
@published
export default class ODataPropertyBinding extends declareClass(
  HeldValueBinding<ODataPropertySource>,
  "qel.ui.model.odata.ODataPropertyBinding",
) {
  /** Does nothing before the metadata is loaded; the model then initialises all its bindings. */
  override initialize(): this {
    if (this.oModel.oMetadata?.isLoaded()) this.checkUpdate(true);
    return this;
  }

  override _getValue(): unknown {
    return this.oModel._getObject(this.sPath, this.oContext);
  }
}
