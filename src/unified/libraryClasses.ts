// prettier-ignore
export const controls: string[] = [
  "qel.ui.unified.calendar.Header",
  "qel.ui.unified.calendar.Month",
  "qel.ui.unified.calendar.MonthPicker",
  "qel.ui.unified.calendar.YearPicker",
  "qel.ui.unified.Calendar",
  "qel.ui.unified.CalendarLegend",
  "qel.ui.unified.Menu",
];

// prettier-ignore
export const elements: string[] = [
  "qel.ui.unified.CalendarLegendItem",
  "qel.ui.unified.DateRange",
  "qel.ui.unified.DateTypeRange",
  "qel.ui.unified.MenuItem",
  "qel.ui.unified.MenuItemBase",
  "qel.ui.unified.MenuTextFieldItem",
];
