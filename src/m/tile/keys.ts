// The keys of a tile container. Of the modifiers only Ctrl makes a difference.

import type { ControlEvent } from "../../kit/events";
import { delayedCall } from "../../kit/timers";
import { findPressed, isEditable } from "../shared/editing";
import Tile from "./Tile";
import type TileContainer from "./TileContainer";

/** Acts on a key, and tells whether the key is used up. */
type Action = (container: TileContainer, ctrl: boolean) => boolean;

/** The duration of the theme's page turn. */
const PAGE_TURN_MS = 400;

/**
 * Builds the handlers by event name. The writing direction is read once, here, so Left and Right
 * keep the meaning they had when the table was built.
 */
export function createKeyHandlers(container: TileContainer): Record<string, (event: ControlEvent) => void> {
  const handlerOf = (action: Action) => (event: ControlEvent) => {
    // Keys pressed in an editable field or on the add button stay with that element. An action
    // that returns false also leaves the event to others.
    const keepsItsKeys = isEditable(findPressed(event.target)) || event.target === container.getDomRef("add");
    if (keepsItsKeys || !action(container, event.ctrlKey)) return;
    event.stopPropagation();
    event.preventDefault();
  };
  const withModifiers = {
    home,
    end,
    right: sideways(container._bRtl ? -1 : 1),
    left: sideways(container._bRtl ? 1 : -1),
    down: vertically(1),
    up: vertically(-1),
  };

  const handlers: Record<string, (event: ControlEvent) => void> = {
    onqelpageup: handlerOf(byPage(-1)),
    onqelpagedown: handlerOf(byPage(1)),
    onqeldelete: handlerOf(deleteFocused),
  };
  for (const [key, action] of Object.entries(withModifiers)) {
    // The plain key and the key with modifiers share one handler, which reads Ctrl from the event
    // itself.
    handlers[`onqel${key}`] = handlers[`onqel${key}modifiers`] = handlerOf(action);
  }
  return handlers;
}

const lastIndexOf = (container: TileContainer) => container._peekTiles().length - 1;

/** Focuses the tile at an index, and tells whether there is such a tile. */
function focusTile(container: TileContainer, index: number): boolean {
  const tile = container._peekTiles()[index];
  // Taking the focus sets off TabOrder's focusin handler, which records the index and brings the
  // tile's page into view. The browser must not scroll on its own besides.
  if (tile) container._findTile(tile.$()).get(0)?.focus({ preventScroll: true });
  container._handleAriaActiveDescendant();
  return tile !== undefined;
}

/**
 * Goes to the start of the row: with three columns, 4 - 4 % 3 = 3. Ctrl goes to the start of the
 * page, and from there to the first tile.
 */
function home(container: TileContainer, ctrl: boolean): boolean {
  const { _iCurrentFocusIndex: index, _iCurrentTileStartIndex: pageStart } = container;
  if (index < 0) return false;
  if (ctrl) return focusTile(container, index === pageStart ? 0 : pageStart);
  return focusTile(container, index - (index % container._iMaxTilesX));
}

function end(container: TileContainer, ctrl: boolean): boolean {
  const { _iCurrentFocusIndex: index, _iMaxTilesX: columns } = container;
  if (index < 0) return false;
  const last = lastIndexOf(container);
  // With three columns, index 1 leads to 1 - 1 + 2 = 2. In a last row that is not full, the last
  // tile is the limit.
  if (!ctrl) return focusTile(container, Math.min(index - (index % columns) + columns - 1, last));
  const pageEnd = Math.min(container._iCurrentTileStartIndex + container._iMaxTiles - 1, last);
  return focusTile(container, index === pageEnd ? last : pageEnd);
}

function byPage(direction: -1 | 1): Action {
  return (container) => {
    const last = lastIndexOf(container);
    // With six tiles to a page and eight in all, 4 + 6 = 10 is cut to 7, and back from there 7 - 6
    // = 1.
    const target = container._iCurrentFocusIndex + direction * container._iMaxTiles;
    return last >= 0 && focusTile(container, direction < 0 ? Math.max(target, 0) : Math.min(target, last));
  };
}

function sideways(direction: -1 | 1): Action {
  return (container, ctrl) => {
    const { _iCurrentFocusIndex: index, _iCurrentTileStartIndex: pageStart } = container;
    if (index < 0) return false;
    // Without a visible neighbour the target is the tile itself, so the focus stays and the key is
    // still used up.
    const target = findVisibleNeighbour(container, index, direction) ?? index;
    const isOnPage = direction < 0 ? target >= pageStart : target < pageStart + container._iMaxTiles;

    if (ctrl) moveFocused(container, target);
    else if (isOnPage) focusTile(container, target);
    else turnPageTo(container, target);
    return true;
  };
}

function findVisibleNeighbour(container: TileContainer, index: number, direction: -1 | 1): number | undefined {
  const tiles = container._peekTiles();
  // Stops at either end, since neither -1 nor the length is an index in the array.
  for (let next = index + direction; next in tiles; next += direction) if (tiles[next].getVisible()) return next;
  return undefined;
}

function turnPageTo(container: TileContainer, index: number): void {
  container.scrollIntoView(index, true);
  container._handleAriaActiveDescendant();
  // Focusing at once would make TabOrder turn the page by itself, so the focus waits until the
  // turn is over.
  delayedCall(PAGE_TURN_MS, container, () => focusTile(container, index));
}

/** Creates the action of Up or Down, which moves the focus by a row but never off the page. */
function vertically(direction: -1 | 1): Action {
  return (container, ctrl) => {
    const { _iCurrentFocusIndex: index, _iMaxTiles: perPage } = container;
    if (index < 0) return false;
    const target = index + direction * container._iMaxTilesX;

    // With pages of three by two, Down from 1 reaches 4, but from 4 it would reach 7 on the next
    // page, so the focus stays. Up from 1 gives -2, which counts as page -1.
    if (ctrl) moveFocused(container, target);
    else if (Math.floor(target / perPage) === Math.floor(index / perPage)) focusTile(container, target);
    else container._handleAriaActiveDescendant();
    return true;
  };
}

/**
 * Outside edit mode nothing moves, though the calling action still uses up the key.
 */
function moveFocused(container: TileContainer, newIndex: number): void {
  const tile = container._peekTiles()[container._iCurrentFocusIndex];
  if (tile && container.getEditable()) {
    container.moveTile(tile, newIndex).scrollIntoView(tile);
    tile.getDomRef()?.focus({ preventScroll: true });
  }
  container._handleAriaActiveDescendant();
}

function deleteFocused(container: TileContainer): boolean {
  const index = container._iCurrentFocusIndex;
  if (index < 0 || !container.getEditable()) return false;
  const tile = container._peekTiles()[index];
  // A tile that may not be removed uses up the key without effect.
  if (!(tile instanceof Tile) || !tile.getRemovable()) return true;

  container.deleteTile(tile);
  // The next tile has moved up to the deleted one's index, so the search starts one before it to
  // include that index. Only then does it look backwards.
  const successor = findVisibleNeighbour(container, index - 1, 1) ?? findVisibleNeighbour(container, index, -1);
  if (successor === undefined) container._findNextTabbable().get(0)?.focus();
  // Index -1 matches no tile, so this call then merely updates the active descendant.
  focusTile(container, successor ?? -1);
  return true;
}
