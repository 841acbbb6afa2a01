// The arithmetic of a tile container's pages.

import { clamp } from "../../platform/numbers";
import type TileContainer from "./TileContainer";

export interface Size {
  width: number;
  height: number;
}

export interface Point {
  x: number;
  y: number;
}

/** The size of a page, and the margin that has to stay free at each of its sides. */
export interface Room extends Size {
  margin: number;
}

type Grid = Pick<
  TileContainer,
  "_iMaxTilesX" | "_iMaxTilesY" | "_iMaxTiles" | "_iOffsetX" | "_iOffsetY" | "_oTileDimension"
>;
type Pages = Grid & Pick<TileContainer, "_iPages" | "_iCurrentPage" | "_bRtl">;

/** Computes a grid of as many whole cells as fit, at least one, and centres the cells that `count` tiles take. */
export function fit(room: Room, cell: Size, count: number): Grid {
  const columns = Math.max(Math.floor((room.width - 2 * room.margin) / cell.width), 1);
  const rows = Math.max(Math.floor(room.height / cell.height), 1);
  const centre = (length: number, taken: number) => Math.max(Math.floor((length - taken) / 2), 0);
  return {
    _iMaxTilesX: columns,
    _iMaxTilesY: rows,
    _iMaxTiles: columns * rows,
    _iOffsetX: centre(room.width, Math.min(columns, count) * cell.width),
    _iOffsetY: centre(room.height, Math.min(rows, Math.ceil(count / columns)) * cell.height),
    _oTileDimension: cell,
  };
}

/** Returns the top left corner of a tile's cell in the content. */
export function positionOf(pages: Pages, index: number, pageWidth: number): Point {
  const { width, height } = pages._oTileDimension;
  const page = Math.floor(index / pages._iMaxTiles);
  const column = index % pages._iMaxTilesX;
  const row = Math.floor(index / pages._iMaxTilesX) - page * pages._iMaxTilesY;
  const x = pages._bRtl
    ? (pages._iPages - page) * pageWidth - pages._iOffsetX - (column + 1) * width
    : page * pageWidth + pages._iOffsetX + column * width;
  return { x, y: pages._iOffsetY + row * height };
}

/** Returns the index of the cell that is nearest to a point of the page in view. */
export function indexAt(pages: Pages, { x, y }: Point, pageWidth: number): number {
  const { width, height } = pages._oTileDimension;
  const fromStart = pages._bRtl ? pageWidth - x : x;
  const column = clamp(Math.floor((fromStart - pages._iOffsetX) / width), 0, pages._iMaxTilesX - 1);
  const row = clamp(Math.floor((y - pages._iOffsetY) / height), 0, pages._iMaxTilesY - 1);
  return pages._iCurrentPage * pages._iMaxTiles + row * pages._iMaxTilesX + column;
}
