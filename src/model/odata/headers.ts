import { getCore } from "../../kit/core";
import { getHeader, type HeaderMap } from "../../platform/odata/headers";
import type { ODataError } from "../../platform/odata/types";
import { isEntry } from "../../platform/odata/values";
import { withoutQuery } from "./urls";

export const TOKEN_HEADER = "x-csrf-token";

/** What a request accepts as its answer. */
export const ACCEPTED_TYPES = {
  json: "application/json",
  atom: "application/atom+xml,application/atomsvc+xml,application/xml",
  raw: "text/plain, */*;q=0.5",
};

/** Lets a request for a `$count` or a `$value` accept plain text, since a service has neither as JSON or Atom. */
export function acceptRawAnswer(url: string, headers: HeaderMap): void {
  if (/\/\$(count|value)\/?$/.test(withoutQuery(url))) headers.Accept = ACCEPTED_TYPES.raw;
}

const OWN_HEADERS = new Set(["accept", TOKEN_HEADER, "accept-language", "dataserviceversion", "maxdataserviceversion"]);

/** Returns the headers that a model starts with. */
export function createOwnHeaders(acceptedTypes: string, maxVersion?: string, token?: string): HeaderMap {
  return {
    Accept: acceptedTypes,
    ...(token && { [TOKEN_HEADER]: token }),
    "Accept-Language": getCore().getConfiguration().getLanguage(),
    DataServiceVersion: "2.0",
    MaxDataServiceVersion: maxVersion || "2.0",
  };
}

export function isOwnHeader(name: string): boolean {
  return OWN_HEADERS.has(name.toLowerCase());
}

/** Tells whether the service asks for a new security token. */
export function isTokenRejection({ response }: ODataError): boolean {
  const demand = getHeader(response?.headers, TOKEN_HEADER);
  return Number(response?.statusCode) === 403 && demand?.toLowerCase() === "required";
}

/** Gives the entity of an answer the ETag that came only as a header. */
export function completeETag(data: unknown, headers?: HeaderMap): void {
  const eTag = getHeader(headers, "ETag");
  if (eTag && isEntry(data) && data.__metadata?.uri) data.__metadata.etag ??= eTag;
}
