import { assert } from "../../../kit/assert";
import { log } from "../../../kit/log";
import type { HeaderMap } from "../../../platform/odata/headers";
import type { FunctionImport } from "../../../platform/odata/serviceMetadata";
import type { Entry, SuccessCallback } from "../../../platform/odata/types";
import type Context from "../../Context";
import { lastSegmentOf, segmentsOf } from "../../paths";
import type Sorter from "../../Sorter";
import { keyOf, spellAsCached } from "../keys";
import ODataUtils, { type AnyFilter, type UrlParameters } from "../ODataUtils";
import { withoutQuery } from "../urls";
import type { Change } from "./changes/ledger";
import type ODataModel from "./ODataModel";
import { type AbortHandle, createUrl, type FailureCallback, type ModelRequest } from "./transport/requests";

export interface OperationParameters {
  /** What a relative path is resolved against. */
  context?: Context | null;
  urlParameters?: UrlParameters;
  /** The requests of a group share a batch. Those of a deferred group wait for `submitChanges`. */
  batchGroupId?: string;
  /** Headers for this request only. */
  headers?: HeaderMap;
  success?: SuccessCallback;
  error?: FailureCallback;
}

export interface ReadParameters extends OperationParameters {
  filters?: readonly AnyFilter[] | null;
  sorters?: readonly Sorter[] | null;
  /** @internal */
  _isForBinding?: boolean;
}

export interface ChangeParameters extends OperationParameters {
  /** The changes of a change set succeed or fail together. */
  changeSetId?: string;
  /** Sent as "If-Match". */
  eTag?: string;
}

export interface UpdateParameters extends ChangeParameters {
  /** False replaces the entity (PUT) instead of changing the given properties (MERGE). */
  merge?: boolean;
}

export interface FunctionParameters extends Omit<ChangeParameters, "context" | "eTag"> {
  /** "GET" by default. It must be the one that the metadata declares. */
  method?: string;
  /** The arguments, as plain values. */
  urlParameters?: Record<string, unknown> | null;
}

/** A request as far as it is known when an operation is called. */
export interface Draft extends Omit<ChangeParameters, "urlParameters"> {
  method: string;
  options: string[];
  headers: HeaderMap;
  data?: unknown;
}

export function createDraft(model: ODataModel, method: string, parameters?: ChangeParameters): Draft {
  const { urlParameters, headers, ...rest } = parameters ?? {};
  const options = [...ODataUtils._createUrlParamsArray(urlParameters)];
  return { ...rest, method, options, headers: model._getHeaders(headers) };
}

export function buildRequest(model: ODataModel, path: string, draft: Draft): ModelRequest {
  const url = createUrl(model, path, draft.options, model.bUseBatch);
  return model._createRequest(url, draft.method, draft.headers, draft.data, draft.eTag);
}

/** Queues the request of an operation. Calls the error callback instead if the path does not resolve. */
function queueDraft(model: ODataModel, path: string, draft: Draft): ModelRequest | undefined {
  const resolved = model._normalizePath(path, draft.context);
  if (resolved) return model._oTransport.file(buildRequest(model, resolved, draft), draft);
  draft.error?.({ message: `The path ${path} cannot be resolved` });
  return undefined;
}

export function read(model: ODataModel, path: string, parameters?: ReadParameters): AbortHandle {
  const draft = createDraft(model, "GET", parameters);
  const { sorters, filters, context } = parameters ?? {};
  const joinsBatch = model.bUseBatch && model.bIncludeInCurrentBatch;
  if (joinsBatch || model.sRefreshBatchGroupId) draft.batchGroupId = model.sRefreshBatchGroupId;

  function build(): ModelRequest | undefined {
    const filteredPath = filters?.length ? model.resolve(withoutQuery(path), context) : undefined;
    const type = filteredPath ? model.oMetadata._getEntityTypeByPath(filteredPath) : undefined;
    const options = [
      ODataUtils.createSortParams(sorters),
      ODataUtils.createFilterParams(filters, model.oMetadata, type),
    ];
    draft.options.push(...options.filter((option) => option !== undefined));
    const request = queueDraft(model, path, draft);
    if (request && (joinsBatch || parameters?._isForBinding)) request._isRepeatable = true;
    return request;
  }

  if (!joinsBatch) return model._processRequest(build);
  const request = build();
  return {
    abort() {
      if (request) request._aborted = true;
    },
  };
}

