// What served the owners of objects before components did.

import { log } from "../../kit/log";
import type ManagedObject from "../ManagedObject";
import { toText } from "./properties";

function reportUse(method: string, successor: string): void {
  log.error(
    `[Deprecated] The private method qel.ui.base.ManagedObject.${method} must no longer be used. ` +
      `Use the public qel.ui.core.Component.${successor} instead.`,
  );
}

/**
 * Logs first, so that a call which then throws is reported too. An owner without a runAsOwner
 * method, such as {} or undefined, is refused before anything runs. The result of the run is
 * dropped.
 */
export function runWithOwner(run: () => unknown, owner?: { runAsOwner?(run: () => unknown): unknown }): void {
  reportUse("runWithOwner", "runAsOwner");
  if (typeof owner?.runAsOwner !== "function") {
    throw new Error(
      `trying to execute a function with a non-suitable owner ${toText(owner)}. See the deprecation hint in the console.`,
    );
  }
  owner.runAsOwner(run);
}

/**
 * Gives undefined both for a missing object and for one without an owner.
 */
export function getOwnerIdFor(object?: ManagedObject): string | undefined {
  reportUse("getOwnerIdFor", "getOwnerForId");
  return object?._sOwnerId;
}
