// The control speaks the locale's patterns; the scroller has letters of its own.

import type LocaleData from "../../core/LocaleData";
import type { DateTimeInputType } from "../enums";

export interface DefaultPatterns {
  value: string;
  display: string;
}

export function defaultPatterns(data: LocaleData, language: string | null): Record<DateTimeInputType, DefaultPatterns> {
  // The scroller's wheel for the half of the day is English.
  const time = language === "en" ? data.getTimePattern("short") : on24HourClock(data.getTimePattern("short"));
  const withTime = (date: string) => data.getDateTimePattern("short").replace("{1}", date).replace("{0}", time);
  const date = { value: data.getDatePattern("short"), display: data.getDatePattern("medium") };
  return {
    Date: date,
    Time: { value: time, display: time },
    DateTime: { value: withTime(date.value), display: withTime(date.display) },
  };
}

function on24HourClock(pattern: string): string {
  return pattern.includes("a") ? pattern.replace(/a+/i, "").replace(/h+/i, "HH").trim() : pattern;
}

/** Matches letters outside quoted literals, that is, those followed by an even number of apostrophes. */
const unquoted = (letters: string) => new RegExp(`${letters}(?=(?:[^']*'[^']*')*[^']*$)`, "g");

function replaceUnquoted(pattern: string, letters: string, replacement: string): string {
  return pattern.replace(unquoted(letters), replacement);
}

/** Replaces each unquoted run of a letter. The run's length picks the replacement. */
function replaceRuns(pattern: string, letter: string, byLength: Record<number, string>, otherwise: string): string {
  return pattern.replace(unquoted(`${letter}+`), ({ length }) => byLength[length] ?? otherwise);
}

export function convertTimePattern(pattern: string): string {
  return replaceUnquoted(replaceUnquoted(pattern, "m", "i"), "a", "A");
}

export function convertDatePattern(pattern: string): string {
  const monthLetter = withoutLiterals(pattern).includes("M") ? "M" : "L";
  let converted = replaceRuns(pattern, monthLetter, { 1: "m", 2: "mm", 3: "M", 5: "m" }, "MM");
  converted = replaceRuns(converted, "y", { 2: "y" }, "yy");
  converted = replaceRuns(converted, "D", { 2: "o" }, "oo");
  return replaceUnquoted(replaceUnquoted(converted, "EEEE", "DD"), "E+", "D");
}

export function toLongDatePattern(pattern: string): string {
  return replaceUnquoted(replaceUnquoted(replaceUnquoted(pattern, "[yY]+", "YY"), "[mM]+", "MM"), "d+", "dd");
}

export const withoutLiterals = (pattern: string): string => pattern.replace(/'.*?'/gs, "");

/** Whether the scroller's text would differ from the locale's, because the pattern has a letter that it may not know. */
export const needsRewriting = (scrollerPattern: string): boolean => /[^ymdhisa\W]/i.test(scrollerPattern);
