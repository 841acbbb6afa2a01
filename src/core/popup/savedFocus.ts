import { getCore } from "../../kit/core";
import { domById, focus, owningControl } from "../../kit/dom";
import type { FocusInfo } from "../Element";
import { trace, traceSurroundings } from "../rendering/successor";

export interface SavedFocus {
  /** The id of the focused control, or else that of the focused node, which may be empty. */
  sFocusId: string;
  oFocusInfo: FocusInfo;
  /** The focused node, if it belongs to no control. */
  oFocusedElement?: HTMLElement;
  /** Finds the focused node of a control that has several, such as a header's title and its icon. */
  findNode?: () => HTMLElement | undefined;
  /** Finds what is nearest to the focused node, should that be gone, hidden or disabled. */
  findNearest?: () => HTMLElement | undefined;
}

/** Returns the focus node of the control with this id, or else the node with this id. */
export function focusNodeOf(id: string | null | undefined): HTMLElement | null {
  return getCore().byId(id)?.getFocusDomRef() ?? domById(id);
}

export function getCurrentFocusInfo(): SavedFocus | null {
  const core = getCore();
  const controlId = core.getCurrentFocusedControlId();
  const control = core.byId(controlId);

  try {
    const node = document.activeElement as HTMLElement | null;
    const findNearest = node ? traceSurroundings(node) : undefined;
    if (controlId) {
      const isInside = !!node && node !== control?.getFocusDomRef() && owningControl(node) === control;
      const oFocusInfo = control?.getFocusInfo() ?? {};
      return { sFocusId: controlId, oFocusInfo, findNode: isInside ? trace(node) : undefined, findNearest };
    }
    return node && { sFocusId: node.id, oFocusedElement: node, oFocusInfo: {}, findNearest };
  } catch {
    // Some browsers refuse the question while the page is loading.
    return null;
  }
}

/** Puts the focus back, or close to there. If that comes `unasked`, only the Tab key goes on from what is nearest. */
export function applyFocusInfo(saved: SavedFocus | null | undefined, unasked = false): void {
  if (!saved) return;
  const core = getCore();
  const control = core.byId(saved.sFocusId);
  const node = control && saved.findNode?.();
  const before = document.activeElement;
  if (node) focus(node);
  else if (control) control.applyFocusInfo(saved.oFocusInfo);
  else focus(domById(saved.sFocusId) ?? saved.oFocusedElement);
  const isBack = document.activeElement !== before || (before && owningControl(before)?.getId() === saved.sFocusId);
  if (isBack) return;
  const nearest = saved.findNearest?.();
  focus(nearest);
  if (!nearest || !unasked) return;
  nearest.blur();
  core.oFocusHandler?._forget(owningControl(nearest));
}

/** Takes the focus out of `root`, and reports that at once, so that a field in there commits its text now. */
export function dropFocusIn(root: HTMLElement | undefined): void {
  const node = document.activeElement as HTMLElement | null;
  if (!node || !root?.contains(node)) return;
  node.blur();
  getCore().oFocusHandler?.checkForLostFocus();
}
