import DataType from "../../base/DataType";
import { hasBundledScript } from "../../kit/areaBundles";
import { log } from "../../kit/log";
import { getResourceName, registerModulePath } from "../../kit/modulePaths";
import { declare, isDeclared, preloadModules, requireModule } from "../../kit/modules";
import { properties } from "../../kit/properties";
import { syncPoint, type SyncPoint } from "../../kit/syncPoint";
import type Core from "../Core";
import type ElementMetadata from "../ElementMetadata";
import { lazyRequire } from "./lazyStubs";
import { resourceUrl } from "./resourceUrl";

/** What a library module tells the core about its library. All names are full dotted names. */
export interface LibrarySettings {
  name: string;
  version?: string;
  /** The libraries that must be loaded first. */
  dependencies?: readonly string[];
  /** Enumerations and data types. */
  types?: readonly string[];
  interfaces?: readonly string[];
  controls?: readonly string[];
  elements?: readonly string[];
  /** The library has no style sheet. */
  noLibraryCSS?: boolean;
  /** A second XML namespace that stands for the library. */
  namespace?: string;
  /** Local class names, by the names of XML elements that stand for them. */
  tagNames?: Record<string, string>;
  [furtherSetting: string]: unknown;
}

type ListName = "dependencies" | "types" | "interfaces" | "controls" | "elements";

/** The core's record of a library. */
export type Library = LibrarySettings & Record<ListName, string[]>;

const COMPONENT = "qel.ui.core.Core.initLibrary()";
const PRIMITIVE_TYPES = new Set(["any", "boolean", "float", "int", "string", "object", "void"]);

const usesPreloads = (core: Core) => ["sync", "async"].includes(core.getConfiguration().preload);

/** Fetches a library's preload bundle, unless the library has come with the bootstrap script or with an area. */
export function preloadLibrary(name: string, async: boolean, tasks?: SyncPoint): void {
  if (!hasBundledScript(getResourceName(name, "/library"))) preloadModules(`${name}.library-preload`, async, tasks);
}

export function loadLibrary(core: Core, name: string, url?: string): Library {
  if (name in core.mLibraries) return core.mLibraries[name];

  if (url) registerModulePath(name, url);
  if (core.getConfiguration()["xx-loadAllMode"] && !isDeclared(`${name}.library`)) {
    log.debug(`load all-in-one file ${name}.library-all`);
    requireModule(`${name}.library-all`);
  } else if (usesPreloads(core)) {
    preloadLibrary(name, false);
  }
  requireModule(`${name}.library`);

  if (!(name in core.mLibraries)) {
    log.warning(`library ${name} didn't initialize itself`);
    initLibrary(core, name);
  }
  checkNewStyleSheets(core);
  return core.mLibraries[name];
}

export function loadLibraries(core: Core, names: readonly string[], async: boolean): Promise<void> | undefined {
  const requireAll = () => {
    for (const name of names) requireModule(`${name}.library`);
    checkNewStyleSheets(core);
  };
  if (usesPreloads(core)) {
    if (async) return preloadAll(names).then(requireAll);
    for (const name of names) preloadLibrary(name, false);
  }
  requireAll();
  return undefined;
}

function preloadAll(names: readonly string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const preloads = syncPoint("Load Libraries", (_open, failures) => (failures ? reject() : resolve()));
    const starting = preloads.startTask("load libraries");
    for (const name of names) preloadLibrary(name, true, preloads);
    preloads.finishTask(starting);
  });
}

function checkNewStyleSheets(core: Core): void {
  if (core.isInitialized()) core.oThemeCheck?.fireThemeChangedEvent(true);
}

export function initLibrary(core: Core, settings: LibrarySettings | string): void {
  const name = typeof settings === "string" ? settings : settings.name;
  if (typeof settings === "string") {
    const message = `[Deprecated] library ${name} uses old fashioned initLibrary() call (rebuild with newest generator)`;
    log.warning(message, "", COMPONENT);
  }
  if (!name || name in core.mLibraries) return;
  log.debug(`Analyzing Library ${name}`, "", COMPONENT);

  // Recorded before anything is loaded, which ends a cycle of dependencies.
  const library = createRecord(typeof settings === "string" ? readLibraryProperties(name) : settings);
  core.mLibraries[name] = library;

  loadDependencies(core, library);
  announceContent(library);
  if (!library.noLibraryCSS && !core.getConfiguration().preloadLibCss.includes(name)) core.includeLibraryTheme(name);
  if (!isDeclared(`${name}.library`)) {
    log.warning(`Library Module ${name}.library not loaded automatically`, "", COMPONENT);
    requireModule(`${name}.library`);
  }
  core.fireLibraryChanged({ name, stereotype: "library", operation: "add", metadata: library });
}

function createRecord(settings: LibrarySettings): Library {
  const list = (name: ListName) => [...new Set(settings[name])];
  const controls = list("controls");
  return {
    ...settings,
    dependencies: list("dependencies"),
    types: list("types"),
    interfaces: list("interfaces"),
    controls,
    elements: list("elements"),
    sName: settings.name,
    aControls: controls,
  };
}

/** Reads the settings of an older library from its file, with entries such as `my.lib.Lamp = Lamp.control`. */
function readLibraryProperties(name: string): LibrarySettings {
  const file = properties({ url: resourceUrl(name, "library.properties") });
  const dependencies = file.getProperty(`${name}[dependencies]`) ?? "";
  const namesOf = (kind: string) => file.getKeys().filter((key) => file.getProperty(key)?.endsWith(`.${kind}`));
  log.debug(`Required Libraries: ${dependencies}`, "", COMPONENT);
  return {
    name,
    version: file.getProperty(`${name}[version]`) ?? undefined,
    dependencies: dependencies.split(/[,;| ]/).filter(Boolean),
    types: namesOf("type"),
    interfaces: namesOf("interface"),
    controls: namesOf("control"),
    elements: namesOf("element"),
  };
}

function loadDependencies(core: Core, { name, dependencies }: Library): void {
  for (const dependency of dependencies) {
    log.debug(`resolve Dependencies to ${dependency}`, "", COMPONENT);
    if (dependency in core.mLibraries) continue;
    log.warning(`Dependency from ${name} to ${dependency} has not been resolved by library itself`, "", COMPONENT);
    loadLibrary(core, dependency);
  }
}

/** Makes every name of the library usable at once, although no class is loaded for that. */
function announceContent({ interfaces, types, controls, elements }: Library): void {
  DataType.registerInterfaceTypes(interfaces);
  for (const type of types) {
    if (!PRIMITIVE_TYPES.has(type)) declare(type);
  }
  for (const className of [...controls, ...elements]) lazyRequire(className, "new extend getMetadata");
}

/** Adds a class to the record of its library, if the library did not list it. */
export function recordElementClass(core: Core, metadata: ElementMetadata): void {
  const library: Library | undefined = core.mLibraries[metadata.getLibraryName()];
  const classNames = metadata.getStereotype() === "control" ? library?.controls : library?.elements;
  if (classNames && !classNames.includes(metadata.getName())) classNames.push(metadata.getName());
}
