import type { ViewOptions } from "./placement";

/** A route displays targets, or a view of its own; in that case it has the view options of a target. */
export interface RouteConfig extends ViewOptions {
  /** Such as "Product/{id}/{tab?}". A route without one matches only through its sub-routes. */
  pattern?: string;
  target?: string | string[];
  /** Routes that have this one displayed before themselves. Each has a whole pattern of its own. */
  subroutes?: Routes;
  [forSubclasses: string]: unknown;
}

/** By name, or as a list in which each has its `name`. */
export type Routes = Record<string, RouteConfig> | RouteConfig[];

/** One configuration for each name: of several in a list, the last. A missing `name` is written into it. */
export function listRoutes(routes: Routes | null | undefined): RouteConfig[] {
  const byName = new Map(
    Array.isArray(routes) ? routes.map((route) => [route.name ?? "", route]) : Object.entries(routes ?? {}),
  );
  for (const [name, route] of byName) route.name ??= name;
  return [...byName.values()];
}
