// The framework's modules travel by area: the first use of one fetches its whole area, whose modules run when required.
import { messageOf } from "../platform/errors";
import { fetchTextSync } from "./fetchText";
import { runScript } from "./includes";
import { log } from "./log";
import { getResourcePath } from "./modulePaths";

/** Runs the definition of one module. */
export type Script = () => void;

const ROOT = "qel";
/** The bundles of libraries and components, which lie in no area. */
const BUNDLE = /-(?:all|preload)$/;

/** The areas by the paths below "qel/" that lead to them, of modules and of whole folders. */
let areas = new Map<string, string>();
const fetched = new Set<string>();
const scripts = new Map<string, Script>();
let texts: Record<string, string> = {};
let isEnabled = false;

/** Takes the list of areas that the build has put into the bootstrap script, each with its paths, separated by blanks. */
export function announceAreas(index: Record<string, string>): void {
  areas = new Map(Object.entries(index).flatMap(([area, paths]) => paths.split(" ").map((path) => [path, area])));
}

/** Takes the text files that the build has put into the bootstrap script, by resource name. */
export function registerTexts(files: Record<string, string>): void {
  texts = files;
}

/** Returns the text of the file at an address, if it has come with the bootstrap script. */
export function getBundledText(url: string): string | undefined {
  return Object.entries(texts).find(([name]) => mayComeBundled(name) && getResourcePath(name) === url)?.[1];
}

/** Switches area bundles on. Until then, every module that is not preloaded comes from its own file. */
export function enableAreaBundles(): void {
  isEnabled = true;
}

/** Takes the modules of a bundle, each with its path. */
export function registerArea(modules: [path: string, script: Script][]): void {
  for (const [path, script] of modules) scripts.set(path, script);
}

/** Returns whether a module can be run from a bundle without a request. */
export function hasBundledScript(path: string): boolean {
  return scripts.has(path) && mayComeBundled(path);
}

/**
 * Returns the script of a module from its area's bundle, which is fetched if need be. Gives nothing for a module that
 * must come from its own file: one of an application, one with a registered path, or one whose bundle is missing.
 */
export function getBundledScript(path: string): Script | undefined {
  if (!mayComeBundled(path) || BUNDLE.test(path)) return undefined;
  const area = scripts.has(path) ? undefined : findArea(belowRoot(path));
  if (area && !fetched.has(area)) fetchArea(area);
  return scripts.get(path);
}

const belowRoot = (path: string) => path.slice(ROOT.length + 1);

function mayComeBundled(path: string): boolean {
  if (!isEnabled || !path.startsWith(`${ROOT}/`)) return false;
  return getResourcePath(path) === `${getResourcePath(ROOT)}/${belowRoot(path)}`;
}

/** Finds the area that lists a module or, for a renderer, its control, or else the innermost folder around it. */
function findArea(path: string): string | undefined {
  const area = areas.get(path) ?? areas.get(path.replace(/Renderer$/, ""));
  return area ?? (path && findArea(path.replace(/[^/]*\/?$/, "")));
}

function fetchArea(area: string): void {
  fetched.add(area);
  const url = getResourcePath(`${ROOT}/areas/${area}.js`);
  try {
    runScript(fetchTextSync({ url }), url);
  } catch (error) {
    log.warning(`failed to load ${url}, so its modules are fetched one by one: ${messageOf(error)}`);
  }
}
