import { isA } from "../../base/classes";
import { withAncestors } from "../../base/managed/children";
import ItemNavigation, { type NavigationEvent } from "../../core/delegate/ItemNavigation";
import { findUsersFocus } from "../../core/rendering/keptFocus";
import { domById, focus, isFocusable, owningControl } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { isAndroidBefore } from "../../kit/oldBrowsers";
import type ListBinding from "../../model/ListBinding";
import { $ } from "../../platform/dom";
import type ListItemBase from "./items/ListItemBase";
import type ListBase from "./ListBase";
import { handleKeyInGap } from "./rowGap";

export type KeyboardMethods = typeof keyboardMethods;

/** How the keys and the focus move in a list. Mixed into the list base. */
export const keyboardMethods = {
  getNavigationRoot(this: ListBase): HTMLElement | null {
    return this.getDomRef("listUl");
  },

  getItemNavigation(this: ListBase): ItemNavigation | undefined {
    return this._oItemNavigation;
  },

  /** Restarts the arrow-key navigation. With `onlyIfFocused`, that waits until the user is in the list. */
  _startItemNavigation(this: ListBase, onlyIfFocused?: boolean): void {
    startItemNavigation(this, onlyIfFocused);
  },

  /** Hook: gives the item navigation the elements between which it moves. */
  setNavigationItems(this: ListBase, navigation: ItemNavigation, root: HTMLElement): void {
    navigation.setItemDomRefs(findItemNodes(this, root));
    if (navigation.getFocusedIndex() === -1) navigation.setFocusedIndex(0);
  },

  /** Gives an item the tab stop, without moving the focus. */
  setItemFocusable(this: ListBase, item: ListItemBase): void {
    moveTabStop(this, item);
  },

  /** During a Tab, moves the focus to the end of the list, or to its start, so that the browser's step leaves it. */
  forwardTab(this: ListBase, forward: boolean): void {
    this._bIgnoreFocusIn = true;
    // The focus only passes through here. Scrolling would leave the user's place, and could load more items.
    this.getDomRef(forward ? "after" : "listUl")?.focus({ preventScroll: true });
  },

  /** Returns to the item that holds the tab stop, as a Shift+Tab from behind it would. */
  focusPrevious(this: ListBase): void {
    focusEndOfCurrentItem(this);
  },

  /** Registers the next element to which Alt+Down moves. Renderers call this. */
  addNavSection(this: ListBase, id: string): string {
    this._aNavSections.push(id);
    return id;
  },

  /**
   * Announces the position of the item that is about to get the focus. A table's header and footer rows do not count.
   */
  onNavigationItemFocus(this: ListBase, event: NavigationEvent, hasHeader?: boolean, hasFooter?: boolean): void {
    announcePosition(this, event.getParameter("index"), hasHeader, hasFooter);
  },

  onfocusin(this: ListBase, event: ControlEvent): void {
    handleFocusIn(this, event);
  },

  onmousedown(this: ListBase, _event: ControlEvent): void {
    if (this._bItemNavigationInvalidated) this._startItemNavigation();
  },

  onkeydown(this: ListBase, event: ControlEvent): void {
    if (this._bItemNavigationInvalidated) this._startItemNavigation(true);
    handleSelectAll(this, event);
    handleKeyInGap(this, event);
  },

  onqelshow(this: ListBase, event: ControlEvent): void {
    handleSectionKey(this, event, 1);
  },

  onqelhide(this: ListBase, event: ControlEvent): void {
    handleSectionKey(this, event, -1);
  },

  onqeltabnext(this: ListBase, event: ControlEvent): void {
    if (event.target.id === this.getId("nodata")) this.forwardTab(true);
  },

  onqeltabprevious(this: ListBase, event: ControlEvent): void {
    if (event.target.id === this.getId("nodata")) {
      this.forwardTab(false);
    } else if (event.target.id === this.getId("trigger") && this._oItemNavigation) {
      this.focusPrevious();
      event.preventDefault();
    }
  },
};

function startItemNavigation(list: ListBase, onlyIfFocused?: boolean): void {
  const root = list.getNavigationRoot();
  list._bItemNavigationInvalidated = !root || Boolean(onlyIfFocused && !root.contains(document.activeElement));
  // Lists have no keyboard navigation there.
  if (!root || list._bItemNavigationInvalidated || isAndroidBefore(4.1)) return;

  list._oItemNavigation ??= createItemNavigation(list);
  list._oItemNavigation.setRootDomRef(root);
  list.setNavigationItems(list._oItemNavigation, root);
  passTabStopToUser(list);
}

/** The row in which the user is has the tab stop, wherever an update has put it. */
function passTabStopToUser(list: ListBase): void {
  const focused = owningControl(document.activeElement);
  const row = focused && withAncestors(focused).find((around) => around.getParent() === list);
  if (isA(row, "qel.m.ListItemBase")) moveTabStop(list, row);
}

/** Returns whether the user's keys reach the list's items, or will do so after a rendering. */
export const isUserIn = (list: ListBase): boolean =>
  !!list.getItemsContainerDomRef()?.contains(findUsersFocus() ?? null);

const justRestarted = new WeakSet<ListBase>();

/**
 * Restarts the item navigation after a row was rendered. Rows rendered in one go share a restart, since each visits all
 * rows.
 */
export function followRenderedRow(list: ListBase): void {
  list._bItemNavigationInvalidated = true;
  if (justRestarted.has(list)) return;
  list._startItemNavigation(true);
  if (list._bItemNavigationInvalidated) return;

  justRestarted.add(list);
  queueMicrotask(() => {
    justRestarted.delete(list);
    if (list._bItemNavigationInvalidated) list._startItemNavigation(true);
  });
}

