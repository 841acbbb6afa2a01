import { destroyWith } from "../../base/managed/destroy";
import type ManagedObject from "../../base/ManagedObject";

/** Creates objects from a definition, and enters each into the list. */
export type Build<Result> = (created: ManagedObject[]) => Result;

/** A build that fails leaves none of its objects behind, so that their ids are free for the next attempt. */
function buildOrUndo<Result>(build: Build<Result>): { result: Result; parentless: ManagedObject[] } {
  const created: ManagedObject[] = [];
  try {
    return { result: build(created), parentless: created.filter((object) => !object.getParent()) };
  } catch (error) {
    for (const object of created.toReversed()) object.destroy();
    throw error;
  }
}

/** Builds a view's content. What ends up in no aggregation, such as a binding's template, still goes with the view. */
export function buildFor<Result>(view: ManagedObject, build: Build<Result>): Result {
  const { result, parentless } = buildOrUndo(build);
  destroyWith(view, parentless);
  return result;
}

/** Builds objects that the caller will own. What ends up in no aggregation goes with the last of them. */
export function buildRoots<Root extends ManagedObject>(build: Build<Root[]>): Root[] {
  const { result: roots, parentless } = buildOrUndo(build);
  const handedOut = new Set<ManagedObject>(roots);
  const others = parentless.filter((object) => !handedOut.has(object));
  if (roots.length > 0) destroyWith(roots[roots.length - 1], others);
  return roots;
}
