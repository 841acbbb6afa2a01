import type { Features } from "./features";
import { type Handler, Handlers } from "./handlers";
import { deviceLog, Level } from "./logger";
import { matcherFor, type MediaRange, RangeSet, type RangeSetDefinition, type RangeSetRecord } from "./rangeSet";

export type { MediaRange };

const COMPONENT = "DEVICE.MEDIA";
const RANGESETS = { QEL_3STEPS: "3Step", QEL_4STEPS: "4Step", QEL_6STEPS: "6Step", QEL_STANDARD: "Std" } as const;

const PREDEFINED: Record<string, RangeSetDefinition> = {
  "3Step": { name: "3Step", unit: "px", points: [520, 960], names: ["S", "M", "L"] },
  "4Step": { name: "4Step", unit: "px", points: [520, 760, 960], names: ["S", "M", "L", "XL"] },
  "6Step": { name: "6Step", unit: "px", points: [241, 400, 541, 768, 960], names: ["XS", "S", "M", "L", "XL", "XXL"] },
  Std: { name: "Std", unit: "px", points: [600, 1024], names: ["Phone", "Tablet", "Desktop"] },
};

/** Named ranges of the viewport's width. Where a set's name is optional, the standard set is meant. */
export interface Media {
  RANGESETS: typeof RANGESETS;
  _predefinedRangeSets: Record<string, RangeSetDefinition & Partial<RangeSetRecord>>;
  /** Returns whether the width lies between the bounds, both included. A `to` of -1 is no bound. */
  matches(from: number, to: number, unit?: string): boolean;
  /** Calls `handler` whenever the set enters another range. The set may be initialised later. */
  attachHandler(handler: Handler<MediaRange>, listener?: object | null, name?: string): void;
  detachHandler(handler: Handler<MediaRange>, listener?: object | null, name?: string): void;
  /** Starts to watch a predefined set, or a custom one with n borders and n + 1 range names. */
  initRangeSet(name?: string, borders?: number[], unit?: string, names?: string[], suppressClasses?: boolean): void;
  /** Returns the range that holds the width now; on a border, the upper one. */
  getCurrentRange(name?: string): MediaRange | null;
  hasRangeSet(name?: string): boolean;
  /** Removes a custom set with its handlers and its root class. */
  removeRangeSet(name: string): void;
}

export function createMedia(support: Features): Media {
  const sets = new Map<string | undefined, RangeSet>();
  const handlers = new Map<string, Handlers<MediaRange>>();
  const isPredefined = (name: string) => Object.hasOwn(PREDEFINED, name);
  const orStandard = (name?: string) => name || RANGESETS.QEL_STANDARD;

  function check(name: string): void {
    const set = sets.get(name);
    if (!set) deviceLog(Level.WARNING, `No queryset with name ${name} found`, COMPONENT);
    const entered = set?.update();
    if (entered) handlers.get(name)?.fire(entered);
  }

  return {
    RANGESETS,
    _predefinedRangeSets: PREDEFINED,
    matches: matcherFor(support),

    attachHandler(handler, listener, name) {
      const ofSet = handlers.get(orStandard(name)) ?? new Handlers<MediaRange>();
      handlers.set(orStandard(name), ofSet);
      ofSet.attach(handler, listener);
    },

    detachHandler(handler, listener, name) {
      handlers.get(orStandard(name))?.detach(handler, listener);
    },

    initRangeSet(setName, borders, unit, names, noClasses) {
      const name = orStandard(setName);
      if (sets.has(name)) {
        deviceLog(Level.INFO, `Range set ${name} hase already been initialized`, COMPONENT);
        return;
      }
      const definition = isPredefined(name)
        ? PREDEFINED[name]
        : { name, unit: unit?.toLowerCase() || "px", points: borders ?? [], names, noClasses };
      sets.set(name, new RangeSet(definition, support, () => check(name)));
    },

    getCurrentRange: (name) => sets.get(name)?.matchingRange() ?? null,

    hasRangeSet: (name) => sets.has(name),

    removeRangeSet(name) {
      const set = sets.get(name);
      if (!set) {
        deviceLog(Level.INFO, `RangeSet ${name} not found, thus could not be removed.`, COMPONENT);
      } else if (isPredefined(name)) {
        deviceLog(Level.WARNING, "Cannot remove default rangeset - no action taken.", COMPONENT);
      } else {
        set.destroy();
        sets.delete(name);
        handlers.delete(name);
      }
    },
  };
}
