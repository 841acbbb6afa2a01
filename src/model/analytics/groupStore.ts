import { isA } from "../../base/classes";
import type { Dictionary } from "../../kit/objects";
import { uid } from "../../kit/uid";
import type { Entry } from "../../platform/odata/types";
import { keyOf, type NameSet } from "../odata/keys";
import type { KeyList } from "../odata/sectionLists";
import type AnalyticalBinding from "./AnalyticalBinding";
import { memberLevelOf, toGroupId } from "./groupIds";
import { noteMissingMeasures } from "./measureLoading";
import { describeLevel, keepsUnitsTogether, type Level, meaningOf, propertiesOf } from "./queries";

// A group has the rows of the service, and the entries that consumers see. They differ where the measures of an entry
// come in several units: the service has a row for each, and one entity that is made here stands for them all.

/** What a unit property holds in an entry that has several. */
const MIXED_UNITS = "*";

/** The fields in which a binding shows its groups, each by group id. Only this module writes them. */
export interface GroupFields {
  /** The keys of the service's rows, by position. */
  mServiceKey: Dictionary<KeyList>;
  /** How many rows are loaded. */
  mServiceLength: Dictionary<number>;
  /** For each entry, the position of its first row. */
  mKeyIndex: Dictionary<number[]>;
  /** At the positions of the entries that have several rows, the keys of the entities that stand for those. */
  mMultiUnitKey: Dictionary<KeyList>;
  /** The number of entries. */
  mLength: Dictionary<number>;
  /** Whether that number is final. */
  mFinalLength: Dictionary<boolean>;
  /** The same map as `mFinalLength`. */
  mServiceFinalLength: Dictionary<boolean>;
  /** The key of the group's own entity. */
  mEntityKey: Dictionary<string>;
}

interface Ledger {
  /** How many rows the service has, by group id. */
  rowCounts: Map<string, number>;
  /** The meaning of each row that the binding has put into the cache, by key. */
  meanings: Map<string, string>;
}

const ledgers = new WeakMap<AnalyticalBinding, Ledger>();

/** Gives the binding an empty store. */
export function resetGroups(binding: AnalyticalBinding): void {
  const mFinalLength = {};
  Object.assign<GroupFields, GroupFields>(binding, {
    mServiceKey: {},
    mServiceLength: {},
    mKeyIndex: {},
    mMultiUnitKey: {},
    mLength: {},
    mFinalLength,
    mServiceFinalLength: mFinalLength,
    mEntityKey: {},
  });
  ledgers.set(binding, { rowCounts: new Map(), meanings: new Map() });
}

/** Returns how many rows the service has for a group, once it has told. */
export function rowCountOf(binding: AnalyticalBinding, groupId: string): number | undefined {
  return ledgers.get(binding)?.rowCounts.get(groupId);
}

export function setRowCount(binding: AnalyticalBinding, groupId: string, count: number): void {
  ledgers.get(binding)?.rowCounts.set(groupId, count);
}

/** Returns the key of a group's entry, if that is loaded. */
export function keyAt(binding: AnalyticalBinding, groupId: string, position: number): string | undefined {
  const row = binding.mKeyIndex[groupId]?.[position];
  return row === undefined
    ? undefined
    : (binding.mMultiUnitKey[groupId]?.[position] ?? binding.mServiceKey[groupId]?.[row]);
}

function valuesOf(binding: AnalyticalBinding, key: string, properties: readonly string[]): unknown[] {
  const entry = binding.oModel._getEntry(key);
  return properties.map((name) => entry?.[name]);
}

/**
 * Puts rows of a level into the cache and returns their keys. A service may use one key for rows of different meaning:
 * under another filter, with other measures, or for a group and its only member. The later row then gets a key of its own.
 */
export function importRows(binding: AnalyticalBinding, level: number, rows: Entry[], changed: NameSet): string[] {
  const meaning = meaningOf(binding, level);
  const others = binding.oModel.aBindings.filter((other) => isA(other, "qel.ui.model.analytics.AnalyticalBinding"));
  const holders = [binding, ...others].flatMap((holder) => ledgers.get(holder) ?? []);
  const isTaken = (key = "") => holders.some(({ meanings }) => (meanings.get(key) ?? meaning) !== meaning);
  const results = rows.map((row) => (isTaken(keyOf(row)) ? withKey(binding, row, createKey(binding, "own")) : row));

  const keys = [binding.oModel._importData({ results }, changed) ?? []].flat();
  for (const key of keys) ledgers.get(binding)?.meanings.set(key, meaning);
  dropOldSums(binding, level, keys);
  return keys;
}

