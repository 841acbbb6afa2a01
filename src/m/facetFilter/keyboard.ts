// The keys of the strip, beyond those that its item navigation handles.

import ItemNavigation from "../../core/delegate/ItemNavigation";
import { getCore } from "../../kit/core";
import { domById, focus, owningControl } from "../../kit/dom";
import { claim, type ControlEvent } from "../../kit/events";
import { $ } from "../../platform/dom";
import type FacetFilter from "./FacetFilter";

const tabbablesIn = (node: HTMLElement | null): HTMLElement[] => (node ? $(node).find(":qelTabbable").toArray() : []);

const isInHead = (filter: FacetFilter, { target }: ControlEvent) => target.parentElement === filter.getDomRef("head");

const isOnReset = (filter: FacetFilter, { target }: ControlEvent) => target === filter._getResetButton().getDomRef();

const focusedIndex = (filter: FacetFilter) => filter.oItemNavigation?.getFocusedIndex() ?? -1;

function findTabbableAddButton(filter: FacetFilter, tabbables: HTMLElement[]): HTMLElement | undefined {
  return tabbables.find((node) => node === filter._getAddFacetButton().getDomRef());
}

export function startNavigation(filter: FacetFilter): void {
  const root = filter.getDomRef();
  const heads = filter.$().find(".qelMFFHead");
  const items = heads.first().children(":not(.qelMFFLRemoveIcon)").toArray();
  if (items.length > 0) filter._aDomRefs = items;

  if (!filter.oItemNavigation || filter._addDelegateFlag) {
    destroyNavigation(filter);
    filter.oItemNavigation = new ItemNavigation();
    filter.addDelegate(filter.oItemNavigation);
    filter._addDelegateFlag = false;
  }
  filter._aRows = heads.toArray();
  filter._addTarget = findTabbableAddButton(filter, tabbablesIn(root));
  filter.oItemNavigation.setRootDomRef(root).setItemDomRefs(items).setCycling(false).setPageSize(filter._pageSize);
  // Without items the root would be a tab stop that leads nowhere.
  if (items.length === 0) filter.$().attr("tabindex", -1);
}

export function destroyNavigation(filter: FacetFilter): void {
  if (!filter.oItemNavigation) return;
  filter.removeDelegate(filter.oItemNavigation);
  filter.oItemNavigation.destroy();
  filter.oItemNavigation = undefined;
}

/** Notes where a key was pressed, for Shift+Tab to return to from the reset button. */
export function record(filter: FacetFilter, event: ControlEvent): void {
  filter._previousTarget = event.target;
}

/** Focuses the strip's item at `index`, by giving it the tab stop and focusing the root, which passes the focus on. */
function moveTo(filter: FacetFilter, event: ControlEvent, index: number): void {
  if (!filter.oItemNavigation?.getItemDomRefs().length) return;
  event.target.blur();
  filter.oItemNavigation.setFocusedIndex(index);
  filter.focus();
}

export function moveBy(filter: FacetFilter, event: ControlEvent, distance: number): void {
  record(filter, event);
  moveTo(filter, event, focusedIndex(filter) + distance);
}

/**
 * Moves the focus by one item less than a page, since the item navigation takes the last step, as for any arrow key.
 */
export function moveByPage(filter: FacetFilter, event: ControlEvent, direction: 1 | -1): void {
  moveBy(filter, event, direction * (filter._pageSize - 1));
}

export function handleArrow(filter: FacetFilter, event: ControlEvent): void {
  record(filter, event);
  if (!isOnReset(filter, event)) return;
  focus(event.target);
  claim(event);
  // Or the item navigation would take the focus into the strip.
  event.stopImmediatePropagation(true);
}

export function handleHomeOrEnd(filter: FacetFilter, event: ControlEvent, target?: HTMLElement): void {
  focus(target);
  claim(event);
  record(filter, event);
}

export function handleEscape(filter: FacetFilter, event: ControlEvent): void {
  if (!isOnReset(filter, event)) moveTo(filter, event, filter._lastCategoryFocusIndex);
}

export function handleTabNext(filter: FacetFilter, event: ControlEvent): void {
  record(filter, event);
  const reset = filter.$().find(".qelMFFResetDiv :qelTabbable").get(0);
  if (reset && isInHead(filter, event)) {
    focus(reset);
    claim(event);
    return;
  }

  filter._lastCategoryFocusIndex = focusedIndex(filter);
  if (filter._invalidateFlag || filter._closePopoverFlag) moveTo(filter, event, -1);
  filter._invalidateFlag = filter._closePopoverFlag = false;
}

export function handleTabPrevious(filter: FacetFilter, event: ControlEvent): void {
  const first = tabbablesIn(filter.getDomRef()).at(0);
  if (isInHead(filter, event)) {
    record(filter, event);
    focus(first);
  } else if (isOnReset(filter, event) && filter._previousTarget !== event.target) {
    // A rendering since that key has replaced the recorded element by one with the same id.
    focus(domById(filter._previousTarget?.id) ?? first);
    claim(event);
  }
}

export function handleDelete(filter: FacetFilter, event: ControlEvent): void {
  const list = isInHead(filter, event) ? filter._getListOf(owningControl(event.target)) : undefined;
  if (!filter.getShowPersonalization() || !list?.getShowRemoveFacetIcon()) return;
  list._deactivate();
  filter.invalidate();

  const tabbables = tabbablesIn(filter.getDomRef());
  focus(tabbables.pop());
  moveTo(filter, event, focusedIndex(filter) + 1);
  if (focusedIndex(filter) === 0) focus(findTabbableAddButton(filter, tabbables));
}

/** Focuses and returns the tab stop after the filter's last one, or before its first. */
export function leaveStrip(filter: FacetFilter, forward: boolean): HTMLElement | undefined {
  const root = filter.getDomRef();
  if (!root) return undefined;
  const reference = tabbablesIn(root).at(forward ? -1 : 0) ?? root;
  const tabIndex = reference.getAttribute("tabindex");

  reference.setAttribute("tabindex", "0");
  const target = findNeighbour(root, reference, forward ? 1 : -1);
  $(reference).attr("tabindex", tabIndex);
  focus(target);
  return target;
}

function findNeighbour(root: HTMLElement, reference: HTMLElement, step: 1 | -1): HTMLElement | undefined {
  const staticArea = getCore().getStaticAreaRef();
  for (let ancestor = root.parentElement; ancestor && ancestor !== staticArea; ancestor = ancestor.parentElement) {
    // The root is a tab stop too, but would only hand the focus back.
    const tabbables = tabbablesIn(ancestor).filter((node) => node === reference || node !== root);
    const neighbour: HTMLElement | undefined = tabbables[tabbables.indexOf(reference) + step];
    if (neighbour) return neighbour;
  }
  return undefined;
}
