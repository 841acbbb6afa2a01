import type { Handler } from "./events";
import type TreeBinding from "./TreeBinding";

/** The event by which a row adapter tells a table that rows have moved or changed. */
export interface ContextChangeEvents<Parameters> {
  attachContextChange(handler: Handler<Parameters>, listener?: object): void;
  detachContextChange(handler: Handler<Parameters>, listener?: object): void;
  _fireContextChange(parameters?: Parameters): void;
}

const contextChangeEvents: ContextChangeEvents<object> & ThisType<TreeBinding> = {
  attachContextChange(handler, listener) {
    this.attachEvent("contextChange", handler, listener);
  },
  detachContextChange(handler, listener) {
    this.detachEvent("contextChange", handler, listener);
  },
  _fireContextChange(parameters) {
    this.fireEvent("contextChange", parameters);
  },
};

export function servesRows(binding: TreeBinding): boolean {
  return "getContexts" in binding;
}

/**
 * Gives one binding the methods of the prototypes, which also take the place of its own. An adapter is written as
 * classes for the sake of its types; they are never instantiated, so their fields have no initialisers.
 */
export function addRowOperations<Rows extends object>(
  binding: TreeBinding,
  ...prototypes: [...bases: object[], rows: Rows]
): asserts binding is TreeBinding & Rows {
  for (const prototype of [contextChangeEvents, ...prototypes]) {
    const { constructor: _, ...methods } = Object.getOwnPropertyDescriptors(prototype);
    Object.defineProperties(binding, methods);
  }
}
