// The suggestion columns and rows are the columns and items of the suggestion table.

import { OPERATIONS } from "../../../base/managed/forwarding";
import { callMethod } from "../../../base/managed/members";
import type Input from "../Input";
import InputBase from "../InputBase";

export const NAMES_IN_TABLE = new Map([
  ["suggestionColumns", "columns"],
  ["suggestionRows", "items"],
]);

const FORWARDED = [...OPERATIONS, "validateAggregation", "setAggregation"] as const;

export type ForwardedMethod = (typeof FORWARDED)[number];

/** Sends the generic operations through `_callMethodInManagedObject`, except those that the class has a method for. */
export function routeAggregations(prototype: Input): void {
  for (const method of FORWARDED.filter((name) => !Object.hasOwn(prototype, name))) {
    Object.assign(prototype, {
      [method](this: Input, name: string, ...args: unknown[]) {
        return this._callMethodInManagedObject(method, name, ...args);
      },
    });
  }
}

/** Runs an operation on the table if it concerns the suggestion columns or rows, and otherwise on the input itself. */
export function forwardToTable(input: Input, method: ForwardedMethod, name: string, args: unknown[]): unknown {
  const nameInTable = NAMES_IN_TABLE.get(name);
  if (!nameInTable) return Reflect.apply(InputBase.prototype[method], input, [name, ...args]);

  const table = input._getSuggestionsTable();
  const result = callMethod(table, method, nameInTable, ...args);
  return result === table ? input : result;
}
