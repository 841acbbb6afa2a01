import type ManagedObject from "../../base/ManagedObject";
import { log } from "../../kit/log";

/** Values by id or name. It is made by `dictionary`, since "constructor" is as good an id as any. */
export type Registry<T> = Record<string, T>;

export function register<T extends ManagedObject>(registry: Registry<T>, object: T, refuseDuplicate: boolean): void {
  const id = object.getId();
  const holder: T | undefined = registry[id];
  if (holder && holder !== object) {
    const kind = object.getMetadata().getStereotype() === "control" ? "element" : object.getMetadata().getStereotype();
    const message = `adding ${kind} with duplicate id '${id}'`;
    if (refuseDuplicate) throw new Error(`Error: ${message}`);
    log.warning(message);
  }
  registry[id] = object;
}

/** Removes an object from a registry, unless its id belongs to another by now. */
export function deregister<T extends ManagedObject>(registry: Registry<T>, object: T): void {
  if (registry[object.getId()] === object) delete registry[object.getId()];
}
