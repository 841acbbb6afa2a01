import { $, createEvent, type DomEvent } from "../dom";

/**
 * Makes an event from a browser event, with which it shares its marks. Preventing it prevents that one; stopping it does
 * not, so that the browser event still reaches its own listeners.
 */
export function simulate(type: string, target: HTMLElement, source: Event, members?: Partial<DomEvent>): DomEvent {
  let prevented = false;
  return createEvent(source, {
    type,
    target,
    isSimulated: true,
    isDefaultPrevented: () => prevented,
    preventDefault() {
      prevented = true;
      if (source.cancelable) source.preventDefault();
    },
    ...members,
  });
}

/** Sends a made event up from `target`. */
export function emit(type: string, target: HTMLElement, source: Event, members?: Partial<DomEvent>): DomEvent {
  const event = simulate(type, target, source, members);
  $(target).trigger(event);
  return event;
}

/** Runs `callback` after the last listener of `event`, even if that stops its bubbling. Call it while capturing. */
export function afterListeners(event: Event, callback: () => void): void {
  const path = event.composedPath();
  const lastStop = event.bubbles ? path.at(-1) : path[0];
  const waiting = new AbortController();
  const check = (current: Event) => {
    if (current !== event || (!event.cancelBubble && event.currentTarget !== lastStop)) return;
    waiting.abort();
    callback();
  };
  for (const node of path) node.addEventListener(event.type, check, { signal: waiting.signal, passive: false });
  // An immediate stop, such as that of a busy control, passes over the callback as well.
  setTimeout(() => waiting.abort());
}

export function swallow(event: Pick<Event, "preventDefault" | "stopImmediatePropagation">): void {
  // A scroll that is under way cannot be prevented, and browsers log each attempt as an error.
  if (!(event instanceof Event) || event.cancelable) event.preventDefault();
  event.stopImmediatePropagation();
}
