import type ManagedObject from "../ManagedObject";
import { objectsWithOpenEntries } from "./openEntries";

/** An object that the user has in hand. */
export interface InUse {
  object: ManagedObject;
  /** Whether it merely has the focus, as a row does between two arrow keys, so that nothing is lost if it is made anew. */
  isIdle?: boolean;
}

/** What only the layers that know the page can do. */
export interface Hands {
  /** Tells what has the focus or is being pressed. */
  find(): InUse[];
  /** Keeps the focus from the object's successor. */
  giveUp(object: ManagedObject): void;
  /** Keeps the press from being a tap if `isConcerned` says so of what is pressed. */
  dropTap(isConcerned: (object: ManagedObject) => boolean): void;
  /** Takes the focus and the press away from the objects of which `isConcerned` says so. */
  interrupt(isConcerned: (object: ManagedObject) => boolean): void;
}

let hands: Hands = { find: () => [], giveUp() {}, dropTap() {}, interrupt() {} };

export function reportWork(given: Hands): void {
  hands = given;
}

/** Returns whether the user has the object itself in hand, and not merely something in it. */
export const isInHand = (object: ManagedObject): boolean => hands.find().some((use) => use.object === object);

/** Notes that the entry has gone to which the object belonged. What gets its id later is something else. */
export function loseWork(object: ManagedObject): void {
  hands.giveUp(object);
  hands.dropTap((pressed) =>
    [{ object: pressed }, ...findShownItem({ object: pressed })].some((use) => use.object === object),
  );
}

/** Notes that the record has gone on which the user was at work in the object, and that it shows something else now. */
export function interruptWork(object: ManagedObject): void {
  const isConcerned = (inner: ManagedObject) => findChildAround({ object: inner }, [object]) !== undefined;
  hands.interrupt(isConcerned);
  for (const [owner, picker] of findPickers()) if (isConcerned(owner)) picker.close();
}

/** One of several siblings, in which the user has something in hand. */
export interface UsedChild<Child extends ManagedObject = ManagedObject> extends InUse {
  child: Child;
  index: number;
}

/** Finds the one of the siblings in which the user has this in hand. What stands inside a child always keeps it. */
export function findChildAround<Child extends ManagedObject>(
  { object, isIdle }: InUse,
  siblings: readonly Child[],
): UsedChild<Child> | undefined {
  for (let ancestor: ManagedObject | undefined = object; ancestor; ancestor = ancestor.getParent()) {
    const index = siblings.indexOf(ancestor as Child);
    const child = siblings.at(index);
    if (index >= 0 && child)
      return { object, child, index, isIdle: child.bIsDestroyed || (isIdle && child === object) };
  }
  return undefined;
}

const shownItems = new WeakMap<ManagedObject, ManagedObject>();

/** Notes that a control shows an item of its owner, as a row does in a picker. Who works in the one works in the other. */
export function showsItem(control: ManagedObject, item: ManagedObject): void {
  shownItems.set(control, item);
}

function findShownItem({ object, isIdle }: InUse): InUse[] {
  for (let ancestor: ManagedObject | undefined = object; ancestor; ancestor = ancestor.getParent()) {
    const item = shownItems.get(ancestor);
    if (item) return [{ object: item, isIdle: isIdle && ancestor === object }];
  }
  return [];
}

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

/** Lists what the user is working in: the focus, a press, open pickers, and whatever holds an entry that no model has. */
export function findWork(): InUse[] {
  const objects = [...findPickers().map(([owner]) => owner), ...objectsWithOpenEntries()];
  const uses = [...hands.find(), ...objects.map((object) => ({ object }))];
  return [...uses, ...uses.flatMap(findShownItem)];
}
