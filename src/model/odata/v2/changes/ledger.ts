import type { Entry, SuccessCallback } from "../../../../platform/odata/types";
import type Context from "../../../Context";
import type { Edit } from "./edits";
import type { FailureCallback, ModelRequest } from "../transport/requests";

/** A write to one entity, from the call that asks for it until its outcome is known. */
export interface Change {
  key: string;
  /** "edits" saves two-way changes or a created entry; the others stand for `update` and `remove`. */
  readonly kind: "edits" | "update" | "removal";
  /** Missing until the operation has queued it. */
  request?: ModelRequest;
  /** When its values were given. It supersedes the edits before that moment. */
  madeAt: number;
  /** What it writes. A placeholder has nothing yet. */
  values?: Entry;
  /** What the writes that left after it, before its answer, have written. */
  laterValues?: Entry;
  /** What its user or caller has given, and over which values. Missing if the caller has chosen the ETag. */
  edits?: readonly Edit[];
  /** The version of the entity that it builds on. */
  eTag?: string;
  /** When it left: never while it is queued, and infinitely late while it waits for its turn. */
  leftAt?: number;
  /** Resolves when the change is closed. */
  readonly closed: Promise<void>;
}

export type ChangeDetails = Omit<Change, "closed" | "request">;

/** What `createEntry` was told about the POST of its entry, which holds for every attempt. */
export interface CreationOrder extends Pick<ModelRequest, "requestUri" | "headers"> {
  batchGroupId?: string;
  changeSetId?: string;
  success?: SuccessCallback;
  error?: FailureCallback;
  /** A reset has cancelled the creation, until the next edit. */
  isGivenUp?: boolean;
}

/** Knows the open writes of each entity, so that none is sent twice, out of turn, or taken for saved too early. */
export class ChangeLedger {
  readonly orders = new WeakMap<Context, CreationOrder>();
  /** The entities whose last change the service has refused. */
  readonly refusedKeys = new Set<string>();
  private readonly byKey = new Map<string, Change[]>();
  private readonly byRequest = new WeakMap<ModelRequest, Change>();
  private readonly resolvers = new WeakMap<Change, () => void>();

  open(details: ChangeDetails): Change {
    let resolve!: () => void;
    const change = { ...details, closed: new Promise<void>((settle) => (resolve = settle)) };
    this.resolvers.set(change, resolve);
    this._file(change);
    return change;
  }

  attach(change: Change, request: ModelRequest): void {
    change.request = request;
    this.byRequest.set(request, change);
  }

  /** Finds the open change that a request carries. */
  find(request: ModelRequest): Change | undefined {
    return this.byRequest.get(request);
  }

  close(change: Change): void {
    if (change.request) this.byRequest.delete(change.request);
    this._unfile(change);
    this.resolvers.get(change)?.();
  }

  /** Files a change of a created entry under the key that the service has given to that. */
  move(change: Change, key: string): void {
    this._unfile(change);
    change.key = key;
    this._file(change);
  }

  /** Returns the open changes of an entity, oldest first. */
  getChanges(key: string): readonly Change[] {
    return this.byKey.get(key) ?? [];
  }

  /** Returns the open changes of an entity that are going to reach the service, or have done so. */
  getWrites(key: string): Change[] {
    return this.getChanges(key).filter((change) => !isPlaceholder(change) && !change.request?._aborted);
  }

  hasWritesUnderWay(): boolean {
    return [...this.byKey.values()].some((changes) => changes.some(isUnderWay));
  }

  private _file(change: Change): void {
    this.byKey.set(change.key, [...this.getChanges(change.key), change]);
  }

  private _unfile(change: Change): void {
    const others = this.getChanges(change.key).filter((other) => other !== change);
    if (others.length > 0) this.byKey.set(change.key, others);
    else this.byKey.delete(change.key);
  }
}

/** Names the properties that a change was made for. The edits of an entity leave with its other values. */
export function givenNamesOf({ kind, values = {}, edits = [] }: Change): string[] {
  return kind === "edits" ? edits.map(({ names }) => names[0]) : Object.keys(values);
}

/** Tells whether a change only keeps an entity's place in a deferred group. */
export function isPlaceholder({ kind, values, request }: Change): boolean {
  return kind === "edits" && !values && !request?.context;
}

/** Tells whether a change has left its queue and can no longer be withdrawn. */
export function isUnderWay({ request }: Change): boolean {
  return !!request?._dequeuedAt;
}

/** Tells whether the change, once saved, leaves nothing of the edit to save. */
export function covers({ kind, madeAt, values }: Change, edit: Edit): boolean {
  return kind === "removal" || (edit.madeAt < madeAt && !!values && Object.hasOwn(values, edit.names[0]));
}
