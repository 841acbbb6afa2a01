// Tells whether a press hits the same thing as the one before it, although a rendering may have made all nodes anew.

import { withAncestors } from "../../base/managed/children";
import { belongsToList } from "../../base/managed/keptChildren";
import { owningControl } from "../../kit/dom";
import { trace } from "../rendering/successor";
import { followControl } from "./followedControl";

/** Notes the thing at a node. The result finds its node later. */
export function recognisePressed(node: Element): () => Element | undefined {
  const control = owningControl(node);
  const findControl = control && followControl(control);
  // A child of a bound list may get a new id.
  const findNode = trace(node, countEntriesAround(node) > 0);
  return () => {
    const found = findNode();
    return found && findControl?.() === owningControl(found) ? found : undefined;
  };
}

/** Returns whether no entry of a bound list lies between a node and one around it. */
export const showSameEntry = (inner: Element, outer: Element): boolean =>
  countEntriesAround(inner) === countEntriesAround(outer);

function countEntriesAround(node: Element): number {
  const control = owningControl(node);
  return control ? withAncestors(control).filter(belongsToList).length : 0;
}
