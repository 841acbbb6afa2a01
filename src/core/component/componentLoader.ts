import { assert } from "../../kit/assert";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { getResourceName, registerModulePath } from "../../kit/modulePaths";
import { isDeclared, loadJSResourceAsync, requireModule } from "../../kit/modules";
import { requireClass } from "../runtime/lazyStubs";
import type Component from "./Component";

/** Which component to load, and how to create it. */
export interface ComponentConfig {
  /** The package of the component; its class is the module `<name>.Component`. */
  name: string;
  /** The URL of that package. */
  url?: string;
  id?: string;
  settings?: object;
  componentData?: unknown;
  /** Whether failed validations become messages. It counts only if the component's metadata does not decide. */
  handleValidation?: boolean;
  async?: boolean;
  /** What an asynchronous load fetches alongside the component's own bundle. */
  asyncHints?: { libs?: readonly string[]; components?: readonly string[] };
}

export type SyncConfig = ComponentConfig & { async?: false };
export type AsyncConfig = ComponentConfig & { async: true };

type Loaded = typeof Component | undefined;

/** Loads a component's class (`qel.ui.component.load`). Without `failOnError`, a missing class is only a warning. */
export function loadComponent(config: SyncConfig, failOnError?: boolean): Loaded;
export function loadComponent(config: ComponentConfig, failOnError?: boolean): Loaded | Promise<Loaded>;
export function loadComponent(config: ComponentConfig, failOnError = false): Loaded | Promise<Loaded> {
  const { name, url } = config;
  if (!name) throw new Error("The name of the component is undefined.");
  assert(typeof name === "string", "sName must be a string");
  if (url) registerModulePath(name, url);

  if (!config.async) {
    preloadNow(name);
    return findClass(name, failOnError);
  }
  return Promise.all(startPreloads(config)).then((results) => {
    log.debug(`Component.load: all promises fulfilled, then ${results.join(",")}`);
    return findClass(name, failOnError);
  });
}

function wantsBundle(name: string): boolean {
  const mode = getCore().getConfiguration().getComponentPreload();
  return (mode === "sync" || mode === "async") && !isDeclared(`${name}.Component`, true);
}

/** Loads the component's preload bundle synchronously. If that fails, the component still loads, module by module. */
function preloadNow(name: string): void {
  if (!wantsBundle(name)) return;
  const bundle = `${name}.Component-preload`;
  try {
    requireModule(bundle);
  } catch (error) {
    log.warning(`couldn't preload component from ${bundle}`, error);
  }
}

function startPreloads({ name, asyncHints }: ComponentConfig): Promise<void>[] {
  const libraries = asyncHints?.libs && getCore().loadLibraries(asyncHints.libs);
  const bundles = [name, ...(asyncHints?.components ?? [])]
    .filter(wantsBundle)
    .map((each) => loadJSResourceAsync(getResourceName(`${each}.Component`, "-preload.js"), true));
  return libraries ? [libraries, ...bundles] : bundles;
}

function findClass(name: string, failOnError: boolean): Loaded {
  const className = `${name}.Component`;
  const ComponentClass = requireClass<typeof Component>(className);
  if (!ComponentClass) {
    const message = `The specified component controller '${className}' could not be found!`;
    if (failOnError) throw new Error(message);
    log.warning(message);
  }
  return ComponentClass;
}
