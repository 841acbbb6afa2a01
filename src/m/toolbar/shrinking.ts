import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import { getCore } from "../../kit/core";
import { pixelsPerRem } from "../../kit/dom";

export const SHRINK_CLASS = "qelMTBShrinkItem";
/** Marks an item whose layout data forbids shrinking. */
const RIGID_CLASS = "qelMTBRigidItem";
/** Marks an item that takes a share of the toolbar, and so is the first to give way. */
const SHARE_CLASS = "qelMTBShareItem";

/** What has no width that its content asks for. */
const FIELDS = ["InputBase", "SearchField", "Select", "SegmentedButton", "Slider", "ProgressIndicator", "CheckBox"];

/** Tells whether an item is a field, which gives way before texts do, and before an overflow toolbar moves its buttons. */
export function isField(item: Control): boolean {
  return FIELDS.some((name) => isA(item, `qel.m.${name}`));
}

/** Tells whether a width is relative: a whole percentage, "auto", "inherit" or empty. */
export function isRelativeWidth(width: string): boolean {
  return /^([-+]?\d+%|auto|inherit|)$/i.test(width);
}

/** Returns the `width` property of the control with that id, or "". Nothing is measured. */
export function getOrigWidth(id: string): string {
  const width = getCore().byId(id)?.prop("width");
  return typeof width === "string" ? width : "";
}

/** Tells whether a fixed width is above all that fields need in a tight toolbar. */
function isWide(width: string): boolean {
  const pixels = parseFloat(width) * (width.endsWith("px") ? 1 : pixelsPerRem());
  return /\d(px|r?em)$/.test(width) && pixels > 8 * pixelsPerRem();
}

function isShrinkable(item: Control): boolean {
  const width = getOrigWidth(item.getId());
  const layoutData = item.getLayoutData();
  // A search field of 15rem would be cut on a phone.
  if (!isRelativeWidth(width)) return isField(item) && !isA(layoutData, "qel.m.ToolbarLayoutData") && isWide(width);

  if (isA(layoutData, "qel.m.ToolbarLayoutData")) return layoutData.getShrinkable();
  if (width.endsWith("%") || isA(item, "qel.ui.core.IShrinkable") || isA(item, "qel.m.Title")) return true;
  if (isField(item)) return true;
  return item.getDomRef()?.firstChild?.nodeType === Node.TEXT_NODE;
}

/**
 * Sets or removes an item's shrink class, and tells whether the item may shrink. For a spacer it only tells whether it
 * is flexible.
 */
export function checkShrinkable(item: Control, shrinkClass = SHRINK_CLASS): boolean {
  if (isA(item, "qel.m.ToolbarSpacer")) return isRelativeWidth(item.getWidth());

  const shrinkable = isShrinkable(item);
  item.toggleStyleClass(shrinkClass, shrinkable);
  item.toggleStyleClass(RIGID_CLASS, !shrinkable && isA(item.getLayoutData(), "qel.m.ToolbarLayoutData"));
  item.toggleStyleClass(SHARE_CLASS, shrinkable && getOrigWidth(item.getId()).endsWith("%"));
  return shrinkable;
}
