import { declareClass, type EventOf, isA, type Optional, published } from "../../base/classes";
import { withSuppression } from "../../base/managed/tree";
import { isSetByModel } from "../../base/managed/valueFlow";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import Control from "../../core/Control";
import ItemNavigation from "../../core/delegate/ItemNavigation";
import EnabledPropagator from "../../core/EnabledPropagator";
import type { TextDirection } from "../../core/enums";
import ResizeHandler from "../../core/ResizeHandler";
import { getCore } from "../../kit/core";
import type { ControlEvent } from "../../kit/events";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type { ElementSet } from "../../platform/dom";
import Button from "../button/Button";
import { copySettings, createItemButton, followBoundSettings } from "./itemButtons";
import { createGhost, fillGhost, findGhost, measureGhost } from "./ghost";
import type SegmentedButtonItem from "./SegmentedButtonItem";
import { sizeSegments } from "./widths";

/** The measuring element stays this many milliseconds after its last use. */
const GHOST_LIFETIME = 1000;
const IMAGE_SETTLING_TIME = 20;

/** A row of equally wide segments, one of which is selected. Fill either `buttons` or `items`. */
@published
export default class SegmentedButton extends declareClass(Control, "qel.m.SegmentedButton", {
  library: "qel.m",
  properties: {
    /**
     * The width. Without one, every segment is as wide as the widest needs. With a percentage they share the parent's
     * room.
     */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The key of the selected segment's item. */
    selectedKey: { type: "string", group: "Data", defaultValue: "", bindable: true, returnsNothing: true },
  },
  defaultAggregation: "buttons",
  aggregations: {
    /** Of a button, only text, icon, enabled state, width, text direction, tooltip and style classes count. */
    buttons: { type: "qel.m.Button", multiple: true, singularName: "button", returnsNothing: true },
    items: { type: "qel.m.SegmentedButtonItem", multiple: true, singularName: "item", bindable: true },
  },
  associations: {
    /** The selected button, by default the first. */
    selectedButton: { type: "qel.m.Button", multiple: false },
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has selected another segment. Without items, `key` is "". */
    select: { parameters: { button: { type: "qel.m.Button" }, id: { type: "string" }, key: { type: "string" } } },
  },
}) {
  /** The pending removal of the measuring element, which all segmented buttons share. */
  static _ghostTimer?: TimerId;

  declare _aButtonWidth: number[];
  declare _isMie: boolean;
  declare _bInsidePopup?: boolean;
  declare _bInsideBar?: boolean;
  declare private _bInsideDialog?: boolean;
  declare private _oGhostButton?: ElementSet;
  declare private _sResizeListenerId?: string | null;
  declare private _iCalculationTimer?: TimerId;
  declare private _oItemNavigation: ItemNavigation;
  /** The buttons that were made from items, and so are this control's to destroy. */
  declare private _mItemButtons: Map<SegmentedButtonItem, Button>;

  override init(): void {
    this._isMie = isExplorerBefore(11);
    this._aButtonWidth = [];
    this._mItemButtons = new Map();
    this._oGhostButton = findGhost() ?? createGhost();
    this._oItemNavigation = new ItemNavigation().setCycling(false);
    this.addDelegate(this._oItemNavigation);
  }

  override onBeforeRendering(): void {
    this._aButtonWidth = [];
    this._stopWatchingParent();
    if (this._oGhostButton && !findGhost()) {
      this._showGhost();
      this._scheduleGhostRemoval();
    }

    withSuppression(this, true, () => this._followItems());
    this._followSelectedKey();
    this._selectFirstByDefault();
  }

  override onAfterRendering(): void {
    const root = this.$();
    const buttons = this.getButtons();
    this._watchParent();
    this._getButtonWidths();

    this._bInsidePopup = root.closest(".qelMPopup-CTX").length > 0;
    this._bInsideBar = root.closest(".qelMIBar").length > 0;
    this._bInsideDialog = root.closest(".qelMDialogScrollCont").length > 0;
    buttons.forEach((button, index) => button.$().attr({ "aria-posinset": index + 1, "aria-setsize": buttons.length }));
    if (buttons.every((button) => button.getIcon())) root.addClass("qelMSegBIcons");

    if (this._isMie || this._bInsideDialog) this._calculateAfter(0);
    else this._fCalcBtnWidth();
    root.removeClass("qelMSegBHide");
    this._setItemNavigation();
  }

  override exit(): void {
    this._stopWatchingParent();
    clearDelayedCall(this._iCalculationTimer);
    if (this._oGhostButton) this._removeGhost();
    this.removeDelegate(this._oItemNavigation);
    this._oItemNavigation.destroy();
  }

  /** Clones the control, and detaches the cloned buttons from this one and its items. */
  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = super.clone(idSuffix, localIds, options);
    for (const button of clone.getButtons()) button.detachPress(this._buttonPressed, this);
    if (this._mItemButtons.size > 0) clone.destroyAggregation("buttons").setAssociation("selectedButton", null, true);
    return clone;
  }

  // Buttons

  /** Makes a button and adds it. */
  createButton(text: Optional<string>, icon?: Optional<string>, enabled = true, direction?: TextDirection): Button {
    const button = new Button().setText(text).setIcon(icon).setEnabled(Boolean(enabled));
    if (direction) button.setTextDirection(direction);
    this.addButton(button);
    return button;
  }

  override addButton(button: Button): this;
  override addButton(button: Optional<Button>): this | undefined;
  override addButton(button: Optional<Button>): this | undefined {
    if (!button) return undefined;
    this.addAggregation("buttons", button);
    return this._adopt(button);
  }

  override insertButton(button: Button, index: number): this;
  override insertButton(button: Optional<Button>, index: number): this | undefined;
  override insertButton(button: Optional<Button>, index: number): this | undefined {
    if (!button) return undefined;
    this.insertAggregation("buttons", button, index);
    return this._adopt(button);
  }

  /** Removes a button and selects the first of the others, whichever was selected before. */
  override removeButton(button: Button | string | number): void {
    this._takeOut(button);
    this.setSelectedButton(this.getButtons()[0]);
  }

  override removeAllButtons(): void {
    for (const button of this.getButtons()) this._takeOut(button);
  }

  private _adopt(button: Button): this {
    // Even if it once rendered itself, its changes are now for this control to show.
    button.bOutput = false;
    button.attachPress(this._buttonPressed, this);
    const setEnabled = button.setEnabled.bind(button);
    button.setEnabled = (enabled) => {
      const isEnabled = enabled !== false;
      button.$().toggleClass("qelMSegBBtnDis", !isEnabled).toggleClass("qelMSegBBtnFocusable", isEnabled);
      return setEnabled(enabled);
    };
    return this;
  }

  private _takeOut(reference: Button | string | number): void {
    const button = this.removeAggregation<Button>("buttons", reference);
    if (!button) return;
    button.detachPress(this._buttonPressed, this);
    Reflect.deleteProperty(button, "setEnabled");
  }

  // Items

  /** Gives each item its button with the item's settings. With a reason, the items first follow their binding. */
  updateItems(reason?: string): void {
    if (reason) this.updateAggregation("items");
    const items = this.getItems();
    if (items.length > 0) this.removeAllButtons();
    else if (!reason) return;

    this._destroyButtonsWithoutItem();
    this._mItemButtons = new Map(items.map((item) => [item, this._addButtonOfItem(item)]));
    if (items.length > 0) this._followSelectedKey();
  }

  /** Catches up with items that have come, gone or moved, and with what a model has brought them. */
  private _followItems(): void {
    const [items, known] = [this.getItems(), [...this._mItemButtons.keys()]];
    if (items.length !== known.length || items.some((item, index) => item !== known[index])) this.updateItems();
    for (const [item, button] of this._mItemButtons) followBoundSettings(button, item);
  }

  private _addButtonOfItem(item: SegmentedButtonItem): Button {
    const button = this._mItemButtons.get(item) ?? createItemButton(item, this.getId());
    copySettings(button, item);
    this.addButton(button);
    return button;
  }

  /** Drops the selection of an item that has gone. The key restores it, or else the first segment is selected. */
  private _destroyButtonsWithoutItem(): void {
    for (const [item, button] of this._mItemButtons) {
      if (item.getParent() === this) continue;
      if (button.getId() === this.getSelectedButton()) this.setAssociation("selectedButton", null, true);
      if (button.getParent() === this) this._takeOut(button);
      button.destroy();
    }
  }

  // Selection

  /** Moves the selection in place, and fires no event. */
  override setSelectedButton(button: Optional<Button | string>): this {
    const previous = this.getSelectedButton();
    this.setAssociation("selectedButton", button, true);
    if (this.getSelectedButton() === previous) return this;

    if (this.getDomRef()) {
      this._selectFirstByDefault();
      this._showSelection();
      this._focusSelectedButton();
    }
    if (this.getItems().length > 0 && this.getButtons().length > 0) {
      const item = this.getSelectedButton() ? this._getSelectedItem() : this.getItems()[0];
      this.setProperty("selectedKey", item?.getKey(), true);
    }
    return this;
  }

  /** Returns the key of the selected segment's item, or "". */
  override getSelectedKey(): string {
    const item = this._getSelectedItem();
    if (!item) return "";
    if (!this.isBound("selectedKey")) this.setProperty("selectedKey", item.getKey(), true);
    return item.getKey();
  }

  /**
   * Selects the segment of the first item with this key. Without such an item the selection stays, unless a model holds
   * the key.
   */
  override setSelectedKey(key: Optional<string>): void {
    const wanted = this.validateProperty("selectedKey", key);
    if (this.getButtons().length === 0) this.updateItems();
    const button = this.getButtons()[this.getItems().findIndex((item) => item.getKey() === wanted)];
    if (button) this.setSelectedButton(button);
    else if (isSetByModel(this, "selectedKey") && this._mItemButtons.size > 0) this.setSelectedButton(null);
    this.setProperty("selectedKey", wanted, true);
  }

  /** Selects the key's segment. Among items that share a key, or have none, the selection stays where the user has put it. */
  private _followSelectedKey(): void {
    const key = this.getProperty<string>("selectedKey");
    if (this._getSelectedItem()?.getKey() !== key) this.setSelectedKey(key);
  }

  _buttonPressed(event: EventOf<"qel.m.Button", "press">): void {
    const button = event.getSource();
    // One that was only selected by default, in place of a key that no item has, is yet to be chosen.
    const isHeld = this.isBound("selectedKey") && this.getProperty("selectedKey") !== this._getSelectedItem()?.getKey();
    if (button.getId() === this.getSelectedButton() && !isHeld) return;
    this.setAssociation("selectedButton", button, true);
    this._showSelection();
    const key = this.getSelectedKey();
    this.setProperty("selectedKey", key, true);
    this.fireSelect({ button, id: button.getId(), key });
  }

  private _getSelectedItem(): SegmentedButtonItem | undefined {
    return this.getItems()[this.getButtons().findIndex((button) => button.getId() === this.getSelectedButton())];
  }

  private _selectFirstByDefault(): void {
    if (!this.getSelectedButton()) this.setAssociation("selectedButton", this.getButtons()[0], true);
  }

  private _showSelection(): void {
    for (const button of this.getButtons()) {
      const selected = button.getId() === this.getSelectedButton();
      button.$().toggleClass("qelMSegBBtnSel", selected).attr("aria-checked", String(selected));
    }
  }

  // Keyboard

  onqelpagedown(event: ControlEvent): void {
    this._oItemNavigation.onqelend(event);
  }

  onqelpageup(event: ControlEvent): void {
    this._oItemNavigation.onqelhome(event);
  }

  /** Space presses a segment, and must not scroll the page as well. */
  onqelspace(event: ControlEvent): void {
    event.preventDefault();
  }

  private _setItemNavigation(): void {
    const segments = this.$().children(".qelMSegBBtn:not(.qelMSegBBtnDis)").toArray();
    this._oItemNavigation.setRootDomRef(segments.length > 0 ? this.getDomRef() : null).setItemDomRefs(segments);
    this._focusSelectedButton();
  }

  private _focusSelectedButton(): void {
    const segments = Array.from(this._oItemNavigation.getItemDomRefs());
    const index = segments.findIndex((segment) => segment?.id === this.getSelectedButton());
    if (index >= 0) this._oItemNavigation.setFocusedIndex(index);
  }

  // Widths

  /** Gives the segments their common width. An owner may replace it on an instance. */
  _fCalcBtnWidth(): void {
    cancelGhostRemoval();
    this._showGhost();
    if (this.getButtons().length === 0 || !this.$().is(":visible")) return;
    sizeSegments(this);
    this._scheduleGhostRemoval();
  }

  _fHandleResize(): void {
    this._fCalcBtnWidth();
  }

  /** @internal */
  _imageLoaded(): void {
    this._calculateAfter(IMAGE_SETTLING_TIME);
  }

  private _calculateAfter(delay: number): void {
    clearDelayedCall(this._iCalculationTimer);
    this._iCalculationTimer = delayedCall(delay, this, "_fCalcBtnWidth");
  }

  private _watchParent(): void {
    const parent = this.getParent();
    const parentNode = isA(parent, "qel.ui.core.UIArea")
      ? parent.getRootNode()
      : isA(parent, "qel.ui.core.Element") && parent.getDomRef();
    // Some parents, such as the elements of a form, have no node of their own.
    const node = parentNode || this.getDomRef()?.parentElement;
    if (node) this._sResizeListenerId ??= ResizeHandler.register(node, () => this._fHandleResize());
  }

  private _stopWatchingParent(): void {
    ResizeHandler.deregister(this._sResizeListenerId);
    this._sResizeListenerId = undefined;
  }

  private _getButtonWidths(): void {
    const ghost = this._showGhost();
    this._aButtonWidth = this.getButtons().map((button) => {
      if (button.getWidth()) return 0;
      this._setGhostButtonText(button);
      return measureGhost(ghost);
    });
  }

  private _setGhostButtonText(button: Button): void {
    fillGhost(this._showGhost(), button);
  }

  private _showGhost(): ElementSet {
    this._oGhostButton = findGhost() ?? (this._oGhostButton ?? createGhost()).appendTo(getCore().getStaticAreaRef());
    return this._oGhostButton;
  }

  private _scheduleGhostRemoval(): void {
    cancelGhostRemoval();
    SegmentedButton._ghostTimer = delayedCall(GHOST_LIFETIME, this, this._removeGhost);
  }

  private _removeGhost(): void {
    cancelGhostRemoval();
    findGhost()?.remove();
    this._oGhostButton = undefined;
  }
}

function cancelGhostRemoval(): void {
  clearDelayedCall(SegmentedButton._ghostTimer);
  SegmentedButton._ghostTimer = undefined;
}

EnabledPropagator.call(SegmentedButton.prototype);
