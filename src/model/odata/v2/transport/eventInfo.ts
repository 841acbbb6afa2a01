import { isError } from "../../../../platform/odata/handlers";
import type { HeaderMap } from "../../../../platform/odata/headers";
import type { ODataError, ODataResponse } from "../../../../platform/odata/types";
import type { RequestParameters } from "../../../Model";
import type { BatchRecords, ErrorInfo, ModelRequest, QueuedRequest } from "./requests";

export type Outcome = ODataResponse | ODataError | ErrorInfo;

interface RequestSummary {
  url: string;
  method: string;
  headers: HeaderMap;
  /** Both are missing until the request is answered. */
  success?: boolean;
  response?: Partial<ErrorInfo>;
}

/** The parameters of the events about a request or a batch. */
export interface RequestEventInfo extends RequestSummary, RequestParameters {
  url: string;
  /** The request's id; for a batch, that of its last request. */
  ID?: string;
  /** The requests in a batch, in the order of its parts. */
  requests?: RequestSummary[];
}

/** The events about requests and batches, each with what `_createEventInfo` says. */
export interface RequestEvents {
  _createEventInfo(request: ModelRequest, outcome?: Outcome, records?: BatchRecords): RequestEventInfo;
  fireRequestSent(info: RequestEventInfo): unknown;
  fireRequestCompleted(info: RequestParameters): unknown;
  fireRequestFailed(info: RequestEventInfo): unknown;
  fireBatchRequestSent(info: RequestEventInfo): unknown;
  fireBatchRequestCompleted(info: RequestEventInfo): unknown;
  fireBatchRequestFailed(info: RequestEventInfo): unknown;
}

export function createEventInfo(request: ModelRequest, outcome?: Outcome, records?: BatchRecords): RequestEventInfo {
  const parts = records?.flat();
  return {
    ...summarize(request, outcome),
    async: request.async,
    ...(parts && { requests: parts.map(summarizePart) }),
    ID: (parts?.at(-1)?.request ?? request).requestID,
  };
}

function summarize({ requestUri, method, headers }: ModelRequest, outcome?: Outcome): RequestSummary {
  const summary = { url: requestUri, method, headers };
  if (!outcome) return summary;
  if (!isError(outcome)) return { ...summary, success: true, response: detailsOf(outcome) };
  const answer = ("response" in outcome && outcome.response) || outcome;
  return { ...summary, success: false, response: { message: outcome.message, ...detailsOf(answer) } };
}

/** Describes one part of a batch. The body of a successful part appears only in that request's own event. */
function summarizePart({ request, response }: QueuedRequest): RequestSummary {
  const summary = summarize(request, response);
  if (summary.success) delete summary.response?.responseText;
  return summary;
}

function detailsOf(answer: Partial<ErrorInfo & ODataResponse>): Partial<ErrorInfo> {
  const { headers, statusCode, statusText, body, responseText } = answer;
  return statusCode === undefined ? {} : { headers, statusCode, statusText, responseText: body ?? responseText };
}
