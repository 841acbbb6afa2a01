// Some services answer a save without the new ETag. Without batches, only the reload that follows brings it, and a
// further save that left before that would be refused as a conflict with the user's own.

import { deepCopy, equal, getOwn } from "../../../kit/objects";
import type { Entry } from "../../../platform/odata/types";
import type { Change } from "./changeLedger";
import type ODataModel from "./ODataModel";
import { passOnETag } from "./turns";

export class SpentETags {
  private readonly _oModel: ODataModel;
  /** For each entity, the ETag that such a save has outdated, and the values that it has left. */
  private readonly _mSaves = new Map<string, { eTag: string; saved: Entry }>();
  private readonly _oReads = new Set<Promise<void>>();

  constructor(model: ODataModel) {
    this._oModel = model;
  }

  /** Notes that a save has outdated its ETag without naming the new one. */
  add({ key, eTag }: Change): void {
    const cached = getOwn(this._oModel.oData, key);
    if (eTag && cached) this._mSaves.set(key, { eTag, saved: deepCopy(cached) });
  }

  /** Notes that a binding reads, which may bring an ETag. Returns the function to call when the read has ended. */
  beginRead(): () => void {
    let resolve!: () => void;
    const read = new Promise<void>((settle) => (resolve = settle));
    this._oReads.add(read);
    return () => {
      this._oReads.delete(read);
      resolve();
    };
  }

  /** Moves a save of edits from a spent ETag to the reloaded one. Returns a promise if it has to wait for that. */
  renew(change: Change): Promise<void> | undefined {
    const last = this._mSaves.get(change.key);
    if (change.kind !== "edits" || !last || change.eTag !== last.eTag) return undefined;
    const cached = getOwn(this._oModel.oData, change.key);
    if (cached && cached.__metadata?.etag !== last.eTag) this._rebase(change, last.saved, cached);
    else if (this._oReads.size > 0) return Promise.race(this._oReads).then(() => this.renew(change));
    return undefined;
  }

  /** Takes over the reloaded ETag and unedited values, unless somebody else has changed an edited property. */
  private _rebase(change: Change, saved: Entry, reloaded: Entry): void {
    const { request, values = {}, edits = [] } = change;
    const edited = edits.map(({ names }) => names[0]);
    if (!request || edited.some((name) => !equal(saved[name], reloaded[name]))) return;
    for (const name of Object.keys(values)) if (!edited.includes(name)) values[name] = deepCopy(reloaded[name]);
    const { type, etag } = reloaded.__metadata ?? {};
    request.data = { __metadata: { type, etag }, ...values };
    passOnETag(this._oModel, { ...change }, etag);
  }
}
