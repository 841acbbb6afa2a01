import { getBundledText } from "./areaBundles";
import { fetchText, fetchTextSync } from "./fetchText";
import { type DataType, parseAs } from "./http";
import { getResourcePath } from "./modulePaths";
import { getPreloadedText } from "./modules";

export interface ResourceOptions {
  /** Where to load from, in place of the place that the name resolves to. */
  url?: string;
  /** By default taken from the extension: ".json" and ".xml" are parsed, anything else is text. */
  dataType?: DataType;
  headers?: Record<string, string>;
  /** Takes the place of the type that the server names. */
  mimeType?: string;
  /** With false, a synchronous load gives null instead of throwing. */
  failOnError?: boolean;
  async?: boolean;
}

type Async = ResourceOptions & { async: true };
type Strict = ResourceOptions & { async?: false; failOnError?: true };
type Lenient = ResourceOptions & { async?: false };

/** Loads a file by URL, or by its resource name ("qel/ui/core/cldr/de.json") from a bundle or the registered paths. */
export function loadResource<T = unknown>(...args: [name: string, options: Async] | [options: Async]): Promise<T>;
export function loadResource<T = unknown>(...args: [name: string, options?: Strict] | [options: Strict]): T;
export function loadResource<T = unknown>(...args: [name: string, options: Lenient] | [options: Lenient]): T | null;
export function loadResource(first: string | ResourceOptions, second: ResourceOptions = {}): unknown {
  const [name, options] = typeof first === "string" ? [first, second] : ["", first];
  const { url = getResourcePath(name), dataType = dataTypeOf(name || url), failOnError = true } = options;
  const request = { url, headers: options.headers, mimeType: options.mimeType };
  const preloaded = getPreloadedText(name) ?? getBundledText(url);

  function fail(cause: unknown): never {
    throw new Error(`Resource ${name && `${name} `}could not be loaded from ${url}: ${String(cause)}`, { cause });
  }

  if (options.async) {
    const text = preloaded === undefined ? fetchText(request) : Promise.resolve(preloaded);
    return text.then((loaded) => parseAs(dataType, loaded)).catch(fail);
  }

  try {
    return parseAs(dataType, preloaded ?? fetchTextSync(request));
  } catch (error) {
    return failOnError ? fail(error) : null;
  }
}

function dataTypeOf(name: string): DataType {
  const [path] = name.split(/[?#]/);
  if (path.endsWith(".json")) return "json";
  return path.endsWith(".xml") ? "xml" : "text";
}
