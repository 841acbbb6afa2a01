import NumberFormat from "../../core/format/NumberFormat";
import type SimpleType from "../../model/SimpleType";
import {
  type DateTextType,
  handOver,
  isDateTextType,
  joinDayAndTime,
  localToUtc,
  utcToLocal,
} from "../../model/type/fieldDates";
import { getCore } from "../../kit/core";
import { load } from "../../kit/load";
import { daysInMonth, localDate } from "../../platform/dates";
import type { InputType } from "../enums";
import type { TextField } from "./InputBase";
import { UNREADABLE } from "./unreadable";

/** The format options under which a type writes and reads what a native number field holds, whatever the user's language. */
const NUMBER_NOTATION = {
  style: "standard",
  groupingEnabled: false,
  groupingSeparator: ",",
  decimalSeparator: ".",
  minusSign: "-",
  plusSign: "+",
  // The field has no room for a currency, which then stays as it is.
  showMeasure: false,
};
const PLAIN_NUMBER = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i;
const DATE_KINDS = ["Date", "Month", "Week", "Time"] as const;
type DateKind = (typeof DATE_KINDS)[number];

const originals = new WeakMap<SimpleType, SimpleType>();

/** Returns the type as it serves a field of the given kind: in a native one, it follows that field's notation. */
export function typeForField(type: SimpleType, kind: InputType): SimpleType {
  const original = originals.get(type) ?? type;
  const dateKind = DATE_KINDS.find((each) => each === kind);
  const ownNotation =
    kind === "Number"
      ? inNumberNotation(original)
      : dateKind && isDateTextType(original) && throughDates(original, dateKind);
  if (!ownNotation) return original;

  const variant = Object.assign(Object.create(original) as SimpleType, ownNotation, {
    // Its messages show limits to the user.
    validateValue: (value: unknown) => original.validateValue(value),
  });
  if (kind === "Number") variant._handleLocalizationChange();
  originals.set(variant, original);
  return variant;
}

const inNumberNotation = ({ oFormatOptions }: SimpleType) => ({
  oFormatOptions: { ...oFormatOptions, ...NUMBER_NOTATION },
});

/** Has a native field write and read the dates of a type. Nothing if the browser has no such field, and shows a text. */
function throughDates(type: DateTextType, kind: DateKind): Partial<SimpleType> | undefined {
  const field = document.createElement("input");
  field.type = kind.toLowerCase();
  if (field.type === "text") return undefined;

  return {
    formatValue(value: unknown, internalType: string): unknown {
      const date = type._toLocalDate(value);
      if (!date) return type.formatValue(value, internalType);
      field.valueAsDate = localToUtc(date);
      return field.value;
    },
    parseValue(text: string, internalType: string, present?: unknown): unknown {
      field.value = text;
      const entered = field.valueAsDate && utcToLocal(field.valueAsDate);
      const parse = () => type.parseValue(text, internalType, present);
      return entered ? handOver(type, enter(entered, kind, type._toLocalDate(present) ?? entered), parse) : parse();
    },
    _handleLocalizationChange: () => type._handleLocalizationChange(),
  };
}

/**
 * Returns what a field holds, as it is to be committed. A native one tells a year as it was typed: 26 in "0026-03-05". It is read
 * as in a text, next to the year in the `former` value.
 */
export function readField(field: TextField, former: string): string {
  if (field.validity.badInput) return UNREADABLE;
  const [year] = (["date", "month", "week"].includes(field.type) && /^\d+(?=-)/.exec(field.value)) || [];
  if (!year || /^[1-9]\d{3}$/.test(year) || field.value === former) return field.value;
  const format = load("qel/ui/core/format/DateFormat").getDateInstance({ pattern: "yy-MM-dd" });
  const known = Number.parseInt(former);
  const date = format.parse(`${Number(year)}-01-01`, false, true, known ? localDate(known, 0, 1) : undefined);
  return date ? field.value.replace(year, String(date.getFullYear()).padStart(4, "0")) : UNREADABLE;
}

/** Says what a native field wants, for a value without a type that could. */
export function messageFor(kind: InputType): string {
  const name = kind === "Number" ? "Float" : kind === "Time" ? "Time" : "Date";
  return String(getCore().getLibraryResourceBundle().getText(`${name}.Invalid`));
}

/** Returns the present date with what a field of this kind can change. */
function enter(entered: Date, kind: DateKind, present: Date): Date {
  if (kind === "Time") return joinDayAndTime(present, entered);
  const [year, month] = [entered.getFullYear(), entered.getMonth()];
  const days = {
    Date: entered.getDate(),
    Month: Math.min(present.getDate(), daysInMonth(year, month)),
    // The field gives the Monday.
    Week: entered.getDate() + ((present.getDay() + 6) % 7),
  };
  return joinDayAndTime(localDate(year, month, days[kind]), present);
}

/**
 * Puts a pasted number or amount into a native number field, in place of what it holds. The browser would drop the signs
 * that it does not know, and make 1.2345 of "1.234,50". Anything but a number stays out.
 */
export function pasteNumber(event: ClipboardEvent, field: HTMLInputElement): void {
  const text = event.clipboardData?.getData("text") ?? "";
  if (PLAIN_NUMBER.test(text)) return;
  event.preventDefault();
  const money = NumberFormat.getCurrencyInstance({ parseAsString: true }).parse(text);
  if (!money) return;
  field.value = String(money[0]);
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
}

/**
 * Lets a comma be typed as the decimal sign into a native number field. A browser whose own language writes a point drops it
 * without a word, and "3,25" would be 325.
 */
export function typeDecimalComma(event: InputEvent): void {
  const field = event.target as HTMLInputElement;
  const { decimalSeparator } = NumberFormat.getFloatInstance().oFormatOptions;
  if (field.type !== "number" || event.data !== "," || decimalSeparator !== ",") return;
  event.preventDefault();
  if (typeSign(field)) return;
  // A field takes one sign. The one in "1.234,5" has grouped.
  if (!/\.\d{3}$/.test(field.value)) return;
  field.value = field.value.replace(".", "");
  typeSign(field);
}

/** Types the comma, or the point if the browser doesn't take it. */
function typeSign(field: HTMLInputElement): boolean {
  // What is selected goes even for a sign that the browser drops.
  document.execCommand("insertText", false, "");
  let isTaken = false;
  const note = () => (isTaken = true);
  field.addEventListener("input", note);
  for (const sign of [",", "."]) if (!isTaken) document.execCommand("insertText", false, sign);
  field.removeEventListener("input", note);
  return isTaken;
}

/** Leaves the wheel to the page. Browsers would count with it in a focused number field, unless that is read-only. */
export function keepNumberFromWheel({ currentTarget }: WheelEvent): void {
  const field = currentTarget as HTMLInputElement;
  if (field.type !== "number" || field.readOnly) return;
  const release = () => {
    field.readOnly = false;
    field.removeEventListener("keydown", release);
  };
  field.readOnly = true;
  // On a busy page, the next key can come before the timer.
  field.addEventListener("keydown", release);
  setTimeout(release);
}
