const FINGER_CLASS = "qelUiByFinger";

/**
 * After a tap it is script that moves the focus, and that restores it after a rendering. Browsers take such a focus for
 * the keyboard's and draw its ring, so the page carries a class from a touch until the next key, and the theme draws none.
 */
export function keepFocusRingForKeys(): void {
  const { classList } = document.documentElement;
  window.addEventListener("touchstart", () => classList.add(FINGER_CLASS), { capture: true, passive: true });
  window.addEventListener("keydown", () => classList.remove(FINGER_CLASS), true);
}
