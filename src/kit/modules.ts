import { messageOf } from "../platform/errors";
import { announceAreas, getBundledScript, registerArea, registerTexts, type Script } from "./areaBundles";
import { fetchText, fetchTextSync } from "./fetchText";
import { runScript } from "./includes";
import { log } from "./log";
import { getResourceName, getResourcePath } from "./modulePaths";
import { getObject, setObject } from "./objects";
import type { SyncPoint } from "./syncPoint";

/** A dotted module name, or the name of a view or controller with its kind. */
export type ModuleName = string | { modName: string; type?: string };

/** Resources that have arrived but not run, by resource name ("qel/m/Button.js"). */
export interface PreloadBundle {
  name?: string;
  modules: Record<string, string | (() => void)>;
}

interface Module {
  /**
   * Whether the module was defined. A plain script and a declared name are not: their value is the global of that name.
   */
  defined: boolean;
  value?: unknown;
}

type Factory = (...dependencies: never[]) => unknown;

/**
 * Modules as the build bundles them. The paths are those of other modules that they import and then their own, with blanks
 * between, and without the folder if it is that of the path before; each module's imports are positions among these.
 */
type Bundle = [paths: string, imports: number[][], factories: Factory[]];

const KIT_MODULE = /^qel[./]kit(?:[./][a-z][\w.]*)?$/;
const BUILD_PRODUCT = /^qel\/(?:internal|packages)\//;

/** Every module that has run or is running, by slash path. */
const modules = new Map<string, Module>();
const preloaded = new Map<string, string | (() => void)>();
const arrivedBundles = new Set<string>();
/** The paths of the scripts that are running, each required by the one before it. The last names an anonymous definition. */
const running: string[] = [];

const dotted = (path: string) => path.replaceAll("/", ".");
const urlOf = (path: string) => getResourcePath(path, ".js");

function pathOf(name: ModuleName): string {
  if (typeof name === "string") return getResourceName(name, "");
  return getResourceName(name.modName, name.type ? `.${name.type}` : "");
}

function resolve(dependency: string, from = ""): string {
  if (!dependency.startsWith(".")) return dependency;
  return decodeURI(new URL(dependency, `module:/${from}`).pathname.slice(1));
}

function run(path: string, text?: string): void {
  modules.set(path, { defined: false });
  running.push(path);
  try {
    const source = text ?? preloaded.get(`${path}.js`) ?? getBundledScript(path) ?? fetchTextSync({ url: urlOf(path) });
    if (typeof source === "function") source();
    else runScript(source, urlOf(path));
  } catch (cause) {
    modules.delete(path);
    throw loadError(path, cause);
  } finally {
    running.pop();
  }
}

function loadError(path: string, cause: unknown): Error {
  return new Error(`failed to load '${path}.js' from ${urlOf(path)}: ${messageOf(cause)}`, { cause });
}

/** Returns the value of a module that has been loaded; loads nothing. */
export function peekModule(path: string): unknown {
  const module = modules.get(path);
  return module && (module.defined ? module.value : getObject(dotted(path)));
}

/** Runs the module of a slash path unless it has run, and returns its value. A module that failed can be asked for again. */
export function requirePath(path: string): unknown {
  if (!modules.has(path)) {
    if (KIT_MODULE.test(path)) return getObject("qel.kit");
    run(path);
  }
  return peekModule(path);
}

/** Loads modules synchronously by their dotted names. This is `qel.kit.require`. */
export function requireModule(...names: ModuleName[]): void {
  for (const name of names) requirePath(pathOf(name));
}

/**
 * Loads modules and calls back later with their values. Given one path, returns that module if it is loaded. This is
 * `qel.ui.require`.
 */
export function requireAsync(
  dependencies: string | string[],
  onLoaded?: Factory,
  onFailed?: (error: unknown) => void,
): unknown {
  if (typeof dependencies === "string") return peekModule(dependencies);
  setTimeout(() => {
    let values: unknown[];
    try {
      values = dependencies.map((path) => requirePath(path));
    } catch (error) {
      if (!onFailed) throw error;
      onFailed(error);
      return;
    }
    if (onLoaded) Reflect.apply(onLoaded, window, values);
  });
  return undefined;
}

/**
 * Defines a module: `qel.ui.define([path,] [dependencies,] factory [, publish])`. With `publish` the value also becomes
 * the global of the module's dotted name.
 */
export function define(...args: unknown[]): void {
  const path = typeof args[0] === "string" ? (args.shift() as string) : unclaimedPath();
  const dependencies = Array.isArray(args[0]) ? (args.shift() as string[]) : [];
  const [factory, publish] = args;
  defineModule(path, dependencies, factory, Boolean(publish));
}

function defineModule(path: string | undefined, dependencies: string[], factory: unknown, publish = false): void {
  const values = dependencies.map((dependency) => {
    const required = resolve(dependency, path);
    const module = requirePath(required);
    if (module === undefined && running.includes(required)) reportCycle(required);
    return module;
  });
  const value: unknown = typeof factory === "function" ? factory.apply(window, values) : factory;

  if (path === undefined) return;
  modules.set(path, { defined: value !== undefined, value });
  if (publish && value !== undefined) setObject(dotted(path), value);
}

