import { declareClass, type Optional, published } from "../../base/classes";
import { closePicker, openPicker } from "../../base/managed/atWork";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import type Element from "../../core/Element";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import Popup, { type Anchor, type PopupPosition } from "../../core/popup/Popup";
import RenderManager from "../../core/rendering/RenderManager";
import { trace } from "../../core/rendering/successor";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { containsOrEquals, owningControl } from "../../kit/dom";
import {
  bindAnyEvent,
  checkMouseEnterOrLeave,
  consume,
  type ControlEvent,
  PseudoEvents,
  unbindAnyEvent,
} from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { log } from "../../kit/log";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { $, type DomEvent } from "../../platform/dom";
import { fit, isPagePoint, overflowAt, registerCollisionStrategy } from "../../platform/position";
import { isShown, limitHeight, replaceList, revealRow, roomAt } from "./itemList";
import MenuItemBase from "./MenuItemBase";
import { isMouseResting } from "./restingMouse";
import MenuRenderer from "./MenuRenderer";
import { isPress, leavesTree, liesInChain } from "./menuTree";

const MENU_FLIP = "_qelUiBrallowMenuFlip";
/**
 * How long `aria-activedescendant` is removed, since screen readers announce a new active item only after such a gap.
 */
const ANNOUNCE_MS = 10;
/** How long a submenu waits for a mouse that crosses other items on its way there. */
const SUBMENU_GRACE_MS = 250;
/** Lets a submenu overlap its parent a little, and puts its first item level with the item it belongs to. */
const SUBMENU_OFFSET = "-2 -4";

// A menu changes sides only if all of it fits there; otherwise it is pushed into the window.
registerCollisionStrategy(MENU_FLIP, (proposal) => {
  const flips = overflowAt(proposal.start, proposal) > 0 && overflowAt(proposal.mirroredStart, proposal) === 0;
  return flips ? proposal.mirroredStart : fit(proposal);
});

/** Returns where the menu can stay. A button in a toolbar's menu, which is about to close, names the one that opened it. */
function lastingAnchor(of: Optional<Anchor>): Optional<Anchor> {
  if (!(of instanceof HTMLElement)) return of;
  const control: (Element & { getPopupAnchorDomRef?(): HTMLElement | null }) | undefined = owningControl(of);
  const face = control?.getPopupAnchorDomRef?.();
  return face && !of.contains(face) ? face : of;
}

/**
 * A popup menu whose items may have submenus. Choosing an item without one closes the whole tree. A menu has a DOM
 * element only while it is open.
 */
