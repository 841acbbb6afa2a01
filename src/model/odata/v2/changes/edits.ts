import { deepCopy, equal, getOwn, isObject } from "../../../../kit/objects";
import type { Entry } from "../../../../platform/odata/types";
import { memberOf } from "../../../paths";
import type { Cache } from "../../cache";
import { compareWithService, type GivenValue, valueAt } from "../../conflicts";
import type { EntityCache } from "../../entityCache";
import type { Change, ChangeLedger } from "./ledger";

/** One write of a property. */
export interface Edit extends GivenValue {
  readonly madeAt: number;
}

/** The model around the edits, whose readers see the edited copies in place of the cached entries. */
interface CopyHolder {
  mChangedEntities: EntityCache;
}

/** What the user has given to properties. A pending copy is its cached entry with these edits laid over it, oldest first. */
export class Edits {
  private readonly _oHolder: CopyHolder;
  private readonly _oCache: Cache;
  private readonly _oLedger: ChangeLedger;
  private readonly _mByCopy = new WeakMap<Entry, readonly Edit[]>();

  constructor(holder: CopyHolder, cache: Cache, ledger: ChangeLedger) {
    this._oHolder = holder;
    this._oCache = cache;
    this._oLedger = ledger;
  }

  /** Returns the pending copy of an entity. */
  getCopy(key: string): Entry | undefined {
    return getOwn(this._oHolder.mChangedEntities, key);
  }

  of(key: string): readonly Edit[] {
    const copy = this.getCopy(key);
    return (copy && this._mByCopy.get(copy)) ?? [];
  }

  /**
   * Describes an explicit write like edits. A removal replaces all the values by nothing. Where an edit hides what the
   * service has, the write replaces what that edit does.
   */
  describe(key: string, values: Entry, kind: Change["kind"], madeAt: number): Edit[] {
    const seen = deepCopy(this._oCache.get(key) ?? {});
    for (const { names, base } of this.of(key)) write(seen, { names, value: base });
    return Object.entries(values).map(([name, value]) => {
      return { names: [name], value: kind === "removal" ? undefined : value, madeAt, base: seen[name] };
    });
  }

  /** Writes an edit to the pending copy of an entity, which it makes if there is none. */
  add(key: string, edit: Edit): void {
    const edits = this.of(key);
    const replaced = edits.find(({ names }) => equal(names, edit.names));
    const added = { ...edit, base: replaced ? replaced.base : valueAt(this._oCache.get(key), edit.names) };
    const copy = this._copyOf(key);
    write(copy, added);
    if (copy.__metadata?.etag === this._oCache.eTagOf(key)) {
      copy.__metadata = { ...copy.__metadata, etag: this._oCache.eTagBehind(key, edit.names.slice(0, 1)) };
    }
    this._mByCopy.set(copy, [...edits.filter((other) => other !== replaced), added]);
  }

  /** Makes a created entry that could not be saved a pending change, even if nobody has edited it. */
  keepCreated(key: string): void {
    if (this._oCache.get(key)) this._copyOf(key);
  }

  /** Ends the edits that are saved, and with the last one the pending copy. */
  drop(key: string, isSaved: (edit: Edit) => boolean): void {
    const copy = this.getCopy(key);
    const remaining = this.of(key).filter((edit) => !isSaved(edit));
    if (copy && remaining.length > 0) this._mByCopy.set(copy, remaining);
    else delete this._oHolder.mChangedEntities[key];
  }

  /**
   * Lets a pending copy follow its cached entry in all that was not edited. It takes the new ETag over only if the edits
   * hold for that state too. Else it keeps the one over which they were made, and the service will report the conflict.
   */
  follow(key: string): void {
    const [copy, cached] = [this.getCopy(key), this._oCache.get(key)];
    if (!copy || !cached) return;
    const edits = this.of(key);
    const fresh = deepCopy(cached);
    for (const edit of edits) write(fresh, edit);
    if (compareWithService(this._oCache, key, cached, edits) !== "unchanged") fresh.__metadata = copy.__metadata;
    this._mByCopy.set((this._oHolder.mChangedEntities[key] = fresh), edits);
  }

  /**
   * Makes values that the model itself has saved the ones that the edits of these properties replace, those on their way
   * included.
   */
  rebase(key: string, saved: readonly string[]): void {
    const submitted = this._oLedger.getChanges(key).flatMap((change) => change.edits ?? []);
    for (const edit of new Set([...this.of(key), ...submitted])) {
      if (saved.includes(edit.names[0])) edit.base = valueAt(this._oCache.get(key), edit.names);
    }
    this.follow(key);
  }

  private _copyOf(key: string): Entry {
    return (this._oHolder.mChangedEntities[key] = this.getCopy(key) ?? deepCopy(this._oCache.get(key) ?? {}));
  }
}

function write(entry: Entry, { names, value }: GivenValue): void {
  let holder = entry;
  for (const name of names.slice(0, -1)) {
    const member = memberOf(holder, name);
    holder = holder[name] = isObject(member) ? member : {};
  }
  holder[names[names.length - 1]] = value;
}
