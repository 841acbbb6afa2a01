import { deepCopy, equal, getOwn, isObject } from "../../../../kit/objects";
import type { Entry } from "../../../../platform/odata/types";
import { memberOf } from "../../../paths";
import { compareWithService, type GivenValue, valueAt } from "../../conflicts";
import type { Change } from "./ledger";
import type ODataModel from "../ODataModel";

/** One write of a property. */
export interface Edit extends GivenValue {
  readonly madeAt: number;
}

/** A pending copy is its cached entry with these edits laid over it, oldest first. */
const editsOfCopies = new WeakMap<Entry, readonly Edit[]>();

export function editsOf(model: ODataModel, key: string): readonly Edit[] {
  const copy = getOwn(model.mChangedEntities, key);
  return (copy && editsOfCopies.get(copy)) ?? [];
}

/**
 * Describes an explicit write like edits. A removal replaces all the values by nothing. Where an edit hides what the
 * service has, the write replaces what that edit does.
 */
export function editsIn(model: ODataModel, key: string, values: Entry, kind: Change["kind"], madeAt: number): Edit[] {
  const seen = deepCopy(model._oCache.get(key) ?? {});
  for (const { names, base } of editsOf(model, key)) write(seen, { names, value: base });
  return Object.entries(values).map(([name, value]) => {
    return { names: [name], value: kind === "removal" ? undefined : value, madeAt, base: seen[name] };
  });
}

/** Writes an edit to the pending copy of an entity, which it makes if there is none. */
export function applyEdit(model: ODataModel, key: string, edit: Edit): void {
  const edits = editsOf(model, key);
  const replaced = edits.find(({ names }) => equal(names, edit.names));
  const added = { ...edit, base: replaced ? replaced.base : valueAt(model._oCache.get(key), edit.names) };
  const copy = (model.mChangedEntities[key] = getOwn(model.mChangedEntities, key) ?? deepCopy(model.oData[key]));
  write(copy, added);
  if (copy.__metadata?.etag === model._oCache.eTagOf(key)) {
    copy.__metadata = { ...copy.__metadata, etag: model._oCache.eTagBehind(key, edit.names[0]) };
  }
  editsOfCopies.set(copy, [...edits.filter((other) => other !== replaced), added]);
}

/** Makes a created entry that could not be saved a pending change, even if nobody has edited it. */
export function keepCreated(model: ODataModel, key: string): void {
  const entry = model._oCache.get(key);
  if (entry) model.mChangedEntities[key] = getOwn(model.mChangedEntities, key) ?? deepCopy(entry);
}

/** Ends the edits that are saved, and with the last one the pending copy. */
export function dropEdits(model: ODataModel, key: string, isSaved: (edit: Edit) => boolean): void {
  const remaining = editsOf(model, key).filter((edit) => !isSaved(edit));
  if (remaining.length > 0) editsOfCopies.set(model.mChangedEntities[key], remaining);
  else delete model.mChangedEntities[key];
}

/**
 * Lets a pending copy follow its cached entry in all that was not edited. It takes the new ETag over only if the edits
 * hold for that state too. Else it keeps the one over which they were made, and the service will report the conflict.
 */
export function followCache(model: ODataModel, key: string): void {
  const [copy, cached] = [getOwn(model.mChangedEntities, key), model._oCache.get(key)];
  if (!copy || !cached) return;
  const edits = editsOf(model, key);
  const fresh = deepCopy(cached);
  for (const edit of edits) write(fresh, edit);
  if (compareWithService(model._oCache, key, cached, edits) !== "unchanged") fresh.__metadata = copy.__metadata;
  editsOfCopies.set((model.mChangedEntities[key] = fresh), edits);
}

/**
 * Makes values that the model itself has saved the ones that the edits of these properties replace, those on their way
 * included.
 */
export function rebaseEdits(model: ODataModel, key: string, saved: readonly string[]): void {
  const submitted = model._oChanges.ledger.getChanges(key).flatMap((change) => change.edits ?? []);
  for (const edit of new Set([...editsOf(model, key), ...submitted])) {
    if (saved.includes(edit.names[0])) edit.base = valueAt(model._oCache.get(key), edit.names);
  }
  followCache(model, key);
}

function write(entry: Entry, { names, value }: GivenValue): void {
  let holder = entry;
  for (const name of names.slice(0, -1)) {
    const member = memberOf(holder, name);
    holder = holder[name] = isObject(member) ? member : {};
  }
  holder[names[names.length - 1]] = value;
}
