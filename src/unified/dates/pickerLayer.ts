import type Control from "../../core/Control";
import { renderControlsInto } from "../../core/rendering/inPlace";
import type Calendar from "./Calendar";

/** What a calendar shows. */
export const Mode = { Days: 0, Months: 1, Years: 2 } as const;
export type Mode = (typeof Mode)[keyof typeof Mode];

/** Lays a picker over the calendar's days, rendering it if need be. The focus stays where it is. */
export function revealPicker(calendar: Calendar, picker: Control): void {
  const content = calendar.getDomRef("content");
  if (content && !picker.getDomRef()) renderControlsInto(content, [picker], true);
  picker.$().add(calendar.$("contentOver")).css("display", "");
}

export function concealPicker(calendar: Calendar, picker: Control): void {
  picker.$().add(calendar.$("contentOver")).css("display", "none");
}
