import { messageOf } from "../errors";
import { defaultHandler, isError, readResult } from "./handlers";
import { type HttpClient, REQUEST_FAILED, sendHttp } from "./http";
import type { ServiceMetadata } from "./serviceMetadata";
import type { ErrorCallback, ODataRequest, PartResult, PayloadHandler, RequestHandle, SuccessCallback } from "./types";

export const REQUEST_ABORTED = "Request aborted";

export const defaultSuccess: SuccessCallback = () => {};

/** Reports a failure that nobody listens to on the console. */
export const defaultError: ErrorCallback = ({ message, response }) => {
  if (message !== REQUEST_ABORTED) console.error("OData request failed: %s", message, response?.statusCode ?? "");
};

/**
 * Sends a request to an OData version 2 service. Exactly one of the callbacks runs, once: before this function returns
 * if the request is synchronous, and never before if it is not. Data that cannot be written and an answer that cannot
 * be read are errors like any other.
 *
 * @param metadata tells the types of values where the payload itself does not
 */
export function sendRequest(
  request: ODataRequest,
  success: SuccessCallback = defaultSuccess,
  error: ErrorCallback = defaultError,
  handler: PayloadHandler = defaultHandler,
  httpClient: HttpClient = sendHttp,
  metadata?: ServiceMetadata,
): RequestHandle {
  let exchange: ReturnType<HttpClient> | undefined;
  let sending = true;
  let earlyResult: PartResult | undefined;
  let settled = false;

  const handle: RequestHandle = {
    bAborted: false,
    abort() {
      if (settled) return;
      handle.bAborted = true;
      exchange?.abort();
      settle({ message: REQUEST_ABORTED, request });
    },
  };

  function settle(result: PartResult): void {
    if (settled) return;
    settled = true;
    if (isError(result)) error(result);
    else success(result.data, result);
  }

  try {
    exchange = httpClient({ ...request, ...handler.write(request, metadata) }, (response) => {
      const result = response ? readResult(response, request, handler, metadata) : { message: REQUEST_FAILED, request };
      if (sending) earlyResult = result;
      else settle(result);
    });
  } catch (failure) {
    earlyResult = { message: messageOf(failure), request };
  }
  sending = false;

  // Outside the `try`, so that what a callback throws is not taken for a failure of the request.
  if (earlyResult && request.async === false) settle(earlyResult);
  else if (earlyResult) queueMicrotask(settle.bind(undefined, earlyResult));
  return handle;
}
