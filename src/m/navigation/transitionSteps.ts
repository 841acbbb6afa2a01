import type Control from "../../core/Control";

/** Moves from one page to another, with the container as `this`. The target starts hidden; the page left ends hidden. */
export type TransitionFunction = (
  this: Control,
  from: Control,
  to: Control,
  done: () => void,
  parameters: object,
) => void;

/** The two directions of a transition. `back` runs when the user goes back from a page that was reached with `to`. */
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
