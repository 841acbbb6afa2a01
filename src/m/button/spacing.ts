// The classes that lay out a button's face. The renderer writes them, and the setters keep a rendered button in step.

import type Button from "./Button";

export const ICON_PLACES = ["qelMBtnIconLeft", "qelMBtnIconRight", "qelMBtnBackIconLeft"];
export const TEXT_MARGINS = ["qelMBtnContentLeft", "qelMBtnContentRight", "qelMBtnBackContentRight"];

export function hasBackArrow(button: Button): boolean {
  return button.getType() === "Back" || button.getType() === "Up";
}

/** Tells whether the button shows the back arrow and an icon, with no text to give the face its width. */
export function showsIconPair(button: Button): boolean {
  return hasBackArrow(button) && Boolean(button.getIcon()) && !button._getText();
}

/** Returns the classes that pad the face on each side where no icon stands. */
export function facePadding(button: Button): string[] {
  const iconFirst = button.getIconFirst();
  const hasIcon = Boolean(button.getIcon());
  const hasText = Boolean(button._getText());
  const classes = [];
  if (!hasBackArrow(button) && (!hasIcon || (hasText && !iconFirst))) classes.push("qelMBtnPaddingLeft");
  if (hasText && (!hasIcon || iconFirst)) classes.push("qelMBtnPaddingRight");
  return classes;
}

/** Returns the class that places the icon beside the text. An icon without a text needs none, and is centred. */
export function iconPlace(button: Button): string[] {
  if (!button._getText()) return [];
  if (!button.getIconFirst()) return ["qelMBtnIconRight"];
  return [hasBackArrow(button) ? "qelMBtnBackIconLeft" : "qelMBtnIconLeft"];
}

/** Returns the classes that keep the text clear of the arrow and the icon. They name the side on which the text stands. */
export function textMargins(button: Button): string[] {
  const besideArrow = hasBackArrow(button) ? ["qelMBtnContentRight"] : [];
  if (!button.getIcon()) return besideArrow;
  if (!button.getIconFirst()) return [...besideArrow, "qelMBtnContentLeft"];
  return [hasBackArrow(button) ? "qelMBtnBackContentRight" : "qelMBtnContentRight"];
}
