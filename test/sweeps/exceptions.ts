// What the sweeps let pass, each with its reason.

/** Controls that only work inside another; a gallery scene covers them. */
export const NOT_ON_THEIR_OWN: Record<string, string> = {
  "qel.m.P13nColumnsItem": "is listed as a control, but is an item",
  "qel.ui.core.mvc.HTMLView": "needs a definition",
  "qel.ui.core.mvc.JSONView": "needs a definition",
  "qel.ui.core.mvc.JSView": "needs a definition",
  "qel.ui.core.mvc.TemplateView": "needs a definition",
  "qel.ui.core.mvc.View": "needs settings",
  "qel.ui.core.mvc.XMLView": "needs a definition",
  "qel.ui.unified.FileUploader": "needs a library that supplies its text field and button",
};

/** Fields that a phone's user does not type into. */
export const NOT_TYPED_ON_A_PHONE: Record<string, string> = {
  DatePicker: "is read-only there: the date is picked",
  DateRangeSelection: "is read-only there: the dates are picked",
};

/** Where a rendering of the control sends the focus elsewhere on purpose: the class, and the nodes that lose it. */
export const MOVES_THE_FOCUS: { className: string; selector: string; reason: string }[] = [
  {
    className: "qel.m.ListBase",
    selector: ".qelMListNoData, .qelMListTbl > :not(tbody) > tr, .qelMListTbl tr:not([data-qel-ui])",
    reason: "a list gives the focus of its own rows (header, footer, no data) back to its root",
  },
  {
    className: "qel.m.MultiComboBox",
    selector: ".qelMMultiComboBoxList .qelMCb",
    reason: "each rendering makes the rows anew, and the new row takes the focus of the old one's check box",
  },
  {
    className: "qel.ui.unified.Calendar",
    selector: ".qelUiCal, .qelUiCalMonth, .qelUiCalYear",
    reason: "a calendar always renders its day view, where the focused day takes the focus",
  },
  {
    className: "qel.ui.unified.Calendar",
    selector: ".qelUiCalMulti *",
    reason: "the focused day's month becomes the first of those shown",
  },
];

/** Properties whose job is to show markup, as "class.property". */
export const SHOWS_MARKUP: Record<string, string> = {
  "qel.ui.core.HTML.content": "is the way to put markup into a page",
};

/** What a control writes to its model unasked, as "Class.property from value". */
export const WRITES_ON_ITS_OWN: Record<string, string> = {
  'Select.selectedKey from ""': "a select always shows an item, so it picks the first and tells the model",
};

/** Settings whose effect is meant to depend on when they are set, as "Class.setting". The markup sweep leaves them out. */
export const DEPENDS_ON_ITS_MOMENT: Record<string, string> = {
  "Carousel.pageIndicatorPlacement": "makes room below the rendered pages, whether or not the indicator is shown",
  "P13nDialog.title": "adding a panel sets the title",
  "P13nDialog.verticalScrolling": "showing a panel takes over that panel's setting",
  "P13nPanel.type": "is read when the panel is added to the dialog",
  "P13nPanel.verticalScrolling": "is read when the panel is shown",
  "P13nPanel.visible": "adding a panel to the dialog decides which one is shown",
  "Tokenizer.width": "is applied to the rendered element only",
  "VerticalProgressIndicator.percentage": "the default tooltip follows with the next rendering",
};

/** Classes that only animate a change, and so differ with what was shown before. */
export const ANIMATION_CLASSES = ["qelMLIBSelectAnimation", "qelMTCAnim"];

