const FINGER_CLASS = "qelUiByFinger";

/**
 * Gives the page a class from a touch until the next key, under which the theme draws no focus ring. After a tap a script
 * moves the focus, and browsers take such a focus for the keyboard's.
 */
export function keepFocusRingForKeys(): void {
  const { classList } = document.documentElement;
  window.addEventListener("touchstart", () => classList.add(FINGER_CLASS), { capture: true, passive: true });
  window.addEventListener("keydown", () => classList.remove(FINGER_CLASS), true);
}
