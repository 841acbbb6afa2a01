import type { AggregationBindingInfo } from "../../base/managed/bindingInfo";
import { hasOpenPicker } from "../../base/managed/atWork";
import { withAncestors } from "../../base/managed/children";
import { trackEntries } from "../../base/managed/heldEntries";
import { isChildOf } from "../../base/managed/keptChildren";
import type ManagedObject from "../../base/ManagedObject";
import { domById, owningControl } from "../../kit/dom";
import { equal } from "../../kit/objects";
import { type Box, noteFormerView } from "../../platform/gestures/secondTap";
import { STATIC_AREA_ID } from "../rendering/preserveArea";
import { childrenIn } from "./followedControl";

/** The bound aggregations, each with its owner and its name. */
const aggregations = new Map<AggregationBindingInfo, [ManagedObject, string]>();

/**
 * Notes where the entries of all bound aggregations can be seen, before an update moves some. A press that is on its way to one
 * must not reach another.
 */
export function noteEntriesInView(owner: ManagedObject, name: string, info: AggregationBindingInfo): void {
  noteFormerView(() => [...aggregations.keys()].flatMap(findEntriesInView));
  aggregations.set(info, [owner, name]);
}

function findEntriesInView(info: AggregationBindingInfo) {
  const [owner, name] = aggregations.get(info)!;
  if (!info.binding) aggregations.delete(info);
  const findPath = trackEntries(info);
  const frame = findBoxIn({ left: 0, top: 0, right: innerWidth, bottom: innerHeight }, owner);
  if (!findPath || !frame) return [];

  return childrenIn(owner, name).flatMap((child) => {
    const box = findBoxIn(frame, child);
    const path = child.getBindingContext(info.model)?.getPath();
    if (!box || !path) return [];

    // Swipe content lies over its row.
    const isCovered = hasOpenPicker(child);
    const isSame = (node: Element) => {
      const [root, control] = [domById(owner.getId()), owningControl(node)];
      // A popup lies over the list, also that of a row, but a button below may have moved up.
      if (!control || !root?.contains(node)) return !isBeside(root, node);
      const around = withAncestors(control).find((object) => isChildOf(info, object));
      if (!around) return true;
      const isInPlace = equal(findBoxIn(frame, around), box);
      return isInPlace && !isCovered && around.getBindingContext(info.model)?.getPath() === findPath()(path);
    };
    return [{ box, isSame }];
  });
}

/** Returns what can be seen of an object inside a frame. */
function findBoxIn(frame: Box, object: ManagedObject): Box | undefined {
  const box = domById(object.getId())?.getBoundingClientRect();
  if (!box) return undefined;
  const [left, top] = [Math.max(box.left, frame.left), Math.max(box.top, frame.top)];
  const [right, bottom] = [Math.min(box.right, frame.right), Math.min(box.bottom, frame.bottom)];
  return right > left && bottom > top ? { left, top, right, bottom } : undefined;
}

const isBeside = (root: HTMLElement | null | undefined, node: Element) =>
  root?.parentElement?.id !== STATIC_AREA_ID && root?.parentElement?.contains(node);
