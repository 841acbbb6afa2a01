import { declareClass, isA, type Optional, published } from "../base/classes";
import BaseObject from "../base/Object";
import { act } from "../kit/act";
import { getCore } from "../kit/core";
import { log } from "../kit/log";
import { delayedCall } from "../kit/timers";
import { $, createEvent, type DomEvent } from "../platform/dom";
import type Control from "./Control";
import type Core from "./Core";

/** Whole CSS pixels, borders and padding included. */
export interface Size {
  width: number;
  height: number;
}

export interface ResizeEvent extends DomEvent {
  size: Size;
  oldSize: Size;
  /** The registered control, or null if a DOM node was registered. */
  control: Control | null;
}

type Watched = HTMLElement | Control;
type ResizeCallback = (event: ResizeEvent) => unknown;

interface Listener {
  sId: string;
  oDomRef: HTMLElement | null;
  oControl: Control | null;
  fHandler: ResizeCallback;
  /** The size measured last. */
  iWidth: number;
  iHeight: number;
  /** Names the listener in the log. */
  dbg: string;
}

const logger = log.getLogger("qel.ui.core.ResizeHandler", log.Level.ERROR);

/**
 * Reports size changes of nodes and controls. It polls, but only while it has listeners and the user is active. A hidden node is
 * also checked as soon as it is shown, so that nobody sees what was laid out for no width.
 */
@published
export default class ResizeHandler extends declareClass(BaseObject, "qel.ui.core.ResizeHandler") {
  /** Set to go on polling while the user is inactive. */
  static _keepActive = false;

  /** The core's handler, from its initialisation on. */
  private static _oInstance?: ResizeHandler;

  /**
   * Returns the id for `deregister`, or null when there is nothing to watch or the core is not initialised yet. With
   * `lazily`, the first check only notes the size, which spares the browser a layout now.
   */
  static register(watched: Optional<Watched>, callback: ResizeCallback, lazily = false): string | null {
    return (watched && ResizeHandler._oInstance?.attachListener(watched, callback, lazily)) ?? null;
  }

  static deregister(id: Optional<string>): void {
    if (id) ResizeHandler._oInstance?.detachListener(id);
  }

  /** Removes the listeners that watch the control itself; those that watch its nodes stay. */
  static deregisterAllForControl(controlId: string): void {
    for (const id of ResizeHandler._oInstance?._mIdsByControl.get(controlId) ?? []) ResizeHandler.deregister(id);
  }

  private readonly _mListeners = new Map<string, Listener>();
  private readonly _mIdsByControl = new Map<string, Set<string>>();
  private bRegistered = false;
  private iIdCounter = 0;
  private readonly fDestroyHandler = () => this.destroy();
  private readonly _oCore: Core;

  constructor(core: Core) {
    super();
    this._oCore = core;
    ResizeHandler._oInstance = this;
    $(window).on("unload", this.fDestroyHandler);
    act.attachActivate(this._resumePolling, this);
  }

  /** A copy of the listeners, in the order of registration. */
  get aResizeListeners(): Listener[] {
    return [...this._mListeners.values()];
  }

  override destroy(): void {
    act.detachActivate(this._resumePolling, this);
    $(window).off("unload", this.fDestroyHandler);
    ResizeHandler._oInstance = undefined;
    this._mListeners.clear();
    this._mIdsByControl.clear();
    this._stopPolling();
  }

  attachListener(watched: Watched, callback: ResizeCallback, lazily = false): string {
    // This checks the others at once. The new one is to be checked later.
    this._startPolling();
    const id = `rs-${Date.now()}-${this.iIdCounter++}`;
    const listener = createListener(id, watched, callback, lazily);
    this._mListeners.set(id, listener);

    const controlId = listener.oControl?.getId();
    if (controlId)
      this._mIdsByControl.set(controlId, (this._mIdsByControl.get(controlId) ?? new Set<string>()).add(id));

    logger.debug(`registered ${listener.dbg}`);
    return id;
  }

  detachListener(id: string): void {
    const controlId = this._mListeners.get(id)?.oControl?.getId() ?? "";
    const ids = this._mIdsByControl.get(controlId);
    if (ids?.delete(id) && ids.size === 0) this._mIdsByControl.delete(controlId);

    if (this._mListeners.delete(id)) logger.debug(`deregistered ${id}`);
    if (this._mListeners.size === 0) this._stopPolling();
  }

  /**
   * Checks every listener's size once. One that a callback adds waits for the next tick; one that it removes is
   * skipped.
   */
  checkSizes(): void {
    for (const listener of this.aResizeListeners) {
      if (this._mListeners.has(listener.sId)) check(listener);
    }
    ResizeHandler._keepActive = ResizeHandler._keepActive === true;
    if (!act.isActive() && !ResizeHandler._keepActive) this._stopPolling();
  }

  private _resumePolling(): void {
    if (this._mListeners.size > 0) this._startPolling();
  }

  private _startPolling(): void {
    if (this.bRegistered) return;
    this.bRegistered = true;
    this._oCore.attachIntervalTimer(this.checkSizes, this);
  }

  private _stopPolling(): void {
    if (!this.bRegistered) return;
    this.bRegistered = false;
    this._oCore.detachIntervalTimer(this.checkSizes, this);
  }
}

/** Stands for a size that has yet to be measured. */
const UNKNOWN: Size = { width: -1, height: -1 };

function createListener(sId: string, watched: Watched, fHandler: ResizeCallback, lazily: boolean): Listener {
  const subject = isA(watched, "qel.ui.core.Control")
    ? { oDomRef: null, oControl: watched, dbg: `Control ${watched.getId()}` }
    : { oDomRef: watched, oControl: null, dbg: watched.id || watched.toString() };
  const { width, height } = lazily ? UNKNOWN : measure(subject.oControl?.getDomRef() ?? subject.oDomRef);
  return { sId, ...subject, fHandler, iWidth: width, iHeight: height };
}

const hiddenNodes = new ResizeObserver((entries) => {
  for (const { target } of entries) hiddenNodes.unobserve(target);
  // Within the observer, what the listeners change in turn would be reported as an error.
  delayedCall(0, null, () => getCore().oResizeHandler?.checkSizes());
});

function measure(node: HTMLElement | null): Size {
  const size = { width: node?.offsetWidth ?? 0, height: node?.offsetHeight ?? 0 };
  if (node && !size.width && !size.height) hiddenNodes.observe(node, { box: "border-box" });
  return size;
}

function check(listener: Listener): void {
  const { oControl: control, fHandler: callback } = listener;
  const node = control ? control.getDomRef() : listener.oDomRef;
  if (!node?.isConnected) return;

  const size = measure(node);
  const oldSize = { width: listener.iWidth, height: listener.iHeight };
  if (size.width === oldSize.width && size.height === oldSize.height) return;
  listener.iWidth = size.width;
  listener.iHeight = size.height;
  if (oldSize.width === UNKNOWN.width) return;

  if (logger.isLoggable()) {
    const change = `${oldSize.width}x${oldSize.height} -> ${size.width}x${size.height}`;
    logger.debug(`resize detected for '${listener.dbg}': ${change}`);
  }
  callback(createEvent("resize", { target: node, currentTarget: node, size, oldSize, control }));
}
