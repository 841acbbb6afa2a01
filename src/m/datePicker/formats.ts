import { isA } from "../../base/classes";
import { settingsFirst } from "../../base/managed/settings";
import { withoutWriteBacks } from "../../base/managed/valueFlow";
import type Control from "../../core/Control";
import DateFormat from "../../core/format/DateFormat";
import LocaleData from "../../core/LocaleData";
import { getCore } from "../../kit/core";
import { equal } from "../../kit/objects";
import type PropertyBinding from "../../model/PropertyBinding";
import DateType from "../../model/type/Date";
import { type DateTextType, handOver, isDateTextType } from "../../model/type/fieldDates";

const STYLES = ["short", "medium", "long"] as const;

/** The properties that hold dates, a range's included. */
export const DATE_HOLDERS = ["dateValue", "secondDateValue", "from", "to"];

/** The property of a date field that was set last, and from which the other follows when a format changes. */
export type Origin = "value" | "dateValue";

const styleNamed = (format: string) => STYLES.find((style) => style === format);

export function formatLocaleData(): LocaleData {
  return LocaleData.getInstance(getCore().getConfiguration().getFormatSettings().getFormatLocale());
}

/** Creates a strict formatter for a style's name or a pattern. */
export function createFormatter(format: string, relative: boolean): DateFormat {
  const style = styleNamed(format);
  return DateFormat.getInstance({ ...(style ? { style } : { pattern: format }), strictParsing: true, relative });
}

/** Reorders settings so that the formats are applied before the texts that are written in them. */
export function formatsFirst(settings?: object | null): object {
  return settingsFirst(settings, ["type", "valueFormat", "displayFormat", "delimiter"]);
}

/** Runs an update from the model so that the properties derived from it are not written back. */
export function takeFromModel(field: Control, update: () => void): void {
  withoutWriteBacks(field, ["value", ...DATE_HOLDERS], update);
}

/** Whether a field would show two dates alike. A year of two digits still differs from one in another century. */
export function showAlike(first: Date | null, second: Date | null, format: (date: Date) => string): boolean {
  if (!first || !second) return first === second;
  return first.getFullYear() === second.getFullYear() && format(first) === format(second);
}

/** Returns the date type through which the field's `value` is bound, if there is one. */
export function boundDateType(field: Control): DateType | undefined {
  const binding = field.getBinding("value");
  const type = isA(binding, "qel.ui.model.PropertyBinding") && binding.getType();
  return type instanceof DateType ? type : undefined;
}

/** Returns the type of the `value` binding if its texts stand for dates, in whatever form the model holds them. */
function dateTextType(field: Control): DateTextType | undefined {
  const type = field.getBinding<PropertyBinding>("value")?.getType();
  return isDateTextType(type) ? type : undefined;
}

/** Returns the date that the model holds for `value`; nothing if it holds none, or `value` is not the model's. */
export function dateInModel(field: Control): Date | undefined {
  const binding = field.getBinding<PropertyBinding>("value");
  const date = dateTextType(field)?._toLocalDate(binding?.getValue());
  return date && binding?.getExternalValue() === field.getProperty("value") ? date : undefined;
}

/** Whether the model holds another date for `value` than the given one, even if their texts are the same. */
export function isOtherInModel(field: Control, date: Date | null): boolean {
  const inModel = dateInModel(field);
  return inModel !== undefined && !equal(inModel, date);
}

/** Stores the text of a date in `value`. The model gets the date itself, even if the text does not tell all of it. */
export function storeTextOf(field: Control, date: Date | null, text: string): void {
  const type = dateTextType(field);
  const store = () => {
    if (text !== field.getProperty("value")) field.setProperty("value", text, true);
    else if (isOtherInModel(field, date)) field.updateModelProperty("value", text, text);
  };
  if (type && date) handOver(type, date, store);
  else store();
}
