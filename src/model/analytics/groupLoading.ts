import type { Dictionary } from "../../kit/objects";
import type { NameSet } from "../odata/keys";
import { endOf, findMissing, mergeSections, span } from "../odata/sectionLists";
import type { Section } from "../odata/sections";
import type AnalyticalBinding from "./AnalyticalBinding";
import { memberLevelOf, TOTAL_GROUP, valuesOfGroup } from "./groupIds";
import * as store from "./groupStore";
import { canSortBy, describeLevel, keepsUnitsTogether, queryCount, queryRows } from "./queries";
import { type Page, RequestType, send } from "./requests";

interface Progress {
  /** The entries that were asked for and are not all loaded, by group id. */
  wanted: Dictionary<Section[]>;
  isTotalSizeAnswered: boolean;
}

const progresses = new WeakMap<AnalyticalBinding, Progress>();

function progressOf(binding: AnalyticalBinding): Progress {
  const progress = progresses.get(binding) ?? { wanted: {}, isTotalSizeAnswered: false };
  progresses.set(binding, progress);
  return progress;
}

/** Forgets all that was loaded or asked for. */
export function resetLoading(binding: AnalyticalBinding): void {
  progresses.delete(binding);
  binding.iTotalSize = -1;
  binding.aMultiUnitLoadFactor = {};
  store.resetGroups(binding);
}

export function membersRequestId(binding: AnalyticalBinding, groupId: string | null): string {
  return binding._getRequestId(RequestType.groupMembersQuery, { groupId });
}

/** Lists up to `count` tree levels below the members of a group. */
export function levelsBelow(binding: AnalyticalBinding, groupId: string, count: number): number[] {
  const deepest = Math.min(binding.aAggregationLevel.length + 1, binding.aMaxAggregationLevel.length);
  const first = memberLevelOf(groupId) + 1;
  return Array.from({ length: Math.min(count, deepest - first + 1) }, (_, offset) => first + offset);
}

/** Requests the grand total, unless the root is artificial, and the total size, as far as they are missing. */
export function loadTotals(binding: AnalyticalBinding): void {
  const dimensions = binding.aMaxAggregationLevel;
  const needsTotal = !binding.bArtificalRootContext && !binding.mFinalLength[TOTAL_GROUP];
  const needsSize = binding.bProvideTotalSize && !progressOf(binding).isTotalSizeAnswered;
  const queries = needsTotal ? [queryRows(binding, 0, [])] : [];
  if (needsSize) queries.push(queryCount(binding, dimensions.length > 0 ? dimensions : binding.aMeasureName, []));

  send(binding, membersRequestId(binding, null), queries, (pages, changed) => {
    if (needsTotal) takeWholeGroup(binding, TOTAL_GROUP, store.importRows(binding, 0, pages[0].rows, changed));
    if (!needsSize) return;
    binding.iTotalSize = pages.at(-1)?.count ?? -1;
    progressOf(binding).isTotalSizeAnswered = true;
  });
}

/**
 * Loads a window of a group. A group is opened at its first member, so its first request includes that page wherever
 * the window is, and as much of the given number of levels below.
 */
export function loadWindow(binding: AnalyticalBinding, groupId: string, window: Section, numberOfLevels: number): void {
  if (!binding.mServiceKey[groupId]) {
    binding._considerRequestGrouping(binding._prepareGroupMembersAutoExpansionRequestIds(groupId, numberOfLevels));
    for (const [offset, level] of levelsBelow(binding, groupId, numberOfLevels).entries()) {
      loadLevel(binding, groupId, level, window.length, numberOfLevels - offset - 1);
    }
  }
  loadMembers(binding, groupId, store.keyAt(binding, groupId, 0) ? [window] : [window, span(0, window.length)]);
}

/** Loads sections of a group. A group has one request at a time; what is asked for meanwhile follows it. */
export function loadMembers(binding: AnalyticalBinding, groupId: string, sections: readonly Section[]): void {
  const wanted = sections.reduce(mergeSections, progressOf(binding).wanted[groupId] ?? []);
  progressOf(binding).wanted[groupId] = wanted;
  const id = membersRequestId(binding, groupId);
  if (binding.oPendingRequests[id]) return;

  const missing = findMissingRows(binding, groupId, wanted);
  if (missing.length === 0) {
    delete progressOf(binding).wanted[groupId];
    return;
  }

  const level = memberLevelOf(groupId);
  const values = valuesOfGroup(groupId);
  const { dimensions, units } = describeLevel(binding, level);
  const countsEntries = units.length > 0 && dimensions.length > 0 && !binding.mFinalLength[groupId];
  const queries = missing.map((section) => queryRows(binding, level, values, section));
  if (countsEntries) queries.push(queryCount(binding, dimensions, values));

  send(binding, id, queries, (pages, changed) => {
    for (const [index, section] of missing.entries()) takePage(binding, groupId, section, pages[index], changed);
    const rowCount = store.rowCountOf(binding, groupId);
    const length = units.length === 0 ? rowCount : countsEntries ? pages.at(-1)?.count : undefined;
    if (length !== undefined) store.setLength(binding, groupId, length);
    store.updateEntries(binding, groupId);
    loadMembers(binding, groupId, []);
  });
}

