import { declareClass, type Optional, published } from "../../base/classes";
import { findBegun, findChildAround } from "../../base/managed/atWork";
import Control from "../../core/Control";
import IconPool from "../../core/icon/IconPool";
import { renderControlsInto } from "../../core/rendering/inPlace";
import { findOldNode, removeNode } from "../../core/rendering/markup";
import { whenShown } from "../../core/rendering/whenShown";
import ResizeHandler from "../../core/ResizeHandler";
import { isPageRTL } from "../../kit/core";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import { log } from "../../kit/log";
import { delayedCall } from "../../kit/timers";
import type { ElementSet } from "../../platform/dom";
import { clamp } from "../../platform/numbers";
import { isEditable } from "../shared/editing";
import * as chrome from "./chrome";
import * as gestures from "./gestures";
import * as grid from "./grid";
import { createKeyHandlers } from "./keys";
import { canTakeFocus, findNextTabbable, TabOrder, TILE_ROOTS } from "./tabOrder";
import Tile from "./Tile";

/** A tile, its id or its index. */
type TileReference = Optional<Control | string | number>;

export interface OuterSize {
  outerwidth: number;
  outerheight: number;
}

IconPool.insertFontFaceStyle();

/**
 * Lays tiles of one size out on pages that stand side by side. In edit mode the user moves and deletes them. Once the
 * container is rendered, adding or removing a tile touches only that tile's node.
 */
