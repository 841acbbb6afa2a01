// Somebody types into the second row of a bound list, and an entry comes in above it. If all rows were made anew, the next key
// would be lost. So the row in use stays, moves to the third place along with its entry, and the others change around it.

import type Context from "../../model/Context";
import type { EntryTracker } from "../../model/entryMatching";
import type ManagedObject from "../ManagedObject";
import { findChildAround, findWork, focusAndPress, hasOpenPicker, type InUse } from "./atWork";
import type { AggregationBindingInfo } from "./bindingInfo";
import { createForEntry } from "./listChildren";
import { movingAlong } from "./movedRecords";
import { handDown, inherit, storeContext } from "./propagation";

/** A child and the entry that it shows. */
interface Shown {
  child: ManagedObject;
  path: string;
  /** Ends the id that the factory was given: 3 in "orders-3". */
  number: number;
}

/** Something that the user has in hand inside a child. */
interface Use extends InUse {
  /** The child's position, or -1 if its entry has gone. */
  index: number;
  number: number;
}

/** What a rebuild leaves for the next one to start from. */
interface Outcome {
  shown: readonly Shown[];
  /** What the user had in hand in children that have not stayed. */
  lost: readonly Use[];
  findEntries: (binding: never) => EntryTracker;
}

const outcomes = new WeakMap<AggregationBindingInfo, Outcome>();

/** One rebuild of a bound aggregation: it makes a child for each entry, or keeps the present one. */
export class Rebuild {
  private readonly _oFormer: Outcome | undefined;
  private readonly _aUses: readonly Use[];
  private readonly _aShown: Shown[] = [];
  private readonly _aLost: Use[] = [];
  /** The children that stay, by the new positions of their entries. */
  private readonly _oKept = new Map<number, ManagedObject>();
  private readonly _oNumbers = new ChildNumbers();

  constructor(
    private readonly _oOwner: ManagedObject,
    private readonly _oInfo: AggregationBindingInfo,
  ) {
    this._oFormer = outcomes.get(_oInfo);
    this._aUses = this._oFormer ? findUses(_oOwner, this._oFormer) : [];
  }

  /** Whether the user has anything in hand inside the present children. */
  get isInUse(): boolean {
    return this._aUses.length > 0;
  }

  /** Returns whether no present entry is missing. One may still be on its way. */
  isComplete(contexts: readonly Context[]): boolean {
    return contexts.length > 0 && includesAll(contexts, this._oFormer?.shown.map(({ path }) => path) ?? []);
  }

  /**
   * Points the children in use at their entries, as far as those are still there. The others stay along with them, unless
   * something in them is only read once.
   */
  keep(contexts: readonly Context[]): void {
    const { keepsChild } = this._oInfo;
    if (!this._oFormer || !(this.isInUse || keepsChild)) return;
    const { shown, findEntries } = this._oFormer;
    const findPath = findEntries(this._oInfo.binding as never);
    const places = new Map(contexts.map((context, place) => [context.getPath(), place]));
    const locate = ({ path }: Shown) => places.get(findPath(path) ?? "") ?? -1;
    // Others may have data built in by a factory, or read once. They are made anew as soon as nothing is lost with them.
    const followsModel = !!this._oInfo.template && shown.length > 0 && !readsOnce(shown[0].child);
    const mayStay = (child: ManagedObject) => followsModel && (keepsChild?.(child) ?? true);
    this._oNumbers.count = contexts.length;

    for (const { object, isIdle, index, number } of this._aUses) {
      const place = index < 0 ? -1 : locate(shown[index]);
      this._oNumbers.reserve(number, place);
      if (place >= 0 && !shown[index].child.bIsDestroyed && (!isIdle || mayStay(shown[index].child))) {
        this._oKept.set(place, shown[index].child);
      } else {
        this._aLost.push({ object, isIdle: true, index: place, number });
        if (place < 0) focusAndPress.forget(object);
      }
    }
    if (this._oKept.size > 0 || keepsChild) {
      for (const former of shown) {
        const place = former.child.getParent() && mayStay(former.child) ? locate(former) : -1;
        if (place < 0 || this._oKept.has(place)) continue;
        this._oNumbers.reserve(former.number, place);
        this._oKept.set(place, former.child);
      }
    }
    for (const [place, child] of this._oKept) moveToEntry(child, this._oOwner, contexts[place], this._oInfo.model);
  }

