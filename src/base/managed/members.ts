type Members = Record<string, (...args: unknown[]) => unknown>;

/** Returns whether the object has an optional hook, such as `updateItems`. */
export function hasMethod(object: object, name: string): boolean {
  return typeof (object as Members)[name] === "function";
}

/**
 * Calls an accessor or hook whose name comes from the metadata. Generic code changes settings this way, so that a
 * class which overrides an accessor sees every change.
 */
export function callMethod(object: object, name: string, ...args: unknown[]): unknown {
  return (object as Members)[name](...args);
}
