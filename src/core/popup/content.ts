import { isA, type Optional } from "../../base/classes";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { $, type DomEvent, type ElementSet } from "../../platform/dom";
import type Control from "../Control";
import type Element from "../Element";
import type UIArea from "../UIArea";

/** A control, which the popup renders; an element that is rendered already; or a DOM node. */
export type PopupContent = Element | HTMLElement | ElementSet;

export function idOf(content: Optional<PopupContent>): string {
  if (isA(content, "qel.ui.core.Element")) return content.getId();
  return (content && "id" in content && content.id) || "";
}

export function rootOf(content: Optional<PopupContent>): ElementSet {
  if (!content) return $();
  return isA(content, "qel.ui.core.Element") ? content.$() : $(content);
}

export function renderIntoStaticArea(control: Control): void {
  log.info(`Rendering of popup content: ${control.getId()}`);
  getCore().getRenderManager().render(control, getCore().getStaticAreaRef());
}

export function getStaticArea(): UIArea {
  try {
    const area = getCore().getUIArea(getCore().getStaticAreaRef());
    if (!area) throw new Error("The static node has no UI area");
    return area;
  } catch (error) {
    log.error(error);
    throw new Error("Popup cannot be opened because static UIArea cannot be determined.");
  }
}

/** Logs a warning if the content belongs to no UI area, or to another than `expected`. */
export function warnIfUnconnected(content: Optional<PopupContent>, expected?: UIArea): void {
  if (!isA(content, "qel.ui.core.Element")) return;
  const area = content.getUIArea();
  if (!area) {
    log.warning("The Popup content is NOT connected with an UIArea and may not work properly!");
  } else if (expected && area.getRootNode().id !== expected.getRootNode().id) {
    log.warning("The Popup content is NOT connected with the static-UIArea and may not work properly!");
  }
}

/** Tells whether the renderer has given the root a position of its own. */
export function hasOwnPlace({ style }: HTMLElement): boolean {
  return [style.left, style.right, style.top, style.bottom].some((value) => value && value !== "auto");
}

/** A delegate for a control that a popup has put away. A rendering drops the styles that hide it, so they are set again. */
export const STAYS_AWAY = {
  onAfterRendering(this: Element): void {
    if (this.$().parent().is(getCore().getStaticAreaRef())) putAway(this.$());
  },
};

export function putAway(root: ElementSet): void {
  root.css({ display: "none", visibility: "hidden", left: "0px", top: "0px", right: "" });
}

const CLOSING_CLASS = "qelUiPopupClosing";

const stopPropagation = (event: DomEvent) => event.stopPropagation();

/** Keeps presses and keys from the controls of a closing popup, so that a double tap on "Save" saves once. */
export function ignoreInput(root: ElementSet, ignore: boolean): ElementSet {
  return root.toggleClass(CLOSING_CLASS, ignore)[ignore ? "on" : "off"]("keydown", stopPropagation);
}

/** Tells whether something has the focus that does not lie in a closing popup. */
export function isFocusPlaced(): boolean {
  const { activeElement } = document;
  return !!activeElement && activeElement !== document.body && !activeElement.closest(`.${CLOSING_CLASS}`);
}
