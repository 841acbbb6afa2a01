// A menu may open or move under a mouse that rests, as when its button's row goes elsewhere. That points at no item.

import type { DomEvent } from "../../platform/dom";

type Place = Pick<DomEvent, "screenX" | "screenY">;

let last: Place | undefined;

for (const type of ["mousemove", "mousedown", "mouseup"]) {
  addEventListener(type, (event) => (last = event as MouseEvent), { capture: true, passive: true });
}

/** Returns whether the mouse is still where it was at its last move or press. */
export const isMouseResting = ({ screenX, screenY }: Place): boolean =>
  last?.screenX === screenX && last.screenY === screenY;
