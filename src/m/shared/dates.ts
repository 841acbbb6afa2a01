import Locale from "../../core/Locale";
import { getCore } from "../../kit/core";
import { load } from "../../kit/load";
import { getter, setObject } from "../../kit/objects";
import { isDateObject } from "../../platform/dates";

/** Makes a function that keeps its first result. The first call also replaces the global function by a plain getter. */
function fixedByFirstCall<Result>(globalName: string, create: () => Result): () => Result {
  let read = (): Result => {
    read = getter(create());
    setObject(globalName, read);
    return read();
  };
  return () => read();
}

/** Returns the format locale as of the first call. */
export const getLocale = fixedByFirstCall(
  "qel.m.getLocale",
  () => new Locale(getCore().getConfiguration().getFormatSettings().getFormatLocale().toString()),
);

export const getLocaleData = fixedByFirstCall("qel.m.getLocaleData", () => {
  load("qel/ui/model/type/Date");
  return load("qel/ui/core/LocaleData").getInstance(getLocale());
});

/** Returns what the library's controls hold in place of an invalid date. */
export function getInvalidDate(): null {
  return null;
}

/** Tells whether the value is a valid date, of this window or another. A falsy value is returned as it is. */
export function isDate(value: unknown): value is Date {
  return (value && isDateObject(value) && !Number.isNaN(Number(value))) as boolean;
}
