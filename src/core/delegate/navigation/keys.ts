/*
 * Turns arrow, page, Home and End keys into focus moves of an ItemNavigation. A handler first
 * checks that the event is meant for the navigation, then has a target computed from a snapshot of
 * its items and settings. `perform` carries the move out and consumes the event. An event that
 * yields no move is mostly left alone, so that a surrounding group or the browser can act on it.
 */
import { containsOrEquals, isFocusable } from "../../../kit/dom";
import { consume } from "../../../kit/events";
import { KeyCodes } from "../../../kit/keyCodes";
import type { DomEvent } from "../../../platform/dom";
import type ItemNavigation from "../ItemNavigation";
import {
  type Direction,
  type Grid,
  type Move,
  moveByArrow,
  moveByPage,
  moveInTable,
  moveToColumnEnd,
  moveToEnd,
  rowEnd,
  rowStart,
} from "./moves";
import { isInNavigationMode, isItem } from "./nodeData";

/**
 * Unset or zero columns count as one, which keeps the row arithmetic from dividing by zero.
 */
export function gridOf(navigation: ItemNavigation): Grid {
  const items = navigation.getItemDomRefs();
  return {
    count: items.length,
    columns: Math.max(navigation.iColumns ?? 1, 1),
    focused: navigation.iFocusedIndex,
    pageSize: navigation.iPageSize,
    cycles: navigation.bCycling,
    staysInColumn: Boolean(navigation.bNoColumnChange),
    isNested: isItem(navigation.oDomRef),
    // Empty entries and indices out of range count as not focusable, so a search passes over them.
    canFocus(index) {
      const item = items[index];
      return !!item && isFocusable(item);
    },
  };
}

/**
 * Returns whether the navigation handles this key event. Keys pressed in a field, or inside a cell of a table, belong to that.
 */
function isMeantFor(navigation: ItemNavigation, { target }: DomEvent): boolean {
  if (!containsOrEquals(navigation.oDomRef, target)) return false;
  const isInside = navigation.bTableMode || target.matches("input, textarea");
  // A field that is itself an item still passes; one inside an item does not.
  return !isInside || Array.from(navigation.getItemDomRefs()).includes(target);
}

function perform(navigation: ItemNavigation, { index, hitsBorder }: Move, event: DomEvent): void {
  // At a border the index is that of the current item, which is focused again before the event
  // fires.
  navigation.focusItem(index, event);
  if (hitsBorder) navigation.fireEvent("BorderReached", { index, event });
  consume(event);
}

export function handleArrow(navigation: ItemNavigation, direction: Direction, event: DomEvent): void {
  // Only true, navigation mode, stops here; a root without modes gives undefined and goes on.
  if (!isMeantFor(navigation, event) || isInNavigationMode(navigation.oDomRef) || navigation.iFocusedIndex < 0) return;

  const isVertical = event.keyCode === (direction > 0 ? KeyCodes.ARROW_DOWN : KeyCodes.ARROW_UP);
  const move = (navigation.bTableMode ? moveInTable : moveByArrow)(gridOf(navigation), direction, isVertical);
  // There is no move at the end of a nested group. The event stays unconsumed, for the outer group
  // to handle.
  if (move) perform(navigation, move, event);
}

export function handlePage(navigation: ItemNavigation, direction: Direction, event: DomEvent): void {
  if (!isMeantFor(navigation, event)) return;

  const grid = gridOf(navigation);
  // A page size takes precedence. Without one, a table goes to the end of the column: with 12
  // cells in 3 columns, PageDown from 7 leads to 1 + 12 - 3 = 10.
  const findMove = grid.pageSize > 0 ? moveByPage : navigation.bTableMode && moveToColumnEnd;
  if (findMove && grid.focused >= 0) perform(navigation, findMove(grid, direction), event);
  else consume(event);
}

/** Handles End (direction 1) or Home (direction -1). */
export function handleHomeOrEnd(navigation: ItemNavigation, direction: Direction, event: DomEvent): void {
  if (!isMeantFor(navigation, event)) return;

  const findMove = navigation.bTableMode ? findEndInTable : findEnd;
  const move = findMove(navigation, direction, event.ctrlKey || event.metaKey);
  if (move) perform(navigation, move, event);
}

function findEndInTable(navigation: ItemNavigation, direction: Direction, withCtrl: boolean): Move {
  const grid = gridOf(navigation);
  // A table list has no rows to stay in, so it goes to its ends even without Ctrl.
  if (navigation.bTableList || withCtrl) return { index: direction > 0 ? grid.count - 1 : 0 };
  return { index: direction > 0 ? rowEnd(grid) : rowStart(grid) };
}

function findEnd(navigation: ItemNavigation, direction: Direction, withCtrl: boolean): Move | undefined {
  // Without a move the key keeps its default action.
  if (withCtrl && !navigation._bCtrlEnabled) return undefined;

  const grid = gridOf(navigation);
  if (withCtrl || !navigation._bStayInRow || !navigation.iColumns) return moveToEnd(grid, direction);
  if (direction < 0) return { index: rowStart(grid) };
  // The last row may be short: with 8 items in 3 columns, End from 6 looks for item 8 and falls
  // back to 7.
  return { index: navigation.getItemDomRefs()[rowEnd(grid)] ? rowEnd(grid) : grid.count - 1 };
}
