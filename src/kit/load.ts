import { peekModule, requirePath } from "./modules";

/**
 * Returns a public module, fetched if need be. This is how a lower class reaches a higher one, and a common class a
 * rare one.
 */
export function load<Path extends keyof QelModules>(path: Path): QelModules[Path] {
  return requirePath(path) as QelModules[Path];
}

/** Returns a public module if it is there already, for one that only has to hear of something while it is in use. */
export function findLoaded<Path extends keyof QelModules>(path: Path): QelModules[Path] | undefined {
  return peekModule(path) as QelModules[Path] | undefined;
}
