import { parseXML } from "./xml";

export type DataType = "text" | "json" | "xml";

export interface RequestOptions {
  url: string;
  /** How the response is read; "text" by default. */
  dataType?: DataType;
  headers?: Record<string, string>;
  /** The HTTP method; "GET" by default. */
  type?: string;
  /** The request body. */
  data?: string;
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

function send(
  request: XMLHttpRequest,
  { url, type = "GET", headers = {}, data }: RequestOptions,
  async: boolean,
): void {
  request.open(type, url, async);
  for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
  request.send(data);
}

function readResponse({ status, statusText, responseText }: XMLHttpRequest, dataType?: DataType): unknown {
  // A web view serves the files packaged with an app without a status.
  const succeeded = status === 0 ? responseText !== "" : status >= 200 && status < 300;
  if (!succeeded) throw new Error(status === 0 ? "network error" : `${status} ${statusText}`.trim());
  return parseAs(dataType, responseText);
}

/** A synchronous request. It never throws: a network failure, an error status and malformed data are all results. */
export function sjax<T = string>(options: RequestOptions): RequestResult<T> {
  const request = new XMLHttpRequest();
  try {
    send(request, options, false);
    return { success: true, data: readResponse(request, options.dataType) as T };
  } catch (error) {
    return { success: false, error: error as Error };
  }
}

/** The asynchronous twin of `sjax`; it rejects where that reports a failure. */
export async function ajax<T = string>(options: RequestOptions): Promise<T> {
  const request = new XMLHttpRequest();
  await new Promise<void>((resolve) => {
    request.onreadystatechange = () => request.readyState === 4 && resolve();
    send(request, options, true);
  });
  return readResponse(request, options.dataType) as T;
}

export function syncGetText(url: string): RequestResult<string> {
  return sjax({ url, dataType: "text" });
}

export function syncGetJSON<T = unknown>(url: string): RequestResult<T> {
  return sjax({ url, dataType: "json" });
}
