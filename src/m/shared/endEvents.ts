import type { DomEvent, ElementSet } from "../../platform/dom";

export const TRANSITION_END = "webkitTransitionEnd transitionend";
export const ANIMATION_END = "webkitAnimationEnd animationend";

/**
 * Calls `finish` once: when each of the nodes has reported one of the end events for itself, or else after `timeout`
 * milliseconds. No event comes if the browser skips the animation, or if a rendering replaces a node. Returns a function
 * that gives up waiting.
 */
export function whenEnded(nodes: ElementSet, endEvents: string, timeout: number, finish: () => void): () => void {
  const awaited = new Set<Element>(nodes);
  const timer = setTimeout(end, timeout);
  const onEnd = ({ target }: DomEvent) => {
    if (awaited.delete(target) && awaited.size === 0) end();
  };
  nodes.on(endEvents, onEnd);
  return cancel;

  function cancel(): void {
    clearTimeout(timer);
    nodes.off(endEvents, onEnd);
  }

  function end(): void {
    cancel();
    finish();
  }
}
