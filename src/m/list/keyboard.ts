import { isA } from "../../base/classes";
import ItemNavigation, { type NavigationEvent } from "../../core/delegate/ItemNavigation";
import Device from "../../kit/Device";
import { domById, focus, isFocusable, owningControl } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import type ListBinding from "../../model/ListBinding";
import { $ } from "../../platform/dom";
import { ListMode } from "../enums";
import type ListItemBase from "./items/ListItemBase";
import type ListBase from "./ListBase";

export function startItemNavigation(list: ListBase, onlyIfFocused?: boolean): void {
  const root = list.getNavigationRoot();
  list._bItemNavigationInvalidated = !root || Boolean(onlyIfFocused && !root.contains(document.activeElement));
  if (!root || list._bItemNavigationInvalidated || isOldAndroid()) return;

  list._oItemNavigation ??= createItemNavigation(list);
  list._oItemNavigation.setRootDomRef(root);
  list.setNavigationItems(list._oItemNavigation, root);
}

/** Lists have no keyboard navigation there. */
function isOldAndroid(): boolean {
  return Boolean(Device.os.android) && Device.os.version < 4.1;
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

export function moveTabStop(list: ListBase, item: ListItemBase): void {
  const navigation = list._oItemNavigation;
  const index = Array.from(navigation?.getItemDomRefs() ?? []).indexOf(item.getDomRef());
  if (index >= 0) navigation?.setFocusedIndex(index);
}

/** Only the item that gets the focus is told its position, so a long list pays nothing for it. */
export function announcePosition(list: ListBase, index: number, hasHeader = false, hasFooter = false): void {
  const nodes = list._oItemNavigation?.getItemDomRefs() ?? [];
  const node = nodes[index];
  if (!node) return;

  const binding = list.getBinding<ListBinding>("items");
  const scrollsThroughAll = list.getGrowing() && list.getGrowingScrollToLoad() && binding?.isLengthFinal();
  const size = scrollsThroughAll ? list.getMaxItemsCount() : nodes.length - Number(hasHeader) - Number(hasFooter);
  list.getNavigationRoot()?.setAttribute("aria-activedescendant", node.id);
  $(node).attr({ "aria-posinset": hasHeader ? index : index + 1, "aria-setsize": size });
}

export function focusEndOfCurrentItem(list: ListBase): void {
  const node = list._oItemNavigation?.getFocusedDomRef();
  if (!node) return;

  const owner = owningControl(node);
  const tabbables = isA(owner, "qel.m.ListItemBase") ? owner.getTabbables() : $(node).find(":qelTabbable");
  focus(tabbables.get(-1) ?? node);
}

export function handleFocusIn(list: ListBase, event: ControlEvent): void {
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

/** Ctrl+A selects all items, or none if all are selected. In no mode does it select the text of the page. */
export function handleSelectAll(list: ListBase, event: ControlEvent): void {
  const isShortcut = event.which === KeyCodes.A && (event.ctrlKey || event.metaKey);
  if (!isShortcut || event.isMarked() || !isItemNode(list, event.target)) return;

  event.preventDefault();
  if (list.getMode() !== ListMode.MultiSelect) return;
  if (list.isAllSelectableSelected()) list.removeSelections(false, true);
  else list.selectAll(true);
  event.setMarked();
}

/** Alt+Down and Alt+Up on an item or on the growing trigger. F4 comes as the same pseudo event as Alt+Down. */
export function handleSectionKey(list: ListBase, event: ControlEvent, step: 1 | -1): void {
  const navigation = list._oItemNavigation;
  const isOnRow = isItemNode(list, event.target) || event.target.id === list.getId("trigger");
  if (!navigation || !isOnRow || event.isMarked() || event.which === KeyCodes.F4) return;
  if (list._aNavSections.length === 0) return;

  moveToSection(list, navigation, step);
  event.preventDefault();
  event.setMarked();
}

/** The items container keeps as "redirect" the index of the item from which it was left. */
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
