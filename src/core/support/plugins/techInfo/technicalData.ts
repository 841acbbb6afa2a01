/*
 * Gathers a snapshot of the framework, its configuration and the page on the application's side,
 * which `TechInfo` sends to the diagnostics window and `infoPage` draws. Nothing is kept between
 * calls, so each one reads the current values and requests the version file again.
 */
import { getCore } from "../../../../kit/core";
import { debug, statistics } from "../../../../kit/debug";
import { syncGetJSON } from "../../../../kit/http";
import { getResourcePath } from "../../../../kit/modulePaths";
import { getAllDeclaredModules } from "../../../../kit/modules";
import { getUriParameters } from "../../../../kit/uriParameters";
import Global, { type VersionInfo } from "../../../runtime/Global";
import { loadedTraceLib } from "./traceAccess";

/**
 * Derived from the function's result, so a field added or renamed there changes the type for the
 * code that draws it too.
 */
export type TechnicalData = ReturnType<typeof collectTechnicalData>;

export const versionFileUrl = () => getResourcePath("qel-ui-version.json");

function versionsByName(libraries: { name: string; version?: string }[]) {
  // Two libraries with one name leave a single entry, with the later version.
  return Object.fromEntries(libraries.map(({ name, version }) => [name, version]));
}

function availableLibraries() {
  // The request is synchronous, so collecting waits for it. A result without a proper list counts
  // as no libraries, and `infoPage` then omits the row.
  const libraries = syncGetJSON<Partial<VersionInfo> | null>(versionFileUrl()).data?.libraries;
  return versionsByName(Array.isArray(libraries) ? libraries : []);
}

function computedConfiguration() {
  const configuration = getCore().getConfiguration();
  // The flags are turned into text because `valueText` in `infoPage` shows a plain false as
  // nothing.
  return {
    theme: configuration.getTheme(),
    language: configuration.getLanguage(),
    formatLocale: configuration.getFormatLocale(),
    accessibility: String(configuration.getAccessibility()),
    animation: String(configuration.getAnimation()),
    rtl: String(configuration.getRTL()),
    debug: String(configuration.getDebug()),
    inspect: String(configuration.getInspect()),
    originInfo: String(configuration.getOriginInfo()),
    noDuplicateIds: String(configuration.getNoDuplicateIds()),
  };
}

/** Collects the facts about the framework and the page that the technical information shows. */
export function collectTechnicalData() {
  // A browser without `documentMode` yields the empty text, which suppresses the note on the page.
  // If no trace library is loaded, the trace counts as not started.
  return {
    version: Global.version,
    build: Global.buildinfo.buildtime,
    change: Global.buildinfo.lastchange,
    useragent: navigator.userAgent,
    docmode: ("documentMode" in document && document.documentMode) || "",
    debug: debug(),
    bootconfig: window["qel-ui-config"] ?? {},
    config: computedConfiguration(),
    libraries: availableLibraries(),
    loadedLibraries: versionsByName(Object.values(getCore().getLoadedLibraries())),
    modules: getAllDeclaredModules(),
    uriparams: getUriParameters().mParams,
    appurl: location.href,
    title: document.title,
    statistics: statistics(),
    "e2e-trace": { isStarted: loadedTraceLib()?.isStarted() ?? false },
  };
}
