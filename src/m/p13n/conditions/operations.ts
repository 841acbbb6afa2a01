import { declareEnum } from "../../../base/classes";
import { getOwn } from "../../../kit/objects";
import { libraryText } from "../../shared/texts";
import type { Choice } from "./choices";
import type { KeyField } from "./records";

/** "BT" is "between", and "Initial" is "equal to the empty value". */
export const P13nConditionOperation = declareEnum("qel.m.P13nConditionOperation", [
  "BT",
  "EQ",
  "Contains",
  "StartsWith",
  "EndsWith",
  "LT",
  "LE",
  "GT",
  "GE",
  "Initial",
  "Ascending",
  "Descending",
  "GroupAscending",
  "GroupDescending",
  "Total",
  "Average",
  "Minimum",
  "Maximum",
]);

/** Lists of operations by the type of key field. The list "default" always exists. */
export type OperationLists = Record<string, string[]>;

/** The types that may have a list of their own, with what each puts into the keys of its texts. */
const TEXT_TAGS: Record<string, string> = { string: "", numeric: "_NUMERIC_", date: "_DATE_" };

/** Returns the operations for a key field, and the type that decides on their wording. */
export function operationsFor(keyField: KeyField | undefined, lists: OperationLists): [list: string[], type: string] {
  const type = keyField?.type ?? "";
  const ofType = Object.hasOwn(TEXT_TAGS, type) ? getOwn(lists, type) : undefined;
  return [keyField?.operations ?? ofType ?? lists.default, ofType ? type : ""];
}

export function operationChoice(operation: string, type = ""): Choice {
  return { key: operation, text: libraryText(`CONDITIONPANEL_OPTION${getOwn(TEXT_TAGS, type) ?? ""}${operation}`) };
}
