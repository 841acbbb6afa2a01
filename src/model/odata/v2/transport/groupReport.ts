import { isError } from "../../../../platform/odata/handlers";
import type { ErrorCallback, ODataResponse, PartResult } from "../../../../platform/odata/types";
import type { BatchCallback, ErrorInfo, ModelRequest, QueuedRequest } from "./requests";

/**
 * Adds the callbacks of a whole group to requests that travel singly. After the last answer one of them runs, with what
 * a batch would have delivered: the responses, or the first failure.
 */
export function reportLikeBatch(
  records: readonly QueuedRequest[],
  success?: BatchCallback,
  error?: ErrorCallback,
): QueuedRequest[] {
  const results: PartResult[] = [];
  let unanswered = records.length;

  function note(position: number, result: PartResult): void {
    results[position] = result;
    if (--unanswered > 0) return;
    const failure = results.find(isError);
    if (failure) error?.(failure);
    else success?.({ __batchResponses: results });
  }

  return records.map(({ request, fnSuccess, fnError }, position) => ({
    request,
    fnSuccess(data, response) {
      fnSuccess?.(data, response);
      note(position, response);
    },
    fnError(...failure) {
      fnError?.(...failure);
      note(position, { message: failure[0].message, request, response: responseOf(request, failure[0]) });
    },
  }));
}

function responseOf({ requestUri }: ModelRequest, info: ErrorInfo): ODataResponse | undefined {
  const { statusCode, statusText = "", headers = {}, responseText: body = "" } = info;
  return statusCode ? { requestUri, statusCode, statusText, headers, body } : undefined;
}
