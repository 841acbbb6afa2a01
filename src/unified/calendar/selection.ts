/*
 * Works out what part a day plays in a date range and expresses it as CSS classes. `spanOf`
 * converts a range to UTC days, and `selectionIn` compares a day with the resulting span.
 * `SELECTION_CLASSES` serves both the renderer and `markCell`, so new and updated cells get the
 * same classes. Days are compared by their exact time, so callers must pass UTC days.
 */
import type DateRange from "../dates/DateRange";
import type DateTypeRange from "../dates/DateTypeRange";
import CalendarUtils from "./CalendarUtils";
import { isSameDay } from "./days";

/** A date range in UTC days. */
export interface Span {
  start: Date;
  end?: Date;
}

export interface SpecialSpan extends Span {
  range: DateTypeRange;
}

/** The part that a day plays in the selection. */
export const Selection = { None: 0, Single: 1, Start: 2, End: 3, Between: 4, StartAndEnd: 5 } as const;
export type Selection = (typeof Selection)[keyof typeof Selection];

const SELECTED = "qelUiCalDaySel";
const START = "qelUiCalDaySelStart";
const END = "qelUiCalDaySelEnd";
const BETWEEN = "qelUiCalDaySelBetween";

export const SELECTION_CLASSES: Record<Selection, string[]> = {
  [Selection.None]: [],
  [Selection.Single]: [SELECTED],
  [Selection.Start]: [SELECTED, START],
  [Selection.End]: [SELECTED, END],
  [Selection.Between]: [SELECTED, BETWEEN],
  [Selection.StartAndEnd]: [SELECTED, START, END],
};

/** Converts a date range to UTC days. Returns undefined for a range without a start. */
export function spanOf(range: DateRange | undefined): Span | undefined {
  const start = CalendarUtils._createUTCDate(range?.getStartDate());
  return start && { start, end: CalendarUtils._createUTCDate(range?.getEndDate()) };
}

/**
 * Both ends belong to the span, and a span without an end covers its start alone.
 */
export function covers({ start, end = start }: Span, day: Date): boolean {
  return start <= day && day <= end;
}

export function selectionIn({ start, end }: Span, day: Date): Selection {
  if (!end) return isSameDay(day, start) ? Selection.Single : Selection.None;
  // For 5 to 8 March, the 5th is `Start`, the 8th `End`, and the 6th and 7th are `Between`. For 5
  // to 5 March the day is `StartAndEnd`, which differs from `Single`, where no end is set.
  if (isSameDay(day, start)) return isSameDay(day, end) ? Selection.StartAndEnd : Selection.Start;
  if (isSameDay(day, end)) return Selection.End;
  return start < day && day < end ? Selection.Between : Selection.None;
}

/** Leaves a rendered cell with exactly the marks of `selection`. */
export function markCell(cell: HTMLElement, selection: Selection): void {
  const isSelected = selection !== Selection.None;
  // Must run before the classes change, since the old mark tells whether `aria-selected` needs to
  // be reset. Cells that were and stay unselected are not touched here.
  if (isSelected || cell.classList.contains(SELECTED)) cell.setAttribute("aria-selected", String(isSelected));
  for (const name of [SELECTED, START, END, BETWEEN]) {
    cell.classList.toggle(name, SELECTION_CLASSES[selection].includes(name));
  }
}
