/*
 * Wraps the browser's web socket and passes its four events on through the event provider. The
 * constructor checks its arguments, completes the URL and opens the connection at once. Sending
 * and closing both go through `_whenOpen`, which acts immediately, defers to the open event, or
 * reports that it is too late. The connection state is not stored here but read from the browser's
 * object each time.
 */
import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider, { type AttachArguments, type EventHandler } from "../../base/EventProvider";
import Device from "../../kit/Device";
import { log } from "../../kit/log";
import ReadyState from "./ReadyState";

export type CloseParameters = Pick<CloseEvent, "code" | "reason" | "wasClean">;
export type MessageParameters = Pick<MessageEvent<unknown>, "data">;

const M_EVENTS = { Open: "open", Close: "close", Error: "error", Message: "message" } as const;
const NORMAL_CLOSURE = 1000;

/** One web socket connection. What is sent or closed while it is being opened waits until it is open. It never reconnects. */
@published
export default class WebSocket extends declareClass(EventProvider, "qel.ui.core.ws.WebSocket", {
  publicMethods: ["send", "close", "getReadyState", "getProtocol"],
}) {
  static readonly M_EVENTS = M_EVENTS;

  /**
   * Set by `_openConnection` during construction. The type needs `globalThis` because this class
   * hides the browser's class of the same name.
   */
  private _oWs!: globalThis.WebSocket;

  /** Opens a connection. The URL may be relative to the page. */
  constructor(url: string, protocols?: string | string[]) {
    super();
    if (!Device.support.websocket) throw new Error("Browser does not support WebSockets.");
    if (typeof url !== "string") throw new Error("sUrl must be a string.");
    if (protocols !== undefined && typeof protocols !== "string" && !Array.isArray(protocols)) {
      throw new Error("aProtocols must be a string, array of strings or undefined.");
    }
    this._openConnection(url, protocols);
  }

  override getInterface(): this {
    return this;
  }

  getReadyState(): number {
    return this._oWs.readyState;
  }

  /** Returns the sub-protocol that the server has selected. */
  getProtocol(): string {
    // The browser gives an empty string until the connection is open, or if no sub-protocol was
    // selected.
    return this._oWs.protocol;
  }

  /** Sends a text, waiting for the connection to open if need be. Only logs a warning once it is closing or closed. */
  send(message: string): this {
    if (!this._whenOpen(() => this._oWs.send(message))) {
      // The message is dropped, not kept for later, and its full text goes into the log.
      log.warning(`Unable to send WebSocket message. Connection is already closed or closing. message: ${message}`);
    }
    return this;
  }

  /** Closes the connection. The code is 1000 (the default) or from 3000 to 4999. */
  close(reason?: string): this;
  close(code?: number, reason?: string): this;
  close(first?: number | string, second?: string): this {
    // A single string is the reason: `close("bye")` gives code 1000 and "bye", and `close()` gives
    // 1000 and an empty reason. The browser throws for a code outside the permitted ones, which
    // for a deferred call happens only when the connection opens.
    const [code = NORMAL_CLOSURE, reason = ""] = typeof first === "string" ? [undefined, first] : [first, second];
    if (!this._whenOpen(() => this._oWs.close(code, reason))) {
      // Only closing and closed are possible here, since `_whenOpen` accepts the other two states.
      const state = this.getReadyState() === ReadyState.CLOSED ? "closed" : "closing";
      log.warning(`Unable to close WebSocket connection. Connection is already ${state}.`);
    }
    return this;
  }

  /**
   * The browser reports the opening asynchronously, so a handler attached right after construction
   * does not miss it.
   */
  attachOpen(...args: AttachArguments<Event<object, this>>): this {
    return this.attachEvent(M_EVENTS.Open, ...args);
  }

  detachOpen(handler: EventHandler<never>, listener?: object): this {
    return this.detachEvent(M_EVENTS.Open, handler, listener);
  }

  /**
   * Also triggers the calls that `_whenOpen` has deferred, because they wait for this event.
   */
  protected fireOpen(parameters?: object): this {
    return this.fireEvent(M_EVENTS.Open, parameters);
  }

  attachClose(...args: AttachArguments<Event<CloseParameters, this>>): this {
    return this.attachEvent(M_EVENTS.Close, ...args);
  }

  detachClose(handler: EventHandler<never>, listener?: object): this {
    return this.detachEvent(M_EVENTS.Close, handler, listener);
  }

  protected fireClose(parameters?: CloseParameters): this {
    return this.fireEvent(M_EVENTS.Close, parameters);
  }

  attachError(...args: AttachArguments<Event<object, this>>): this {
    return this.attachEvent(M_EVENTS.Error, ...args);
  }

  detachError(handler: EventHandler<never>, listener?: object): this {
    return this.detachEvent(M_EVENTS.Error, handler, listener);
  }

  protected fireError(parameters?: object): this {
    return this.fireEvent(M_EVENTS.Error, parameters);
  }

  attachMessage(...args: AttachArguments<Event<MessageParameters, this>>): this {
    return this.attachEvent(M_EVENTS.Message, ...args);
  }

  detachMessage(handler: EventHandler<never>, listener?: object): this {
    return this.detachEvent(M_EVENTS.Message, handler, listener);
  }

  protected fireMessage(parameters?: MessageParameters): this {
    return this.fireEvent(M_EVENTS.Message, parameters);
  }

  /** Calls `act` now, or once the connection is open. Returns false if the connection is closing or closed. */
  private _whenOpen(act: () => void): boolean {
    const state = this.getReadyState();
    if (state === ReadyState.OPEN) act();
    else if (state === ReadyState.CONNECTING) this.attachEventOnce(M_EVENTS.Open, act);
    // Uses the state from before the action. Closing an open connection changes the state, but the
    // call was still accepted and must return true.
    return state === ReadyState.OPEN || state === ReadyState.CONNECTING;
  }

  private _resolveFullUrl(url: string): string {
    if (/^wss?:\/\//.test(url)) return url;
    const { protocol, host, pathname } = location;
    // On a page at `/app/index.html`, `chat` becomes `/app/chat`, whereas `/chat` starts at the
    // root of the host. The scheme follows the page: `wss` for https, otherwise `ws`.
    const folder = url.startsWith("/") ? "" : `${pathname.slice(0, pathname.lastIndexOf("/"))}/`;
    return `${protocol === "https:" ? "wss" : "ws"}://${host}${folder}${url}`;
  }

  private _openConnection(url: string, protocols?: string | string[]): void {
    const fullUrl = this._resolveFullUrl(url);
    // An empty string or array counts as no protocol. `window` is needed, as the bare name would
    // mean this class.
    this._oWs = protocols?.length ? new window.WebSocket(fullUrl, protocols) : new window.WebSocket(fullUrl);
    // The handlers are attached in the same turn that creates the socket, before the browser can
    // deliver an event.
    this._oWs.onopen = () => this._onopen();
    this._oWs.onclose = (event) => this._onclose(event);
    this._oWs.onmessage = (event) => this._onmessage(event);
    this._oWs.onerror = () => this._onerror();
  }

  private _onopen(): void {
    this.fireOpen();
  }

  /**
   * Picks the three values by name, since a native event holds them as inherited getters that
   * spreading would not copy.
   */
  private _onclose({ code, reason, wasClean }: CloseParameters): void {
    this.fireClose({ code, reason, wasClean });
  }

  private _onmessage({ data }: MessageParameters): void {
    this.fireMessage({ data });
  }

  /**
   * The browser's error event carries no cause, so nothing is passed on. The close event that
   * follows a failed connection has the code.
   */
  private _onerror(): void {
    this.fireError();
  }
}
