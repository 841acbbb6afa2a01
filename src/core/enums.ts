import { declareEnum, type EnumValue } from "../base/classes";

/** How an input or a status is marked. */
export const ValueState = declareEnum("qel.ui.core.ValueState", ["None", "Warning", "Error", "Success"]);
export type ValueState = EnumValue<typeof ValueState>;

/** The direction of a text; `Inherit` takes that of its surroundings. */
export const TextDirection = declareEnum("qel.ui.core.TextDirection", ["Inherit", "LTR", "RTL"]);
export type TextDirection = EnumValue<typeof TextDirection>;

/** `Begin` and `End` follow the text direction; `Initial` leaves the alignment to the style sheet. */
export const TextAlign = declareEnum("qel.ui.core.TextAlign", ["Begin", "End", "Left", "Right", "Center", "Initial"]);
export type TextAlign = EnumValue<typeof TextAlign>;

export const VerticalAlign = declareEnum("qel.ui.core.VerticalAlign", ["Inherit", "Top", "Middle", "Bottom"]);
export type VerticalAlign = EnumValue<typeof VerticalAlign>;

/** How a multi-line input wraps; `Hard` also puts the line breaks into a submitted value. */
export const Wrapping = declareEnum("qel.ui.core.Wrapping", ["Soft", "Hard", "Off"]);
export type Wrapping = EnumValue<typeof Wrapping>;

export { MessageType } from "../model/message/messageType";

/** Where a popup is in its life; it is `OPENING` or `CLOSING` while its animation runs. */
export const OpenState = declareEnum("qel.ui.core.OpenState", ["CLOSED", "OPENING", "OPEN", "CLOSING"]);
export type OpenState = EnumValue<typeof OpenState>;

export const Orientation = declareEnum("qel.ui.core.Orientation", ["Horizontal", "Vertical"]);
export type Orientation = EnumValue<typeof Orientation>;

/** The heading level of a title; with `Auto` the control that shows it decides. */
export const TitleLevel = declareEnum("qel.ui.core.TitleLevel", ["Auto", "H1", "H2", "H3", "H4", "H5", "H6"]);
export type TitleLevel = EnumValue<typeof TitleLevel>;

/** The semantic colours of an icon, which the theme supplies. */
export const IconColor = declareEnum("qel.ui.core.IconColor", [
  "Default",
  "Positive",
  "Negative",
  "Critical",
  "Neutral",
]);
export type IconColor = EnumValue<typeof IconColor>;

/** The language in which a view is written. */
export const ViewType = declareEnum("qel.ui.core.mvc.ViewType", ["XML", "JS", "JSON", "HTML", "Template"]);
export type ViewType = EnumValue<typeof ViewType>;
