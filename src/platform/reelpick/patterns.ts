/**
 * The scroller's date patterns. A doubled letter gives two digits or the long name:
 * y year (yy four digits), m month, M its name, d day, D the weekday's name, o day of the year (oo three digits),
 * h and H hour of 12 and of 24, i minute, s second, A and a the half of the day. Apostrophes quote literal text.
 */
import { daysInMonth, localDate } from "../dates";
import { DEFAULTS, type Names } from "./settings";

/** A local date as a clock and a calendar show it. Unlike a date, it can name an hour that a clock change skips. */
export interface Fields {
  year: number;
  month: number;
  day: number;
  hours: number;
  minutes: number;
  seconds: number;
}

export type Token = { literal: string } | Letter;

export interface Letter {
  letter: string;
  isDoubled: boolean;
}

const TOKEN = /''|'((?:[^']|'')*)'?|([yYmMdDohHisAa])\2?|./gs;
const HALVES = ["AM", "PM"];

export function tokenize(pattern: string): Token[] {
  return Array.from(pattern.matchAll(TOKEN), ([text, quoted, letter]) =>
    letter ? { letter, isDoubled: text.length > 1 } : { literal: (quoted ?? text).replaceAll("''", "'") },
  );
}

export const fieldsOf = (date: Date): Fields => ({
  year: date.getFullYear(),
  month: date.getMonth(),
  day: date.getDate(),
  hours: date.getHours(),
  minutes: date.getMinutes(),
  seconds: date.getSeconds(),
});

export function dateOf({ year, month, day, hours, minutes, seconds }: Fields, milliseconds = 0): Date {
  return localDate(year, month, day, hours, minutes, seconds, milliseconds);
}

/** Returns the names that a letter chooses from, or undefined if it stands for a number. */
function namesOf({ letter, isDoubled }: Letter, names: Names): readonly string[] | undefined {
  if (letter === "M") return isDoubled ? names.monthNames : names.monthNamesShort;
  if (letter === "D") return isDoubled ? names.dayNames : names.dayNamesShort;
  if (letter === "A") return HALVES;
  return letter === "a" ? HALVES.map((half) => half.toLowerCase()) : undefined;
}

function dayOfYear({ year, month, day }: Fields): number {
  return Array.from({ length: month }, (_, earlier) => daysInMonth(year, earlier)).reduce((a, b) => a + b, day);
}

/** The number that each letter writes, or the index of its name. */
const VALUES: Record<string, (fields: Fields) => number> = {
  y: ({ year }) => year,
  m: ({ month }) => month + 1,
  M: ({ month }) => month,
  d: ({ day }) => day,
  D: (fields) => dateOf(fields).getDay(),
  o: dayOfYear,
  h: ({ hours }) => hours % 12 || 12,
  H: ({ hours }) => hours,
  i: ({ minutes }) => minutes,
  s: ({ seconds }) => seconds,
  a: ({ hours }) => Number(hours >= 12),
};

/** Returns a letter's key in `VALUES`. "Y" and "A" share those of their small letters. */
const keyOf = (letter: string) => (letter in VALUES ? letter : letter.toLowerCase());

const maxDigits = (token: Letter) => ({ y: token.isDoubled ? 4 : 2, o: 3 })[keyOf(token.letter)] ?? 2;

export function writeLetter(token: Letter, fields: Fields, names: Names): string {
  const key = keyOf(token.letter);
  const value = VALUES[key](fields);
  if (key === "y" && !token.isDoubled) return String(value % 100).padStart(2, "0");
  return namesOf(token, names)?.[value] ?? String(value).padStart(token.isDoubled ? maxDigits(token) : 1, "0");
}

export function formatDate(pattern: string, date: Date, names: Names = DEFAULTS): string {
  const fields = fieldsOf(date);
  const write = (token: Token) => ("literal" in token ? token.literal : writeLetter(token, fields, names));
  return tokenize(pattern).map(write).join("");
}

/** Parses a date, and throws unless the whole text matches. Parts that the pattern lacks come from the start of today. */
export function parseDate(pattern: string, text: string, names: Names = DEFAULTS): Date {
  const values: Partial<Record<string, number>> = {};
  let rest = text;
  for (const token of tokenize(pattern)) {
    const found = "literal" in token ? readLiteral(token.literal, rest) : readLetter(token, rest, names);
    if (!found) throw new Error(`"${text}" does not match the pattern "${pattern}"`);
    if ("letter" in token) values[keyOf(token.letter)] = found.value;
    rest = rest.slice(found.length);
  }
  const fields = assemble(values);
  if (rest || !isPossible(fields, values.o !== undefined)) throw new Error(`"${text}" is not a date`);
  return dateOf(fields);
}

function readLiteral(literal: string, text: string) {
  return text.startsWith(literal) ? { length: literal.length, value: 0 } : undefined;
}

function readLetter(token: Letter, text: string, names: Names) {
  const choices = namesOf(token, names);
  if (choices) {
    const name = choices.toSorted((a, b) => b.length - a.length).find((each) => text.startsWith(each));
    return name ? { length: name.length, value: choices.indexOf(name) } : undefined;
  }
  const digits = /^\d+/.exec(text.slice(0, maxDigits(token)))?.[0];
  if (!digits) return undefined;
  const isShortYear = keyOf(token.letter) === "y" && !token.isDoubled;
  return { length: digits.length, value: isShortYear ? nearestYearEndingIn(Number(digits)) : Number(digits) };
}

function nearestYearEndingIn(lastDigits: number): number {
  return lastDigits + 100 * Math.round((new Date().getFullYear() - lastDigits) / 100);
}

function assemble({ y, m, M, d, o, h, H, i = 0, s = 0, a = 0 }: Partial<Record<string, number>>): Fields {
  const today = new Date();
  const month = m === undefined ? M : m - 1;
  return {
    year: y ?? today.getFullYear(),
    month: o === undefined ? (month ?? today.getMonth()) : 0,
    day: o ?? d ?? (month === undefined ? today.getDate() : 1),
    hours: H ?? ((h ?? 0) % 12) + 12 * a,
    minutes: i,
    seconds: s,
  };
}

function isPossible({ year, month, day, hours, minutes, seconds }: Fields, countsFromNewYear: boolean): boolean {
  const lastDay = countsFromNewYear ? 337 + daysInMonth(year, 1) : daysInMonth(year, month);
  return month >= 0 && month < 12 && day >= 1 && day <= lastDay && hours < 24 && minutes < 60 && seconds < 60;
}
