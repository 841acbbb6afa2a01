// Tells whether a press hits the same thing as the one before it, although a rendering may have made all nodes anew.

import { withAncestors } from "../../base/managed/children";
import { belongsToList } from "../../base/managed/listChildren";
import { toModelName } from "../../base/managed/modelNames";
import { domById, owningControl } from "../../kit/dom";
import type Context from "../../model/Context";
import type CoreElement from "../Element";
import { trace } from "../rendering/successor";
import { childrenIn, followControl } from "./followedControl";

/**
 * Notes the thing at a node. The result finds its node later. If it has been pressed, another control may have taken its place, as
 * a wizard's "Next" does at each step.
 */
export function recognisePressed(node: Element, isPressed = false): () => Element | undefined {
  const control = owningControl(node);
  const findControl = control && followControl(control);
  const findPart = notePart(node, control);
  const findSuccessor = isPressed && control?.getDomRef() === node ? noteKind(control) : undefined;
  return () => {
    const present = findControl?.();
    const found = findPart(present);
    return found && present === owningControl(found) ? found : (findSuccessor?.()?.getDomRef() ?? undefined);
  };
}

/** Notes which part of a control a node is. The result finds that part again, although a child of a bound list may get a new id. */
function notePart(node: Element, control?: CoreElement): (present?: CoreElement) => Element | null | undefined {
  const id = control?.getId();
  if (!id || !node.id.startsWith(id)) return trace(node, countEntriesAround(node) > 0);
  return (present) => present && domById(present.getId() + node.id.slice(id.length));
}

/**
 * Notes what kind of control this is. The result finds the one that has taken its place: the only one in the same parent with its
 * class, text and record. Of several that are alike, such as the delete buttons of rows, each stands for itself.
 */
function noteKind(control: CoreElement): () => CoreElement | undefined {
  const parent = control.getParent();
  const name = control.sParentAggregationName;
  if (!parent || !name || belongsToList(control)) return () => undefined;
  const [text, hasSameRecords] = [textOf(control), noteRecords(control)];
  const isAlike = (other: CoreElement) =>
    other.getMetadata() === control.getMetadata() && textOf(other) === text && hasSameRecords(other);
  const findOnly = () => {
    const alike = childrenIn(parent, name).filter((child) => child.getDomRef() && isAlike(child));
    return alike.length === 1 ? alike[0] : undefined;
  };
  return findOnly() ? findOnly : () => undefined;
}

/** What the control says: its text or, for an icon, the name that a screen reader hears. */
const textOf = (control: CoreElement) => control.getDomRef()?.textContent || control.getDomRef()?.ariaLabel;

/** Notes the records that a control shows. The result tells whether another shows the same. */
function noteRecords(control: CoreElement): (other: CoreElement) => boolean {
  const notes = contextsOf(control).map((context) => context.getModel()._noteRecord(context.getPath()));
  return (other) => {
    const contexts = contextsOf(other);
    const isSame = (context: Context, index: number) => notes[index]?.(context.getModel(), context.getPath());
    return contexts.length === notes.length && contexts.every(isSame);
  };
}

function contextsOf(control: CoreElement): Context[] {
  const names = Object.keys(control._getPropertiesToPropagate().oBindingContexts);
  return names.flatMap((name) => control.getBindingContext(toModelName(name)) ?? []);
}

/** Returns whether no entry of a bound list lies between a node and one around it. */
export const showSameEntry = (inner: Element, outer: Element): boolean =>
  countEntriesAround(inner) === countEntriesAround(outer);

function countEntriesAround(node: Element): number {
  const control = owningControl(node);
  return control ? withAncestors(control).filter(belongsToList).length : 0;
}
