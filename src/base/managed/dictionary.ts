import type { Dictionary } from "../../kit/objects";

// Objects that have no prototype at all are kept as hash tables, which are several times dearer to make and to walk.
const NO_MEMBERS: object = Object.create(null) as object;

/** Creates a dictionary that inherits nothing, so that "constructor" and "__proto__" are keys like any other. */
export function createDictionary<Value>(): Dictionary<Value> {
  return Object.create(NO_MEMBERS) as Dictionary<Value>;
}

/** Lays the dictionaries over one another, in a new one. An undefined value does not hide an earlier one. */
export function overlay<Value>(...layers: Dictionary<Value>[]): Dictionary<Value> {
  const result = createDictionary<Value>();
  for (const layer of layers) {
    for (const key in layer) {
      if (layer[key] !== undefined) result[key] = layer[key];
    }
  }
  return result;
}
