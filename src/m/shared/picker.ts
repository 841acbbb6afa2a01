// The popup in which a select or a combo box lists its items: a popover flush with the field, or a dialog.

import { isA, type Optional } from "../../base/classes";
import { callMethod, hasMethod } from "../../base/managed/members";
import type Control from "../../core/Control";
import type Element from "../../core/Element";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { containsOrEquals } from "../../kit/dom";
import { load } from "../../kit/load";
import type Dialog from "../dialog/Dialog";
import type InputBase from "../input/InputBase";
import type { default as Popover, Opener } from "../popover/Popover";
import { isShown } from "./popups";
import { offerItems } from "./standIns";

export type PickerType = "Popover" | "Dialog";

export interface PickerPopover extends Popover {
  open(): this;
  _getAnchor(): Opener | null;
  _removeArrow(): void;
  _setPosition(): void;
}

export type Picker = PickerPopover | Dialog;

export interface PickerOwner extends Control {
  getPickerType(): PickerType;
  open(): unknown;
  close(): unknown;
  isOpen(): boolean;
  isOpenArea(node: Node): boolean;
  hasContent(): boolean;
  _createPopover(): PickerPopover;
  _createDialog(): Dialog;
  onBeforeOpen(): void;
  onAfterOpen(): void;
  onBeforeClose(): void;
  onAfterClose(): void;
  onBeforeRenderingPicker(): void;
  onAfterRenderingPicker(): void;
}

export const pickerTypeOfDevice = (): PickerType => (Device.system.phone ? "Dialog" : "Popover");

/** Returns the owner's picker, if it has been made. */
export const pickerOf = (owner: Control): Picker | null => owner.getAggregation<Picker>("picker");

/** Tells whether the picker is opening or open. */
export const isPickerShown = (owner: Control): boolean => isShown(pickerOf(owner)?.oPopup ?? null);

/** Tells whether the owner's list, which closes, is about to open again for what has been typed meanwhile. */
export const isReopening = (owner: Control): boolean => popoverOf(owner)?._isReopening() ?? false;

export function popoverOf<Found extends PickerPopover = PickerPopover>(owner: Control): Found | null {
  const picker = owner.getAggregation<Found>("picker");
  return isA(picker, "qel.m.Popover") ? picker : null;
}

/** Makes the owner's `picker` around its list, and connects its events to the owner's hooks. */
export function buildPicker(owner: PickerOwner, type: PickerType, styleClass: string, list: Control | null): Picker {
  const picker = owner[`_create${type}`]();
  owner.setAggregation("picker", picker, true);
  offerItems(owner, picker);
  picker.setHorizontalScrolling(false);
  picker.addStyleClass(styleClass);
  picker.attachEvent("beforeOpen", owner.onBeforeOpen, owner);
  picker.attachEvent("afterOpen", owner.onAfterOpen, owner);
  picker.attachEvent("beforeClose", owner.onBeforeClose, owner);
  picker.attachEvent("afterClose", owner.onAfterClose, owner);
  picker.addEventDelegate({
    onBeforeRendering: () => owner.onBeforeRenderingPicker(),
    onAfterRendering: () => owner.onAfterRenderingPicker(),
  });
  picker.addContent(list);
  return picker;
}

/** Calls the owner's method that is named `prefix` and the picker type, if it has one. */
export function callTypeHook(owner: PickerOwner, prefix: string): void {
  const hook = prefix + owner.getPickerType();
  if (hasMethod(owner, hook)) callMethod(owner, hook);
}

/** Opens or closes the picker for a tap in the open area. The owner looks pressed while it is open. */
export function toggleByTap(owner: PickerOwner, target: Node, pressedClass: string): void {
  if (owner.isOpenArea(target)) {
    if (owner.isOpen()) {
      owner.close();
      owner.removeStyleClass(pressedClass);
      return;
    }
    if (owner.hasContent()) owner.open();
  }
  if (owner.isOpen()) owner.addStyleClass(pressedClass);
}

