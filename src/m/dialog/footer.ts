// The footer toolbar holds a spacer, and behind it either the dialog's `buttons` or, while there are none, its begin and
// end button. On a phone those two are plain aggregations and never enter the toolbar.

import type { Handler, Operation } from "../../base/managed/forwarding";
import Control from "../../core/Control";
import Device from "../../kit/Device";
import { log } from "../../kit/log";
import type Button from "../button/Button";
import { makeTransparent } from "../button/looks";
import { buttonHandlers, type ButtonPlace, isButtonPlace } from "../shared/popups";
import Toolbar from "../toolbar/Toolbar";
import ToolbarSpacer from "../toolbar/ToolbarSpacer";
import type Dialog from "./Dialog";

const PLACES = {
  beginButton: { member: "_oBeginButton", index: 1 },
  endButton: { member: "_oEndButton", index: 2 },
} as const;
const PLACE_NAMES = ["beginButton", "endButton"] as const;

/** The dialog that was last given a button as its begin or end button. The button's parent may not tell. */
const holders = new WeakMap<Button, Dialog>();

function ensureToolbar(dialog: Dialog): Toolbar {
  if (dialog._oToolbar) return dialog._oToolbar;

  const toolbar = new Toolbar(`${dialog.getId()}-footer`, { content: new ToolbarSpacer() });
  toolbar.addDelegate({ onAfterRendering: () => dialog._onResize() });
  toolbar.addStyleClass("qelMTBNoBorders").applyTagAndContextClassFor("footer");
  // Press handlers like to close their button's parent.
  Object.assign(toolbar, { close: () => closeFromToolbar(dialog) });
  // A phone's plain footer has the same id. If the toolbar took that node for its own, it would render itself over it.
  const getDomRef = toolbar.getDomRef.bind(toolbar);
  toolbar.getDomRef = (suffix) => (dialog.$("footer").hasClass("qelMDialogActions") ? null : getDomRef(suffix));
  dialog.setAggregation("_toolbar", toolbar);
  return (dialog._oToolbar = toolbar);
}

function closeFromToolbar(dialog: Dialog): void {
  log.warning(
    `Function 'close' is called on the internal Toolbar instance instead of the Dialog instance with id '${dialog.getId()}'. ` +
      "Although the function call is forwarded to the Dialog instance, the 'close' function should be called on the Dialog instance directly.",
  );
  dialog.close();
}

/** Returns the buttons in the toolbar. */
export function shownButtons(dialog: Dialog): Button[] {
  return dialog._oToolbar?.getAggregation<Button[]>("content", []).slice(1) ?? [];
}

/** Tells whether `buttons` holds any, after dropping those that were destroyed or moved elsewhere. */
function hasListedButtons(dialog: Dialog): boolean {
  dialog._aButtons = shownButtons(dialog).filter((button) => dialog._aButtons.includes(button));
  return dialog._aButtons.length > 0;
}

/** Returns the names of the aggregations whose children do not have the dialog as their parent. */
export function forwardedAggregations(dialog: Dialog): string[] {
  return [...(hasListedButtons(dialog) ? ["buttons"] : []), ...(Device.system.phone ? [] : PLACE_NAMES)];
}

/**
 * Answers for the button aggregations. A last argument of true passes the footer by, for the dialog's own begin or end
 * button.
 */
export function handlerOf(dialog: Dialog, name: string, operation: Operation, args: unknown[]): Handler | undefined {
  if (name === "buttons") return listHandlers(dialog)[operation];
  const passesBy = args[operation === "setAggregation" ? 2 : 1] === true;
  if (!isButtonPlace(name) || passesBy) return undefined;
  return buttonHandlers(
    () => getButton(dialog, name),
    (button) => setButton(dialog, name, button),
  )[operation];
}

// The begin and the end button

export function getButton(dialog: Dialog, place: ButtonPlace): Button | null {
  if (Device.system.phone) return Control.prototype.getAggregation.call(dialog, place) as Button | null;
  const { member } = PLACES[place];
  const button = dialog[member];
  const hasMovedAway = (button?.getParent() ?? dialog._oToolbar) !== dialog._oToolbar;
  if (!button || button.bIsDestroyed || hasMovedAway) return (dialog[member] = null);
  return button;
}

