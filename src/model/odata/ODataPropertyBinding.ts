import { declareClass, published } from "../../base/classes";
import { deepCopy, equal } from "../../kit/objects";
import type Context from "../Context";
import { HeldValueBinding, type WritableModel } from "../heldValueBinding";
import { memberOf } from "../paths";
import type ODataMetadata from "./ODataMetadata";

/** What the binding needs of an OData model of either generation. */
export interface ODataPropertySource extends WritableModel {
  oMetadata?: ODataMetadata | null;
  _getObject(path?: string, context?: Context | null): unknown;
  _oSeen?: { value: unknown };
}

/** Binds one value in the cache of an OData model. */
@published
export default class ODataPropertyBinding extends declareClass(
  HeldValueBinding<ODataPropertySource>,
  "qel.ui.model.odata.ODataPropertyBinding",
) {
  /** A copy of the entry that was last reported. The cache changes entries in place, so `oValue` shows no difference. */
  private _oReportedEntry: unknown = isEntity(this.oValue) ? deepCopy(this.oValue) : undefined;

  /** Starts the binding. Does nothing before the metadata is loaded; the model then calls it again. */
  override initialize(): this {
    if (this.oModel.oMetadata?.isLoaded()) this.checkUpdate(true);
    return this;
  }

  override checkUpdate(force?: boolean): void {
    const value = this._getValue();
    const hasEntryChanged = isEntity(value) && !equal(value, this._oReportedEntry);
    if (hasEntryChanged) this._oReportedEntry = deepCopy(value);
    super.checkUpdate(force || hasEntryChanged);
  }

  /** Lets the model know over which value the user has typed, so that a later one counts as a conflict. */
  override setValue(value: unknown): void {
    this.oModel._oSeen = this._oSeen;
    try {
      super.setValue(value);
    } finally {
      this.oModel._oSeen = undefined;
    }
  }

  override _getValue(): unknown {
    return this.oModel._getObject(this.sPath, this.oContext);
  }
}

function isEntity(value: unknown): boolean {
  return !!memberOf(value, "__metadata");
}
