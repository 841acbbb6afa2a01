const PREFIX = "_qelui_";

/** The mark of an event that a control has dealt with. */
export const HANDLED = "handledByControl";
/** The mark of a move that is handled only in that the browser may scroll with it. */
export const SCROLL = "scroll";
/** The mark of a move that drags content past its edge, where nothing else is to be scrolled instead. */
export const AT_EDGE = "atEdge";
/** On the event that begins a press: it serves scrolling or picking, and ends without a tap. */
export const NO_TAP = "noTap";

/**
 * On the end of a press that has pressed nothing. The finger has moved, was not alone or has stopped gliding content, or the
 * mouse has dragged something or left what it had pressed.
 */
export const NO_PRESS = "noPress";

/** Stores a mark on the browser's event itself, where every wrapper of that event finds it. */
export function setMark(event: object, key: string, value: unknown = true): void {
  Reflect.set(event, PREFIX + key, value);
}

export function getMark(event: object, key: string): unknown {
  return Reflect.get(event, PREFIX + key);
}
