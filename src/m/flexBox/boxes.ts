// What the box, its item data, its renderer and the styling helper all ask.

import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import type FlexBox from "./FlexBox";
import type FlexItemData from "./FlexItemData";

export type Axis = "horizontal" | "vertical";

const AXES: Partial<Record<string, Axis>> = {
  Row: "horizontal",
  RowReverse: "horizontal",
  Column: "vertical",
  ColumnReverse: "vertical",
};

/** Returns the axis of a direction, or nothing for an inherited one. */
export const axisOf = (direction: string): Axis | undefined => AXES[direction];

/** Returns the axis that the box's class stands for, or nothing for a plain flex box. */
export function intendedAxis(box: Control): Axis | undefined {
  if (isA(box, "qel.m.HBox")) return "horizontal";
  return isA(box, "qel.m.VBox") ? "vertical" : undefined;
}

export function enclosingBox(control: Control): FlexBox | undefined {
  const parent = control.getParent();
  return isA(parent, "qel.m.FlexBox") ? parent : undefined;
}

export function itemDataOf(item: Pick<Control, "getLayoutData"> | undefined): FlexItemData | undefined {
  const data = item?.getLayoutData();
  return isA(data, "qel.m.FlexItemData") ? data : undefined;
}

/** Tells whether a width is a share of a row. What is 100% wide takes what the others leave. */
export const isShare = (width: unknown): width is string =>
  typeof width === "string" && width.includes("%") && width !== "100%";

/** Returns an enumeration value as CSS writes it: "row-reverse" for RowReverse, "flex-start" for Start. */
export function cssValue(value: string): string {
  const dashed = value
    .replace(/\W+/g, "-")
    .replace(/([a-z\d])([A-Z])/g, "$1-$2")
    .toLowerCase();
  return dashed === "start" || dashed === "end" ? `flex-${dashed}` : dashed;
}

export const displayValue = (box: FlexBox): string => (box.getDisplayInline() ? "inline-flex" : "flex");
