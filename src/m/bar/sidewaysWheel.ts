/**
 * Lets an ordinary mouse wheel, which only turns up and down, scroll a bar sideways for as long as there is more of it. Listens
 * to the bar's root.
 */
function scrollSideways(event: WheelEvent): void {
  const root = event.currentTarget as HTMLElement;
  if (event.deltaX || event.ctrlKey || event.shiftKey) return;
  for (let node = event.target as Element | null; node && root.contains(node); node = node.parentElement) {
    const { overflowX, direction } = getComputedStyle(node);
    if (overflowX !== "auto" || node.scrollWidth <= node.clientWidth) continue;
    const { scrollLeft } = node;
    node.scrollLeft += direction === "rtl" ? -event.deltaY : event.deltaY;
    if (node.scrollLeft !== scrollLeft) event.preventDefault();
    return;
  }
}

/** Call this after each rendering of a bar. */
export function followWheel(root: HTMLElement | null): void {
  root?.addEventListener("wheel", scrollSideways, { passive: false });
}
