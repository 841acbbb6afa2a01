// Mouse and finger in a tile container: a swipe turns the page, and in edit mode a drag moves a tile.

import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import type { DomEvent } from "../../platform/dom";
import { followPress } from "../../platform/gestures/press";
import { clamp } from "../../platform/numbers";
import { indexAt, type Point } from "./grid";
import Tile from "./Tile";
import type TileContainer from "./TileContainer";

export interface TouchSession {
  oStart: Point;
  oDistance: Point;
  iStartScroll: number;
  /** The tile that a move would drag. */
  oTile?: Tile;
}

export interface DragSession {
  oTile: Tile;
  iStartIndex: number;
  /** Where the tile's cell was in the view. */
  oOrigin: Point;
  /** When the drag last turned a page. */
  iTurnedAt?: number;
  bDropped?: boolean;
}

/** In pixels: the move that makes a gesture of a press, and the swipe that turns a page. */
const MOVE_TOLERANCE = 10;
const SWIPE_DISTANCE = 50;
/** A tile that is held at a side turns no more than one page in this time. */
const TURN_INTERVAL_MS = 800;

/** Returns where the finger or the mouse is. An event that a script has triggered may have no touches. */
function pointOf(event: DomEvent): Point {
  const { pageX: x, pageY: y } = event.targetTouches?.[0] ?? event;
  return { x, y };
}

function tileAround(container: TileContainer, node: HTMLElement): Tile | undefined {
  const tile = container._peekTiles().find((each) => containsOrEquals(each.getDomRef(), node));
  return tile instanceof Tile ? tile : undefined;
}

export function start(container: TileContainer, event: ControlEvent): void {
  if (event.touches?.length > 1) return;
  container._bAvoidChildTapEvent = false;
  if (event.isMarked()) return;

  const oTile = container.getEditable() ? tileAround(container, event.target) : undefined;
  if (!oTile && container._iPages <= 1) return;
  event.setMarked();
  const iStartScroll = container._iScrollLeft;
  container._oTouchSession = { oStart: pointOf(event), oDistance: { x: 0, y: 0 }, iStartScroll, oTile };
  followPress({
    axis: oTile ? undefined : "x",
    move: (moved) => move(container, moved),
    end: () => release(container),
    cancel: () => cancel(container),
  });
}

function move(container: TileContainer, event: DomEvent): void {
  const touch = container._oTouchSession;
  if (!touch) return;
  const point = pointOf(event);
  const { x, y } = (touch.oDistance = { x: point.x - touch.oStart.x, y: point.y - touch.oStart.y });
  container._bAvoidChildTapEvent ||= (touch.oTile ? Math.hypot(x, y) : Math.abs(x)) >= MOVE_TOLERANCE;
  if (!container._bAvoidChildTapEvent) return;

  if (!touch.oTile) pull(container, touch);
  else drag(container, (container._oDragSession ??= lift(container, touch.oTile)), touch.oDistance);
}

/** Ends the gesture where it has led, although a binding may have put the tiles in their order since the last move. */
function release(container: TileContainer): void {
  const { _oTouchSession: touch, _oDragSession: session } = container;
  if (touch && session) drag(container, session, touch.oDistance, false);
  end(container);
}

function end(container: TileContainer): void {
  const touch = container._oTouchSession;
  container._oTouchSession = null;
  if (container._oDragSession) drop(container, container._oDragSession);
  else if (touch && container._bAvoidChildTapEvent) settle(container, touch.oDistance.x);
}

/** Puts the dragged tile or the page back. */
function cancel(container: TileContainer): void {
  const { _oTouchSession: touch, _oDragSession: drag } = container;
  if (touch) touch.oDistance.x = 0;
  if (drag && drag.oTile.getParent() === container) {
    container.moveTile(drag.oTile, drag.iStartIndex)._applyPageStartIndex(drag.iStartIndex);
  }
  end(container);
}

export function tap(container: TileContainer, target: HTMLElement): void {
  if (containsOrEquals(container.getDomRef("leftscroller"), target)) container.scrollLeft();
  if (containsOrEquals(container.getDomRef("rightscroller"), target)) container.scrollRight();

  const tile = container.getEditable() ? tileAround(container, target) : undefined;
  if (tile?.getRemovable() && target === tile.getDomRef("remove")) container.deleteTile(tile).fireTileDelete({ tile });
}

