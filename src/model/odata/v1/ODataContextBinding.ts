import { declareClass, published } from "../../../base/classes";
import type Context from "../../Context";
import { type Lookup, ServiceContextBinding } from "../serviceContextBinding";

/** Binds an element to one entity. */
@published
export default class ODataContextBinding extends declareClass(
  ServiceContextBinding,
  "qel.ui.model.odata.ODataContextBinding",
) {
  /** Counts the lookups, so that a slow answer can tell that it is no longer wanted. */
  private _iLookups = 0;
  /** A forced lookup is open. If another takes its place, that one fires the "change" which the control waits for. */
  private _bOwesChange = false;

  protected override _createReceiver({ force }: Lookup, reads: boolean) {
    const lookup = ++this._iLookups;
    const isForced = (this._bOwesChange ||= !!force);
    return (context?: Context | null) => {
      if (lookup === this._iLookups) {
        this._bOwesChange = false;
        this._setElementContext(context ?? null, isForced);
      }
      if (reads) this.fireDataReceived();
    };
  }
}
