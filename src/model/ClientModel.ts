import { declareClass, published } from "../base/classes";
import { followingRecords } from "../base/managed/heldRecords";
import { type RequestHandle, type RequestSettings, sendRequest } from "../kit/http";
import { log } from "../kit/log";
import { isObject, isPlainObject } from "../kit/objects";
import type { BindingParameters } from "./Binding";
import ClientContextBinding from "./ClientContextBinding";
import type Context from "./Context";
import { findEntry } from "./entryMatching";
import type { WritableModel } from "./heldValueBinding";
import Model, { type ContextCallback, type PathArguments, type RequestParameters } from "./Model";
import { lastSegmentOf, withTrailingSlash } from "./paths";

/** What the client bindings need of a model. In both readers, `start` is a context or a piece of the data itself. */
export interface ClientDataSource extends WritableModel {
  _getObject(path?: string, start?: unknown): unknown;
  getProperty(path?: string, start?: unknown): unknown;
}

export interface LoadOptions {
  /** Sent in the query of a GET request, else in the body. */
  data?: Record<string, unknown> | string;
  method?: string;
  headers?: Record<string, string>;
  async?: boolean;
}

/** The base of the models that hold all their data in memory. */
@published
export default abstract class ClientModel
  extends declareClass(Model, "qel.ui.model.ClientModel", {
    publicMethods: ["loadData", "setData", "getData", "setProperty", "forceNoCache"],
  })
  implements ClientDataSource
{
  bCache = true;
  aPendingRequestHandles: RequestHandle[] = [];
  private _iLatestLoad = 0;

  /** Creates the model. Given a text, it loads its data from that URL. */
  constructor(data?: unknown) {
    super();
    if (typeof data === "string") this.loadData?.(data);
  }

  loadData?(url: string, options?: LoadOptions): void;

  abstract _getObject(path?: string, start?: unknown): unknown;

  abstract override getProperty(path?: string, start?: unknown): unknown;

  abstract setProperty(path: string, value: unknown, context?: Context | null, asyncUpdate?: boolean): boolean;

  /** Returns the data itself. After changing it in place, call `updateBindings`. */
  getData(): unknown {
    return this.oData;
  }

  /** Lets the bindings pick up changes that were made to the data in place. With `force` they all fire. */
  updateBindings(force?: boolean): void {
    this.checkUpdate(force);
  }

  override checkUpdate(force?: boolean, async?: boolean): void {
    if (async) super.checkUpdate(force, async);
    else followingRecords(this, () => super.checkUpdate(force));
  }

  /** Keeps the browser's cache from answering this model's requests. */
  forceNoCache(noCache?: boolean): void {
    this.bCache = !noCache;
  }

  override bindContext(...args: PathArguments): ClientContextBinding {
    return new ClientContextBinding(this, ...args);
  }

  /**
   * Returns the context for a path at once, or null if it cannot be resolved. The callback may follow any of the
   * arguments.
   */
  override createBindingContext(
    path: string,
    context?: Context | ContextCallback | null,
    parameters?: BindingParameters | ContextCallback,
    callback?: ContextCallback,
  ): Context | null {
    const resolved = this.resolve(path, typeof context === "function" ? undefined : context);
    const result = resolved === undefined ? null : this.getContext(resolved || "/");
    [context, parameters, callback].find((argument) => typeof argument === "function")?.(result);
    return result;
  }

  /** A record that has been replaced by a copy is recognised as a list binding would. @internal */
  override _noteRecord(path: string): (model: Model, presentPath: string) => boolean {
    const record = this._getObject(path);
    const [neighbours, index] = this._getNeighbours(path);
    const before = neighbours.slice();
    return (model, presentPath) => {
      if (!(model instanceof ClientModel)) return false;
      const present = model._getObject(presentPath);
      if (isObject(record) && record === present) return true;
      if (presentPath !== path) return false;
      // Nothing was there, and nothing is.
      if (record === undefined && present === undefined) return true;
      return findEntry(before, index, model._getNeighbours(path)[0]) === index;
    };
  }

  /** What a record consists of goes along with it, lists and their entries too. */
  override _holdRecord(path: string): (model: Model) => string | undefined {
    const name = lastSegmentOf(path);
    if (!name) return () => path;
    const parentPath = path.slice(0, -name.length - 1) || "/";
    const findParent = this._holdRecord(parentPath);
    const findName = this._holdName(parentPath, name);
    return (model) => {
      const parent = findParent(model);
      const present = parent && findName(model, parent);
      return present && withTrailingSlash(parent) + present;
    };
  }

  /** Returns a function that tells the present name of a parent's member. That of a list's entry is its position. */
  private _holdName(parentPath: string, name: string): (model: Model, parent: string) => string | undefined {
    const list = this._getObject(parentPath);
    if (!/^\d+$/.test(name) || !Array.isArray(list)) return () => name;
    const [before, index] = [list.slice(), Number(name)];
    return (model, parent) => {
      const present = model instanceof ClientModel && model._getObject(parent);
      const after = Array.isArray(present) ? present : [];
      const place = after[index] === before[index] ? index : findEntry(before, index, after);
      return place < 0 ? undefined : String(place);
    };
  }

  /** Returns the list around a record, with its position there. One that is in no list is told by its plain values. @internal */
  _getNeighbours(path: string): [records: unknown[], index: number] {
    const list = this._getObject(path.slice(0, path.lastIndexOf("/")) || "/");
    if (Array.isArray(list)) return [list, Number(lastSegmentOf(path))];
    const record = this._getObject(path);
    if (!isPlainObject(record)) return [[record], 0];
    return [[Object.fromEntries(Object.entries(record).filter(([, value]) => !isObject(value)))], 0];
  }

  /** Destroys the model and aborts its pending requests, without any event. */
  override destroy(): void {
    super.destroy();
    for (const request of this.aPendingRequestHandles.splice(0)) {
      request.bSuppressErrorHandlerCall = true;
      request.abort();
    }
  }

  /** Starts a request that `destroy` can end. */
  _ajax<Data>(settings: RequestSettings<Data>): void {
    if (this.bDestroyed) return;
    const settle = (request: RequestHandle): boolean => {
      this.aPendingRequestHandles = this.aPendingRequestHandles.filter((pending) => pending !== request);
      return !request.bSuppressErrorHandlerCall;
    };
    const request = sendRequest<Data>({
      ...settings,
      success: (data, status, handle) => settle(handle) && settings.success?.(data, status, handle),
      error: (handle, status, error) => settle(handle) && settings.error?.(handle, status, error),
    });
    if (settings.async && request.readyState === XMLHttpRequest.OPENED) this.aPendingRequestHandles.push(request);
  }

  /**
   * Loads a text and reports on it through the request events. `adopt` makes the text the model's data and tells
   * whether it could be parsed. It is skipped when a newer load has been started in the meantime.
   * @internal
   */
  protected _load(url: string, mediaType: string, options: LoadOptions, adopt: (text: string) => boolean): void {
    if (this.bDestroyed) return;
    const { data, method = "GET", headers, async = true } = options;
    const load = ++this._iLatestLoad;
    const request: RequestParameters = { url, type: method, async };

    this.fireRequestSent(request);
    this._ajax({
      url,
      method,
      data,
      async,
      cache: this.bCache,
      dataType: "text",
      headers: { Accept: `${mediaType}, */*;q=0.1`, ...headers },
      success: (text: string) => {
        const success = load !== this._iLatestLoad || adopt(text);
        this.fireRequestCompleted({ ...request, success });
      },
      error: ({ status, statusText, responseText }, message) => {
        log.error(`Loading the data of a model failed with status ${status}`, url);
        this.fireRequestCompleted({ ...request, success: false });
        this.fireRequestFailed({ ...request, message, statusCode: status, statusText, responseText });
      },
    });
  }
}
