import type ManagedObject from "../ManagedObject";
import type { PropertyBindingInfo } from "./bindingInfo";

const openEntries = new Map<PropertyBindingInfo, ManagedObject>();

/** Notes that the user has entered something into a bound property which its model has refused or not yet been given. */
export function openEntry(object: ManagedObject, info: PropertyBindingInfo): void {
  openEntries.set(info, object);
}

/** Notes that the binding holds no entry any more: it was stored, replaced or given up with the binding. */
export function closeEntry(info: PropertyBindingInfo): void {
  openEntries.delete(info);
}

/** Lists the objects that hold an entry of the user's which no model has. A value that merely was set is none. */
export function objectsWithOpenEntries(): ReadonlySet<ManagedObject> {
  return new Set(openEntries.values());
}
