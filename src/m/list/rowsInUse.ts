// A service's list binding reports every edit and every reload as a change, and does so later, when the user has moved on
// to the next field, button or picker. New rows would take that away, and show nothing that the present ones do not.

import type { default as ManagedObject, ListBindingInfo } from "../../base/ManagedObject";
import { owningControl } from "../../kit/dom";
import type Context from "../../model/Context";
import type ListBinding from "../../model/ListBinding";
import type ListBase from "./ListBase";

type ServiceBinding = ListBinding & { aKeys: string[]; _getContexts(startIndex?: number, length?: number): Context[] };

const isServiceBinding = (binding: ListBinding): binding is ServiceBinding =>
  "aKeys" in binding && "_getContexts" in binding;

/** For each list, the binding of its last update. */
const lastBindings = new WeakMap<ListBase, ListBinding | undefined>();

/** Tells whether a list that is not growing keeps its rows in this update: they are in use, and show the same entities. */
export function keepsRowsInUse(list: ListBase): boolean {
  const { binding, template, model, startIndex, length } = list.getBindingInfo<ListBindingInfo>("items") ?? {};
  const isSameBinding = binding === lastBindings.get(list);
  lastBindings.set(list, binding);
  if (!binding || !isSameBinding || !template || !isServiceBinding(binding) || binding.isGrouped()) return false;
  if (!isRowInUse(list)) return false;

  const [rows, contexts] = [list.getItems(), binding._getContexts(startIndex, length)];
  return (
    rows.length === contexts.length && rows.every((row, index) => row.getBindingContext(model) === contexts[index])
  );
}

/**
 * Tells whether a row is being pressed, or a control in one has the focus. A row that merely has the focus itself loses
 * nothing by being rebuilt.
 */
function isRowInUse(list: ListBase): boolean {
  const focused = owningControl(document.activeElement) ?? undefined;
  // By the parents rather than the DOM, since the focus may be in a pop-in or in a cell's popup.
  let object: ManagedObject | undefined = focused;
  while (object && object.getParent() !== list) object = object.getParent();
  const row = list.getItems().find((item) => item === object);
  return !!row && (row !== focused || row._active || row.$().is(":active"));
}
