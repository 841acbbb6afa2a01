import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import DateFormat from "../../core/format/DateFormat";
import LocaleData from "../../core/LocaleData";
import { getCore } from "../../kit/core";
import DateType from "../../model/type/Date";

const STYLES = ["short", "medium", "long"] as const;

const styleNamed = (format: string) => STYLES.find((style) => style === format);

export function formatLocaleData(): LocaleData {
  return LocaleData.getInstance(getCore().getConfiguration().getFormatSettings().getFormatLocale());
}

/** `format` is the name of a style, or a pattern. */
export function createFormatter(format: string, relative: boolean): DateFormat {
  const style = styleNamed(format);
  return DateFormat.getInstance({ ...(style ? { style } : { pattern: format }), strictParsing: true, relative });
}

export function patternOf(format: string): string {
  const style = styleNamed(format);
  return style ? formatLocaleData().getDatePattern(style) : format;
}

/** The date type through which the field's `value` is bound, if there is one. */
export function boundDateType(field: Control): DateType | undefined {
  const binding = field.getBinding("value");
  const type = isA(binding, "qel.ui.model.PropertyBinding") && binding.getType();
  return type instanceof DateType ? type : undefined;
}
