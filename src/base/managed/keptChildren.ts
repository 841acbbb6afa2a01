// While someone works in a bound child, an update of its list changes the others around it. The child goes along with its
// entry, and so does what was typed, pressed or opened there.

import type Context from "../../model/Context";
import type { EntryTracker } from "../../model/entryMatching";
import type ManagedObject from "../ManagedObject";
import { findChildAround, findWork, type InUse, hasOpenPicker, loseWork } from "./atWork";
import type { AggregationBindingInfo } from "./bindingInfo";
import { movingAlong } from "./movedRecords";
import { handDown, storeContext } from "./propagation";

/** The children that a rebuild has made or kept, in the order of their entries. */
interface Generation {
  children: readonly ManagedObject[];
  paths: readonly string[];
  /** For each child, the number that ends the id which its factory was given. */
  numbers: readonly number[];
  /** What the user had in hand in children that have not stayed. */
  lost: readonly Use[];
  findEntries: (binding: never) => EntryTracker;
}

/** Something that the user has in hand, and the child in which it is. */
interface Use extends InUse {
  /** The child's position, or -1 if its entry has gone. */
  index: number;
  /** The child's number. */
  number: number;
}

const latest = new WeakMap<AggregationBindingInfo, Generation>();
const lists = new WeakMap<ManagedObject, AggregationBindingInfo>();

/** Makes the child that a bound list shows for an entry. */
export function createForEntry<Child extends ManagedObject>(
  info: AggregationBindingInfo<Child>,
  id: string,
  context: Context,
): Child {
  const child = info.factory(id, context).setBindingContext(context, info.model);
  lists.set(child, info);
  return child;
}

/** Returns whether a bound list has made the object. Its owner may keep it in an inner control. */
export const belongsToList = (object: ManagedObject): boolean => !!lists.get(object)?.binding;

/** One rebuild of a bound aggregation: it makes a child for each entry, or keeps the present one. */
export class Rebuild {
  private readonly _aChildren: ManagedObject[] = [];
  private readonly _aPaths: string[] = [];
  private readonly _aNumbers: number[] = [];
  private readonly _aLost: Use[] = [];
  /** The children that stay, by the new positions of their entries. */
  private readonly _oKept = new Map<number, ManagedObject>();
  /** The numbers in use, each with the new position of the entry to which it belongs, or -1 if that has gone. */
  private readonly _oTaken = new Map<number, number>();
  /** The same the other way round: the numbers of the entries that keep theirs, by position. */
  private readonly _oNumbers = new Map<number, number>();
  private _iCount = 0;

  constructor(
    private readonly _oOwner: ManagedObject,
    private readonly _oInfo: AggregationBindingInfo,
  ) {}

  /** Lists what the user has in hand inside the present children. */
  findUses(): Use[] {
    const generation = latest.get(this._oInfo);
    if (!generation?.children.length && !generation?.lost.length) return [];
    const { children, numbers, lost } = generation;
    const offered = hasOpenPicker(this._oOwner) ? children : [];
    const offers = offered.map((object, index) => ({ object, index, number: numbers[index], isIdle: true }));
    const uses = findWork().flatMap((work): Use[] => {
      const used = findChildAround(work, children);
      if (used) return [{ ...used, number: numbers[used.index] }];
      // The page may still show the former child, or the finger be down where it was.
      return lost.filter(({ object }) => object === work.object);
    });
    return [...uses, ...offers];
  }

  /**
   * Points the children in use at their entries, as far as those are still there. The others stay along with them, unless
   * something in them is only read once.
   */
  keep(uses: readonly Use[], contexts: readonly Context[]): void {
    const { children, numbers, paths, findEntries } = latest.get(this._oInfo)!;
    const findPath = findEntries(this._oInfo.binding as never);
    const places = new Map(contexts.map((context, position) => [context.getPath(), position]));
    const locate = (index: number) => places.get(findPath(paths[index]) ?? "") ?? -1;
    // What a factory or a single reading has built in would grow stale under a focus that merely rests there.
    const followsModel = !!this._oInfo.template && children.length > 0 && !readsOnce(children[0]);
    this._iCount = contexts.length;
    for (const { object, isIdle, index, number } of uses) {
      const position = index < 0 ? -1 : locate(index);
      this._take(number, position);
      if (position >= 0 && !children[index].bIsDestroyed && (followsModel || !isIdle)) {
        this._oKept.set(position, children[index]);
      } else {
        this._aLost.push({ object, isIdle: true, index: position, number });
        if (position < 0) loseWork(object);
      }
    }
    if (this._oKept.size > 0 && followsModel) {
      children.forEach((child, index) => {
        const position = child.getParent() ? locate(index) : -1;
        if (position < 0 || this._oKept.has(position)) return;
        this._take(numbers[index], position);
        this._oKept.set(position, child);
      });
    }
    for (const [position, child] of this._oKept) {
      moveToEntry(child, this._oOwner, contexts[position], this._oInfo.model);
    }
  }

  /** Returns whether every entry already has its child in its place, and there is nothing else. */
  changesNothing(): boolean {
    const [first] = this._oKept.values();
    const content = first?.getParent()?.mAggregations[first.sParentAggregationName ?? ""];
    const isSame = (child: unknown, position: number) => child === this._oKept.get(position);
    return (
      this._oKept.size === this._iCount &&
      Array.isArray(content) &&
      content.length === this._iCount &&
      content.every(isSame)
    );
  }

  /** Takes the children that stay out of the aggregation, without telling their parent, to which they will return. */
  takeOutKept(): void {
    for (const child of this._oKept.values()) {
      const { oParent: parent, sParentAggregationName: name = "" } = child;
      const content = parent?.mAggregations[name];
      if (Array.isArray(content)) content.splice(content.indexOf(child), 1);
      child.setParent(null);
    }
  }

  /** Returns the child for the next entry. */
  provideChild(context: Context): ManagedObject {
    const position = this._aChildren.length;
    const number = this._chooseNumber(position);
    const child =
      this._oKept.get(position) ?? createForEntry(this._oInfo, `${this._oOwner.getId()}-${number}`, context);
    this._aChildren.push(child);
    this._aPaths.push(context.getPath());
    this._aNumbers.push(number);
    return child;
  }

  isKept(child: ManagedObject): boolean {
    return this._oKept.get(this._aChildren.indexOf(child)) === child;
  }

  /** Notes which child shows which entry. */
  finish(): void {
    latest.set(this._oInfo, {
      children: this._aChildren,
      paths: this._aPaths,
      numbers: this._aNumbers,
      lost: this._aLost,
      findEntries: this._oInfo.binding?._holdEntries() ?? (() => () => undefined),
    });
  }

  private _take(number: number, position: number): void {
    this._oTaken.set(number, position);
    if (position >= 0) this._oNumbers.set(position, number);
  }

  /**
   * Chooses the number in a child's id: its position, unless a child in use has that. The two then swap. The id of an
   * entry that has gone goes to nobody, or the next key would reach a stranger.
   */
  private _chooseNumber(position: number): number {
    if (this._oTaken.size === 0) return position;
    let number = this._oNumbers.get(position);
    if (number !== undefined) return number;
    number = position;
    while (this._oTaken.has(number)) number = this._oTaken.get(number)!;
    if (number >= 0) return number;
    while (this._oTaken.has(this._iCount)) this._iCount++;
    return this._iCount++;
  }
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
