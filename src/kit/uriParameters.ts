import { getOwn, setOwn } from "./objects";

/** A snapshot of the query of a URL. */
export class UriParameters {
  /** The decoded values of each name, in the order in which they stand in the URL. */
  readonly mParams: Record<string, string[]> = {};

  constructor(url: string) {
    const query = /^[^?#]*\?([^#]*)/.exec(url)?.[1] ?? "";
    for (const pair of query.split("&")) {
      const [rawName, rawValue = ""] = pair.split("=");
      const name = decode(rawName);
      if (name) setOwn(this.mParams, name, [...this.get(name, true), decode(rawValue.replaceAll("+", " "))]);
    }
  }

  /** Returns the first value of a name (null when it is absent or empty), or with `all` every value. */
  get(name: string, all?: false): string | null;
  get(name: string, all: true): string[];
  get(name: string, all?: boolean): string | string[] | null {
    const values = getOwn(this.mParams, name) ?? [];
    return all === true ? values : values[0] || null;
  }
}

/** Decodes a part of a URL. Malformed percent-encoding is kept as written. */
function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

export function getUriParameters(url?: string): UriParameters {
  return new UriParameters(url ?? location.href);
}
