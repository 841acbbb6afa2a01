import { encodeComponent } from "../encoding";
import { defaultHandler, isError, readResult } from "./handlers";
import { mergeHeaders } from "./headers";
import { type HttpMessage, readBatch, writeBatch } from "./multipart";
import type { ServiceMetadata } from "./serviceMetadata";
import type { BatchRequestData, BatchResponseData, ChangeSet, ODataRequest, PartResult, PayloadHandler } from "./types";

const STATUS_LINE = /^HTTP\/[\d.]+ (\d{3})(?: (.*))?$/;

/** Sends `BatchRequestData` and delivers `BatchResponseData`. Each part has the format that its own headers name. */
export const batchHandler: PayloadHandler = {
  write(batch, metadata) {
    const write = (request: ODataRequest) => writeRequest(request, metadata);
    const items = partsOf(batch).map((part) => (isChangeSet(part) ? part.__changeRequests.map(write) : write(part)));
    const { headers, body } = writeBatch(items);
    const defaults = { Accept: "multipart/mixed", DataServiceVersion: "2.0", MaxDataServiceVersion: "2.0" };
    return { headers: mergeHeaders(defaults, batch.headers, headers), body };
  },

  read(response, batch, metadata): BatchResponseData | undefined {
    if (response.body.trim() === "") return undefined;
    const parts = partsOf(batch);
    const results = readBatch(response).map((item, index) => {
      const part = parts.at(index) ?? batch;
      const requests = isChangeSet(part) ? part.__changeRequests : [part];
      const read = (message: HttpMessage, position: number) => readPart(message, requests[position] ?? batch, metadata);
      if (Array.isArray(item)) return { __changeResponses: item.map(read) };

      // Some services leave out the envelope around the answer to a change set of one.
      const result = read(item, 0);
      return isChangeSet(part) && !isError(result) ? { __changeResponses: [result] } : result;
    });
    return { __batchResponses: results };
  },
};

export function isChangeSet<Request extends object>(part: Request | ChangeSet<Request>): part is ChangeSet<Request> {
  return "__changeRequests" in part;
}

/**
 * Returns the answer to one request of a batch, by its part and its position in that. A change set that failed has one
 * error for all its requests, and an answer that was left out is an error too.
 */
export function resultAt(
  answers: BatchResponseData["__batchResponses"] | undefined,
  part: number,
  position: number,
  request: ODataRequest,
): PartResult {
  const answer = answers?.at(part);
  const result = answer && "__changeResponses" in answer ? answer.__changeResponses.at(position) : answer;
  return result ?? { message: "The batch has no answer to this request", request };
}

function partsOf(batch: ODataRequest): BatchRequestData["__batchRequests"] {
  const parts = (batch.data as Partial<BatchRequestData> | undefined)?.__batchRequests;
  if (!Array.isArray(parts)) throw new Error("A batch needs a list of requests");
  return parts;
}

function writeRequest(request: ODataRequest, metadata?: ServiceMetadata): HttpMessage {
  const { headers, body = "" } = defaultHandler.write(request, metadata);
  // What a browser would encode in a request of its own. Line breaks stay, for the batch to refuse.
  const uri = request.requestUri.replace(/[^!-~\r\n]+/g, encodeComponent);
  return { startLine: `${request.method ?? "GET"} ${uri} HTTP/1.1`, headers: mergeHeaders(headers), body };
}

function readPart(message: HttpMessage, request: ODataRequest, metadata?: ServiceMetadata): PartResult {
  const { startLine, headers, body } = message;
  const match = STATUS_LINE.exec(startLine);
  if (!match) throw new Error("Invalid status line in a batch part");

  const [, status, statusText = ""] = match;
  const response = { requestUri: request.requestUri, statusCode: Number(status), statusText, headers, body };
  return readResult(response, request, defaultHandler, metadata);
}
