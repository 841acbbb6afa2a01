import { declareEnum, type EnumValue } from "../base/classes";

/** The background of a container; the theme sets the opacity of `Translucent`. */
export const BackgroundDesign = declareEnum("qel.m.BackgroundDesign", ["Solid", "Transparent", "Translucent"]);
export type BackgroundDesign = EnumValue<typeof BackgroundDesign>;

/** The look of a bar; with `Auto` it follows from where the bar stands. */
export const BarDesign = declareEnum("qel.m.BarDesign", ["Auto", "Header", "SubHeader", "Footer"]);
export type BarDesign = EnumValue<typeof BarDesign>;

/** The look of a button. `Back` and `Up` show an arrow, and `Emphasized` marks the main action. */
export const ButtonType = declareEnum("qel.m.ButtonType", [
  "Default",
  "Back",
  "Accept",
  "Reject",
  "Transparent",
  "Up",
  "Unstyled",
  "Emphasized",
]);
export type ButtonType = EnumValue<typeof ButtonType>;

export const DateTimeInputType = declareEnum("qel.m.DateTimeInputType", ["Date", "DateTime", "Time"]);
export type DateTimeInputType = EnumValue<typeof DateTimeInputType>;

/** `Message` is the narrow form that a message box has. */
export const DialogType = declareEnum("qel.m.DialogType", ["Standard", "Message"]);
export type DialogType = EnumValue<typeof DialogType>;

/** The data type of a facet's values. */
export const FacetFilterListDataType = declareEnum("qel.m.FacetFilterListDataType", [
  "Date",
  "DateTime",
  "Time",
  "Integer",
  "Float",
  "String",
  "Boolean",
]);
export type FacetFilterListDataType = EnumValue<typeof FacetFilterListDataType>;

/** `Simple` shows a button per facet, `Light` a single summary line. */
export const FacetFilterType = declareEnum("qel.m.FacetFilterType", ["Simple", "Light"]);
export type FacetFilterType = EnumValue<typeof FacetFilterType>;

/** How the items of a flex box are aligned on its cross axis. */
export const FlexAlignItems = declareEnum("qel.m.FlexAlignItems", [
  "Start",
  "End",
  "Center",
  "Baseline",
  "Stretch",
  "Inherit",
]);
export type FlexAlignItems = EnumValue<typeof FlexAlignItems>;

/** How one item is aligned on the cross axis; `Auto` follows the box. */
export const FlexAlignSelf = declareEnum("qel.m.FlexAlignSelf", [
  "Auto",
  "Start",
  "End",
  "Center",
  "Baseline",
  "Stretch",
  "Inherit",
]);
export type FlexAlignSelf = EnumValue<typeof FlexAlignSelf>;

/** The main axis of a flex box. */
export const FlexDirection = declareEnum("qel.m.FlexDirection", [
  "Row",
  "Column",
  "RowReverse",
  "ColumnReverse",
  "Inherit",
]);
export type FlexDirection = EnumValue<typeof FlexDirection>;

/** How the items of a flex box are spread along its main axis. */
export const FlexJustifyContent = declareEnum("qel.m.FlexJustifyContent", [
  "Start",
  "End",
  "Center",
  "SpaceBetween",
  "SpaceAround",
  "Inherit",
]);
export type FlexJustifyContent = EnumValue<typeof FlexJustifyContent>;

/** Whether a flex box is made of `div` elements or is a list. */
export const FlexRendertype = declareEnum("qel.m.FlexRendertype", ["Div", "List"]);
export type FlexRendertype = EnumValue<typeof FlexRendertype>;

export const HeaderLevel = declareEnum("qel.m.HeaderLevel", ["H1", "H2", "H3", "H4", "H5", "H6"]);
export type HeaderLevel = EnumValue<typeof HeaderLevel>;

/** The element that a bar renders as. */
export const IBarHTMLTag = declareEnum("qel.m.IBarHTMLTag", ["Div", "Header", "Footer"]);
export type IBarHTMLTag = EnumValue<typeof IBarHTMLTag>;

/** Whether a tab's icon and texts stand side by side or are stacked. */
export const IconTabFilterDesign = declareEnum("qel.m.IconTabFilterDesign", ["Horizontal", "Vertical"]);
export type IconTabFilterDesign = EnumValue<typeof IconTabFilterDesign>;

/** The kind of a text field, by which a device picks its soft keyboard. */
export const InputType = declareEnum("qel.m.InputType", [
  "Text",
  "Date",
  "Datetime",
  "DatetimeLocale",
  "Email",
  "Month",
  "Number",
  "Tel",
  "Time",
  "Url",
  "Week",
  "Password",
]);
export type InputType = EnumValue<typeof InputType>;

