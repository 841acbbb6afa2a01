import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider from "../../base/EventProvider";
import { getCore } from "../../kit/core";
import { containsOrEquals, focus, isFocusable } from "../../kit/dom";
import { consume } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { log } from "../../kit/log";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { $, type DomEvent } from "../../platform/dom";
import { clamp } from "../../platform/numbers";
import type { FocusLeaveEvent } from "../FocusHandler";
import { gridOf, handleArrow, handleHomeOrEnd, handlePage } from "./navigation/keys";
import { substituteInRow } from "./navigation/moves";
import {
  enclosingRoot,
  isInNavigationMode,
  isItem,
  ITEM,
  type MaybeNode,
  NAV_AREA,
  navigationAt,
  ROOT,
} from "./navigation/nodeData";

/** The items of a navigation. An empty entry keeps its place in the numbering but never takes the focus. */
export type ItemNodes = ArrayLike<MaybeNode>;

/** By pseudo event ("qelnext"), the modifiers under which its key is left alone. */
export type DisabledModifiers = Partial<Record<string, ("shift" | "alt" | "ctrl" | "meta")[]>>;

export interface NavigationParameters {
  index: number;
  /** The event that moved the focus; missing if the program did. */
  event?: DomEvent;
}

/** What the listeners of all four events receive. */
export type NavigationEvent = Event<NavigationParameters, ItemNavigation>;

/** For this many milliseconds after a mouse-down on the root, a focus there is taken to come from it. */
const MOUSE_FOCUS_WINDOW = 20;

/**
 * A delegate that makes a control's items one tab stop and moves the focus among them by keys. The control sets the
 * root, then the items, then the selected or focused index after each rendering. An item may be the root of another
 * navigation, which F2 enters.
 */
@published
export default class ItemNavigation extends declareClass(EventProvider, "qel.ui.core.delegate.ItemNavigation") {
  static readonly Events = {
    /** The tab stop and the focus are about to move. */
    BeforeFocus: "BeforeFocus",
    /** An item has got the focus, from the navigation or otherwise. */
    AfterFocus: "AfterFocus",
    /** A key could not move on past the first or last item. */
    BorderReached: "BorderReached",
    /** The item to focus has the focus already. */
    FocusAgain: "FocusAgain",
  } as const;

  oDomRef: HTMLElement | null = null;
  aItemDomRefs: ItemNodes | null = [];
  /** The root's tab index while an item holds the tab stop. */
  iTabIndex = -1;
  /** The tab index of whatever holds the tab stop. */
  iActiveTabIndex: number;
  iFocusedIndex = -1;
  iSelectedIndex = -1;
  bCycling = true;
  bTableMode = false;
  bTableList = false;
  iPageSize = -1;
  iColumns?: number;
  bNoColumnChange?: boolean;
  _bStayInRow?: boolean;
  _bCtrlEnabled?: boolean;
  oDisabledModifiers: DisabledModifiers = { qelend: ["alt", "shift"], qelhome: ["alt", "shift"] };

  private _bMouseDownHappened = false;
  private _iMouseDownTimer?: TimerId;
  /** Whether the items have got their tab indices. */
  private _bItemTabIndex?: boolean;
  /** Whether the navigation itself has caused the next focus-in. */
  private bISetFocus?: boolean;
  /** The type of the event by which the surrounding navigation focused this root. */
  private _sFocusEvent?: string;

  constructor(root?: MaybeNode, items?: ItemNodes | null, notInTabChain = false) {
    super();
    this.iActiveTabIndex = notInTabChain ? -1 : 0;
    if (root) this.setRootDomRef(root);
    if (items) this.setItemDomRefs(items);
  }

  /**
   * Sets the element around the items. It is the tab stop until an item holds that, unless it is an item of another
   * navigation.
   */
  setRootDomRef(root: MaybeNode): this {
    this.oDomRef = root ?? null;
    if (!isItem(root)) setTabIndex(root, this.iFocusedIndex >= 0 ? this.iTabIndex : this.iActiveTabIndex);
    if (root) $.data(root, ROOT, this);
    return this;
  }

  getRootDomRef(): HTMLElement | null {
    return this.oDomRef;
  }

