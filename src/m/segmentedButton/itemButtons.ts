// The button that shows an item of a segmented button.

import { showsItem } from "../../base/managed/atWork";
import Button from "../button/Button";
import type SegmentedButtonItem from "./SegmentedButtonItem";

const COPIED = ["text", "icon", "enabled", "textDirection", "width"];

/** Makes the button. Its id follows from the item's, so that the focus returns to it when both are made anew. */
export function createItemButton(item: SegmentedButtonItem, controlId: string): Button {
  const button = new Button(`${controlId}-${item.getId()}`, { press: () => item.firePress() });
  showsItem(button, item);
  return button;
}

export function copySettings(button: Button, item: SegmentedButtonItem): void {
  for (const name of COPIED) button.prop(name, item.prop(name));
  button.setTooltip(item.getTooltip_AsString());
}

/** Copies the item's bound settings again. The others are left, since an application may have set them on the button. */
export function followBoundSettings(button: Button, item: SegmentedButtonItem): void {
  for (const name of COPIED) if (item.isBound(name)) button.prop(name, item.prop(name));
  if (item.isBound("tooltip")) button.setTooltip(item.getTooltip_AsString());
}
