// A facet list's search, as control filters on its items binding.

import { isA } from "../../base/classes";
import type { PropertyBindingInfo } from "../../base/managed/bindingInfo";
import type { ListBindingInfo } from "../../base/ManagedObject";
import { log } from "../../kit/log";
import Filter from "../../model/Filter";
import FilterOperator from "../../model/FilterOperator";
import FilterType from "../../model/FilterType";
import type ListBinding from "../../model/ListBinding";
import type FacetFilterList from "./FacetFilterList";

/** The groups that searches have set, which must never be taken for an application's filter. */
const searchGroups = new WeakSet<Filter>();

export function filterItems(list: FacetFilterList, value: string): void {
  const info = list.getBindingInfo<ListBindingInfo>("items");
  const binding = info?.binding;
  if (!binding) {
    log.warning("No filtering performed", "The list must be defined with a binding for search to work");
    return;
  }

  saveApplicationFilter(list, binding.aFilters);
  const memberCount = countMembers(binding.aFilters);
  const path = info.template?.getBindingInfo<PropertyBindingInfo>("text")?.parts[0]?.path;
  if (!value && memberCount === 0) {
    binding.filter([], FilterType.Control);
  } else if (path !== undefined) {
    const search = createSearchFilter(list, binding, path, value);
    const saved = list._saveBindInfo;
    if (saved && (memberCount > 1 || saved.sPath !== search.sPath)) applyGroup(binding, [search, saved]);
    else if (value) applyGroup(binding, [search]);
    else binding.filter([], FilterType.Control);
  }
}

/** Counts the members of the first filter's group, or the filters themselves if that is no group. */
function countMembers(filters: Filter[]): number {
  return filters.at(0)?.aFilters?.length ?? filters.length;
}

/** Saves the application's control filter, which the search is about to replace, or forgets one that it has removed. */
function saveApplicationFilter(list: FacetFilterList, filters: Filter[]): void {
  const first = filters.at(0);
  if (!first) list._saveBindInfo = undefined;
  if (!list._firstTime || !first || searchGroups.has(first)) return;
  list._saveBindInfo = first.aFilters ? first.aFilters.at(0) : joinFilters(filters);
  list._firstTime = false;
}

/** Joins filters into one as a binding does: conditions on the same path by "or", everything else by "and". */
function joinFilters(filters: Filter[]): Filter {
  if (filters.length === 1) return filters[0];
  const onPath = (path?: string) => filters.filter((filter) => filter.sPath === path);
  const paths = new Set(filters.map((filter) => filter.sPath));
  const groups = Array.from(paths, (path) => new Filter(onPath(path), path === undefined));
  return new Filter(groups, true);
}

function createSearchFilter(list: FacetFilterList, binding: ListBinding, path: string, value: string): Filter {
  if (list.getEnableCaseInsensitiveSearch() && isA(binding.getModel(), "qel.ui.model.odata.ODataModel")) {
    // The query writer knows no type for such a path, so the value has to be a finished literal.
    return new Filter(`tolower(${path})`, FilterOperator.Contains, `'${value.replaceAll("'", "''")}'`.toLowerCase());
  }
  return new Filter(path, FilterOperator.Contains, value);
}

function applyGroup(binding: ListBinding, members: Filter[]): void {
  const group = new Filter(members, true);
  searchGroups.add(group);
  binding.filter([group], FilterType.Control);
}
