import { createComparer, createFingerprinter, equal, isObject, isPlainObject } from "../kit/objects";
import { IDENTITY, indexEntries, type Likeness, listDiff } from "./listDiff";

type Entries = readonly unknown[];

/** Tells, by the path that an entry had, which path it has now. Returns undefined if it has gone. */
export type EntryTracker = (formerPath: string) => string | undefined;

/** One value of a record, under its name. */
type Trait = readonly [name: string, value: unknown];

/** Finds the positions of all entries that are the same, and of all that share a trait. */
interface Search {
  entries: (list: Entries, likeness: Likeness) => (entry: unknown) => readonly number[];
  traits: (list: Entries, likeness: Likeness) => (trait: Trait) => readonly number[];
}

/**
 * Returns a function that tells where an entry of the old list stands in the new one, or -1 if it has gone. Data often
 * comes as fresh copies, so an object that is missing is looked for by its key or, without one, by its values. A wrong guess
 * would hand one record's text to another, so doubt counts as gone.
 */
export function matchEntries(
  before: Entries,
  after: Entries,
  copies = likeData(),
  keyOf?: (entry: unknown) => unknown,
): (index: number) => number {
  return createMatcher(before, after, INDEX, copies, keyOf);
}

/** The records that were found again by values of their own. One with all the same values in the same place is the same. */
const distinct = new WeakSet<object>();

/** For each record that was looked for alone, the copy that has replaced it. */
const successors = new WeakMap<object, unknown>();

/** Does the same for a single entry. In a long list, that takes a look at the others at most, but no index of them. */
export function findEntry(before: Entries, index: number, after: Entries): number {
  const [entry, present] = [before[index], after[index]];
  if (!isObject(entry)) return createMatcher(before, after, SCAN, likeData())(index);
  if (present === successors.get(entry) && isObject(present)) return index;
  if (isObject(present) && distinct.has(entry) && equal(entry, present)) {
    distinct.add(present);
    return index;
  }
  const place = createMatcher(before, after, SCAN, likeData())(index);
  if (place >= 0) successors.set(entry, after[place]);
  return place;
}

const likeData = (): Likeness => ({ same: createComparer(), keyOf: createFingerprinter() });

function createMatcher(
  before: Entries,
  after: Entries,
  search: Search,
  copies: Likeness,
  keyOf: (entry: unknown) => unknown = () => undefined,
): (index: number) => number {
  const findSame = createTwinFinder(before, after, search, IDENTITY);
  const findReplaced = once(() => fillGaps(align(before, after, IDENTITY), after.length));
  const places = once(() => {
    const found = new Map(after.map((entry, place) => [keyOf(entry), place]));
    found.delete(undefined);
    return found;
  });
  // While others have stayed the same objects, an equal one that is new is not the one that is missing.
  const areAllNew = once(() => !hasSurvivors(before, after));
  const findTwin = once(() => createTwinFinder(before, after, search, copies));
  const findRecord = once(() => createRecordFinder(before, after, search, copies));

  return (index) => {
    const found = findSame(index);
    if (found >= 0) return found;
    if (!isObject(before[index])) return findReplaced()[index] ?? -1;
    const key = keyOf(before[index]);
    // Without any key in the new data, only the values can tell.
    if (key !== undefined && places().size > 0) return places().get(key) ?? -1;
    return findRecord()(index) ?? (areAllNew() ? findTwin()(index) : -1);
  };
}

function once<Result>(create: () => Result): () => Result {
  let made: { result: Result } | undefined;
  return () => (made ??= { result: create() }).result;
}

function hasSurvivors(before: Entries, after: Entries): boolean {
  const present = new Set(after);
  return before.some((entry) => isObject(entry) && present.has(entry));
}

/** Finds the same entry again. Where several are the same, their order tells them apart. */
function createTwinFinder(
  before: Entries,
  after: Entries,
  search: Search,
  likeness: Likeness,
): (index: number) => number {
  const findBefore = once(() => search.entries(before, likeness));
  const findAfter = once(() => search.entries(after, likeness));
  const places = once(() => align(before, after, likeness));
  return (index) => {
    const present = findAfter()(before[index]);
    if (present.length === 0) return -1;
    const former = findBefore()(before[index]);
    return former.length === present.length ? present[former.indexOf(index)] : (places()[index] ?? -1);
  };
}

