// Carries the focus across renderings. Nobody hears that the focused node has left the page, so no field commits and
// no popup closes. The focus returns as soon as its control is back, even if that takes another rendering.

import { findCore } from "../../kit/core";
import { delayedCall } from "../../kit/timers";
import type { ControlFocusInfo } from "../FocusHandler";
import type FocusHandler from "../FocusHandler";
import { acceptScrollingTo, expectScrollLoss, withoutScrolling } from "./keptScroll";
import { STATIC_AREA_ID } from "./preserveArea";
import { trace } from "./successor";

type Field = HTMLElement & Partial<Pick<HTMLInputElement, "selectionStart" | "selectionEnd" | "selectionDirection">>;

interface Kept {
  node: HTMLElement;
  find: () => Field | undefined;
  /** The snapshot of the node's control, or null if it belongs to no living control. */
  info: ControlFocusInfo | null;
  selection?: Parameters<HTMLInputElement["setSelectionRange"]>;
  /** Finds the popup around the node. */
  findPopup?: () => HTMLElement | undefined;
}

let kept: Kept | undefined;
/** How many calls of `holdingFocus` are running. */
let depth = 0;
/** The latest move of the focus from one node to another. */
let lastMove: { event: FocusEvent; findGoal: () => HTMLElement | undefined } | undefined;
/** Lies in the kept node. The browser puts it elsewhere as soon as that node leaves the page, even if it comes back. */
const marker = new Range();
/** The blur events that were held back during the running work. */
let silenced: FocusEvent[] = [];

export const isUnfocused = (): boolean => !document.activeElement || document.activeElement === document.body;

function onLoss(event: FocusEvent): void {
  const { target, relatedTarget } = event;
  if (relatedTarget instanceof HTMLElement) lastMove = { event, findGoal: trace(relatedTarget) };
  else if (depth > 0 && target === kept?.node) {
    event.stopImmediatePropagation();
    silenced.push(event);
  }
}

addEventListener("blur", onLoss, true);
addEventListener("focusout", onLoss, true);

/** Runs `work`, which may remove or move the focused node. `restoreFocus` gives the focus back afterwards. */
export function holdingFocus(work: () => void): void {
  // While the field in which somebody types is out of the page, a hook may focus a button. The field still gets it back.
  if (!isUnfocused() && (depth === 0 || kept?.node.isConnected !== false)) kept = noteFocus();
  depth++;
  try {
    work();
  } finally {
    if (--depth === 0) endHolding();
  }
}

function endHolding(): void {
  const [held, blurs] = [kept, silenced];
  silenced = [];
  if (!held) return;
  if (document.activeElement === held.node) {
    kept = undefined;
  } else if (blurs.length > 0 && marker.startContainer === held.node) {
    // The node has stayed where it was, so a hook has blurred it on purpose, say to close an on-screen keyboard.
    kept = undefined;
    for (const event of blurs) held.node.dispatchEvent(new FocusEvent(event.type, event));
  } else {
    giveUpLater(held);
  }
}

/** Returns whether a rendering is running. Only the outermost one restores the focus. */
export const isHoldingFocus = (): boolean => depth > 0;

/** Tells an after-rendering hook whether the focus has stayed inside `root`, or is about to return there. */
export function focusReturnsTo(root: Element | null): boolean {
  return root?.contains(kept?.find() ?? null) ?? false;
}

/** Returns the node that the focus is just moving to, as during a commit on blur, or else the focused one. */
function findFocusGoal(): Element | null {
  const isMoving = lastMove && lastMove.event.eventPhase !== Event.NONE;
  return (isMoving && lastMove?.findGoal()) || document.activeElement;
}

/** Returns the node at which the user's keys arrive, or will arrive after a move of the focus or a rendering. */
export function findUsersFocus(): HTMLElement | undefined {
  const node = isUnfocused() && kept ? kept.node : findFocusGoal();
  return node instanceof HTMLElement ? node : undefined;
}

/** Keeps the focus from the place of a control that has gone for good, where a deleted row's successor may be by now. */
export function forgetFocus(control: unknown): void {
  findCore()?.oFocusHandler?._forget(control);
  if (kept && kept.info?.control === control) kept = { ...kept, find: () => undefined, info: null };
}

/** Lets an after-rendering hook focus a node in place of the one to which the focus would return. Nothing is scrolled by that. */
export function redirectFocus(node: HTMLElement | null): void {
  kept = undefined;
  withoutScrolling(node, () => node?.focus({ preventScroll: true }));
}

function noteFocus(): Kept {
  const node = document.activeElement as Field;
  const { selectionStart: start, selectionEnd: end = null, selectionDirection: direction } = node;
  const popup = node.closest<HTMLElement>(`#${STATIC_AREA_ID} > *`);
  marker.selectNodeContents(node);
  return {
    node,
    find: trace(node),
    info: findCore()?.oFocusHandler?.getControlFocusInfo() ?? null,
    selection: typeof start === "number" ? [start, end, direction ?? undefined] : undefined,
    findPopup: popup ? trace(popup) : undefined,
  };
}

/** Gives the focus back at the end of the outermost rendering. `focusedBefore` had it before the markup was put in. */
export function restoreFocus(handler: FocusHandler, focusedBefore: Element | null): void {
  const claimant = isUnfocused() || document.activeElement === focusedBefore ? null : document.activeElement;
  if (kept) giveBack(handler, kept);
  else if (isUnfocused()) handler.restoreFocus();
  if (isUnfocused()) finishMove();

  // A hook has focused another node, say an invalid field, and so scrolled to it. That counts only if the focus stays.
  if (claimant === document.activeElement) acceptScrollingTo(claimant);
  else if (claimant) expectScrollLoss();
}

/**
 * Completes a move of the focus. When somebody tabs to the next field, and the first one's `change` renders the form, the
 * browser gives up, since the field that it was moving to is gone.
 */
function finishMove(): void {
  if (!lastMove || lastMove.event.eventPhase === Event.NONE) return;
  const goal = lastMove.findGoal();
  if (goal !== lastMove.event.relatedTarget) goal?.focus();
}

/** Lets the control that had the focus take it back, then restores the inner node and the caret if it has not. */
function giveBack(handler: FocusHandler, lost: Kept): void {
  const claimant = document.activeElement;
  handler.restoreFocus(lost.info);

  const node = lost.find();
  const { activeElement } = document;
  const control = lost.info?.control;
  const hasOnlyReachedControl =
    activeElement !== claimant &&
    (activeElement === control?.getFocusDomRef() || activeElement === control?.getDomRef()) &&
    lost.node !== lost.info?.focusref &&
    lost.node.id !== lost.info?.id;
  const isSameOwner = lost.node.isConnected || (lost.info && !lost.info.control.bIsDestroyed);
  if (isSameOwner && (isUnfocused() || hasOnlyReachedControl)) node?.focus({ preventScroll: true });

  if (lost.selection && node === document.activeElement && node.selectionStart != null) {
    (node as HTMLInputElement).setSelectionRange(...lost.selection);
  }
  if (!isUnfocused()) kept = undefined;
}

/** Waits until no rendering could bring the control back, then reports the focus as lost and focuses its popup. */
function giveUpLater(lost: Kept): void {
  delayedCall(0, null, () => {
    if (kept !== lost) return;
    const core = findCore();
    if (core?._sRerenderTimer !== undefined) return giveUpLater(lost);
    kept = undefined;
    if (!isUnfocused()) return;
    core?.oFocusHandler?.onblurEvent(lost.info?.id ?? null);
    lost.findPopup?.()?.focus({ preventScroll: true });
  });
}