  /**
   * Sets the items between which the focus moves. Does not check that they can take it, since they may be many, or
   * hidden for now.
   */
  setItemDomRefs(items: ItemNodes): this {
    this.aItemDomRefs = items;
    this.iFocusedIndex = Math.min(this.iFocusedIndex, items.length - 1);
    this._forEachItem((item, isFocused) => {
      const nested = navigationAt(item);
      if (isFocused && !nested) setTabIndex(item, this.iActiveTabIndex);
      else dropTabStop(item);
      $.data(item, ITEM, true);
      $.data(item, NAV_AREA, true);
      if (!isFocused) nested?.setNestedItemsTabindex();
    });
    return this;
  }

  getItemDomRefs(): ItemNodes {
    return this.aItemDomRefs ?? [];
  }

  /** Gives a tab index to each item that can take the focus. */
  setItemsTabindex(): this {
    this._forEachItem((item, isFocused) => {
      if (isFocusable(item)) setTabIndex(item, isFocused && !navigationAt(item) ? this.iActiveTabIndex : -1);
    });
    return this;
  }

  /**
   * Takes this group's items out of the tab sequence. Does nothing unless the group is an item of another navigation.
   */
  setNestedItemsTabindex(): this {
    if (isItem(this.oDomRef)) this._forEachItem(dropTabStop);
    return this;
  }

  private _forEachItem(visit: (item: HTMLElement, isFocused: boolean) => void): void {
    Array.from(this.getItemDomRefs()).forEach((item, index) => item && visit(item, index === this.iFocusedIndex));
  }

  /** Keeps the root in the tab sequence beside the focused item. */
  setTabIndex0(): void {
    this.iTabIndex = 0;
    this.iActiveTabIndex = 0;
  }

  /** Sets whether the arrow keys lead from the last item to the first, and back. */
  setCycling(cycling: boolean): this {
    this.bCycling = cycling;
    return this;
  }

  /**
   * Treats the items as cells in complete rows. With `tableList`, Home and End go to the ends of the table, not the
   * row.
   */
  setTableMode(tableMode: boolean, tableList = false): this {
    this.bTableMode = tableMode;
    this.bTableList = tableMode && tableList;
    return this;
  }

  /** Sets how many items Page Up and Page Down move. */
  setPageSize(pageSize: number): this {
    this.iPageSize = pageSize;
    return this;
  }

  /** Sets the item at which the focus enters the group; -1 stands for the one focused last. */
  setSelectedIndex(index: number): this {
    this.iSelectedIndex = index;
    return this;
  }

  /**
   * Sets the number of items in a row. With `noColumnChange`, the arrow keys stop at the top and bottom of a column.
   */
  setColumns(columns: number, noColumnChange?: boolean): this {
    this.iColumns = columns;
    this.bNoColumnChange = noColumnChange;
    return this;
  }

  /**
   * Sets whether Home and End stay in the row. With `ctrlEnabled`, they go to the ends of the group while Ctrl or Meta
   * is held.
   */
  setHomeEndColumnMode(stayInRow: boolean, ctrlEnabled: boolean): void {
    this._bStayInRow = stayInRow;
    this._bCtrlEnabled = ctrlEnabled;
  }

  /** Sets the modifiers under which keys are left alone, in place of the defaults. */
  setDisabledModifiers(modifiers: DisabledModifiers): this {
    this.oDisabledModifiers = modifiers;
    return this;
  }

  getDisabledModifiers(): DisabledModifiers {
    return this.oDisabledModifiers;
  }

  hasDisabledModifier(event: DomEvent): boolean {
    const modifiers = this.oDisabledModifiers[event.type.replace("modifiers", "")] ?? [];
    return modifiers.some((modifier) => event[`${modifier}Key`]);
  }

  /** Moves the tab stop, not the focus, to the item nearest to `wanted`. */
  setFocusedIndex(wanted: number): this {
    const index = clamp(wanted, 0, this.getItemDomRefs().length - 1);
    const former = this.getFocusedDomRef();
    setTabIndex(this.oDomRef, this.iTabIndex);
    setTabIndex(former, -1);
    if (index !== this.iFocusedIndex) setTabIndex(navigationAt(former)?.getFocusedDomRef(), -1);

    this.iFocusedIndex = index;
    const item = this.getFocusedDomRef();
    if (!navigationAt(item)) setTabIndex(item, this.iActiveTabIndex);
    return this;
  }

