import type { Features } from "./features";
import { onWindow, replaceRootClass, viewportSize } from "./root";

export interface RangeSetDefinition {
  name: string;
  unit: string;
  /** The borders between the ranges, ascending. A border belongs to both its neighbours. */
  points: number[];
  names?: string[];
  noClasses?: boolean;
}

export interface MediaRange {
  from: number;
  /** Missing for the last range. */
  to?: number;
  unit: string;
  name?: string;
}

type Matcher = (from: number, to: number, unit?: string) => boolean;

const OPEN_END = -1;
/** How long to wait for the last of a burst of window events, where media queries cannot be listened to. */
const RESIZE_PAUSE = 100;

function queryText(from: number, to: number, unit = "px"): string {
  const min = from > 0 ? ` and (min-width:${from}${unit})` : "";
  const max = to > 0 ? ` and (max-width:${to}${unit})` : "";
  return `screen${min}${max}`;
}

// A hidden frame may answer with no query list at all.
const matchByQuery: Matcher = (from, to, unit) => matchMedia(queryText(from, to, unit))?.matches ?? false;

const matchByMeasuring: Matcher = (from, to, unit) => {
  const width = viewportSize().width / (unit === "em" || unit === "rem" ? rootFontSize() : 1);
  return from <= width && (to < 0 || width <= to);
};

function rootFontSize(): number {
  const { fontSize } = getComputedStyle(document.documentElement);
  return fontSize.endsWith("px") ? parseFloat(fontSize) : 16;
}

export function matcherFor(support: Features): Matcher {
  return support.matchmedia ? matchByQuery : matchByMeasuring;
}

/** One range of a set. `to` is -1 for the last. */
interface RangeEntry {
  query: string;
  from: number;
  to: number;
  /** The range's media query, where the browser lets one be listened to. */
  media?: MediaQueryList;
}

/** A definition while its set is watched. */
export interface RangeSetRecord extends RangeSetDefinition {
  queries: RangeEntry[];
  currentquery: RangeEntry | null;
  timer: number | null;
  /** Schedules a check, in place of one that is pending. */
  listener: () => void;
}

function entriesOf({ points, unit }: RangeSetDefinition): RangeEntry[] {
  return [0, ...points].map((from, index) => {
    const to = points[index] ?? OPEN_END;
    return { query: queryText(from, to, unit), from, to };
  });
}

function onQueryChange(entry: RangeEntry, listener: () => void): () => void {
  entry.media = matchMedia(entry.query);
  entry.media?.addListener(listener);
  return () => entry.media?.removeListener(listener);
}

/** Watches one set of ranges and keeps the root element's class for it. Its state is added to the definition. */
export class RangeSet {
  private readonly record: RangeSetRecord;
  private readonly stopListening: (() => void)[];

  /** Starts watching. `onChange` runs soon after, and then once after each burst of changes to the width. */
  constructor(
    definition: RangeSetDefinition,
    private readonly support: Features,
    onChange: () => void,
  ) {
    const listener = () => this.schedule(onChange);
    const queries = entriesOf(definition);
    const names = definition.names?.length === queries.length ? definition.names : undefined;
    this.record = Object.assign(definition, { names, queries, currentquery: null, timer: null, listener });
    this.stopListening = support.matchmedialistener
      ? queries.map((entry) => onQueryChange(entry, listener))
      : [onWindow("resize", listener), onWindow("orientationchange", listener)];
    listener();
  }

  matchingRange(): MediaRange | undefined {
    const entry = this.matchingEntries().at(-1);
    return entry && this.rangeOf(entry);
  }

  /** Makes the matching range current and returns it if it was entered. Reaching a border enters the upper range anew. */
  update(): MediaRange | undefined {
    const { record } = this;
    const matching = this.matchingEntries();
    if (matching.every((entry) => entry === record.currentquery)) return undefined;
    record.currentquery = matching[matching.length - 1];
    const range = this.rangeOf(record.currentquery);
    if (!record.noClasses && range.name) this.writeRootClass(range.name);
    return range;
  }

  destroy(): void {
    for (const stop of this.stopListening) stop();
    this.writeRootClass();
  }

  private schedule(check: () => void): void {
    const { record } = this;
    const run = () => {
      record.timer = null;
      check();
    };
    clearTimeout(record.timer ?? undefined);
    record.timer = window.setTimeout(run, this.support.matchmedialistener ? 0 : RESIZE_PAUSE);
  }

  private matchingEntries(): RangeEntry[] {
    const matches = matcherFor(this.support);
    return this.record.queries.filter(({ from, to }) => matches(from, to, this.record.unit));
  }

  private rangeOf(entry: RangeEntry): MediaRange {
    const { unit, names, queries } = this.record;
    const { from, to } = entry;
    return { from, ...(to >= 0 && { to }), unit, ...(names && { name: names[queries.indexOf(entry)] }) };
  }

  private writeRootClass(rangeName?: string): void {
    const prefix = `qelUiMedia-${this.record.name}-`;
    replaceRootClass((name) => name.startsWith(prefix), rangeName && prefix + rangeName);
  }
}
