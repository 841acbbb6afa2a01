import { writeLiteral } from "../../../model/odata/literals";
import type { Entry } from "../../../platform/odata/types";
import { readDateTime } from "../../../platform/odata/values";
import { matchOutsideLiterals, splitOutsideLiterals, unquote } from "./quotedText";
import { ERROR_MESSAGES, refuse } from "./refusal";
import type { Collection } from "./schema";

/** Writes an entity's path below the service root, such as Products(1). Equal keys give equal texts. */
export function writeAddress({ name, type, keyNames }: Collection, values: Entry): string {
  const predicates = keyNames.map((key) => {
    const typeName = type.member(key).name;
    const literal = writeLiteral(values[key], typeName);
    const encoded = encodeURIComponent(typeName === "Edm.Guid" ? literal.toLowerCase() : literal);
    return keyNames.length > 1 ? `${key}=${encoded}` : encoded;
  });
  return `${name}(${predicates.join(",")})`;
}

/** Splits a decoded path segment into its name and what stands between its brackets. */
export function readSegment(segment: string): { name: string; predicate?: string } {
  const [, name = segment, predicate] = /^([^(]*)\((.*)\)$/s.exec(segment) ?? [];
  return { name, predicate: predicate || undefined };
}

/** Returns the address that a key predicate stands for, whatever the order and the spelling of its values. */
export function readAddress(collection: Collection, predicate: string): string {
  const { keyNames } = collection;
  const members = splitOutsideLiterals(predicate, /,/g).map((piece): [string, unknown] => {
    const [name, literal] = matchOutsideLiterals(piece, /^(.*?)=(.*)$/ds) ?? [keyNames[0], piece];
    return [name.trim(), readKeyValue(literal.trim())];
  });
  const values = Object.fromEntries(members);
  if (members.length !== keyNames.length || !keyNames.every((name) => Object.hasOwn(values, name))) {
    refuse(400, ERROR_MESSAGES.INVALID_KEY, predicate);
  }
  return writeAddress(collection, values);
}

/** Reads a date literal. Without a time it stands for midnight, and without a zone for UTC. */
export function readDateLiteral(literal: string): Date | undefined {
  const text = unquote(literal.replace(/^datetime(offset)?/, "")) ?? "";
  return readDateTime(text.includes("T") ? text : `${text}T00:00`);
}

/** Reads one value of a key. A number stays a text, so that it keeps all its digits. */
function readKeyValue(literal: string): unknown {
  if (literal.startsWith("datetime")) return readDateLiteral(literal);
  return unquote(literal.replace(/^[a-z]+(?=')/i, "")) ?? literal.replace(/(?<=\d)[MLfd]$/i, "");
}
