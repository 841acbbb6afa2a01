import { heldEntries } from "../../base/managed/heldEntries";
import type ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { domById, owningControl } from "../../kit/dom";
import type CoreElement from "../Element";

export const childrenIn = (owner: ManagedObject, name: string) =>
  [owner.getAggregation<CoreElement | CoreElement[]>(name) ?? []].flat();

/**
 * Notes a control. The result finds it later. If bound lists around it have been made anew meanwhile, its id may belong to
 * another entry by then; it gives what the control's own entry has in that place, or nothing if that entry has gone.
 */
export function followControl(control: CoreElement): () => CoreElement | undefined {
  const findById = () => getCore().byId(control.getId());
  // Some parts know no parent, such as a field's icon.
  const owner = (control.getParent() as CoreElement | null) ?? owningControl(domById(control.getId())?.parentElement);
  if (!owner) return () => findById() ?? control;

  const findOwner = followControl(owner);
  const name = control.sParentAggregationName ?? "";
  const index = childrenIn(owner, name).indexOf(control);
  const info = owner.getBindingInfo(name);
  const pathOf = (child: CoreElement) => child.getBindingContext(info?.model)?.getPath();
  const path = pathOf(control);
  const findEntries = heldEntries(info);

  /** A part that a control has made for itself, such as a row's check box, has its control's id and an ending. */
  const findIn = (other: CoreElement) =>
    name ? childrenIn(other, name)[index] : getCore().byId(other.getId() + control.getId().slice(owner.getId().length));

  return () => {
    const found = findOwner();
    const binding = found?.getBinding(name);
    if (found && binding && findEntries && path) {
      const present = findEntries(binding)(path);
      return present ? childrenIn(found, name).find((child) => pathOf(child) === present) : undefined;
    }
    return found && found !== owner ? (findIn(found) ?? found) : found && findById();
  };
}
