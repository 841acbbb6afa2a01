import { writeLiteral } from "../../../model/odata/literals";
import type { Entry } from "../../../platform/odata/types";
import { readDateTime } from "../../../platform/odata/values";
import { matchOutsideLiterals, splitOutsideLiterals, unquote } from "./quotedText";
import { ERROR_MESSAGES, refuse } from "./refusal";
import type { Collection } from "./schema";

/** The entity's path below the service root, such as Products(1). Equal keys give equal texts. */
export function writeAddress({ name, type, keyNames }: Collection, values: Entry): string {
  const predicates = keyNames.map((key) => {
    const typeName = type.member(key).name;
    const literal = writeLiteral(values[key], typeName);
    const encoded = encodeURIComponent(typeName === "Edm.Guid" ? literal.toLowerCase() : literal);
    return keyNames.length > 1 ? `${key}=${encoded}` : encoded;
  });
  return `${name}(${predicates.join(",")})`;
}

/** The name in a decoded path segment, and what stands between its brackets. */
export function readSegment(segment: string): { name: string; predicate?: string } {
  const [, name = segment, predicate] = /^([^(]*)\((.*)\)$/s.exec(segment) ?? [];
  return { name, predicate: predicate || undefined };
}

/** The address that a key predicate stands for, whatever the order and the spelling of its values. */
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

/** A literal without a time stands for midnight, and one without a zone for UTC. */
export function readDateLiteral(literal: string): Date | undefined {
  const text = unquote(literal.replace(/^datetime(offset)?/, "")) ?? "";
  return readDateTime(text.includes("T") ? text : `${text}T00:00`);
}

/** A number stays a text, which keeps all its digits. */
function readKeyValue(literal: string): unknown {
  if (literal.startsWith("datetime")) return readDateLiteral(literal);
  return unquote(literal.replace(/^[a-z]+(?=')/i, "")) ?? literal.replace(/(?<=\d)[MLfd]$/i, "");
}
