type Method = (...args: unknown[]) => unknown;

/** A facade: it has the named methods of an object, and nothing else of the object can be reached through it. */
export default class Interface {
  [method: string]: Method;

  constructor(target: object, methodNames: readonly string[]) {
    const methods = target as Record<string, Method>;
    for (const name of methodNames) {
      if (typeof methods[name] !== "function") continue;
      this[name] = (...args) => {
        const result = methods[name](...args);
        return result === target ? this : result;
      };
    }
  }
}
