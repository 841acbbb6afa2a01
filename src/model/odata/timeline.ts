import type { BatchRequestData, ODataRequest } from "../../platform/odata/types";

/** What is known about the age of one cached value. */
interface Stamp {
  /** The moment from which the value dates. Only a request that left then or later can replace it. */
  since: number;
  /** When the last confirmed save of the value left. */
  savedAt?: number;
  /** What that save wrote, until a later read takes its place. It stays with an ETag for as long as that holds. */
  saved?: { value: unknown };
  /** For an ETag: when the request left that first brought it. */
  from?: number;
}

/** Judges what one answer offers against what the model has learnt since its request left. */
export interface AnswerAge {
  /** Tells whether the entity was removed meanwhile. */
  predatesRemoval(key: string): boolean;
  /** Returns the value to keep for a property: the offered one, unless a newer one is known. */
  choose<Value>(key: string, name: string, offered: Value, held: Value): Value;
}

/** The name under which an entity's ETag is dated, beside its properties. */
export const ETAG = "__metadata";

/**
 * Dates requests and cached values, so that answers may arrive in any order. Of two reads, or of two saves, the one
 * that left later counts. A read counts against a save only if it left after the save was confirmed, or in its batch.
 */
export class Timeline {
  private _iNow = 0;
  private readonly _mDepartures = new WeakMap<ODataRequest, number>();
  private readonly _mStamps = new Map<string, Map<string, Stamp>>();
  /** For each entity, the ETags that no longer hold, and have no sure successor. */
  private readonly _mSpentETags = new Map<string, Set<string>>();
  /** For each entity, the ETag before the present one. */
  private readonly _mEarlierETags = new Map<string, string>();
  /** When each removal left, and when it was confirmed. */
  private readonly _mRemovals = new Map<string, { leftAt: number; confirmedAt: number }>();

  /** Returns a moment later than all before it. */
  tick(): number {
    return ++this._iNow;
  }

  /** Notes that a request leaves now, with its parts if it is a batch. */
  noteDeparture(request: ODataRequest): void {
    const now = this.tick();
    for (const leaving of [request, ...partsOf(request)]) this._mDepartures.set(leaving, now);
  }

  /**
   * Notes that the service has taken these values. Those that a later save has overtaken are ignored. What was known
   * before still holds if the save was checked against that state.
   */
  noteSave(request: ODataRequest, key: string, values: Record<string, unknown>, eTag?: string, isChecked = true): void {
    const savedAt = this._departureOf(request);
    const since = this.tick();
    const stamps = this._stampsOf(key);
    for (const [name, value] of Object.entries({ ...values, [ETAG]: eTag })) {
      const { savedAt: earlier = 0, from = savedAt } = stamps.get(name) ?? {};
      if (savedAt >= earlier) stamps.set(name, { since, savedAt, saved: { value }, from: isChecked ? from : since });
    }
  }

  /** Notes an ETag that was refused, or outdated by a save that was not checked or whose answer named no new one. */
  noteSpentETag(key: string, eTag: string | undefined): void {
    if (eTag) this._mSpentETags.set(key, new Set([...(this._mSpentETags.get(key) ?? []), eTag]));
  }

  noteEarlierETag(key: string, eTag: string): void {
    this._mEarlierETags.set(key, eTag);
  }

  getEarlierETag(key: string): string | undefined {
    return this._mEarlierETags.get(key);
  }

  isSpentETag(key: string, eTag: string): boolean {
    return !!this._mSpentETags.get(key)?.has(eTag);
  }

  noteRemoval(request: ODataRequest, key: string): void {
    this._mRemovals.set(key, { leftAt: this._departureOf(request), confirmedAt: this.tick() });
    this._mStamps.delete(key);
  }

  /** Notes that the service has made an entity, perhaps under the key of one that an earlier request removed. */
  noteCreation(request: ODataRequest, key: string): void {
    if (this._departureOf(request) >= (this._mRemovals.get(key)?.leftAt ?? 0)) this._mRemovals.delete(key);
  }

  isRemoved(key: string): boolean {
    return this._mRemovals.has(key);
  }

  /** Tells when the request left that a cached value came from. */
  dateOf(key: string, name: string): number {
    return this._mStamps.get(key)?.get(name)?.since ?? 0;
  }

  /** Tells whether a value was read under the entity's present ETag, or written since, so that the ETag vouches for it. */
  isVouchedFor(key: string, name: string): boolean {
    const stamps = this._mStamps.get(key);
    const { from = Infinity, saved, savedAt } = stamps?.get(ETAG) ?? {};
    // An ETag that was read while the value was being saved may stand for another value.
    if (stamps?.get(name)?.saved && !saved) return false;
    const date = this.dateOf(key, name);
    return date >= from || (!!saved && date === savedAt);
  }

  /** Dates the answer to a request. Data that comes without a request counts as new. */
  ageOf(request?: ODataRequest): AnswerAge {
    const departure = this._departureOf(request);
    return {
      predatesRemoval: (key) => departure < (this._mRemovals.get(key)?.confirmedAt ?? 0),
      choose: <Value>(key: string, name: string, offered: Value, held: Value) => {
        const stamps = this._stampsOf(key);
        const { since = 0, savedAt, saved, from = departure } = stamps.get(name) ?? {};
        if (departure >= since) {
          const kept = name === ETAG && saved?.value === offered ? saved : undefined;
          stamps.set(name, { since: departure, savedAt, saved: kept, from: offered === held ? from : departure });
          if (name === ETAG) this._mSpentETags.get(key)?.delete(String(offered));
          if (name === ETAG && held && held !== offered) this.noteEarlierETag(key, String(held));
        } else if (saved && departure === savedAt) saved.value = offered;
        else if (saved?.value !== undefined) {
          // What else the answer brings may be as old as its ETag.
          if (name === ETAG && !this.getEarlierETag(key)) this.noteEarlierETag(key, String(offered));
          return saved.value as Value;
        } else {
          if (saved && name === ETAG) this.noteSpentETag(key, String(offered));
          if (held !== undefined) return held;
        }
        return offered;
      },
    };
  }

  private _departureOf(request?: ODataRequest): number {
    return (request && this._mDepartures.get(request)) ?? this.tick();
  }

  private _stampsOf(key: string): Map<string, Stamp> {
    const stamps = this._mStamps.get(key) ?? new Map<string, Stamp>();
    this._mStamps.set(key, stamps);
    return stamps;
  }
}

/** Lists the requests inside a batch; none for any other request. */
export function partsOf<Request extends ODataRequest>({ data }: Request): Request[] {
  const parts = (data as Partial<BatchRequestData<Request>> | undefined)?.__batchRequests ?? [];
  return parts.flatMap((part) => ("__changeRequests" in part ? part.__changeRequests : part));
}
