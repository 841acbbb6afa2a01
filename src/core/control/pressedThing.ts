// Tells whether a press hits the same thing as the one before it, although a rendering may have made all nodes anew.

import type ManagedObject from "../../base/ManagedObject";
import { owningControl } from "../../kit/dom";
import type { EntryTracker } from "../../model/entryMatching";
import type ListBinding from "../../model/ListBinding";
import { trace } from "../rendering/successor";

/** An entry of a bound list whose child encloses a control. */
interface Entry {
  binding: ListBinding;
  path: string;
  /** Finds the list's entries again in the binding that it has later. */
  findEntries: (binding: ListBinding) => EntryTracker;
}

/** Notes the thing at a node. The result tells whether a node is that thing later. */
export function recognisePressed(node: Element): (later: Element) => boolean {
  const entries = entriesAround(owningControl(node));
  // A child of a bound list may get a new id.
  const find = trace(node, entries.length > 0);
  return (later) => {
    if (find() !== later) return false;
    const present = entriesAround(owningControl(later));
    return entries.length === present.length && entries.every((entry, level) => isStillAt(entry, present[level]));
  };
}

/** Returns whether no entry of a bound list lies between a node and one around it. */
export const showSameEntry = (inner: Element, outer: Element): boolean =>
  entriesAround(owningControl(inner)).length === entriesAround(owningControl(outer)).length;

/** Returns the entries for which the object and its ancestors were made, innermost first. */
function entriesAround(object: ManagedObject | null | undefined): Entry[] {
  const parent = object?.getParent();
  if (!object || !parent) return [];
  const name = object.sParentAggregationName ?? "";
  const binding = parent.getBinding<ListBinding>(name);
  const context = binding && object.getBindingContext(parent.getBindingInfo(name)?.model);
  const entry = context && { binding, path: context.getPath(), findEntries: binding._holdEntries?.() };
  return [...(entry?.findEntries ? [entry] : []), ...entriesAround(parent)];
}

function isStillAt(entry: Entry, { binding, path }: Entry): boolean {
  return entry.findEntries(binding)(entry.path) === path;
}
