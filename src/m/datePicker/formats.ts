import { isA } from "../../base/classes";
import { settingsFirst } from "../../base/managed/settings";
import { withoutWriteBacks } from "../../base/managed/valueFlow";
import type Control from "../../core/Control";
import DateFormat from "../../core/format/DateFormat";
import LocaleData from "../../core/LocaleData";
import { getCore } from "../../kit/core";
import type PropertyBinding from "../../model/PropertyBinding";
import DateType from "../../model/type/Date";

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

export function patternOf(format: string): string {
  const style = styleNamed(format);
  return style ? formatLocaleData().getDatePattern(style) : format;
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

/** Gives a date that was read from the text of `value` the century that it has in the model. */
export function inModelCentury(field: Control, date: Date | null): Date | null {
  const modelValue = field.getBinding<PropertyBinding>("value")?.getValue();
  return (date && boundDateType(field)?._inCenturyOf(date, modelValue)) ?? date;
}

/** Stores the text of a date in `value`. The model gets that date's century, even if the text does not tell it. */
export function storeTextOf(field: Control, date: Date | null, text: string): void {
  const type = boundDateType(field);
  const store = () => {
    if (text !== field.getProperty("value")) field.setProperty("value", text, true);
    else if (inModelCentury(field, date) !== date) field.updateModelProperty("value", text, text);
  };
  if (type && date) type._withTextOf(date, store);
  else store();
}
