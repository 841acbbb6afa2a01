export function startsWith(text: string, prefix: string): boolean {
  return text.startsWith(prefix);
}

export function endsWith(text: string, suffix: string): boolean {
  return text.endsWith(suffix);
}

export function startsWithIgnoreCase(text: string, prefix: string): boolean {
  return text.toUpperCase().startsWith(prefix.toUpperCase());
}

export function endsWithIgnoreCase(text: string, suffix: string): boolean {
  return text.toUpperCase().endsWith(suffix.toUpperCase());
}

export function padLeft(text: string, fill: string, length: number): string {
  return text.padStart(length, fill);
}

export function padRight(text: string, fill: string, length: number): string {
  return text.padEnd(length, fill);
}

export function charToUpperCase(text: string, position = 0): string {
  return text.slice(0, position) + text.charAt(position).toUpperCase() + text.slice(position + 1);
}

/** Turns camel case into hyphens: "noWrap" becomes "no-wrap". */
export function hyphen(text: string): string {
  return text.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
}

export function escapeRegExp(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|-]/g, "\\$&");
}

/**
 * Fills the placeholders {0}, {1}, ... with the values, given as one array or one by one, and turns a doubled
 * apostrophe into a single one. A placeholder beyond the values stays as written.
 */
export function formatMessage(pattern: string, ...values: unknown[]): string {
  const list: unknown[] = Array.isArray(values[0]) ? values[0] : values;
  return pattern.replace(/''|\{(\d+)\}/g, (match, index?: string) => {
    if (index === undefined) return "'";
    return Number(index) < list.length ? String(list[Number(index)]) : match;
  });
}
