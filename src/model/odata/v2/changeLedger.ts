import type { Entry } from "../../../platform/odata/types";
import type { ModelRequest } from "./requests";

/** One write of a property. The names lead to it from its entity. */
export interface Edit {
  names: string[];
  value: unknown;
}

/** A request that saves edits or a created entry, from its queuing until its outcome is known. */
export interface Change {
  readonly key: string;
  readonly request: ModelRequest;
  /** The entity as its payload has it, and how many edits it had seen by then. A placeholder has neither. */
  carried?: { values: Entry; editCount: number };
  /** The edits of a created entry whose POST is under way. They wait for the key that the service gives it. */
  readonly laterEdits: Edit[];
  /** A later change of the entity was saved first, so the answer to this one is out of date. */
  overtaken?: boolean;
}

/** Knows which request carries which edits, so that none is taken for saved too early and none is sent twice. */
export class ChangeLedger {
  private readonly _mEditCounts = new Map<string, number>();
  private readonly _mOpenChanges = new Map<string, Change[]>();
  private readonly _mByRequest = new WeakMap<ModelRequest, Change>();

  countEdit(key: string): void {
    this._mEditCounts.set(key, this._getEditCount(key) + 1);
  }

  /** Notes a queued request, or that it now carries the entity's present values. */
  open(key: string, request: ModelRequest, values?: Entry): void {
    let change = this._mByRequest.get(request);
    if (!change) {
      change = { key, request, laterEdits: [] };
      this._mByRequest.set(request, change);
      this._mOpenChanges.set(key, [...this.getChanges(key), change]);
    }
    change.carried = values && { values, editCount: this._getEditCount(key) };
  }

  /** Forgets a request that has an outcome. Answers nothing for one that was not noted here. */
  close(request: ModelRequest): Change | undefined {
    const change = this._mByRequest.get(request);
    if (!change) return undefined;
    this._mByRequest.delete(request);
    const others = this.getChanges(change.key).filter((other) => other !== change);
    if (others.length > 0) this._mOpenChanges.set(change.key, others);
    else this._mOpenChanges.delete(change.key);
    return change;
  }

  /** The open changes of an entity, oldest first. */
  getChanges(key: string): readonly Change[] {
    return this._mOpenChanges.get(key) ?? [];
  }

  /** The open POST of a created entry. There is never more than one. */
  getCreation(key: string): Change | undefined {
    return this.getChanges(key).find(({ request }) => request.context);
  }

  carriesAllEdits({ key, carried }: Change): boolean {
    return carried?.editCount === this._getEditCount(key);
  }

  /** Whether another request would only repeat one that is waiting for its answer. */
  isBeingSaved(key: string): boolean {
    const underWay = this.getChanges(key).filter(({ request }) => request._dequeued);
    return underWay.some((change) => change.request.context || this.carriesAllEdits(change));
  }

  private _getEditCount(key: string): number {
    return this._mEditCounts.get(key) ?? 0;
  }
}
