import type Control from "../../core/Control";
import { $, type DomEvent } from "../../platform/dom";

/** Moves from one page to another, with the container as `this`. The target starts hidden; the page left ends hidden. */
export type TransitionFunction = (
  this: Control,
  from: Control,
  to: Control,
  done: () => void,
  parameters: object,
) => void;

/** `back` runs when the user leaves, backwards, a page that was reached with `to`. */
export interface Transition {
  to: TransitionFunction;
  back: TransitionFunction;
}

/** The state of a page in a transition; its class is "qelMNavItem" followed by the state. */
export type PageState =
  | "Hidden"
  | "Rendering"
  | "Center"
  | "Left"
  | "Right"
  | "Sliding"
  | "Transparent"
  | "Opaque"
  | "Fading"
  | "FlipNext"
  | "FlipPrevious"
  | "Flipping"
  | "DoorInNext"
  | "DoorInPrevious"
  | "DoorOutNext"
  | "DoorOutPrevious"
  | "Dooring";

export function restyle(page: Control, { add = [], remove = [] }: { add?: PageState[]; remove?: PageState[] }): void {
  // By now the id of a destroyed page, and with it the node, may belong to another.
  if (page.bIsDestroyed) return;
  for (const state of add) page.addStyleClass(`qelMNavItem${state}`);
  for (const state of remove) page.removeStyleClass(`qelMNavItem${state}`);
}

/**
 * Calls `finish` once: when all pages have reported one of the end events, or else after `timeout` milliseconds. No event
 * comes if the browser skips the animation, or if a rendering replaces a page's node.
 */
export function awaitEnd(pages: Control[], endEvents: string, timeout: number, finish: () => void): void {
  const awaited = new Set(pages.map((page) => page.getDomRef()));
  const nodes = $([...awaited].filter((node) => node !== null));
  const timer = setTimeout(end, timeout);
  nodes.on(endEvents, onEnd);

  function onEnd({ currentTarget }: DomEvent): void {
    awaited.delete(currentTarget);
    if (awaited.size === 0) end();
  }

  function end(): void {
    clearTimeout(timer);
    nodes.off(endEvents, onEnd);
    finish();
  }
}
