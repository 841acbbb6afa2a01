import { declareClass, isA, published, typed } from "../../base/classes";
import Control from "../../core/Control";
import Device from "../../kit/Device";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type { Opener } from "../popover/Popover";
import ResponsivePopover from "../responsivePopover/ResponsivePopover";
import { forwardStyleClasses } from "../shared/popupFacade";
import { offerItems } from "../shared/standIns";
import { libraryText } from "../shared/texts";
import { type MessageFilter, MessageView } from "./messageView";

const OPENER = { openBy: { type: typed<Opener | null>("qel.ui.core.Control") } };
const FILTER = { messageTypeFilter: { type: typed<MessageFilter>("string") } };

const WIDTH = "27.5rem";
const HEIGHT = "21rem";

/** A list of messages that can be filtered by type, each with a details view. A phone shows it in a dialog. */
@published
export default class MessagePopover extends declareClass(Control, "qel.m.MessagePopover", {
  library: "qel.m",
  properties: {
    placement: { type: "qel.m.VerticalPlacementType", group: "Behavior", defaultValue: "Vertical" },
    /**
     * Whether it opens with the list, or with the filter buttons alone until one is pressed. A phone always shows the
     * list.
     */
    initiallyExpanded: { type: "boolean", group: "Behavior", defaultValue: true },
  },
  defaultAggregation: "items",
  aggregations: {
    items: { type: "qel.m.MessagePopoverItem", multiple: true, singularName: "item", bindable: true },
  },
  events: {
    afterOpen: { parameters: OPENER },
    afterClose: { parameters: OPENER },
    beforeOpen: { parameters: OPENER },
    beforeClose: { parameters: OPENER },
    /** The user has opened a message's details. */
    itemSelect: { parameters: { item: { type: "qel.m.MessagePopoverItem" }, ...FILTER } },
    /** The user has chosen which messages to see: those of one type, or "All". */
    listSelect: { parameters: FILTER },
  },
}) {
  /** @internal */
  declare _oPopover: ResponsivePopover;
  /** The list and details pages. They are made anew for every opening, which thus starts with the whole list. */
  declare private _oView?: MessageView;
  declare private _bClosing?: boolean;
  declare private _iRefreshTimer?: TimerId;

  override init(): void {
    this._oPopover = new ResponsivePopover(`${this.getId()}-messagePopover`, {
      showHeader: false,
      contentWidth: WIDTH,
      horizontalScrolling: false,
      verticalScrolling: false,
      beforeOpen: (event) => this._beforeOpen(event.getParameter("openBy")),
      afterOpen: (event) => this.fireAfterOpen({ openBy: event.getParameter("openBy") }),
      beforeClose: (event) => this._beforeClose(event.getParameter("openBy")),
      afterClose: (event) => this._afterClose(event.getParameter("openBy")),
    });
    this._oPopover.setTitle(libraryText("MESSAGEPOPOVER_ARIA_HEADING")).addStyleClass("qelMMsgPopover");
    offerItems(this, this._oPopover);
  }

  override exit(): void {
    this._dropView();
    this._oPopover.destroy();
  }

  /** Brings an open list up to date with the items. The control has no node of its own to render. */
  override invalidate(): void {
    if (!this._oView) return;
    clearDelayedCall(this._iRefreshTimer);
    this._iRefreshTimer = delayedCall(0, this, () => this._oView?.refresh());
  }

  /** Opens the list of messages at a control or node. A phone shows a dialog, and needs no opener. */
  openBy(opener?: Opener | null): this {
    const isInBar = opener instanceof Control && isA(opener.getParent(), "qel.m.IBar");
    this._oPopover.toggleStyleClass("qelMMsgPopover-ModeToolbar", isInBar);
    this._oPopover.setPlacement(this.getPlacement()).openBy(opener);
    return this;
  }

  close(): this {
    this._oPopover.close();
    return this;
  }

  /** Closes the popover if it is open, and otherwise opens it at the opener. */
  toggle(opener?: Opener | null): this {
    return this.isOpen() ? this.close() : this.openBy(opener);
  }

  /** Tells whether the popover is opening, open or closing. */
  isOpen(): boolean {
    return this._oPopover.isOpen();
  }

  /** Fires `beforeOpen` and only then builds the view, so that a listener can still change the items. */
  private _beforeOpen(openBy: Opener | null): void {
    this._bClosing = false;
    this.fireBeforeOpen({ openBy });
    if (this._oView || this.bIsDestroyed) return;

    const expanded = this.getInitiallyExpanded() || Device.system.phone;
    this._oView = new MessageView(this, expanded, () => this._showExpanded(true));
    this._oPopover.addContent(this._oView.oRoot);
    this._showExpanded(expanded);
  }

  private _beforeClose(openBy: Opener | null): void {
    this._bClosing = true;
    this.fireBeforeClose({ openBy });
  }

  /** Drops the view, unless the next opening has been announced already, and fires `afterClose`. */
  private _afterClose(openBy: Opener | null): void {
    if (this._bClosing) this._dropView();
    this.fireAfterClose({ openBy });
  }

  private _showExpanded(expanded: boolean): void {
    this._oPopover.toggleStyleClass("qelMMsgPopover-init", !expanded).setContentHeight(expanded ? HEIGHT : "auto");
  }

  private _dropView(): void {
    clearDelayedCall(this._iRefreshTimer);
    this._oView?.destroy();
    this._oView = undefined;
  }
}

forwardStyleClasses(MessagePopover.prototype, (owner) => owner._oPopover);
