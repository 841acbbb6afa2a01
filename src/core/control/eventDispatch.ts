import { isA, type Optional } from "../../base/classes";
import { getCore } from "../../kit/core";
import { type ControlEvent, DispatchedEvents, PseudoEvents } from "../../kit/events";
import { $ } from "../../platform/dom";
import type Element from "../Element";
import { STATIC_AREA_ID } from "../rendering/preserveArea";
import { notePress } from "./currentPress";
import "./focusAndPress";

const CONTROL_ROOT = "[data-qel-ui]";

/** Elements in the order in which they get an event, each with the node that is its `currentTarget`. */
type Receivers = Map<Element, globalThis.Element>;

/** Hands each user event that reaches `root` to `handler`. The result stops that. */
export function listenAt(root: HTMLElement, handler: (event: ControlEvent) => void): () => void {
  const types = DispatchedEvents.join(" ");

  function listener(event: ControlEvent): void {
    // Where UI areas are nested, the innermost one has served all enclosing controls.
    const mark = `dispatched-${event.type}`;
    if (event.isMarked(mark)) return;
    event.setMarked(mark);
    handler(event);
  }

  $(root).on(types, listener);
  return () => $(root).off(types, listener);
}

/**
 * Lets the control that owns the event's target handle the event and then its pseudo events, and after it each enclosing
 * control and ancestor, until a handler stops the propagation.
 */
export function dispatchToControls(event: ControlEvent): void {
  const receivers = findReceivers(event.target);
  const [source] = receivers.keys();
  notePress(event, source);
  if (!source) return;

  const { type, currentTarget } = event;
  const types = [type, ...findPseudoTypes(event)];
  event.srcControl = source;
  try {
    for (const [control, node] of receivers) {
      for (const name of types) {
        if (control.bIsDestroyed) break;
        Object.assign(event, { type: name, currentTarget: node.isConnected ? node : (control.getDomRef() ?? node) });
        control._handleEvent(event);
      }
      if (event.isPropagationStopped()) break;
    }
  } finally {
    Object.assign(event, { type, currentTarget });
  }
}

/**
 * Returns who gets an event at `target`, innermost first. They are collected beforehand, since a handler may replace
 * the DOM.
 */
function findReceivers(target: Optional<Node>): Receivers {
  const owners = findOwners(target);
  const receivers: Receivers = new Map();
  for (const [owner, node] of owners) {
    receivers.set(owner, node);
    for (const ancestor of findUnmarkedAncestors(owner, node, owners)) {
      if (!receivers.has(ancestor)) receivers.set(ancestor, ancestor.getDomRef() ?? node);
    }
  }

  const onward = [...owners.keys()].at(-1)?._getOnwardEventTarget?.();
  return onward ? new Map([...receivers, ...findReceivers(onward)]) : receivers;
}

/** Returns the elements whose root nodes enclose `target`. */
function findOwners(target: Optional<Node>): Receivers {
  const owners: Receivers = new Map();
  const start = target instanceof globalThis.Element ? target : target?.parentElement;
  for (let node = start?.closest(CONTROL_ROOT); node; node = node.parentElement?.closest(CONTROL_ROOT)) {
    const owner = getCore().byId(node.id);
    if (owner) owners.set(owner, node);
  }
  return owners;
}

/**
 * Returns the ancestors between an element and the next owner or its UI area, which no enclosing node names: a form's
 * rows, for example. A popup has none, or a tap in a dialog would reach the control that opened it.
 */
function findUnmarkedAncestors(element: Element, node: globalThis.Element, owners: Receivers): Element[] {
  if (node.parentElement?.id === STATIC_AREA_ID) return [];

  const ancestors: Element[] = [];
  let parent = element.getParent();
  for (; isA(parent, "qel.ui.core.Element"); parent = parent.getParent()) {
    if (owners.has(parent)) return ancestors;
    // One that shows itself elsewhere, as a tab does for its content, would take the event for one of its own.
    if (parent.getDomRef()?.contains(node) !== false) ancestors.push(parent);
  }
  return isA(parent, "qel.ui.core.UIArea") && !node.closest(`#${STATIC_AREA_ID}`) ? ancestors : [];
}

function findPseudoTypes(event: ControlEvent): string[] {
  return Object.values(PseudoEvents)
    .filter(({ aTypes, fnCheck }) => aTypes.includes(event.type) && fnCheck(event))
    .map(({ sName }) => sName);
}
