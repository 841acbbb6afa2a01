import { deepCopy, setOwn } from "../../../kit/objects";
import type { Entry } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import { memberOf } from "../../paths";
import { asLink } from "../entityCache";
import type ODataModel from "./ODataModel";

/** One call of `setProperty` whose value the service has not taken yet. */
export interface Edit {
  /** A property, followed by the way into it if it is complex. */
  names: string[];
  value: unknown;
  /** Stands for the latest `submitChanges` that is to save the edit. */
  submittedBy?: object;
  /** `resetChanges` came after the submit, so the edit is dropped if the service refuses it. */
  isWithdrawn?: boolean;
}

interface EditedEntry {
  /** Oldest first. */
  edits: Edit[];
  /** What the service holds for the edited properties. */
  saved: Map<string, unknown>;
  /** The ETag of the entry as the user saw it. The model's own saves advance it, and reads do not. */
  eTag?: string;
  /** A read has shown that somebody else changed the entity after the user saw it. */
  isOutdated?: boolean;
}

/** Keeps track of what `setProperty` has changed. The cache shows the edits, laid over the values of the service. */
export class Edits {
  private readonly _oModel: ODataModel;
  private readonly _mEntries = new Map<string, EditedEntry>();
  /** The ETags that the model's own saves have outdated, where the answer named no new one. */
  private readonly _mSpentETags = new Map<string, string | undefined>();

  constructor(model: ODataModel) {
    this._oModel = model;
  }

  /** Lists the keys of the entries with edits that nobody has submitted. */
  listUnsubmitted(): string[] {
    return [...this._mEntries.keys()].filter((key) => this.of(key).some((edit) => !edit.submittedBy));
  }

  of(key: string): Edit[] {
    return this._mEntries.get(key)?.edits ?? [];
  }

  /** Returns the ETag on which the edits of an entry are based. */
  eTagOf(key: string): string | undefined {
    return this._mEntries.get(key)?.eTag ?? this._cachedETagOf(key);
  }

  /**
   * Records an edit. The names lead over references and complex values. Returns false when the cache ends before the
   * last.
   */
  set(key: string, names: string[], value: unknown): boolean {
    const [name, ...inner] = names;
    const entry = this._oModel._getEntry(key);
    if (!entry || !name || name.startsWith("__")) return false;

    const current = memberOf(entry, name);
    const { __ref, __list, __deferred } = asLink(current);
    if (__ref) return this.set(__ref, inner, value);
    if (__list || __deferred) return false;
    if (inner.length > 0 && !isEntry(inner.slice(0, -1).reduce(memberOf, current))) return false;

    const isReplaced = (edit: Edit) => !edit.submittedBy && edit.names.join("/") === names.join("/");
    this._replace(key, [...this.of(key).filter((edit) => !isReplaced(edit)), { names, value }]);
    return true;
  }

  /** Returns what the edited properties of an entry would hold with only these edits. An emptied property is null. */
  valuesWith(key: string, edits: readonly Edit[]): Entry {
    const values = Object.fromEntries(this._mEntries.get(key)?.saved ?? []);
    for (const { names, value } of edits) applyEdit(values, names, value ?? null);
    return deepCopy(values);
  }

  /** Tells whether the edits of an entry rest on an ETag that the model's own save has outdated. */
  hasSpentETag(key: string): boolean {
    const spent = this._mSpentETags.get(key);
    return !!spent && spent === this.eTagOf(key);
  }

  /** Runs an action that brings values of the service into the cache, and keeps the edits on top of them. */
  preserveDuring<Result>(action: () => Result): Result {
    for (const key of this._mEntries.keys()) this._lift(key);
    const result = action();
    for (const [key, edited] of this._mEntries) {
      this._lay(key, edited);
      const eTag = this._cachedETagOf(key);
      if (!edited.eTag || edited.eTag === this._mSpentETags.get(key)) edited.eTag = eTag;
      if (eTag && eTag !== edited.eTag && !this._oModel._oWrites.isRunning(key)) edited.isOutdated = true;
    }
    return result;
  }

  /**
   * Bases the edits of an entry on the outcome of the model's own save, so that this does not count as a conflict.
   * If the answer had no ETag, the next read tells it.
   */
  followOwnSave(key: string, sentETag: string | undefined, answeredETag: string | undefined): void {
    if (!answeredETag) this._mSpentETags.set(key, sentETag);
    const edited = this._mEntries.get(key);
    if (!edited || (edited.isOutdated && sentETag !== edited.eTag)) return;
    edited.eTag = answeredETag && this._cachedETagOf(key);
    edited.isOutdated = false;
  }

  /** Ends edits that are saved, or overwritten by a later request. The cache shows the service's values again. */
  drop(key: string, ended: readonly Edit[]): void {
    this._replace(
      key,
      this.of(key).filter((edit) => !ended.includes(edit)),
    );
  }

  /** Makes the edits of a submit that failed unsent again. */
  takeBack(key: string, submit: object): void {
    for (const edit of this.of(key)) if (edit.submittedBy === submit) edit.submittedBy = undefined;
    this.drop(
      key,
      this.of(key).filter((edit) => edit.isWithdrawn && !edit.submittedBy),
    );
  }

  /** Hands the edits of a created entry to the entity that the service has made of it. */
  move(from: string, to: string): void {
    this._replace(to, [...this.of(from), ...this.of(to)]);
    this._replace(from, []);
  }

  /** Drops the unsent edits. What is submitted already goes on. */
  reset(): void {
    for (const [key, { edits }] of this._mEntries) {
      this._oModel.oMessageParser._withdrawRefusals(key);
      for (const edit of edits) edit.isWithdrawn = true;
      this._replace(
        key,
        edits.filter((edit) => edit.submittedBy),
      );
    }
  }

  forget(key: string): void {
    this._replace(key, []);
  }

  private _replace(key: string, edits: Edit[]): void {
    const edited = this._mEntries.get(key) ?? { edits, saved: new Map(), eTag: this._cachedETagOf(key) };
    this._lift(key);
    edited.edits = edits;
    this._lay(key, edited);
    if (edits.length > 0) this._mEntries.set(key, edited);
    else this._mEntries.delete(key);

    const isPending = (other: string) => this.of(other).some((edit) => !edit.isWithdrawn);
    this._oModel.sChangeKey = isPending(key) ? key : ([...this._mEntries.keys()].findLast(isPending) ?? null);
  }

  /** Puts the service's values back into the cached entry. */
  private _lift(key: string): void {
    const entry = this._oModel._getEntry(key);
    if (entry) for (const [name, value] of this._mEntries.get(key)?.saved ?? []) setOwn(entry, name, value);
  }

  /** Notes the service's values of the cached entry, and writes the edits over them. */
  private _lay(key: string, edited: EditedEntry): void {
    const entry = this._oModel._getEntry(key);
    if (!entry) return;
    edited.saved = new Map(edited.edits.map(({ names: [name] }) => [name, memberOf(entry, name)]));
    for (const { names, value } of edited.edits) applyEdit(entry, names, value);
  }

  private _cachedETagOf(key: string): string | undefined {
    return this._oModel._getEntry(key)?.__metadata?.etag;
  }
}

/** Writes a value into an entry. The complex values on the way are replaced by copies. */
function applyEdit(entry: Entry, [name, ...inner]: string[], value: unknown): void {
  if (inner.length === 0) return setOwn(entry, name, value);
  const complex = memberOf(entry, name);
  const copy = isEntry(complex) ? { ...complex } : {};
  applyEdit(copy, inner, value);
  setOwn(entry, name, copy);
}
