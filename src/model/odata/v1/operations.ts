/*
 * Turns the model's calls for reading, creating, updating, removing and calling functions into
 * requests. Each operation builds a URL from path, context and query, has the model create the
 * request, and hands it to `send`, which submits it alone or as a batch of one. Changes are first
 * marked with the cached keys or the entity type they concern, so that the matching bindings can
 * be refreshed afterwards. The functions keep no state of their own: metadata, cache and settings
 * are those of the model passed in.
 */
import { assert } from "../../../kit/assert";
import { log } from "../../../kit/log";
import type { FunctionImport } from "../../../platform/odata/serviceMetadata";
import type { Entry, RequestHandle } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import type Context from "../../Context";
import { keyOf, type NameSet } from "../keys";
import ODataUtils, { type UrlParameters } from "../ODataUtils";
import type { Callbacks, ChangeOptions, FunctionOptions, ReadOptions, RequestOptions } from "./arguments";
import type ODataModel from "./ODataModel";
import { type ModelRequest, setOf } from "./requests";

export function read(model: ODataModel, path: string, options: ReadOptions): RequestHandle {
  const { context, urlParameters, sorters, async } = options;
  // Absent parts are undefined and filtered out, so they leave no trace in the URL. `$top=2`, a
  // descending sorter on `ID` and a filter on `Price` give `$top=2&$orderby=ID desc&$filter=Price
  // lt 1238M`.
  const query = [
    ...ODataUtils._createUrlParamsArray(urlParameters),
    ODataUtils.createSortParams(sorters),
    writeFilters(model, path, options),
  ].filter((option) => option !== undefined);
  const url = model._createRequestUrl(path, context, query, model.bUseBatch);
  // Only an explicit false makes a read synchronous. Changes have the opposite default.
  return send(model, model._createRequest(url, "GET", async !== false), options);
}

export function create(model: ODataModel, path: string, data: Entry, options: RequestOptions): RequestHandle {
  const request = createChange(model, "POST", path, data, options);
  // The new entity has no key yet, so the request names its type. `Products` in the context of
  // `/Categories(1)` gives `{ "my.shop.Product": true }`.
  request.entityTypes = setOf(findTypeName(model, model._normalizePath(path, options.context)));
  return send(model, request, options);
}

export function update(model: ODataModel, path: string, data: Entry, options: ChangeOptions): RequestHandle {
  // Anything but true means PUT, which replaces the entity, so properties missing from `data` are
  // lost.
  const request = createChange(model, options.merge === true ? "MERGE" : "PUT", path, data, options);
  // Has to precede `send`: a synchronous request may be answered, and its answer handled, before
  // `send` returns.
  request.keys = findKeys(model, path, options.context);
  return send(model, request, options);
}

export function remove(model: ODataModel, path: string, options: ChangeOptions): RequestHandle {
  const request = createChange(model, "DELETE", path, options.payload, options);
  // The key is taken from the cached entry, so it must be read while the entry is still there. A
  // successful removal drops it.
  request.keys = findKeys(model, path, options.context);
  return send(model, request, options);
}

export function callFunction(model: ODataModel, name: string, options: FunctionOptions): RequestHandle | undefined {
  // The metadata has gone with the model, which does not make the function an unknown one.
  if (model.bDestroyed) return { abort() {} };
  const { context, urlParameters, success, error, async } = options;
  const method = options.method || "GET";
  // Name and method must both match, so a function declared for POST is unknown to a GET.
  const declaration = model.getServiceMetadata() && model.oMetadata._getFunctionImportMetadata(name, method);
  // A failed assertion is logged and does not throw, so the check on the next line is what ends
  // the call.
  assert(declaration, `Function ${name} not found in the metadata !`);
  if (!declaration) return undefined;

  const parameters = writeArguments(declaration, name, urlParameters);
  // Passes a fixed true, so a function called with GET is asynchronous whatever `options.async`
  // says. Other methods are synchronous unless it is true.
  if (method === "GET") return model.read(name, context, parameters, true, success, error);
  const url = model._createRequestUrl(name, context, parameters, model.bUseBatch);
  return send(model, model._createRequest(url, method, async === true), options);
}

/**
 * Gives undefined for a path that the metadata does not know, which `setOf` turns into an empty
 * set.
 */
export function findTypeName(model: ODataModel, path: string): string | undefined {
  return model.oMetadata._getEntityTypeByPath(path)?.entityType;
}

function send(model: ODataModel, request: ModelRequest, { success, error }: Callbacks): RequestHandle {
  if (!model.bUseBatch) return model._submitRequest(request, false, success, error);
  // A batch takes reads as they are, but changes only within a change set. A DELETE thus becomes
  // `{ __changeRequests: [request] }`, and the batch inherits its `async`.
  const part = request.method === "GET" ? request : { __changeRequests: [request] };
  return model._submitRequest(model._createBatchRequest([part], request.async), true, success, error, true);
}

function createChange(model: ODataModel, method: string, path: string, data: unknown, options: ChangeOptions) {
  const url = model._createRequestUrl(path, options.context, options.urlParameters, model.bUseBatch);
  return model._createRequest(url, method, options.async === true, data, options.eTag);
}

function findKeys(model: ODataModel, path: string, context?: Context | null): NameSet {
  // Looks in the cache instead of parsing the path, so an entry that is not loaded yields no key.
  return setOf(keyOf(model._getObject(model._normalizePath(path, context))));
}

function writeFilters(model: ODataModel, path: string, { filters, context }: ReadOptions): string | undefined {
  if (!filters) return undefined;
  // Literals cannot be written without types. The read still goes out, but unfiltered, so it may
  // return more than was asked for.
  if (!model.oMetadata) {
    log.fatal("Tried to use filters in read method before metadata is available.");
    return undefined;
  }
  // The type decides how values are written: the string `1238` becomes `1238M` for the decimal
  // `Price`.
  const type = model.oMetadata._getEntityTypeByPath(model._normalizePath(path, context));
  return ODataUtils.createFilterParams(filters, model.oMetadata, type);
}

/** Writes the given values as literals of the types that the function declares. */
function writeArguments({ parameter }: FunctionImport, name: string, given?: UrlParameters): Record<string, string> {
  // Values given to a function without parameters are dropped here without a warning.
  if (!parameter) return {};
  // A record is used as it is. Other forms are joined and parsed as a query, which decodes percent
  // escapes and reads `+` as a space.
  const values = isEntry(given)
    ? Object.entries(given)
    : [...new URLSearchParams(ODataUtils._createUrlParamsArray(given).join("&"))];
  // `{ ID: 2, price: "5", tip: 1 }` gives `ID=2` and `price=5M`, while the undeclared `tip` is
  // reported and left out.
  const literals = values.flatMap(([key, value]) => {
    // A parameter without a mode counts as an input. One with another mode is treated like an
    // undeclared one.
    const declared = parameter.find((candidate) => candidate.name === key && (candidate.mode || "In") === "In");
    if (!declared) log.warning(`Parameter ${key} is not defined for function call ${name}!`);
    return declared ? [[key, ODataUtils.formatValue(value, declared.type)]] : [];
  });
  return Object.fromEntries(literals);
}
