import { declareClass, published } from "../base/classes";
import type Message from "./message/Message";
import MessageProcessor, { type MessagesByTarget } from "./message/MessageProcessor";
import { getCore } from "../kit/core";
import { getOwn, isObject } from "../kit/objects";
import { clearDelayedCall, delayedCall, type TimerId } from "../kit/timers";
import type Binding from "./Binding";
import type { BindingParameters } from "./Binding";
import BindingMode from "./BindingMode";
import Context from "./Context";
import type ContextBinding from "./ContextBinding";
import type { AttachArguments, Handler } from "./events";
import type { Filters } from "./Filter";
import type ListBinding from "./ListBinding";
import type PropertyBinding from "./PropertyBinding";
import type { Sorters } from "./Sorter";
import type TreeBinding from "./TreeBinding";
import { withTrailingSlash } from "./paths";

/** What a model tells about a request. Each kind of model adds parameters of its own. */
export interface RequestParameters {
  url?: string;
  async?: boolean;
  [name: string]: unknown;
}

/** What `bindProperty` and `bindContext` take. A binding's constructor takes the same, after the model. */
export type PathArguments = [path: string, context?: Context | null, parameters?: BindingParameters];

export type ListArguments = [
  path: string,
  context?: Context | null,
  sorters?: Sorters,
  filters?: Filters,
  parameters?: BindingParameters,
];

export type TreeArguments = [path: string, context?: Context | null, filters?: Filters, parameters?: BindingParameters];

export type ContextCallback = (context?: Context | null) => void;

const M_EVENTS = {
  ParseError: "parseError",
  RequestFailed: "requestFailed",
  RequestSent: "requestSent",
  RequestCompleted: "requestCompleted",
} as const;

