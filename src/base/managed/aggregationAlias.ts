import { charToUpperCase } from "../../kit/strings";
import type ManagedObject from "../ManagedObject";
import { callMethod } from "./members";

/** Makes the accessors of one multiple aggregation forward to those of another. */
export function mapAggregation(prototype: ManagedObject, oldName: string, newName: string): void {
  const metadata = prototype.getMetadata();
  const from = metadata.getAggregation(oldName);
  const to = metadata.getAggregation(newName);
  if (!from?.multiple || !to?.multiple) return;

  for (const verb of ["insert", "add", "remove", "indexOf"]) {
    forward(prototype, verb, from.singularName, to.singularName);
  }
  for (const verb of ["removeAll", "destroy", "get"]) {
    forward(prototype, verb, oldName, newName);
  }
}

function forward(prototype: ManagedObject, verb: string, fromNoun: string, toNoun: string): void {
  const target = verb + charToUpperCase(toNoun);
  Object.assign(prototype, {
    [verb + charToUpperCase(fromNoun)](this: ManagedObject, ...args: unknown[]) {
      return callMethod(this, target, ...args);
    },
  });
}
