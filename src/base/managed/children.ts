import { isObject } from "../../kit/objects";
import type ManagedObject from "../ManagedObject";

/** A child or associated object, its id, or its position. */
export type Reference = ManagedObject | string | number | null | undefined;

// The class imports the files of this folder, so they know its instances by a mark and not by `instanceof`.
const MANAGED = Symbol("managed");

export function markAsManaged(prototype: ManagedObject): void {
  Object.assign(prototype, { [MANAGED]: true });
}

export function isManagedObject(value: unknown): value is ManagedObject {
  return isObject(value) && MANAGED in value;
}

/** Visits the children in one aggregation's content; plain values are no children. */
export function forEachChild(content: unknown, visit: (child: ManagedObject) => void): void {
  if (Array.isArray(content)) {
    for (const child of content as unknown[]) {
      if (isManagedObject(child)) visit(child);
    }
  } else if (isManagedObject(content)) {
    visit(content);
  }
}

/** Lists the children, and with `recursive` all descendants, depth first. */
export function findAggregatedObjects(root: ManagedObject, recursive: boolean): ManagedObject[] {
  const found: ManagedObject[] = [];
  function collectChildren(object: ManagedObject): void {
    for (const name in object.mAggregations) forEachChild(object.mAggregations[name], collect);
  }
  function collect(child: ManagedObject): void {
    found.push(child);
    if (recursive) collectChildren(child);
  }
  collectChildren(root);
  return found;
}

/** Lists the object and all that it stands in, innermost first. */
export function withAncestors(object: ManagedObject): ManagedObject[] {
  const line: ManagedObject[] = [];
  for (let each: ManagedObject | undefined = object; each; each = each.getParent()) line.push(each);
  return line;
}

const ownParts = new WeakSet<object>();

/**
 * Marks a child, such as a popup among the dependents, as one that its parent has made for itself. Clones and
 * serializers leave it out, since the copy makes its own.
 */
export function madeByParent<Child extends ManagedObject>(child: Child): Child {
  ownParts.add(child);
  return child;
}

/** Returns whether an entry of an aggregation belongs in a copy of its parent. */
export function isGivenByApplication(entry: unknown): boolean {
  return !ownParts.has(entry as object);
}
