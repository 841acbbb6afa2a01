import { deepCopy, equal, getOwn, isObject } from "../../../kit/objects";
import type { Entry } from "../../../platform/odata/types";
import { memberOf } from "../../paths";
import type ODataModel from "./ODataModel";

/** One write of a property. The names lead to it from its entity. */
export interface Edit {
  readonly names: readonly string[];
  readonly value: unknown;
  readonly madeAt: number;
  /** The cached value that it replaces. */
  base?: unknown;
}

/** A pending copy is its cached entry with these edits laid over it, oldest first. */
const editsOfCopies = new WeakMap<Entry, readonly Edit[]>();

export function editsOf(model: ODataModel, key: string): readonly Edit[] {
  const copy = getOwn(model.mChangedEntities, key);
  return (copy && editsOfCopies.get(copy)) ?? [];
}

/** Writes an edit to the pending copy of an entity, which it makes if there is none. */
export function applyEdit(model: ODataModel, key: string, edit: Edit): void {
  const edits = editsOf(model, key);
  const replaced = edits.find(({ names }) => equal(names, edit.names));
  const added = { ...edit, base: replaced ? replaced.base : valueAt(getOwn(model.oData, key), edit) };
  const copy = (model.mChangedEntities[key] = getOwn(model.mChangedEntities, key) ?? deepCopy(model.oData[key]));
  write(copy, added);
  editsOfCopies.set(copy, [...edits.filter((other) => other !== replaced), added]);
}

/** Ends the edits that are saved, and with the last one the pending copy. */
export function dropEdits(model: ODataModel, key: string, isSaved: (edit: Edit) => boolean): void {
  const remaining = editsOf(model, key).filter((edit) => !isSaved(edit));
  if (remaining.length > 0) editsOfCopies.set(model.mChangedEntities[key], remaining);
  else delete model.mChangedEntities[key];
}

/**
 * Lets a pending copy follow its cached entry in all that was not edited. If somebody else has changed an edited
 * property, the copy keeps its old ETag, so that the service can report the conflict.
 */
export function followCache(model: ODataModel, key: string): void {
  const [copy, cached] = [getOwn(model.mChangedEntities, key), getOwn(model.oData, key)];
  if (!copy || !cached) return;
  const edits = editsOf(model, key);
  const fresh = deepCopy(cached);
  for (const edit of edits) write(fresh, edit);
  if (edits.some((edit) => isInConflict(edit, cached))) fresh.__metadata = copy.__metadata;
  editsOfCopies.set((model.mChangedEntities[key] = fresh), edits);
}

/** Makes the cached values the ones that the edits replace: all of them, or those of the given properties. */
export function rebaseEdits(model: ODataModel, key: string, properties?: Entry): void {
  for (const edit of editsOf(model, key)) {
    if (!properties || Object.hasOwn(properties, edit.names[0])) edit.base = valueAt(getOwn(model.oData, key), edit);
  }
  followCache(model, key);
}

function isInConflict(edit: Edit, cached: Entry): boolean {
  const value = valueAt(cached, edit);
  return edit.base !== undefined && !equal(value, edit.base) && !equal(value, edit.value);
}

function valueAt(entry: Entry | undefined, { names }: Edit): unknown {
  return names.reduce<unknown>((node, name) => memberOf(node, name), entry);
}

function write(entry: Entry, { names, value }: Edit): void {
  let holder = entry;
  for (const name of names.slice(0, -1)) {
    const member = memberOf(holder, name);
    holder = holder[name] = isObject(member) ? member : {};
  }
  holder[names[names.length - 1]] = value;
}
