import { getOwn } from "../../kit/objects";

/** The pattern letters of UTS #35 that the date format knows. Every other character is literal text. */
export const FIELD_TYPES = {
  G: "era",
  y: "year",
  Y: "weekYear",
  M: "month",
  L: "monthStandalone",
  w: "weekInYear",
  W: "weekInMonth",
  D: "dayInYear",
  d: "day",
  Q: "quarter",
  q: "quarterStandalone",
  F: "dayOfWeekInMonth",
  E: "dayNameInWeek",
  c: "dayNameInWeekStandalone",
  u: "dayNumberOfWeek",
  a: "amPmMarker",
  H: "hour0_23",
  k: "hour1_24",
  K: "hour0_11",
  h: "hour1_12",
  m: "minute",
  s: "second",
  S: "millisecond",
  z: "timezoneGeneral",
  Z: "timezoneRFC822",
  X: "timezoneISO8601",
} as const;

export type FieldType = (typeof FIELD_TYPES)[keyof typeof FIELD_TYPES];

export type PatternLetters = Readonly<Record<string, FieldType>>;

/** A literal text, or a field with the number of times that its letter stands in a row. */
export type PatternPart = { sType: "text"; sValue: string } | { sType: FieldType; iDigits: number };

/** The names that a pattern can ask for; "St" marks the stand-alone forms. */
export type DateNames = Record<
  `a${"Months" | "Days" | "Quarters"}${"Abbrev" | "Wide"}${"" | "St"}` | "aDayPeriods",
  readonly string[]
>;

export const HOUR_TYPES = ["hour0_23", "hour1_24", "hour0_11", "hour1_12"] as const;

const NUMERIC_TYPES = new Set<FieldType>([
  ...HOUR_TYPES,
  ...(["year", "weekYear", "weekInYear", "day", "dayNumberOfWeek", "minute", "second", "millisecond"] as const),
]);

/** An escaped quote, a quoted text (which may stay unclosed), or a run of one character. */
const TOKEN = /''|'((?:[^']|'')*)'?|(.)\2*/gs;

export function tokenizePattern(pattern: string, letters: PatternLetters): PatternPart[] {
  const parts: PatternPart[] = [];
  for (const [token, quoted, character] of pattern.matchAll(TOKEN)) {
    const type = getOwn(letters, character);
    if (type) {
      parts.push({ sType: type, iDigits: token.length });
      continue;
    }
    const literal = (quoted ?? token).replaceAll("''", "'");
    const previous = parts.at(-1);
    if (previous?.sType === "text") previous.sValue += literal;
    else if (literal) parts.push({ sType: "text", sValue: literal });
  }
  return parts;
}

/** Returns the characters that the parts can produce, or the empty text when that could be any character. */
export function allowedCharacters(parts: readonly PatternPart[]): string {
  let allowed = "";
  for (const part of parts) {
    if (part.sType !== "text" && !isNumeric(part.sType, part.iDigits)) return "";
    const characters = part.sType === "text" ? part.sValue : "0123456789";
    if (!allowed.includes(characters)) allowed += characters;
  }
  return allowed;
}

export function isNumeric(type: FieldType, width: number): boolean {
  return NUMERIC_TYPES.has(type) || ((type === "month" || type === "monthStandalone") && width <= 2);
}
