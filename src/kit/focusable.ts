const FOCUSABLE = `a[href], area[href], button, input, select, textarea, iframe, summary, audio[controls], video[controls],
  [contenteditable]:not([contenteditable=false]), [tabindex]`;

/** Returns whether the element is not displayed or has no size. */
export function isHidden(element: HTMLElement): boolean {
  // SVG elements have no offset size.
  return !(element.offsetWidth ?? element.clientWidth) && !(element.offsetHeight ?? element.clientHeight);
}

function isShown(element: HTMLElement): boolean {
  return !isHidden(element) && getComputedStyle(element).visibility !== "hidden";
}

/** Returns whether the element's tab index puts it into the tab sequence, shown or not. */
export function hasTabIndex(element: HTMLElement): boolean {
  return element.tabIndex >= 0 && (!element.hasAttribute("disabled") || element.hasAttribute("tabindex"));
}

/** Returns whether the element is shown and can take the focus. */
export function isFocusable(element: HTMLElement): boolean {
  return element.matches(FOCUSABLE) && !element.matches(":disabled") && isShown(element);
}

/** Returns whether the Tab key reaches the element. */
export function isTabbable(element: HTMLElement): boolean {
  return !(element.hasAttribute("tabindex") && element.tabIndex < 0) && isFocusable(element);
}

function childrenOf(element: HTMLElement): HTMLElement[] {
  return Array.from(element.children as HTMLCollectionOf<HTMLElement>);
}

/** Returns the first descendant that the Tab key reaches. */
export function firstFocusable(container: HTMLElement | null | undefined): HTMLElement | null {
  if (!container) return null;
  for (const child of childrenOf(container)) {
    const found = isTabbable(child) ? child : firstFocusable(child);
    if (found) return found;
  }
  return null;
}

/** Returns the last descendant that the Tab key reaches; an element comes before those inside it. */
export function lastFocusable(container: HTMLElement | null | undefined): HTMLElement | null {
  if (!container) return null;
  for (const child of childrenOf(container).reverse()) {
    const found = lastFocusable(child) ?? (isTabbable(child) ? child : null);
    if (found) return found;
  }
  return null;
}
