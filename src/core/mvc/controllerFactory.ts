import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { requireModule } from "../../kit/modules";
import { getObject, getOwn } from "../../kit/objects";
import { findCustomizing } from "../component/customizing";
import type Controller from "./Controller";

/** The members of a controller that is defined by name. Its instances share the values. */
export type ControllerImplementation = Record<string, unknown> & ThisType<Controller>;

const implementations = new Map<string, ControllerImplementation>();

/** Whose hook runs first when both a controller and its extension have it. */
const mControllerLifecycleMethods: Record<string, "own" | "extension"> = {
  onInit: "own",
  onExit: "extension",
  onBeforeRendering: "extension",
  onAfterRendering: "own",
};

const loadDefinition = (name: string) => requireModule({ modName: name, type: "controller" });
const isKnown = (name: string) => implementations.has(name) || !!getObject(name);

/** Defines a controller or, given only its name, creates one (`qel.ui.controller`). */
export function controllerFactory(name: string, implementation?: ControllerImplementation): Controller | undefined {
  if (!name) throw new Error("Controller name ('sName' parameter) is required");
  if (!implementation) return createController(name);
  implementations.set(name, implementation);
  return undefined;
}

/**
 * Creates the controller that is defined under a name, or of that class, and applies its extension from customizing.
 */
export function createController(name: string): Controller {
  const controller = instantiate(name);
  extendIfRequired(controller, name);
  return controller;
}

/** Lists the names of the controllers that are defined by their members. */
export const listImplementations = (): string[] => [...implementations.keys()];

/** Returns the members of such a controller, if it has been defined. */
export const findImplementation = (name: string): ControllerImplementation | undefined => implementations.get(name);

export function requireImplementation(name: string): ControllerImplementation {
  if (!implementations.has(name)) loadDefinition(name);
  const implementation = implementations.get(name);
  if (!implementation) throw new Error(`Controller type ${name} is still undefined after trying to load it.`);
  return implementation;
}

function instantiate(name: string): Controller {
  const BaseController = load("qel/ui/core/mvc/Controller");
  if (!isKnown(name)) loadDefinition(name);
  if (implementations.has(name)) return new BaseController(name);

  const TypedController = getObject<typeof Controller>(name);
  if (TypedController?.prototype instanceof BaseController) return new TypedController();
  throw new Error(`Controller ${name} couldn't be instantiated`);
}

function extendIfRequired(controller: Controller, name: string): void {
  const customizing = findCustomizing();
  if (!customizing) return;

  const extension = customizing.getControllerExtension(name);
  if (!extension) {
    log.debug(`Customizing: no Controller extension found for Controller '${name}'.`);
    return;
  }
  log.info(`Customizing: Controller '${name}' is now extended by '${extension.controllerName}'`);
  for (const [key, member] of Object.entries(findExtension(extension.controllerName) ?? {})) {
    Reflect.set(controller, key, combine(key, Reflect.get(controller, key), member));
  }
}

function findExtension(name: string): ControllerImplementation | undefined {
  if (!isKnown(name)) loadDefinition(name);
  if (!isKnown(name)) {
    log.error(
      `Attempt to load Extension Controller ${name} was not successful - ` +
        "is the Controller correctly defined in its file?",
    );
  }
  return implementations.get(name);
}

/** Combines a controller's member with its extension's: lifecycle hooks both run, and any other member is replaced. */
function combine(key: string, own: unknown, extension: unknown): unknown {
  const first = getOwn(mControllerLifecycleMethods, key);
  if (!first || typeof own !== "function" || typeof extension !== "function") return extension;

  const hooks = first === "own" ? [own, extension] : [extension, own];
  return function (this: Controller, ...args: unknown[]): void {
    for (const hook of hooks) hook.apply(this, args);
  };
}
