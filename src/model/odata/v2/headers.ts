/*
 * Builds the headers a model sends on its own account and keeps an application from overriding
 * them. `createOwnHeaders` derives them from the model's settings and the token of its service,
 * while `withoutPrivateHeaders` filters what the application supplies.
 */
import { getCore } from "../../../kit/core";
import { log } from "../../../kit/log";
import type { HeaderMap } from "../../../platform/odata/headers";
import type ODataModel from "./ODataModel";
import { TOKEN_HEADER } from "./securityToken";

const PRIVATE_HEADERS = new Set(["accept", "accept-language", "maxdataserviceversion", "dataserviceversion"]);

/** The headers that a model starts with. */
export function createOwnHeaders(model: ODataModel): HeaderMap {
  // A falsy result spreads to nothing below, so the token header is absent rather than empty.
  const token = model.bTokenHandling && model.oServiceData.securityToken;
  return {
    Accept: getAcceptedTypes(model),
    ...(token && { [TOKEN_HEADER]: token }),
    "Accept-Language": getCore().getConfiguration().getLanguage(),
    DataServiceVersion: "2.0",
    MaxDataServiceVersion: model.sMaxDataServiceVersion || "2.0",
  };
}

function getAcceptedTypes({ bJSON, sMaxDataServiceVersion }: ODataModel): string {
  if (!bJSON) return "application/atom+xml,application/atomsvc+xml,application/xml";
  // Only the exact string "3.0" selects full metadata; "2.0" or no setting gives plain JSON.
  return sMaxDataServiceVersion === "3.0" ? "application/json;odata=fullmetadata" : "application/json";
}

/**
 * Case does not matter: "ACCEPT" is as private as "accept". The token header is private only while
 * token handling is on.
 */
export function isPrivateHeader(name: string, tokenHandling?: boolean): boolean {
  const lowerCase = name.toLowerCase();
  return lowerCase === TOKEN_HEADER ? !!tokenHandling : PRIVATE_HEADERS.has(lowerCase);
}

/** A copy of an application's headers. Those that only the model may set are refused with a warning. */
export function withoutPrivateHeaders(model: ODataModel, headers?: HeaderMap | null): HeaderMap {
  // Null or undefined headers yield an empty object.
  const allowed = Object.entries(headers ?? {}).filter(([name]) => {
    const isPrivate = model._isHeaderPrivate(name);
    if (isPrivate) log.warning(`${model} - modifying private header: '${name}' not allowed!`);
    return !isPrivate;
  });
  return Object.fromEntries(allowed);
}