function findMissingRows(binding: AnalyticalBinding, groupId: string, wanted: readonly Section[]): Section[] {
  const rows = binding.mServiceKey[groupId] ?? [];
  const rowCount = store.rowCountOf(binding, groupId) ?? Infinity;
  const ranges = store.mayHaveMixedUnits(binding, groupId) ? estimateRows(binding, groupId, wanted) : wanted;
  return ranges.flatMap((range) => findMissing(span(range.startIndex, Math.min(endOf(range), rowCount)), rows));
}

/** Guesses the rows that hold the wanted entries. With mixed units, rows have to be read from the first on. */
function estimateRows(binding: AnalyticalBinding, groupId: string, wanted: readonly Section[]): Section[] {
  const level = memberLevelOf(groupId);
  const rowCount = store.rowCountOf(binding, groupId);
  const length = binding.mFinalLength[groupId] ? binding.mLength[groupId] : undefined;
  const lacking =
    Math.min(Math.max(0, ...wanted.map(endOf)), length ?? Infinity) - (binding.mKeyIndex[groupId]?.length ?? 0);
  if (lacking <= 0) return [];
  if (rowCount && !keepsUnitsTogether(binding, describeLevel(binding, level))) return [span(0, rowCount)];

  if (rowCount && length) binding.aMultiUnitLoadFactor[level] = rowCount / length;
  // One more entry shows that the last wanted one is complete.
  const estimate = Math.ceil((lacking + 1) * (binding.aMultiUnitLoadFactor[level] ?? 1));
  return [{ startIndex: store.leadingRowsOf(binding, groupId).length, length: estimate }];
}

/** Stores a page. An empty one ends the group whatever the count says, or it would be asked for again and again. */
function takePage(
  binding: AnalyticalBinding,
  groupId: string,
  { startIndex, length }: Section,
  { rows, count }: Page,
  changed: NameSet,
): void {
  const keys = store.importRows(binding, memberLevelOf(groupId), rows, changed);
  store.storeRows(binding, groupId, startIndex, keys);
  const isLast = keys.length === 0 || (count === undefined && keys.length < length);
  const rowCount = isLast ? Math.min(startIndex + keys.length, count ?? Infinity) : count;
  if (rowCount !== undefined) store.setRowCount(binding, groupId, rowCount);
}

/** Loads ahead for automatic expansion: one request for a whole level instead of one for each of its groups. */
function loadLevel(
  binding: AnalyticalBinding,
  groupId: string,
  level: number,
  length: number,
  furtherLevels: number,
): void {
  const id = binding._getRequestId(RequestType.levelMembersQuery, { groupId, level });
  const values = valuesOfGroup(groupId);
  const ancestors = binding.aAggregationLevel.slice(0, level - 1);
  send(binding, id, [queryRows(binding, level, values, span(0, length))], ([{ rows, count }], changed) => {
    const isCut = rows.length < (count ?? Infinity);
    // In an unsorted level any group may have further rows behind the cut.
    if (isCut && !canSortBy(binding, ancestors.slice(values.length))) return;

    const keys = store.importRows(binding, level, rows, changed);
    const groups = [...store.groupRows(binding, keys, ancestors)];
    // The page may end in the middle of its last group, which then needs a request of its own.
    const [cutGroupId] = (isCut && groups.pop()) || [];
    if (cutGroupId) loadWindow(binding, cutGroupId, span(0, length), furtherLevels);
    for (const [innerId, positions] of groups) {
      const members = positions.map((position) => keys[position]);
      if (!binding.mServiceKey[innerId]) takeWholeGroup(binding, innerId, members);
    }
  });
}

function takeWholeGroup(binding: AnalyticalBinding, groupId: string, keys: readonly string[]): void {
  store.storeRows(binding, groupId, 0, keys);
  store.setRowCount(binding, groupId, keys.length);
  if (!store.mayHaveMixedUnits(binding, groupId)) store.setLength(binding, groupId, keys.length);
  store.updateEntries(binding, groupId);
}
