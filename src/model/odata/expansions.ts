import { lastSegmentOf, memberOf } from "../paths";
import { asLink } from "./entityCache";
import { keyOf, type NameSet } from "./keys";
import type { ServiceModel } from "./serviceModel";

/** Tells whether a collection that came expanded may have gained or lost members since it was read. */
export class Expansions {
  private readonly _oModel: ServiceModel;
  /** When an entity of each type was last created or changed. */
  private readonly _mChangedAt = new Map<string | undefined, number>();
  private _iRefreshedAt = 0;

  constructor(model: ServiceModel) {
    this._oModel = model;
  }

  /** Notes which collections a refresh outdates: all of them if neither set is given. */
  outdate(changedEntities?: NameSet, entityTypes?: NameSet): void {
    const now = this._oModel._oTimeline.tick();
    if (!changedEntities && !entityTypes) this._iRefreshedAt = now;
    for (const key of Object.keys(changedEntities ?? {})) {
      // The lists leave out a removed entity by themselves.
      if (!this._oModel._isRemoved(key)) this._mChangedAt.set(this._typeAt(`/${key}`), now);
    }
    for (const type of Object.keys(entityTypes ?? {})) this._mChangedAt.set(type, now);
  }

  /** Tells whether the keys that the cache holds at a path are the whole collection as it is now. */
  isComplete(path: string): boolean {
    const name = lastSegmentOf(path);
    const entry = this._oModel._getObject(path.slice(0, -name.length));
    if (asLink(memberOf(entry, name)).__partial) return false;
    const parent = keyOf(entry);
    const changedAt = Math.max(this._iRefreshedAt, this._mChangedAt.get(this._typeAt(path)) ?? 0);
    return !parent || this._oModel._oTimeline.dateOf(parent, name) >= changedAt;
  }

  private _typeAt(path: string): string | undefined {
    const { oMetadata: metadata } = this._oModel;
    return metadata.isLoaded() ? metadata._getEntityTypeByPath(path)?.entityType : undefined;
  }
}
