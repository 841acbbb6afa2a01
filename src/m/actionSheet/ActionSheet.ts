import { declareClass, isA, type Optional, published, typed } from "../../base/classes";
import type { CloneOptions, Linked, LocalIds, MaybeParent } from "../../base/ManagedObject";
import Control from "../../core/Control";
import ItemNavigation from "../../core/delegate/ItemNavigation";
import Device from "../../kit/Device";
import { consume } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import type { DomEvent } from "../../platform/dom";
import Button from "../button/Button";
import { makeTransparent } from "../button/looks";
import type Dialog from "../dialog/Dialog";
import type { PlacementType } from "../enums";
import type Popover from "../popover/Popover";
import type { Opener } from "../popover/Popover";
import { libraryText } from "../shared/texts";
import { leaveOwner, putIntoContainer, WITH_TITLE_CLASS } from "./containers";

const KEY_UP = "keyup.qelActionSheet";
const PAGE_SIZE = 5;
const CANCEL_CLASSES = [
  "qelMActionSheetButton",
  "qelMActionSheetCancelButton",
  "qelMBtnTransparent",
  "qelMBtnInverted",
];

/** On phones, `origin` is the cancel button if that was pressed, and the sheet itself if an action was. */
const CLOSING = { origin: { type: typed<Control | null>("qel.ui.core.Control") } };

