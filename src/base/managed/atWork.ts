// Knows what the user has in hand: the focused field, a pressed button, an open picker, a price that no model has yet. When data
// arrives meanwhile, `keptChildren.ts` and `heldRecords.ts` ask here what to leave alone.

import type ManagedObject from "../ManagedObject";
import { type AggregationBindingInfo, findPropertyBindingInfo } from "./bindingInfo";
import { withAncestors } from "./children";
import { toModelKey } from "./modelNames";
import { objectsWithOpenEntries } from "./openEntries";
import { sparingFormerRecord } from "./sparedModels";

/** An object that the user has in hand. */
export interface InUse {
  object: ManagedObject;
  /** Whether it merely has the focus, as a row does between two arrow keys, so that nothing is lost if it is made anew. */
  isIdle?: boolean;
}

/** What is only known where the page is. */
export interface FocusAndPress {
  /** Lists what has the focus or is pressed, and the open popups. */
  find(): InUse[];
  /** An update is about to change the children of a bound aggregation. What is on its way to one must not reach another. */
  noteChildren(owner: ManagedObject, name: string, info: AggregationBindingInfo): void;
  /** The object has gone together with its entry. Neither the focus nor the press passes to whatever gets its id. */
  forget(gone: ManagedObject): void;
  /** Takes both away from the objects concerned. With `begun`, other controls keep the focus. */
  takeFrom(isConcerned: (object: ManagedObject) => boolean, begun?: ManagedObject[]): void;
  /**
   * The object is about to show another record, but not by the user. A dialog that belongs to it stays with the record for
   * which it was opened, until it closes.
   */
  keepDialogs(root: ManagedObject, modelName: string | undefined): void;
  /**
   * Returns whether what is being set in the object was chosen in a dialog that the user had opened from there when it showed
   * another record.
   */
  isForFormerRecord(object: ManagedObject): boolean;
}

/** Filled in by `core/control/focusAndPress.ts`. */
export const focusAndPress: FocusAndPress = {
  find: () => [],
  noteChildren() {},
  forget() {},
  takeFrom() {},
  keepDialogs() {},
  isForFormerRecord: () => false,
};

let holdingChoices: readonly ManagedObject[] = [];

/**
 * Runs an update in which these objects stay with their entries, because what was chosen in them is stored nowhere else. If the
 * choice is among the bound items of an object itself, those stay until a service has sent all of them.
 */
export function keepingChoicesOf(objects: readonly ManagedObject[], update: () => void): void {
  const former = holdingChoices;
  holdingChoices = objects;
  try {
    update();
  } finally {
    holdingChoices = former;
  }
}

/** Lists all that the user has in hand. */
export function findWork(): InUse[] {
  const uses = [...focusAndPress.find(), ...[...findBegun(), ...holdingChoices].map((object) => ({ object }))];
  return [...uses, ...uses.flatMap(findShownItem)];
}

/** Lists the controls in which the user is about to pick something, or has entered what no model has yet. */
export const findBegun = (): ManagedObject[] => [...findPickers().map(([owner]) => owner), ...objectsWithOpenEntries()];

/** Returns whether the user has the object itself in hand, and not merely something in it. */
export const isInHand = (object: ManagedObject): boolean => findWork().some((use) => use.object === object);

/** One of several siblings, in which the user has something in hand. */
interface UsedChild<Child extends ManagedObject> extends InUse {
  child: Child;
  index: number;
}

/** Finds the sibling in which the user has this in hand. It is idle only if the focus rests on that itself. */
export function findChildAround<Child extends ManagedObject>(
  { object, isIdle }: InUse,
  siblings: readonly Child[],
): UsedChild<Child> | undefined {
  const child = withAncestors(object).find((around): around is Child => siblings.includes(around as Child));
  return child && { object, child, index: siblings.indexOf(child), isIdle: isIdle && child === object };
}

/** Returns whether the object shows the record of `root`, or is there to work on that. A dialog may have stayed with its own. */
export function sharesRecord(object: ManagedObject, root: ManagedObject, modelName: string | undefined): boolean {
  const line = withAncestors(object);
  const hasOwn = ({ sParentAggregationName, oBindingContexts }: ManagedObject) =>
    sParentAggregationName === "dependents" && !!oBindingContexts[toModelKey(modelName)];
  return line.includes(root) && !line.slice(0, line.indexOf(root)).some(hasOwn);
}

/**
 * The object stays, but shows another record than the one on which the user was at work in it. If it is known what had been
 * `begun`, a focus that merely rests there stays.
 */
export function interruptWork(root: ManagedObject, modelName: string | undefined, begun?: ManagedObject[]): void {
  const isConcerned = (object: ManagedObject) => sharesRecord(object, root, modelName);
  for (const [owner, picker] of findPickers()) if (isConcerned(owner)) picker.close();
  for (const { object } of findWork()) if (isConcerned(object)) arriveAgain(object);
  // A picker gives the focus back to its owner.
  focusAndPress.takeFrom(isConcerned, begun);
}

/**
 * Sets the object's properties once more from the record that it shows now. Where that has the same value as the former one,
 * a binding reports nothing, and the object would go on with a choice for that one.
 */
function arriveAgain(object: ManagedObject): void {
  for (const name in object.mBindingInfos) {
    const binding = findPropertyBindingInfo(object, name)?.binding;
    if (!binding || binding.getBindingMode() === "OneTime") continue;
    sparingFormerRecord(object, () => object.updateProperty(name));
  }
}

const shownItems = new WeakMap<ManagedObject, ManagedObject>();

/** Notes that a control shows an item of its owner, as a row does in a picker. Who works in the one works in the other. */
export function showsItem(control: ManagedObject, item: ManagedObject): void {
  shownItems.set(control, item);
}

function findShownItem({ object, isIdle }: InUse): InUse[] {
  const control = withAncestors(object).find((around) => shownItems.has(around));
  return control ? [{ object: shownItems.get(control)!, isIdle: isIdle && control === object }] : [];
}

/** Returns whether a press on the control is meant for the object: for itself, or for the item that it shows. */
export const isMeantFor = (control: ManagedObject, object: ManagedObject): boolean =>
  [{ object: control }, ...findShownItem({ object: control })].some((use) => use.object === object);

type Picker = ManagedObject & { close(): unknown };

/** The open pickers, by the objects for which the user is about to pick something. */
const pickers = new Map<ManagedObject, Picker>();

/** Notes that a picker is open for the object. Its bound children may be on offer there, and any may be pressed next. */
export function openPicker(owner: ManagedObject, picker: Picker): void {
  pickers.set(owner, picker);
}

export function closePicker(owner: ManagedObject): void {
  pickers.delete(owner);
}

export const hasOpenPicker = (owner: ManagedObject): boolean => pickers.has(owner);

/** Lists the open pickers. One that is destroyed does not say that it closes. */
function findPickers(): [ManagedObject, Picker][] {
  for (const [owner, picker] of pickers) if (owner.bIsDestroyed || picker.bIsDestroyed) pickers.delete(owner);
  return [...pickers];
}
