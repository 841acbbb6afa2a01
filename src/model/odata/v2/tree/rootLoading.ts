/*
 * Reads the single root of a tree, by a filter on its node id or directly at a path, and keeps it
 * in `oRootContext`. Both ways share one read, which runs their callback first, then asks for an
 * update, forgets the pending handle and fires the data event. `_bRootMissing` follows from
 * whether a root context exists, not from the latest answer alone.
 */
import { log } from "../../../../kit/log";
import { isFeed } from "../../entityCache";
import type ODataTreeBinding from "../ODataTreeBinding";
import type { ReadParameters } from "../operations";
import type { ErrorInfo } from "../transport/requests";
import { writeNodeFilter } from "./hierarchy";
import type { NodeId } from "./nodes";
import { startRead } from "./pendingReads";

export function loadRootById(binding: ODataTreeBinding, id: NodeId, requestKey: string): void {
  const path = binding._resolvePath();
  if (!path) return;
  readRoot(binding, path, requestKey, {
    urlParameters: [writeNodeFilter(binding, id)],
    sorters: binding.aSorters,
    // The filter answers with a feed. An empty one yields undefined, so an id that no node has
    // leaves the root missing.
    success: (data) => setRoot(binding, isFeed(data) ? data.results[0] : undefined),
    error: ({ message }) => log.fatal(`Request for root node failed: ${message}`),
  });
}

export function loadRootByPath(binding: ODataTreeBinding, path: string, requestKey: string): void {
  readRoot(binding, path, requestKey, {
    success(entity) {
      setRoot(binding, entity);
      const root = binding.oRootContext;
      if (root) binding._processODataObject(root.getObject(), path, binding._getNavPath(binding.getPath()));
    },
  });
}

function setRoot(binding: ODataTreeBinding, entity: unknown): void {
  const key = binding.oModel._getKey(entity);
  if (key) binding.oRootContext = binding.oModel.getContext(`/${key}`);
  binding._bRootMissing = !binding.oRootContext;
}

/** Reads the single root. One that cannot be read counts as missing until the next reset. */
function readRoot(binding: ODataTreeBinding, path: string, requestKey: string, parameters: ReadParameters): void {
  function finish(): void {
    binding.bNeedsUpdate = true;
    delete binding.mRequestHandles[requestKey];
    binding.fireDataReceived();
  }

  startRead(binding, requestKey, path, {
    ...parameters,
    // The callback sets the root before the data event fires, so a listener that queries at once
    // finds it.
    success(data, response) {
      parameters.success?.(data, response);
      finish();
    },
    error(error) {
      if (wasInterrupted(error)) return;
      parameters.error?.(error);
      // Queries for different windows each read the root, and another may have succeeded.
      binding._bRootMissing = !binding.oRootContext;
      finish();
    },
  });
}

/**
 * An interruption says nothing about the root, so it must not mark it as missing. The status is
 * compared as text, so that 0 and "0" count alike.
 */
function wasInterrupted(error: ErrorInfo | undefined): boolean {
  return !error || String(error.statusCode) === "0" || error.statusText === "abort";
}
