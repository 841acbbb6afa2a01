/*
 * Wraps a `Dialog` and a `Popover` behind one interface, so that the owner can open, close and set
 * buttons without knowing which of them it has. Each form builds its control in the constructor,
 * under an id derived from the owner's, and passes the control's open and close events on to the
 * owner. The dialog keeps its buttons itself, while the popover form puts them in a footer toolbar
 * that exists only while it is needed and remembers which button has which place.
 */
import type Control from "../../core/Control";
import IconPool from "../../core/icon/IconPool";
import Button from "../button/Button";
import { makeTransparent } from "../button/looks";
import Dialog from "../dialog/Dialog";
import { ensureBar } from "../dialog/header";
import Popover, { type Opener } from "../popover/Popover";
import type { ButtonPlace } from "../shared/popups";
import { libraryText } from "../shared/texts";
import Toolbar from "../toolbar/Toolbar";
import ToolbarSpacer from "../toolbar/ToolbarSpacer";
import type ResponsivePopover from "./ResponsivePopover";

/** How a responsive popover appears on one kind of device. A form fires its owner's events. */
export interface Form {
  readonly oControl: Control & Pick<Dialog, "isOpen"> & { close(): unknown };
  openBy(opener: Opener | null): void;
  getButton(place: ButtonPlace): Button | null;
  setButton(place: ButtonPlace, button: Button | null): void;
  /**
   * The popover form leaves this out, and the owner calls it with `?.`, so the setting has no
   * effect there.
   */
  showCloseButton?(show: boolean): void;
  /** Empties the title of a control whose own setter ignores an empty one. */
  clearTitle?(): void;
}

export class DialogForm implements Form {
  readonly oControl: Dialog;
  private readonly _oCloseButton: Button;
  private _oOpener: Opener | null = null;

  constructor(owner: ResponsivePopover) {
    const id = owner.getId();
    this.oControl = new Dialog(`${id}-dialog`, {
      stretch: true,
      beforeOpen: () => owner.fireBeforeOpen({ openBy: this._oOpener }),
      afterOpen: () => owner.fireAfterOpen({ openBy: this._oOpener }),
      beforeClose: (event) => owner.fireBeforeClose({ openBy: this._oOpener, origin: event.getParameter("origin") }),
      afterClose: (event) => owner.fireAfterClose({ openBy: this._oOpener, origin: event.getParameter("origin") }),
    }).addStyleClass("qelMResponsivePopover");

    this._oCloseButton = new Button(`${id}-closeButton`, {
      type: "Transparent",
      icon: IconPool.getIconURI("decline"),
      tooltip: libraryText("RESPONSIVEPOPOVER_CLOSE"),
      press: () => owner.close(),
    });
    ensureBar(this.oControl).addContentRight(this._oCloseButton);
  }

  openBy(opener: Opener | null): void {
    // A repeated call while the dialog is open must not change the opener that its closing events
    // will report.
    if (!this.oControl.isOpen()) this._oOpener = opener;
    this.oControl.open();
  }

  getButton(place: ButtonPlace): Button | null {
    // The place is also the name of the dialog's aggregation, so no record is kept here.
    return this.oControl.getAggregation<Button>(place);
  }

  setButton(place: ButtonPlace, button: Button | null): void {
    this.oControl.setAggregation(place, button);
  }

  showCloseButton(show: boolean): void {
    this._oCloseButton.setVisible(show);
  }
}

/** The form for tablets and desktops. Its buttons stand in a footer, as in the dialog, so that they show without a header. */
export class PopoverForm implements Form {
  readonly oControl: Popover;
  /**
   * Entries can be out of date, so read them through `getButton`, which checks them against the
   * footer.
   */
  private readonly _mButtons: Partial<Record<ButtonPlace, Button | null>> = {};

  constructor(owner: ResponsivePopover) {
    this.oControl = new Popover(`${owner.getId()}-popover`, {
      beforeOpen: (event) => owner.fireBeforeOpen({ openBy: event.getParameter("openBy") }),
      afterOpen: (event) => owner.fireAfterOpen({ openBy: event.getParameter("openBy") }),
      // Listeners get an `origin` from both forms; here it is null.
      beforeClose: (event) => owner.fireBeforeClose({ openBy: event.getParameter("openBy"), origin: null }),
      afterClose: (event) => owner.fireAfterClose({ openBy: event.getParameter("openBy"), origin: null }),
    });
  }

  openBy(opener: Opener | null): void {
    this.oControl.openBy(opener);
  }

  clearTitle(): void {
    this.oControl.setProperty("title", "", true)._headerTitle?.setText("");
  }

  /** Returns the begin or end button, unless it has been destroyed or moved elsewhere. */
  getButton(place: ButtonPlace): Button | null {
    const button = this._mButtons[place];
    return button && this._getFooter()?.getContent().includes(button) ? button : null;
  }

  setButton(place: ButtonPlace, button: Button | null): void {
    const former = this.getButton(place);
    // Also ends the call when null is set on an empty place, before a footer would be created for
    // nothing.
    if (button === former) return;
    const footer = this._getFooter() ?? this._createFooter();
    if (former) footer.removeContent(former);

    const other = place === "beginButton" ? "endButton" : "beginButton";
    // A button that changes places must leave its old one, or `getButton` would find it in the
    // footer and report it for both.
    if (this._mButtons[other] === button) this._mButtons[other] = null;
    this._mButtons[place] = button;
    if (button) {
      makeTransparent(button);
      // Taken out first so that the length below doesn't count it: moving the only button to the
      // end turns [spacer, button] into [spacer] and inserts at 1.
      footer.removeContent(button);
      // Index 0 belongs to the spacer, so a begin button added to [spacer, end] gives [spacer,
      // begin, end].
      footer.insertContent(button, place === "beginButton" ? 1 : footer.getContent().length);
    }
    // Only the spacer is left.
    if (footer.getContent().length === 1) footer.destroy();
  }

  private _getFooter(): Toolbar | null {
    return this.oControl.getAggregation<Toolbar>("footer");
  }

  private _createFooter(): Toolbar {
    const footer = new Toolbar(`${this.oControl.getId()}-footer`, { content: new ToolbarSpacer() });
    this.oControl.setFooter(footer);
    return footer;
  }
}
