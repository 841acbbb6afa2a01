import { setOwn } from "../../../kit/objects";
import { REQUEST_ABORTED } from "../../../platform/odata/client";
import type { Entry, ODataError, RequestHandle } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import type { BindingParameters } from "../../Binding";
import type Context from "../../Context";
import type { ContextCallback } from "../../Model";
import { lastSegmentOf } from "../../paths";
import { isFeed } from "../entityCache";
import { keyOf, type NameSet } from "../keys";
import { withoutQuery } from "../urls";
import { isCreated } from "./createdEntries";
import type ODataModel from "./ODataModel";
import type { ModelRequest } from "./requests";

export interface LoadCallbacks {
  success?: ((data: unknown) => void) | null;
  error?: ((error: ODataError, aborted: boolean) => void) | null;
  /** Receives the handle of each request of the load. */
  onHandle?: ((handle: RequestHandle) => void) | null;
  /** Runs when the bindings have seen the data. */
  completed?: ((data: unknown) => void) | null;
}

export interface ContextQuery {
  path: string;
  context?: Context | null;
  parameters?: BindingParameters;
  callback?: ContextCallback;
  reload?: boolean;
}

/** Reads into the cache. Where the service cuts a collection into pages of its own, all of them are read. */
export function loadData(model: ODataModel, url: string, bypassCache: boolean, callbacks: LoadCallbacks): void {
  const { success, error, onHandle, completed } = callbacks;
  /** The whole answer counts as old as its first page. */
  let firstRequest: ModelRequest | undefined;

  function loadPage(pageUrl: string, earlier: Entry): void {
    const request = model._createRequest(pageUrl, "GET", true);
    firstRequest ??= request;
    if (bypassCache) request.headers["Cache-Control"] = "no-cache";
    const handle = model._submitRequest(
      request,
      false,
      (page) => receive(page, earlier),
      (failure) => error?.(failure, failure.message === REQUEST_ABORTED),
    );
    onHandle?.(handle);
  }

  function receive(page: unknown, earlier: Entry): void {
    if (!isFeed(page)) return finish(page);
    const { __next, results } = page;
    const feed = isFeed(earlier) ? { ...earlier, results: [...earlier.results, ...results] } : { ...page };
    delete feed.__next;
    // Only the link's query is used, so that no answer can lead the model's headers to another host.
    if (__next && results.length > 0) loadPage(withoutQuery(url) + __next.slice(withoutQuery(__next).length), feed);
    else finish(feed);
  }

  function finish(data: unknown): void {
    const imported: NameSet = {};
    model._importData(data, imported, firstRequest);
    success?.(data);
    model.checkUpdate(false, false, imported);
    completed?.(data);
  }

  loadPage(url, {});
}

/**
 * Returns the context of the entity at a path if the cache has all that is asked for. Otherwise reads it for the
 * callback.
 */
export function findBindingContext(model: ODataModel, query: ContextQuery): Context | null | undefined {
  const { path, context, parameters, callback, reload } = query;
  const resolved = model.resolve(path, context);
  const data = resolved && model._getObject(path, context);
  const isLocal = !resolved || isCreated(data);
  if (!isLocal && (reload === true || model._isReloadNeeded(resolved, data, parameters))) {
    if (callback) loadEntity(model, resolved, query, callback);
    return undefined;
  }
  const found = contextOf(model, isLocal ? resolved?.slice(1) : keyOf(data));
  callback?.(found);
  return found;
}

function loadEntity(model: ODataModel, resolved: string, query: ContextQuery, callback: ContextCallback): void {
  const options = model.createCustomParams(query.parameters);
  const receive = (data: unknown) => {
    const key = keyOf(data);
    if (key) linkParent(model, query, key);
    callback(contextOf(model, key));
  };
  model._oCache.missingPaths.delete(resolved);
  model._loadData(resolved, options ? [options] : [], receive, ({ response }) => {
    if (Number(response?.statusCode) === 404) model._oCache.missingPaths.add(resolved);
    callback(null);
  });
}

/** Notes where a navigation leads, so that the same relative path needs no second read. */
function linkParent(model: ODataModel, { path, context }: ContextQuery, target: string): void {
  if (!context || !path || path.startsWith("/")) return;
  const name = lastSegmentOf(path);
  const parent = model._getObject(path.slice(0, -name.length), context);
  if (isEntry(parent) && parent !== model.oData) setOwn(parent, name, { __ref: target });
}

function contextOf(model: ODataModel, key: string | undefined): Context | null {
  return key ? model.getContext(`/${key}`) : null;
}