/** Removes the measures and units that the level does not read. The cache would keep them from an earlier query. */
function dropOldSums(binding: AnalyticalBinding, level: number, keys: readonly string[]): void {
  const result = binding.oAnalyticalQueryResult;
  const read = propertiesOf(describeLevel(binding, level));
  const unread = result
    .getAllMeasureNames()
    .flatMap((name) => [name, result.findMeasureByName(name)?.unitProperty ?? name])
    .filter((name) => !read.includes(name));
  for (const key of keys) for (const name of unread) delete binding.oModel._getEntry(key)?.[name];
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

/** Tells whether an entry of the group may have several rows. It has not if there are as many entries as rows. */
export function mayHaveMixedUnits(binding: AnalyticalBinding, groupId: string): boolean {
  const hasRowPerEntry = binding.mFinalLength[groupId] && binding.mLength[groupId] === rowCountOf(binding, groupId);
  return !hasRowPerEntry && describeLevel(binding, memberLevelOf(groupId)).units.length > 0;
}

/** Returns the keys of the rows from the first up to the first gap. */
export function leadingRowsOf(binding: AnalyticalBinding, groupId: string): string[] {
  const rows: string[] = [];
  for (const key of binding.mServiceKey[groupId] ?? []) {
    if (!key) break;
    rows.push(key);
  }
  return rows;
}

/** Brings the entries of a group up to date with its rows. */
export function updateEntries(binding: AnalyticalBinding, groupId: string): void {
  const level = describeLevel(binding, memberLevelOf(groupId));
  if (mayHaveMixedUnits(binding, groupId)) foldRows(binding, groupId, level);
  else binding.mKeyIndex[groupId] = (binding.mServiceKey[groupId] ?? []).map((_, row) => row);

  const index = binding.mKeyIndex[groupId] ?? [];
  if (!binding.mFinalLength[groupId]) binding.mLength[groupId] = index.length;
  if (memberLevelOf(groupId) > binding.aAggregationLevel.length) return;
  index.forEach((_, position) => {
    const key = keyAt(binding, groupId, position);
    if (key) binding.mEntityKey[toGroupId(valuesOf(binding, key, level.dimensions))] = key;
  });
}

/** Forms the entries from the leading rows. An entry appears only when no further row can belong to it. */
function foldRows(binding: AnalyticalBinding, groupId: string, level: Level): void {
  const keys = leadingRowsOf(binding, groupId);
  const entries = [...groupRows(binding, keys, level.dimensions).values()];
  if (keys.length >= (rowCountOf(binding, groupId) ?? Infinity)) setLength(binding, groupId, entries.length);
  else entries.splice(keepsUnitsTogether(binding, level) ? -1 : 0);

  binding.mKeyIndex[groupId] = entries.map(([first]) => first);
  const madeKeys = (binding.mMultiUnitKey[groupId] ??= []);
  for (const [position, rows] of entries.entries()) {
    const rowKeys = rows.map((row) => keys[row]);
    if (rows.length > 1) madeKeys[position] ??= createMultiUnitEntry(binding, rowKeys, level);
  }
}

/** Sorts the positions of the rows by the group id that their values of these dimensions form. */
export function groupRows(binding: AnalyticalBinding, keys: readonly string[], dimensions: readonly string[]) {
  const groups = new Map<string, number[]>();
  for (const [row, key] of keys.entries()) {
    const id = toGroupId(valuesOf(binding, key, dimensions));
    if (!groups.get(id)?.push(row)) groups.set(id, [row]);
  }
  return groups;
}

/** Makes the entity that stands for several rows, and returns its key. Its measures are null: they cannot be added here. */
function createMultiUnitEntry(binding: AnalyticalBinding, rows: string[], level: Level): string {
  const mixedUnits = level.units.filter((unit) => groupRows(binding, rows, [unit]).size > 1);
  const key = createKey(binding, "multi-unit");
  const entry = withKey(binding, binding.oModel._getEntry(rows[0]), key);
  for (const { name } of level.measures) entry[name] = null;
  for (const unit of mixedUnits) entry[unit] = MIXED_UNITS;
  binding.oModel._importData(entry);

  const measures = level.measures.filter(({ unitProperty }) => !unitProperty || !mixedUnits.includes(unitProperty));
  noteMissingMeasures(binding, { key, values: valuesOf(binding, key, level.dimensions), measures });
  return key;
}

/** Makes a key that the service does not know. */
function createKey(binding: AnalyticalBinding, kind: string): string {
  return `${binding._getEntitySet()}('${kind}-${uid()}')`;
}

function withKey(binding: AnalyticalBinding, row: Entry | undefined, key: string): Entry {
  return { ...row, __metadata: { type: row?.__metadata?.type, uri: `${binding.oModel.sServiceUrl}/${key}` } };
}