export function setButton(dialog: Dialog, place: ButtonPlace, candidate: unknown): void {
  const button = dialog.validateAggregation(place, candidate ?? null, false) as Button | null;
  const former = getButton(dialog, place);
  if (button === former) return;

  if (button) takeOver(dialog, button);

  // Ahead of the button's own handler, so that a press listener that closes the dialog finds the origin set.
  const recorder = (dialog._oButtonDelegate ??= createTapRecorder(dialog));
  former?.removeDelegate(recorder);
  if (button) makeTransparent(button.addDelegate(recorder, true, button));

  if (Device.system.phone) Control.prototype.setAggregation.call(dialog, place, button);
  else hold(dialog, place, button, former);
}

/** Empties the place that the button has had so far, in this dialog or another. */
function takeOver(dialog: Dialog, button: Button): void {
  const holder = holders.get(button);
  for (const place of PLACE_NAMES) if (holder && getButton(holder, place) === button) setButton(holder, place, null);
  holders.set(button, dialog);
}

function createTapRecorder(dialog: Dialog): object {
  return {
    ontap(this: Button) {
      dialog._oCloseTrigger = this;
    },
  };
}

function hold(dialog: Dialog, place: ButtonPlace, button: Button | null, former: Button | null): void {
  const { member, index } = PLACES[place];
  const toolbar = ensureToolbar(dialog);
  dialog[member] = button;
  if (hasListedButtons(dialog)) return;
  if (former) toolbar.removeContent(former);
  toolbar.insertContent(button, index);
  dropEmptyFooter(dialog);
}

/** Returns the begin and the end button, except on a phone, where they are plain aggregations. */
export function heldButtons(dialog: Dialog): Button[] {
  return Device.system.phone ? [] : PLACE_NAMES.flatMap((place) => getButton(dialog, place) ?? []);
}

function dropEmptyFooter(dialog: Dialog): void {
  if (shownButtons(dialog).length === 0 && dialog._oToolbar?.getDomRef()) dialog.invalidate();
}

// The list of buttons

const listHandlers = (dialog: Dialog): Partial<Record<Operation, Handler>> => ({
  getAggregation: () => shownButtons(dialog),
  addAggregation: (button: unknown) => addButton(dialog, button),
  insertAggregation: (button: unknown, index: number) => addButton(dialog, button, index),
  indexOfAggregation: (button: Button) => shownButtons(dialog).indexOf(button),
  removeAggregation: (button: string | number | Button) => removeButton(dialog, button),
  removeAllAggregation: () => removeAllButtons(dialog),
  destroyAggregation: () => destroyButtons(dialog),
});

/** Inserts a button into `buttons`, by default at the end. */
function addButton(dialog: Dialog, candidate: unknown, index?: number): void {
  if (!candidate) return;
  const button = dialog.validateAggregation("buttons", candidate, true) as Button;
  const toolbar = ensureToolbar(dialog);
  if (!hasListedButtons(dialog)) for (const held of heldButtons(dialog)) toolbar.removeContent(held);

  toolbar.removeContent(button);
  if (index === undefined) toolbar.addContent(button);
  else toolbar.insertContent(button, Math.max(index, 0) + 1);
  dialog._aButtons = shownButtons(dialog);
}

function removeButton(dialog: Dialog, button: string | number | Button): Control | null {
  if (typeof button === "number" && button < 0) return null;
  const target = typeof button === "number" ? button + 1 : button;
  const removed = dialog._oToolbar?.removeContent(target) ?? null;
  restoreHeldButtons(dialog);
  return removed;
}

function removeAllButtons(dialog: Dialog): Control[] {
  const [spacer, ...buttons] = dialog._oToolbar?.removeAllContent() ?? [];
  spacer?.destroy();
  refill(dialog);
  return buttons;
}

/** Destroys all that the toolbar shows. A binding, which does this at every update, spares the begin and end button. */
function destroyButtons(dialog: Dialog): void {
  if (dialog.isBound("buttons")) for (const held of heldButtons(dialog)) dialog._oToolbar?.removeContent(held);
  dialog._oToolbar?.destroyContent();
  refill(dialog);
}

function refill(dialog: Dialog): void {
  dialog._oToolbar?.addContent(new ToolbarSpacer());
  restoreHeldButtons(dialog);
}

function restoreHeldButtons(dialog: Dialog): void {
  if (hasListedButtons(dialog)) return;
  for (const button of heldButtons(dialog)) dialog._oToolbar?.addContent(button);
  dropEmptyFooter(dialog);
}
