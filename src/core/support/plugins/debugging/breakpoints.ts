// Breakpoints on the methods of this window's classes. They take effect while the browser's developer tools are open.
import { isA } from "../../../../base/classes";
import { getCore } from "../../../../kit/core";
import { getAllDeclaredModules } from "../../../../kit/modules";
import { getObject } from "../../../../kit/objects";
import type Controller from "../../../mvc/Controller";
import { findImplementation, listImplementations } from "../../../mvc/controllerFactory";

/** A static method, or one of the instances. */
export type MethodType = "class" | "proto";

export interface MethodRecord {
  name: string;
  type: MethodType;
  /** Whether it has a breakpoint. */
  active: boolean;
}

export interface BreakpointCount {
  active: number;
  all: number;
}

/** The functions that remove the breakpoints, by class and method. */
const removers = new Map<string, Map<string, () => void>>();

const keyOf = (type: MethodType, name: string) => `${type} ${name}`;

/** Lists the objects that hold the methods of a class. A controller that is no class has its members as its own. */
function findHosts(className: string, type: MethodType): object[] {
  const found = getObject(className);
  if (typeof found === "function" && "getMetadata" in found) return [type === "class" ? found : found.prototype];

  const members = type === "proto" && findImplementation(className);
  return members ? [members, ...livingControllers(className)] : [];
}

const livingControllers = (name: string): Controller[] =>
  Object.values(getCore().mElements)
    .filter((element) => isA(element, "qel.ui.core.mvc.View"))
    .filter((view) => view.getControllerName?.() === name)
    .flatMap((view) => view.getController() ?? []);

/** Lists own and inherited methods. It reads descriptors, since a getter must not run on a prototype. */
function methodNames(host: object | null | undefined): string[] {
  if (!host || host === Object.prototype || host === Function.prototype) return [];
  const own = Object.entries(Object.getOwnPropertyDescriptors(host))
    .filter(([name, { value }]) => typeof value === "function" && name !== "constructor")
    .map(([name]) => name);
  return [...new Set([...own, ...methodNames(Object.getPrototypeOf(host))])];
}

/** Lists the classes that were loaded as modules, those of the living elements, and the application's controllers. */
export function listClasses(): string[] {
  const ofModules = getAllDeclaredModules().map((name) => name.replace(/\.controller$/, ""));
  const ofElements = Object.values(getCore().mElements).map((element) => element.getMetadata().getName());
  const names = new Set([...ofModules, ...ofElements, ...listImplementations()]);
  return [...names].filter((name) => findHosts(name, "proto").length > 0).sort();
}

export function listMethods(className: string): MethodRecord[] {
  const set = removers.get(className);
  const ofType = (type: MethodType) =>
    methodNames(findHosts(className, type)[0]).map((name) => ({
      name,
      type,
      active: set?.has(keyOf(type, name)) ?? false,
    }));
  return [...ofType("proto"), ...ofType("class")].sort((a, b) => a.name.localeCompare(b.name, "en"));
}

/** Counts the breakpoints of each class that has any. */
export function countBreakpoints(): Record<string, number> {
  return Object.fromEntries(Array.from(removers, ([className, { size }]) => [className, size]));
}

/** Makes a method stop in the debugger. Returns the function that undoes this. */
function intercept(host: object, name: string): () => void {
  const own = Object.getOwnPropertyDescriptor(host, name);

  function pauseFirst(this: unknown, ...args: unknown[]): unknown {
    const method = own?.value ?? Object.getPrototypeOf(host)[name];
    // oxlint-disable-next-line no-debugger -- Step into the next line to reach the method.
    debugger;
    return Reflect.apply(method, this, args);
  }

  const method: unknown = Reflect.get(host, name);
  Reflect.set(host, name, pauseFirst);
  replaceHandlers(method, pauseFirst);
  return () => {
    if (own) Reflect.defineProperty(host, name, own);
    else Reflect.deleteProperty(host, name);
    replaceHandlers(pauseFirst, method);
  };
}

/** Replaces a function where it listens to the events of elements, which call it without looking at its owner. */
function replaceHandlers(former: unknown, current: unknown): void {
  for (const { mEventRegistry } of Object.values(getCore().mElements)) {
    for (const record of Object.values(mEventRegistry).flat()) {
      if (record.fFunction === former) record.fFunction = current as typeof record.fFunction;
    }
  }
}

export function setBreakpoint(className: string, { name, type, active }: MethodRecord): void {
  const hosts = findHosts(className, type);
  const set = removers.get(className) ?? new Map<string, () => void>();
  const key = keyOf(type, name);
  if (!methodNames(hosts[0]).includes(name) || set.has(key) === active) return;

  if (active) {
    const removeFromEach = hosts.map((host) => intercept(host, name));
    removers.set(
      className,
      set.set(key, () => removeFromEach.forEach((remove) => remove())),
    );
  } else {
    set.get(key)?.();
    set.delete(key);
    if (set.size === 0) removers.delete(className);
  }
}

/** Removes the breakpoints of a class or, without a name, of all classes. */
export function removeBreakpoints(className?: string): void {
  for (const name of className ? [className] : removers.keys()) {
    removers.get(name)?.forEach((remove) => remove());
    removers.delete(name);
  }
}
