import { deepCopy, equal, setOwn } from "../../../kit/objects";
import type { Entry } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import { memberOf } from "../../paths";
import { asLink } from "../entityCache";
import { isIn, type NameSet } from "../keys";
import { isCreated } from "./createdEntries";
import type ODataModel from "./ODataModel";

/** The unsent changes of one entry. The cache shows them already. */
export interface Edit {
  properties: Map<string, { saved: unknown; value: unknown }>;
  /** The ETag of the entry as the user saw it, whatever is read afterwards. */
  eTag?: string;
  /** The entry was created on the client, so its POST carries the changes. */
  isOfCreatedEntry: boolean;
}

/** Keeps track of what `setProperty` has changed, property by property. A complex value counts as one. */
export class Edits {
  private readonly _oModel: ODataModel;
  private readonly _mEdits = new Map<string, Edit>();

  constructor(model: ODataModel) {
    this._oModel = model;
  }

  list(): [key: string, edit: Edit][] {
    return [...this._mEdits];
  }

  /** The names lead from the entry over references and complex values. False when the cache ends before the last. */
  set(key: string, [name, ...inner]: string[], value: unknown): boolean {
    const entry = this._oModel._getEntry(key);
    if (!entry || !name || name.startsWith("__")) return false;

    const saved = memberOf(entry, name);
    const { __ref, __list, __deferred } = asLink(saved);
    if (__ref) return this.set(__ref, inner, value);
    if (__list || __deferred) return false;

    const changed = inner.length > 0 ? withMember(saved, inner, value) : value;
    if (inner.length > 0 && !changed) return false;

    const edit = this._mEdits.get(key) ?? createEdit(entry);
    edit.properties.set(name, { saved, ...edit.properties.get(name), value: changed });
    setOwn(entry, name, changed);
    this._mEdits.set(key, edit);
    this._oModel.sChangeKey = key;
    return true;
  }

  /** Puts the unsent values back over those that a read has just brought. */
  reapply(imported: NameSet): void {
    for (const [key, { properties }] of this._mEdits) {
      const entry = isIn(imported, key) && this._oModel._getEntry(key);
      if (!entry) continue;
      for (const [name, property] of properties) {
        if (entry[name] !== property.value) property.saved = entry[name];
        entry[name] = property.value;
      }
    }
  }

  /** The service has taken these values. What was changed again meanwhile stays pending. */
  confirm(key: string, sent: Entry, eTag: string | undefined): void {
    const entry = this._oModel._getEntry(key) ?? {};
    const edit = this._mEdits.get(key);
    for (const [name, value] of Object.entries(sent)) {
      const property = edit?.properties.get(name);
      if (property && !equal(property.value ?? null, value)) {
        property.saved = value;
      } else {
        edit?.properties.delete(name);
        entry[name] = value;
      }
    }
    if (eTag && entry.__metadata) entry.__metadata.etag = eTag;
    if (eTag && edit) edit.eTag = eTag;
    if (edit?.properties.size === 0) this.forget(key);
  }

  undoAll(): void {
    for (const [key, { properties }] of this.list()) {
      const entry = this._oModel._getEntry(key) ?? {};
      for (const [name, { saved }] of properties) entry[name] = saved;
      this.forget(key);
    }
  }

  forget(key: string): void {
    this._mEdits.delete(key);
    this._oModel.sChangeKey = [...this._mEdits.keys()].at(-1) ?? null;
  }
}

function createEdit(entry: Entry): Edit {
  return { properties: new Map(), eTag: entry.__metadata?.etag, isOfCreatedEntry: isCreated(entry) };
}

/** The values of an edit as they are now. A property that was emptied is null. */
export function valuesOf({ properties }: Edit): Entry {
  return Object.fromEntries(Array.from(properties, ([name, { value }]) => [name, deepCopy(value ?? null)]));
}

/** A copy of a complex value with one member changed; nothing if the names do not lead through complex values. */
function withMember(complex: unknown, [name, ...inner]: string[], value: unknown): Entry | undefined {
  if (!isEntry(complex)) return undefined;
  if (inner.length === 0) return { ...complex, [name]: value };
  const member = withMember(memberOf(complex, name), inner, value);
  return member && { ...complex, [name]: member };
}
