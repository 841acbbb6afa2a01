/** Which item a key leads to. Nothing here touches the page. */

/** The items of a navigation, in rows of `columns`, and its settings. */
export interface Grid {
  count: number;
  columns: number;
  focused: number;
  pageSize: number;
  cycles: boolean;
  /** Whether the arrow keys stop at the top and bottom of a column. */
  staysInColumn: boolean;
  /** Whether the group is an item of another one, which takes over at its ends. */
  isNested: boolean;
  canFocus(index: number): boolean;
}

export interface Move {
  index: number;
  hitsBorder?: boolean;
}

/** Onward or back. */
export type Direction = 1 | -1;

const border = (grid: Grid): Move => ({ index: grid.focused, hitsBorder: true });

const columnOf = (grid: Grid, index = grid.focused): number => index % grid.columns;
export const rowStart = (grid: Grid): number => Math.floor(grid.focused / grid.columns) * grid.columns;
export const rowEnd = (grid: Grid): number => rowStart(grid) + grid.columns - 1;

function stepAlong(grid: Grid, index: number, direction: Direction): Move | undefined {
  const isAtEnd = direction > 0 ? index >= grid.count - 1 : index <= 0;
  if (!isAtEnd) return { index: index + direction };
  if (grid.isNested) return undefined;
  return grid.cycles ? { index: direction > 0 ? 0 : grid.count - 1 } : border(grid);
}

function stepDown(grid: Grid, index: number): Move {
  if (index + grid.columns < grid.count) return { index: index + grid.columns };
  if (grid.staysInColumn) return border(grid);
  const nextColumn = columnOf(grid, index) + 1;
  if (nextColumn < grid.columns) return { index: nextColumn };
  return { index: grid.cycles ? 0 : grid.focused };
}

function stepUp(grid: Grid, index: number): Move {
  if (index >= grid.columns) return { index: index - grid.columns };
  if (grid.staysInColumn) return border(grid);
  if (index > 0) return { index: bottomOf(grid, index - 1) };
  return { index: grid.cycles ? bottomOf(grid, Math.min(grid.columns, grid.count) - 1) : grid.focused };
}

function bottomOf({ count, columns }: Grid, column: number): number {
  return column + Math.floor((count - 1 - column) / columns) * columns;
}

/**
 * Finds the next item in that direction that can take the focus. Returns undefined if the move leaves a nested group.
 */
export function moveByArrow(grid: Grid, direction: Direction, isVertical: boolean): Move | undefined {
  const stepByRow = direction > 0 ? stepDown : stepUp;
  const step = isVertical && grid.columns > 1 ? stepByRow : stepAlong;
  const passed = new Set<number>();

  let move = step(grid, grid.focused, direction);
  while (move && !grid.canFocus(move.index)) {
    if (passed.has(move.index)) {
      const wanted = direction > 0 ? "next" : "previous";
      throw new Error(`ItemNavigation has no visible/existing items and is hence unable to select the ${wanted} one`);
    }
    passed.add(move.index);
    move = step(grid, move.index, direction);
  }
  return move;
}

/** Moves by one cell. The edges of a table neither cycle nor count as borders. */
export function moveInTable(grid: Grid, direction: Direction, isVertical: boolean): Move {
  const index = grid.focused + direction * (isVertical ? grid.columns : 1);
  const [first, last] = isVertical ? [0, grid.count - 1] : [rowStart(grid), rowEnd(grid)];
  return { index: index >= first && index <= last ? index : grid.focused };
}

export function moveByPage(grid: Grid, direction: Direction): Move {
  const end = direction > 0 ? grid.count - 1 : 0;
  const distanceToEnd = (index: number) => (end - index) * direction;

  let index = grid.focused + direction * grid.pageSize;
  while (distanceToEnd(index) > 0 && !grid.canFocus(index)) index += direction;
  if (distanceToEnd(index) >= 0) return { index };
  return grid.staysInColumn ? border(grid) : { index: end };
}

export function moveToColumnEnd(grid: Grid, direction: Direction): Move {
  return { index: columnOf(grid) + (direction > 0 ? grid.count - grid.columns : 0) };
}

/** Finds the last item, or going back the first, that can take the focus. */
export function moveToEnd(grid: Grid, direction: Direction): Move | undefined {
  for (let index = direction > 0 ? grid.count - 1 : 0; index >= 0 && index < grid.count; index -= direction) {
    if (grid.canFocus(index)) return { index };
  }
  return undefined;
}

/** Returns the cell of the same row to try in place of one that cannot take the focus. */
export function substituteInRow(grid: Grid, index: number, goesRight: boolean): number | undefined {
  const column = columnOf(grid, index);
  if (goesRight && column < grid.columns - 1) return index + 1;
  // A cell to the left that cannot take the focus either would hand it straight back.
  return column > 0 && (!goesRight || grid.canFocus(index - 1)) ? index - 1 : undefined;
}