  /** Returns whether each of so many entries has its child in its place already, and there is nothing else. */
  changesNothing(count: number): boolean {
    const [first] = this._oKept.values();
    const content = first?.getParent()?.mAggregations[first.sParentAggregationName ?? ""];
    const isSame = (child: unknown, place: number) => child === this._oKept.get(place);
    return this._oKept.size === count && Array.isArray(content) && content.length === count && content.every(isSame);
  }

  /**
   * Takes the children that stay out of the aggregation, without telling their parent, to which they will return. They keep
   * what they inherit, so that a list inside them is not disturbed before it has looked at the new data itself.
   */
  takeOutKept(): ManagedObject[] {
    const { model } = this._oInfo;
    const children = [...this._oKept.values()];
    for (const child of children) {
      const { oParent: parent, sParentAggregationName: name = "", oPropagatedProperties: inherited } = child;
      const content = parent?.mAggregations[name];
      if (Array.isArray(content)) content.splice(content.indexOf(child), 1);
      child.setParent(null);
      inherit(child, inherited);
      // An inner control that holds the children must not give the former model back to them.
      if (parent?.getModel(model) !== this._oOwner.getModel(model)) this._oOwner.propagateProperties(model);
    }
    return children;
  }

  /** Returns the child for the next entry. */
  provideChild(context: Context): ManagedObject {
    const place = this._aShown.length;
    const number = this._oNumbers.choose(place);
    const child = this._oKept.get(place) ?? createForEntry(this._oInfo, `${this._oOwner.getId()}-${number}`, context);
    this._aShown.push({ child, path: context.getPath(), number });
    return child;
  }

  finish(): void {
    outcomes.set(this._oInfo, {
      shown: this._aShown,
      lost: this._aLost,
      findEntries: this._oInfo.binding?._holdEntries() ?? (() => () => undefined),
    });
  }
}

function findUses(owner: ManagedObject, { shown, lost }: Outcome): Use[] {
  if (shown.length + lost.length === 0) return [];
  const children = shown.map(({ child }) => child);
  const uses = findWork().flatMap((work): Use[] => {
    const used = findChildAround(work, children);
    if (used) return [{ ...used, number: shown[used.index].number }];
    // The page may still show the former child, or the finger be down where it was.
    return lost.filter(({ object }) => object === work.object);
  });
  // An open picker offers all children, any of which may be pressed next.
  const offers = shown.map(({ child, number }, index) => ({ object: child, index, number, isIdle: true }));
  return hasOpenPicker(owner) ? [...uses, ...offers] : uses;
}

/**
 * Numbers the children by their positions, for their ids. A child in use keeps its number wherever it goes, and the two swap:
 * when "orders-1" moves up to the first place, the second child becomes "orders-0".
 */
class ChildNumbers {
  /** How many children there will be. */
  count = 0;
  /** The numbers that are kept, each with the position of its child, or -1 if the entry has gone. */
  private readonly _oPlaces = new Map<number, number>();
  private readonly _oByPlace = new Map<number, number>();

  reserve(number: number, place: number): void {
    this._oPlaces.set(number, place);
    if (place >= 0) this._oByPlace.set(place, number);
  }

  choose(place: number): number {
    const reserved = this._oByPlace.get(place);
    if (reserved !== undefined) return reserved;
    let number = place;
    while (this._oPlaces.has(number)) number = this._oPlaces.get(number)!;
    if (number >= 0) return number;
    // The number of an entry that has gone goes to nobody, or the next key would reach a stranger.
    while (this._oPlaces.has(this.count)) this.count++;
    return this.count++;
  }
}

/** Returns whether there are entries at all these paths. */
export function includesAll(contexts: readonly Context[], paths: readonly string[]): boolean {
  const present = new Set(contexts.map((context) => context.getPath()));
  return paths.every((path) => present.has(path));
}

/** Points a child at the new place of its entry, which may be in a model that has just replaced the child's. */
export function moveToEntry(child: ManagedObject, owner: ManagedObject, context: Context, modelName?: string): void {
  movingAlong(() => {
    if (child.getModel(modelName) === owner.getModel(modelName)) child.setBindingContext(context, modelName);
    else if (storeContext(child, child.oBindingContexts, context, modelName))
      handDown(child, owner._getPropertiesToPropagate(), modelName);
  });
}

/** Returns whether a value in the child does not follow its model. */
export function readsOnce(child: ManagedObject): boolean {
  return [child, ...child.findAggregatedObjects(true)].some((object) =>
    Object.values(object.mBindingInfos).some(
      (info) => info?.binding && !info.factory && info.binding.getBindingMode() === "OneTime",
    ),
  );
}
