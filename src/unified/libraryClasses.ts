// prettier-ignore
export const controls: string[] = [
  "qel.ui.unified.calendar.Header",
  "qel.ui.unified.calendar.Month",
  "qel.ui.unified.calendar.MonthPicker",
  "qel.ui.unified.calendar.YearPicker",
  "qel.ui.unified.Calendar",
  "qel.ui.unified.CalendarLegend",
  "qel.ui.unified.ContentSwitcher",
  "qel.ui.unified.Currency",
  "qel.ui.unified.FileUploader",
  "qel.ui.unified.Menu",
  "qel.ui.unified.Shell",
  "qel.ui.unified.ShellLayout",
  "qel.ui.unified.ShellOverlay",
  "qel.ui.unified.SplitContainer",
];

// prettier-ignore
export const elements: string[] = [
  "qel.ui.unified.CalendarLegendItem",
  "qel.ui.unified.DateRange",
  "qel.ui.unified.DateTypeRange",
  "qel.ui.unified.FileUploaderParameter",
  "qel.ui.unified.MenuItem",
  "qel.ui.unified.MenuItemBase",
  "qel.ui.unified.MenuTextFieldItem",
  "qel.ui.unified.ShellHeadItem",
  "qel.ui.unified.ShellHeadUserItem",
];
