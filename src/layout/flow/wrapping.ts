// How a flow layout's content falls into rows, and each row into the lines that are seen.

import type Control from "../../core/Control";
import { isPageRTL } from "../../kit/core";
import { domById, type Rect } from "../../kit/dom";
import { flowDataOf } from "../shared/layoutData";
import ResponsiveFlowLayoutData from "./ResponsiveFlowLayoutData";

export interface Item {
  control: Control;
  /** The id of the item's container. */
  id: string;
  minWidth: number;
  weight: number;
  linebreakable: boolean;
  padding: boolean;
  /** The controls that follow this one and cannot be separated from it. */
  breakWith: Item[];
}

/** How a control asks to be placed. */
export type Hints = Pick<Item, "minWidth" | "weight" | "linebreakable" | "padding"> & { linebreak: boolean };

/** A run of content up to the next forced line break. */
export interface Row {
  cont: Item[];
  /** Where the line with this row's number stood when the lines were last written. */
  oRect?: Rect | null;
}

/** The lines of one row. */
export type Wrapping = Item[][];

const sumOf = (items: Item[], key: "minWidth" | "weight"): number =>
  items.reduce((total, item) => total + item[key], 0);

export function hintsOf(control: Control): Hints {
  const { MIN_WIDTH, WEIGHT, LINEBREAK, MARGIN, LINEBREAKABLE } = ResponsiveFlowLayoutData;
  const data = flowDataOf(control);
  return {
    minWidth: data?.getMinWidth() ?? MIN_WIDTH,
    weight: data?.getWeight() ?? WEIGHT,
    linebreak: data?.getLinebreak() ?? LINEBREAK,
    linebreakable: data?.getLinebreakable() ?? LINEBREAKABLE,
    padding: data?.getMargin() ?? MARGIN,
  };
}

/** Groups the visible controls. Where a hidden one would begin a row, the next visible one does. */
export function buildRows(content: Control[], findHints: (control: Control) => Hints): Row[] {
  const rows: Row[] = [];
  let beginsRow = true;
  for (const control of content) {
    const { linebreak, ...hints } = findHints(control);
    beginsRow ||= linebreak;
    if (!control.getVisible()) continue;
    if (beginsRow) rows.push({ cont: [] });
    beginsRow = false;

    const { cont } = rows[rows.length - 1];
    const item: Item = {
      control,
      id: `${control.getId()}-cont${rows.length - 1}_${cont.length}`,
      ...hints,
      breakWith: [],
    };
    const leader = item.linebreakable ? undefined : cont.findLast(({ linebreakable }) => linebreakable);
    (leader?.breakWith ?? cont).push(item);
  }
  return rows;
}

export const holdsDestroyedControl = (row: Row): boolean =>
  row.cont.some((item) => [item, ...item.breakWith].some(({ control }) => control.bIsDestroyed));

/**
 * Returns how the row must be split at this width: each line takes items for as long as all of them get their minimum.
 */
export function getTargetWrapping(row: Row, width: number): Wrapping {
  const lines: Wrapping = [];
  for (const item of row.cont) {
    const line = lines.at(-1);
    if (line && neededWidth([...line, item], width) <= width) line.push(item);
    else lines.push([item]);
  }
  return lines;
}

function neededWidth(line: Item[], width: number): number {
  const perWeight = width / sumOf(line, "weight");
  return line.reduce((total, { minWidth, weight }) => total + Math.max(minWidth, Math.floor(perWeight * weight)), 0);
}

/**
 * Returns how the browser splits the row now. Read from left to right, a container that is no further right begins a
 * line.
 */
export function getCurrentWrapping(row: Row): Wrapping {
  const isRTL = isPageRTL();
  const lines: Wrapping = [];
  let previousOffset = Infinity;
  for (const item of isRTL ? row.cont.toReversed() : row.cont) {
    const offset = domById(item.id)?.offsetLeft;
    if (offset === undefined) continue;
    if (offset <= previousOffset) lines.push([]);
    lines[lines.length - 1].push(item);
    previousOffset = offset;
  }
  return isRTL ? lines.toReversed() : lines;
}

/** Returns whether the wrappings differ. */
export function checkWrappingDiff(current: Wrapping, target: Wrapping): boolean {
  return current.length !== target.length || current.some((line, index) => line.length !== target[index].length);
}

/**
 * Returns the widths of a line's items in whole percent: by weight, but not below an item's minimum. They add up to
 * 100.
 */
export function lineShares(line: Item[], width: number): number[] {
  const perWeight = 100 / sumOf(line, "weight");
  let remaining = 100;
  const shares = line.map((item) => {
    const byWeight = Math.floor(perWeight * item.weight);
    const least = Math.ceil((groupMinWidth(item) / width) * 100);
    const share = Math.min(byWeight !== 100 && least > byWeight ? least : byWeight, remaining);
    remaining -= share;
    return share;
  });
  return filledUp(shares);
}

/** Returns the widths of a group's members in whole percent, by weight alone. They add up to 100. */
export function memberShares(members: Item[]): number[] {
  const perWeight = 100 / sumOf(members, "weight");
  return filledUp(members.map(({ weight }) => Math.floor(perWeight * weight)));
}

export const groupMinWidth = (item: Item): number => item.minWidth + sumOf(item.breakWith, "minWidth");

/** Adds what rounding leaves over to the last share. */
function filledUp(shares: number[]): number[] {
  const rest = shares.reduce((left, share) => left - share, 100);
  return shares.map((share, index) => (index === shares.length - 1 ? share + rest : share));
}
