import type DateFormat from "../../core/format/DateFormat";
import { load } from "../../kit/load";

type LiteralWriter = (value: unknown) => string;

const INTEGER = /^[+-]?\d+$/;
const DECIMAL = /^[+-]?\d+(\.\d+)?$/;
const FLOAT = /^([+-]?\d+(\.\d+)?(e[+-]?\d+)?|-?INF|NaN)$/i;

function quote(value: unknown): string {
  return `'${String(value).replaceAll("'", "''")}'`;
}

function quoted(prefix: string): LiteralWriter {
  return (value) => prefix + quote(value);
}

/** What is no literal of the type goes out as a string, which the service can refuse but not take for syntax. */
function bare(syntax: RegExp, suffix = ""): LiteralWriter {
  return (value) => (typeof value === "number" || syntax.test(String(value)) ? String(value) + suffix : quote(value));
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
  ["Edm.Int64", bare(INTEGER, "L")],
  ["Edm.Decimal", bare(DECIMAL, "M")],
  ["Edm.Single", bare(FLOAT, "f")],
  ["Edm.Float", bare(FLOAT)],
  ["Edm.Double", bare(FLOAT)],
]);

export function writeLiteral(value: unknown, edmType: string | undefined): string {
  return value == null ? "null" : (WRITERS.get(edmType) ?? String)(value);
}
