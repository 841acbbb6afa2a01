import { declareClass, published } from "../../base/classes";
import type { Linked, MaybeParent } from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { containsOrEquals, domById, owningControl } from "../../kit/dom";
import { consume, type ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import Control from "../Control";
import type Element from "../Element";
import { OpenState } from "../enums";
import type { FocusLeaveEvent } from "../FocusHandler";
import Popup from "../popup/Popup";
import { restoreTitles, type StoredTitle, takeTitles, type TitledElement } from "./titles";

/** The tooltip for which the open timer runs. */
let waitingTooltip: TooltipBase | undefined;
/** The tooltips that have switched titles off. Their owners may share an ancestor, whose title only the first one holds. */
const titleHolders = new Set<TooltipBase>();

/**
 * A tooltip that opens in a popup beside its owner, when the mouse rests there or on Ctrl+I. It shows its text; a
 * subclass renders more. The handlers run for the events of the owner and for those of the shown tooltip.
 */
@published
export default class TooltipBase extends declareClass(Control, "qel.ui.core.TooltipBase", {
  library: "qel.ui.core",
  properties: {
    text: { type: "string", defaultValue: "" },
    /** The duration of the opening animation, in milliseconds. */
    openDuration: { type: "int", defaultValue: 200 },
    /** The duration of the closing animation, in milliseconds. */
    closeDuration: { type: "int", defaultValue: 200 },
    /** The point of the tooltip that docks. */
    myPosition: { type: "qel.ui.core.Dock", defaultValue: "begin top" },
    /** The point of the owner at which the tooltip docks. */
    atPosition: { type: "qel.ui.core.Dock", defaultValue: "begin bottom" },
    /** The distance from the owner's dock point in pixels, horizontal and vertical. */
    offset: { type: "string", defaultValue: "10 3" },
    /** How the tooltip evades the window's edge. */
    collision: { type: "qel.ui.core.Collision", defaultValue: "flip" },
    /** Milliseconds from the mouse entering until the opening. */
    openDelay: { type: "int", defaultValue: 500 },
    /** Milliseconds from the mouse leaving until the closing. */
    closeDelay: { type: "int", defaultValue: 100 },
  },
  events: {
    /** The tooltip has finished closing. */
    closed: {},
  },
}) {
  /** The timer for the next opening. All tooltips share it, so that at most one is waiting to open. */
  static sOpenTimeout?: TimerId;

  /** The element whose tooltip this is. That element sets the field. */
  declare _currentControl?: TitledElement;
  declare oPopup?: Popup;
  declare sCloseNowTimeout?: TimerId;
  /** The plain tooltips that are switched off for this one. */
  declare aStoredTooltips?: StoredTitle[];

  override exit(): void {
    if (waitingTooltip === this) cancelOpening();
    this._cancelClosing();
    this._currentControl?.removeDelegate(this);
    this.oPopup?.detachClosed(this.handleClosed, this).destroy();
    this.oPopup = undefined;
    this._putTitlesBack();
    this.restoreStandardTooltips();
  }

  override setParent<To extends MaybeParent>(
    parent: To,
    aggregation?: string | null,
    suppress?: boolean,
  ): Linked<this, To> {
    if (this.oPopup?.isOpen()) this.closePopup();
    return super.setParent(parent, aggregation, suppress);
  }

  _getPopup(): Popup {
    return (this.oPopup ??= this._createPopup());
  }

  private _createPopup(): Popup {
    const popup = new Popup().attachClosed(this.restoreStandardTooltips, this);
    popup._bTakesSecondTap = false;
    popup.setFollowOf(true);
    return popup;
  }

  /** Shows the tooltip beside its owner. If a closing is pending, that is only called off. */
  openPopup(owner: Element | undefined): void {
    if (!owner?.getTooltip() || this._cancelClosing()) return;
    const popup = this._getPopup();
    if (popup.isOpen() && popup.getContent() === this) return;

    getCore().getRenderManager().render(this, getCore().getStaticAreaRef());
    popup
      .setContent(this)
      .setPosition(this.getMyPosition(), this.getAtPosition(), owner.getDomRef(), this.getOffset(), this.getCollision())
      .setDurations(this.getOpenDuration(), this.getCloseDuration())
      .open();
    this.removeStandardTooltips();
  }

  closePopup(): void {
    this._cancelClosing();
    const popup = this._getPopup().detachClosed(this.handleClosed, this).attachClosed(this.handleClosed, this);
    popup.close();
    // A popup without a closing animation does not close while it is still opening.
    if (popup.getOpenState() === OpenState.OPENING) popup.attachEventOnce("opened", () => popup.close());
    this.restoreStandardTooltips();
  }

  handleClosed(): void {
    this.oPopup?.detachClosed(this.handleClosed, this);
    this.fireClosed();
  }

  _closeOrPreventOpen(): void {
    if (this.oPopup?.isOpen()) this.closePopup();
    else cancelOpening();
  }

  /** Calls off a pending closing, and tells whether there was one. */
  private _cancelClosing(): boolean {
    const wasPending = this.sCloseNowTimeout !== undefined;
    clearDelayedCall(this.sCloseNowTimeout);
    this.sCloseNowTimeout = undefined;
    return wasPending;
  }

  /** Tells whether a tooltip value is a text that the browser would show. */
  isStandardTooltip(tooltip: unknown): boolean {
    return typeof tooltip === "string" && tooltip.trim() !== "";
  }

  /** Switches off the plain tooltips of the owner and its ancestors, so that the browser shows no second one. */
  removeStandardTooltips(): void {
    this.aStoredTooltips ??= takeTitles(this._currentControl);
    titleHolders.add(this);
  }

  /** Switches all plain tooltips on again, unless a rich tooltip is showing or about to. */
  restoreStandardTooltips(): void {
    if (TooltipBase.sOpenTimeout !== undefined || [...titleHolders].some(isShowing)) return;
    for (const holder of titleHolders) holder._putTitlesBack();
  }

  private _putTitlesBack(): void {
    restoreTitles(this.aStoredTooltips ?? []);
    this.aStoredTooltips = undefined;
    titleHolders.delete(this);
  }

  onmouseover(event: ControlEvent): void {
    const source = owningControl(event.target);
    if (!source) return;

    if (source === this) {
      this._cancelClosing();
    } else if (!(this._movesWithinOwner(source, event) && this._cancelClosing())) {
      if (!this._speaksFor(source)) return;
      this.removeStandardTooltips();
      scheduleOpening(this);
    }
    consume(event);
  }

  /** Tells whether the mouse has only moved between the owner and an inner element without a tooltip of its own. */
  private _movesWithinOwner(source: Element, event: ControlEvent): boolean {
    const current = owningControl(event.currentTarget);
    if (current !== source) return !this.isStandardTooltip(source.getTooltip());

    const left = owningControl(event.relatedTarget);
    const leftTooltip = left?.getTooltip();
    const hadTooltip = this.isStandardTooltip(leftTooltip) || leftTooltip instanceof TooltipBase;
    return left?.getParent() === current && !hadTooltip;
  }

  /** Tells whether this tooltip applies to an element. An inner one with a tooltip text of its own is left to the browser. */
  private _speaksFor(source: Element): boolean {
    return source === this._currentControl || !this.isStandardTooltip(source.getTooltip());
  }

  onmouseout(event: ControlEvent): void {
    cancelOpening();
    this.sCloseNowTimeout ??= delayedCall(this.getCloseDelay(), this, "closePopup");
    this.restoreStandardTooltips();
    consume(event);
  }

  onkeydown(event: ControlEvent): void {
    const key = event.keyCode || event.which;
    if (key === KeyCodes.I && event.ctrlKey) this._openByKey(event);
    else if (key === KeyCodes.ESCAPE) this._closeByKey(event);
  }

  private _openByKey(event: ControlEvent): void {
    const source = owningControl(event.target);
    if (!source || !this._speaksFor(source)) return;
    this.removeStandardTooltips();
    this.openPopup(this._currentControl);
    consume(event);
  }

  /** Closes the tooltip. If it was not open, the key still reaches the enclosing controls. */
  private _closeByKey(event: ControlEvent): void {
    cancelOpening();
    const wasOpen = this.oPopup?.isOpen();
    this.closePopup();
    if (wasOpen) consume(event);
  }

  /** Closes the tooltip when the focus leaves, since one that was opened by key would otherwise stay for good. */
  onqelfocusleave(event: FocusLeaveEvent): void {
    const next = domById(event.relatedControlId);
    const staysNear = [this, this._currentControl].some((element) => containsOrEquals(element?.getDomRef(), next));
    if (!staysNear && this.oPopup?.isOpen()) this._closeOrPreventOpen();
  }
}

function isShowing({ oPopup: popup }: TooltipBase): boolean {
  const state = popup?.getOpenState();
  return state === OpenState.OPEN || state === OpenState.OPENING;
}

function scheduleOpening(tooltip: TooltipBase): void {
  cancelOpening();
  waitingTooltip = tooltip;
  TooltipBase.sOpenTimeout = delayedCall(tooltip.getOpenDelay(), tooltip, () => {
    cancelOpening();
    tooltip.openPopup(tooltip._currentControl);
  });
}

function cancelOpening(): void {
  clearDelayedCall(TooltipBase.sOpenTimeout);
  TooltipBase.sOpenTimeout = waitingTooltip = undefined;
}
