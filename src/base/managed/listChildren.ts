import type Context from "../../model/Context";
import type ManagedObject from "../ManagedObject";
import type { AggregationBindingInfo } from "./bindingInfo";

/** For each child of a bound list, that list. */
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
