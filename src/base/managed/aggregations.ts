/*
 * Stores, hands out and removes the children that an object keeps in mAggregations, where a
 * multiple aggregation is an array and a single one a plain value. Whatever comes in is validated
 * and must be alive before anything changes; then it is stored, and setParent links it. On the way
 * out, children leave the store before their parent is cleared, except when setAggregation
 * replaces one. Suppression spans such steps, so that they run under one setting.
 */
import { log } from "../../kit/log";
import { clamp } from "../../platform/numbers";
import type ManagedObject from "../ManagedObject";
import { isManagedObject } from "./children";
import { assertAlive, invalidateUnlessSuppressed, SINGLE_CHILD, withSuppression } from "./tree";

/** Returns the stored list of a multiple aggregation itself, not a copy. */
export function findList(object: ManagedObject, name: string): ManagedObject[] | undefined {
  const content = object.mAggregations[name];
  return Array.isArray(content) ? (content as ManagedObject[]) : undefined;
}

function ensureList(object: ManagedObject, name: string): ManagedObject[] {
  // The new array is stored as well as returned, so pushing to the result changes the object.
  return findList(object, name) ?? (object.mAggregations[name] = []);
}

export function getAggregation(object: ManagedObject, name: string, fallback?: unknown): unknown {
  let content = object.mAggregations[name];
  // The fallback is stored, so later calls without one return it too.
  if (!content && fallback) content = object.mAggregations[name] = fallback;
  // Hands out a copy, so a caller may remove children while walking through the result.
  return Array.isArray(content) ? content.slice() : content || null;
}

export function indexOfAggregation(object: ManagedObject, name: string, child: unknown): number {
  const content = object.mAggregations[name];
  if (Array.isArray(content)) return content.indexOf(child);
  return content && typeof content !== "string" ? SINGLE_CHILD : -1;
}

export function setAggregation(object: ManagedObject, name: string, value: unknown, suppress?: boolean): void {
  const previous = object.mAggregations[name];
  if (value === previous) return;
  // From here on the validated content counts, not the value that was passed in.
  const content = object.validateAggregation(name, value, false);
  // Null and undefined both mean empty, so clearing an empty aggregation invalidates nothing.
  if (content == null && previous == null) return;
  // Must come before the previous child is released, or a refused value would still cost the
  // object its old child.
  if (isManagedObject(content)) assertAlive(content);

  withSuppression(object, suppress, () => {
    if (isManagedObject(previous)) previous.setParent(null);
    object.mAggregations[name] = content;
    if (isManagedObject(content)) content.setParent(object, name, suppress);
    else invalidateUnlessSuppressed(object);
  });
}

function admit(object: ManagedObject, name: string, candidate: ManagedObject): ManagedObject {
  const child = object.validateAggregation(name, candidate, true);
  assertAlive(child);
  return child;
}

export function addAggregation(
  object: ManagedObject,
  name: string,
  candidate: ManagedObject,
  suppress?: boolean,
): void {
  const child = admit(object, name, candidate);
  // The child is in the list before setParent runs. If it was there already, the list holds it
  // twice until its former place is given up.
  ensureList(object, name).push(child);
  child.setParent(object, name, suppress);
}

export function insertAggregation(
  object: ManagedObject,
  name: string,
  candidate: ManagedObject,
  index: number,
  suppress?: boolean,
): void {
  const child = admit(object, name, candidate);
  const children = ensureList(object, name);
  const position = clamp(index, 0, children.length);
  if (index < 0 || index > children.length) {
    log.warning(
      `ManagedObject.insertAggregation: index '${index}' out of range [0,${children.length}], forced to ${position}`,
    );
  }
  children.splice(position, 0, child);
  child.setParent(object, name, suppress);
}

export function removeAggregation(
  object: ManagedObject,
  name: string,
  target: unknown,
  suppress?: boolean,
): ManagedObject | null {
  const children = findList(object, name);
  if (!children) return null;

  const index = positionOf(children, target);
  // Covers the -1 of a failed search as well as any index outside the list: neither -1 nor 3 is in
  // a list of three.
  if (!(index in children)) {
    if (typeof target === "number") {
      log.warning(`ManagedObject.removeAggregation called with invalid index: ${name}, ${index}`);
    }
    return null;
  }
  const [child] = children.splice(index, 1);
  release(object, [child], suppress);
  return child;
}

function positionOf(children: ManagedObject[], target: unknown): number {
  // A number is passed on unchecked; the caller tests whether it lies in the list.
  if (typeof target === "number") return target;
  if (typeof target === "string") return children.findIndex((child) => child.getId() === target);
  return isManagedObject(target) ? children.indexOf(target) : -1;
}

export function removeAllAggregation(object: ManagedObject, name: string, suppress?: boolean): ManagedObject[] {
  const content = object.mAggregations[name];
  if (!content) return [];
  const children = childrenIn(content);
  // Once the entry is deleted, the object no longer uses the array, so it can go to the caller
  // without a copy.
  delete object.mAggregations[name];
  release(object, children, suppress);
  return children;
}

function release(object: ManagedObject, children: ManagedObject[], suppress?: boolean): void {
  withSuppression(object, suppress, () => {
    for (const child of children) child.setParent(null);
    // Stands outside the loop, so removing ten children asks for this invalidation once.
    invalidateUnlessSuppressed(object);
  });
}

export function destroyAggregation(object: ManagedObject, name: string, suppress?: boolean): void {
  const content = object.mAggregations[name];
  if (!content) return;

  // Dropped first, so that no child has to be searched for and cut out when it takes leave of its parent.
  delete object.mAggregations[name];
  withSuppression(object, suppress, () => {
    const children = childrenIn(content);
    // Going backwards, a child that is cut out when its turn comes shifts none of those before it.
    // The ?. passes over an index that has become empty meanwhile.
    for (let index = children.length - 1; index >= 0; index--) children[index]?.destroy(suppress);
    invalidateUnlessSuppressed(object);
  });
}

function childrenIn(content: unknown): ManagedObject[] {
  if (Array.isArray(content)) return content as ManagedObject[];
  return isManagedObject(content) ? [content] : [];
}
