import type { ElementSet } from "../dom";

export interface Names {
  /** Sunday first. */
  dayNames: readonly string[];
  dayNamesShort: readonly string[];
  monthNames: readonly string[];
  monthNamesShort: readonly string[];
}

/** The texts are markup; the names are plain text. */
export interface Language extends Names {
  setText: string;
  cancelText: string;
  nowText: string;
  yearText: string;
  monthText: string;
  dayText: string;
  hourText: string;
  minuteText: string;
  secText: string;
}

export interface Settings extends Language {
  /** "date", "time" or "datetime". */
  preset: string;
  /** The key of a registered language. */
  lang: string;
  /** How a wheel is turned besides by keys: "scroller" by dragging, "buttons" by its two arrows, "mixed" by both. */
  mode: string;
  /** "bubble" at the field; "modal", "top" or "bottom" over the dimmed page. */
  display: string;
  /** A class for the dialog's root. */
  theme: string;
  rows: number;
  /** The least width of a wheel, and the height of a row, in pixels. */
  width: number;
  height: number;
  showLabel: boolean;
  /** Markup in which "{value}" stands for the value's text, or a function from that text to markup. */
  headerText: string | false | ((valueText: string) => string);
  showOnFocus: boolean;
  showOnTap: boolean;
  disabled: boolean;

  /** The year wheel also reaches a date that lies outside these. */
  startYear: number;
  endYear: number;
  dateFormat: string;
  timeFormat: string;
  /** Stands between date and time in the value's text. */
  separator: string;
  /** Patterns whose letters say which wheels there are, in which order and form. */
  dateOrder: string;
  timeWheels: string;

  /** The dialog is in the page, but has not been placed yet. */
  onMarkupReady?(root: ElementSet, instance: { settings: Settings }): void;
  onShow?(root: ElementSet): void;
  onClose?(): void;
  /** The user has confirmed, the dialog is closed, and the field holds the text. */
  onSelect?(valueText: string): void;
}

const DAYS = "Sunday Monday Tuesday Wednesday Thursday Friday Saturday".split(" ");
const MONTHS = "January February March April May June July August September October November December".split(" ");
const shorten = (names: string[]) => names.map((name) => name.slice(0, 3));

export const DEFAULTS: Settings = {
  preset: "date",
  lang: "en",
  mode: "scroller",
  display: "modal",
  theme: "",
  rows: 3,
  width: 64,
  height: 40,
  showLabel: true,
  headerText: "{value}",
  showOnFocus: false,
  showOnTap: true,
  disabled: false,

  startYear: new Date().getFullYear() - 150,
  endYear: new Date().getFullYear() + 50,
  dateFormat: "yy-mm-dd",
  timeFormat: "HH:ii",
  separator: " ",
  dateOrder: "yymmdd",
  timeWheels: "HHii",

  setText: "OK",
  cancelText: "Cancel",
  nowText: "Now",
  yearText: "Year",
  monthText: "Month",
  dayText: "Day",
  hourText: "Hours",
  minuteText: "Minutes",
  secText: "Seconds",
  dayNames: DAYS,
  dayNamesShort: shorten(DAYS),
  monthNames: MONTHS,
  monthNamesShort: shorten(MONTHS),
};