/** The base of all models: it resolves paths, hands out contexts, and tells its bindings when to look for changes. */
@published
export default abstract class Model extends declareClass(MessageProcessor, "qel.ui.model.Model", {
  abstract: true,
  publicMethods: [
    "bindProperty",
    "bindList",
    "bindTree",
    "bindContext",
    "createBindingContext",
    "destroyBindingContext",
    "getProperty",
    "getDefaultBindingMode",
    "setDefaultBindingMode",
    "isBindingModeSupported",
    "attachParseError",
    "detachParseError",
    "attachRequestCompleted",
    "detachRequestCompleted",
    "attachRequestFailed",
    "detachRequestFailed",
    "attachRequestSent",
    "detachRequestSent",
    "setSizeLimit",
    "refresh",
    "isList",
    "getObject",
  ],
}) {
  /** The events that this very class adds. */
  static readonly M_EVENTS: Readonly<Record<string, string>> = M_EVENTS;

  oData: unknown = {};
  bDestroyed = false;
  mContexts: Record<string, Context> = {};
  iSizeLimit = 100;
  sDefaultBindingMode: BindingMode = BindingMode.TwoWay;
  mSupportedBindingModes: Partial<Record<BindingMode, boolean>> = { OneWay: true, TwoWay: true, OneTime: true };
  bLegacySyntax = false;
  sUpdateTimer: TimerId | null = null;
  mMessages?: MessagesByTarget;

  /** The paths to which controls have written, until the other bindings have heard of it. @internal */
  readonly _oEntered = new Set<string | undefined>();
  private _aRegistered: Binding[] = [];
  /** How often each binding has been removed. They are dropped in batches, so that destroying a long list is linear. */
  private readonly _oRemovals = new Map<Binding, number>();
  private _bExchangesMessages = false;

  /** The bindings that have listeners, oldest first. A copy, so it can be walked while bindings come and go. */
  get aBindings(): readonly Binding[] {
    this._dropRemoved();
    return [...this._aRegistered];
  }

  abstract getProperty(path?: string, context?: Context | null): unknown;

  abstract bindProperty(...args: PathArguments): PropertyBinding;

  /** Hook: reloads data that depends on the language, when that has changed. */
  _handleLocalizationChange?(): void;

  bindList(..._args: ListArguments): ListBinding {
    throw this._unsupported("list bindings");
  }

  bindTree(..._args: TreeArguments): TreeBinding {
    throw this._unsupported("tree bindings");
  }

  bindContext(..._args: PathArguments): ContextBinding {
    throw this._unsupported("context bindings");
  }

  /** Creates the context for a path. A model that must ask a service first answers only through the callback. */
  createBindingContext(
    _path: string,
    _context?: Context | null,
    _parameters?: BindingParameters,
    _callback?: ContextCallback,
    _reload?: boolean,
  ): Context | null | undefined {
    throw this._unsupported("binding contexts");
  }

  destroyBindingContext(_context?: Context): void {}

  isList(_path: string, _context?: Context | null): boolean | undefined {
    return false;
  }

  /**
   * Returns the object at a path. That is what `getProperty` returns, unless objects differ from their values (an
   * element and its text).
   */
  getObject(path?: string, context?: Context | null): unknown {
    return this.getProperty(path, context);
  }

  /**
   * Notes which record is at a path. The result tells whether the one at a path of this model, or of its successor, is the
   * same. In a service's model, the path names it.
   * @internal
   */
  _noteRecord(path: string): (model: Model, presentPath: string) => boolean {
    return (_model, presentPath) => presentPath === path;
  }

  /**
   * Notes which record is at a path. The result tells where it is later in this model or in its successor, if it is still
   * there. In a service's model, the path names it.
   * @internal
   */
  _holdRecord(path: string): (model: Model) => string | undefined {
    return () => path;
  }

  /**
   * Returns the contexts of the entries that the model holds for a list right now. Nothing is loaded, and no size limit
   * applies.
   * @internal
   */
  _getEntryContexts(path: string): Context[] {
    const resolved = this.resolve(path);
    return resolved ? this._getEntryPaths(resolved).map((entryPath) => this.getContext(entryPath)) : [];
  }

  /** @internal */
  protected _getEntryPaths(listPath: string): string[] {
    const list = this.getProperty(listPath);
    return isObject(list) ? Object.keys(list).map((key) => withTrailingSlash(listPath) + key) : [];
  }

  /** Returns the context of an absolute path; always the same object for the same path. */
  getContext(path: string): Context {
    if (!path.startsWith("/")) throw new Error(`Path ${path} must start with a / `);
    return (this.mContexts[path] ??= new Context(this, path));
  }

  /** Makes a path absolute. A relative path without a context has no answer. */
  resolve(path: string | undefined, context?: Context | null): string | undefined {
    if (typeof path !== "string") return path;
    let resolved = path;
    if (!path.startsWith("/")) {
      if (!context && !this.isLegacySyntax()) return undefined;
      const base = context ? context.getPath() : "/";
      resolved = base.endsWith("/") ? base + path : `${base}/${path}`;
    }
    return resolved !== "/" && resolved.endsWith("/") ? resolved.slice(0, -1) : resolved;
  }

  addBinding(binding: Binding): void {
    // Its messages may have been given up with those who used it before.
    if (this._bExchangesMessages) this._registerWithMessageManager();
    if (this._oRemovals.has(binding)) this._dropRemoved();
    this._aRegistered.push(binding);
  }

  removeBinding(binding: Binding): void {
    this._oRemovals.set(binding, (this._oRemovals.get(binding) ?? 0) + 1);
    if (this._oRemovals.size > this._aRegistered.length / 2) this._dropRemoved();
  }

  getDefaultBindingMode(): BindingMode {
    return this.sDefaultBindingMode;
  }

  /** Sets the mode of the bindings that name none. Throws if the model does not support it. */
  setDefaultBindingMode(mode: BindingMode): void {
    if (!this.isBindingModeSupported(mode)) throw new Error(`Binding mode ${mode} is not supported by this model.`);
    this.sDefaultBindingMode = mode;
  }

  isBindingModeSupported(mode: BindingMode): boolean {
    return this.mSupportedBindingModes[mode] === true;
  }

  /** Sets whether a relative path without a context starts at the root. */
  setLegacySyntax(legacy: boolean): void {
    this.bLegacySyntax = legacy;
  }

  isLegacySyntax(): boolean {
    return this.bLegacySyntax;
  }

  /** Sets how many entries a list or tree binding hands out when it is asked for no particular number. */
  setSizeLimit(limit: number): void {
    this.iSizeLimit = limit;
  }

  getMetaModel(): Model | undefined {
    return undefined;
  }

  override getInterface(): this {
    return this;
  }

  /** Checks all bindings. With `force` they all fire, and the model gives up its messages. */
  refresh(force?: boolean): void {
    this.checkUpdate(force);
    if (force) this.fireMessageChange({ oldMessages: this.mMessages });
  }

  /** Lets every binding look for a change. The `async` requests of one task add up to one check, in a later task. */
  checkUpdate(force?: boolean, async?: boolean): void {
    if (async) {
      this.sUpdateTimer ??= delayedCall(0, this, () => this.checkUpdate(force));
      return;
    }
    this._cancelDeferredCheck();
    for (const binding of this.aBindings) binding.checkUpdate(force);
    this._oEntered.clear();
  }

  override setMessages(messages?: MessagesByTarget): void {
    this.mMessages = messages ?? {};
    this.checkMessages();
  }

  getMessagesByPath(path: string): Message[] | undefined {
    return this.mMessages && getOwn(this.mMessages, path);
  }

  override checkMessages(): void {
    for (const binding of this.aBindings) binding.checkMessages();
  }

  attachParseError(...args: AttachArguments<RequestParameters>): this {
    return this.attachEvent(M_EVENTS.ParseError, ...args);
  }

  detachParseError(handler: Handler<RequestParameters>, listener?: object): this {
    return this.detachEvent(M_EVENTS.ParseError, handler, listener);
  }

  fireParseError(parameters?: RequestParameters): this {
    return this.fireEvent(M_EVENTS.ParseError, parameters);
  }

  attachRequestFailed(...args: AttachArguments<RequestParameters>): this {
    return this.attachEvent(M_EVENTS.RequestFailed, ...args);
  }

  detachRequestFailed(handler: Handler<RequestParameters>, listener?: object): this {
    return this.detachEvent(M_EVENTS.RequestFailed, handler, listener);
  }

  fireRequestFailed(parameters?: RequestParameters): this {
    return this.fireEvent(M_EVENTS.RequestFailed, parameters);
  }

  attachRequestSent(...args: AttachArguments<RequestParameters>): this {
    return this.attachEvent(M_EVENTS.RequestSent, ...args);
  }

  detachRequestSent(handler: Handler<RequestParameters>, listener?: object): this {
    return this.detachEvent(M_EVENTS.RequestSent, handler, listener);
  }

  fireRequestSent(parameters?: RequestParameters): this {
    return this.fireEvent(M_EVENTS.RequestSent, parameters);
  }

  attachRequestCompleted(...args: AttachArguments<RequestParameters>): this {
    return this.attachEvent(M_EVENTS.RequestCompleted, ...args);
  }

  detachRequestCompleted(handler: Handler<RequestParameters>, listener?: object): this {
    return this.detachEvent(M_EVENTS.RequestCompleted, handler, listener);
  }

  fireRequestCompleted(parameters?: RequestParameters): this {
    return this.fireEvent(M_EVENTS.RequestCompleted, parameters);
  }

  /** Runs a step as soon as all that was asked of the model's service is answered, which may be at once. @internal */
  _whenAnswered(step: () => void): void {
    step();
  }

  override destroy(): void {
    if (this._bExchangesMessages) getCore().getMessageManager().unregisterMessageProcessor(this);
    super.destroy();
    this.oData = {};
    this.mContexts = {};
    this._aRegistered = [];
    this._oRemovals.clear();
    this._cancelDeferredCheck();
    this.bDestroyed = true;
  }

  /**
   * Joins the core's message handling until the model is destroyed. A model calls this once it has a message parser.
   * @internal
   */
  protected _registerWithMessageManager(): void {
    getCore().getMessageManager().registerMessageProcessor(this);
    this._bExchangesMessages = true;
  }

  /** @internal */
  protected _cancelDeferredCheck(): void {
    clearDelayedCall(this.sUpdateTimer);
    this.sUpdateTimer = null;
  }

  private _dropRemoved(): void {
    const removals = this._oRemovals;
    if (removals.size === 0) return;
    this._aRegistered = this._aRegistered.filter((binding) => {
      const count = removals.get(binding);
      if (count) removals.set(binding, count - 1);
      return !count;
    });
    removals.clear();
  }

  private _unsupported(feature: string): Error {
    return new Error(`${this.getMetadata().getName()} offers no ${feature}`);
  }
}
