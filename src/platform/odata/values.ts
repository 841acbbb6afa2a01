import type { Entry } from "./types";

const DATE_TIME = /^(\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d(?:\.\d+)?)?)(Z|[+-]\d\d:\d\d)?$/;
const NUMBER_TYPES = new Set(["Edm.Byte", "Edm.SByte", "Edm.Int16", "Edm.Int32", "Edm.Single", "Edm.Double"]);
const BOOLEANS = new Map(Object.entries({ true: true, 1: true, false: false, 0: false }));
const SPECIAL_NUMBERS = new Map(Object.entries({ INF: Infinity, "-INF": -Infinity, NaN }));

/** The text of each date that was read with a zone. A `Date` keeps neither that nor more than milliseconds. */
const zonedTexts = new WeakMap<Date, string>();

export function isEntry(value: unknown): value is Entry {
  return typeof value === "object" && value !== null && !Array.isArray(value) && !(value instanceof Date);
}

export function isDateType(typeName: string | undefined): boolean {
  return typeName === "Edm.DateTime" || typeName === "Edm.DateTimeOffset";
}

/** Tells whether the values are written as texts, since a number could not hold all of them exactly. */
export function isExactType(typeName: string | undefined): boolean {
  return typeName === "Edm.Decimal" || typeName === "Edm.Int64";
}

/** Reads the XML form of a primitive value. Types that a number could not hold exactly stay texts. */
export function readPrimitive(text: string, typeName = "Edm.String"): unknown {
  const read = readerOf(typeName);
  const value = read ? read(text.trim()) : text;
  if (value === undefined) throw new Error(`Invalid ${typeName} value "${text}"`);
  return value;
}

function readerOf(typeName: string): ((text: string) => unknown) | undefined {
  if (isDateType(typeName)) return readDateTime;
  if (typeName === "Edm.Boolean") return (text) => BOOLEANS.get(text);
  return NUMBER_TYPES.has(typeName) ? readNumber : undefined;
}

/** Reads an ISO date and time. Without a zone it counts as UTC, so that its fields come back as they were written. */
export function readDateTime(text: string): Date | undefined {
  const [, clock, zone] = DATE_TIME.exec(text) ?? [];
  const date = new Date(clock ? clock + (zone ?? "Z") : NaN);
  if (zone) zonedTexts.set(date, text);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

/** Makes a date from the milliseconds that a clock shows, and the minutes by which it is ahead of UTC. */
export function readClock(milliseconds: number, offset: number): Date {
  const date = new Date(milliseconds - offset * 60_000);
  if (!offset || Number.isNaN(date.getTime())) return date;
  const zone = (offset < 0 ? "-" : "+") + new Date(Math.abs(offset) * 60_000).toISOString().slice(11, 16);
  zonedTexts.set(date, writePrimitive(new Date(milliseconds)) + zone);
  return date;
}

function readNumber(text: string): number | undefined {
  return text && Number.isFinite(Number(text)) ? Number(text) : SPECIAL_NUMBERS.get(text);
}

/** Writes the XML form of a primitive value. An unchanged date keeps its zone, and an invalid one throws. */
export function writePrimitive(value: unknown, typeName?: string): string {
  if (typeof value === "number") {
    return isExactType(typeName) ? withoutExponent(value) : String(value).replace("Infinity", "INF");
  }
  if (!(value instanceof Date)) return String(value);
  const text = value.toISOString().replace(".000", "");
  if (typeName !== "Edm.DateTimeOffset") return text.slice(0, -1);
  const zoned = zonedTexts.get(value);
  return zoned && Date.parse(zoned) === value.getTime() ? zoned : text;
}

/** Compares two values of an exact type, given as numbers or texts: 17.5 is "17.50". */
export function isSameNumber(left: unknown, right: unknown): boolean {
  const [[integer, fraction = ""], [otherInteger, otherFraction = ""]] = [left, right].map((value) =>
    writePrimitive(value, "Edm.Decimal").split("."),
  );
  const length = Math.max(fraction.length, otherFraction.length);
  return integer === otherInteger && fraction.padEnd(length, "0") === otherFraction.padEnd(length, "0");
}

/** Writes a number digit by digit: 0.0000001 instead of 1e-7. */
export function withoutExponent(value: number): string {
  const [, sign, first, rest = "", exponent] = /^(-?)(\d)(?:\.(\d+))?e([+-]\d+)$/.exec(String(value)) ?? [];
  if (!exponent) return String(value);
  const shift = Number(exponent);
  return sign + (shift < 0 ? `0.${"0".repeat(-shift - 1)}${first}${rest}` : first + rest.padEnd(shift, "0"));
}

/** Guesses the Edm type of a value that the metadata does not describe; undefined for a text. */
export function guessTypeName(value: unknown): string | undefined {
  if (value instanceof Date) return "Edm.DateTime";
  if (typeof value === "boolean") return "Edm.Boolean";
  if (typeof value !== "number") return undefined;
  return value === (value | 0) ? "Edm.Int32" : "Edm.Double";
}