export function create(model: ODataModel, path: string, data: Entry, parameters?: ChangeParameters): AbortHandle {
  const draft = { ...createDraft(model, "POST", parameters), data };
  return model._processRequest(() => queueDraft(model, path, draft));
}

export function update(model: ODataModel, path: string, data: Entry, parameters?: UpdateParameters): AbortHandle {
  const method = parameters && parameters.merge !== false ? "MERGE" : "PUT";
  const draft = { ...createDraft(model, method, parameters), data };
  return queueWrite(model, path, draft, "update", model._getETag(path, draft.context, data));
}

export function remove(model: ODataModel, path: string, parameters?: ChangeParameters): AbortHandle {
  const draft = createDraft(model, "DELETE", parameters);
  const { context, success } = draft;
  const target = model.resolve(withoutQuery(path), context) ?? "";
  draft.success = (data, response) => {
    // Removing a link leaves the entities at both its ends.
    if (!target.includes("/$links/")) model._oChanges.drop(lastSegmentOf(target));
    success?.(data, response);
  };
  return queueWrite(model, path, draft, "removal", model._getETag(path, context));
}

/** Queues a write to an entity, which takes its place among the edits of the same task at once. */
function queueWrite(
  model: ODataModel,
  path: string,
  draft: Draft,
  kind: Change["kind"],
  knownETag: string | undefined,
): AbortHandle {
  const key = findEntityKey(model, model.resolve(withoutQuery(path), draft.context));
  if (!key) return model._processRequest(() => queueDraft(model, path, { ...draft, eTag: draft.eTag || knownETag }));

  const change = model._oChanges.open(key, kind, draft.data, draft.eTag, knownETag);
  return model._processRequest(() => {
    model._oTransport.keepWriteOrder(draft.batchGroupId, key);
    const request = queueDraft(model, path, { ...draft, eTag: change.eTag });
    model._oChanges.attach(change, request);
    model._oTransport.withdrawPlace(draft.batchGroupId, key);
    return request;
  });
}

/**
 * Finds the key of the entity that a path addresses; undefined for a property, a link or a navigation that is not
 * loaded.
 */
function findEntityKey(model: ODataModel, path: string | undefined): string | undefined {
  if (!path) return undefined;
  const segments = segmentsOf(path);
  return segments.length === 1 ? spellAsCached(model.oData, segments[0]) : keyOf(model._getObject(path));
}

export function callFunction(
  model: ODataModel,
  name: string,
  parameters?: FunctionParameters,
): AbortHandle | undefined {
  if (!name.startsWith("/")) {
    log.fatal(`${model} callFunction: path '${name}' must be absolute!`);
    return undefined;
  }
  const { method = "GET", urlParameters, batchGroupId, changeSetId, headers, success, error } = parameters ?? {};
  const draft = createDraft(model, method, { batchGroupId, changeSetId, headers, success, error });
  const values = { ...urlParameters };

  return model._processRequest(() => {
    const declaration = model.oMetadata._getFunctionImportMetadata(name, method);
    assert(declaration, `${model}: Function ${name} not found in the metadata !`);
    if (!declaration) return undefined;
    draft.options = ODataUtils._createUrlParamsArray(writeArguments(model, name, declaration, values));
    return queueDraft(model, name, draft);
  });
}

/** Writes the values as URI literals, leaving out those that the function does not take. */
function writeArguments(
  model: ODataModel,
  functionName: string,
  { parameter: declared }: FunctionImport,
  values: Record<string, unknown>,
): Record<string, string> {
  if (!declared?.length) return {};
  const literals = Object.entries(values).flatMap(([name, value]) => {
    const parameter = declared.find((candidate) => candidate.name === name && (candidate.mode || "In") === "In");
    if (parameter) return [[name, ODataUtils.formatValue(value, parameter.type)] as const];
    log.warning(`${model} - Parameter '${name}' is not defined for function call '${functionName}'!`);
    return [];
  });
  return Object.fromEntries(literals);
}
