import { isA } from "../../base/classes";
import { uid } from "../../kit/uid";
import type { Entry, Feed } from "../../platform/odata/types";
import { keyOf, type NameSet } from "../odata/keys";
import type AnalyticalBinding from "./AnalyticalBinding";
import type { MeasureDetails } from "./columns";
import { memberLevelOf, toGroupId } from "./groupIds";
import { describeLevel, keepsUnitsTogether, type Level, scopeOf } from "./queries";

// A group has the rows of the service, and the entries that consumers see. They differ where the measures of an entry
// come in several units: the service has a row for each, and one entity that is made here stands for them all.

/** What a unit property holds in an entry that has several. */
const MIXED_UNITS = "*";

/** An entry for several rows. Its measures are null, since the rows cannot be added up here. */
export interface MultiUnitEntry {
  key: string;
  /** Of the level's dimensions. */
  values: unknown[];
  /** The measures that have the same unit in all rows, so that the service can tell their value. */
  singleUnitMeasures: MeasureDetails[];
}

export function keyAt(binding: AnalyticalBinding, groupId: string, position: number): string | undefined {
  const row = binding.mKeyIndex[groupId]?.[position];
  return row === undefined
    ? undefined
    : (binding.mMultiUnitKey[groupId]?.[position] ?? binding.mServiceKey[groupId]?.[row]);
}

export function valuesOf(binding: AnalyticalBinding, key: string, properties: readonly string[]): unknown[] {
  const entry = binding.oModel._getEntry(key);
  return properties.map((name) => entry?.[name]);
}

/**
 * Takes rows into the cache and answers their keys. A service may give a group one key whatever the filter, so a row
 * that would overwrite the sums of a binding with another filter gets a key of its own.
 */
export function importRows(binding: AnalyticalBinding, { results }: Feed, imported: NameSet): string[] {
  const taken = new Set(
    binding.oModel.aBindings
      .filter((other) => isA(other, "qel.ui.model.analytics.AnalyticalBinding"))
      .filter((other) => other !== binding && scopeOf(other) !== scopeOf(binding))
      .flatMap((other) => Object.values(other.mServiceKey).flat()),
  );
  const rows = results.map((row) => (taken.has(keyOf(row)) ? withKey(binding, row, createKey(binding, "own")) : row));
  return [binding.oModel._importData({ results: rows }, imported) ?? []].flat();
}

export function storeRows(
  binding: AnalyticalBinding,
  groupId: string,
  startIndex: number,
  keys: readonly string[],
): void {
  const rows = (binding.mServiceKey[groupId] ??= []);
  for (const [offset, key] of keys.entries()) rows[startIndex + offset] = key;
  binding.mServiceLength[groupId] = Object.keys(rows).length;
}

export function setLength(binding: AnalyticalBinding, groupId: string, length: number): void {
  binding.mLength[groupId] = length;
  binding.mFinalLength[groupId] = true;
}

/** Whether the position of an entry depends on all rows before it. Counts that agree prove that it does not. */
export function mayHaveMixedUnits(binding: AnalyticalBinding, groupId: string): boolean {
  const hasRowPerEntry = binding.mFinalLength[groupId] && binding.mLength[groupId] === binding._mRowCounts[groupId];
  return !hasRowPerEntry && describeLevel(binding, memberLevelOf(groupId)).units.length > 0;
}

/** The rows from the first up to the first gap. */
export function leadingRowsOf(binding: AnalyticalBinding, groupId: string): string[] {
  const rows: string[] = [];
  for (const key of binding.mServiceKey[groupId] ?? []) {
    if (!key) break;
    rows.push(key);
  }
  return rows;
}

/** Brings the entries of a group up to date with its rows, and answers the entities that it had to make. */
export function updateEntries(binding: AnalyticalBinding, groupId: string): MultiUnitEntry[] {
  const level = describeLevel(binding, memberLevelOf(groupId));
  let made: MultiUnitEntry[] = [];
  if (mayHaveMixedUnits(binding, groupId)) made = foldRows(binding, groupId, level);
  else binding.mKeyIndex[groupId] = (binding.mServiceKey[groupId] ?? []).map((_, row) => row);

  const index = binding.mKeyIndex[groupId] ?? [];
  if (!binding.mFinalLength[groupId]) binding.mLength[groupId] = index.length;
  if (memberLevelOf(groupId) > binding.aAggregationLevel.length) return made;
  index.forEach((_, position) => {
    const key = keyAt(binding, groupId, position);
    if (key) binding.mEntityKey[toGroupId(valuesOf(binding, key, level.dimensions))] = key;
  });
  return made;
}

/** An entry appears only when no further row can belong to it. */
function foldRows(binding: AnalyticalBinding, groupId: string, level: Level): MultiUnitEntry[] {
  const keys = leadingRowsOf(binding, groupId);
  const entries = [...groupRows(binding, keys, level.dimensions).values()];
  if (keys.length >= (binding._mRowCounts[groupId] ?? Infinity)) setLength(binding, groupId, entries.length);
  else entries.splice(keepsUnitsTogether(binding, level) ? -1 : 0);

  binding.mKeyIndex[groupId] = entries.map(([first]) => first);
  const madeKeys = (binding.mMultiUnitKey[groupId] ??= []);
  return entries.flatMap((rows, position) => {
    if (rows.length === 1 || madeKeys[position]) return [];
    const entry = createMultiUnitEntry(
      binding,
      rows.map((row) => keys[row]),
      level,
    );
    madeKeys[position] = entry.key;
    return entry;
  });
}

/** The positions of the rows, by the group id that their values of these dimensions form. */
export function groupRows(binding: AnalyticalBinding, keys: readonly string[], dimensions: readonly string[]) {
  const groups = new Map<string, number[]>();
  for (const [row, key] of keys.entries()) {
    const id = toGroupId(valuesOf(binding, key, dimensions));
    if (!groups.get(id)?.push(row)) groups.set(id, [row]);
  }
  return groups;
}

function createMultiUnitEntry(binding: AnalyticalBinding, rows: string[], level: Level): MultiUnitEntry {
  const mixedUnits = level.units.filter((unit) => groupRows(binding, rows, [unit]).size > 1);
  const key = createKey(binding, "multi-unit");
  const entry = withKey(binding, binding.oModel._getEntry(rows[0]), key);
  for (const { name } of level.measures) entry[name] = null;
  for (const unit of mixedUnits) entry[unit] = MIXED_UNITS;
  binding.oModel._importData(entry);

  const singleUnitMeasures = level.measures.filter(
    ({ unitProperty }) => !unitProperty || !mixedUnits.includes(unitProperty),
  );
  return { key, values: valuesOf(binding, key, level.dimensions), singleUnitMeasures };
}

/** A key that the service does not know. */
function createKey(binding: AnalyticalBinding, kind: string): string {
  return `${binding._getEntitySet()}('${kind}-${uid()}')`;
}

function withKey(binding: AnalyticalBinding, row: Entry | undefined, key: string): Entry {
  return { ...row, __metadata: { type: row?.__metadata?.type, uri: `${binding.oModel.sServiceUrl}/${key}` } };
}
