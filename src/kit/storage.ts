import { assert } from "./assert";

const Type = { local: "local", session: "session", global: "global" } as const;
const DEFAULT_PREFIX = "state.key_";
const ITEM_OPERATIONS = ["clear", "setItem", "getItem", "removeItem"] as const;

/** The web view's storage or anything like it. Only `removeAll` needs `length` and `key`. */
export interface Backend extends Pick<Storage, (typeof ITEM_OPERATIONS)[number]> {
  readonly length?: number;
  key?(index: number): string | null;
  getType?(): string;
  isSupported?(): boolean;
}

/** Keeps values as JSON under a key prefix. No operation throws: a failure gives false, or null from `get`. */
class StorageWrapper {
  private readonly _sPrefix: string;
  private readonly _sType: string;
  private readonly _oBackend?: Backend;

  constructor(backend: string | Backend = Type.session, prefix?: string) {
    this._sPrefix = `${prefix || DEFAULT_PREFIX}-`;
    this._sType = typeof backend === "string" ? backend : (backend.getType?.() ?? "unknown");
    this._oBackend = typeof backend === "string" ? findWritableStorage(backend, this._sPrefix) : backend;
  }

  getType(): string {
    return this._sType;
  }

  isSupported(): boolean {
    return this._oBackend !== undefined && (this._oBackend.isSupported?.() ?? true);
  }

  put(id: string, value: unknown): boolean {
    const hasId = checkId(id);
    assert(typeof value === "string" || window.JSON, "sStateToStore must be string or JSON must be supported");
    return hasId && this._attempt((backend) => backend.setItem(this._sPrefix + id, JSON.stringify(value)));
  }

  get<T = unknown>(id: string): T | null {
    let value: T | null = null;
    if (checkId(id)) this._attempt((backend) => (value = JSON.parse(backend.getItem(this._sPrefix + id) ?? "null")));
    return value;
  }

  remove(id: string): boolean {
    return checkId(id) && this._attempt((backend) => backend.removeItem(this._sPrefix + id));
  }

  /** Removes this wrapper's entries whose id begins with `idPrefix`. False also when the storage is empty. */
  removeAll(idPrefix = ""): boolean {
    if (!this._oBackend?.length || !this._oBackend.key) return false;
    return this._attempt((backend) => {
      const keys = Array.from({ length: backend.length ?? 0 }, (_, index) => backend.key?.(index));
      for (const key of keys) if (key?.startsWith(this._sPrefix + idPrefix)) backend.removeItem(key);
    });
  }

  /** Clears the whole storage, the entries of other wrappers and other code included. */
  clear(): boolean {
    return this._attempt((backend) => backend.clear());
  }

  private _attempt(operation: (backend: Backend) => void): boolean {
    if (!this._oBackend || !this.isSupported()) return false;
    try {
      operation(this._oBackend);
      return true;
    } catch {
      return false;
    }
  }
}

function checkId(id: string): boolean {
  assert(typeof id === "string" && id, "sId must be a non-empty string");
  return Boolean(id);
}

/**
 * Returns the storage of a type if it can be written to. Security settings can refuse the very look-up, and private
 * browsing every write.
 */
function findWritableStorage(type: string, prefix: string): Backend | undefined {
  const testKey = `${prefix}___qelvantelTEST___`;
  try {
    const backend = Reflect.get(window, `${type}Storage`) as Backend | undefined;
    backend?.setItem(testKey, "1");
    backend?.removeItem(testKey);
    return backend ?? undefined;
  } catch {
    return undefined;
  }
}

const wrappers = new Map<string, StorageWrapper>();

function getWrapper(given?: string | Backend | null, prefix?: string): StorageWrapper {
  const backend = given || Type.session;
  if (typeof backend === "string" && Object.hasOwn(Type, backend)) {
    const cacheKey = prefix && prefix !== DEFAULT_PREFIX ? `${backend}_${prefix}` : backend;
    const wrapper = wrappers.get(cacheKey) ?? new StorageWrapper(backend, prefix);
    wrappers.set(cacheKey, wrapper);
    return wrapper;
  }

  const isBackend = typeof backend === "object" && ITEM_OPERATIONS.every((operation) => operation in backend);
  assert(isBackend, "storage: duck typing the storage");
  return new StorageWrapper(backend, prefix);
}

/** Gives a function the state and the operations of a wrapper. */
function asWrapper<F extends object>(factory: F, wrapper: StorageWrapper): F & StorageWrapper {
  const { constructor: _, ...operations } = Object.getOwnPropertyDescriptors(StorageWrapper.prototype);
  return Object.assign(Object.defineProperties(factory, operations), wrapper);
}

/** Called, it returns the wrapper for a storage and a prefix. It is also the session storage's default wrapper. */
export const storage = Object.assign(asWrapper(getWrapper, new StorageWrapper()), { Type, Storage: StorageWrapper });
wrappers.set(Type.session, storage);
