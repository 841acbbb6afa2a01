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

function rangesOf({ points, unit, names }: RangeSetDefinition): MediaRange[] {
  const isNamed = names?.length === points.length + 1;
  return [0, ...points].map((from, index) => ({
    from,
    ...(index < points.length && { to: points[index] }),
    unit,
    ...(isNamed && { name: names[index] }),
  }));
}

function onQueryChange({ from, to = OPEN_END, unit }: MediaRange, listener: () => void): () => void {
  const query = matchMedia(queryText(from, to, unit));
  query?.addListener(listener);
  return () => query?.removeListener(listener);
}

/** Watches one set of ranges and keeps the root element's class for it. */
export class RangeSet {
  private readonly ranges: MediaRange[];
  private readonly stopListening: (() => void)[];
  private current?: MediaRange;

  /** `onChange` runs soon after construction, and then once after each burst of changes to the width. */
  constructor(
    private readonly definition: RangeSetDefinition,
    private readonly support: Features,
    onChange: () => void,
  ) {
    let timer: number | undefined;
    const schedule = () => {
      clearTimeout(timer);
      timer = window.setTimeout(onChange, support.matchmedialistener ? 0 : RESIZE_PAUSE);
    };
    this.ranges = rangesOf(definition);
    this.stopListening = support.matchmedialistener
      ? this.ranges.map((range) => onQueryChange(range, schedule))
      : [onWindow("resize", schedule), onWindow("orientationchange", schedule)];
    schedule();
  }

  matchingRange(): MediaRange | undefined {
    const range = this.matchingRanges().at(-1);
    return range && { ...range };
  }

  /** Makes the matching range current and returns it if it was entered. Reaching a border enters the upper range anew. */
  update(): MediaRange | undefined {
    const matching = this.matchingRanges();
    if (matching.every((range) => range === this.current)) return undefined;
    this.current = matching[matching.length - 1];
    if (!this.definition.noClasses && this.current.name) this.writeRootClass(this.current.name);
    return { ...this.current };
  }

  destroy(): void {
    for (const stop of this.stopListening) stop();
    this.writeRootClass();
  }

  private matchingRanges(): MediaRange[] {
    const matches = matcherFor(this.support);
    return this.ranges.filter(({ from, to = OPEN_END, unit }) => matches(from, to, unit));
  }

  private writeRootClass(rangeName?: string): void {
    const prefix = `qelUiMedia-${this.definition.name}-`;
    replaceRootClass((name) => name.startsWith(prefix), rangeName && prefix + rangeName);
  }
}
