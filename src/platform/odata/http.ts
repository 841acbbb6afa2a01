import { mergeHeaders, readHeaderLines } from "./headers";
import type { ODataRequest, ODataResponse, Payload } from "./types";

export const REQUEST_FAILED = "HTTP request failed";

export type HttpRequest = Omit<ODataRequest, "data" | "headers"> & Partial<Payload>;

/**
 * Sends a request and calls `done` once: with the answer, whatever its status, or with nothing when none arrived in
 * full. After `abort` it is not called. It may throw for a request that cannot be sent at all.
 */
export type HttpClient = (request: HttpRequest, done: (response?: ODataResponse) => void) => { abort(): void };

export function isSuccess({ statusCode }: ODataResponse): boolean {
  return statusCode >= 200 && statusCode < 300;
}

export const sendHttp: HttpClient = (request, done) => {
  const { requestUri, method = "GET", user, password } = request;
  const async = request.async !== false;
  const xhr = new XMLHttpRequest();
  xhr.open(method, requestUri, async, user, password);
  if (request.withCredentials) xhr.withCredentials = true;
  for (const [name, value] of Object.entries(mergeHeaders(request.headers))) xhr.setRequestHeader(name, value);

  if (async) {
    xhr.onreadystatechange = () => xhr.readyState === 4 && done(readResponse(xhr, requestUri));
    xhr.send(request.body);
  } else {
    done(sendAndWait(xhr, request.body) ? readResponse(xhr, requestUri) : undefined);
  }

  return {
    abort() {
      xhr.onreadystatechange = null;
      xhr.abort();
    },
  };
};

/** Sends a synchronous request, and tells whether an answer came. The browser reports a network failure by throwing. */
function sendAndWait(xhr: XMLHttpRequest, body?: string): boolean {
  try {
    xhr.send(body);
    return true;
  } catch {
    return false;
  }
}

function readResponse(xhr: XMLHttpRequest, requestUri: string): ODataResponse | undefined {
  const { status, statusText, responseText: body } = xhr;
  if (status === 0 && !body) return undefined;
  // A web view serves the files packaged with an app without a status.
  const statusCode = status || 200;
  return { requestUri, statusCode, statusText, headers: readHeaderLines(xhr.getAllResponseHeaders()), body };
}