/** Returns each old entry's new position on the shortest way from one list to the other. */
function align(before: Entries, after: Entries, likeness: Likeness): (number | undefined)[] {
  const places: (number | undefined)[] = before.map(() => undefined);
  let [origin, place] = [0, 0];
  for (const { type, index } of listDiff(before, after, likeness)) {
    while (place < index) places[origin++] = place++;
    if (type === "insert") place++;
    else origin++;
  }
  while (origin < before.length) places[origin++] = place++;
  return places;
}

/**
 * Finds what has replaced plain values, such as texts. Only their neighbours can tell: as many values have to stand between
 * them as before.
 */
function fillGaps(places: (number | undefined)[], length: number): (number | undefined)[] {
  const filled = places.slice();
  let [start, from] = [-1, -1];
  for (const [end, to] of [...places, length].entries()) {
    if (to === undefined) continue;
    if (to - from === end - start)
      for (let index = start + 1; index < end; index++) filled[index] = from + index - start;
    [start, from] = [end, to];
  }
  return filled;
}

/**
 * Finds the copy of a record by the values in which that differed from all others, such as an id. If somebody has edited it
 * meanwhile, at least half of these are still there. Returns undefined if they cannot tell.
 */
function createRecordFinder(before: Entries, after: Entries, search: Search, copies: Likeness) {
  const [findFormer, findPresent] = [search.traits(before, copies), search.traits(after, copies)];
  const isOwn = (trait: Trait) => findFormer(trait).length === 1;

  return (index: number): number | undefined => {
    const record = before[index];
    const traits = Object.entries(membersOf(record)).filter(([, value]) => isTelling(value));
    const first = traits.find(isOwn);
    if (!first) return undefined;
    const unchanged = findPresent(first).filter((place) => copies.same(record, after[place]));
    if (unchanged.length > 1) return undefined;
    if (unchanged.length === 1) {
      distinct.add(after[unchanged[0]] as object);
      return unchanged[0];
    }

    const own = traits.filter(isOwn);
    const scores = new Map<number, number>();
    for (const place of own.flatMap(findPresent)) scores.set(place, (scores.get(place) ?? 0) + 1);
    const [best, score] = [...scores].reduce((a, b) => (b[1] > a[1] ? b : a), [-1, 0]);
    return score >= own.length / 2 ? best : -1;
  };
}

/** What a new record begins with says nothing about which one it is. */
const isTelling = (value: unknown) =>
  value !== undefined && value !== null && value !== "" && typeof value !== "boolean";

function membersOf(entry: unknown): Record<string, unknown> {
  if (isPlainObject(entry)) return entry;
  if (!(entry instanceof Element)) return {};
  const parts = [...Array.from(entry.attributes), ...Array.from(entry.children)];
  return Object.fromEntries(parts.map((part) => [part.nodeName, part.textContent]));
}

/** Serves any number of questions. */
const INDEX: Search = {
  entries: indexEntries,
  traits(list, { keyOf }) {
    const records = list.map(membersOf);
    const indexByName = new Map<string, Map<unknown, number[]>>();
    const keyOfValue = (value: unknown) => (isObject(value) ? keyOf(value) : value);

    function indexValues(name: string): Map<unknown, number[]> {
      const holders = new Map<unknown, number[]>();
      for (const [position, record] of records.entries()) {
        if (!Object.hasOwn(record, name)) continue;
        const key = keyOfValue(record[name]);
        const positions = holders.get(key);
        if (positions) positions.push(position);
        else holders.set(key, [position]);
      }
      indexByName.set(name, holders);
      return holders;
    }
    return ([name, value]) => (indexByName.get(name) ?? indexValues(name)).get(keyOfValue(value)) ?? [];
  },
};

/** Serves a single question sooner, since most records differ at first sight. */
const SCAN: Search = {
  entries: (list, { same }) => {
    return (entry) => {
      const trait = Object.entries(membersOf(entry)).find(([, value]) => isTelling(value) && !isObject(value));
      const isAlike = trait && sharesTrait(trait, same);
      return findPositions(list, (other) => (!isAlike || isAlike(other)) && same(entry, other));
    };
  },
  traits: (list, { same }) => {
    return (trait) => findPositions(list, sharesTrait(trait, same));
  },
};

function sharesTrait([name, value]: Trait, same: Likeness["same"]): (entry: unknown) => boolean {
  if (isObject(value)) return (entry) => same(value, membersOf(entry)[name]);
  return (entry) => isObject(entry) && Object.is((entry instanceof Element ? membersOf(entry) : entry)[name], value);
}

function findPositions(list: Entries, isWanted: (entry: unknown) => boolean): number[] {
  const found: number[] = [];
  for (let position = 0; position < list.length; position++) if (isWanted(list[position])) found.push(position);
  return found;
}
