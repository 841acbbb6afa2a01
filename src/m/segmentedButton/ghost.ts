// The hidden element in which the content of a segment is measured. A page has at most one.

import { getCore } from "../../kit/core";
import { byId } from "../../kit/dom";
import { $, type ElementSet } from "../../platform/dom";
import type Button from "../button/Button";

const GHOST_ID = "segMtBtn_calc";

export function createGhost(): ElementSet {
  return $(
    `<ul id="${GHOST_ID}" class="qelMSegBIcons qelMBtn qelMBtnDefault qelMBtnPaddingLeft">` +
      '<li class="qelMBtnContent qelMSegBBtn"></li></ul>',
  );
}

/** Returns the measuring element that is in the document, if any. */
export function findGhost(): ElementSet | undefined {
  const ghost = byId(GHOST_ID);
  return ghost.length > 0 ? ghost : undefined;
}

/** Fills the measuring element with a button's text and a copy of its rendered icon, without the icon's id. */
export function fillGhost(ghost: ElementSet, button: Button): void {
  const icon = button.$("img").clone().removeAttr("id data-qel-ui");
  const isMixed = icon.length > 0 && button.getText() !== "";
  ghost.children().text(button.getText()).prepend(icon).toggleClass("qelMSegBBtnMixed", isMixed);
}

export function measureGhost(ghost: ElementSet): number {
  // Joined Arabic letters reach a little beyond their measured width.
  const allowance = getCore().getConfiguration().getLanguage() === "ar" ? 1 : 0;
  return (ghost.children().outerWidth() ?? 0) + allowance;
}
