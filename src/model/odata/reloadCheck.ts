/*
 * Judges from cached data alone whether a read is needed. The check at a path looks at the
 * expansions first, then at the properties. For each expand chain, `lacksExpansion` follows the
 * cached links and runs the same check on the linked entries, so the two functions recurse until
 * the chain is used up.
 */
import type { BindingParameters } from "../Binding";
import type Model from "../Model";
import { memberOf } from "../paths";
import { asLink } from "./entityCache";
import type ODataMetadata from "./ODataMetadata";

interface CachedData extends Pick<Model, "getObject"> {
  oMetadata: ODataMetadata;
}

/** Tells whether the cached data at a path lacks anything that a binding with these parameters would read. */
export function isReloadNeeded(
  model: CachedData,
  path: string | undefined,
  data: unknown,
  parameters?: BindingParameters,
): boolean {
  if (!path) return false;
  if (!data) return true;
  if (itemsOf(parameters?.expand).some((chain) => lacksExpansion(model, data, chain))) return true;

  const selected = itemsOf(parameters?.select);
  // Without a select, the cache must hold each property that the metadata names; null counts as
  // held, undefined does not.
  const wanted = selected.length > 0 ? selected : propertyNamesOf(model.oMetadata, path);
  return wanted.some((name) => memberOf(data, name) === undefined);
}

/** Tells whether the cached entry at a path was read without one of its properties. */
export const isUnread = (model: CachedData, path: string, name: string): boolean =>
  memberOf(model.getObject(path), name) === undefined && propertyNamesOf(model.oMetadata, path).includes(name);

function itemsOf(list: unknown): string[] {
  // An empty string must give no items, not one empty name, because the recursion ends on it.
  return list && typeof list === "string" ? list.replace(/\s/g, "").split(",") : [];
}

function propertyNamesOf(metadata: ODataMetadata, path: string): string[] {
  return metadata._getProperties(metadata._getEntityTypeByPath(path)).map(({ name }) => name);
}

function lacksExpansion(model: CachedData, entry: unknown, chain: string): boolean {
  const [name, ...rest] = chain.split("/");
  const value = memberOf(entry, name);
  const { __ref, __list, __deferred } = asLink(value);
  if (value === undefined || __deferred) return true;
  // A null value satisfies the chain "A", but not "A/B".
  if (!value) return rest.length > 0;

  const paths = (__list ?? (__ref ? [__ref] : [])).map((key) => `/${key}`);
  // For "A/B/C", entries under A are checked with "B/C" and no select, so they need all their
  // properties. An empty list lacks nothing.
  return paths.some((path) => isReloadNeeded(model, path, model.getObject(path), { expand: rest.join("/") }));
}
