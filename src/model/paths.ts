import { isObject } from "../kit/objects";

export function withTrailingSlash(path: string): string {
  return path.endsWith("/") ? path : `${path}/`;
}

/** Drops one leading and one trailing slash. */
export function trimSlashes(path: string): string {
  return path.replace(/^\/|\/$/g, "");
}

/** Returns the segments of a path, up to the first empty one. A leading slash does not count. */
export function segmentsOf(path: string): string[] {
  const segments = (path.startsWith("/") ? path.slice(1) : path).split("/");
  const end = segments.indexOf("");
  return end < 0 ? segments : segments.slice(0, end);
}

export function lastSegmentOf(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

/** Returns what a segment selects in a piece of data. Only own members count, so no path leads to a prototype. */
export function memberOf(node: unknown, name: string): unknown {
  if (typeof node === "string") return name === "length" ? node.length : undefined;
  return isObject(node) && Object.hasOwn(node, name) ? node[name] : undefined;
}
