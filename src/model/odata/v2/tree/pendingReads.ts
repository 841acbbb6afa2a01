import type ODataTreeBinding from "../ODataTreeBinding";
import type { ReadParameters } from "../operations";
import type { AbortHandle } from "../transport/requests";

/** The aborted reads. The model still tells them when their batch fails, which must not reach the newer state. */
const abandoned = new WeakSet<AbortHandle>();

export function abandon(handle: AbortHandle | undefined): void {
  if (!handle) return;
  abandoned.add(handle);
  handle.abort();
}

/** Announces and starts a read, in place of the one that is pending under the same key. */
export function startRead(
  binding: ODataTreeBinding,
  requestKey: string,
  path: string,
  parameters: ReadParameters,
): void {
  abandon(binding.mRequestHandles[requestKey]);
  binding.fireDataRequested();
  const handle: AbortHandle = binding.oModel.read(path, {
    ...parameters,
    error(error) {
      if (!abandoned.has(handle)) parameters.error?.(error);
    },
  });
  binding.mRequestHandles[requestKey] = handle;
}
