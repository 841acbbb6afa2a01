// A template is in no aggregation, and the bindings of an object and of all its clones may share it. So whoever owns
// one does not destroy it, but gives it up; it then goes with the last binding that uses it.

import type ManagedObject from "../ManagedObject";

const userCounts = new WeakMap<ManagedObject, number>();
const givenUp = new WeakSet<ManagedObject>();

export function useTemplate(template: ManagedObject): void {
  userCounts.set(template, (userCounts.get(template) ?? 0) + 1);
}

export function releaseTemplate(template: ManagedObject): void {
  userCounts.set(template, (userCounts.get(template) ?? 1) - 1);
  if (givenUp.has(template)) destroyOnceUnused(template);
}

/** Destroys the object now, unless a binding still uses it as its template. */
export function destroyOnceUnused(object: ManagedObject): void {
  if (userCounts.get(object)) givenUp.add(object);
  else object.destroy();
}

/** Returns the templates of the bindings in a tree, and of the bindings inside those templates. */
export function findTemplates(root: ManagedObject): ManagedObject[] {
  return [root, ...root.findAggregatedObjects(true)]
    .flatMap((object) => Object.values(object.mBindingInfos).flatMap((info) => info?.template ?? []))
    .flatMap((template) => [template, ...findTemplates(template)]);
}
