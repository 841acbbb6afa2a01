// The suggestion columns and rows are the columns and items of the suggestion table.

import type { Operation } from "../../../base/managed/forwarding";
import { callMethod } from "../../../base/managed/members";
import type Input from "../Input";
import InputBase from "../InputBase";

export const NAMES_IN_TABLE = new Map([
  ["suggestionColumns", "columns"],
  ["suggestionRows", "items"],
]);

/** Runs an operation on the table if it concerns the suggestion columns or rows, and otherwise on the input itself. */
export function forwardToTable(input: Input, operation: Operation, name: string, args: unknown[]): unknown {
  const nameInTable = NAMES_IN_TABLE.get(name);
  return nameInTable
    ? callMethod(input._getSuggestionsTable(), operation, nameInTable, ...args)
    : Reflect.apply(InputBase.prototype[operation], input, [name, ...args]);
}
