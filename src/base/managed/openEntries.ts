import type ManagedObject from "../ManagedObject";
import { withAncestors } from "./children";
import type { FieldText } from "./fieldText";
import { belongsToList, isBesideChild } from "./listChildren";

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

/** Notes that the user has turned to a control, and whether they have pressed it. */
export function noteAttention(control: ManagedObject, isPress: boolean): void {
  const line = withAncestors(control);
  for (const text of openTexts) {
    if (line.includes(text.object)) text.isLeft = false;
    else if (isPress && !isForOtherRow(line, text.object)) text.isLeft = true;
  }
}

/**
 * Returns whether a press, given by its control and all around it, is on another row of a bound list that the field is in, or on
 * one that the list has made itself, such as "More".
 */
function isForOtherRow(line: ManagedObject[], field: ManagedObject): boolean {
  const rows = withAncestors(field).filter((row) => belongsToList(row) && !line.includes(row));
  return rows.some((row) => line.some((object) => isBesideChild(object, row)));
}

/** Lets the entries recognise their records by what has become of these. */
export function followChangedRecords(): void {
  for (const text of openTexts) text.followChanges();
}
