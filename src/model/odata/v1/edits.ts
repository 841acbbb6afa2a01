import { deepCopy, equal, setOwn } from "../../../kit/objects";
import type { Entry } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import { memberOf } from "../../paths";
import {
  compareWithService,
  eTagForEdit,
  eTagForEdits,
  type GivenValue,
  isRefusalUnexplained,
  valueAt,
} from "../conflicts";
import { asLink } from "../entityCache";
import type ODataModel from "./ODataModel";

/** One call of `setProperty` whose value the service has not taken yet. */
export interface Edit extends GivenValue {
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
  /** The ETag of the state that the edits were made over, or of a later one in which their properties are the same. */
  eTag?: string;
}

/** Keeps track of what `setProperty` has changed. The cache shows the edits, laid over the values of the service. */
export class Edits {
  private readonly _oModel: ODataModel;
  private readonly _mEntries = new Map<string, EditedEntry>();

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

    const earlier = this.of(key).findLast((edit) => edit.names.join("/") === names.join("/"));
    const saved = this._getSaved(key);
    const { value: seen } = this._oModel._oSeen ?? { value: valueAt(saved, names) };
    const added = { names, value, base: earlier ? earlier.base : seen };
    const others = this.of(key).filter((edit) => edit !== earlier || edit.submittedBy);
    this._replace(key, [...others, added]);
    const edited = this._mEntries.get(key);
    if (edited && edited.eTag === this._cachedETagOf(key))
      edited.eTag = eTagForEdit(this._oModel._oCache, key, saved, added);
    this._oModel.oMessageParser._withdrawRefusals(key, ...names);
    return true;
  }

  /** Takes back the edit that has replaced this value of a property, unless it is submitted. Tells whether it did. */
  withdraw(key: string, names: string[], value: unknown): boolean {
    const [name, ...inner] = names;
    const { __ref } = asLink(memberOf(this._oModel._getEntry(key), name));
    if (__ref) return this.withdraw(__ref, inner, value);
    const edit = this.of(key).findLast((each) => each.names.join("/") === names.join("/"));
    if (!edit || edit.submittedBy || !equal(edit.base, value)) return false;
    this.drop(key, [edit]);
    return true;
  }

  /** Returns what the edited properties of an entry would hold with only these edits. An emptied property is null. */
  valuesWith(key: string, edits: readonly Edit[]): Entry {
    const values = Object.fromEntries(this._mEntries.get(key)?.saved ?? []);
    for (const { names, value } of edits) applyEdit(values, names, value ?? null);
    return deepCopy(values);
  }

  /** Tells whether the cache knows too little to say if the edits of an entry would undo somebody else's. */
  isUncertain(key: string): boolean {
    const present = this._cachedETagOf(key);
    return !!present && (this._oModel._oCache.isSpent(key, present) || this._compare(key) === "unknown");
  }

  /** Runs an action that brings values of the service into the cache, and keeps the edits on top of them. */
  preserveDuring<Result>(action: () => Result): Result {
    for (const key of this._mEntries.keys()) this._lift(key);
    const result = action();
    for (const [key, edited] of this._mEntries) {
      this._lay(key, edited);
      this._followETag(key);
    }
    return result;
  }

  /** Bases the edits of these properties on what the model itself has saved, so that this does not count as a conflict. */
  followOwnSave(key: string, names: readonly string[]): void {
    for (const edit of this.of(key)) {
      if (names.includes(edit.names[0])) edit.base = valueAt(this._getSaved(key), edit.names);
    }
    this._followETag(key);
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
    this._dropWithdrawn(key);
  }

  /** Hands the edits of a created entry to the entity that the service has made of it. */
  move(from: string, to: string): void {
    const edits = [...this.of(from), ...this.of(to)];
    this._replace(to, edits);
    this._replace(from, []);
    this.followOwnSave(
      to,
      edits.map(({ names }) => names[0]),
    );
  }

  /** Drops the unsent edits. What is submitted already goes on. */
  reset(): void {
    for (const [key, { edits }] of this._mEntries) {
      this._oModel.oMessageParser._withdrawRefusals(key);
      this._oModel._oWrites.refusedKeys.delete(key);
      for (const edit of edits) edit.isWithdrawn = true;
      this._dropWithdrawn(key);
    }
  }

  private _dropWithdrawn(key: string): void {
    const model = this._oModel;
    const withdrawn = this.of(key).filter((edit) => edit.isWithdrawn && !edit.submittedBy);
    const isOutdated = isRefusalUnexplained(model._oCache, key, this.eTagOf(key), withdrawn);
    this.drop(key, withdrawn);
    if (isOutdated) model._loadData(`/${key}`);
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

  private _followETag(key: string): void {
    const edited = this._mEntries.get(key);
    if (edited) edited.eTag = eTagForEdits(this._oModel._oCache, key, this._getSaved(key), edited.edits, edited.eTag);
  }

  private _compare(key: string): ReturnType<typeof compareWithService> {
    return compareWithService(this._oModel._oCache, key, this._getSaved(key), this.of(key));
  }

  /** Returns an entry as the service has it. */
  private _getSaved(key: string): Entry {
    return { ...this._oModel._getEntry(key), ...Object.fromEntries(this._mEntries.get(key)?.saved ?? []) };
  }

  private _cachedETagOf(key: string): string | undefined {
    return this._oModel._getEntry(key)?.__metadata?.etag;
  }
}

/** Writes a value into an entry. The complex values on the way are replaced by copies. */
function applyEdit(entry: Entry, [name, ...inner]: readonly string[], value: unknown): void {
  if (inner.length === 0) return setOwn(entry, name, value);
  const complex = memberOf(entry, name);
  const copy = isEntry(complex) ? { ...complex } : {};
  applyEdit(copy, inner, value);
  setOwn(entry, name, copy);
}