/** A short list of actions that closes when one is pressed. It slides up on a phone, and is a popover elsewhere. */
@published
export default class ActionSheet extends declareClass(Control, "qel.m.ActionSheet", {
  library: "qel.m",
  properties: {
    /** The side of the opener, on tablets and desktops. */
    placement: { type: "qel.m.PlacementType", group: "Appearance", defaultValue: "Bottom" },
    /** Whether phones show a cancel button. Elsewhere there is none, but every closing then fires the cancel events. */
    showCancelButton: { type: "boolean", group: "Appearance", defaultValue: true },
    cancelButtonText: { type: "string", group: "Appearance" },
    /** The title above the actions, shown on phones only. */
    title: { type: "string", group: "Appearance" },
  },
  aggregations: {
    buttons: { type: "qel.m.Button", multiple: true, singularName: "button" },
    _cancelButton: { type: "qel.m.Button", multiple: false, visibility: "hidden" },
  },
  events: {
    /** @deprecated Use `cancelButtonPress`. */
    cancelButtonTap: { deprecated: true },
    beforeOpen: {},
    afterOpen: {},
    beforeClose: { parameters: CLOSING },
    afterClose: { parameters: CLOSING },
    cancelButtonPress: {},
  },
}) {
  /** The dialog or popover that shows the sheet, created at the first opening. */
  declare _parent?: Dialog | Popover;
  declare private _oCancelButton?: Button;
  declare private _oItemNavigation: ItemNavigation;

  override init(): void {
    this._oItemNavigation = new ItemNavigation().setCycling(false);
    this.addDelegate(this._oItemNavigation);
  }

  override onBeforeRendering(): void {
    this.$().off(KEY_UP);
  }

  override onAfterRendering(): void {
    const buttons = [...this._getAllButtons().filter((button) => button.getEnabled()), this._oCancelButton];
    const items = buttons.flatMap((button) => button?.getFocusDomRef() ?? []);
    this._oItemNavigation
      .setRootDomRef(this.getDomRef())
      .setItemDomRefs(items)
      .setSelectedIndex(0)
      .setPageSize(PAGE_SIZE);
    this.$().on(KEY_UP, (event: DomEvent) => this._closeOnEscape(event));
  }

  override exit(): void {
    this._parent?.destroy();
    this._oCancelButton?.destroy();
    this._parent = this._oCancelButton = undefined;
    this.removeDelegate(this._oItemNavigation);
    this._oItemNavigation.destroy();
  }

  /** Clones the sheet. Its press listener is left off the cloned buttons, so that they close only the clone. */
  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    for (const button of this.getButtons()) this._release(button);
    const clone = super.clone(idSuffix, localIds, options);
    for (const button of this.getButtons()) button.attachPress(this._buttonSelected, this);
    return clone;
  }

  override setParent<To extends MaybeParent>(
    parent: To,
    aggregation?: string | null,
    suppress?: boolean,
  ): Linked<this, To> {
    if (parent) leaveOwner(this);
    const linked = super.setParent(parent, aggregation, suppress);
    if (parent && this.isOpen()) putIntoContainer(this);
    return linked;
  }

  // Opening and closing

  /** Opens the sheet at a control or node. On a phone it slides up from the lower edge, and needs no opener. */
  openBy(opener?: Optional<Opener>): void {
    const container = (this._parent = putIntoContainer(this));
    if (isA(container, "qel.m.Popover")) container.openBy(opener);
    else container.open();
  }

  close(): void {
    this._parent?.close();
  }

  /** Tells whether the sheet is opening, open or closing. */
  isOpen(): boolean {
    return this._parent?.isOpen() ?? false;
  }

  /** Closes the sheet when one of its actions is pressed. */
  _buttonSelected(): void {
    this._closeFor(this);
  }

  private _closeFor(origin: Control): void {
    if (isA(this._parent, "qel.m.Dialog")) this._parent._oCloseTrigger = origin;
    this.close();
  }

  private _closeOnEscape(event: DomEvent): void {
    if (event.which !== KeyCodes.ESCAPE) return;
    this.close();
    consume(event);
  }

  // Settings

  override setTitle(title: Optional<string>): this {
    this.setProperty("title", title, true);
    if (isA(this._parent, "qel.m.Dialog")) this._parent.setTitle(this.getTitle());
    this._parent?.toggleStyleClass(WITH_TITLE_CLASS, Boolean(this.getTitle()));
    return this;
  }

  override setPlacement(placement: Optional<PlacementType>): this {
    this.setProperty("placement", placement, true);
    if (isA(this._parent, "qel.m.Popover")) this._parent.setPlacement(this.getPlacement());
    return this;
  }

  override setShowCancelButton(show: Optional<boolean>): this {
    return this.setProperty("showCancelButton", show, !isA(this._parent, "qel.m.Dialog"));
  }

  override setCancelButtonText(text: Optional<string>): this {
    this.setProperty("cancelButtonText", text, true);
    this._oCancelButton?.setText(this.getCancelButtonText());
    return this;
  }

  // Buttons

  override addButton(button: Optional<Button>): this {
    super.addButton(button);
    return this._adopt(button);
  }

  override insertButton(button: Optional<Button>, index: number): this {
    super.insertButton(button, index);
    return this._adopt(button);
  }

  override removeButton(button: Button | string | number): Button | null {
    const removed = super.removeButton(button);
    return removed && this._release(removed);
  }

  override removeAllButtons(): Button[] {
    return super.removeAllButtons().map((button) => this._release(button));
  }

  private _adopt(button: Optional<Button>): this {
    if (!button) return this;
    this._preProcessActionButton(button);
    button.attachPress(this._buttonSelected, this);
    return this;
  }

  /** Stops a button from closing the sheet. It keeps the look that it was given. */
  private _release(button: Button): Button {
    return button.detachPress(this._buttonSelected, this);
  }

  /** Hook: returns the buttons that are rendered and that the keys move among. */
  _getAllButtons(): Button[] {
    return this.getButtons();
  }

  /**
   * Hook: returns the fields above the buttons.
   *
   * @internal
   */
  _getFields(): Control[] {
    return [];
  }

  /** Hook: gives an action the look of the sheet. */
  _preProcessActionButton(button: Button): this {
    makeTransparent(button);
    button.addStyleClass("qelMBtnInverted");
    return this;
  }

  /** Returns the cancel button, or null if none is to be shown. */
  _getCancelButton(): Button | null {
    if (!Device.system.phone || !this.getShowCancelButton()) return null;
    return (this._oCancelButton ??= this._createCancelButton());
  }

  private _createCancelButton(): Button {
    const button = new Button(`${this.getId()}-cancelBtn`, { type: "Reject" });
    button.setText(this.getCancelButtonText() || libraryText("ACTIONSHEET_CANCELBUTTON_TEXT")).attachPress(() => {
      this._closeFor(button);
      this.fireCancelButtonTap().fireCancelButtonPress();
    });
    for (const name of CANCEL_CLASSES) button.addStyleClass(name);
    this.setAggregation("_cancelButton", button, true);
    return button;
  }
}
