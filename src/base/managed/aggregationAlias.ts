/*
 * Gives a prototype methods under the accessor names of one multiple aggregation that pass their
 * arguments and result on to another's.
 */
import type ManagedObject from "../ManagedObject";
import { callMethod } from "./members";

const ACCESSORS = [
  "_sGetter",
  "_sIndexGetter",
  "_sMutator",
  "_sInsertMutator",
  "_sRemoveMutator",
  "_sRemoveAllMutator",
  "_sDestructor",
] as const;

/** Makes the accessors of one multiple aggregation forward to those of another. */
export function mapAggregation(prototype: ManagedObject, oldName: string, newName: string): void {
  const metadata = prototype.getMetadata();
  const from = metadata.getAggregation(oldName);
  const to = metadata.getAggregation(newName);
  // Returns silently if either aggregation is unknown or holds a single child.
  if (!from?.multiple || !to?.multiple) return;

  for (const accessor of ACCESSORS) forward(prototype, from[accessor], to[accessor]);
}

function forward(prototype: ManagedObject, name: string, target: string): void {
  // Replaces what the prototype itself has under this name.
  Object.assign(prototype, {
    [name](this: ManagedObject, ...args: unknown[]) {
      return callMethod(this, target, ...args);
    },
  });
}
