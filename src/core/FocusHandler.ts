import { declareClass, published } from "../base/classes";
import BaseObject from "../base/Object";
import Device from "../kit/Device";
import { log } from "../kit/log";
import { delayedCall } from "../kit/timers";
import { $, createEvent, type DomEvent } from "../platform/dom";
import type Core from "./Core";
import type Element from "./Element";
import type { FocusInfo } from "./Element";
import { withoutScrolling } from "./rendering/keptScroll";
import type UIArea from "./UIArea";

/** A snapshot of the focus in one control. */
export interface ControlFocusInfo {
  id: string;
  control: Element;
  info: FocusInfo;
  /** The control's class name. */
  type: string;
  focusref: HTMLElement | null;
}

type ControlId = string | null;

/** What `onqelfocusleave` receives. The related control is the one that got the focus, if any did. */
export interface FocusLeaveEvent extends DomEvent {
  relatedControlId?: ControlId;
  relatedControlFocusInfo?: FocusInfo | null;
}

const FOCUS_TYPES = new Set(["focus", "focusin", "activate"]);
const logger = log.getLogger("qel.ui.core.FocusHandler");

/** Follows which control has the focus, sends `qelfocusleave` to the one that loses it, and restores it after renderings. */
@published
export default class FocusHandler extends declareClass(BaseObject, "qel.ui.core.FocusHandler") {
  private oCore: Core | null;
  /** The control that has the focus. */
  private oCurrent: ControlId = null;
  /** The control that has lost the focus and has not been told yet. */
  private oLast: ControlId = null;
  private aEventQueue: { type: "focus" | "blur"; controlId: ControlId }[] = [];
  private oLastFocusedControlInfo: ControlFocusInfo | null = null;
  private readonly _fnStopListening: () => void;
  private readonly fEventHandler = (event: FocusChange) => this.onEvent(event);
  private readonly fDestroyHandler = () => this.destroy();

  constructor(root: HTMLElement, core: Core) {
    super();
    this.oCore = core;
    const listen = Device.browser.internet_explorer || !root.addEventListener ? listenToActivation : listenToFocus;
    this._fnStopListening = listen(root, this.fEventHandler);
    logger.debug(`FocusHandler setup on Root ${describe(root)}`);
    $(window).on("unload", this.fDestroyHandler);
  }

  override destroy(): void {
    this._fnStopListening();
    $(window).off("unload", this.fDestroyHandler);
    this.oCore = null;
  }

  getCurrentFocusedControlId(): ControlId {
    try {
      return this._byId(findOwnerId(document.activeElement))?.getId() ?? null;
    } catch {
      return null;
    }
  }

  /** Returns the snapshot of the given control, by default of the focused one. */
  getControlFocusInfo(id?: ControlId): ControlFocusInfo | null {
    const control = this._byId(id || this.getCurrentFocusedControlId());
    if (!control) return null;
    return {
      id: control.getId(),
      control,
      info: control.getFocusInfo(),
      type: control.getMetadata().getName(),
      focusref: control.getFocusDomRef(),
    };
  }

  /**
   * Gives the focus back to the snapshot's control if its DOM has been replaced, and scrolls nothing.
   * Without a snapshot this serves only a new control that has taken the id of the one focused last.
   */
  restoreFocus(given?: ControlFocusInfo | null): void {
    const snapshot = given ?? this.oLastFocusedControlInfo;
    if (!snapshot) return;

    const control = this._byId(snapshot.id);
    if (!control || !hasNewDom(control, snapshot) || (!given && control === snapshot.control)) {
      logger.debug(`Apply focus info of control ${snapshot.id} not possible`);
      return;
    }
    snapshot.control = control;
    this.oLastFocusedControlInfo = snapshot;
    logger.debug(`Apply focus info of control ${snapshot.id}`);
    withoutScrolling(control.getFocusDomRef(), () => control.applyFocusInfo(snapshot.info));
  }

  /** Keeps the focus from returning to whatever gets the id of a control that has gone for good. @internal */
  _forget(control: unknown): void {
    if (this.oLastFocusedControlInfo?.control === control) this.oLastFocusedControlInfo = null;
  }

