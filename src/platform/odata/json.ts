import type { Resource, ValueType } from "./resources";
import type { Entry } from "./types";
import { isDateType, isEntry, isExactType, readClock, readDateTime, writePrimitive } from "./values";

/** The milliseconds that a clock shows, and by how many minutes it is ahead of UTC. */
const JSON_DATE = /^\/Date\((-?\d+)([+-]\d+)?\)\/$/;

/** Returns what is inside the "d" wrapper, with `Date`s for dates and with every collection as `{ results }`. */
export function readJson(body: string, { type }: Resource): unknown {
  const parsed: unknown = JSON.parse(body);
  const data = isEntry(parsed) && "d" in parsed ? parsed.d : parsed;
  return readValue(Array.isArray(data) ? { results: data } : data, type);
}

function readValue(value: unknown, type: ValueType): unknown {
  if (typeof value === "string") return readText(value, type.name);
  if (Array.isArray(value)) return value.map((item) => readValue(item, type));
  return isEntry(value) ? mapMembers(withWrappedCollections(value, type), type, readValue) : value;
}

/** Turns a text that looks like a date into one, unless the metadata gives it another type. */
export function readText(text: string, typeName: string | undefined): unknown {
  if (typeName && !isDateType(typeName)) return text;
  const [, milliseconds, offset = 0] = JSON_DATE.exec(text) ?? [];
  if (milliseconds) return readClock(Number(milliseconds), Number(offset));
  return (typeName && readDateTime(text)) || text;
}

/** Wraps the expanded collections that came as bare arrays, as in version 1 of the protocol, in `{ results }`. */
function withWrappedCollections(entry: Entry, type: ValueType): Entry {
  const entryType = type.refine(entry.__metadata?.type);
  for (const [name, value] of Object.entries(entry)) {
    if (!Array.isArray(value) || isFeedMember(entry, name, entryType)) continue;
    const holdsEntities = value.some((item) => isEntry(item) && item.__metadata?.uri);
    if (holdsEntities || entryType.findNavigation(name)) entry[name] = { results: value };
  }
  return entry;
}

/** Writes a JSON body. Dates get the escaped slashes by which the protocol tells them from texts. */
export function writeJson(data: unknown, { type }: Resource): string {
  const dateMark = crypto.getRandomValues(new Uint32Array(2)).join("-");

  function writeValue(value: unknown, valueType: ValueType): unknown {
    if (typeof value === "number") {
      return isExactType(valueType.name) || !Number.isFinite(value) ? writePrimitive(value, valueType.name) : value;
    }
    if (Array.isArray(value)) return value.map((item) => writeValue(item, valueType));
    if (!(value instanceof Date)) return isEntry(value) ? mapMembers(value, valueType, writeValue) : value;
    if (Number.isNaN(value.getTime())) throw new Error("Invalid date");
    if (valueType.name === "Edm.DateTimeOffset") return writePrimitive(value, valueType.name);
    return `${dateMark}Date(${value.getTime()})${dateMark}`;
  }

  return JSON.stringify(writeValue(data, type)).replaceAll(dateMark, "\\/");
}

function mapMembers(entry: Entry, type: ValueType, convert: (value: unknown, type: ValueType) => unknown): Entry {
  const entryType = type.refine(entry.__metadata?.type);
  const members = Object.entries(entry).map(([name, value]) => {
    if (name === "__metadata") return [name, value] as const;
    // Some services wrap the link to the next page like that of a navigation.
    if (name === "__next" && isEntry(value)) return [name, value.uri] as const;
    return [name, convert(value, isFeedMember(entry, name, entryType) ? entryType : entryType.member(name))] as const;
  });
  return Object.fromEntries(members);
}

/** Tells whether a member holds the entries of a collection. An entity may have a property named "results" too. */
function isFeedMember(entry: Entry, name: string, type: ValueType): boolean {
  return name === "results" && !entry.__metadata?.uri && !type.member(name).name;
}
