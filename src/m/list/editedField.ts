// The ids of rebuilt rows tell positions, so a focus that returns by id may land in a field of another entry, and the
// user's next keys with it. Here the focus and the uncommitted text follow the entry instead.

import { isA } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import { findFocusGoal, isUnfocused, redirectFocus } from "../../core/rendering/keptFocus";
import { domById, owningControl } from "../../kit/dom";
import { equal } from "../../kit/objects";
import type ListBinding from "../../model/ListBinding";
import type ListBase from "./ListBase";

interface Entry {
  row: ManagedObject;
  path: string;
  /** What the binding identifies the entry by, or else its plain value. */
  data: unknown;
}

interface Edit {
  /** The entries before the rebuild, and the position of the edited one among them. */
  entries: Entry[];
  position: number;
  field: HTMLInputElement;
  selection?: [start: number, end: number];
  /** The uncommitted text, and the value over which it was typed. */
  typed?: { text: string; value: string };
}

const FIELDS = "input:not([type=checkbox], [type=radio], [type=button]), textarea, [role=combobox], [role=slider]";

/** The entries as of each list's last update. By the next one, a path may already lead to other data. */
const shownEntries = new WeakMap<ListBase, Entry[]>();
const edits = new WeakMap<ListBase, Edit>();

/** Notes the entries that the rows show now. */
export function recordEntries(list: ListBase): void {
  const binding = list.getBinding<ListBinding>("items");
  const model = list.getBindingInfo("items")?.model;
  const entries = list.getItems().flatMap((row) => {
    const context = row.getBindingContext(model);
    if (!context || context === list.getBindingContext(model)) return [];
    return { row, path: context.getPath(), data: binding?._identifyEntry(context) ?? context.getObject() };
  });
  shownEntries.set(list, entries);
}

/** Notes the field that has the focus, or is about to get it, before its row is destroyed. */
export function noteEditedField(list: ListBase): void {
  const field = findFocusGoal() as HTMLInputElement | null;
  if (!field?.matches(FIELDS)) return;
  const entries = shownEntries.get(list) ?? [];
  const row = findRow(list, field);
  const position = entries.findIndex((entry) => entry.row === row);
  if (position < 0) return;

  const control = owningControl(field);
  const isTyping = isA(control, "qel.m.InputBase") && control._hasNewText();
  const { value: text, selectionStart: start, selectionEnd: end } = field;
  edits.set(list, {
    entries,
    position,
    field,
    selection: field === document.activeElement && start != null ? [start, end ?? start] : undefined,
    typed: isTyping ? { text, value: control.getProperty<string>("value") } : undefined,
  });
}

/** Continues the edit in the entry's new row. If the entry has gone, focuses the list, where keys change nothing. */
export function resumeEdit(list: ListBase): void {
  const edit = edits.get(list);
  edits.delete(list);
  if (!edit || !isUnfocused()) return;
  const field = findSuccessor(list, edit);
  redirectFocus(field ?? list.getDomRef());
  if (!field) return;

  const { typed, selection } = edit;
  const control = owningControl(field);
  if (typed && isA(control, "qel.m.InputBase") && control.getProperty<string>("value") === typed.value)
    control._resumeTyping(typed.text);
  if (selection && field.selectionStart != null) field.setSelectionRange(...selection);
}

function findSuccessor(list: ListBase, edit: Edit): HTMLInputElement | undefined {
  const entries = shownEntries.get(list) ?? [];
  const fieldAt = (position: number) => {
    const id = edit.field.id.replaceAll(list.getId(`${edit.position}`), list.getId(`${position}`));
    const node = domById(id) as HTMLInputElement | null;
    return node && position in entries && findRow(list, node) === entries[position].row ? node : undefined;
  };
  const position = locate(edit.entries, edit.position, entries);
  if (position >= 0) return fieldAt(position);

  // The user's own edit may have replaced the entry by a changed copy.
  const field = fieldAt(edit.position);
  const isStored = !edit.typed || edit.typed.text === field?.value;
  return isStored && keepsPlaces(edit.entries, entries) ? field : undefined;
}

/** Returns the new position of an entry, or else that of an equal copy in the same collection, or -1. */
function locate(before: Entry[], position: number, after: Entry[]): number {
  const { path, data } = before[position];
  const collection = (entryPath: string) => entryPath.slice(0, entryPath.lastIndexOf("/"));
  const isSame = (entry: Entry) => entry.data === data;
  const isCopy = (entry: Entry) => equal(entry.data, data) && !before.some((other) => other.data === entry.data);

  for (const matches of [isSame, isCopy]) {
    const fits = (entry?: Entry) => entry && collection(entry.path) === collection(path) && matches(entry);
    const found = fits(after.at(position)) ? position : after.findIndex(fits);
    if (found >= 0) return found;
  }
  return -1;
}

/** Returns whether the paths are the same as before, and no entry is known to have moved. */
function keepsPlaces(before: Entry[], after: Entry[]): boolean {
  const staysAt = ({ path, data }: Entry, index: number) =>
    path === after[index].path && (equal(data, after[index].data) || !after.some((entry) => equal(data, entry.data)));
  return before.length === after.length && before.every(staysAt);
}

/** Finds the row by the parents rather than the DOM, since the node may be in a pop-in or in a cell's popup. */
export function findRow(list: ListBase, node: Element | null): ManagedObject | undefined {
  let object: ManagedObject | undefined = owningControl(node) ?? undefined;
  while (object && object.getParent() !== list) object = object.getParent();
  return object;
}
