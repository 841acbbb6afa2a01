// Making, reading and checking the fields into which a row's values are entered.

import DateFormat from "../../../core/format/DateFormat";
import NumberFormat from "../../../core/format/NumberFormat";
import { isDateObject } from "../../../platform/dates";
import DatePicker from "../../datePicker/DatePicker";
import Input from "../../input/Input";
import type InputBase from "../../input/InputBase";
import { libraryText } from "../../shared/texts";
import { type ConditionValue, type KeyField, plainText } from "./records";

export type ValueFormatter = NumberFormat | DateFormat;

const DATE_TO_STRING = /^\w{3} \w{3} \d{2} \d{4} \d{2}:\d{2}:\d{2} GMT[+-]\d{4}/;
const DATE_TO_JSON = /^(\d{4}|[+-]\d{6})-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/;

export function createFormatter({ type, precision, scale }: KeyField = {}): ValueFormatter | undefined {
  if (type === "date") return DateFormat.getDateInstance({ strictParsing: true });
  if (type !== "numeric") return undefined;
  return NumberFormat.getFloatInstance({
    ...(precision && { maxIntegerDigits: parseInt(precision, 10) }),
    ...(scale && { maxFractionDigits: parseInt(scale, 10) }),
  });
}

export function createValueField(
  keyField: KeyField | undefined,
  formatter: ValueFormatter | undefined,
  id?: string,
): InputBase {
  // With the formatter's pattern, a picked date is read back as a typed one is.
  if (formatter instanceof DateFormat) return new DatePicker({ id }).setValueFormat(formatter.oFormatOptions.pattern);

  const maxLength = parseInt(String(keyField?.maxLength), 10);
  return new Input(maxLength > 0 ? { id, maxLength } : { id });
}

/** Whether the value fields of one key field serve another as well. */
export const isEnteredAlike = (first: KeyField = {}, second: KeyField = {}): boolean =>
  (["type", "precision", "scale", "maxLength"] as const).every((name) => first[name] === second[name]);

/** Formats a date or a number. Returns undefined for any other value, and for a number that has too many digits to show. */
function formatted(value: ConditionValue, formatter: ValueFormatter | undefined): string | undefined {
  if (formatter instanceof DateFormat) return isDateObject(value) ? formatter.format(value) : undefined;
  const text = typeof value === "number" && !Number.isNaN(value) ? formatter?.format(value) : undefined;
  return text && Number.isNaN(formatter?.parse(text)) ? undefined : text;
}

function parsed(text: string, formatter: ValueFormatter | undefined): ConditionValue {
  return text && formatter ? formatter.parse(text) : text;
}

/** Shows a value in the formatter's form, or as it is if the formatter cannot read it. */
export function showValue(field: InputBase, value: ConditionValue | undefined, formatter?: ValueFormatter): void {
  if (value == null) return;
  field.setValue(formatted(typeof value === "string" ? parsed(value, formatter) : value, formatter) ?? String(value));
}

/**
 * Takes a text that `toString` made, as for an updated filter item, or JSON, for a stored one, back to its date or number.
 * A text in the formatter's own form stays as it is, and so does anything else.
 */
export function revive(value: ConditionValue | undefined, formatter?: ValueFormatter): ConditionValue | undefined {
  if (typeof value !== "string" || !formatter) return value;
  if (formatter instanceof DateFormat) {
    return DATE_TO_STRING.test(value) || DATE_TO_JSON.test(value) ? new Date(value) : value;
  }
  const isOwnForm = formatted(parsed(value, formatter), formatter) === value;
  const number = Number(value);
  return !isOwnForm && [String(number), plainText(number)].includes(value) ? number : value;
}

/** Puts the entry into its normal form, or warns that it cannot be read. */
export function normalize(field: InputBase, formatter: ValueFormatter | undefined, toUpperCase: boolean): void {
  if (!field.getValue()) return;
  if (toUpperCase) field.setValue(field.getValue().toUpperCase());
  if (!formatter) return;

  const text = formatted(parsed(field.getValue(), formatter), formatter);
  if (text === undefined) warn(field);
  else field.setValue(text).setValueState("None");
}

/** Returns the entry's value, and its text if that can be read. */
export function readValue(field: InputBase, formatter?: ValueFormatter): { value: ConditionValue; text: string } {
  const value = parsed(field.getValue(), formatter);
  return { value, text: formatter && formatted(value, formatter) === undefined ? "" : field.getValue() };
}

export function warn(field: InputBase): void {
  field.setValueStateText(libraryText("CONDITIONPANEL_FIELDMESSAGE")).setValueState("Warning");
}

export const isMarked = (field: InputBase): boolean => field.getValueState() !== "None";

/** Tells whether a range has both of its ends or neither, and marks the one that is missing. */
export function checkRange(ends: InputBase[]): boolean {
  const missing = ends.filter((field) => field.getVisible() && !field.getValue());
  if (missing.length === 1) warn(missing[0]);
  else for (const field of ends) field.setValueState("None");
  return missing.length !== 1;
}
