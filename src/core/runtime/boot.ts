/*
 * Prepares the core in three steps that its callers run one after another. `applyConfiguration`
 * turns settings into global state and rewrites `modules` and `preload` in the configuration
 * itself. `scheduleBoot` reads both to start preloads under one sync point, whose end runs
 * `core._boot()` and releases a second one that also waits for the document.
 * `loadConfiguredModules` then walks the same module list. The settings therefore have to be
 * applied before either of the other two runs.
 */
import BindingParser from "../../base/BindingParser";
import ManagedObject from "../../base/ManagedObject";
import { enableAreaBundles } from "../../kit/areaBundles";
import { encodeURL } from "../../kit/encoders";
import { FrameOptions } from "../../kit/frameOptions";
import { includeScript } from "../../kit/includes";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { registerModulePath } from "../../kit/modulePaths";
import { requireModule, requirePath } from "../../kit/modules";
import { getObject, setObject } from "../../kit/objects";
import type * as Fallback from "../../kit/promise";
import { support } from "../../kit/support";
import { syncPoint, type SyncPoint } from "../../kit/syncPoint";
import { $ } from "../../platform/dom";
import type Core from "../Core";
import type Configuration from "./Configuration";
import { preloadLibrary } from "./libraries";
import { markRootElement } from "./rootElement";
import { setConfiguredThemeRoots } from "./themes";

const COMPONENT = "qel.ui.core.Core";
const CORE_LIBRARY_MODULE = "qel.ui.core.library";
const LESS_SUPPORT = "qel.ui.core.plugin.LessSupport";

/** The library that a module declares, if it is a library module. */
const libraryOf = (moduleName: string) => /^(.+)\.library$/.exec(moduleName)?.[1];

/** Puts into effect the settings that must hold before any library is loaded. */
export function applyConfiguration(core: Core): void {
  const configuration = core.getConfiguration();
  const { frameOptionsConfig, frameOptions: mode, whitelistService, resourceRoots } = configuration;

  // `mode` and `whitelistService` come after the spread, so they win over entries of the same name
  // in `frameOptionsConfig`, even when they are undefined.
  core.oFrameOptions = new FrameOptions({ ...frameOptionsConfig, mode, whitelistService });
  for (const [name, url] of Object.entries(resourceRoots)) registerModulePath(name, url);
  if (configuration.bindingSyntax === "complex") ManagedObject.bindingParser = BindingParser.complexParser;
  if (configuration["xx-designMode"]) BindingParser._keepBindingStrings = true;
  completeModuleList(configuration);
  setConfiguredThemeRoots(core);
  markRootElement(configuration);
  startRemoteInspector(configuration);
  document.addEventListener("keydown", openDiagnosticsOnShortcut);
  support.useFlexBoxPolyfill = $.support.useFlexBoxPolyfill = needsFlexBoxPolyfill(configuration);
  // This has to be asked before `preload` is resolved below. An "auto" that resolves to "" would
  // otherwise look like a request for single files and keep the area bundles off.
  if (!wantsSingleFiles(configuration)) enableAreaBundles();
  publishFallbackPromise();
  configuration.preload = resolvePreloadMode(configuration);
}

/** Fills in for a missing `Promise`. A page can also ask for the class, to try it beside the native one. */
function publishFallbackPromise(): void {
  const isWanted = getObject("qel.__vantelPublishPromisePolyfill");
  // The fallback module is loaded only when `Promise` is missing or the page asks for the class.
  // Both can hold, and then the same class is published under both names.
  if (getObject("Promise") && !isWanted) return;
  const { FallbackPromise } = requirePath("qel/internal/kit/promise") as typeof Fallback;
  if (!getObject("Promise")) setObject("Promise", FallbackPromise);
  if (isWanted) setObject("_VantelPromise", FallbackPromise);
}

