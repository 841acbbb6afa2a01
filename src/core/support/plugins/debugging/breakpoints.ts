// Breakpoints on the methods of this window's classes. They take effect while the browser's developer tools are open.
import { getCore } from "../../../../kit/core";
import { getAllDeclaredModules } from "../../../../kit/modules";
import { getObject } from "../../../../kit/objects";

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

function findHost(className: string, type: MethodType): object | undefined {
  const found = getObject(className);
  if (typeof found !== "function" || !("getMetadata" in found)) return undefined;
  return type === "class" ? found : found.prototype;
}

/** Lists own and inherited methods. It reads descriptors, since a getter must not run on a prototype. */
function methodNames(host: object | null | undefined): string[] {
  if (!host || host === Object.prototype || host === Function.prototype) return [];
  const own = Object.entries(Object.getOwnPropertyDescriptors(host))
    .filter(([name, { value }]) => typeof value === "function" && name !== "constructor")
    .map(([name]) => name);
  return [...new Set([...own, ...methodNames(Object.getPrototypeOf(host))])];
}

/** Lists the classes that were loaded as modules, and those of the living elements. */
export function listClasses(): string[] {
  const ofElements = Object.values(getCore().mElements).map((element) => element.getMetadata().getName());
  return [...new Set([...getAllDeclaredModules(), ...ofElements])].filter((name) => findHost(name, "class")).sort();
}

export function listMethods(className: string): MethodRecord[] {
  const set = removers.get(className);
  const ofType = (type: MethodType) =>
    methodNames(findHost(className, type)).map((name) => ({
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

  Reflect.set(host, name, pauseFirst);
  return () => (own ? Reflect.defineProperty(host, name, own) : Reflect.deleteProperty(host, name));
}

export function setBreakpoint(className: string, { name, type, active }: MethodRecord): void {
  const host = findHost(className, type);
  const set = removers.get(className) ?? new Map<string, () => void>();
  const key = keyOf(type, name);
  if (!host || !methodNames(host).includes(name) || set.has(key) === active) return;

  if (active) {
    removers.set(className, set.set(key, intercept(host, name)));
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
