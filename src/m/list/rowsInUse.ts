// A service's list binding reports every edit and every reload as a change, and does so later, when the user has moved on
// to the next field, button or picker. New rows would take that away, and show nothing that the present ones do not.

import type { default as ManagedObject, ListBindingInfo } from "../../base/ManagedObject";
import { owningControl } from "../../kit/dom";
import type Context from "../../model/Context";
import type ListBinding from "../../model/ListBinding";
import { findRow } from "./editedField";
import type ListBase from "./ListBase";

type ServiceBinding = ListBinding & { aKeys: string[]; _getContexts(startIndex?: number, length?: number): Context[] };

const isServiceBinding = (binding: ListBinding): binding is ServiceBinding =>
  "aKeys" in binding && "_getContexts" in binding;

/** For each list, the binding of its last update. */
const lastBindings = new WeakMap<ListBase, ListBinding | undefined>();

/**
 * Keeps the rows of a list that is not growing, and destroys those whose entities have gone. Returns false, and does
 * nothing, unless the user is working in a row that stays and the binding has neither new entities nor a new order.
 */
export function keepRowsInUse(list: ListBase): boolean {
  const { binding, template, model, startIndex, length } = list.getBindingInfo<ListBindingInfo>("items") ?? {};
  const isSameBinding = binding === lastBindings.get(list);
  lastBindings.set(list, binding);
  if (!binding || !isSameBinding || !template || !isServiceBinding(binding) || binding.isGrouped()) return false;
  const rowInUse = findRowInUse(list);
  if (!rowInUse) return false;

  const contexts = binding._getContexts(startIndex, length);
  const present = new Set<unknown>(contexts);
  const stays = (row: ManagedObject) => present.has(row.getBindingContext(model));
  const rows = list.getItems();
  const staying = rows.filter(stays);
  if (!stays(rowInUse) || staying.length !== contexts.length) return false;
  if (staying.some((row, index) => row.getBindingContext(model) !== contexts[index])) return false;

  for (const row of rows) if (!stays(row)) row.destroy();
  return true;
}

/**
 * Finds the row that is being pressed, or in which a control has the focus. A row that merely has the focus itself
 * loses nothing by being rebuilt.
 */
function findRowInUse(list: ListBase): ManagedObject | undefined {
  const focused = owningControl(document.activeElement) ?? undefined;
  const object = findRow(list, document.activeElement);
  const row = list.getItems().find((item) => item === object);
  return row && (row !== focused || row._active || row.$().is(":active")) ? row : undefined;
}
