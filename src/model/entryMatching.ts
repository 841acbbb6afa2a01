import { createComparer, createFingerprinter, isObject, isPlainObject } from "../kit/objects";
import { indexEntries, type Likeness, listDiff } from "./listDiff";

type Entries = readonly unknown[];

/** Tells, by the path that an entry had, which path it has now. Returns undefined if it has gone. */
export type EntryTracker = (formerPath: string) => string | undefined;

/**
 * Returns a function that tells where an entry of the old list stands in the new one, or -1 if it has gone. Data often
 * comes as fresh copies, so an object that is missing is looked for by its key or, without one, by its values. A wrong guess
 * would hand one record's text to another, so doubt counts as gone.
 */
export function matchEntries(
  before: Entries,
  after: Entries,
  copies = likeData(),
  keyOf: (entry: unknown) => unknown = () => undefined,
): (index: number) => number {
  const findSame = createTwinFinder(before, after);
  const places = once(() => {
    const found = new Map(after.map((entry, place) => [keyOf(entry), place]));
    found.delete(undefined);
    return found;
  });
  const findCopy = once(() => (hasSurvivors(before, after) ? () => -1 : createTwinFinder(before, after, copies)));
  const findChangedCopy = once(() => createKinFinder(before, after));

  return (index) => {
    const found = findSame(index);
    if (found >= 0) return found;
    if (!isObject(before[index])) return findReplacedValue(before, index, after);
    const key = keyOf(before[index]);
    // Without any key in the new data, only the values can tell.
    if (key !== undefined && places().size > 0) return places().get(key) ?? -1;
    const copy = findCopy()(index);
    return copy >= 0 ? copy : findChangedCopy()(index);
  };
}

const likeData = (): Likeness => ({ same: createComparer(), keyOf: createFingerprinter() });

function once<Result>(create: () => Result): () => Result {
  let made: { result: Result } | undefined;
  return () => (made ??= { result: create() }).result;
}

function hasSurvivors(before: Entries, after: Entries): boolean {
  const present = new Set(after);
  return before.some((entry) => isObject(entry) && present.has(entry));
}

/** Finds the same entry again. Where several are the same, their order tells them apart. */
function createTwinFinder(before: Entries, after: Entries, likeness?: Likeness): (index: number) => number {
  const [findBefore, findAfter] = [indexEntries(before, likeness), indexEntries(after, likeness)];
  const places = once(() => align(before, after, likeness));
  return (index) => {
    const [former, present] = [findBefore(before[index]), findAfter(before[index])];
    if (present.length === 0) return -1;
    return former.length === present.length ? present[former.indexOf(index)] : (places()[index] ?? -1);
  };
}

/** Returns each old entry's new position on the shortest way from one list to the other. */
function align(before: Entries, after: Entries, likeness?: Likeness): (number | undefined)[] {
  const origins: (number | undefined)[] = [...before.keys()];
  for (const { type, index } of listDiff(before, after, likeness)) {
    if (type === "insert") origins.splice(index, 0, undefined);
    else origins.splice(index, 1);
  }
  const places: (number | undefined)[] = before.map(() => undefined);
  origins.forEach((origin, place) => {
    if (origin !== undefined) places[origin] = place;
  });
  return places;
}

/** Finds what has replaced a plain value, such as a text. Only its neighbours can tell. */
function findReplacedValue(before: Entries, index: number, after: Entries): number {
  const places = align(before, after);
  const start = places.findLastIndex((place, position) => position < index && place !== undefined);
  const end = places.findIndex((place, position) => position > index && place !== undefined);
  const [from, to] = [places[start] ?? -1, places[end] ?? after.length];
  return to - from === (end < 0 ? before.length : end) - start ? from + index - start : -1;
}

/**
 * Finds the copy of a record that somebody has edited meanwhile. It still has at least half of the values in which the
 * record differed from all others, as an id does.
 */
function createKinFinder(before: Entries, after: Entries): (index: number) => number {
  const fingerprint = createFingerprinter();
  const traitsOf = (entry: unknown) =>
    Object.entries(membersOf(entry))
      .filter(([, value]) => isTelling(value))
      .map(([name, value]) => `${name}:${typeof value}:${fingerprint(value)}`);
  const holdersOfTraits = (entries: Entries) => {
    const holders = new Map<string, number[]>();
    entries.forEach((entry, position) => {
      for (const trait of traitsOf(entry)) holders.set(trait, [...(holders.get(trait) ?? []), position]);
    });
    return holders;
  };
  const [former, present] = [holdersOfTraits(before), holdersOfTraits(after)];

  return (index) => {
    const telling = traitsOf(before[index]).filter((trait) => former.get(trait)?.length === 1);
    const scores = new Map<number, number>();
    for (const position of telling.flatMap((trait) => present.get(trait) ?? [])) {
      scores.set(position, (scores.get(position) ?? 0) + 1);
    }
    const [best, score] = [...scores].reduce((a, b) => (b[1] > a[1] ? b : a), [-1, 0]);
    return score >= telling.length / 2 ? best : -1;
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