// Swiping

function pull(container: TileContainer, { iStartScroll, oDistance }: TouchSession): void {
  const pageWidth = container._getContentDimension().outerwidth;
  const min = container._bRtl ? pageWidth : 0;
  const max = min + Math.max(container._iPages - 1, 0) * pageWidth;
  container._scrollTo(clamp(iStartScroll - oDistance.x, min, max), false);
}

function hasPageAt(container: TileContainer, side: -1 | 1): boolean {
  return container._getNeighbourPageStart(side) in container._peekTiles();
}

function settle(container: TileContainer, distance: number): void {
  const side = distance > 0 ? -1 : 1;
  const turns = Math.abs(distance) >= SWIPE_DISTANCE && hasPageAt(container, side);
  container.scrollIntoView(turns ? container._getNeighbourPageStart(side) : container.getPageFirstTileIndex(), true);
}

// Dragging

function lift(container: TileContainer, tile: Tile): DragSession {
  const { x, y } = tile._oPosition ?? { x: 0, y: 0 };
  tile.isDragged(true);
  container.$("blind").css("display", "block");
  return { oTile: tile, iStartIndex: container.indexOfTile(tile), oOrigin: { x: x - container._getViewLeft(), y } };
}

function drag(container: TileContainer, session: DragSession, distance: Point, turnsPages = true): void {
  const { oTile: tile, oOrigin: origin } = session;
  if (tile.getParent() !== container) return;
  const pageWidth = container._getContentDimension().outerwidth;
  const { width, height } = tile._oSize ?? container._oTileDimension;
  const x = origin.x + distance.x;
  const y = origin.y + distance.y;

  if (turnsPages) {
    approachSide(container, session, -1, x);
    approachSide(container, session, 1, pageWidth - x - width);
  }
  tile.setPos(container._getViewLeft() + x, y);

  const cell = indexAt(container, { x: x + width / 2, y: y + height / 2 }, pageWidth);
  const index = Math.min(cell, container._peekTiles().length - 1);
  if (index === container.indexOfTile(tile)) return;
  // The move's deletion goes to the page of the tile's predecessor.
  const pageStart = container.getPageFirstTileIndex();
  container.moveTile(tile, index)._applyPageStartIndex(pageStart);
}

/**
 * Marks the edge, and turns the page, as the dragged tile nears a side. `gap` is its distance from it, negative beyond
 * it.
 */
function approachSide(container: TileContainer, session: DragSession, side: -1 | 1, gap: number): void {
  const hasPage = hasPageAt(container, side);
  const turns = hasPage && gap < -container._iTriggerScrollOffset;
  const isMarked = turns || (hasPage && gap < container._iEdgeShowStart);
  container.$(side < 0 ? "leftedge" : "rightedge").css("opacity", isMarked ? 1 : "");

  if (!turns || Date.now() - (session.iTurnedAt ?? 0) < TURN_INTERVAL_MS) return;
  session.iTurnedAt = Date.now();
  container.scrollIntoView(container._getNeighbourPageStart(side), true);
}

function drop(container: TileContainer, session: DragSession): void {
  const { oTile: tile, iStartIndex } = session;
  session.bDropped = true;
  container.$("blind").css("display", "");
  container.$("leftedge").add(container.$("rightedge")).css("opacity", "");
  alignNodes(container, tile);
  tile.isDragged(false);
  container._oDragSession = null;
  container._update(true);

  const newIndex = container.indexOfTile(tile);
  if (newIndex >= 0 && newIndex !== iStartIndex) container.fireTileMove({ tile, newIndex });
}

/**
 * Puts the dropped tile's node in its place among the others. Renders again if other tiles came or went during the
 * drag.
 */
function alignNodes(container: TileContainer, dragged: Tile): void {
  const tiles = container._peekTiles();
  const content = container.getDomRef("cnt");
  const node = dragged.getDomRef();
  if (!content || !node) return container.rerender();

  const hadFocus = document.activeElement === node;
  node.remove();
  content.insertBefore(node, content.children[tiles.indexOf(dragged)] ?? null);
  if (hadFocus) node.focus({ preventScroll: true });

  const isInPlace = tiles.every((tile, index) => !tile.getVisible() || tile.getDomRef() === content.children[index]);
  if (!isInPlace || content.childElementCount !== tiles.length) container.rerender();
}
