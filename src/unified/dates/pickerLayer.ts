import type Control from "../../core/Control";
import { getCore } from "../../kit/core";
import type Calendar from "./Calendar";

/** What a calendar shows. */
export const Mode = { Days: 0, Months: 1, Years: 2 } as const;
export type Mode = (typeof Mode)[keyof typeof Mode];

/** Lays a picker over the calendar's days, rendering it if need be. The focus stays where it is. */
export function revealPicker(calendar: Calendar, picker: Control): void {
  const content = calendar.getDomRef("content");
  if (content && !picker.getDomRef()) {
    const rm = getCore().createRenderManager();
    rm.renderControl(picker);
    rm.flush(content, false, true);
    rm.destroy();
  }
  picker.$().add(calendar.$("contentOver")).css("display", "");
}

export function concealPicker(calendar: Calendar, picker: Control): void {
  picker.$().add(calendar.$("contentOver")).css("display", "none");
}
