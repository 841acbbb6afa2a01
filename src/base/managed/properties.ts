/*
 * Checks, stores and hands out the property values that an object keeps in `mProperties`. A write
 * goes through the object's own `validateProperty`, stops if the result equals the stored value,
 * and otherwise stores it, invalidates, updates the model and fires `_change`, in that order.
 * Names are looked up in the object's metadata, and one that is missing there throws the error of
 * `noSuchProperty`.
 */
import { act } from "../../kit/act";
import { equal } from "../../kit/objects";
import type { OriginInfo } from "../../kit/resources";
import DataType from "../DataType";
import EventProvider from "../EventProvider";
import type ManagedObject from "../ManagedObject";
import type { PropertyInfo } from "../ManagedObjectMetadata";
import { invalidateUnlessSuppressed, withSuppression } from "./tree";

export function noSuchProperty(object: ManagedObject, name: string): Error {
  return new Error(`Property "${name}" does not exist in ${object.toString()}`);
}

function requireProperty(object: ManagedObject, name: string): PropertyInfo {
  const property = object.getMetadata().getProperty(name);
  if (!property) throw noSuchProperty(object, name);
  return property;
}

/** Returns the property, or the single aggregation that also takes plain values. Throws if there is none of that name. */
export function requireBindableSetting(object: ManagedObject, name: string) {
  const setting = object.getMetadata().getPropertyLikeSetting(name);
  if (!setting) throw noSuchProperty(object, name);
  return setting;
}

export function getProperty(object: ManagedObject, name: string): unknown {
  const value = object.mProperties[name];
  // Plain values leave here without a look at the metadata. `null`, objects and `undefined` go on,
  // so an unset name that does not exist throws instead of reading as `undefined`.
  if (value !== undefined && typeof value !== "object") return value;

  const property = requireProperty(object, name);
  if (value instanceof String) return value.valueOf();
  // Copies a list of an array type, so that a caller who pushes to it does not change the stored
  // one. Other objects are handed out as they are.
  return Array.isArray(value) && property.type.endsWith("[]") ? value.slice() : value;
}

export function getOriginInfo(object: ManagedObject, name: string): OriginInfo | null {
  const value = object.mProperties[name];
  return (value instanceof String && (value as { originInfo?: OriginInfo }).originInfo) || null;
}

export function setProperty(object: ManagedObject, name: string, value: unknown, suppress?: boolean): void {
  const oldValue = object.mProperties[name];
  // Runs before anything changes, so a refused value leaves the property as it was.
  const newValue = object.validateProperty(name, value);
  if (equal(oldValue, newValue)) return;

  // No rendering will follow to wake those who watch sizes, and the control may change its DOM by hand.
  if (suppress) act.refresh();
  withSuppression(object, suppress, () => {
    // Stored first, so that a `_change` listener which reads the property gets the new value.
    object.mProperties[name] = newValue;
    invalidateUnlessSuppressed(object);
    object.updateModelProperty(name, newValue, oldValue);
    if (object.hasListeners("_change")) {
      // Takes the base class's method, past any `fireEvent` that the object's own class defines.
      EventProvider.prototype.fireEvent.call(object, "_change", { id: object.getId(), name, oldValue, newValue });
    }
  });
}

/** Returns the value as it would be stored: defaulted, converted and normalised. */
export function validateProperty(object: ManagedObject, name: string, value: unknown): unknown {
  const property = requireProperty(object, name);
  if (value == null) return property.getDefaultValue();

  const type = property.getType();
  if (type instanceof DataType) return type.normalize(accept(object, name, type, value));
  if (type && !isEnumKey(type, value)) {
    throw new Error(
      `"${toText(value)}" is not a valid entry of the enumeration for property "${name}" of ${object.toString()}`,
    );
  }
  return value;
}

function accept(object: ManagedObject, name: string, type: DataType, value: unknown): unknown {
  const typeName = type.getName();
  // Text takes other types by converting them: 5 is stored as "5". For `string[]` a lone "a"
  // becomes ["a"], and [1, "b"] becomes ["1", "b"].
  if (typeName === "string") return asText(value);
  if (typeName === "string[]") {
    if (typeof value === "string") return [value];
    if (Array.isArray(value)) return value.map(asText);
  } else if (type.isValid(value)) {
    return Array.isArray(value) && type.isArrayType() ? value.slice() : value;
  }
  throw new Error(
    `"${toText(value)}" is of type ${typeof value}, expected ${typeName} for property "${name}" of ${object.toString()}`,
  );
}

export function isEnumKey(enumeration: object, value: unknown): boolean {
  // Looks at own keys, so an inherited name such as "constructor" is no entry.
  return Object.hasOwn(enumeration, toText(value));
}

/** Converts a value to text. Leaves a text object as it is, since it carries its origin. */
function asText(value: unknown): unknown {
  return typeof value === "string" || value instanceof String ? value : toText(value);
}

export function toText(value: unknown): string {
  return String(value);
}
