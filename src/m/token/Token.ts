import { declareClass, isA, type Optional, published } from "../../base/classes";
import { isSetByModel } from "../../base/managed/valueFlow";
import Control from "../../core/Control";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import Icon from "../../core/icon/Icon";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { getObject } from "../../kit/objects";
import { releasedOver } from "../../platform/gestures/press";
import { NO_PRESS } from "../../platform/marks";
import { libraryText } from "../shared/texts";

/** Tells whether rows of tokens are scrolled by swiping, so that a finger may land on a delete icon by accident. */
const isSwipedOver = () => Boolean(getObject<{ _bDoTouchScroll?: boolean }>("qel.m.MultiInput")?._bDoTouchScroll);

/** One value as a chip that can be selected. It only asks to be deleted; removing it is up to its tokenizer. */
@published
export default class Token extends declareClass(Control, "qel.m.Token", {
  library: "qel.m",
  properties: {
    selected: { type: "boolean", defaultValue: false, returnsNothing: true },
    /** Tokens with the same key stand for the same value, unless it is empty. */
    key: { type: "string", defaultValue: "" },
    text: { type: "string", defaultValue: "" },
    /** Whether the user can delete the token. */
    editable: { type: "boolean", defaultValue: true, returnsNothing: true },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  aggregations: {
    deleteIcon: { type: "qel.ui.core.Icon", multiple: false, visibility: "hidden" },
  },
  events: {
    /** The user wants the token deleted. It is passed as `token`. */
    delete: {},
    /** A touch or click has ended without deleting. The token is passed as `token`. */
    press: {},
    select: {},
  },
}) {
  declare _deleteIcon: Icon;
  /** The id of the node on which the current touch began. */
  private _bTouchesIcon?: boolean;
  /** Whether the current touch has removed the token. Its node is still in the page when the tap follows. */
  private _bRemovedByTouch?: boolean;

  override init(): void {
    this._deleteIcon = new Icon({ src: "qel-icon://sys-cancel", tooltip: libraryText("MSGBOX_DELETE") }).addStyleClass(
      "qelMTokenIcon",
    );
    this.setAggregation("deleteIcon", this._deleteIcon);
  }

  /** Clones the token without the listeners that its tokenizer has attached. */
  override clone(...args: Parameters<Control["clone"]>): this {
    const clone = super.clone(...args);
    const parent = this.getParent();
    if (isA(parent, "qel.m.Tokenizer")) parent._releaseToken(clone);
    return clone;
  }

  /** Selects or deselects the token. Selecting fires `select`, and also focuses the token unless `multiSelect` is set. */
  override setSelected(value: Optional<boolean>, multiSelect?: boolean): void {
    const selected = this.validateProperty("selected", value);
    if (selected && !multiSelect && !isSetByModel(this, "selected")) this.focus();
    this.$().toggleClass("qelMTokenSelected", selected);
    this.setProperty("selected", selected, true);
    if (selected) this.fireSelect();
  }

  override setEditable(editable: Optional<boolean>): void {
    super.setEditable(editable);
    this.toggleStyleClass("qelMTokenReadOnly", !this.getEditable());
  }

  /** Toggles the selection. */
  _onTokenPress(): void {
    const wasSelected = this.getSelected();
    this.setSelected(!wasSelected);
    if (!wasSelected) this.fireSelect();
  }

  private _fireWithToken(eventId: "delete" | "press"): void {
    this.fireEvent(eventId, { token: this });
  }

  ontouchstart(event: ControlEvent): void {
    this.$().addClass("qelMTokenActive");
    this._bRemovedByTouch = false;
    if (Device.system.desktop && event.button) return;
    this._bTouchesIcon = this._isIcon(event.target);
    // A finger may be about to scroll the page.
    if (this._bTouchesIcon && event.originalEvent instanceof MouseEvent) event.preventDefault();
  }

  ontouchend(event: ControlEvent): void {
    const touchesIcon = this._bTouchesIcon;
    const end = releasedOver(event);
    this.ontouchcancel();
    if (event.isMarked(NO_PRESS) || this._isIcon(end) !== touchesIcon || !this.getDomRef()?.contains(end)) return;

    const parent = this.getParent();
    const deletes = touchesIcon && (this.getSelected() || !isSwipedOver());
    this._fireWithToken(deletes ? "delete" : "press");
    this._bRemovedByTouch = this.getParent() !== parent;
    event.preventDefault();
  }

  ontouchcancel(): void {
    this.$().removeClass("qelMTokenActive");
    this._bTouchesIcon = undefined;
  }

  ontap(): void {
    if (!this._bRemovedByTouch) this._onTokenPress();
  }

  private _isIcon(node: Element): boolean {
    return node.id === this._deleteIcon.getId();
  }

  onqelspace(event: ControlEvent): void {
    this._onTokenPress();
    event.preventDefault();
    event.stopPropagation();
  }

  onkeydown(event: ControlEvent): void {
    if (event.which === KeyCodes.SPACE && (event.ctrlKey || event.metaKey)) this.onqelspace(event);
  }

  onqelbackspace(event: ControlEvent): void {
    event.preventDefault();
    event.stopPropagation();
    if (this.getSelected() && this.getEditable()) this._fireWithToken("delete");
  }

  onqeldelete(event: ControlEvent): void {
    if (this.getEditable()) this._fireWithToken("delete");
    event.preventDefault();
  }

  /** Deselects the token, unless the focus merely returns to it after a rendering. */
  onqelfocusleave(event?: FocusLeaveEvent): void {
    if (event?.relatedControlId !== this.getId()) this.setSelected(false);
  }
}
