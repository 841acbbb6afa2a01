import { loadResource } from "./loadResource";
import { getOwn, setOwn } from "./objects";

/** The texts of one `.properties` file. */
export class PropertyBag {
  readonly mProperties: Record<string, string> = {};
  /** The keys in the order of their first appearance. */
  readonly aKeys: string[] = [];

  getProperty(key: string, defaultValue?: string): string | null {
    return getOwn(this.mProperties, key) ?? (typeof defaultValue === "string" && defaultValue ? defaultValue : null);
  }

  getKeys(): string[] {
    return this.aKeys;
  }

  /** Stores a text under a key. Ignores any other value. */
  setProperty(key: string, value: string): void {
    if (typeof value !== "string") return;
    if (!Object.hasOwn(this.mProperties, key)) this.aKeys.push(key);
    setOwn(this.mProperties, key, value);
  }

  clone(): PropertyBag {
    const copy = new PropertyBag();
    for (const key of this.aKeys) copy.setProperty(key, this.mProperties[key]);
    return copy;
  }
}

/** An escape (a lone backslash ends the line), a separator, or a run of plain text. */
const TOKEN = /(\\u[\da-fA-F]{0,4}|\\.?)|([ \t\f]*[:=][ \t\f]*|[ \t\f]+)|[^\\ \t\f:=]+/gs;
const CONTROL_ESCAPES: Record<string, string> = { f: "\f", n: "\n", r: "\r", t: "\t" };

export function parseProperties(text: string): PropertyBag {
  const bag = new PropertyBag();
  const lines = text
    .split(/\r\n|\r|\n/)
    .map((line) => line.replace(/^[ \t\f]+/, ""))
    .values();
  for (const line of lines) {
    if (/^[^#!]/.test(line)) bag.setProperty(...readEntry(line, lines));
  }
  return bag;
}

/** Reads the entry that begins with `firstLine`, taking its continuation lines from `rest`. */
function readEntry(firstLine: string, rest: Iterator<string, undefined>): [key: string, value: string] {
  let key: string | undefined;
  let text = "";
  const lines = [firstLine];
  for (const line of lines) {
    for (const [token, escape, separator] of line.matchAll(TOKEN)) {
      if (escape === "\\") lines.push(rest.next().value ?? "");
      else if (escape) text += resolveEscape(escape);
      else if (separator && key === undefined) [key, text] = [text, ""];
      else text += token;
    }
  }
  return key === undefined ? [text, ""] : [key, text];
}

function resolveEscape(escape: string): string {
  const char = escape[1];
  if (char !== "u") return CONTROL_ESCAPES[char] ?? escape.slice(1);
  if (escape.length < 6) throw new Error(`Incomplete Unicode Escape '${escape}'`);
  return String.fromCharCode(parseInt(escape.slice(2), 16));
}

export interface PropertiesSettings {
  url?: string;
  headers?: Record<string, string>;
  async?: boolean;
}

/** Loads a `.properties` file. A missing file gives an empty bag when synchronous, and a rejection otherwise. */
export function properties(settings: PropertiesSettings & { async: true }): Promise<PropertyBag>;
export function properties(settings?: PropertiesSettings & { async?: false }): PropertyBag;
export function properties({ url, headers, async }: PropertiesSettings = {}): PropertyBag | Promise<PropertyBag> {
  if (typeof url !== "string") return async ? Promise.resolve(new PropertyBag()) : new PropertyBag();

  // Many servers name no type for these files, and Firefox then tries to read them as XML.
  const request = { url, headers, dataType: "text", mimeType: "text/plain" } as const;
  if (async) return loadResource<string>({ ...request, async }).then(parseProperties);
  return parseProperties(loadResource<string>({ ...request, failOnError: false }) ?? "");
}
