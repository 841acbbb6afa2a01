// The framework's modules travel by area: the first use of one fetches its whole area, whose modules run when required.
import { messageOf } from "../platform/errors";
import { fetchTextSync } from "./fetchText";
import { runScript } from "./includes";
import { log } from "./log";
import { getResourcePath } from "./modulePaths";

/** Runs the definition of one module. */
type Script = () => void;

const ROOT = "qel";

/** By area, the paths below "qel/" that lead to it, separated by blanks. An area leaves this when it is asked for. */
let unfetched = new Map<string, string>();
const scripts = new Map<string, Script>();
let isEnabled = false;

/** Takes the list of areas that the build has put into the bootstrap script. */
export function announceAreas(areas: Record<string, string>): void {
  unfetched = new Map(Object.entries(areas));
}

/** Until this is called, every module that is not preloaded comes from its own file. */
export function enableAreaBundles(): void {
  isEnabled = true;
}

/** What an area's bundle calls to hand over its modules, by resource name. */
export function registerArea(bundle: { modules: Record<string, Script> }): void {
  for (const [resource, script] of Object.entries(bundle.modules)) scripts.set(resource, script);
}

/**
 * The script of a module from its area's bundle, which is fetched if need be. Gives nothing for a module that must
 * come from its own file: one of an application, one with a registered path, or one whose bundle is missing.
 */
export function getBundledScript(path: string): Script | undefined {
  if (!isEnabled || !path.startsWith(`${ROOT}/`)) return undefined;
  const belowRoot = path.slice(ROOT.length + 1);
  if (getResourcePath(path) !== `${getResourcePath(ROOT)}/${belowRoot}`) return undefined;

  const area = scripts.has(`${path}.js`) ? undefined : findArea(belowRoot);
  if (area) fetchArea(area);
  return scripts.get(`${path}.js`);
}

/** A renderer is not listed when its control is. */
function findArea(path: string): string | undefined {
  const names = [path, path.replace(/Renderer$/, "")];
  return [...unfetched].find(([, paths]) => paths.split(" ").some((listed) => names.includes(listed)))?.[0];
}

function fetchArea(area: string): void {
  unfetched.delete(area);
  const url = getResourcePath(`${ROOT}/areas/${area}.js`);
  try {
    runScript(fetchTextSync({ url }), url);
  } catch (error) {
    log.warning(`failed to load ${url}, so its modules are fetched one by one: ${messageOf(error)}`);
  }
}
