import { declareClass, published } from "../base/classes";
import EventProvider from "../base/EventProvider";
import type Message from "./message/Message";
import { log } from "../kit/log";
import { equal } from "../kit/objects";
import { charToUpperCase } from "../kit/strings";
import ChangeReason from "./ChangeReason";
import type Context from "./Context";
import type { Handler } from "./events";
import type Model from "./Model";

/** Options of a binding; which ones count depends on the model. */
export type BindingParameters = Record<string, unknown>;

/** Handlers by event name, as a binding info carries them. */
export type BindingEvents = Record<string, (event: never) => void>;

export interface ChangeParameters {
  reason?: ChangeReason;
}

export interface DataParameters {
  data?: unknown;
}

export interface BindingMessageParameters {
  messages: Message[];
  /** "control" when the messages are about the bound control and not about the data. */
  messageSource?: "control";
}

/**
 * The live connection between one path of a model and one consumer. The model checks a binding only while somebody
 * listens to its "change" event, so detaching is all it takes to release one.
 */
@published
export default abstract class Binding extends declareClass(EventProvider, "qel.ui.model.Binding", {
  abstract: true,
  publicMethods: [
    "getPath",
    "getContext",
    "getModel",
    "attachChange",
    "detachChange",
    "refresh",
    "isInitial",
    "attachDataRequested",
    "detachDataRequested",
    "attachDataReceived",
    "detachDataReceived",
    "suspend",
    "resume",
  ],
}) {
  oModel: Model;
  sPath: string;
  bRelative: boolean;
  oContext?: Context | null;
  mParameters?: BindingParameters;
  vMessages?: Message[];
  bInitial = false;
  bSuspended = false;

  constructor(model: Model, path: string, context?: Context | null, parameters?: BindingParameters) {
    super();
    this.oModel = model;
    this.sPath = path;
    this.bRelative = !path.startsWith("/");
    this.oContext = context;
    this.mParameters = parameters;
  }

  /** Returns the path as it was bound, so possibly a relative one. */
  getPath(): string {
    return this.sPath;
  }

  getContext(): Context | null | undefined {
    return this.oContext;
  }

  getModel(): Model {
    return this.oModel;
  }

  getMessages(): Message[] | undefined {
    return this.vMessages;
  }

  /** Returns true until the binding has received its first data. */
  isInitial(): boolean {
    return this.bInitial;
  }

  isRelative(): boolean {
    return this.bRelative;
  }

  setContext(context?: Context | null): void {
    if (!this._adoptContext(context)) return;
    this._catchUpOnMessages();
    this._fireChange();
  }

  /** Returns whether the binding reads from the given model. */
  updateRequired(model: Model | null | undefined): boolean {
    return !!model && model === this.oModel;
  }

  /** Fires the first "change". A consumer calls it once, after attaching its handlers. */
  initialize(): this {
    this.checkUpdate(true);
    return this;
  }

  /** Looks for a change. Concrete bindings fire only when they find one, or when forced. */
  checkUpdate(_force?: boolean): void {
    if (!this.bSuspended) this._fireChange({ reason: ChangeReason.Change });
  }

  /** Fires "messageChange" when the model's messages for the bound path are not those last seen. */
  checkMessages(): void {
    const path = this.oModel.resolve(this.sPath, this.oContext);
    const messages = (path && this.oModel.getMessagesByPath(path)) || [];
    if (equal(messages, this.vMessages ?? [])) return;
    this.vMessages = [...messages];
    this._fireMessageChange({ messages: this.vMessages });
  }

  /**
   * Takes up the messages that the model had before the binding came to its present path.
   * @internal
   */
  _catchUpOnMessages(): void {
    if (this.oModel.mMessages && this.hasListeners("change")) this.checkMessages();
  }

  /** Brings the binding up to date. Bindings of a service read their data again. */
  refresh(force?: boolean): void {
    this.checkUpdate(force);
  }

  _refresh(): void {
    this.refresh();
  }

  suspend(): void {
    this.bSuspended = true;
  }

  resume(): void {
    this.bSuspended = false;
    this.checkUpdate();
  }

  attachChange(handler: Handler<ChangeParameters>, listener?: object): void {
    if (!this.hasListeners("change")) this._startObserving();
    this.attachEvent("change", handler, listener);
  }

  detachChange(handler: Handler<ChangeParameters>, listener?: object): void {
    this.detachEvent("change", handler, listener);
    if (!this.hasListeners("change")) this._stopObserving();
  }

  _fireChange(parameters?: ChangeParameters): void {
    this.fireEvent("change", parameters);
  }

  attachRefresh(handler: Handler<ChangeParameters>, listener?: object): void {
    this.attachEvent("refresh", handler, listener);
  }

  detachRefresh(handler: Handler<ChangeParameters>, listener?: object): void {
    this.detachEvent("refresh", handler, listener);
  }

  _fireRefresh(parameters?: ChangeParameters): void {
    this.fireEvent("refresh", parameters);
  }

  attachMessageChange(handler: Handler<BindingMessageParameters>, listener?: object): void {
    this.attachEvent("messageChange", handler, listener);
  }

  detachMessageChange(handler: Handler<BindingMessageParameters>, listener?: object): void {
    this.detachEvent("messageChange", handler, listener);
  }

  _fireMessageChange(parameters: BindingMessageParameters): void {
    this.fireEvent("messageChange", parameters);
  }

  attachDataRequested(handler: Handler<DataParameters>, listener?: object): void {
    this.attachEvent("dataRequested", handler, listener);
  }

  detachDataRequested(handler: Handler<DataParameters>, listener?: object): void {
    this.detachEvent("dataRequested", handler, listener);
  }

  fireDataRequested(parameters?: DataParameters): void {
    this.fireEvent("dataRequested", parameters);
  }

  attachDataReceived(handler: Handler<DataParameters>, listener?: object): void {
    this.attachEvent("dataReceived", handler, listener);
  }

  detachDataReceived(handler: Handler<DataParameters>, listener?: object): void {
    this.detachEvent("dataReceived", handler, listener);
  }

  fireDataReceived(parameters?: DataParameters): void {
    this.fireEvent("dataReceived", parameters);
  }

  attachEvents(events?: BindingEvents | null): this {
    if (events) this._forwardHandlers("attach", events);
    return this;
  }

  detachEvents(events?: BindingEvents | null): this {
    if (events) this._forwardHandlers("detach", events);
    return this;
  }

  override destroy(): void {
    this._stopObserving();
    super.destroy();
  }

  /** Stores the context and tells whether it is a new one. No context and null are the same. @internal */
  protected _adoptContext(context: Context | null | undefined): boolean {
    if ((context || null) === (this.oContext || null)) return false;
    this.oContext = context;
    return true;
  }

  /** Runs before the first "change" listener is attached. @internal */
  protected _startObserving(): void {
    this.oModel.addBinding(this);
  }

  /** Runs after the last "change" listener was detached. @internal */
  protected _stopObserving(): void {
    this.oModel.removeBinding(this);
  }

  private _forwardHandlers(verb: "attach" | "detach", events: BindingEvents): void {
    for (const [name, handler] of Object.entries(events)) {
      const method: unknown = Reflect.get(this, verb + charToUpperCase(name));
      if (typeof method === "function") method.call(this, handler);
      else log.warning(`${this.toString()} has no handler for event '${name}'`);
    }
  }
}
