import type DateFormat from "../../core/format/DateFormat";
import { load } from "../../kit/load";
import { withoutExponent } from "../../platform/odata/values";

type LiteralWriter = (value: unknown) => string;

const INTEGER = /^[+-]?\d+$/;
const DECIMAL = /^[+-]?\d+(\.\d+)?$/;
const FLOAT = /^([+-]?\d+(\.\d+)?(e[+-]?\d+)?|-?INF|NaN)$/i;
const ANY_NUMBER = String.raw`[+-]?\d+(\.\d+)?(e[+-]?\d+)?[dflm]?`;
const ANY_TEXT = String.raw`(binary|datetime|datetimeoffset|guid|time|x)?'([^']|'')*'`;
/** One literal of any type, and nothing else. */
const ANY_LITERAL = new RegExp(`^(null|true|false|${ANY_NUMBER}|${ANY_TEXT})$`, "i");

const TEXT_ARGUMENT = new RegExp(String.raw`(?<![\w'])${ANY_TEXT}(?![\w'])`, "gi");
const ARGUMENT = String.raw`\s*(${ANY_NUMBER}|[a-z_]\w*(/[a-z_]\w*)*)\s*`;
/** A call that has no texts or further calls among its arguments. */
const SIMPLE_CALL = new RegExp(String.raw`(?<![\w/])[a-z]\w*\((${ARGUMENT}(,${ARGUMENT})*)?\)(?!\w)`, "gi");

function quote(value: unknown): string {
  return `'${String(value).replaceAll("'", "''")}'`;
}

function quoted(prefix: string): LiteralWriter {
  return (value) => prefix + quote(value);
}

/**
 * Makes a writer for unquoted literals. A value of another syntax is quoted, so that the service cannot take it for an
 * expression.
 */
function bare(syntax: RegExp, suffix = ""): LiteralWriter {
  return (value) => (typeof value === "number" || syntax.test(String(value)) ? String(value) + suffix : quote(value));
}

/** Makes a writer for Edm.Decimal or Edm.Int64, whose literals allow no exponent. */
function exact(syntax: RegExp, suffix: string): LiteralWriter {
  const write = bare(syntax, suffix);
  return (value) => write(typeof value === "number" ? withoutExponent(value) : value);
}

function dateTime(pattern: string): LiteralWriter {
  let format: DateFormat | undefined;
  return (value) => {
    const date = new Date(value instanceof Date || typeof value === "number" ? value : String(value));
    if (Number.isNaN(date.getTime())) return quote(value);
    format ??= load("qel/ui/core/format/DateFormat").getDateInstance({ pattern });
    return format.format(date, true);
  };
}

const WRITERS = new Map<string | undefined, LiteralWriter>([
  ["Edm.String", quote],
  ["Edm.Time", quoted("time")],
  ["Edm.Guid", quoted("guid")],
  ["Edm.Binary", quoted("binary")],
  ["Edm.DateTime", dateTime("'datetime'''yyyy-MM-dd'T'HH:mm:ss''")],
  ["Edm.DateTimeOffset", dateTime("'datetimeoffset'''yyyy-MM-dd'T'HH:mm:ss'Z'''")],
  ["Edm.Boolean", bare(/^(true|false|0|1)$/)],
  ["Edm.Byte", bare(INTEGER)],
  ["Edm.SByte", bare(INTEGER)],
  ["Edm.Int16", bare(INTEGER)],
  ["Edm.Int32", bare(INTEGER)],
  ["Edm.Int64", exact(INTEGER, "L")],
  ["Edm.Decimal", exact(DECIMAL, "M")],
  ["Edm.Single", bare(FLOAT, "f")],
  ["Edm.Float", bare(FLOAT)],
  ["Edm.Double", bare(FLOAT)],
]);

export function writeLiteral(value: unknown, edmType: string | undefined): string {
  return value == null ? "null" : (WRITERS.get(edmType) ?? String)(value);
}

/** Tells whether a text is one function call, with literals, paths and further calls as its arguments. */
export function isCall(text: unknown): text is string {
  if (typeof text !== "string") return false;
  let rest = text.replace(TEXT_ARGUMENT, "0");
  if (!rest.endsWith(")")) return false;
  for (let before = ""; before !== rest; rest = rest.replace(SIMPLE_CALL, "0")) before = rest;
  return rest === "0";
}

/**
 * Writes a value for use inside an expression. If its type is unknown, a text that is a literal already is kept and any
 * other is quoted, so that no value can add to the expression.
 */
export function writeOperand(value: unknown, edmType: string | undefined): string {
  return value == null || WRITERS.has(edmType) ? writeLiteral(value, edmType) : bare(ANY_LITERAL)(value);
}
