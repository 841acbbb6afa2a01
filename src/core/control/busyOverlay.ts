import { log } from "../../kit/log";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { $ } from "../../platform/dom";
import { swallow } from "../../platform/gestures/dispatch";
import type Control from "../Control";

const CYCLE_MS = 1200;
const STEP_MS = 150;
const BOX_COUNT = 3;
const BOX = '<div class="qelUiLocalBusyIndicatorBox"></div>';

export const BUSY_ANIMATION = `<div class="qelUiLocalBusyIndicatorAnimation">${BOX.repeat(BOX_COUNT)}</div>`;

const VOID_TAGS = /^(?:area|base|br|col|embed|hr|img|input|keygen|link|menuitem|meta|param|source|track|wbr)$/;
/** "focusout" passes, since a field commits on it what was typed before the control became busy. */
const BLOCKED_EVENTS = "focusin keydown keypress keyup mousedown touchstart mouseup touchend click";
const BLOCKED_GESTURES = `${BLOCKED_EVENTS} tap swipeleft swiperight`;

/** The local busy indicator of one control: covers a node and keeps the user's input away from it. */
export class BusyOverlay {
  /** The one pending timer: first the delay, then the next step of the animation. */
  private _iTimer?: TimerId;
  /** Each entry takes back one change to the page. */
  private _aUndoSteps: (() => void)[] = [];

  constructor(private readonly _oControl: Control) {}

  /** Shows a new overlay at once, since the control's rendering has taken the former one with it. */
  onAfterRendering(): void {
    this.show();
  }

  showAfter(delay: number): void {
    if (delay > 0) this._iTimer = delayedCall(delay, this, "show");
    else this.show();
  }

  show(): void {
    this.hide();
    const node = this._oControl.getDomRef(this._oControl._sBusySection);
    if (!node) return;
    if (VOID_TAGS.test(node.localName)) {
      log.warning(`Busy Indicator cannot be placed in elements with tag ${node.localName}`);
      return;
    }

    const overlay = createOverlay(`${this._oControl.getId()}-busyIndicator`);
    this._aUndoSteps = [cover(node, overlay), leaveTabChain(node, overlay), swallowInput(node, overlay)];
    this._animate(Array.from(overlay.querySelectorAll(".qelUiLocalBusyIndicatorBox")), 0, CYCLE_MS + STEP_MS);
  }

  stopTimer(): void {
    clearDelayedCall(this._iTimer);
  }

  hide(): void {
    this.stopTimer();
    for (const undo of this._aUndoSteps.splice(0)) undo();
  }

  /** Lights the boxes one after the other; the step after the last box lights none and waits for the next cycle. */
  private _animate(boxes: Element[], step: number, delay: number): void {
    this._iTimer = delayedCall(delay, this, () => {
      boxes.forEach((box, index) => box.classList.toggle("active", index === step));
      if (step < BOX_COUNT) this._animate(boxes, step + 1, STEP_MS);
      else this._animate(boxes, 0, CYCLE_MS - BOX_COUNT * STEP_MS);
    });
  }
}

function createOverlay(id: string): HTMLElement {
  const overlay = document.createElement("div");
  overlay.id = id;
  overlay.className = "qelUiLocalBusyIndicator";
  overlay.innerHTML = BUSY_ANIMATION;
  return overlay;
}

function cover(node: HTMLElement, overlay: HTMLElement): () => void {
  const isStatic = getComputedStyle(node).position === "static";
  const { position } = node.style;
  if (isStatic) node.style.position = "relative";
  node.classList.add("qelUiLocalBusy");
  node.append(overlay);

  return () => {
    overlay.remove();
    node.classList.remove("qelUiLocalBusy");
    if (isStatic) node.style.position = position;
  };
}

/** The nodes that are kept out of the tab chain: their own tab index, and the busy nodes that keep them out. */
const heldStops = new WeakMap<HTMLElement, { tabIndex: string | null; holders: Set<HTMLElement> }>();

/** Takes the node and all inside it out of the tab chain, including what is rendered there later. */
function leaveTabChain(node: HTMLElement, overlay: HTMLElement): () => void {
  const stops = new Set<HTMLElement>();
  const observer = new MutationObserver(holdAll);

  function holdAll(): void {
    // A control that writes a part of itself again may have thrown the overlay out.
    if (overlay.parentNode !== node) node.append(overlay);
    for (const stop of stops) if (!node.contains(stop)) release(stop);
    for (const stop of [node, ...node.querySelectorAll<HTMLElement>("*")]) {
      if (stop === node || stop.tabIndex >= 0 || heldStops.has(stop)) hold(stop);
    }
    observer.takeRecords();
  }

  function hold(stop: HTMLElement): void {
    const held = heldStops.get(stop);
    const tabIndex = held && stop.tabIndex < 0 ? held.tabIndex : stop.getAttribute("tabindex");
    heldStops.set(stop, { tabIndex, holders: new Set(held?.holders).add(node) });
    stops.add(stop);
    if (stop.getAttribute("tabindex") !== "-1") stop.tabIndex = -1;
  }

  function release(stop: HTMLElement): void {
    const held = heldStops.get(stop);
    stops.delete(stop);
    if (!held?.holders.delete(node) || held.holders.size > 0) return;
    heldStops.delete(stop);
    $(stop).attr("tabindex", held.tabIndex);
  }

  holdAll();
  observer.observe(node, { subtree: true, childList: true, attributeFilter: ["tabindex"] });
  return () => {
    observer.disconnect();
    stops.forEach(release);
  };
}

/**
 * Keeps the user's input from the node. The browser's events are caught on their way down, before any listener inside
 * the node hears them. Those that the gesture layer makes only travel up, and only to listeners of element sets.
 */
function swallowInput(node: HTMLElement, overlay: HTMLElement): () => void {
  const listening = new AbortController();
  for (const type of BLOCKED_EVENTS.split(" ")) {
    node.addEventListener(type, swallow, { capture: true, passive: false, signal: listening.signal });
  }
  const covered = $([overlay, node]).on(BLOCKED_GESTURES, swallow);

  return () => {
    listening.abort();
    covered.off(BLOCKED_GESTURES, swallow);
  };
}
