/*
 * Defines how the simulation rejects a request: refuse logs the reason and throws an error that
 * carries an HTTP status, and isRefusal later tells such errors from unexpected ones. The message
 * texts are kept in one table.
 */
import { log } from "../../../kit/log";

/** Why a request cannot be carried out. It becomes the error answer. */
export interface Refusal extends Error {
  status: number;
}

export const ERROR_MESSAGES = {
  INVALID_FILTER_QUERY_STATEMENT: "Invalid filter condition",
  PROPERTY_NOT_FOUND: "No such property",
  RESOURCE_NOT_FOUND_FOR_SEGMENT: "No such resource",
  INVALID_QUERY_OPTION: "Invalid query option",
  INVALID_KEY: "Invalid key",
  INVALID_DATE: "Invalid date",
  INVALID_BODY: "Invalid request body",
  DUPLICATE_KEY: "An entity with this key exists",
  LINK_IN_KEY: "The link is part of the key of the entity",
  METHOD_NOT_ALLOWED: "The resource does not allow this method",
  FUNCTION_NOT_SIMULATED: "Function imports are not simulated",
  NO_METADATA: "The service has no metadata",
};

/**
 * The return type never lets callers use it as an expression, as after "??". A detail follows a
 * colon, as in "No such property: 5".
 */
export function refuse(status: number, message: string, detail?: string): never {
  const text = detail === undefined ? message : `${message}: ${detail}`;
  log.error(`MockServer: ${text}`);
  throw Object.assign(new Error(text), { status });
}

/**
 * Goes by the status member alone, so another Error that has one also counts as a refusal.
 */
export function isRefusal(error: unknown): error is Refusal {
  return error instanceof Error && "status" in error;
}
