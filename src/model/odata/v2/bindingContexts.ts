import { setOwn } from "../../../kit/objects";
import type { BindingParameters } from "../../Binding";
import type Context from "../../Context";
import type { ContextCallback } from "../../Model";
import type { Cache } from "../cache";
import type { Changes } from "./changes/changes";
import type { ReadParameters } from "./operations";

export interface EntityParameters extends BindingParameters {
  /** Navigation properties, separated by commas, that are read with the entity. */
  expand?: string;
  /** The properties that are read, separated by commas; all of them by default. */
  select?: string;
  /** Query options of the service's own. */
  custom?: Record<string, unknown>;
  batchGroupId?: string;
}

export interface ContextQuery {
  path: string;
  context?: Context | null;
  parameters?: EntityParameters;
  callback?: ContextCallback;
  reload?: boolean;
}

/** How the model finds entities and reads them. */
interface EntityReader {
  readonly _oCache: Cache;
  readonly _oChanges: Changes;
  resolve(path: string, context?: Context | null): string | undefined;
  getContext(path: string): Context;
  createCustomParams(parameters?: BindingParameters): string;
  read(path: string, parameters: ReadParameters): unknown;
  _getObject(path: string, context?: Context | null): unknown;
  _getKey(object: unknown): string | undefined;
  _isReloadNeeded(resolvedPath: string, data: unknown, parameters?: BindingParameters): boolean;
}

/**
 * Returns the context of the entity at a path if the cache has all that is asked for. Otherwise reads it for the
 * callback.
 */
export function findBindingContext(model: EntityReader, query: ContextQuery): Context | undefined {
  const { path, context, parameters, callback, reload } = query;
  const resolved = model.resolve(path, context);
  const data = resolved && model._getObject(path, context);
  if (resolved && !model._oChanges.isCreated(data) && (reload || model._isReloadNeeded(resolved, data, parameters))) {
    if (callback) readEntity(model, resolved, query);
    return undefined;
  }
  const found = contextOf(model, model._getKey(data));
  callback?.(found);
  return found;
}

function readEntity(model: EntityReader, resolved: string, query: ContextQuery): void {
  const { parameters, callback } = query;
  model._oCache.missingPaths.delete(resolved);
  model.read(resolved, {
    batchGroupId: parameters?.batchGroupId,
    urlParameters: model.createCustomParams(parameters),
    _isForBinding: true,
    success(data) {
      const key = model._getKey(data);
      if (key) linkParent(model, query, key);
      callback?.(contextOf(model, key));
    },
    error() {
      if (model._oCache.missingPaths.has(resolved)) linkParent(model, query, null);
      callback?.(undefined);
    },
  });
}

/** Notes where a navigation leads, so that the same relative path needs no second read. */
function linkParent(model: EntityReader, { path, context }: ContextQuery, target: string | null): void {
  const key = model._getKey(context) ?? "";
  const parent = model._oCache.get(key);
  if (!parent || !path || path.startsWith("/")) return;
  setOwn(parent, path, { __ref: target });
  model._oChanges.follow(key);
}

function contextOf(model: EntityReader, key: string | undefined): Context | undefined {
  return key ? model.getContext(`/${key}`) : undefined;
}
