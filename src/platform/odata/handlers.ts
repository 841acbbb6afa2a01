import { messageOf } from "../errors";
import { readAtom } from "./atomReader";
import { writeAtom } from "./atomWriter";
import { readEdmx } from "./edmx";
import { getHeader, getMediaType, mergeHeaders } from "./headers";
import { isSuccess, REQUEST_FAILED } from "./http";
import { readJson, writeJson } from "./json";
import { findResource, type Resource } from "./resources";
import type { ServiceMetadata } from "./serviceMetadata";
import type { ODataError, ODataRequest, ODataResponse, PartResult, PayloadHandler } from "./types";

interface Format {
  accept: string;
  contentType(request: ODataRequest, resource: Resource): string;
  read(body: string, resource: Resource): unknown;
  write(data: unknown, resource: Resource): string;
}

const PROTOCOL_VERSION = "2.0";

const json: Format = {
  accept: "application/json",
  contentType({ headers }) {
    // From version 3 on, the plain media type names another JSON format.
    const isAmbiguous = parseFloat(getHeader(headers, "MaxDataServiceVersion") ?? PROTOCOL_VERSION) >= 3;
    return isAmbiguous ? "application/json;odata=verbose" : "application/json";
  },
  read: readJson,
  write: writeJson,
};

const atom: Format = {
  accept: "application/atom+xml, application/atomsvc+xml, application/xml",
  contentType: (_, { kind }) => (kind === "entries" ? "application/atom+xml" : "application/xml"),
  read: readAtom,
  write: writeAtom,
};

function formatOf(mediaTypes = ""): Format | undefined {
  if (/json/i.test(mediaTypes)) return json;
  return /(application|text)\/(atom\+|atomsvc\+)?xml/i.test(mediaTypes) ? atom : undefined;
}

/** Makes a handler that follows each message's content type, and uses its own format where that names none it knows. */
function createHandler(ownFormat?: Format): PayloadHandler {
  return {
    write(request, metadata) {
      const { data, headers } = request;
      const resource = findResource(request.requestUri, metadata);
      const format = formatOf(getMediaType(headers)) ?? ownFormat ?? formatOf(getHeader(headers, "Accept")) ?? json;
      const accept = resource.kind === "raw" ? "text/plain, */*;q=0.5" : format.accept;
      const defaults = { Accept: accept, MaxDataServiceVersion: PROTOCOL_VERSION };
      if (data == null) return { headers: mergeHeaders(defaults, headers) };

      const contentType = resource.kind === "raw" ? "text/plain" : format.contentType(request, resource);
      return {
        headers: mergeHeaders(defaults, { "Content-Type": contentType, DataServiceVersion: PROTOCOL_VERSION }, headers),
        body: typeof data === "string" || resource.kind === "raw" ? String(data) : format.write(data, resource),
      };
    },

    read({ body, headers, statusCode }, { requestUri }, metadata) {
      if (statusCode === 204) return undefined;
      const resource = findResource(requestUri, metadata);
      if (resource.kind === "raw") return body;
      if (body.trim() === "") return undefined;
      const format = formatOf(getMediaType(headers)) ?? ownFormat;
      return format ? format.read(body, resource) : body;
    },
  };
}

export const jsonHandler = createHandler(json);
export const atomHandler = createHandler(atom);

/** Writes the format that the request's headers name, else JSON. An answer in neither format is delivered as text. */
export const defaultHandler = createHandler();

/** Reads a service's metadata document. */
export const metadataHandler: PayloadHandler = {
  write: ({ headers }) => ({ headers: mergeHeaders({ Accept: "application/xml" }, headers) }),
  read: ({ body }) => readEdmx(body),
};

/** Adds nothing to a request, and delivers the body as it is. */
export const textHandler: PayloadHandler = {
  write: ({ headers = {} }) => ({ headers }),
  read: ({ body }) => body,
};

/** Parses an answer, and returns the response with its data or the error that it amounts to. */
export function readResult(
  response: ODataResponse,
  request: ODataRequest,
  handler: PayloadHandler,
  metadata?: ServiceMetadata,
): PartResult {
  if (!isSuccess(response)) return { message: REQUEST_FAILED, request, response };
  try {
    const data = handler.read(response, request, metadata);
    return data === undefined ? response : { ...response, data };
  } catch (failure) {
    return { message: messageOf(failure), request, response };
  }
}

export function isError(result: PartResult): result is ODataError {
  return "message" in result;
}
