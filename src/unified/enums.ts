import { declareEnum, type EnumValue } from "../base/classes";

/** Marks for special days. The theme gives each a colour, and the application a meaning. */
export const CalendarDayType = declareEnum("qel.ui.unified.CalendarDayType", [
  "Type01",
  "Type02",
  "Type03",
  "Type04",
  "Type05",
  "Type06",
  "Type07",
  "Type08",
  "Type09",
  "Type10",
]);
export type CalendarDayType = EnumValue<typeof CalendarDayType>;

/** How a content switcher goes from one content to the other. */
export const ContentSwitcherAnimation = declareEnum("qel.ui.unified.ContentSwitcherAnimation", [
  "None",
  "Fade",
  "ZoomIn",
  "ZoomOut",
  "Rotate",
  "SlideRight",
  "SlideOver",
]);
export type ContentSwitcherAnimation = EnumValue<typeof ContentSwitcherAnimation>;