  getFocusedIndex(): number {
    return this.iFocusedIndex;
  }

  getFocusedDomRef(): MaybeNode {
    return this.getItemDomRefs()[this.iFocusedIndex];
  }

  /**
   * Focuses the item at `index`. If that cannot take the focus, does nothing, or in a table tries a neighbour in its
   * row.
   */
  focusItem(index: number, event?: DomEvent): void {
    logInfo(`FocusItem: ${index} iFocusedIndex: ${this.iFocusedIndex}`);
    const item = this.getItemDomRefs()[index];

    if (index === this.iFocusedIndex && item === document.activeElement) {
      this.fireEvent(ItemNavigation.Events.FocusAgain, { index, event });
    } else if (item && isFocusable(item)) {
      this._moveFocus(index, event);
    } else if (this.bTableMode) {
      const substitute = substituteInRow(gridOf(this), index, event?.keyCode === KeyCodes.ARROW_RIGHT);
      if (substitute !== undefined) this.focusItem(substitute, event);
    }
  }

  private _moveFocus(index: number, event?: DomEvent): void {
    this.fireEvent(ItemNavigation.Events.BeforeFocus, { index, event });
    this.setFocusedIndex(index);
    this.bISetFocus = true;

    // A listener may have rendered the items anew.
    const item = this.getFocusedDomRef();
    const nested = navigationAt(item);
    if (nested && event) nested._sFocusEvent = event.type;
    logInfo(`Set Focus on ID: ${item?.id}`);
    focus(item);
    this.fireEvent(ItemNavigation.Events.AfterFocus, { index, event });
  }

  onfocusin(event: DomEvent): void {
    if (event.target === this.oDomRef) {
      if (!this._bItemTabIndex) this.setItemsTabindex();
      this._bItemTabIndex = true;
      // A click on the root, such as on its scrollbar, must not pull an item into view.
      if (this._bMouseDownHappened) return;
      this._enterGroup(event);
      consume(event);
    } else if (!this.bISetFocus) {
      this._followFocus(event);
    }
    this.bISetFocus = false;
  }

  private _enterGroup(event: DomEvent): void {
    const start = this._takeNestedEntryIndex() ?? this._getRestingIndex();
    const { length } = this.getItemDomRefs();
    this.focusItem(start, event);
    for (let index = start + 1; index < length && this.iFocusedIndex === -1; index++) this.focusItem(index, event);
    for (let index = start - 1; index >= 0 && this.iFocusedIndex === -1; index--) this.focusItem(index, event);
  }

  /**
   * Returns the end at which an arrow key of the surrounding navigation has entered this group. Returns undefined
   * outside action mode.
   */
  private _takeNestedEntryIndex(): number | undefined {
    if (!isItem(this.oDomRef) || isInNavigationMode(this.oDomRef)) return undefined;
    const type = this._sFocusEvent;
    this._sFocusEvent = undefined;
    if (type === "qelnext") return 0;
    return type === "qelprevious" ? this.getItemDomRefs().length - 1 : undefined;
  }

  /** Returns the index of the item that holds the tab stop while the focus is outside the group. */
  private _getRestingIndex(): number {
    return [this.iSelectedIndex, this.iFocusedIndex].find((index) => index !== -1) ?? 0;
  }

  private _followFocus(event: DomEvent): void {
    if (!this.aItemDomRefs || event.target === this.getFocusedDomRef()) {
      this.fireEvent(ItemNavigation.Events.AfterFocus, { index: this.iFocusedIndex, event });
      return;
    }
    const index = Array.from(this.aItemDomRefs).indexOf(event.target);
    if (index >= 0) this.focusItem(index, event);
  }

