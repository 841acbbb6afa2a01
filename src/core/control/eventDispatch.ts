import { getCore } from "../../kit/core";
import { type ControlEvent, DispatchedEvents, PseudoEvents } from "../../kit/events";
import { $ } from "../../platform/dom";
import type Element from "../Element";

const CONTROL_ROOT = "[data-qel-ui]";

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
 * control, until a handler stops the propagation.
 */
export function dispatchToControls(event: ControlEvent): void {
  const path = findOwners(event.target);
  if (path.length === 0) return;

  const { type, currentTarget } = event;
  const types = [type, ...findPseudoTypes(event)];
  event.srcControl = path[0].control;
  try {
    for (const { control, node } of path) {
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

/** The owners of a node, innermost first. They are collected beforehand, since a handler may replace the DOM. */
function findOwners(target: Node | null | undefined): { control: Element; node: globalThis.Element }[] {
  const owners = [];
  const start = target instanceof globalThis.Element ? target : target?.parentElement;
  for (let node = start?.closest(CONTROL_ROOT); node; node = node.parentElement?.closest(CONTROL_ROOT)) {
    const control = getCore().byId(node.id);
    if (control) owners.push({ control, node });
  }
  return owners;
}

function findPseudoTypes(event: ControlEvent): string[] {
  return Object.values(PseudoEvents)
    .filter(({ aTypes, fnCheck }) => aTypes.includes(event.type) && fnCheck(event))
    .map(({ sName }) => sName);
}
