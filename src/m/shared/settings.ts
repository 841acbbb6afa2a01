/** Returns the same settings with the named ones first, for a control whose other settings depend on them. */
export function settingsFirst(settings: object | null | undefined, names: readonly string[]): object {
  const first = Object.entries(settings ?? {}).filter(([name]) => names.includes(name));
  return { ...Object.fromEntries(first), ...settings };
}
