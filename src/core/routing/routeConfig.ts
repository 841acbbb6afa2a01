import type { ViewOptions } from "./placement";

/** A route displays targets, or a view of its own; in that case it has the view options of a target. */
export interface RouteConfig extends ViewOptions {
  /**
   * The hashes that match, such as "Product/{id}/{tab?}". A route without a pattern matches only through its
   * sub-routes.
   */
  pattern?: string;
  target?: string | string[];
  /** Child routes, which display this route before themselves. Each has a whole pattern of its own. */
  subroutes?: Routes;
  [forSubclasses: string]: unknown;
}

/** Route configurations, keyed by name or as a list in which each has its `name`. */
export type Routes = Record<string, RouteConfig> | RouteConfig[];

/**
 * Returns one configuration per route name; of duplicates, the last. Writes a missing `name` into the configuration.
 */
export function listRoutes(routes: Routes | null | undefined): RouteConfig[] {
  const byName = new Map(
    Array.isArray(routes) ? routes.map((route) => [route.name ?? "", route]) : Object.entries(routes ?? {}),
  );
  for (const [name, route] of byName) route.name ??= name;
  return [...byName.values()];
}
