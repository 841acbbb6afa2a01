import { declareClass, isA, published } from "../../base/classes";
import Control from "../../core/Control";
import type { ControlEvent } from "../../kit/events";
import { isPressedOn } from "../shared/editing";
import type TileContainer from "./TileContainer";
import { placeAt } from "./tileMarkup";

/** The base of the tiles of a tile container, which places them. */
@published
export default class Tile extends declareClass(Control, "qel.m.Tile", {
  library: "qel.m",
  properties: {
    /** Whether the user may delete it in edit mode. */
    removable: { type: "boolean", group: "Misc", defaultValue: true },
  },
  events: {
    /** The user has pressed the tile. Not fired in edit mode. */
    press: {},
  },
}) {
  /** Whether the tile is rendered hidden. A container sets it until it has placed the tile. */
  _invisible?: boolean;
  /** The tile's cell in the container's content, margins included. */
  _oPosition?: { x: number; y: number };
  /** @internal */
  _oSize?: { width: number; height: number };
  private _bEditable?: boolean;
  private _bDragged?: boolean;

  override onAfterRendering(): void {
    if (this._bDragged) this.isDragged(true);
    this._getContainer()?._onTileRendered(this);
  }

  /** Places the tile at a pixel position in the container's content, and reveals it if it was waiting for its place. */
  setPos(x: number, y: number): this {
    this._oPosition = { x, y };
    this.$().css("transform", placeAt(this._oPosition));
    if (this._invisible) this.$().css("visibility", "");
    this._invisible = false;
    return this;
  }

  /** Tells the tile the size of its cell. The size of its own box is the theme's business. */
  setSize(width: number, height: number): this {
    this._oSize = { width, height };
    return this;
  }

  /** Tells whether the tile is in edit mode. With an argument, sets that first. */
  isEditable(editable?: boolean): boolean {
    this._bEditable = editable ?? this._bEditable;
    return Boolean(this._bEditable);
  }

  /** Tells whether the tile is being dragged. With an argument, sets that first. */
  isDragged(dragged?: boolean): boolean {
    if (dragged !== undefined) {
      this._bDragged = dragged;
      this.$().toggleClass("qelMTileDrag", dragged);
    }
    return Boolean(this._bDragged);
  }

  /** @internal */
  _getContainer(): TileContainer | undefined {
    const parent = this.getParent();
    return isA(parent, "qel.m.TileContainer") ? parent : undefined;
  }

  /** Returns the tile's position in its container, counted from 1, or 0 outside a container. */
  _getTileIndex(): number {
    return (this._getContainer()?._locateTile(this) ?? -1) + 1;
  }

  _getTilesCount(): number {
    return this._getContainer()?._peekTiles().length ?? 0;
  }

  /**
   * Forgets what the container has told the tile.
   * @internal
   */
  _leaveContainer(): void {
    this._oPosition = this._oSize = undefined;
    this._invisible = this._bEditable = false;
  }

  ontouchstart(event: ControlEvent): void {
    if (!event.isMarked() && !this.isEditable()) this._showPressed(true);
  }

  ontouchmove(): void {
    if (this._isPartOfGesture()) this._showPressed(false);
  }

  ontouchend(): void {
    this._showPressed(false);
  }

  ontouchcancel(): void {
    this._showPressed(false);
  }

  ontap(event: ControlEvent): void {
    if (!event.isMarked() && !this.isEditable() && !this._isPartOfGesture()) this.firePress();
  }

  onqelselect(event: ControlEvent): void {
    if (!isPressedOn(this, event)) return;
    event.preventDefault();
    if (!this.isEditable()) this.firePress();
  }

  private _isPartOfGesture(): boolean {
    return Boolean(this._getContainer()?._bAvoidChildTapEvent);
  }

  private _showPressed(pressed: boolean): void {
    this.$().toggleClass("qelMTileActive", pressed);
  }
}
