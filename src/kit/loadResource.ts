import { ajax, sjax, type DataType } from "./http";
import { getResourcePath } from "./modulePaths";

export interface ResourceOptions {
  /** Where to load from, in place of the place that the name resolves to. */
  url?: string;
  /** By default taken from the extension: ".json" and ".xml" are parsed, anything else is text. */
  dataType?: DataType;
  headers?: Record<string, string>;
  /** With false, a synchronous load gives null instead of throwing. */
  failOnError?: boolean;
  async?: boolean;
}

type Async = ResourceOptions & { async: true };
type Strict = ResourceOptions & { async?: false; failOnError?: true };
type Lenient = ResourceOptions & { async?: false };

/** Loads a file by its resource name ("qel/ui/core/cldr/de.json"), which the registered paths resolve, or by URL. */
export function loadResource<T = unknown>(...args: [name: string, options: Async] | [options: Async]): Promise<T>;
export function loadResource<T = unknown>(...args: [name: string, options?: Strict] | [options: Strict]): T;
export function loadResource<T = unknown>(...args: [name: string, options: Lenient] | [options: Lenient]): T | null;
export function loadResource(first: string | ResourceOptions, second: ResourceOptions = {}): unknown {
  const [name, options] = typeof first === "string" ? [first, second] : ["", first];
  const { url = getResourcePath(name), dataType = dataTypeOf(name || url), headers, failOnError = true } = options;

  function fail(cause: Error): never {
    throw new Error(`Resource ${name || url} could not be loaded from ${url}: ${cause.message}`, { cause });
  }

  if (options.async) return ajax({ url, dataType, headers }).catch(fail);

  const result = sjax({ url, dataType, headers });
  if (result.success) return result.data;
  return failOnError ? fail(result.error) : null;
}

function dataTypeOf(name: string): DataType {
  const [path] = name.split(/[?#]/);
  if (path.endsWith(".json")) return "json";
  return path.endsWith(".xml") ? "xml" : "text";
}
