import type { DomEvent, ElementSet } from "../../platform/dom";

export const TRANSITION_END = "webkitTransitionEnd transitionend";
export const ANIMATION_END = "webkitAnimationEnd animationend";

/**
 * Calls `finish` once: when the node itself reports one of the end events, or else after `timeout` milliseconds. No event
 * comes if the browser skips the animation, or if a rendering replaces the node. The result gives up waiting.
 */
export function whenEnded(node: ElementSet, endEvents: string, timeout: number, finish: () => void): () => void {
  const timer = setTimeout(end, timeout);
  const onEnd = ({ target, currentTarget }: DomEvent) => {
    if (target === currentTarget) end();
  };
  node.on(endEvents, onEnd);
  return cancel;

  function cancel(): void {
    clearTimeout(timer);
    node.off(endEvents, onEnd);
  }

  function end(): void {
    cancel();
    finish();
  }
}