  /** Queues a focus or blur event, so that a handler which moves the focus does not nest one change in another. */
  onEvent({ type, target }: FocusChange): void {
    if (logger.isLoggable()) logger.debug(`Event ${type} reached Focus Handler (target: ${describe(target)})`);
    const isFocus = FOCUS_TYPES.has(type);
    // The user has left the control, and not just the window. Whatever gets its id later is not what had the focus.
    if (!isFocus && target !== document.activeElement) this.oLastFocusedControlInfo = null;
    this.aEventQueue.push({ type: isFocus ? "focus" : "blur", controlId: findOwnerId(target) });
    if (this.aEventQueue.length === 1) this.processEvent();
  }

  processEvent(): void {
    const event = this.aEventQueue.at(0);
    if (!event) return;
    try {
      if (event.type === "focus") this.onfocusEvent(event.controlId);
      else this.onblurEvent(event.controlId);
    } finally {
      this.aEventQueue.shift();
      this.processEvent();
    }
  }

  onfocusEvent(id: ControlId): void {
    if (this._byId(id)) {
      this.oLastFocusedControlInfo = this.getControlFocusInfo(id);
      logger.debug(`Store focus info of control ${id}`);
    }
    this.oCurrent = id;
    this._reportFocusLeave(id);
  }

  onblurEvent(id: ControlId): void {
    if (!this.oCurrent) return;
    // The user has left it, so the focus does not return to whatever gets its id. One that was destroyed had it to the last.
    this._forget(this._byId(id));
    this.oLast = id;
    this.oCurrent = null;
    delayedCall(0, this, "checkForLostFocus");
  }

  checkForLostFocus(): void {
    if (this.oCurrent) this.oLast = null;
    else this._reportFocusLeave(null);
  }

  private _reportFocusLeave(relatedId: ControlId): void {
    const control = this._byId(this.oLast);
    const target = control?.getDomRef();
    this.oLast = null;
    if (!control || !target) return;

    const related = this._byId(relatedId);
    const event = createEvent("qelfocusleave", {
      target,
      srcControl: control,
      relatedControlId: related?.getId() ?? null,
      relatedControlFocusInfo: related?.getFocusInfo() ?? null,
    });
    this._findUIArea(control)?._handleEvent(event);
  }

  /**
   * Returns the control's UI area, or the static one for a popup's content that stands there without belonging to any.
   */
  private _findUIArea(control: Element): UIArea | undefined {
    const area = control.getUIArea();
    if (area || !this.oCore) return area ?? undefined;
    const staticNode = this.oCore.getStaticAreaRef();
    return staticNode.contains(control.getDomRef()) ? this.oCore.getUIArea(staticNode.id) : undefined;
  }

  private _byId(id: ControlId): Element | undefined {
    return id ? this.oCore?.byId(id) : undefined;
  }
}

type FocusChange = Pick<Event, "type" | "target">;

/** Listens to focus and blur on their way down, since they do not bubble. */
function listenToFocus(root: HTMLElement, listener: (event: FocusChange) => void): () => void {
  const types = ["focus", "blur"];
  for (const type of types) root.addEventListener(type, listener, true);
  return () => types.forEach((type) => root.removeEventListener(type, listener, true));
}

/** Listens to activation, which Internet Explorer reports at once, unlike focus changes. */
function listenToActivation(root: HTMLElement, listener: (event: FocusChange) => void): () => void {
  $(root).on("activate deactivate", listener);
  return () => $(root).off("activate deactivate", listener);
}

function hasNewDom(control: Element, { info, type, focusref }: ControlFocusInfo): boolean {
  const node = control.getFocusDomRef();
  return Boolean(info && node) && control.getMetadata().getName() === type && node !== focusref;
}

function findOwnerId(target: EventTarget | null): ControlId {
  return (target instanceof globalThis.Element && target.closest("[data-qel-ui]")?.id) || null;
}

function describe(target: EventTarget | null): string {
  return target instanceof globalThis.Element ? `${target.localName} ${target.id}`.trim() : "none";
}
