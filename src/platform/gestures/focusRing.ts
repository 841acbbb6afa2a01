const BY_FINGER = "data-qel-ui-by-finger";

/**
 * Marks the focused element from a touch until the next key, and the theme draws no focus ring there. After a tap a script
 * moves the focus, and browsers take such a focus for the keyboard's.
 */
export function keepFocusRingForKeys(): void {
  let isByFinger = false;
  const markFocused = () => document.activeElement?.toggleAttribute(BY_FINGER, isByFinger);
  const change = (byFinger: boolean) => () => {
    isByFinger = byFinger;
    markFocused();
  };
  window.addEventListener("touchstart", change(true), { capture: true, passive: true });
  window.addEventListener("keydown", change(false), true);
  window.addEventListener("focus", markFocused, true);
}