function createItemNavigation(list: ListBase): ItemNavigation {
  const navigation = new ItemNavigation().setCycling(false).setTableMode(true, true).setColumns(1);
  navigation.setPageSize(list.getGrowingThreshold()).setTabIndex0();
  // Alt with an arrow key moves between the sections.
  navigation.setDisabledModifiers({ qelnext: ["alt"], qelprevious: ["alt"] });
  navigation.attachEvent(ItemNavigation.Events.BeforeFocus, (event: NavigationEvent) =>
    list.onNavigationItemFocus(event),
  );
  list.addDelegate(navigation);
  return navigation;
}

export function destroyItemNavigation(list: ListBase): void {
  if (!list._oItemNavigation) return;
  list.removeDelegate(list._oItemNavigation);
  list._oItemNavigation.destroy();
  list._oItemNavigation = undefined;
}

function isItemNode(list: ListBase, node: Element): boolean {
  return node.classList.contains(list.sNavItemClass);
}

export function findItemNodes(list: ListBase, container: HTMLElement): HTMLElement[] {
  return Array.from(container.children).filter((node): node is HTMLElement => isItemNode(list, node));
}

function moveTabStop(list: ListBase, item: ListItemBase): void {
  const navigation = list._oItemNavigation;
  const index = Array.from(navigation?.getItemDomRefs() ?? []).indexOf(item.getDomRef());
  if (index >= 0) navigation?.setFocusedIndex(index);
}

/** Tells a screen reader the position of the item that gets the focus. The other items carry none, to save work. */
function announcePosition(list: ListBase, index: number, hasHeader = false, hasFooter = false): void {
  const nodes = list._oItemNavigation?.getItemDomRefs() ?? [];
  const node = nodes[index];
  if (!node) return;

  const binding = list.getBinding<ListBinding>("items");
  const scrollsThroughAll = list.getGrowing() && list.getGrowingScrollToLoad() && binding?.isLengthFinal();
  const size = scrollsThroughAll ? list.getMaxItemsCount() : nodes.length - Number(hasHeader) - Number(hasFooter);
  list.getNavigationRoot()?.setAttribute("aria-activedescendant", node.id);
  $(node).attr({ "aria-posinset": hasHeader ? index : index + 1, "aria-setsize": size });
}

function focusEndOfCurrentItem(list: ListBase): void {
  const node = list._oItemNavigation?.getFocusedDomRef();
  if (!node) return;

  const owner = owningControl(node);
  const tabbables = isA(owner, "qel.m.ListItemBase") ? owner.getTabbables() : $(node).find(":qelTabbable");
  focus(tabbables.get(-1) ?? node);
}

function handleFocusIn(list: ListBase, event: ControlEvent): void {
  if (list._bIgnoreFocusIn) {
    list._bIgnoreFocusIn = false;
    event.stopImmediatePropagation(true);
    return;
  }
  if (list._bItemNavigationInvalidated) list._startItemNavigation();

  const entersFromBehind = event.target.id === list.getId("after");
  if (entersFromBehind && list._oItemNavigation && !event.isMarked()) {
    list.focusPrevious();
    event.setMarked();
  }
}

/**
 * Handles Ctrl+A: selects all items, or none if all are selected. Keeps the page's text from being selected in every
 * mode.
 */
function handleSelectAll(list: ListBase, event: ControlEvent): void {
  const isShortcut = event.which === KeyCodes.A && (event.ctrlKey || event.metaKey);
  if (!isShortcut || event.isMarked() || !isItemNode(list, event.target)) return;

  event.preventDefault();
  if (!list._offersSelectAll()) return;
  if (list.isAllSelectableSelected()) list.removeSelections(false, true);
  else list.selectAll(true);
  event.setMarked();
}

/**
 * Handles Alt+Down and Alt+Up on an item or the growing trigger. Ignores F4, which arrives as the same pseudo event.
 */
function handleSectionKey(list: ListBase, event: ControlEvent, step: 1 | -1): void {
  const navigation = list._oItemNavigation;
  const isOnRow = isItemNode(list, event.target) || event.target.id === list.getId("trigger");
  if (!navigation || !isOnRow || event.isMarked() || event.which === KeyCodes.F4) return;
  if (list._aNavSections.length === 0) return;

  moveToSection(list, navigation, step);
  event.preventDefault();
  event.setMarked();
}

/**
 * Focuses the next or previous section. The items container remembers, as "redirect", the item from which it was left.
 */
function moveToSection(list: ListBase, navigation: ItemNavigation, step: 1 | -1): void {
  const sections = list._aNavSections.map((id) => domById(id));
  const container = list.getItemsContainerDomRef();
  const focused = sections.findIndex((section) => section?.contains(document.activeElement));
  const current = Math.max(focused, 0);
  if (container && sections[current] === container) $(container).data("redirect", navigation.getFocusedIndex());

  for (let distance = 1; distance <= sections.length; distance++) {
    const section = sections.at((current + distance * step) % sections.length);
    const target = container && section === container ? findReturnPoint(navigation, container) : section;
    if (target && isFocusable(target)) return target.focus();
  }
}

function findReturnPoint(navigation: ItemNavigation, container: HTMLElement): HTMLElement | undefined {
  const index = Number($(container).data("redirect"));
  return navigation.getItemDomRefs()[index] ?? $(container).children().get(0);
}
