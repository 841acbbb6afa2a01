import { utcDay } from "./days";

export const DAY_CLASS = "qelUiCalDay";
export const OTHER_MONTH_CLASS = "qelUiCalDayOtherMonth";
export const KEY_ATTRIBUTE = "data-qel-day";

export interface DayCell {
  node: HTMLElement;
  /** Missing after 9999-12-31, where a key has a digit too many. */
  day?: Date;
  isOtherMonth: boolean;
}

export function readCell(node: HTMLElement): DayCell {
  const fields = /^(\d{4})(\d\d)(\d\d)$/.exec(node.getAttribute(KEY_ATTRIBUTE) ?? "")?.map(Number);
  return {
    node,
    day: fields && utcDay(fields[1], fields[2] - 1, fields[3]),
    isOtherMonth: node.classList.contains(OTHER_MONTH_CLASS),
  };
}

/** Returns the cell that the mouse points at. A day's number counts as its cell, a week's number does not. */
export function cellAt(target: EventTarget): DayCell | undefined {
  if (!(target instanceof HTMLElement)) return undefined;
  const node = target.classList.contains("qelUiCalDayNum") ? target.parentElement : target;
  return node?.classList.contains(DAY_CLASS) ? readCell(node) : undefined;
}
