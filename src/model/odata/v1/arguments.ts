import { isObject } from "../../../kit/objects";
import type { Entry, ErrorCallback, ODataError, ODataResponse, SuccessCallback } from "../../../platform/odata/types";
import Context from "../../Context";
import type Sorter from "../../Sorter";
import type { AnyFilter, UrlParameters } from "../ODataUtils";

// Each operation takes a record of options, or its arguments one by one as it did at first.

export interface Callbacks {
  success?: SuccessCallback | null;
  error?: ErrorCallback | null;
}

export interface RequestOptions extends Callbacks {
  /** What a relative path is resolved against. */
  context?: Context | null;
  urlParameters?: UrlParameters;
  /** Reads are asynchronous by default, and changes are not. */
  async?: boolean;
}

export interface ReadOptions extends RequestOptions {
  filters?: readonly AnyFilter[] | null;
  sorters?: readonly Sorter[] | null;
}

export interface ChangeOptions extends RequestOptions {
  /** Sent as "If-Match". */
  eTag?: string;
  /** For an update: change the given properties (MERGE) instead of replacing the entity (PUT). */
  merge?: boolean;
  /** For a removal: the body of the request. */
  payload?: Entry;
}

/** The second names of the options of `update` and `remove`. */
interface PrefixedOptions {
  oContext?: Context | null;
  fnSuccess?: SuccessCallback | null;
  fnError?: ErrorCallback | null;
  sETag?: string;
  bMerge?: boolean;
  bAsync?: boolean;
  oPayload?: Entry;
}

export interface FunctionOptions extends RequestOptions {
  /** "GET" by default. It must be the one that the metadata declares. */
  method?: string | null;
}

export type BatchCallback = (data: unknown, response: ODataResponse, errors: ODataError[]) => void;

export interface BatchOptions {
  success?: BatchCallback | null;
  error?: ErrorCallback | null;
  async?: boolean | null;
  importData?: boolean;
}

type Success = Callbacks["success"];
type Failure = Callbacks["error"];

export type ReadArguments = [
  optionsOrContext?: ReadOptions | Context | null,
  urlParameters?: UrlParameters,
  async?: boolean,
  success?: Success,
  error?: Failure,
];

export type CreateArguments = [optionsOrContext?: RequestOptions | Context | null, success?: Success, error?: Failure];

export type ChangeArguments = [
  optionsOrContext?: (ChangeOptions & PrefixedOptions) | Context | null,
  success?: Success,
  error?: Failure,
  merge?: boolean,
];

export type FunctionArguments = [
  optionsOrMethod?: FunctionOptions | string | null,
  urlParameters?: UrlParameters,
  context?: Context | null,
  success?: Success,
  error?: Failure,
  async?: boolean,
];

type CallbacksFirst = [success: BatchCallback, error?: Failure, async?: boolean, importData?: boolean];
type FlagFirst = [async?: boolean | null, success?: BatchCallback | null, error?: Failure, importData?: boolean];
export type BatchArguments = CallbacksFirst | FlagFirst;

function isOptions<Options extends object>(value: Options | Context | string | null | undefined): value is Options {
  return isObject(value) && !(value instanceof Context);
}

export function toReadOptions([first, urlParameters, async, success, error]: ReadArguments): ReadOptions {
  return isOptions(first) ? first : { context: first, urlParameters, async, success, error };
}

export function toCreateOptions([first, success, error]: CreateArguments): RequestOptions {
  return isOptions(first) ? first : { context: first, success, error };
}

/**
 * Reads the options of `update` or `remove`. The plain name of an option wins over its prefixed one: for a flag if it
 * is present, else if it has a value.
 */
export function toChangeOptions([first, success, error, merge]: ChangeArguments): ChangeOptions {
  if (!isOptions(first)) return { context: first, success, error, merge };
  return {
    context: first.context || first.oContext,
    success: first.success || first.fnSuccess,
    error: first.error || first.fnError,
    eTag: first.eTag || first.sETag,
    payload: first.payload || first.oPayload,
    merge: "merge" in first ? first.merge : first.bMerge,
    async: "async" in first ? first.async : first.bAsync,
    urlParameters: first.urlParameters,
  };
}

export function toFunctionOptions(args: FunctionArguments): FunctionOptions {
  const [first, urlParameters, context, success, error, async] = args;
  return isOptions(first) ? first : { method: first, urlParameters, context, success, error, async };
}

export function toBatchOptions(args: BatchArguments): BatchOptions {
  if (beginsWithCallback(args)) {
    const [success, error, async, importData] = args;
    return { success, error, async, importData };
  }
  const [async, success, error, importData] = args;
  return { success, error, async, importData };
}

function beginsWithCallback(args: BatchArguments): args is CallbacksFirst {
  return typeof args[0] === "function";
}
