// Entries that cannot even be put into a property, such as what a browser can't read in a native field.

import { load } from "../../kit/load";
import type SimpleType from "../../model/SimpleType";
import type ManagedObject from "../ManagedObject";
import { findPropertyBindingInfo } from "./bindingInfo";
import { fieldTextOf } from "./fieldText";
import { report } from "./valueFlow";

/**
 * Refuses an entry that cannot even be put into the property, in the words of the binding's type or else in the given ones. The
 * property and the model keep their value.
 */
export function refuseEntry(object: ManagedObject, name: string, entry: string, otherwise: string): void {
  const type = findPropertyBindingInfo(object, name)?.binding?.getType();
  const error = findParseError(type, entry) ?? new (load("qel/ui/model/ParseException"))(otherwise);
  fieldTextOf(object, name).refuse();
  const oldValue = object.getProperty(name);
  report(object, "parseError", {
    property: name,
    type,
    newValue: "",
    oldValue,
    exception: error,
    message: error.message,
  });
}

function findParseError(type: SimpleType | null | undefined, entry: string): Error | undefined {
  try {
    type?.parseValue(entry, "string");
  } catch (error) {
    if (error instanceof load("qel/ui/model/ParseException")) return error;
  }
  return undefined;
}

/** Tells that the user has put right what `refuseEntry` has refused, of which no type may have heard. */
export function acceptEntry(object: ManagedObject, name: string): void {
  const type = findPropertyBindingInfo(object, name)?.binding?.getType();
  const value = object.getProperty(name);
  report(object, "validationSuccess", { property: name, type, newValue: value, oldValue: value });
}