@published
export default class Menu extends declareClass(Control, "qel.ui.unified.Menu", {
  library: "qel.ui.unified",
  properties: {
    /** No item of a disabled menu can be chosen. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** What screen readers call the menu. */
    ariaDescription: { type: "string", group: "Accessibility", defaultValue: null },
    /** How many items are in view before the menu scrolls; 0 sets no bound. */
    maxVisibleItems: { type: "int", group: "Behavior", defaultValue: 0 },
    /** How many positions Page Up and Page Down move; below 1 they act as Home and End. */
    pageSize: { type: "int", group: "Behavior", defaultValue: 5 },
  },
  defaultAggregation: "items",
  aggregations: { items: { type: "qel.ui.unified.MenuItemBase", multiple: true, singularName: "item" } },
  associations: { ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" } },
  events: {
    /** An item was chosen, at any depth. Only the root menu fires it. */
    itemSelect: { parameters: { item: { type: "qel.ui.unified.MenuItemBase" } } },
  },
}) {
  /** For debugging: keeps every menu open. */
  static _dbg?: boolean;

  declare bOpen: boolean;
  /** The highlighted item. */
  declare oHoveredItem: MenuItemBase | null;
  declare oOpenedSubMenu: Menu | null;
  /** Read on the root menu only; see `setRootMenuTopStyle`. */
  declare bUseTopStyle: boolean;
  declare private oPopup?: Popup;
  declare private oOpenerRef?: HTMLElement | Element | null;
  /** The user has gone elsewhere, so the opener must not take the focus. */
  declare private bIgnoreOpenerDOMRef: boolean;
  declare private fAnyEventHandlerProxy: (event: DomEvent) => void;
  declare private fOrientationChangeHandler: () => void;
  declare private _bOrientationChangeBound: boolean;
  /**
   * Set while Enter or Space is down. The item is chosen when the key comes up, so that the opener does not hear the
   * release.
   */
  declare private _qelSelectOnKeyDown: boolean;
  declare private _itemRerenderTimer?: TimerId;
  declare private _iSubmenuTimer?: TimerId;
  /** How high it can be where it was opened. */
  declare private _iRoom: number;

  override init(): void {
    this.bOpen = this.bUseTopStyle = this.bIgnoreOpenerDOMRef = false;
    this._bOrientationChangeBound = this._qelSelectOnKeyDown = false;
    this._iRoom = Infinity;
    this.oHoveredItem = this.oOpenedSubMenu = null;
    this.fAnyEventHandlerProxy = (event) => {
      if (this.bOpen && isPress(event)) this.getRootMenu().handleOuterEvent(this.getId(), event);
    };
    this.fOrientationChangeHandler = () => this.close();
  }

  override exit(): void {
    if (this.bOpen) this._shut();
    this._resetDelayedRerenderItems();
    this.oPopup?.destroy();
  }

  // The tree

  private _getParentMenu(): Menu | undefined {
    const grandparent = this.getParent()?.getParent();
    return grandparent instanceof Menu ? grandparent : undefined;
  }

  /** Returns the parent menu's node, which gets the events that a submenu does not stop. */
  override _getOnwardEventTarget(): HTMLElement | null | undefined {
    return this._getParentMenu()?.getDomRef();
  }

  isSubMenu(): boolean {
    return this._getParentMenu() !== undefined;
  }

  getRootMenu(): Menu {
    return this._getParentMenu()?.getRootMenu() ?? this;
  }

  /** Returns the menu's depth in the tree: 1 for a root menu. */
  getMenuLevel(): number {
    return (this._getParentMenu()?.getMenuLevel() ?? 0) + 1;
  }

  /** Gives all menus of the tree the look of one that hangs from a bar, from their next opening on. */
  setRootMenuTopStyle(useTopStyle: boolean): void {
    this.getRootMenu().bUseTopStyle = useTopStyle;
  }

  getItemByDomRef(node: EventTarget | null): MenuItemBase | null {
    return this.getItems().find((item) => containsOrEquals(item.getDomRef(), node)) ?? null;
  }

  checkEnabled(item: Optional<MenuItemBase>): boolean {
    return Boolean(item?.getEnabled()) && this.getEnabled();
  }

  // Opening and closing

  getPopup(): Popup {
    return (this.oPopup ??= new Popup(this, false, true, false)
      .setDurations(0, 0)
      .attachOpened(this._menuOpened, this)
      .attachClosed(this._menuClosed, this));
  }

  /**
   * Opens the menu with its point `my` at the point `at` of the anchor `of`. `withKeyboard` highlights the first item
   * at once, and `opener` gets the focus back when the menu closes.
   */
  open(
    withKeyboard?: boolean,
    opener?: HTMLElement | Element | null,
    my?: string,
    at?: PopupPosition["at"],
    of?: Anchor | null,
    offset?: string,
    collision?: string,
  ): void {
    if (this.bOpen) return;
    this.setItemToggleState(this, true);
    this.bOpen = true;
    this.oOpenerRef = opener;
    this.bIgnoreOpenerDOMRef = this._qelSelectOnKeyDown = false;

    const anchor = lastingAnchor(of);
    // A point cannot be followed: the popup would take it for an anchor that has gone.
    const follows = !isPagePoint(anchor);
    // An item's second tap closes its submenu again.
    this.getPopup()._bTakesSecondTap = !this.isSubMenu();
    this._iRoom = roomAt(this.getPopup()._getOfDom(anchor), my, at);
    this.getPopup().open(0, my, at, anchor, offset || "0 0", collision || `${MENU_FLIP} ${MENU_FLIP}`, follows);
    if (!this.bOpen) return;

    openPicker(this, this);
    this.$().attr("tabindex", 0);
    this.focus();
    if (withKeyboard) this.setHoveredItem(this.getNextSelectableItem(-1));
    bindAnyEvent(this.fAnyEventHandlerProxy);
    this._bOrientationChangeBound = Device.support.orientation && !this.isSubMenu();
    if (this._bOrientationChangeBound) $(window).on("orientationchange", this.fOrientationChangeHandler);
  }

  /** Closes this menu and every submenu below it. */
  close(): void {
    if (this.bOpen && !Menu._dbg) this._shut();
  }

  private _shut(): void {
    closePicker(this);
    this.setItemToggleState(this, false);
    unbindAnyEvent(this.fAnyEventHandlerProxy);
    if (this._bOrientationChangeBound) $(window).off("orientationchange", this.fOrientationChangeHandler);
    this._bOrientationChangeBound = this.bOpen = false;
    this.closeSubmenu();
    this.setHoveredItem();

    this.$().attr("tabindex", -1);
    this.getPopup().close(0);
    this._resetDelayedRerenderItems();
    // The opener may have answered the focus by opening the menu again.
    if (this.bOpen) return;
    this.$().remove();
    this.bOutput = false;
    this._getParentMenu()?._onSubmenuClosed();
  }

  _menuOpened(): void {
    this._repaintOnOldExplorer();
  }

  _menuClosed(): void {
    // The popup closes by itself when the anchor has gone.
    if (this.bOpen) this._shut();
    const opener = this.oOpenerRef;
    this.oOpenerRef = undefined;
    if (!opener || this.bIgnoreOpenerDOMRef) return;
    try {
      // A rendering may have replaced the node since the menu opened.
      (opener instanceof HTMLElement ? trace(opener)() : opener)?.focus();
    } catch (error) {
      log.warning(`Menu.close cannot restore the focus on opener ${String(opener)}, ${String(error)}`);
    }
  }

  /** Repaints the menu on Internet Explorer before version 9, which leaves traces of the highlight behind. */
  private _repaintOnOldExplorer(): void {
    if (isExplorerBefore(9)) RenderManager.forceRepaint(this.getDomRef());
  }

  /** Closes the whole tree unless the event belongs to it. Call it on the root menu. */
  handleOuterEvent(_menuId: string, event: FocusLeaveEvent): void {
    if (!leavesTree(this, event)) return;
    this.bIgnoreOpenerDOMRef = true;
    this.close();
  }

  onqelfocusleave(event: FocusLeaveEvent): void {
    if (this.bOpen && !this.oOpenedSubMenu) this.getRootMenu().handleOuterEvent(this.getId(), event);
  }

  // Submenus

  /**
   * Opens the item's submenu beside it. With `withHover`, another submenu that is still open closes first, after a
   * short delay.
   */
  openSubmenu(item: MenuItemBase, withKeyboard?: boolean, withHover?: boolean): void {
    const submenu = item.getSubmenu();
    if (!submenu) return;
    if (this.oOpenedSubMenu !== submenu) this.closeSubmenu(withHover);
    if (this.oOpenedSubMenu && this.oOpenedSubMenu !== submenu) return;

    clearDelayedCall(this._iSubmenuTimer);
    this.oOpenedSubMenu = submenu;
    if (!submenu.bOpen) {
      submenu.open(withKeyboard, null, Popup.Dock.BeginTop, Popup.Dock.EndTop, item, SUBMENU_OFFSET);
    } else if (withKeyboard) {
      submenu.focus();
      submenu.setHoveredItem(submenu.getNextSelectableItem(-1));
    }
  }

  /** Closes the open submenu. On hovering that takes a moment, after which the highlighted item's submenu opens. */
  closeSubmenu(withHover?: boolean): void {
    clearDelayedCall(this._iSubmenuTimer);
    const submenu = this.oOpenedSubMenu;
    if (!submenu) return;

    if (withHover) {
      this._iSubmenuTimer = delayedCall(SUBMENU_GRACE_MS, this, () => {
        this.closeSubmenu();
        this._openHighlightedSubmenu(false);
      });
    } else {
      submenu.close();
      if (!submenu.bOpen) this._onSubmenuClosed();
    }
  }

  private _openHighlightedSubmenu(withKeyboard: boolean): void {
    const item = this.oHoveredItem;
    if (item && this.checkEnabled(item)) this.openSubmenu(item, withKeyboard, !withKeyboard);
  }

  private _onSubmenuClosed(): void {
    clearDelayedCall(this._iSubmenuTimer);
    this.oOpenedSubMenu = null;
    if (this.bOpen) this._holdFocus();
  }

  /** Keeps the open submenu from closing, since the mouse has arrived in it. @internal */
  _keepSubmenu(): void {
    clearDelayedCall(this._iSubmenuTimer);
    const owner = this.oOpenedSubMenu?.getParent<MenuItemBase>();
    if (owner && owner !== this.oHoveredItem) this.setHoveredItem(owner);
    this._getParentMenu()?._keepSubmenu();
  }

  /** Tells the item that owns `menu` that it opens or closes. */
  setItemToggleState(menu: Menu, opened: boolean): void {
    const owner = menu.getParent();
    if (owner instanceof MenuItemBase) owner.onSubmenuToggle(opened);
  }

  // Highlight and choice

  /** Moves the highlight; without an item, removes it. */
  setHoveredItem(item?: MenuItemBase | null): void {
    this.oHoveredItem?.hover(false, this);
    this.oHoveredItem = item ?? null;
    if (!item) {
      this.$().removeAttr("aria-activedescendant");
      return;
    }
    const focusedItem = this.getItemByDomRef(document.activeElement);
    if (focusedItem && focusedItem !== item) this.focus();
    item.hover(true, this);
    this._setActiveDescendant(item);
    this.scrollToItem(item);
  }

  _setActiveDescendant(item: Optional<MenuItemBase>): void {
    if (!item || !getCore().getConfiguration().getAccessibility()) return;
    this.$().removeAttr("aria-activedescendant");
    delayedCall(ANNOUNCE_MS, this, () => {
      if (this.oHoveredItem === item) this.$().attr("aria-activedescendant", item.getId());
    });
  }

  /** @internal */
  _forgetRemovedHighlight(): void {
    if (this.oHoveredItem?.getParent() !== this) this.oHoveredItem = null;
  }

  scrollToItem(item: MenuItemBase): void {
    const [root, row] = [this.getDomRef(), item.getDomRef()];
    if (root && row) revealRow(root, row);
  }

  /** Takes the focus, unless the field of an item has it. */
  private _holdFocus(): void {
    if (!containsOrEquals(this.getDomRef(), document.activeElement)) this.focus();
  }

  /** Returns the first item after the position that is shown and enabled, going round at the end. */
  getNextSelectableItem(position: number): MenuItemBase | null {
    const items = this.getItems();
    return [...items.slice(position + 1), ...items].find((item) => this._isSelectable(item)) ?? null;
  }

  getPreviousSelectableItem(position: number): MenuItemBase | null {
    const items = this.getItems();
    return [...items, ...items.slice(0, Math.max(position, 0))].findLast((item) => this._isSelectable(item)) ?? null;
  }

  private _isSelectable(item: MenuItemBase): boolean {
    return isShown(item) && this.checkEnabled(item);
  }

  /**
   * Chooses an enabled item as the user would: opens its submenu or closes the tree, then fires `select` and
   * `itemSelect`.
   */
  selectItem(item: Optional<MenuItemBase>, withKeyboard?: boolean, ctrlKey = false): void {
    if (!(item instanceof MenuItemBase) || !this.checkEnabled(item)) return;

    const root = this.getRootMenu();
    const submenu = item.getSubmenu();
    if (!submenu) root.close();
    else if (!Device.system.desktop && this.oOpenedSubMenu === submenu) this.closeSubmenu();
    else this.openSubmenu(item, withKeyboard);

    item.fireSelect({ item, ctrlKey });
    root.fireItemSelect({ item });
  }

  // Mouse

  onclick(event: ControlEvent): void {
    this.selectItem(this.getItemByDomRef(event.target), false, Boolean(event.metaKey || event.ctrlKey));
    consume(event);
  }

  onmouseover(event: ControlEvent): void {
    if (!Device.system.desktop || !this.bOpen || liesInChain(this.oOpenedSubMenu, event.target)) return;
    this._getParentMenu()?._keepSubmenu();
    const item = this.getItemByDomRef(event.target);
    if (!item || item === this.oHoveredItem || isMouseResting(event)) return;

    this.setHoveredItem(item);
    this.closeSubmenu(true);
    if (checkMouseEnterOrLeave(event, this.getDomRef())) this._holdFocus();
    this._openHighlightedSubmenu(false);
  }

  onmouseout(event: ControlEvent): void {
    if (!Device.system.desktop) return;
    this._repaintOnOldExplorer();
    const leadsToSubmenu = this.oOpenedSubMenu && this.oOpenedSubMenu.getParent() === this.oHoveredItem;
    if (checkMouseEnterOrLeave(event, this.getDomRef()) && !leadsToSubmenu) this.setHoveredItem(null);
  }

  // Keyboard

  private _getHighlightPosition(): number {
    return this.oHoveredItem ? this.indexOfItem(this.oHoveredItem) : -1;
  }

  private _moveHighlight(item: MenuItemBase | null, event: ControlEvent): void {
    if (item !== this.oOpenedSubMenu?.getParent()) this.closeSubmenu();
    this.setHoveredItem(item);
    consume(event);
  }

  onqelnext(event: ControlEvent): void {
    if ((event.keyCode || event.which) === KeyCodes.ARROW_DOWN) {
      this._moveHighlight(this.getNextSelectableItem(this._getHighlightPosition()), event);
    } else if (!liesInChain(this.oOpenedSubMenu, event.target)) {
      this._openHighlightedSubmenu(true);
    }
  }

  onqelprevious(event: ControlEvent): void {
    if ((event.keyCode || event.which) === KeyCodes.ARROW_UP) {
      this._moveHighlight(this.getPreviousSelectableItem(this._getHighlightPosition()), event);
    } else {
      if (this.isSubMenu()) this.close();
      consume(event);
    }
  }

  onqelhome(event: ControlEvent): void {
    this._moveHighlight(this.getNextSelectableItem(-1), event);
  }

  onqelend(event: ControlEvent): void {
    this._moveHighlight(this.getPreviousSelectableItem(this.getItems().length), event);
  }

  onqelpagedown(event: ControlEvent): void {
    const aim = this._getHighlightPosition() + this.getPageSize();
    const item = this.getPageSize() >= 1 && this.getNextSelectableItem(aim - 1);
    if (item && this.indexOfItem(item) >= aim) this._moveHighlight(item, event);
    else this.onqelend(event);
  }

  onqelpageup(event: ControlEvent): void {
    const aim = this._getHighlightPosition() - this.getPageSize();
    const item = this.getPageSize() >= 1 && this.getPreviousSelectableItem(aim + 1);
    if (item && this.indexOfItem(item) <= aim) this._moveHighlight(item, event);
    else this.onqelhome(event);
  }

  onqelselect(event: ControlEvent): void {
    this._qelSelectOnKeyDown = true;
    consume(event);
  }

  onkeyup(event: ControlEvent): void {
    const wasArmed = this._qelSelectOnKeyDown;
    this._qelSelectOnKeyDown = false;
    if (!wasArmed || !PseudoEvents.qelselect.fnCheck(event)) return;
    this.selectItem(this.oHoveredItem, true, false);
    consume(event);
  }

  /** Keeps Backspace from going back in the browser's history, as it does in some browsers. */
  onqelbackspace(event: ControlEvent): void {
    if (event.target.tagName !== "INPUT") event.preventDefault();
  }

  onqelbackspacemodifiers(event: ControlEvent): void {
    this.onqelbackspace(event);
  }

  onqelescape(event: ControlEvent): void {
    this.close();
    consume(event);
  }

  onqeltabnext(event: ControlEvent): void {
    this.onqelescape(event);
  }

  onqeltabprevious(event: ControlEvent): void {
    this.onqelescape(event);
  }

  // Rendering

  /** Renders only the list for a change of an item, and nothing while the menu is closed. */
  override invalidate(origin?: ManagedObject): void {
    if (origin instanceof MenuItemBase) this._delayedRerenderItems();
    else if (this.bOpen || this.bOutput) super.invalidate(origin);
  }

  override addItem(item: Optional<MenuItemBase>): this {
    this._delayedRerenderItems();
    return this.addAggregation("items", item, true);
  }

  override insertItem(item: Optional<MenuItemBase>, index: number): this {
    this._delayedRerenderItems();
    return this.insertAggregation("items", item, index, true);
  }

  override removeItem(item: MenuItemBase | string | number): MenuItemBase | null {
    this._delayedRerenderItems();
    return this.removeAggregation<MenuItemBase>("items", item, true);
  }

  override removeAllItems(): MenuItemBase[] {
    this._delayedRerenderItems();
    return this.removeAllAggregation<MenuItemBase>("items", true);
  }

  override destroyItems(): this {
    this._delayedRerenderItems();
    return this.destroyAggregation("items", true);
  }

  override _removeChild(child: ManagedObject, aggregation?: string, suppressInvalidate?: boolean): void {
    super._removeChild(child, aggregation, suppressInvalidate || aggregation === "items");
  }

  _delayedRerenderItems(): void {
    if (!this.getDomRef()) return;
    this._resetDelayedRerenderItems();
    this._itemRerenderTimer = delayedCall(0, this, "_rerenderItems");
  }

  _resetDelayedRerenderItems(): void {
    clearDelayedCall(this._itemRerenderTimer);
    this._itemRerenderTimer = undefined;
  }

  /** @internal */
  _rerenderItems(): void {
    this._itemRerenderTimer = undefined;
    const root = this.getDomRef();
    if (!root) return;

    this._forgetRemovedHighlight();
    replaceList(root, (rm) => MenuRenderer.renderItems(rm, this));
    this.onAfterRendering();
    const popup = this.getPopup();
    if (this.bOpen && popup._oLastPosition) popup._applyPosition(popup._oLastPosition);
  }

  override onAfterRendering(): void {
    const root = this.getDomRef();
    if (!root) return;
    limitHeight(root, this.getMaxVisibleItems(), this._iRoom);
    if (!this.oPopup?.isOpen()) return;

    root.tabIndex = 0;
    const submenu = this.oOpenedSubMenu;
    if (submenu?._getParentMenu() === this) this.setItemToggleState(submenu, true);
    else this.closeSubmenu();
    if (this.oHoveredItem) this.oHoveredItem.hover(true, this);
    else root.removeAttribute("aria-activedescendant");
  }
}
