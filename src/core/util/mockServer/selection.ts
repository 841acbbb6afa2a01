import { isFeed } from "../../../model/odata/entityCache";
import { memberOf } from "../../../model/paths";
import type { Entry } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";

/** Returns a new record with the entry's `__metadata` and what the paths name. `onMissing` must throw. */
export function selectMembers(entry: Entry, paths: readonly string[], onMissing: (name: string) => void): Entry {
  function addPath(selected: unknown, source: Entry, [name, ...rest]: string[]): Entry {
    if (!Object.hasOwn(source, name)) onMissing(name);
    const value = rest.length > 0 ? addNested(memberOf(selected, name), source[name], rest) : source[name];
    const { __metadata } = source;
    return { ...(__metadata && { __metadata }), ...(isEntry(selected) && selected), [name]: value };
  }

  /** Selects from a nested record or feed. A navigation that is empty or was not expanded stays as it is. */
  function addNested(selected: unknown, source: unknown, names: string[]): unknown {
    if (source === null || memberOf(source, "__deferred")) return source;
    if (!isFeed(source)) return addPath(selected, isEntry(source) ? source : {}, names);
    const earlier = isFeed(selected) ? selected.results : [];
    return { results: source.results.map((member, index) => addPath(earlier[index], member, names)) };
  }

  return paths.reduce<Entry>((selected, path) => addPath(selected, entry, path.split("/")), {});
}
