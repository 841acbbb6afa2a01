import { compareLoosely } from "../../../model/values";

type Test = (stored: unknown, literal: unknown) => boolean;

const JSON_DATE = /^\/Date\((-?\d+)\)\/$/;
const TYPED_LITERAL = /(\w*)'((?:[^']|'')*)'/g;
const TIME_OF_DAY = /^PT(?:(\d+)H)?(?:(\d+)M)?(?:([\d.]+)S)?$/;

/** Gives the GUID and time literals in a text one spelling, in which they can be compared as texts. */
export function normalizeLiterals(text: string): string {
  return text.replace(TYPED_LITERAL, (literal, prefix: string, content: string) => {
    if (prefix === "guid") return literal.toLowerCase();
    const time = prefix === "time" && TIME_OF_DAY.exec(content);
    if (!time) return literal;
    const [hours, minutes, seconds] = time.slice(1).map((part) => Number(part ?? 0));
    return `time'${((hours * 60 + minutes) * 60 + seconds).toFixed(7).padStart(16, "0")}'`;
  });
}

export function toJsonDate(date: Date): string {
  return `/Date(${date.getTime()})/`;
}

/** Compares two texts by their code units, two dates by their instants, all else as numbers. NaN means no order. */
export function compare(a: unknown, b: unknown): number {
  const [first, second] = [a, b].map((value) => (typeof value === "string" ? JSON_DATE.exec(value)?.[1] : undefined));
  return first && second ? Number(first) - Number(second) : compareLoosely(a, b);
}

function onText(test: (text: string, part: string) => boolean): Test {
  return (stored, literal) => typeof stored === "string" && test(stored, String(literal));
}

/** What each operator and function of `$filter` asks of a stored value. */
export const TESTS: Record<string, Test> = {
  eq: (stored, literal) => stored === literal,
  ne: (stored, literal) => stored !== literal,
  gt: (stored, literal) => compare(stored, literal) > 0,
  ge: (stored, literal) => compare(stored, literal) >= 0,
  lt: (stored, literal) => compare(stored, literal) < 0,
  le: (stored, literal) => compare(stored, literal) <= 0,
  substringof: onText((text, part) => text.includes(part)),
  startswith: onText((text, part) => text.startsWith(part)),
  endswith: onText((text, part) => text.endsWith(part)),
};
