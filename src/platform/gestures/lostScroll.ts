// Somebody scrolls slowly, and a rendering replaces the scrolled page. The browser gives up the scroll then, but the finger is
// still moving, so the new page follows it.

import type { Press } from "./press";

/**
 * Watches what a finger scrolls, until the signal aborts. The result takes each of its moves, and scrolls what has come in
 * place of a scroller that has gone.
 */
export function keepScrolling(start: TouchEvent, press: Press, signal: AbortSignal): (move: TouchEvent) => void {
  let { clientX: x, clientY: y } = start.changedTouches[0];
  let scroller: Element | undefined;
  const noteScroller = ({ target }: Event) => {
    if (press.hasMoved && target instanceof Element && target.contains(press.target)) scroller ??= target;
  };
  window.addEventListener("scroll", noteScroller, { capture: true, signal });

  return ({ changedTouches: [touch] }) => {
    const [left, top] = [x - touch.clientX, y - touch.clientY];
    [x, y] = [touch.clientX, touch.clientY];
    if (scroller && !scroller.isConnected) scrollerAround(press.target)?.scrollBy(left, top);
  };
}

function scrollerAround(node: Element): Element | null {
  const scrolls = node.scrollHeight > node.clientHeight && /auto|scroll/.test(getComputedStyle(node).overflowY);
  return scrolls || !node.parentElement ? node : scrollerAround(node.parentElement);
}
