// A date picker's popup. It is made, and the unified library loaded, only when it opens for the first time.

import type Event from "../../base/Event";
import { closePicker, openPicker } from "../../base/managed/atWork";
import type Popup from "../../core/popup/Popup";
import { getCore } from "../../kit/core";
import { load } from "../../kit/load";
import type Calendar from "../../unified/dates/Calendar";
import type DatePicker from "./DatePicker";

const COMPACT = "qelUiSizeCompact";

export const isOpen = (picker: DatePicker): boolean => picker._oPopup?.isOpen() ?? false;

export function _toggleOpen(picker: DatePicker): void {
  if (!picker._isChangeable()) return;
  if (isOpen(picker)) picker._oPopup?.close();
  else _open(picker);
}

export function _open(picker: DatePicker): void {
  if (!picker._isChangeable() || isOpen(picker)) return;
  const popup = (picker._oPopup ??= createPopup(picker));
  popup.setContent((picker._oCalendar ??= createCalendar(picker)));

  if (picker._getFieldText() !== picker._formatValue(picker.getDateValue())) picker.onChange();
  // A listener of the change may have taken the picker away.
  if (!picker.getDomRef()) return;
  picker._fillDateRange();

  const edge = picker.getTextAlign() === "End" ? "end" : "begin";
  popup.setAutoCloseAreas([picker.getDomRef()]);
  openPicker(picker, popup);
  popup.open(0, `${edge} top`, `${edge} bottom-4`, picker, null, "fit flipfit", true);
}

/** Closes the popup and gives the focus back to the field, without that opening it again. */
export function returnToField(picker: DatePicker): void {
  picker._oPopup?.close();
  picker._bFocusNoPopup = true;
  picker.focus();
}

/** Brings an open calendar in line with dates that were set from outside. */
export function showPickersDates(picker: DatePicker): void {
  if (isOpen(picker)) picker._fillDateRange();
}

export function _cancel(picker: DatePicker): void {
  if (isOpen(picker)) returnToField(picker);
}

export function reposition(picker: DatePicker): void {
  const popup = picker._oPopup;
  if (popup?.isOpen() && popup._oLastPosition) popup._applyPosition(popup._oLastPosition);
}

function createPopup(picker: DatePicker): Popup {
  const popup = new (load("qel/ui/core/Popup"))();
  popup.setAutoClose(true).setDurations(0, 0);
  return popup.attachOpened(() => _handleOpened(picker)).attachClosed(() => closePicker(picker));
}

function createCalendar(picker: DatePicker): Calendar {
  getCore().loadLibrary("qel.ui.unified");
  picker._oDateRange = new (load("qel/ui/unified/DateRange"))();
  const calendar = new (load("qel/ui/unified/Calendar"))(`${picker.getId()}-cal`, {
    intervalSelection: picker._bIntervalSelection,
    selectedDates: [picker._oDateRange],
    select: [picker._selectDate, picker],
    cancel: () => _cancel(picker),
  });
  calendar.attachEvent("_renderMonth", (event: Event<{ days: number }>) => {
    _resizeCalendar(picker, event.getParameter("days"));
  });
  if (picker.getDomRef()?.closest(`.${COMPACT}`)) calendar.addStyleClass(COMPACT);
  return calendar.setPopupMode(true).setParent(picker, undefined, true);
}

function _handleOpened(picker: DatePicker): void {
  picker._renderedDays = picker._oCalendar?.$().find(".qelUiCalDay").length;
}

/** Places the popup again when a month has more weeks, so that it does not run off the page. */
function _resizeCalendar(picker: DatePicker, days: number): void {
  if (days <= (picker._renderedDays ?? Infinity)) return;
  picker._renderedDays = days;
  reposition(picker);
}
