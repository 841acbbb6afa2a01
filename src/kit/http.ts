import { $ } from "../platform/dom";
import { fetchText, fetchTextSync, send, textOf, type TextRequest } from "./fetchText";
import { includeScript } from "./includes";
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

export type RequestHandle = XMLHttpRequest & { bSuppressErrorHandlerCall?: boolean };

export interface RequestSettings<Data = unknown> {
  url: string;
  method?: string;
  /** A record is written as form fields. Sent in the query of a GET request, else in the body. */
  data?: object | string;
  dataType?: DataType;
  headers?: Record<string, string>;
  async?: boolean;
  /** `false` keeps the browser's cache from answering a GET request. */
  cache?: boolean;
  success?: (data: Data, status: string, request: RequestHandle) => void;
  /** The status is "parsererror" for an answer that is malformed. */
  error?: (request: RequestHandle, status: string, error: string) => void;
}

const FORM = "application/x-www-form-urlencoded; charset=UTF-8";
let stamp = Date.now();

const isOwnOrigin = (url: string) => new URL(url, document.baseURI).origin === location.origin;

/** Puts the data where the method takes it. */
function toTextRequest(settings: RequestSettings): TextRequest {
  // A deep copy lacks what is undefined.
  const { url, method = "GET", data = "", headers, cache = true } = $.extend(true, {}, settings);
  const fields = typeof data === "string" ? data : $.param(data);
  const isRead = /^(get|head)$/i.test(method);
  const query = isRead ? [fields, cache ? "" : `_=${stamp++}`].filter(Boolean).join("&") : "";
  const body = (!isRead && fields) || undefined;
  const [address] = url.split("#");

  const all = new Headers(isOwnOrigin(url) ? { "X-Requested-With": "XMLHttpRequest" } : {});
  if (body) all.set("Content-Type", FORM);
  for (const [name, value] of Object.entries(headers ?? {})) all.set(name, value);
  return {
    url: query ? address + (address.includes("?") ? "&" : "?") + query : address,
    type: method,
    headers: Object.fromEntries(all),
    data: body,
  };
}

/** Sends a request that can be aborted, and reports on it through callbacks. Those of a synchronous one run at once. */
export function sendRequest<Data>(settings: RequestSettings<Data>): RequestHandle {
  const { dataType, async = true, success, error } = settings;
  const request: RequestHandle = new XMLHttpRequest();
  const finish = () => {
    let answer: Data;
    try {
      answer = parseAs(dataType, textOf(request)) as Data;
    } catch (failure) {
      const status = failure instanceof SyntaxError ? "parsererror" : "error";
      return error?.(request, status, (failure as Error).message);
    }
    success?.(answer, "success", request);
  };

  try {
    if (async) request.onloadend = finish;
    send(request, toTextRequest(settings as RequestSettings), async);
    if (async) return request;
  } catch {
    // The request has no status then, which `finish` reports.
  }
  finish();
  return request;
}

const evaluate = $.globalEval as (code: string, options: object, owner: Document) => void;

/** Runs a script that is named in inserted markup. One of this server runs before what follows it there. */
function runInserted(url: string, options: object, owner: Document): void {
  if (!isOwnOrigin(url)) return void includeScript(url).catch(() => undefined);
  const { data } = sjax({ url });
  if (data) evaluate(data, options, owner);
}

Object.assign($, { _evalUrl: runInserted });
