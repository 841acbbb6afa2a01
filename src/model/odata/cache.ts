import { deepCopy, equal, getOwn } from "../../kit/objects";
import type { Entry, ODataRequest } from "../../platform/odata/types";
import { isExactType, isSameNumber } from "../../platform/odata/values";
import { memberOf } from "../paths";
import { type EntityCache, importData } from "./entityCache";
import type { NameSet } from "./keys";
import type ODataMetadata from "./ODataMetadata";
import { ETAG, Timeline } from "./timeline";

/** The model around the cache, which may replace its data, and follows what is imported with its edits. */
interface CacheOwner {
  oData: EntityCache;
  readonly oMetadata: ODataMetadata;
  _importData(data: unknown, importedKeys?: NameSet, request?: ODataRequest): unknown;
}

/** An ETag that no entity has, for a value that was never seen with one. */
export const NO_STATE = 'W/""';

/** What the service has said: each entity once, without any edits, and how far its values and its ETag hold. */
export class Cache {
  /** The paths that were read for a binding, and at which the service has nothing. */
  readonly missingPaths = new Set<string>();
  /** The service has refused a write because it named no ETag. */
  requiresETags = false;
  private readonly _oOwner: CacheOwner;
  private readonly _oTimeline: Timeline;

  constructor(owner: CacheOwner, timeline: Timeline) {
    this._oOwner = owner;
    this._oTimeline = timeline;
  }

  get(key: string): Entry | undefined {
    return getOwn(this._oOwner.oData, key);
  }

  eTagOf(key: string): string | undefined {
    return this.get(key)?.__metadata?.etag;
  }

  /**
   * Tells whether a property still has a value that was given to it or seen in it. The service may have changed what the
   * model has saved: 17.5 to "17.50", or "tea " to "TEA".
   */
  isStill(key: string, names: readonly string[], known: unknown, present: unknown): boolean {
    const [name, ...inner] = names;
    const origin = this._oTimeline.originOf(key, name);
    if (equal(known, present) || (origin && equal(known, inner.reduce(memberOf, origin.value)))) return true;
    const { oMetadata } = this._oOwner;
    const property = oMetadata._getPropertyMetadata(oMetadata._getEntityTypeByPath(`/${key}`), names.join("/"));
    return isExactType(property?.type) && isSameNumber(known, present);
  }

  /** Tells whether a property is known to have its cached value in the entity's present state, so that the ETag covers it. */
  isCovered(key: string, name: string): boolean {
    const present = this.eTagOf(key);
    return !!present && !this.isSpent(key, present) && this._oTimeline.eTagOf(key, name) === present;
  }

  /** Returns an ETag with which the service takes new values only if these properties still have their cached ones. */
  eTagBehind(key: string, names: readonly string[]): string | undefined {
    const present = this.eTagOf(key);
    const uncovered = names.find((name) => this.get(key)?.[name] !== undefined && !this.isCovered(key, name));
    if (!present || uncovered === undefined) return present;
    return this._oTimeline.eTagOf(key, uncovered) ?? (this.isSpent(key, present) ? present : NO_STATE);
  }

  /** Tells whether an ETag no longer holds, without it being clear in which state the entity is now. */
  isSpent(key: string, eTag: string): boolean {
    return eTag === NO_STATE || this._oTimeline.isSpentETag(key, eTag);
  }

  /** Tells whether the model has removed the entity from the service. */
  isRemoved(key: string): boolean {
    return this._oTimeline.isRemoved(key);
  }

  /** Takes an answer in, which replaces nothing that is newer. Data without a request counts as new. */
  take(data: unknown, imported: NameSet, request?: ODataRequest): string | string[] | undefined {
    return importData(data, { cache: this._oOwner.oData, imported, age: this._oTimeline.ageOf(request) });
  }

  /**
   * Takes in what a successful request has written to an entity, with the ETag of the answer. `checked` is the ETag that
   * the request was made over. Returns the names of the properties to which no later request has written.
   */
  takeSaved(request: ODataRequest, key: string, values: Entry, eTag?: string, checked?: string): string[] {
    const metadata = this.get(key)?.__metadata;
    const isChecked = !!checked && checked !== "*";
    const latest = this._oTimeline.noteSave(request, key, deepCopy(values), eTag, isChecked ? checked : undefined);
    for (const outdated of eTag && isChecked ? [] : [metadata?.etag, checked]) {
      if (outdated !== eTag) this._oTimeline.noteSpentETag(key, outdated);
    }
    const entry = { ...deepCopy(values), __metadata: { ...metadata, etag: eTag } };
    if (metadata) this._oOwner._importData(entry, {}, request);
    return latest;
  }

  /** Takes in an ETag that has come as a header, unless a newer one is known. */
  takeETag(request: ODataRequest, key: string, eTag: string): void {
    const metadata = this.get(key)?.__metadata;
    if (metadata) metadata.etag = this._oTimeline.ageOf(request).choose(key, ETAG, eTag, metadata.etag, eTag);
  }

  /** Takes in that the service has refused a save for its ETag, so that the entity is read before the next one. */
  takeConflict(key: string, eTag: string | undefined): void {
    this._oTimeline.noteSpentETag(key, eTag);
  }

  takeCreation(request: ODataRequest, key: string): void {
    this._oTimeline.noteCreation(request, key);
  }

  takeRemoval(request: ODataRequest, key: string): void {
    this._oTimeline.noteRemoval(request, key);
  }
}