  onqelfocusleave({ relatedControlId }: FocusLeaveEvent): void {
    const root = this.oDomRef;
    const newFocus = relatedControlId ? getCore().byId(relatedControlId)?.getFocusDomRef() : null;
    if (!root || containsOrEquals(root, newFocus)) return;

    this.setFocusedIndex(this._getRestingIndex());
    const outerRoot = isItem(root) && enclosingRoot(root);
    const outerHoldsStop = outerRoot && (!relatedControlId || containsOrEquals(outerRoot, newFocus));
    if (outerHoldsStop) setTabIndex(this.getFocusedDomRef(), -1);
    if (isInNavigationMode(root) === false) $.data(root, NAV_AREA, true);
  }

  /**
   * Focuses the pressed item. Does not prevent the default, so that a field inside it gets its caret and text can be
   * selected.
   */
  onmousedown(event: DomEvent): void {
    const { target } = event;
    // Whoever prevents the default, such as a button in a field, leaves the focus where it is.
    if (!containsOrEquals(this.oDomRef, target) || event.isDefaultPrevented()) return;

    const items = Array.from(this.getItemDomRefs());
    const index = items.findIndex((item) => containsOrEquals(item, target));
    if (index >= 0) {
      if (!this.bTableMode || !hasFocusableBetween(target, items[index])) this.focusItem(index, event);
    } else if (target === this.oDomRef) {
      this._forgetMouseDown();
      this._bMouseDownHappened = true;
      this._iMouseDownTimer = delayedCall(MOUSE_FOCUS_WINDOW, this, this._forgetMouseDown);
    }
  }

  private _forgetMouseDown(): void {
    clearDelayedCall(this._iMouseDownTimer);
    this._bMouseDownHappened = false;
  }

  /** F2 switches a nested group between navigation mode and action mode. */
  onkeyup(event: DomEvent): void {
    if (event.keyCode !== KeyCodes.F2) return;
    const mode = isInNavigationMode(this.oDomRef);
    if (this.oDomRef && mode !== undefined) $.data(this.oDomRef, NAV_AREA, !mode);
    consume(event);
  }

  onqelnext(event: DomEvent): void {
    handleArrow(this, 1, event);
  }

  onqelnextmodifiers(event: DomEvent): void {
    if (!this.hasDisabledModifier(event)) this.onqelnext(event);
  }

  onqelprevious(event: DomEvent): void {
    handleArrow(this, -1, event);
  }

  onqelpreviousmodifiers(event: DomEvent): void {
    if (!this.hasDisabledModifier(event)) this.onqelprevious(event);
  }

  onqelpageup(event: DomEvent): void {
    handlePage(this, -1, event);
  }

  onqelpagedown(event: DomEvent): void {
    handlePage(this, 1, event);
  }

  onqelhome(event: DomEvent): void {
    handleHomeOrEnd(this, -1, event);
  }

  onqelhomemodifiers(event: DomEvent): void {
    if (!this.hasDisabledModifier(event)) this.onqelhome(event);
  }

  onqelend(event: DomEvent): void {
    handleHomeOrEnd(this, 1, event);
  }

  onqelendmodifiers(event: DomEvent): void {
    if (!this.hasDisabledModifier(event)) this.onqelend(event);
  }

  /** Lets go of the root and the items. Settings and listeners stay, so the navigation can be used again. */
  override destroy(): void {
    if (this.oDomRef) $.removeData(this.oDomRef, ROOT);
    this._forEachItem((item) => $(item).removeData([ITEM, NAV_AREA]));
    this._forgetMouseDown();
    this.oDomRef = null;
    this.aItemDomRefs = null;
    this._bItemTabIndex = undefined;
    this.iFocusedIndex = -1;
  }
}

/** Sets a tab index. Skips an unchanged one, since writing it would make the browser compute styles again. */
function setTabIndex(node: MaybeNode, index: number): void {
  if (node && node.getAttribute("tabindex") !== String(index)) node.setAttribute("tabindex", String(index));
}

function dropTabStop(item: HTMLElement): void {
  if (item.getAttribute("tabindex") === "0") setTabIndex(item, -1);
}

/** Returns whether `inner`, or an ancestor of it below the item, can take the focus. */
function hasFocusableBetween(inner: HTMLElement, item: MaybeNode): boolean {
  for (let node: HTMLElement | null = inner; node && node !== item; node = node.parentElement) {
    if (isFocusable(node)) return true;
  }
  return false;
}

function logInfo(message: string): void {
  log.info(message, "focusItem", "ItemNavigation");
}