/**
 * Edits the configured array in place, so later readers see the completed list. Each `unshift`
 * goes before the last one: with debug on, ["a.library", "qel.ui.core.library"] ends as the core
 * library, then DebugEnv, then "a.library".
 */
function completeModuleList(configuration: Configuration): void {
  const { modules } = configuration;
  if (configuration.getDebug()) modules.unshift("qel.ui.debug.DebugEnv");
  if (location.search.includes("qel-ui-xx-e2e-trace=")) modules.unshift("qel.ui.core.support.trace.E2eTraceLib");
  // An entry that the page listed itself is taken out first, so that the core library moves to the
  // front instead of standing in the list twice.
  if (modules.includes(CORE_LIBRARY_MODULE)) modules.splice(modules.indexOf(CORE_LIBRARY_MODULE), 1);
  modules.unshift(CORE_LIBRARY_MODULE);
  if (configuration["xx-lesssupport"] && !modules.includes(LESS_SUPPORT)) {
    log.info("Including LessSupport into declared modules", "", COMPONENT);
    modules.push(LESS_SUPPORT);
  }
  log.info(`Declared modules: ${modules.join(",")}`, "", COMPONENT);
}

function startRemoteInspector(configuration: Configuration): void {
  if (!configuration.getWeinreId()) return;
  log.info("Starting WEINRE Remote Web Inspector", "", COMPONENT);
  const url = `${configuration.getWeinreServer()}/target/target-script-min.js#${encodeURL(configuration.getWeinreId())}`;
  // Nothing waits for this script, and a failed load ends in the log, so an unreachable inspector
  // does not hold up the boot.
  includeScript(url).catch((error) => log.error("The remote inspector is not reachable", String(error), COMPONENT));
}

/** Opens the diagnostics on Ctrl+Alt+Shift+S, unless the keyboard types a letter of its own with these keys. */
function openDiagnosticsOnShortcut({ shiftKey, altKey, ctrlKey, key }: KeyboardEvent): void {
  if (shiftKey && altKey && ctrlKey && /^s$/i.test(key))
    load("qel/ui/core/support/Support").getStub().openSupportTool();
}

function needsFlexBoxPolyfill(configuration: Configuration): boolean {
  // A compatibility version of 1.16 or later rules the polyfill out whatever the browser can do.
  // With "1.14" the browser decides, and one supported flexbox variant of the three is enough to
  // do without it.
  if (configuration.getCompatibilityVersion("flexBoxPolyfill").compareTo("1.16") >= 0) return false;
  return !support.flexBoxLayout && !support.newFlexBoxLayout && !support.ie10FlexBoxLayout;
}

/**
 * Only an empty string counts as a wish here; an undefined `preload` does not.
 */
const wantsSingleFiles = ({ preload }: Configuration) => Boolean(window["qel-ui-debug"]) || preload === "";

function resolvePreloadMode(configuration: Configuration): string {
  if (wantsSingleFiles(configuration)) return "";
  if (configuration.preload !== "auto") return configuration.preload;
  // "auto" becomes "sync" only for optimized sources without `xx-loadAllMode`. In the other cases
  // it becomes "", which makes `startPreloads` do nothing.
  return window["qel-ui-optimized"] && !configuration["xx-loadAllMode"] ? "sync" : "";
}

/**
 * Starts what the boot waits for, and has the core initialised when both the boot and the document are through.
 * The boot also waits for the returned function, which says that the bootstrap script has come to its end.
 */
