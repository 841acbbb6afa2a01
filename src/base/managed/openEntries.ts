import type ManagedObject from "../ManagedObject";
import type { FieldText } from "./fieldText";

const openTexts = new Set<FieldText>();

/** Notes that the user has entered what no model has yet, because it is refused or still being typed. */
export function openEntry(text: FieldText): void {
  openTexts.add(text);
}

/** Notes that the entry was stored, taken back or replaced. */
export function closeEntry(text: FieldText): void {
  openTexts.delete(text);
}

export const isOpenEntry = (text: FieldText): boolean => openTexts.has(text);

/** Lists the objects that hold an entry of the user's which no model has. A value that merely was set is none. */
export function objectsWithOpenEntries(): ReadonlySet<ManagedObject> {
  return new Set(Array.from(openTexts, (text) => text.object));
}

/** Lets the entries recognise their records by what has become of these. */
export function followChangedRecords(): void {
  for (const text of openTexts) text.followChanges();
}
