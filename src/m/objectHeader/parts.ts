// The markup that both layouts have in common.

import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { libraryText } from "../shared/texts";
import type ObjectHeader from "./ObjectHeader";

/** A title with a word like this may have to be broken inside it. */
const LONG_WORD = /[^\s-]{20}/;

/** Ends an open tag with its classes. */
export function finishTag(rm: RenderWriter, ...classes: (string | false)[]): void {
  // A condition that fails passes false on to addClass. Classes that a caller added earlier end up
  // in the same tag.
  for (const name of classes) rm.addClass(name);
  rm.writeClasses().write(">");
}

/**
 * The box is written even if there is no control to put into it.
 */
export function renderInBox(rm: RenderWriter, control: Control | undefined, ...classes: (string | false)[]): void {
  finishTag(rm.write("<div"), ...classes);
  rm.renderControl(control);
  rm.write("</div>");
}

export function startRoot(rm: RenderWriter, header: ObjectHeader, styleClass: string): void {
  rm.write("<div").writeControlData(header).writeAccessibilityState(header, { role: "region" });
  writeTooltip(rm, header);
  finishTag(rm, styleClass);
}

/** Opens the tag of the title element, an anchor if the title is active, and returns the matching end tag. */
export function startTitle(rm: RenderWriter, header: ObjectHeader, suffix: string, inactiveTag: string): string {
  const tag = header.getTitleActive() ? "a" : inactiveTag;
  // The tag is left open for further attributes and classes. The caller ends it with finishTag,
  // writes the content and then the returned end tag.
  rm.write(`<${tag} id="${header.getId()}-${suffix}"`);
  if (header.getTitleActive()) writeDestination(rm, header);
  // Counts characters between blanks and hyphens: a hyphenated name with parts of 11 and 15 gets
  // the class, while an unbroken run of 20 does not and may break anywhere it must.
  if (!LONG_WORD.test(header.getTitle())) rm.addClass("qelMOHRTitleNoWordBreak");
  return `</${tag}>`;
}

function writeDestination(rm: RenderWriter, header: ObjectHeader): void {
  // An anchor without an address is neither focusable nor a link to assistive technology, so both
  // are stated here for titles that have no destination.
  rm.writeAttribute("tabindex", 0).writeAccessibilityState({ role: "link" });
  // Without a destination, target is left out along with href.
  if (!header._hasDestination("title")) return;
  rm.writeAttributeEscaped("href", header.getTitleHref());
  if (header.getTitleTarget()) rm.writeAttributeEscaped("target", header.getTitleTarget());
}

export function renderTitleArrow(rm: RenderWriter, header: ObjectHeader, styleClass: string): void {
  if (!header.getShowTitleSelector()) return;
  rm.write(`<span id="${header.getId()}-titleArrow" class="${styleClass}">`);
  rm.renderControl(header._oTitleArrowIcon);
  rm.write("</span>");
}

export function renderIcon(rm: RenderWriter, header: ObjectHeader): void {
  rm.write(`<div id="${header.getId()}-icon"`);
  if (header.getIconActive()) {
    // The icon has no text of its own, so the link needs a label.
    rm.writeAttribute("tabindex", 0).writeAccessibilityState({ role: "link", label: libraryText("OH_ARIA_ICON") });
  }
  finishTag(rm, "qelMOHIcon", header.getIconActive() && "qelMPointer");
  rm.renderControl(header._getImageControl());
  rm.write("</div>");
}

export function renderIntro(rm: RenderWriter, header: ObjectHeader, styleClass: string): void {
  if (!header.getIntro()) return;
  // The active class is built from the layout's own: qelMOHIntro gives qelMOHIntroActive.
  renderInBox(rm, header._createIntro(), styleClass, header.getIntroActive() && `${styleClass}Active`);
}

export function renderMarkers(rm: RenderWriter, header: ObjectHeader, ...classes: string[]): void {
  finishTag(rm.write("<div"), "qelMObjStatusMarker", ...classes);
  if (header.getMarkFavorite()) rm.renderControl(header._oFavIcon);
  if (header.getMarkFlagged()) rm.renderControl(header._oFlagIcon);
  // With neither mark set, the placeholder fills the box instead of leaving it empty.
  if (!header.getMarkFavorite() && !header.getMarkFlagged()) rm.renderControl(header._oPlaceholderIcon);
  rm.write("</div>");
}

/**
 * Renders the header container. In the responsive layout a tab bar's tabs are part of the header, and its content
 * follows.
 */
export function renderContainer(rm: RenderWriter, header: ObjectHeader): void {
  const container = header.getHeaderContainer();
  if (isA(container, "qel.m.IconTabBar")) {
    // Set at every rendering and before the bar is rendered below, so a bar whose header changes
    // its layout does not keep the former value.
    container._bHideHeader = header.getResponsive();
    // A hidden bar must not leave its tabs behind in the header.
    if (container._bHideHeader && container.getVisible()) renderInBox(rm, container._getIconTabHeader(), "qelMOHRTabs");
  }
  rm.renderControl(container);
}
