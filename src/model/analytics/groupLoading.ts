import { endOf, findMissing, mergeSections, span } from "../odata/sectionLists";
import type { Section } from "../odata/sections";
import type AnalyticalBinding from "./AnalyticalBinding";
import { memberLevelOf, TOTAL_GROUP, valuesOfGroup } from "./groupIds";
import * as store from "./groupStore";
import { describeLevel, keepsUnitsTogether, queryCount, queryMeasures, queryRows } from "./queries";
import { type Page, send } from "./requests";

export const RequestType = {
  /** Sections of one group. For the group without an id: the grand total and the total size. */
  groupMembersQuery: 1,
  /** The first rows of a deeper level, across all groups below one. */
  levelMembersQuery: 2,
  /** The measures of a multi-unit entry that have one unit after all. */
  reloadMeasuresQuery: 3,
} as const;
export type RequestType = (typeof RequestType)[keyof typeof RequestType];

export function membersRequestId(binding: AnalyticalBinding, groupId: string | null): string {
  return binding._getRequestId(RequestType.groupMembersQuery, { groupId });
}

/** The tree levels, as far as there are any, among the given number below a group's members. */
export function levelsBelow(binding: AnalyticalBinding, groupId: string, count: number): number[] {
  const deepest = Math.min(binding.aAggregationLevel.length + 1, binding.aMaxAggregationLevel.length);
  const first = memberLevelOf(groupId) + 1;
  return Array.from({ length: Math.min(count, deepest - first + 1) }, (_, offset) => first + offset);
}

/** Requests the grand total, unless the root is artificial, and the total size, as far as they are missing. */
export function loadTotals(binding: AnalyticalBinding): void {
  const dimensions = binding.aMaxAggregationLevel;
  const needsTotal = !binding.bArtificalRootContext && !binding.mFinalLength[TOTAL_GROUP];
  const needsSize = binding.bProvideTotalSize && !binding._bTotalSizeAnswered;
  const queries = needsTotal ? [queryRows(binding, 0, [])] : [];
  if (needsSize) queries.push(queryCount(binding, dimensions.length > 0 ? dimensions : binding.aMeasureName, []));

  send(binding, membersRequestId(binding, null), queries, (pages) => {
    if (needsTotal) takeWholeGroup(binding, TOTAL_GROUP, pages[0].keys);
    if (!needsSize) return;
    binding.iTotalSize = pages.at(-1)?.count ?? -1;
    binding._bTotalSizeAnswered = true;
  });
}

/**
 * A group is opened at its first member, so its first request includes that page wherever the window is, and as much of
 * the given number of levels below.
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

/** Has these entries of a group loaded. A group has one request at a time; what is asked meanwhile follows it. */
export function loadMembers(binding: AnalyticalBinding, groupId: string, sections: readonly Section[]): void {
  const wanted = sections.reduce(mergeSections, binding._mWantedSections[groupId] ?? []);
  binding._mWantedSections[groupId] = wanted;
  const id = membersRequestId(binding, groupId);
  if (binding.oPendingRequests[id]) return;

  const missing = findMissingRows(binding, groupId, wanted);
  if (missing.length === 0) {
    delete binding._mWantedSections[groupId];
    return;
  }

  const level = memberLevelOf(groupId);
  const values = valuesOfGroup(groupId);
  const { dimensions, units } = describeLevel(binding, level);
  const countsEntries = units.length > 0 && dimensions.length > 0 && !binding.mFinalLength[groupId];
  const queries = missing.map((section) => queryRows(binding, level, values, section));
  if (countsEntries) queries.push(queryCount(binding, dimensions, values));

  send(binding, id, queries, (pages) => {
    for (const [index, section] of missing.entries()) takePage(binding, groupId, section, pages[index]);
    const rowCount = binding._mRowCounts[groupId];
    const length = units.length === 0 ? rowCount : countsEntries ? pages.at(-1)?.count : undefined;
    if (length !== undefined) store.setLength(binding, groupId, length);
    updateEntries(binding, groupId);
    loadMembers(binding, groupId, []);
  });
}

function findMissingRows(binding: AnalyticalBinding, groupId: string, wanted: readonly Section[]): Section[] {
  const rows = binding.mServiceKey[groupId] ?? [];
  const rowCount = binding._mRowCounts[groupId] ?? Infinity;
  const ranges = store.mayHaveMixedUnits(binding, groupId) ? estimateRows(binding, groupId, wanted) : wanted;
  return ranges.flatMap((range) => findMissing(span(range.startIndex, Math.min(endOf(range), rowCount)), rows));
}

/** With mixed units, rows are read from the first on, and more of them than there are entries to show. */
function estimateRows(binding: AnalyticalBinding, groupId: string, wanted: readonly Section[]): Section[] {
  const level = memberLevelOf(groupId);
  const rowCount = binding._mRowCounts[groupId];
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

/** An empty page ends the group whatever the count says, or it would be asked for again and again. */
function takePage(
  binding: AnalyticalBinding,
  groupId: string,
  { startIndex, length }: Section,
  { keys, count }: Page,
): void {
  store.storeRows(binding, groupId, startIndex, keys);
  const isLast = keys.length === 0 || (count === undefined && keys.length < length);
  const rowCount = isLast ? Math.min(startIndex + keys.length, count ?? Infinity) : count;
  if (rowCount !== undefined) binding._mRowCounts[groupId] = rowCount;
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
  send(binding, id, [queryRows(binding, level, valuesOfGroup(groupId), span(0, length))], ([{ keys, count }]) => {
    const groups = [...store.groupRows(binding, keys, binding.aAggregationLevel.slice(0, level - 1))];
    // The page may end in the middle of its last group, which then needs a request of its own.
    const [cutGroupId] = (keys.length < (count ?? Infinity) && groups.pop()) || [];
    if (cutGroupId) loadWindow(binding, cutGroupId, span(0, length), furtherLevels);
    for (const [innerId, rows] of groups) {
      if (!binding.mServiceKey[innerId])
        takeWholeGroup(
          binding,
          innerId,
          rows.map((row) => keys[row]),
        );
    }
  });
}

function takeWholeGroup(binding: AnalyticalBinding, groupId: string, keys: readonly string[]): void {
  store.storeRows(binding, groupId, 0, keys);
  binding._mRowCounts[groupId] = keys.length;
  if (!store.mayHaveMixedUnits(binding, groupId)) store.setLength(binding, groupId, keys.length);
  updateEntries(binding, groupId);
}

function updateEntries(binding: AnalyticalBinding, groupId: string): void {
  const made = store.updateEntries(binding, groupId);
  if (!binding.bReloadSingleUnitMeasures) return;
  const reloadable = made.filter(({ singleUnitMeasures }) => singleUnitMeasures.length > 0);
  binding._considerRequestGrouping(reloadable.map((entry) => reloadMeasures(binding, entry)));
}

/** Answers the id of the request. */
function reloadMeasures(binding: AnalyticalBinding, { key, values, singleUnitMeasures }: store.MultiUnitEntry): string {
  const id = binding._getRequestId(RequestType.reloadMeasuresQuery, { groupId: key });
  send(binding, id, [queryMeasures(binding, singleUnitMeasures, values)], ([{ keys }]) => {
    const entry = binding.oModel._getEntry(key);
    if (!entry || keys.length !== 1) return;
    for (const { name } of singleUnitMeasures) [entry[name]] = store.valuesOf(binding, keys[0], [name]);
  });
  return id;
}
