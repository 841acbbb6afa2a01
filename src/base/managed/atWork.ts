import type ManagedObject from "../ManagedObject";
import { objectsWithOpenEntries } from "./openEntries";

/** An object that the user has in hand. */
export interface InUse {
  object: ManagedObject;
  /** Whether it merely has the focus, as a row does between two arrow keys, so that nothing is lost if it is made anew. */
  isIdle?: boolean;
}

let findFocusAndPress: () => InUse[] = () => [];

/** Takes the function that tells what has the focus or is being pressed. Only the layers that know the page can. */
export function reportWork(find: () => InUse[]): void {
  findFocusAndPress = find;
}

/** Lists what the user is working in: the focus, a press, and whatever holds an entry that no model has. */
export function findWork(): InUse[] {
  return [...findFocusAndPress(), ...Array.from(objectsWithOpenEntries(), (object) => ({ object }))];
}
