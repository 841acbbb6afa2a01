import { deepCopy, equal, getOwn, isObject } from "../../../../kit/objects";
import type { Entry } from "../../../../platform/odata/types";
import { memberOf, segmentsOf } from "../../../paths";
import type { Cache } from "../../cache";
import { eTagForEdit, eTagForEdits, type GivenValue, valueAt } from "../../conflicts";
import type { EntityCache } from "../../entityCache";
import { keyOf } from "../../keys";
import type { Change, ChangeLedger } from "./ledger";

/** One write of a property. */
export interface Edit extends GivenValue {
  readonly madeAt: number;
}

/** A property of an entity, or of a complex value in it, to which the names lead. */
export interface EditTarget {
  key: string;
  names: string[];
}

interface PathReader {
  _getObject(path: string): unknown;
  _getEntry(key: string): Entry | undefined;
}

/** The model around the edits, whose readers see the edited copies in place of the cached entries. */
interface CopyHolder {
  mChangedEntities: EntityCache;
  _oSeen?: { value: unknown };
}

/** What the user has given to properties. A pending copy is its cached entry with these edits laid over it, oldest first. */
export class Edits {
  private readonly holder: CopyHolder;
  private readonly cache: Cache;
  private readonly ledger: ChangeLedger;
  private readonly byCopy = new WeakMap<Entry, readonly Edit[]>();

  constructor(holder: CopyHolder, cache: Cache, ledger: ChangeLedger) {
    this.holder = holder;
    this.cache = cache;
    this.ledger = ledger;
  }

  /** Returns the pending copy of an entity. */
  getCopy(key: string): Entry | undefined {
    return getOwn(this.holder.mChangedEntities, key);
  }

  of(key: string): readonly Edit[] {
    const copy = this.getCopy(key);
    return (copy && this.byCopy.get(copy)) ?? [];
  }

  /**
   * Describes an explicit write like edits. A removal replaces all the values by nothing. Where an edit hides what the
   * service has, the write replaces what that edit does.
   */
  describe(key: string, values: Entry, kind: Change["kind"], madeAt: number): Edit[] {
    const seen = deepCopy(this.cache.get(key) ?? {});
    for (const { names, base } of this.of(key)) write(seen, { names, value: base });
    return Object.entries(values).map(([name, value]) => {
      return { names: [name], value: kind === "removal" ? undefined : value, madeAt, base: seen[name] };
    });
  }

  /** Writes an edit to the pending copy of an entity, which it makes if there is none. */
  add(key: string, edit: Edit): void {
    const edits = this.of(key);
    const replaced = edits.find(({ names }) => equal(names, edit.names));
    const cached = this.cache.get(key);
    const { value: seen } = this.holder._oSeen ?? { value: valueAt(cached, edit.names) };
    const added = { ...edit, base: replaced ? replaced.base : seen, attempts: replaced?.attempts };
    const copy = this._copyOf(key);
    write(copy, added);
    if (copy.__metadata?.etag === this.cache.eTagOf(key)) {
      copy.__metadata = { ...copy.__metadata, etag: eTagForEdit(this.cache, key, cached, added) };
    }
    this.byCopy.set(copy, [...edits.filter((other) => other !== replaced), added]);
  }

  /** Makes a created entry that could not be saved a pending change, even if nobody has edited it. */
  keepCreated(key: string): void {
    if (this.cache.get(key)) this._copyOf(key);
  }

  /** Notes what a failed write has sent for properties that are still to be saved. */
  noteAttempt({ key, edits: sent = [] }: Change): void {
    for (const edit of this.of(key)) {
      const attempt = sent.find(({ names }) => equal(names, edit.names));
      if (attempt) edit.attempts = [...(edit.attempts ?? []), attempt.value];
    }
  }

  /** Ends the edits that are saved, and with the last one the pending copy. */
  drop(key: string, isSaved: (edit: Edit) => boolean): void {
    const copy = this.getCopy(key);
    const remaining = this.of(key).filter((edit) => !isSaved(edit));
    if (copy && remaining.length > 0) this.byCopy.set(copy, remaining);
    else delete this.holder.mChangedEntities[key];
  }

  /** Lets a pending copy follow its cached entry in all that was not edited. */
  follow(key: string): void {
    const [copy, cached] = [this.getCopy(key), this.cache.get(key)];
    if (!copy || !cached) return;
    const edits = this.of(key);
    const fresh = deepCopy(cached);
    for (const edit of edits) write(fresh, edit);
    const eTag = eTagForEdits(this.cache, key, cached, edits, copy.__metadata?.etag);
    if (eTag !== cached.__metadata?.etag) fresh.__metadata = { ...copy.__metadata, etag: eTag };
    this.byCopy.set((this.holder.mChangedEntities[key] = fresh), edits);
  }

  /**
   * Makes values that the model itself has saved the ones that the edits of these properties replace, those on their way
   * included.
   */
  rebase(key: string, saved: readonly string[]): void {
    const submitted = this.ledger.getChanges(key).flatMap((change) => change.edits ?? []);
    for (const edit of new Set([...this.of(key), ...submitted])) {
      if (saved.includes(edit.names[0])) edit.base = valueAt(this.cache.get(key), edit.names);
    }
    this.follow(key);
  }

  private _copyOf(key: string): Entry {
    return (this.holder.mChangedEntities[key] = this.getCopy(key) ?? deepCopy(this.cache.get(key) ?? {}));
  }
}

/** Returns the innermost entity on the way to a property, and the names that lead from it to that property. */
export function findEditTarget(reader: PathReader, path: string): EditTarget | undefined {
  const segments = segmentsOf(path);
  const objectAt = (depth: number) => reader._getObject(`/${segments.slice(0, depth).join("/")}`);
  if (segments.includes("__proto__") || !isObject(objectAt(segments.length - 1))) return undefined;

  for (let depth = segments.length - 1; depth > 0; depth--) {
    const key = keyOf(objectAt(depth));
    if (key && reader._getEntry(key)) return { key, names: segments.slice(depth) };
  }
  return undefined;
}

function write(entry: Entry, { names, value }: GivenValue): void {
  let holder = entry;
  for (const name of names.slice(0, -1)) {
    const member = memberOf(holder, name);
    holder = holder[name] = isObject(member) ? member : {};
  }
  holder[names[names.length - 1]] = value;
}
