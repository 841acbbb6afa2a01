import { isA } from "../../base/classes";
import { destroyWith } from "../../base/managed/destroy";
import { findTemplates } from "../../base/managed/templates";
import ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import type Element from "../Element";

/** Creates objects from a definition, and enters each that the definition declares into the list. */
export type Build<Result> = (declared: ManagedObject[]) => Result;

/**
 * Builds a view's content. Objects in no aggregation, such as a binding's template, are destroyed with the view too.
 */
export function buildFor<Result>(view: ManagedObject, build: Build<Result>): Result {
  const declared: ManagedObject[] = [];
  const result = undoOnFailure(() => build(declared), view);
  destroyWith(view, declared.filter(isParentless));
  return result;
}

/**
 * Builds objects that the caller will own. A template is destroyed with the root that uses it, any other leftover with
 * the last root.
 */
export function buildRoots<Root extends ManagedObject>(build: Build<Root[]>): Root[] {
  const declared: ManagedObject[] = [];
  const roots = undoOnFailure(() => build(declared));
  const leftovers = new Set(declared.filter(isParentless));
  const claim = (object: ManagedObject) => leftovers.delete(object);
  roots.forEach(claim);
  for (const root of roots) destroyWith(root, findTemplates(root).filter(claim));
  if (roots.length > 0) destroyWith(roots[roots.length - 1], [...leftovers]);
  return roots;
}

/**
 * Runs `build`. If it throws, destroys the elements that it created, so that their ids are free for the next attempt.
 * Those that it has rendered, or given to another owner than `host`, stay.
 */
export function undoOnFailure<Result>(build: () => Result, host?: ManagedObject): Result {
  return watchConstruction((constructed) => {
    try {
      return build();
    } catch (error) {
      destroyLeftovers(new Set(constructed().filter(isRegistered)), host);
      throw error;
    }
  });
}

/** Runs a function, which can ask at any time for the managed objects that have been constructed since it began. */
export function watchConstruction<Result>(run: (constructed: () => ManagedObject[]) => Result): Result {
  const outer = ManagedObject._aConstructed;
  const all = (ManagedObject._aConstructed ??= []);
  const start = all.length;
  try {
    return run(() => all.slice(start));
  } finally {
    ManagedObject._aConstructed = outer;
  }
}

/**
 * Destroys the elements that nobody owns. Trees go from the top, in order of creation, so a control still finds its
 * helpers in `exit`.
 */
function destroyLeftovers(elements: ReadonlySet<Element>, host: ManagedObject | undefined): void {
  for (const element of elements) {
    const top = findTop(element, elements);
    const parent = top.getParent();
    const hasOwner = parent && parent !== host && !hasFailed(parent);
    if (!hasOwner && !top.getDomRef()) top.destroy();
  }
}

function findTop(element: Element, among: ReadonlySet<Element>): Element {
  const parent = element.getParent();
  return isA(parent, "qel.ui.core.Element") && among.has(parent) ? findTop(parent, among) : element;
}

function isParentless(object: ManagedObject): boolean {
  return !object.getParent();
}

function isRegistered(object: ManagedObject): object is Element {
  return getCore().byId(object.getId()) === object;
}

/** Tells whether an element's constructor has thrown. It has then left the registry, but still holds its children. */
function hasFailed(object: ManagedObject): boolean {
  return isA(object, "qel.ui.core.Element") && !isRegistered(object);
}
