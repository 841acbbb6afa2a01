import { hasOpenPicker } from "../../base/managed/atWork";
import type { Group } from "../../base/ManagedObject";
import { load } from "../../kit/load";
import { charToUpperCase } from "../../kit/strings";
import { clearDelayedCall, delayedCall } from "../../kit/timers";
import { hideBoundSelection } from "./boundSelection";
import { showChange } from "./changedRows";
import type ListItemBase from "./items/ListItemBase";
import { isUserIn } from "./keyboard";
import type { default as ListBase, GrowingInfo } from "./ListBase";
import { RequestWatch } from "./requestWatch";
import { noteFocusedRow } from "./rowGap";

const requestWatches = new WeakMap<ListBase, RequestWatch>();

/** Forgets whatever belonged to the entries of the former binding or context. Those entries stay as they are. */
export function reset(list: ListBase): void {
  list._bUpdating = list._bReceivingData = false;
  hideBoundSelection(list);
  // A choice that is under way in a popup goes on in a new model.
  if (!hasOpenPicker(list)) list.removeSelections(true);
  list._hideBusyIndicator();
  list._oGrowingDelegate?.reset();
  if (list._oItemNavigation) list._oItemNavigation.iFocusedIndex = -1;
  // The rows may stay as they are, with the user in one of them.
  list._bItemNavigationInvalidated = true;
}

export function release(list: ListBase): void {
  list._bReceivingData = false;
  clearDelayedCall(list._sBusyTimer);
  requestWatches.get(list)?.release();
  list._oGrowingDelegate?.destroy();
  list._oGrowingDelegate = null;
}

/** Replaces the items of a list that is not growing. Starts an update cycle, unless a request has begun one. */
export function rebuildItems(list: ListBase, reason?: string): void {
  if (list._bReceivingData) list._bReceivingData = false;
  else list._updateStarted(reason);

  noteFocusedRow(list);
  // The cycle ends with a rendering, also when the items stay as they are.
  if (!showChange(list, () => list.updateAggregation("items"))) list.invalidate();
}

export function requestItems(list: ListBase, reason?: string): void {
  if (!list._bReceivingData) {
    list._updateStarted(reason);
    list._bReceivingData = true;
  }
  list.refreshAggregation("items");
}

/** Ends the update cycle when the binding's requests end without a change event, as aborted and some failed ones do. */
export function watchRequests(list: ListBase): void {
  const watch = requestWatches.get(list) ?? new RequestWatch(() => stopWaiting(list));
  requestWatches.set(list, watch);
  watch.follow(list.getBinding("items"));
}

function stopWaiting(list: ListBase): void {
  if (list._oGrowingDelegate) {
    list._oGrowingDelegate.stopWaiting();
  } else if (list._bReceivingData) {
    list._bReceivingData = false;
    list._updateFinished();
  }
}

function countItems(list: ListBase): GrowingInfo {
  return { actual: list._peekAggregation("items").length, total: list.getMaxItemsCount() };
}

export function announceStart(list: ListBase, reason?: string, info = countItems(list)): void {
  list._sUpdateReason = charToUpperCase(reason || "Refresh");
  list.fireUpdateStarted({ reason: list._sUpdateReason, ...info });
}

export function announceEnd(list: ListBase, info = countItems(list)): void {
  if (list.bIsDestroyed) return;
  list._startItemNavigation(true);
  list.fireUpdateFinished({ reason: list._sUpdateReason, ...info });
}

/**
 * Makes the list busy, and blanks the no-data text once the busy indicator appears. It doesn't cover rows in which the user
 * is at work, since it would swallow what is being typed.
 */
export function beginBusy(list: ListBase): void {
  if (isUserIn(list)) return;
  list._bBusy = true;
  list._sBusyTimer = delayedCall(list.getBusyIndicatorDelay(), list, () => {
    if (isUserIn(list)) list._hideBusyIndicator();
    else list.$("nodata-text").text("");
  });
  list.setBusy(true, "listUl");
}

export function endBusy(list: ListBase): void {
  list.setBusy(false, "listUl");
  clearDelayedCall(list._sBusyTimer);
  list.$("nodata-text").text(list.getNoDataText());
  list._bBusy = false;
}

export function createGroupHeader({ text, key }: Group): ListItemBase {
  const GroupHeaderListItem = load("qel/m/GroupHeaderListItem");
  return new GroupHeaderListItem().setTitle(text || String(key ?? ""));
}
