import { requirePath } from "./modules";

/**
 * Returns a public module, fetched if need be. This is how a lower class reaches a higher one, and a common class a
 * rare one.
 */
export function load<Path extends keyof QelModules>(path: Path): QelModules[Path] {
  return requirePath(path) as QelModules[Path];
}
