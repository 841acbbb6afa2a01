/*
 * Keeps an object's associations in mAssociations as ids, either one string or a list, and never
 * as the objects themselves. Targets may be given as objects or ids. Setting, adding and removing
 * invalidate the object unless that is suppressed, and calls that change nothing return before
 * that.
 */
import { log } from "../../kit/log";
import type ManagedObject from "../ManagedObject";
import { isManagedObject } from "./children";
import { invalidateUnlessSuppressed } from "./tree";

function toId(target: unknown): unknown {
  return isManagedObject(target) ? target.getId() : target;
}

export function getAssociation(
  object: ManagedObject,
  name: string,
  fallback?: string | string[] | null,
): string | string[] | null {
  // Stores the fallback, or null, where nothing was set, without invalidating.
  const stored = (object.mAssociations[name] ||= fallback || null);
  return Array.isArray(stored) ? stored.slice() : stored;
}

export function setAssociation(object: ManagedObject, name: string, target: unknown, suppress?: boolean): void {
  const id = toId(target) ?? null;
  // Null and undefined clear the association; a number or other non-text is ignored and leaves the
  // old id.
  if (id !== null && typeof id !== "string") return;
  if (id === (object.mAssociations[name] ?? null)) return;
  object.mAssociations[name] = id;
  invalidateUnlessSuppressed(object, suppress);
}

export function addAssociation(object: ManagedObject, name: string, target: unknown, suppress?: boolean): void {
  const id = toId(target);
  if (typeof id !== "string") return;
  const ids = object.mAssociations[name];
  // Duplicates are not filtered: an id added twice needs two removals by id, each taking the first
  // match.
  if (Array.isArray(ids)) ids.push(id);
  else object.mAssociations[name] = [id];
  invalidateUnlessSuppressed(object, suppress);
}

export function removeAssociation(
  object: ManagedObject,
  name: string,
  target: unknown,
  suppress?: boolean,
): string | null {
  const ids = object.mAssociations[name];
  if (!Array.isArray(ids)) return null;

  const wanted = toId(target);
  const index = typeof wanted === "number" ? wanted : ids.findIndex((id) => id === wanted);
  if (!(index in ids)) {
    if (typeof wanted === "number") {
      log.warning(`ManagedObject.removeAssociation called with invalid index: ${name}, ${index}`);
    }
    return null;
  }
  const [removed] = ids.splice(index, 1);
  invalidateUnlessSuppressed(object, suppress);
  return removed;
}

export function removeAllAssociation(object: ManagedObject, name: string, suppress?: boolean): string[] {
  const stored = object.mAssociations[name];
  if (!stored) return [];
  delete object.mAssociations[name];
  invalidateUnlessSuppressed(object, suppress);
  // The stored list has been detached, so it is returned uncopied; a single id is wrapped.
  return Array.isArray(stored) ? stored : [stored];
}
