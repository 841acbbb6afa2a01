/*
 * Turns a condition into its short text in two steps. The operation is first looked up in one of
 * three tables, depending on whether the first value has a text; the result is then wrapped for
 * exclusion and prefixed with the key field's label. An empty string from the first step ends the
 * work, so neither wrapping nor label appears alone.
 */
import { getOwn } from "../../../kit/objects";
import type { Condition, ConditionValue, KeyField } from "./records";

const WITH_VALUE: Record<string, (first: string, second: string) => string> = {
  EQ: (value) => `=${value}`,
  GT: (value) => `>${value}`,
  GE: (value) => `>=${value}`,
  LT: (value) => `<${value}`,
  LE: (value) => `<=${value}`,
  Contains: (value) => `*${value}*`,
  StartsWith: (value) => `${value}*`,
  EndsWith: (value) => `*${value}`,
  // Half a range counts as incomplete: "1" and "" give "".
  BT: (from, to) => to && `${from}...${to}`,
};

const WITHOUT_VALUE: Record<string, string> = {
  Initial: "=''",
  Ascending: "ascending",
  Descending: "descending",
  Total: "total",
  Average: "average",
  Minimum: "minimum",
  Maximum: "maximum",
};

const GROUPINGS: Record<string, string> = { GroupAscending: "ascending", GroupDescending: "descending" };

const textOf = (value: ConditionValue | undefined) => String(value ?? "");

/** Writes a condition in short, such as "Price: 10...20". Returns "" for an incomplete one. */
export function conditionText(condition: Condition, keyFields: readonly KeyField[]): string {
  const plain = operationText(condition);
  if (!plain) return "";

  const text = condition.exclude ? `!(${plain})` : plain;
  // Among key fields sharing a key, the last one with a text wins.
  const labelled = keyFields.filter((keyField) => keyField.key === condition.keyField && keyField.text).at(-1);
  return labelled && keyFields.length > 1 ? `${labelled.text}: ${text}` : text;
}

function operationText({ operation = "", value1, value2, showIfGrouped }: Condition): string {
  // The number 0 counts as a value, since its text "0" is not empty.
  if (textOf(value1)) return getOwn(WITH_VALUE, operation)?.(textOf(value1), textOf(value2)) ?? "";

  const direction = getOwn(GROUPINGS, operation);
  return direction ? `${direction} showIfGrouped:${Boolean(showIfGrouped)}` : (getOwn(WITHOUT_VALUE, operation) ?? "");
}