/** Accessibility findings that follow from markup on which applications rely: the rule, and where it may be broken. */
export const KNOWN_FINDINGS: { rule: string; selector: string; reason: string }[] = [
  { rule: "nested-interactive", selector: "li.qelMLIB", reason: "a row is an option, and may hold any control" },
  { rule: "aria-required-children", selector: ".qelMListTbl", reason: "header and footer have the role 'rowheader'" },
  { rule: "aria-required-parent", selector: ".qelMListTbl > :not(tbody) *", reason: "their cells lie in no 'row'" },
  { rule: "aria-allowed-attr", selector: ".qelUiMnu", reason: "a menu tells its level" },
  { rule: "color-contrast", selector: ".qelUiFupInputMask > *", reason: "the file input is meant to be unseen" },
  { rule: "aria-valid-attr-value", selector: ".qelUiMnuItm[aria-owns]", reason: "an item names its closed submenu" },
  { rule: "aria-required-parent", selector: ".qelUiCalWeekNum", reason: "a week's number lies in its first day" },
  { rule: "label-content-name-mismatch", selector: ".qelUiCalFirstWDay", reason: "that number is no part of the day" },
  { rule: "aria-required-children", selector: ".qelUiCalMonthView", reason: "the days' container can take the focus" },
  { rule: "aria-allowed-attr", selector: ".qelMDP > input", reason: "a date picker tells that it has one line" },
  { rule: "aria-required-attr", selector: ".qelMDP > input", reason: "it owns its calendar, open or not" },
  { rule: "aria-valid-attr-value", selector: ".qelMDP > input", reason: "that calendar is made at the first opening" },
  { rule: "label-title-only", selector: "[aria-describedby$=stateText]", reason: "a placeholder names it" },
  { rule: "label-content-name-mismatch", selector: ".qelMITBItem", reason: "a tab tells its text before its count" },
  {
    rule: "label-content-name-mismatch",
    selector: ".qelMFeedListItemTitleDiv",
    reason: "its name leaves out the time",
  },
  { rule: "aria-required-children", selector: ".qelMITH", reason: "arrows and separators stand among the tabs" },
  { rule: "aria-required-children", selector: ".qelMCrsl", reason: "arrows and bullets stand beside the pages" },
  { rule: "aria-allowed-attr", selector: ".qelMCrsl", reason: "the list names the page on display" },
  { rule: "aria-valid-attr-value", selector: ".qelUiVerticalProgressOuterContainer", reason: "its values end in %" },
  { rule: "aria-roles", selector: ".qelMLabel", reason: "a label has the role 'label'" },
  { rule: "aria-allowed-attr", selector: ".qelMLabelRequired", reason: "a label tells that its field is required" },
  { rule: "aria-allowed-attr", selector: ".qelUiForm[aria-readonly]", reason: "a form tells that it is not editable" },
  { rule: "aria-required-attr", selector: "div.qelMTitle", reason: "the level Auto is a heading without a level" },
  { rule: "aria-required-attr", selector: ".qelMPanelHdr", reason: "a header text is a heading without a level" },
  { rule: "aria-required-attr", selector: ".qelMComboBoxBase", reason: "the inner input tells the state" },
  { rule: "aria-input-field-name", selector: ".qelMComboBoxBaseList > ul", reason: "its field has the name" },
  { rule: "color-contrast", selector: ".qelMComboBoxBaseDisabled .qelMTokenText", reason: "the field is disabled" },
  { rule: "color-contrast", selector: ".qelMComboBoxBaseItemDisabled *", reason: "the item is disabled" },
  { rule: "aria-required-attr", selector: ".qelMSltPressed", reason: "a select does not name its list" },
  { rule: "aria-input-field-name", selector: ".qelMSelectList", reason: "the list tells only its role" },
  { rule: "aria-required-children", selector: ".qelMSelectList", reason: "separators stand among the options" },
  { rule: "aria-allowed-attr", selector: ".qelMSelectListSeparatorItem", reason: "it is counted like an option" },
];

/** Where actions and titles may lie outside their box on a phone. */
export const MAY_BE_OUT_OF_VIEW: { selector: string; reason: string }[] = [
  { selector: ".qelUiFupInputMask", reason: "the unseen file input is oversized, so as to cover the whole control" },
  { selector: ".qelMBarContainer[style*='width: 0px']", reason: "a bar's right area may take all of its room" },
  { selector: "html:has(.galleryScene > .qelUiHLayoutNoWrap)", reason: "the layout is told to keep one line" },
];

/** What a finger moves on purpose, and in which direction. */
export const FOLLOWS_A_FINGER: { className: string; axis: "x" | "y"; reason: string }[] = [
  { className: "qel.m.Slider", axis: "x", reason: "its handle is dragged" },
  { className: "qel.m.Switch", axis: "x", reason: "its handle is dragged" },
  { className: "qel.m.RatingIndicator", axis: "x", reason: "a rating is chosen by moving along the symbols" },
  { className: "qel.m.Carousel", axis: "x", reason: "a swipe turns the page" },
  { className: "qel.m.TileContainer", axis: "x", reason: "a swipe turns the page" },
  { className: "qel.ui.layout.Splitter", axis: "x", reason: "its bar is dragged" },
  { className: "qel.ui.layout.Splitter", axis: "y", reason: "so is that between areas one above the other" },
];

/** Properties that tell how far something is scrolled, as "class.property". */
export const FOLLOWS_SCROLLING: Record<string, string> = {
  "qel.ui.core.ScrollBar.scrollPosition": "the scroll bar is there for that",
};

/** Fired by what closes at any touch beside it, as a picker does. */
export const CLOSES_BESIDE = /^qel\.(m\.Popover|ui\.core\.Popup)\.(beforeClose|closed|afterClose)$/;

/** Where the second tap of a double tap is meant to do something else. */
export const TAKES_A_SECOND_TAP: { selector: string; reason: string }[] = [
  { selector: ".qelMToken", reason: "where tokens are swiped, a tap selects one and the next deletes it" },
  { selector: ".qelUiMnuItm[aria-haspopup=true]", reason: "a tap opens the submenu, and the next closes it" },
  { selector: "body:has(.qelMMessageToast) .qelMBtn", reason: "a message opens by itself, so the next tap counts" },
];
