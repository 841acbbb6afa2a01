/*
 * Builds the popover's own header, a bar that is created when a title or button first needs it,
 * and places the title and up to two buttons in it. The popover holds the references in its
 * fields, while the bar's areas decide whether a button still counts. A caller reaches the buttons
 * through the handlers, which lead to the functions for reading and setting them here.
 */
import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import Bar from "../bar/Bar";
import { imposeType } from "../button/looks";
import { buttonHandlers, type ButtonPlace, isButtonPlace } from "../shared/popups";
import Title from "../text/Title";
import type Popover from "./Popover";

const PLACES = {
  beginButton: { member: "_beginButton", area: "contentLeft" },
  endButton: { member: "_endButton", area: "contentRight" },
} as const;

export function ensureBar(popover: Popover): Bar {
  if (!popover._internalHeader) {
    popover._internalHeader = new Bar(`${popover.getId()}-intHeader`);
    popover.setAggregation("_internalHeader", popover._internalHeader, true);
  }
  return popover._internalHeader;
}

export function showTitle(popover: Popover, text: string): void {
  if (!popover._headerTitle) {
    popover._headerTitle = new Title(`${popover.getId()}-title`, { level: "H1" });
    ensureBar(popover).addContentMiddle(popover._headerTitle);
  }
  popover._headerTitle.setText(text);
}

/** Returns the begin or end button, unless it has been destroyed or moved elsewhere. */
export function getButton(popover: Popover, place: ButtonPlace): Control | null {
  const { member, area } = PLACES[place];
  const button = popover[member];
  return button && popover._internalHeader?._peekAggregation(area).includes(button) ? button : null;
}

export function handlersOf(popover: Popover, name: string): ReturnType<typeof buttonHandlers> | undefined {
  if (!isButtonPlace(name)) return undefined;
  return buttonHandlers(
    () => getButton(popover, name),
    (button) => setButton(popover, name, button),
  );
}

export function setButton(popover: Popover, place: ButtonPlace, candidate: unknown): void {
  // Validation comes first, so a candidate it rejects leaves the bar and the fields untouched. The
  // former button has to be read before the field is overwritten. Passing null where no button
  // stands returns early, without creating a bar.
  const button = popover.validateAggregation(place, candidate ?? null, false) as Control | null;
  const former = getButton(popover, place);
  if (button === former) return;

  const { member, area } = PLACES[place];
  const bar = ensureBar(popover);
  // Setting the same button at the other place moves it to that area of the bar; this field then
  // still points to it, but getButton finds it missing from its old area and returns null.
  popover[member] = button;
  if (isA(button, "qel.m.Button")) imposeType(button, () => "Transparent");
  if (former) bar.removeAggregation(area, former, true);
  if (place === "beginButton") bar.addAggregation(area, button, true);
  else bar.insertAggregation(area, button, 1, true);
  bar.invalidate();
}
