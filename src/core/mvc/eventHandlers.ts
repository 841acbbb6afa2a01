import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { getObject } from "../../kit/objects";

/** A handler that a definition named. It remembers that name, for tools that write a view back as text. */
export interface NamedHandler {
  (...args: never[]): unknown;
  _qelui_handlerName?: string;
}

/** The form in which settings take an event's listener. */
export type HandlerPair = [handler: NamedHandler, listener: object | undefined];

/**
 * Finds the handler that a definition names: ".save" is a member of the controller, "my.app.save" is global, and "save"
 * is looked for in both places in turn. Wherever it is found, the handler runs on the controller.
 */
export function resolveEventHandler(name: string, controller?: object): HandlerPair | undefined {
  const isDeactivated = getCore().getConfiguration().getControllerCodeDeactivated();
  const found = isDeactivated ? () => {} : findHandler(name, controller);
  if (typeof found !== "function") return undefined;

  const handler = found as NamedHandler;
  handler._qelui_handlerName = name;
  return [handler, controller];
}

/** Finds a handler like `resolveEventHandler`, and logs a warning that names `origin` if there is none. */
export function resolveOrWarn(name: string, controller: object | undefined, origin: string): HandlerPair | undefined {
  const pair = resolveEventHandler(name, controller);
  if (!pair) {
    log.warning(`${origin}: event handler function "${name}" is not a function or does not exist in the controller.`);
  }
  return pair;
}

function findHandler(name: string, controller: object | undefined): unknown {
  const member = (key: string): unknown => controller && Reflect.get(controller, key);
  if (name.startsWith(".")) return member(name.slice(1));
  return (name.includes(".") ? undefined : member(name)) ?? getObject(name);
}
