// What the grids of days, months and years have in common.

import type Control from "../../core/Control";
import ItemNavigation, { type NavigationEvent, type NavigationParameters } from "../../core/delegate/ItemNavigation";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import type { DomEvent } from "../../platform/dom";

type NavigationListeners = Partial<Record<keyof typeof ItemNavigation.Events, (report: NavigationParameters) => void>>;

/** Makes the grid's keyboard delegate. Keys with Alt are left to whatever is around the calendar. */
export function addGridNavigation(grid: Control, listeners: NavigationListeners): ItemNavigation {
  const navigation = new ItemNavigation();
  for (const [name, listener] of Object.entries(listeners)) {
    navigation.attachEvent(name, (event: NavigationEvent) => listener(event.getParameters()));
  }
  navigation.setHomeEndColumnMode(true, true);
  navigation.setDisabledModifiers({ qelnext: ["alt"], qelprevious: ["alt"], qelhome: ["alt"], qelend: ["alt"] });
  // A press picks a cell, and is none on the list row or tile around the calendar.
  grid.addDelegate(navigation).addDelegate({ ontouchstart: (event: ControlEvent) => event.setMarked() });
  return navigation;
}

export function cellsOf(grid: Control, className: string): HTMLElement[] {
  return grid.$().find(`.${className}`).get();
}

export function isPress(event: DomEvent | undefined): event is DomEvent {
  return event?.type === "mousedown" && !event.button;
}

/** Keeps a press from moving the focus or closing a popup, since its cell may be hidden or replaced by now. */
export function keepPopupOpen(press: DomEvent): void {
  press.preventDefault();
  press.setMark("cancelAutoClose");
}

export interface BorderStep {
  direction: 1 | -1;
  unit: "cell" | "row" | "page";
}

/** Returns the step that a key asks for at a grid's border. */
export function stepOf(key: DomEvent | undefined): BorderStep | undefined {
  switch (key?.type) {
    case "qelnext":
    case "qelnextmodifiers":
      return { direction: 1, unit: key.keyCode === KeyCodes.ARROW_DOWN ? "row" : "cell" };
    case "qelprevious":
    case "qelpreviousmodifiers":
      return { direction: -1, unit: key.keyCode === KeyCodes.ARROW_UP ? "row" : "cell" };
    case "qelpagedown":
      return { direction: 1, unit: "page" };
    case "qelpageup":
      return { direction: -1, unit: "page" };
    default:
      return undefined;
  }
}

export const isTooNarrow = (cell: HTMLElement): boolean => cell.clientWidth < cell.scrollWidth;

export interface PickerCell {
  id: string;
  text: string | number;
  label?: string;
  isSelected: boolean;
}

/** Writes the whole markup of a picker. The classes of its root and of the selected cell follow from `cellClass`. */
export function renderPicker(
  rm: RenderWriter,
  picker: Control & { _iColumns: number },
  cellClass: string,
  cells: PickerCell[],
): void {
  rm.write("<div").writeControlData(picker).addClass(`${cellClass}Picker`).writeClasses();
  writeTooltip(rm, picker);
  rm.writeAccessibilityState(picker, { role: "grid", readonly: true, multiselectable: false }).write(">");
  for (let start = 0; start < cells.length; start += picker._iColumns) {
    rm.write("<div").writeAccessibilityState({ role: "row" }).write(">");
    for (const { id, text, label, isSelected } of cells.slice(start, start + picker._iColumns)) {
      rm.write("<div").writeAttribute("id", id).writeAttribute("tabindex", -1);
      rm.addClass(cellClass).addClass(isSelected && `${cellClass}Sel`);
      rm.writeClasses().writeAccessibilityState({ role: "gridcell", label });
      rm.write(">").writeEscaped(text).write("</div>");
    }
    rm.write("</div>");
  }
  rm.write("</div>");
}
