/** A header without a value is not sent. */
export type HeaderMap = Record<string, string | undefined>;

const TOKEN = /^[\w!#$%&'*+.^`|~-]+$/;

/** Returns the value of the first header of that name, whatever its case. */
export function getHeader(headers: Readonly<HeaderMap> | null | undefined, name: string): string | undefined {
  const wanted = name.toLowerCase();
  return Object.entries(headers ?? {}).find(([key]) => key.toLowerCase() === wanted)?.[1];
}

/** Merges the headers that have a value. Of names that differ only in case, the last one counts. */
export function mergeHeaders(...maps: (HeaderMap | undefined)[]): Record<string, string> {
  const merged = new Map<string, [string, string]>();
  for (const [name, value] of maps.flatMap((map) => Object.entries(map ?? {}))) {
    if (value != null) merged.set(name.toLowerCase(), [name, value]);
  }
  return Object.fromEntries(merged.values());
}

/** Returns the content type in lower case and without its parameters; empty when there is none. */
export function getMediaType(headers: HeaderMap | undefined): string {
  return (getHeader(headers, "Content-Type") ?? "").split(";")[0].trim().toLowerCase();
}

/** Reads "Name: value" lines. Folded lines are unfolded, and the values of a repeated name are joined. */
export function readHeaderLines(text: string): Record<string, string> {
  const headers = new Map<string, string>();
  for (const line of text.replace(/\r?\n[ \t]+/g, " ").split(/\r?\n/)) {
    const colon = line.indexOf(":");
    if (colon < 1) continue;
    const name = line.slice(0, colon).trim();
    const value = line.slice(colon + 1).trim();
    headers.set(name, headers.has(name) ? `${headers.get(name)}, ${value}` : value);
  }
  return Object.fromEntries(headers);
}

/** Writes "Name: value" lines. Throws for a name or value that would add lines of its own. */
export function writeHeaderLines(headers: HeaderMap): string {
  const lines = Object.entries(mergeHeaders(headers)).map(([name, value]) => {
    // The value stays out of the message: it may be a secret.
    if (!TOKEN.test(name) || /[\r\n]/.test(value)) throw new Error(`Invalid header ${JSON.stringify(name)}`);
    return `${name}: ${value}\r\n`;
  });
  return lines.join("");
}
