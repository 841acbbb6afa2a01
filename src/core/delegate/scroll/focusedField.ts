/** The field for which a soft keyboard is open, if any. */
export function focusedField(): HTMLElement | undefined {
  const node = document.activeElement;
  return node instanceof HTMLElement && node.matches("input, textarea") ? node : undefined;
}
