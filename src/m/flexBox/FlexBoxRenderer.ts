/*
 * Writes the HTML of a flex box and of the wrappers around its items. For a box inside another
 * one, `render` first queues the item class and styles, which land on the next tag written: an
 * `li` if the outer box is a list, otherwise the box's own root. `renderRoot` then writes that
 * root and goes through the items, handing hidden items and nested boxes straight to the render
 * manager and putting the others in a wrapper.
 */
import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import { addWidth, writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { encodeHTML } from "../../kit/encoders";
import { log } from "../../kit/log";
import { support } from "../../kit/support";
import { axisOf, enclosingBox, intendedAxis, isShare, itemDataOf } from "./boxes";
import type FlexBox from "./FlexBox";
import FlexBoxStylingHelper from "./FlexBoxStylingHelper";

const DIRECTION_CLASSES = { horizontal: "qelMHBox", vertical: "qelMVBox" };

const WRONG_AXIS_ERRORS = {
  horizontal: "Flex direction cannot be set to Row or RowReverse on VBox controls.",
  vertical: "Flex direction cannot be set to Column or ColumnReverse on HBox controls.",
};

/** What wraps or cuts its texts where a row is too narrow for them. */
const YIELDING_CLASSES = [
  "qel.m.Text",
  "qel.m.Title",
  "qel.m.Label",
  "qel.m.Link",
  "qel.m.ObjectIdentifier",
  "qel.m.ListBase",
];

const FlexBoxRenderer = {
  /** Set for good in a browser without flexible boxes; no flexible box styles are written then. */
  usePolyfill: false,

  render(rm: RenderWriter, box: FlexBox): void {
    if (!support.flexBoxLayout && !support.newFlexBoxLayout && !support.ie10FlexBoxLayout) {
      log.warning("This browser does not support Flexible Box Layouts natively.");
      FlexBoxRenderer.usePolyfill = true;
    }

    const isListEntry = Boolean(box._enclosingList());
    if (enclosingBox(box)) {
      rm.addClass("qelMFlexItem");
      addItemStyles(rm, box);
    }
    // Writing the queued classes and styles here uses them up, so the item class stays on the `li`
    // and off the root inside it. `FlexItemData` looks for the nearest node with that class when
    // it restyles a nested box.
    if (isListEntry) rm.write("<li").writeClasses().writeStyles().write(">");
    renderRoot(rm, box);
    if (isListEntry) rm.write("</li>");
  },
};

function renderRoot(rm: RenderWriter, box: FlexBox): void {
  const [tag, wrapperTag] = box.getRenderType() === "List" ? ["ul", "li"] : ["div", "div"];
  rm.write(`<${tag}`).writeControlData(box).addClass("qelMFlexBox").addClass(directionClass(box));
  if (box.getDirection() === "RowReverse") rm.addClass("qelMHBoxReverse");
  const items = box.getItems().filter((item) => item.getVisible());
  // The first share found decides. With exactly two visible items the row also carries its value
  // in `--share`; with any other number it gets only the general class.
  const share = items.map((item) => shareOf(item, box)).find(Boolean);
  if (share && items.length === 2) rm.addClass("qelMHBoxPair").addStyle("--share", share);
  else rm.addClass(share && "qelMHBoxShared");
  rm.addClass(axisOf(box.getDirection()) === "horizontal" && areChoices(items) && "qelMHBoxChoices");
  rm.writeClasses();
  addWidth(rm, box.getWidth());
  rm.addStyle("height", box.getHeight() || null);
  // Comes after width and height, so that the `auto` and `100%` of an outermost box with
  // `fitContainer` win over them.
  if (!FlexBoxRenderer.usePolyfill) FlexBoxStylingHelper.setFlexBoxStyles(rm, box);
  rm.writeStyles();
  if (box.getFitContainer()) rm.writeAttribute("data-qel-ui-fills-parent", "alone");
  writeTooltip(rm, box);
  rm.write(">");

  for (const item of box.getItems()) {
    if (!item.getVisible() || isA(item, "qel.m.FlexBox")) rm.renderControl(item);
    else renderWrapped(rm, item, wrapperTag, shareOf(item, box));
  }
  rm.write(`</${tag}>`);
}

function directionClass(box: FlexBox): string | undefined {
  const axis = axisOf(box.getDirection());
  if (!axis) return undefined;
  // A box without an intended axis is compared with its own axis and passes. On a conflict the
  // class is left out, but rendering goes on.
  if (axis === (intendedAxis(box) ?? axis)) return DIRECTION_CLASSES[axis];
  log.error(WRONG_AXIS_ERRORS[axis]);
  return undefined;
}

function renderWrapped(rm: RenderWriter, item: Control, tag: string, share?: string): void {
  const data = itemDataOf(item);
  rm.write(`<${tag}`);
  if (data) {
    // The wrapper takes the id of the layout data, through which `FlexItemData` later finds the
    // node to restyle.
    rm.writeAttribute("id", data.getId()).addClass(encodeHTML(data.getStyleClass()));
    addItemStyles(rm, item);
    if (isA(item, "qel.m.ScrollContainer")) rm.addStyle("height", "100%");
  }
  if (share) rm.addClass("qelMFlexItemShare").addStyle("width", share);
  rm.addClass(YIELDING_CLASSES.some((name) => isA(item, name)) && "qelMFlexItemYielding");
  rm.addClass("qelMFlexItem").writeClasses().writeStyles().write(">").renderControl(item);
  rm.write(`</${tag}>`);
}

/** Tells whether a row offers several choices, and at most buttons beside them. */
function areChoices(items: readonly Control[]): boolean {
  // Two check boxes and a button give 3 - 1 = 2 choices and pass; one check box and a button give
  // 1 and fail.
  const others = items.filter((item) => !isA(item, "qel.m.CheckBox") && !isA(item, "qel.m.RadioButton"));
  return items.length - others.length > 1 && others.every((item) => isA(item, "qel.m.Button"));
}

/** Returns the width of an item without layout data if that is a share of its row. */
function shareOf(item: Control, box: FlexBox): string | undefined {
  if (item.getLayoutData() || axisOf(box.getDirection()) !== "horizontal") return undefined;
  // A control that has no `width` property yields false here instead of being asked for it.
  const width = item.getMetadata().hasProperty("width") && item.prop("width");
  return isShare(width) ? width : undefined;
}

function addItemStyles(rm: RenderWriter, item: Control): void {
  const data = itemDataOf(item);
  if (data && !FlexBoxRenderer.usePolyfill) FlexBoxStylingHelper.setFlexItemStyles(rm, data);
}

export default FlexBoxRenderer;
