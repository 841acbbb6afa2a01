import { equal, isObject } from "../../kit/objects";
import type { BatchRequestData, Entry, ODataRequest } from "../../platform/odata/types";

/** What is known about one cached value, or about an entity's present ETag. */
interface Stamp {
  /** The moment from which the value dates. Only a request that left then or later can replace it. */
  since: number;
  /** When the last confirmed save of the value left. */
  savedAt?: number;
  /** What that save wrote, until a later read takes its place. */
  saved?: { value: unknown };
  /** What that save wrote, as long as the value is what the service has made of it. */
  origin?: { value: unknown };
  /** An ETag of the entity with which the property is known to have this value. */
  eTag?: string;
}

/** Judges what one answer offers against what the model has learnt since its request left. */
export interface AnswerAge {
  /** Tells whether the entity was removed meanwhile. */
  predatesRemoval(key: string): boolean;
  /** Returns the value to keep for a property: the offered one, unless a newer one is known. `eTag` came with it. */
  choose<Value>(key: string, name: string, offered: Value, held: Value, eTag?: string): Value;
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
   * Notes that the service has taken these values, and which ETag the entity got by that. Those that a later save has
   * overtaken are ignored; returns the names of the others. If the save was checked against an ETag, it has left the other
   * values of that state as they were.
   */
  noteSave(request: ODataRequest, key: string, values: Entry, eTag?: string, checked?: string): string[] {
    const savedAt = this._departureOf(request);
    const since = this.tick();
    const stamps = this._stampsOf(key);
    for (const stamp of eTag && checked ? stamps.values() : []) if (stamp.eTag === checked) stamp.eTag = eTag;
    const isLatest = (name: string) => savedAt >= (stamps.get(name)?.savedAt ?? 0);
    const latest = Object.entries({ ...values, [ETAG]: eTag }).filter(([name]) => isLatest(name));
    for (const [name, value] of latest) {
      stamps.set(name, { since, savedAt, saved: { value }, origin: { value }, eTag });
    }
    return latest.map(([name]) => name);
  }

  /** Notes an ETag that was refused, or outdated by a save that was not checked or whose answer named no new one. */
  noteSpentETag(key: string, eTag: string | undefined): void {
    if (eTag) this._mSpentETags.set(key, new Set([...(this._mSpentETags.get(key) ?? []), eTag]));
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

  /** Returns an ETag with which a property is known to have its cached value, if there is any. */
  eTagOf(key: string, name: string): string | undefined {
    return this._mStamps.get(key)?.get(name)?.eTag;
  }

  /** Returns what the model has saved for a property, if the service has made the present value of that. */
  originOf(key: string, name: string): { value: unknown } | undefined {
    return this._mStamps.get(key)?.get(name)?.origin;
  }

  /** Dates the answer to a request. Data that comes without a request counts as new. */
  ageOf(request?: ODataRequest): AnswerAge {
    const departure = this._departureOf(request);
    return {
      predatesRemoval: (key) => departure < (this._mRemovals.get(key)?.confirmedAt ?? 0),
      choose: <Value>(key: string, name: string, offered: Value, held: Value, eTag?: string) => {
        const stamps = this._stampsOf(key);
        const { since = 0, savedAt, saved, origin, eTag: known } = stamps.get(name) ?? {};
        if (departure >= since || (saved && departure === savedAt)) {
          const isSame = equal(offered, saved ? saved.value : held);
          const isKnown = known !== eTag && known && isSame;
          const isOwn = saved && (known ? known === eTag : isRespelt(saved.value, offered));
          // An older answer may confirm a value that the present ETag covers already.
          const kept = isKnown && (!eTag || known === stamps.get(ETAG)?.eTag) ? known : eTag;
          const isNews = departure >= since;
          stamps.set(name, {
            since: Math.max(since, departure),
            savedAt,
            saved: isNews ? undefined : { value: offered },
            origin: isSame || isOwn || departure === savedAt ? origin : undefined,
            eTag: kept,
          });
          if (isNews && name === ETAG) this._mSpentETags.get(key)?.delete(String(offered));
        } else if (saved?.value !== undefined) {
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

/** Tells whether a text differs only in capitals and blanks, which a service may change when it saves. */
function isRespelt(saved: unknown, present: unknown): boolean {
  const [left, right] = [saved, present].map((text) => String(text ?? "").replace(/\s/g, ""));
  return !isObject(saved) && left.toLowerCase() === right.toLowerCase();
}

/** Lists the requests inside a batch; none for any other request. */
export function partsOf<Request extends ODataRequest>({ data }: Request): Request[] {
  const parts = (data as Partial<BatchRequestData<Request>> | undefined)?.__batchRequests ?? [];
  return parts.flatMap((part) => ("__changeRequests" in part ? part.__changeRequests : part));
}
