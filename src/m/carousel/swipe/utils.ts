import { $, type DomEvent } from "../../../platform/dom";

const STYLE_PREFIXES = ["Webkit", "Moz", "O", "ms", ""];
const FRAME_REQUESTS = ["r", "webkitR", "mozR", "oR", "msR"].map((start) => `${start}equestAnimationFrame`);
const FRAME_MS = 1000 / 60;

/** Returns the name under which this browser knows a style property, given as "Transform". */
function getProperty(name: string): string | undefined {
  const { style } = document.createElement("div");
  return STYLE_PREFIXES.map((prefix) => prefix + name).find((candidate) => candidate in style);
}

const TRANSFORM = getProperty("Transform");
const DURATION = getProperty("TransitionDuration");
const FRAME_REQUEST = FRAME_REQUESTS.find((name) => Reflect.get(window, name));

const features = {
  touch: "ontouchend" in document,
  transform: TRANSFORM !== undefined,
  transform3d: "WebKitCSSMatrix" in window && "m11" in new WebKitCSSMatrix(),
};
Object.assign($.support, features);

function shiftBy(distance: string): Record<string, string> {
  if (!TRANSFORM) return { left: distance };
  return { [TRANSFORM]: features.transform3d ? `translate3d(${distance},0,0)` : `translate(${distance},0)` };
}

export const Utils = {
  events: { down: "touchstart mousedown", move: "touchmove mousemove", up: "touchend touchcancel mouseup" },

  getProperty,

  /** Returns the position of the first finger or the mouse, in client coordinates. */
  getCursorPosition(event: DomEvent): { x: number; y: number } {
    const source = (event.originalEvent ?? event) as Pick<DomEvent, "clientX" | "clientY"> & Partial<DomEvent>;
    const { clientX, clientY } = source.touches?.[0] ?? (source.clientX === undefined ? event : source);
    return { x: clientX, y: clientY };
  },

  /** Shifts an element sideways. A number counts as pixels. */
  translateX(element: HTMLElement, distance: number | string): void {
    Object.assign(element.style, shiftBy(typeof distance === "number" ? `${distance}px` : distance));
  },

  /** Switches an element's transitions on, with the style sheet's duration, or off. */
  setTransitions(element: HTMLElement, enable: boolean): void {
    if (DURATION) Object.assign(element.style, { [DURATION]: enable ? "" : "0s" });
  },

  requestAnimationFrame(callback: () => void): void {
    if (FRAME_REQUEST) Reflect.apply(Reflect.get(window, FRAME_REQUEST), window, [callback]);
    else setTimeout(callback, FRAME_MS);
  },
};
