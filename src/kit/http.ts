import { fetchText, fetchTextSync, type TextRequest } from "./fetchText";
import { parseXML } from "./xml";

export type DataType = "text" | "json" | "xml";

export interface RequestOptions extends TextRequest {
  /** How the response is read; "text" by default. */
  dataType?: DataType;
}

export type RequestResult<T> =
  | { success: true; data: T; error?: undefined }
  | { success: false; data?: undefined; error: Error };

/** Turns a text into what its type stands for; throws when it is malformed. */
export function parseAs(dataType: DataType | undefined, text: string): unknown {
  if (dataType === "json") return JSON.parse(text);
  if (dataType !== "xml") return text;

  const xml = parseXML(text);
  if (xml.parseError.errorCode !== 0) throw new SyntaxError(xml.parseError.reason);
  return xml;
}

/**
 * Sends a synchronous request. It never throws: a network failure, an error status and malformed data are all results.
 */
export function sjax<T = string>(options: RequestOptions): RequestResult<T> {
  try {
    return { success: true, data: parseAs(options.dataType, fetchTextSync(options)) as T };
  } catch (error) {
    return { success: false, error: error as Error };
  }
}

/** Sends an asynchronous request. It rejects where `sjax` reports a failure. */
export async function ajax<T = string>(options: RequestOptions): Promise<T> {
  return parseAs(options.dataType, await fetchText(options)) as T;
}

export function syncGetText(url: string): RequestResult<string> {
  return sjax({ url, dataType: "text" });
}

export function syncGetJSON<T = unknown>(url: string): RequestResult<T> {
  return sjax({ url, dataType: "json" });
}
