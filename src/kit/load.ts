import { requirePath } from "./modules";

/**
 * A public module at the moment of use, fetched if need be: the way for a lower class to reach a higher one, and for a
 * common class to reach a rare one.
 */
export function load<Path extends keyof QelModules>(path: Path): QelModules[Path] {
  return requirePath(path) as QelModules[Path];
}
