const SCROLLS = /auto|scroll/;

/** Scrolls an anchor up or down into what is seen of the page, no further than it takes. */
export function scrollIntoSight(anchor: Element): void {
  for (let pane = anchor.parentElement; pane; pane = pane.parentElement) {
    if (!SCROLLS.test(getComputedStyle(pane).overflowY)) continue;
    const [inner, outer] = [anchor.getBoundingClientRect(), pane.getBoundingClientRect()];
    pane.scrollTop += Math.max(inner.bottom - outer.bottom, 0) || Math.min(inner.top - outer.top, 0);
  }
}
