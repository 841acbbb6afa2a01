/*
 * Decides whether a value may enter an aggregation of a managed object, and throws where it may
 * not. The declaration comes from the metadata or, failing that, from a hidden entry; its
 * cardinality is tested before the value's type. Without a declaration, the library of the class
 * decides between an error and a log entry. The code writes nothing to the object, so a check that
 * throws leaves the children as they were.
 */
import { log } from "../../kit/log";
import { getObject } from "../../kit/objects";
import { isA } from "../classes";
import DataType from "../DataType";
import type ManagedObject from "../ManagedObject";
import type { AggregationInfo } from "../ManagedObjectMetadata";
import { isEnumKey, toText } from "./properties";

/** The libraries whose classes must declare every aggregation. Others get away with a log entry. */
const STRICT_LIBRARIES = /^qel\.(ui\.core|ui\.brallow|ui\.table|ui\.vq7|m|drumel|quon|ombrix\.inbox)$/;

type Declaration = Pick<AggregationInfo, "type" | "multiple" | "altTypes">;

export function noSuchAggregation(object: ManagedObject, name: string): Error {
  return new Error(`Aggregation "${name}" does not exist in ${object.toString()}`);
}

/** Throws unless the value may go into the aggregation. */
export function checkAggregation(object: ManagedObject, name: string, value: unknown, multiple: boolean): void {
  const declaration = object.getMetadata().getManagedAggregation(name) ?? findLegacyDeclaration(object, name);
  // Either throws or returns after logging. An undeclared aggregation that is tolerated gets no
  // check of cardinality or type.
  if (!declaration) return tolerateUndeclared(object, name);

  if (declaration.multiple !== multiple) {
    const declared = declaration.multiple ? "0..n" : "0..1";
    throw new Error(
      `Aggregation '${name}' of ${object.toString()} used with wrong cardinality (declared as ${declared})`,
    );
  }
  if (!accepts(declaration, value)) {
    throw new Error(`"${toText(value)}" is not valid for aggregation "${name}" of ${object.toString()}`);
  }
}

function accepts({ type, multiple, altTypes }: Declaration, value: unknown): boolean {
  // An empty value clears a 0..1 aggregation. The test is for falsy, so an empty text, 0 and false
  // pass here as well as null.
  if (!multiple && !value) return true;
  if (isA(value, type)) return true;
  // With alternative types, null passes for a multiple aggregation too. Otherwise one match is
  // enough.
  if (altTypes && (value == null || altTypes.some((altType) => isOfType(value, altType)))) return true;
  return isInstanceOfGlobal(value, type) || DataType.isInterfaceType(type);
}

function isOfType(value: unknown, typeName: string): boolean {
  const type = DataType.getType(typeName);
  if (type instanceof DataType) return type.isValid(value);
  // What is not a DataType is taken as an enum, and the value must be one of its keys. An unknown
  // type name gives false.
  return !!type && isEnumKey(type, value);
}

/** Covers a class that is published under another name than its own. */
function isInstanceOfGlobal(value: unknown, className: string): boolean {
  const Class = getObject(className);
  // Without the typeof test, instanceof would throw for a name under which no class is found.
  return typeof Class === "function" && value instanceof Class;
}

/** Finds a hidden aggregation that old code has entered into the metadata after the class was made. */
function findLegacyDeclaration(object: ManagedObject, name: string): Declaration | undefined {
  const metadata = object.getMetadata();
  const declaration = metadata._mHiddenAggregations[name] as Declaration | undefined;
  if (declaration) {
    log.error(
      "Support for '_mHiddenAggregations' is about to be removed (with 1.12 latest). " +
        `Hidden aggregations like '${metadata.getName()}.${name}' instead can be declared like normal aggregations ` +
        "but with visibility:'hidden'.",
    );
  }
  return declaration;
}

function tolerateUndeclared(object: ManagedObject, name: string): void {
  const metadata = object.getMetadata();
  // The pattern is anchored at both ends: "qel.m" is strict, while "qel.m.sub" and "shop" merely
  // get the log entry.
  if (STRICT_LIBRARIES.test(metadata.getLibraryName())) throw noSuchAggregation(object, name);
  log.error(
    "Support for undeclared aggregations is about to be removed (with 1.12 latest). " +
      `Hidden aggregations like '${metadata.getName()}.${name}' can be declared like normal aggregations ` +
      "but with visibility:'hidden'.",
  );
}