@published
export default class TileContainer extends declareClass(Control, "qel.m.TileContainer", {
  library: "qel.m",
  properties: {
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    editable: { type: "boolean", group: "Misc", defaultValue: null },
    /** Whether edit mode offers a button that fires `tileAdd`. */
    allowAdd: { type: "boolean", group: "Misc", defaultValue: null },
  },
  defaultAggregation: "tiles",
  aggregations: {
    /** The tiles, in their order. A control that is no `qel.m.Tile` is not placed. */
    tiles: { type: "qel.ui.core.Control", multiple: true, singularName: "tile", returnsNothing: true },
  },
  events: {
    /** The user has dragged a tile to a new index. */
    tileMove: { parameters: { tile: { type: "qel.m.Tile" }, newIndex: { type: "int" } } },
    /**
     * The user has pressed a tile's remove mark, and the tile has left the container. It is not destroyed, except that
     * a bound tile is at the binding's next update.
     */
    tileDelete: { parameters: { tile: { type: "qel.m.Tile" } } },
    /** The user asks for a new tile. */
    tileAdd: {},
  },
}) {
  static _bRtl = isPageRTL();
  declare _bRtl: boolean;

  /** The first tile of the page in view. */
  declare _iCurrentTileStartIndex: number;
  declare _iCurrentPage: number;
  declare _iPages: number;
  /**
   * The position in the content that stands at the scroll area's leading side.
   * @internal
   */
  declare _iScrollLeft: number;

  /** The last layout: tiles per row, rows per page, tiles per page, the grid's place in a page, and one cell. */
  declare _iMaxTilesX: number;
  declare _iMaxTilesY: number;
  declare _iMaxTiles: number;
  declare _iOffsetX: number;
  declare _iOffsetY: number;
  declare _oTileDimension: grid.Size;

  declare _oDragSession: gestures.DragSession | null;
  declare _oTouchSession: gestures.TouchSession | null;
  /** Set once a press has become a swipe or a drag. */
  declare _bAvoidChildTapEvent: boolean;
  /** How near a dragged tile comes to a side before the edge marker shows, and how far beyond it before the page turns. */
  declare _iEdgeShowStart: number;
  declare _iTriggerScrollOffset: number;

  declare _iCurrentFocusIndex: number;
  /** The focusable elements of each rendered tile, by its id. */
  declare _mFocusables?: Record<string, ElementSet | undefined>;
  /** Makes the container one tab stop. Exists only on devices with a keyboard. */
  declare private _oTabOrder?: TabOrder;

  declare private _iInitialResizeTimeout?: number;
  declare private _sResizeListenerId?: string | null;
  /** Set while many tiles come or go, which are then laid out once. */
  declare private _bInBulk?: boolean;
  declare private _iLastLocated?: number;
  /** The tiles that the binding made last. Those deleted since still hold ids that it will use again. */
  declare private _aBoundTiles?: Control[];

  override init(): void {
    const { phone, desktop, combi } = Device.system;
    this._iCurrentTileStartIndex = this._iCurrentPage = this._iPages = 0;
    this._iScrollLeft = 0;
    this._iMaxTilesX = this._iMaxTilesY = this._iMaxTiles = 1;
    this._iOffsetX = this._iOffsetY = 0;
    this._oTileDimension = { width: 0, height: 0 };
    this._iInitialResizeTimeout = 400;

    this.bAllowTextSelection = false;
    this._oDragSession = this._oTouchSession = null;
    this._bAvoidChildTapEvent = false;
    this._iEdgeShowStart = phone ? 10 : 20;
    this._iTriggerScrollOffset = desktop ? -40 : this._iEdgeShowStart;

    this._iCurrentFocusIndex = -1;
    if (desktop || combi) {
      this._oTabOrder = new TabOrder(this);
      Object.assign(this, createKeyHandlers(this));
      this.data("qel-ui-fastnavgroup", "true", true);
    }
  }

  override onBeforeRendering(): void {
    this._stopWatchingSize();
  }

  override onAfterRendering(): void {
    this._sResizeListenerId = ResizeHandler.register(this.getDomRef()?.parentElement, () => this._resize());
    this._applyDimension();
    this._scrollTo(this._iScrollLeft, false);
    this.$().toggleClass("qelMTCEditable", this.getEditable());
    this._update(false);
    this._oTabOrder?.openAt(0);
  }

  override exit(): void {
    this._stopWatchingSize();
    this._destroyDeletedBoundTiles();
  }

  private _stopWatchingSize(): void {
    ResizeHandler.deregister(this._sResizeListenerId);
    this._sResizeListenerId = null;
  }

  /** Renders the container again at once. Does nothing while a tile is being dragged. */
  override rerender(): void {
    if (!this._oDragSession || this._oDragSession.bDropped) super.rerender();
  }

  override setEditable(editable: Optional<boolean>): this {
    this.setProperty("editable", editable, true);
    this.$().toggleClass("qelMTCEditable", this.getEditable());
    for (const tile of this._peekTiles()) if (tile instanceof Tile) tile.isEditable(this.getEditable());
    return this;
  }

  // Adding, moving and removing tiles

  /** @internal */
  _peekTiles(): readonly Control[] {
    return this._peekAggregation<Control>("tiles");
  }

  /**
   * Returns a tile's index, like `indexOfTile`, but is quick when the tiles are asked for in order, as in a rendering.
   * @internal
   */
  _locateTile(tile: Control): number {
    const tiles = this._peekTiles();
    const ahead = tiles.indexOf(tile, this._iLastLocated);
    return (this._iLastLocated = ahead < 0 ? tiles.indexOf(tile) : ahead);
  }

  private _resolveTile(reference: TileReference): Control | undefined {
    const tiles = this._peekTiles();
    if (reference instanceof Control) return tiles.includes(reference) ? reference : undefined;
    if (!reference && reference !== 0) return undefined;
    return tiles[Number(reference)] ?? tiles.find((tile) => tile.getId() === reference);
  }

  override addTile(tile: Optional<Control>): this {
    return this.insertTile(tile, this._peekTiles().length);
  }

  override insertTile(tile: Optional<Control>, index: number): this {
    if (!tile) return this;
    if (tile.getParent() === this) this.deleteTile(tile);
    const content = this.getDomRef("cnt");
    this.insertAggregation("tiles", tile, index, content !== null);
    this._oTabOrder?.watch(tile);
    if (tile instanceof Tile) {
      tile.isEditable(this.getEditable());
      // A rendered container places the tile before the next paint. Hidden, it could not take its focus back.
      tile._invisible = !tile._oPosition && !content;
    }

    if (content && !this._oDragSession) renderControlsInto(content, [tile], this._locateTile(tile));
    return this._afterTilesChanged();
  }

  /** Takes a tile out, without destroying it, and shows the page of the tile before it. */
  deleteTile(reference: TileReference): this {
    const tile = this._resolveTile(reference);
    if (!tile) return this;
    const index = this.indexOfTile(tile);
    const isRendered = this.getDomRef() !== null;
    this.removeAggregation("tiles", tile, isRendered);

    if (!this._oDragSession) {
      if (isRendered) removeNode(findOldNode(tile));
      this._oTabOrder?.release(tile);
      if (tile instanceof Tile) tile._leaveContainer();
    }
    if (isRendered && !this._bInBulk) this._applyPageStartIndex(Math.max(index - 1, 0));
    return this._afterTilesChanged();
  }

  /** Does the same as `deleteTile`, and so returns the container, not the tile. */
  override removeTile(reference: TileReference): this {
    return this.deleteTile(reference);
  }

  override removeAllTiles(): this {
    return this._inBulk(() => {
      for (const tile of this._peekTiles().toReversed()) this.deleteTile(tile);
    });
  }

  override destroyTiles(): this {
    for (const tile of this._peekTiles()) this._oTabOrder?.release(tile);
    if (!this.getDomRef()) return this.destroyAggregation("tiles");

    const tiles = this.removeAllAggregation<Control>("tiles", true);
    this._afterTilesChanged();
    for (const tile of tiles) tile.destroy();
    return this;
  }

  /** Moves a tile to a new index, without firing `tileMove`. */
  moveTile(reference: TileReference, newIndex: number): this {
    const tile = reference instanceof Control ? reference : this._resolveTile(reference);
    if (!tile) {
      log.info("No Tile to move");
      return this;
    }
    const oldPosition = tile.$().attr("aria-posinset");
    this.deleteTile(tile).insertTile(tile, newIndex);
    if (oldPosition) this._updateTilesAriaPosition(parseInt(oldPosition, 10), newIndex + 1);
    return this;
  }

  /** Rebuilds the tiles from their binding, which calls this. The page in view stays, if it still exists. */
  updateTiles(): void {
    this._destroyDeletedBoundTiles();
    this._inBulk(() => this.updateAggregation("tiles"));
    this._aBoundTiles = this.getTiles();
  }

  private _destroyDeletedBoundTiles(): void {
    for (const tile of this._aBoundTiles?.splice(0) ?? []) if (!tile.getParent() && !tile.bIsDestroyed) tile.destroy();
  }

  private _inBulk(change: () => void): this {
    this._bInBulk = true;
    try {
      change();
    } finally {
      this._bInBulk = false;
    }
    return this._afterTilesChanged();
  }

  private _afterTilesChanged(): this {
    if (this._bInBulk) return this;
    if (this.getDomRef()) this._update(false);
    this._handleAriaSize();
    this._oTabOrder?.followTiles();
    return this;
  }

  // Pages

  /** Returns the index of the first tile on the page in view. */
  getPageFirstTileIndex(): number {
    return this._iCurrentTileStartIndex || 0;
  }

  /** Shows the page to the left, if there is one. */
  scrollLeft(): this {
    this.scrollIntoView(this._getNeighbourPageStart(-1));
    return this;
  }

  /** Shows the page to the right, if there is one. */
  scrollRight(): this {
    this.scrollIntoView(this._getNeighbourPageStart(1));
    return this;
  }

  /**
   * Returns the first index of the page to the left (-1) or to the right (1), whether or not that page exists.
   * @internal
   */
  _getNeighbourPageStart(side: -1 | 1): number {
    return this._iCurrentTileStartIndex + (this._bRtl ? -side : side) * this._iMaxTiles;
  }

  /** Shows the page that holds a tile. */
  scrollIntoView(reference: TileReference, animated?: boolean): void {
    const tile = this._resolveTile(reference);
    if (!tile) return;
    this._applyPageStartIndex(this.indexOfTile(tile));
    this._iCurrentPage = Math.floor(this._iCurrentTileStartIndex / this._iMaxTiles);
    if (this._waitsUntilShown()) return;

    const pagesBefore = this._bRtl ? this._iPages - this._iCurrentPage : this._iCurrentPage;
    this._scrollTo(pagesBefore * this._getContentDimension().outerwidth, animated);
    this._updatePager();
  }

  _scrollTo(x: number, animated?: boolean): void {
    this._iScrollLeft = x;
    const shift = -this._getViewLeft();
    this.$("cnt").toggleClass("qelMTCAnim", Boolean(animated)).css("transform", `translateX(${shift}px)`);
  }

  /**
   * Returns the position in the content that stands at the scroll area's left side.
   * @internal
   */
  _getViewLeft(): number {
    return this._iScrollLeft - (this._bRtl ? this._getContentDimension().outerwidth : 0);
  }

  _updatePager(): void {
    chrome.updatePager(this);
  }

  // Layout

  _resize(): void {
    if (this._oDragSession) return;
    delayedCall(this._iInitialResizeTimeout ?? 0, this, () => {
      this._update(true);
      delete this._iInitialResizeTimeout;
    });
    this._iInitialResizeTimeout = 0;
  }

  /** Lays the tiles out and shows the current page. A hidden container does so once it is shown. */
  _update(animated?: boolean): void {
    if (this.bIsDestroyed || this._waitsUntilShown()) return;
    this._updateTilePositions();
    if (this._peekTiles().length === 0) {
      this._iCurrentTileStartIndex = this._iCurrentPage = this._iPages = 0;
      this._updatePager();
    } else if (!this._oDragSession) {
      this.scrollIntoView(this._iCurrentTileStartIndex, animated);
    }
  }

  /** Tells whether the container cannot be measured now, and if so arranges for an update when it can. */
  private _waitsUntilShown(): boolean {
    if (this.$().is(":visible")) return false;
    whenShown(this.getDomRef(), () => this._update(false));
    return true;
  }

  /**
   * Catches up when a tile is the first to become visible: until then there was no cell to measure, and no tab stop.
   * @internal
   */
  _onTileRendered(tile: Tile): void {
    if (this._bInBulk) return;
    if (tile._oSize?.width === 0) this._update(false);
    this._oTabOrder?.ensureStop();
  }

  _updateTilePositions(): void {
    const tiles = this._peekTiles();
    if (tiles.length === 0) return;
    this._applyPageStartIndex(this._iCurrentTileStartIndex);
    this._applyDimension();
    const pageWidth = this._getContentDimension().outerwidth;
    this._iPages = Math.ceil(tiles.length / this._iMaxTiles);

    const { width, height } = this._oTileDimension;
    const newcomers = tiles.filter((tile) => tile instanceof Tile && !tile._oPosition);
    for (const [index, tile] of tiles.entries()) {
      if (!(tile instanceof Tile) || tile.isDragged()) continue;
      const { x, y } = grid.positionOf(this, index, pageWidth);
      tile.setPos(x, y);
      tile.setSize(width, height);
    }
    // An open picker would take the slide of its tile for scrolling, and close.
    const inUse = findBegun().map((object) => findChildAround({ object }, tiles)?.child);
    chrome.skipSlides([...newcomers, ...inUse]);
  }

  /** Measures the grid again, and makes the page that holds the index the current one. */
  _applyPageStartIndex(index: number): void {
    const count = this._peekTiles().length;
    const cell = chrome.measureCell(this);
    if (cell) Object.assign(this, grid.fit(chrome.measureRoom(this), cell, count));
    const existing = clamp(index, 0, Math.max(count - 1, 0));
    this._iCurrentTileStartIndex = existing - (existing % this._iMaxTiles);
  }

  _applyDimension(): void {
    chrome.applyDimension(this);
  }

  _getContainerDimension(): OuterSize {
    const root = this.getDomRef();
    return { outerwidth: root?.offsetWidth ?? 0, outerheight: root?.offsetHeight ?? 0 };
  }

  /** Returns the size of one page. */
  _getContentDimension(): OuterSize {
    const { outerwidth, outerheight } = this._getContainerDimension();
    return { outerwidth, outerheight: outerheight - (this.getDomRef("pager")?.offsetHeight ?? 0) };
  }

  // Accessibility and focus

  /** Updates the ARIA set size and position of every tile, after tiles have come or gone. */
  _handleAriaSize(): void {
    if (!this.getDomRef()) return;
    const count = this._peekTiles().length;
    this.$("cnt").children("[aria-setsize]").attr("aria-setsize", count);
    this._updateTilesAriaPosition(1, count);
  }

  /** Renumbers the ARIA positions of the tiles between two positions, which count from 1. */
  _updateTilesAriaPosition(oldPosition: number, newPosition: number): void {
    const tiles = this._peekTiles();
    const last = Math.min(Math.max(oldPosition, newPosition), tiles.length);
    for (let position = Math.max(Math.min(oldPosition, newPosition), 1); position <= last; position++) {
      const node = tiles[position - 1].getDomRef();
      if (node?.hasAttribute("aria-posinset")) node.setAttribute("aria-posinset", String(position));
    }
  }

  _handleAriaActiveDescendant(): void {
    const focused = this._peekTiles().find((tile) => tile.getDomRef()?.contains(document.activeElement));
    this.$().attr("aria-activedescendant", focused?.getId() ?? null);
  }

  _findTile(node: ElementSet): ElementSet {
    return node.is(TILE_ROOTS) ? node : node.find(TILE_ROOTS);
  }

  _isFocusable(_index: number, element: HTMLElement): boolean {
    return canTakeFocus(element);
  }

  _findNextTabbable(): ElementSet {
    return findNextTabbable(this.$());
  }

  // Mouse and finger

  /** Leaves the text of a field to the user. */
  override onselectstart(event: ControlEvent): void {
    if (!isEditable(event.target)) super.onselectstart(event);
  }

  ontouchstart(event: ControlEvent): void {
    gestures.start(this, event);
  }

  ontap(event: ControlEvent): void {
    if (!this._bAvoidChildTapEvent) gestures.tap(this, event.target);
  }

  onclick({ target }: ControlEvent): void {
    if (target === this.getDomRef("add")) this.fireTileAdd();
  }

  /** Prevents the browser's own dragging of an image or a link, which would cancel the gesture. */
  ondragstart(event: ControlEvent): void {
    if (this._oTouchSession) event.preventDefault();
  }
}

TileContainer.prototype._bRtl = TileContainer._bRtl;