/** Ends the pressed look after a touch in the open area, unless the owner has an open list to show. */
export function endPress(owner: PickerOwner, target: Node, pressedClass: string): void {
  if (owner.isOpenArea(target) && !(owner.isOpen() && owner.hasContent())) owner.removeStyleClass(pressedClass);
}

// The popover

export function createPopover(owner: Control): Popover {
  return new (load("qel/m/Popover"))({
    showHeader: false,
    placement: "Vertical",
    offsetX: 0,
    offsetY: 0,
    initialFocus: owner,
    bounce: false,
  });
}

/** Makes the popover hang at an anchor without arrow or gap, with their begin edges aligned. */
export function decoratePopover(popover: Popover, getAnchor: () => Opener | null): PickerPopover {
  const picker: PickerPopover = Object.assign(popover, {
    open: () => (isShown(popover.oPopup) ? picker : picker.openBy(getAnchor())),
    _getAnchor: getAnchor,
    _removeArrow() {
      popover._marginTop = popover._marginLeft = popover._marginRight = popover._marginBottom = 0;
      popover._arrowOffset = 0;
      popover._offsets = ["0 0", "0 0", "0 0", "0 0"];
    },
    _setPosition() {
      popover._myPositions = ["begin bottom", "begin center", "begin top", "end center"];
      popover._atPositions = ["begin top", "end center", "begin bottom", "begin center"];
    },
    _setArrowPosition() {},
  });
  alignPopover(picker);
  return picker;
}

export function alignPopover(popover: PickerPopover | null): void {
  popover?._removeArrow();
  popover?._setPosition();
}

// The dialog

/** Makes the picker dialog. A tap on its header closes it; that bar and its field get `classPrefix` + "Bar" and "Input". */
export function createDialog(classPrefix: string): Dialog {
  const field = new (load("qel/m/InputBase"))({ width: "100%", editable: false }).addStyleClass(`${classPrefix}Input`);
  const header = new (load("qel/m/Bar"))({ contentLeft: field }).addStyleClass(`${classPrefix}Bar`);
  const dialog = new (load("qel/m/Dialog"))({ stretchOnPhone: true, customHeader: header });
  header.attachBrowserEvent("tap", () => void dialog.close());
  return dialog;
}

export function headerFieldOf(picker: Picker | null): InputBase | undefined {
  const header = picker?.getCustomHeader();
  const field = isA(header, "qel.m.Bar") ? header.getContentLeft().at(0) : undefined;
  return isA(field, "qel.m.InputBase") ? field : undefined;
}

// While it is open

/** Scrolls the open picker just far enough to show the entry. The page never scrolls. */
export function scrollToEntry(picker: Picker | null, entry: Optional<Element>): void {
  const [scroller, node] = [picker?.getScrollDelegate(), entry?.getDomRef()];
  const viewport = picker?.getDomRef("scroll")?.parentElement;
  if (!picker?.isOpen() || !scroller || !viewport || !node) return;

  const [view, box] = [viewport.getBoundingClientRect(), node.getBoundingClientRect()];
  const distance = Math.min(box.top - view.top, Math.max(box.bottom - view.bottom, 0));
  if (distance !== 0) scroller.scrollTo(0, scroller.getScrollTop() + distance, 0);
}

/** Returns the focus node of the control that takes the focus. */
export function focusTargetOf({ relatedControlId }: FocusLeaveEvent): HTMLElement | null {
  return (relatedControlId && getCore().byId(relatedControlId)?.getFocusDomRef()) || null;
}

/** Gives the focus back to the field on a desktop, when the user clicks or scrolls in the picker. */
export function keepFocusInField(owner: Control, event: FocusLeaveEvent): void {
  const target = focusTargetOf(event);
  if (Device.system.desktop && target && containsOrEquals(pickerOf(owner)?.getFocusDomRef(), target)) owner.focus();
}