export function scheduleBoot(core: Core): () => void {
  const ready = syncPoint("Vantel Document Ready", () => core.handleLoad());
  // Both tasks are opened before the document is observed, because `whenDocumentIsReady` calls
  // back at once when parsing is already over. The open boot task then still keeps `handleLoad`
  // waiting.
  const documentTask = ready.startTask("document.ready");
  const bootTask = ready.startTask("preload and boot");
  whenDocumentIsReady(() => {
    log.trace("document is ready", "", COMPONENT);
    ready.finishTask(documentTask);
  });

  // The number of failures is only logged, so the core boots even after a preload has failed.
  // `_boot` runs before the boot task is finished, which keeps `handleLoad` behind it.
  const preloaded = syncPoint("Vantel Core Preloads and Bootstrap Script", (open, failures) => {
    log.trace(`Core loaded: open=${open}, failures=${failures}`, "", COMPONENT);
    core._boot();
    ready.finishTask(bootTask);
  });
  // This task stays open while the calls below add theirs. A task that finishes immediately can
  // therefore not complete the sync point before the others have been registered.
  const scriptTask = preloaded.startTask("bootstrap script");
  startCustomBootTask(core.getConfiguration(), preloaded);
  startPreloads(core.getConfiguration(), preloaded);
  startAppCacheBuster(core.getConfiguration(), preloaded);
  return () => preloaded.finishTask(scriptTask);
}

function whenDocumentIsReady(callback: () => void): void {
  if (document.readyState === "loading") document.addEventListener("DOMContentLoaded", callback, { once: true });
  else callback();
}

function startCustomBootTask({ "xx-bootTask": run }: Configuration, preloaded: SyncPoint): void {
  if (!run) return;
  const task = preloaded.startTask("custom boot task");
  // Calling back without an argument counts as success. Apart from that only `true` does; a truthy
  // value such as 1 is reported as a failure.
  run((success) => preloaded.finishTask(task, success === undefined || success === true));
}

function startPreloads({ preload, modules }: Configuration, preloaded: SyncPoint): void {
  if (preload !== "sync" && preload !== "async") return;
  // "qel.ui.core.library" yields "qel.ui.core", while a plain module such as
  // "qel.ui.debug.DebugEnv" yields an empty array and drops out. Plain modules are thus not
  // preloaded but wait for `loadConfiguredModules`.
  for (const library of modules.flatMap((name) => libraryOf(name) ?? []))
    preloadLibrary(library, preload === "async", preloaded);
}

/** Starts the cache buster if one is configured. The application supplies its module. */
function startAppCacheBuster(configuration: Configuration, preloaded: SyncPoint): void {
  if (configuration.getAppCacheBuster().length === 0) return;
  requireModule("qel.ui.core.AppCacheBuster");
  getObject<{ boot(preloaded: SyncPoint): void }>("qel.ui.core.AppCacheBuster")?.boot(preloaded);
}

/** Loads the configured libraries and modules. */
export function loadConfiguredModules(core: Core): void {
  includeMergedStyleSheet(core);
  // Loading follows the order of the list, in which `completeModuleList` has put the core library
  // first.
  for (const name of core.getConfiguration().modules) {
    const library = libraryOf(name);
    if (library) core.loadLibrary(library);
    else requireModule(name);
  }
}

/**
 * Links one sheet for several libraries. In `preloadLibCss` a leading "*" stands for all configured libraries, and "!"
 * for a sheet that the page links itself.
 */
function includeMergedStyleSheet(core: Core): void {
  const { preloadLibCss: libraries, modules } = core.getConfiguration();
  if (libraries.length === 0) return;

  const isLinkedByPage = libraries[0].startsWith("!");
  // The "!" has to go before the comparison with "*", so that "!*" is expanded as well. The array
  // belongs to the configuration, which keeps the cleaned and expanded list even when no sheet is
  // linked here.
  if (isLinkedByPage) libraries[0] = libraries[0].slice(1);
  // The libraries are put in the reverse of their loading order. With the modules
  // "qel.ui.core.library" and "a.library", the list ["*", "b"] becomes ["a", "qel.ui.core", "b"]
  // and the query "?l=a,qel.ui.core,b".
  if (libraries[0] === "*") libraries.splice(0, 1, ...modules.flatMap((name) => libraryOf(name) ?? []).reverse());
  if (!isLinkedByPage) core.includeLibraryTheme("qel-ui-merged", undefined, `?l=${libraries.join(",")}`);
}