export const LabelDesign = declareEnum("qel.m.LabelDesign", ["Bold", "Standard"]);
export type LabelDesign = EnumValue<typeof LabelDesign>;

export const ListHeaderDesign = declareEnum("qel.m.ListHeaderDesign", ["Standard", "Plain"]);
export type ListHeaderDesign = EnumValue<typeof ListHeaderDesign>;

/** How the rows of a list are selected. `SingleSelectMaster` highlights the row and shows no selector. */
export const ListMode = declareEnum("qel.m.ListMode", [
  "None",
  "SingleSelect",
  "MultiSelect",
  "Delete",
  "SingleSelectMaster",
  "SingleSelectLeft",
]);
export type ListMode = EnumValue<typeof ListMode>;

/** Whether lines run around every row, only between rows, or nowhere. */
export const ListSeparators = declareEnum("qel.m.ListSeparators", ["All", "Inner", "None"]);
export type ListSeparators = EnumValue<typeof ListSeparators>;

/** What a row offers: a detail button, a navigation arrow, or just being pressed (`Active`). */
export const ListType = declareEnum("qel.m.ListType", [
  "Inactive",
  "Detail",
  "Navigation",
  "Active",
  "DetailAndActive",
]);
export type ListType = EnumValue<typeof ListType>;

/** The kind of a personalisation panel. */
export const P13nPanelType = declareEnum("qel.m.P13nPanelType", ["sort", "filter", "group", "columns"]);
export type P13nPanelType = EnumValue<typeof P13nPanelType>;

/** `List` is the background for a page whose content is a list. */
export const PageBackgroundDesign = declareEnum("qel.m.PageBackgroundDesign", [
  "Standard",
  "List",
  "Solid",
  "Transparent",
]);
export type PageBackgroundDesign = EnumValue<typeof PageBackgroundDesign>;

/** The side of its opener on which a popover opens. The last three choose by the room there is. */
export const PlacementType = declareEnum("qel.m.PlacementType", [
  "Left",
  "Right",
  "Top",
  "Bottom",
  "Vertical",
  "Horizontal",
  "Auto",
]);
export type PlacementType = EnumValue<typeof PlacementType>;

export const VerticalPlacementType = declareEnum("qel.m.VerticalPlacementType", ["Top", "Bottom", "Vertical"]);
export type VerticalPlacementType = EnumValue<typeof VerticalPlacementType>;

/** Whether a popped-in cell stands below its column's header, beside it, or alone. */
export const PopinDisplay = declareEnum("qel.m.PopinDisplay", ["Block", "Inline", "WithoutHeader"]);
export type PopinDisplay = EnumValue<typeof PopinDisplay>;

/** Whether a rating is shown rounded to whole or to half values. */
export const RatingIndicatorVisualMode = declareEnum("qel.m.RatingIndicatorVisualMode", ["Full", "Half"]);
export type RatingIndicatorVisualMode = EnumValue<typeof RatingIndicatorVisualMode>;

/** Named screen widths; `qel.m.ScreenSizes` has their pixels. */
export const ScreenSize = declareEnum("qel.m.ScreenSize", [
  "Phone",
  "Tablet",
  "Desktop",
  "XXSmall",
  "XSmall",
  "Small",
  "Medium",
  "Large",
  "XLarge",
  "XXLarge",
]);
export type ScreenSize = EnumValue<typeof ScreenSize>;

export const SelectType = declareEnum("qel.m.SelectType", ["Default", "IconOnly"]);
export type SelectType = EnumValue<typeof SelectType>;

/** When, and in what form, a split container shows its master area. */
export const SplitAppMode = declareEnum("qel.m.SplitAppMode", [
  "ShowHideMode",
  "StretchCompressMode",
  "PopoverMode",
  "HideMode",
]);
export type SplitAppMode = EnumValue<typeof SplitAppMode>;

export const StandardTileType = declareEnum("qel.m.StandardTileType", ["Create", "Monitor", "None"]);
export type StandardTileType = EnumValue<typeof StandardTileType>;

export const SwipeDirection = declareEnum("qel.m.SwipeDirection", ["LeftToRight", "RightToLeft", "Both"]);
export type SwipeDirection = EnumValue<typeof SwipeDirection>;

/** Whether a switch shows texts or accept and reject icons. */
export const SwitchType = declareEnum("qel.m.SwitchType", ["Default", "AcceptReject"]);
export type SwitchType = EnumValue<typeof SwitchType>;

/** The look of a toolbar; with `Auto` the control that contains it decides. */
export const ToolbarDesign = declareEnum("qel.m.ToolbarDesign", ["Auto", "Transparent", "Info", "Solid"]);
export type ToolbarDesign = EnumValue<typeof ToolbarDesign>;