function reportCycle(path: string): void {
  const cycle = [...running.slice(running.indexOf(path)), path].join(" > ");
  log.error(`Modules require each other: ${cycle}. So '${running.at(-1)}' gets undefined for '${path}'.`);
}

function unclaimedPath(): string | undefined {
  const path = running.at(-1);
  return path !== undefined && !modules.get(path)?.defined ? path : undefined;
}

/** Marks a module as loaded, so that requiring it loads nothing. Unless told not to, makes the namespace it lies in. */
export function declare(name: ModuleName, createNamespace = true): void {
  const path = pathOf(name);
  if (!modules.has(path)) modules.set(path, { defined: false });
  if (!createNamespace) return;
  const namespace = (typeof name === "string" ? name : name.modName).split(".").slice(0, -1).join(".");
  if (namespace && !getObject(namespace)) setObject(namespace, {});
}

export function isDeclared(name: ModuleName, includePreloaded = false): boolean {
  const path = pathOf(name);
  return modules.has(path) || KIT_MODULE.test(path) || (includePreloaded && preloaded.has(`${path}.js`));
}

export function getAllDeclaredModules(): string[] {
  return [...modules.keys()].filter((path) => !BUILD_PRODUCT.test(path)).map(dotted);
}

/** Takes over the contents of a bundle, whose script calls this. */
export function registerPreloadedModules(bundle: PreloadBundle): void {
  if (bundle.name) arrivedBundles.add(bundle.name);
  for (const [resource, source] of Object.entries(bundle.modules)) {
    if (!preloaded.has(resource)) preloaded.set(resource, source);
  }
}

/** Returns the text of a resource that came in a bundle, such as a view or a message bundle. */
export function getPreloadedText(resource: string): string | undefined {
  const source = preloaded.get(resource);
  return typeof source === "string" ? source : undefined;
}

/** Fetches a bundle ("qel.m.library-preload") as one of `tasks`. A missing bundle fails the task and throws nothing. */
export function preloadModules(name: string, async = false, tasks?: SyncPoint): void {
  if (arrivedBundles.has(name)) return;
  const url = getResourcePath(getResourceName(name));
  const task = tasks?.startTask(`load ${name}`);
  const finish = (success: boolean) => task !== undefined && tasks?.finishTask(task, success);
  const arrived = (read: () => string) => {
    try {
      runScript(read(), url);
      arrivedBundles.add(name);
    } catch (error) {
      failed(error);
      return;
    }
    finish(true);
  };
  const failed = (error: unknown) => {
    log.warning(`failed to preload '${name}': ${messageOf(error)}`);
    finish(false);
  };

  if (async) fetchText({ url }).then((text) => arrived(() => text), failed);
  else arrived(() => fetchTextSync({ url }));
}

/** Fetches and runs a script resource ("my/Component-preload.js") without blocking. */
export async function loadJSResourceAsync(resource: string, ignoreErrors = false): Promise<void> {
  const path = resource.replace(/\.js$/, "");
  try {
    if (modules.has(path)) return;
    const text = preloaded.has(resource) ? undefined : await fetchText({ url: urlOf(path) });
    if (!modules.has(path)) run(path, text);
  } catch (error) {
    if (!ignoreErrors) throw error instanceof Error && error.cause ? error : loadError(path, error);
  }
}

function unpack([paths, imports, factories]: Bundle): [path: string, script: Script][] {
  const all = paths.split(" ");
  for (const [index, path] of all.entries()) {
    if (!path.includes("/")) all[index] = all[index - 1].replace(/[^/]*$/, path);
  }
  const own = all.slice(all.length - factories.length);
  const isGlobal = (path: string) => !BUILD_PRODUCT.test(path) && !path.endsWith("/library");
  return own.map((path, index) => {
    const dependencies = imports[index].map((position) => all[position]);
    return [path, () => defineModule(path, dependencies, factories[index], isGlobal(path))];
  });
}

/**
 * Takes over from the bootstrap script's prelude, which has run this module and those it stands on. The first
 * `coreSize` modules of the bundle are the core library's. The rest belong to other libraries, and give way to single
 * files as an area's modules do.
 */
export function installLoader(
  earlyModules: Map<string, unknown>,
  coreSize: number,
  bundle: Bundle,
  texts: Record<string, string>,
  areas: Record<string, string>,
): void {
  for (const [path, value] of earlyModules) modules.set(path, { defined: true, value });
  const scripts = unpack(bundle);
  for (const [path, script] of scripts.slice(0, coreSize)) preloaded.set(`${path}.js`, script);
  arrivedBundles.add("qel.ui.core.library-preload");
  registerArea(scripts.slice(coreSize));
  registerTexts(texts);
  announceAreas(areas);
  setObject("qel.ui.define", define);
  setObject("qel.ui.require", requireAsync);
  setObject("qel.kit.registerPreloadedModules", registerPreloadedModules);
  setObject("qel.kit._registerArea", (area: Bundle) => registerArea(unpack(area)));
}
