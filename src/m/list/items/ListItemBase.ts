import { declareClass, isA, type Optional, published } from "../../../base/classes";
import { callMethod, hasMethod } from "../../../base/managed/members";
import Control from "../../../core/Control";
import Icon from "../../../core/icon/Icon";
import IconPool from "../../../core/icon/IconPool";
import { findPlaceholder } from "../../../core/rendering/markup";
import { focus, isFocusable } from "../../../kit/dom";
import { claim, type ControlEvent } from "../../../kit/events";
import { KeyCodes } from "../../../kit/keyCodes";
import { load } from "../../../kit/load";
import { charToUpperCase } from "../../../kit/strings";
import { clearDelayedCall, delayedCall, type TimerId } from "../../../kit/timers";
import { stillAnswering } from "../../../kit/userEvent";
import type { ElementSet } from "../../../platform/dom";
import type CheckBox from "../../checkbox/CheckBox";
import { ListMode, type ListSeparators, ListType } from "../../enums";
import type RadioButton from "../../radio/RadioButton";
import { isPressedOn } from "../../shared/editing";
import { describeBy } from "../../shared/spokenText";
import { libraryText } from "../../shared/texts";
import type ListBase from "../ListBase";
import type ListItemBaseRenderer from "./ListItemBaseRenderer";

type InnerControlName = "Delete" | "SingleSelect" | "MultiSelect" | "Detail" | "Navigation";

/**
 * How long after a touch starts the row lights up, so that scrolling does not light it, and how long after its end the
 * row goes out.
 */
const TOUCH_DELAY_MS = 100;
/** How long the row stays lit after a tap or Enter. */
const PRESS_FEEDBACK_MS = 180;
/** A finger that moves further than this many pixels is scrolling. */
const MOVE_TOLERANCE = 10;

const ACTIVE_TYPES: ListType[] = [ListType.Active, ListType.Navigation, ListType.DetailAndActive];

/** The base of all rows of lists and tables: their type, selection, feedback and keys. */
@published
export default class ListItemBase extends declareClass(Control, "qel.m.ListItemBase", {
  library: "qel.m",
  properties: {
    /** Whether the row can be pressed, and the icon at its end. */
    type: { type: "qel.m.ListType", group: "Misc", defaultValue: "Inactive" },
    /** Whether the row is shown. An invisible row leaves a placeholder that fits into its list or table. */
    visible: { type: "boolean", group: "Appearance", defaultValue: true },
    /** Whether the row is marked as unread. Only a list with `showUnread` shows the mark. */
    unread: { type: "boolean", group: "Misc", defaultValue: false },
    /** Whether the row is selected. Always false while the list's mode allows no selection. */
    selected: { type: "boolean", defaultValue: false },
    /** A number shown after the content, unless it is 0. */
    counter: { type: "int", group: "Misc", defaultValue: null },
  },
  associations: {
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** @deprecated Use `press`, just before which this is fired. */
    tap: {},
    /** A row of an active type was tapped, or Enter was pressed on it. */
    press: {},
    /** @deprecated Use `detailPress`, just before which this is fired. */
    detailTap: {},
    /** The detail icon was tapped, or F2 was pressed on the row. */
    detailPress: {},
  },
}) {
  /** Whether the row is lit by a touch or a press. */
  _active?: boolean;
  /** The list's separator setting, if an owner has passed it on. Some renderers adapt to it. */
  _showSeparators?: ListSeparators;
  private _timeoutIdStart?: TimerId;
  private _timeoutIdEnd?: TimerId;
  declare private _touchedX: number;
  declare private _touchedY: number;
  /** Whether a control inside the row took the last touch start. */
  protected _eventHandledByControl?: boolean;

  private _oDeleteControl?: Icon;
  private _oDetailControl?: Icon;
  private _oNavigationControl?: Icon;
  private _oSingleSelectControl?: RadioButton;
  private _oMultiSelectControl?: CheckBox;

  override onAfterRendering(): void {
    this.informList("DOMUpdate");
  }

  override exit(): void {
    this._cancelTouchTimers();
    this.destroyControls(["Delete", "SingleSelect", "MultiSelect", "Detail", "Navigation"]);
    findPlaceholder(this)?.remove();
  }

  // The list

  getList(): ListBase | undefined {
    const parent = this.getParent();
    return isA(parent, "qel.m.ListBase") ? parent : undefined;
  }

  /** Returns the list's property `name`, or the fallback if the row is in no list. */
  getListProperty<Value>(name: string, fallback: Value): Value;
  getListProperty(name: string): unknown;
  getListProperty(name: string, fallback?: unknown): unknown {
    const list = this.getList();
    return list ? callMethod(list, `get${charToUpperCase(name)}`) : fallback;
  }

  /** Calls the list's hook "onItem" + `eventName`, if it has one. */
  informList(eventName: string, first?: unknown, second?: unknown): void {
    const list = this.getList();
    const hook = `onItem${eventName}`;
    if (list && hasMethod(list, hook)) callMethod(list, hook, this, first, second);
  }

  /** Returns the list's mode, or "" if the row is in no list. Rows that cannot be selected or deleted return None. */
  getMode(): ListMode | "" {
    return this.getListProperty<ListMode | "">("mode", "");
  }

  // Selection

  isSelectable(): boolean {
    const mode = this.getMode();
    return mode !== ListMode.None && mode !== ListMode.Delete;
  }

  override getSelected(): boolean {
    return super.getSelected() && this.isSelectable();
  }

  /** @deprecated An older name for `getSelected`. */
  isSelected(): boolean {
    return this.getSelected();
  }

  /**
   * Selects or deselects the row, and tells the list first unless `silent` is set. Does nothing in a mode without
   * selection.
   */
  override setSelected(value: Optional<boolean>, silent?: boolean): this {
    const selected = this.validateProperty("selected", value);
    if (!this.isSelectable() || selected === this.getSelected()) return this;

    if (!silent) this.informList("SelectedChange", selected);
    const mark = this.getModeControl();
    if (mark && "setSelected" in mark) mark.setSelected(selected);
    this.updateSelectedDOM(selected, this.$());
    return this.setProperty("selected", selected, true);
  }

  updateSelectedDOM(selected: boolean, row: ElementSet): void {
    row.toggleClass("qelMLIBSelected", selected).attr("aria-selected", String(selected));
  }

  /** Whether a press anywhere on the row selects it, instead of firing `press`. */
  isIncludedIntoSelection(): boolean {
    const mode = this.getMode();
    if (mode === ListMode.SingleSelectMaster) return true;
    return mode.includes("Select") && this.getListProperty("includeItemInSelection", false);
  }

  /** Selects the row and reports it to the list. In the mode MultiSelect, deselects a row that is selected. */
  private _selectByUser(): void {
    if (this.getSelected() && this.getMode() !== ListMode.MultiSelect) return;
    this.setSelected(!this.getSelected());
    this.informList("Select", this.getSelected());
  }

  // Type and state

  hasActiveType(): boolean {
    return ACTIVE_TYPES.includes(this.getType());
  }

  hasDetailType(): boolean {
    return this.getType().startsWith(ListType.Detail);
  }

  isClickable(): boolean {
    return (
      this.hasActiveType() ||
      this.getMode() === ListMode.SingleSelectMaster ||
      this.getListProperty("includeItemInSelection", false)
    );
  }

  override setUnread(unread: Optional<boolean>): this {
    this.setProperty("unread", unread, true);
    const row = this.getDomRef();
    if (!row) return this;
    row.classList.toggle("qelMLIBUnread", this._showsUnread());
    const renderer = this.getRenderer() as Partial<typeof ListItemBaseRenderer> | undefined;
    const text = renderer?.getAriaAnnouncement?.("unread");
    if (text) describeBy(row, text, this._showsUnread());
    return this;
  }

  /** @internal */
  _showsUnread(): boolean {
    return this.getUnread() && this.getListProperty("showUnread", false);
  }

  /** Shows or removes the highlight of a pressed row. */
  setActive(active: boolean): this {
    // By now a destroyed row's id may be that of its successor.
    if (active === this._active || this.bIsDestroyed) return this;
    this._active = active;
    this._activeHandling();
    if (this.getType() === ListType.Navigation) this._activeHandlingNav();
    if (active) this._activeHandlingInheritor();
    else this._inactiveHandlingInheritor();
    return this;
  }

  _activeHandling(): void {
    this.$().toggleClass("qelMLIBActive", Boolean(this._active));
  }

  /** Hook: called when a row of the type Navigation gains or loses its highlight. */
  _activeHandlingNav(): void {}

  /** Hook: called when the row gains its highlight. */
  _activeHandlingInheritor(): void {}

  /** Hook: called when the row loses its highlight. */
  _inactiveHandlingInheritor(): void {}

  private _press(): void {
    this.setActive(true);
    delayedCall(PRESS_FEEDBACK_MS, this, () => this.setActive(false));
    const press = stillAnswering(() => this.fireTap().firePress());
    delayedCall(0, this, press);
  }

  private _pressDetail(): void {
    this.fireDetailTap().fireDetailPress();
  }

  // Inner controls, each made on its first request

  /** Returns the delete icon, check box or radio button that the mode calls for. */
  getModeControl(): Icon | CheckBox | RadioButton | undefined {
    const mode = this.getMode();
    if (!mode || mode === ListMode.None) return undefined;
    if (mode === ListMode.Delete) return this.getDeleteControl();
    return mode === ListMode.MultiSelect ? this.getMultiSelectControl() : this.getSingleSelectControl();
  }

  /** Returns the detail or navigation icon that the type calls for. */
  getTypeControl(): Icon | undefined {
    if (this.hasDetailType()) return this.getDetailControl();
    return this.getType() === ListType.Navigation ? this.getNavigationControl() : undefined;
  }

  getDeleteControl(): Icon {
    this._oDeleteControl ??= this._createIcon("imgDel", "sys-cancel", ["qelMLIBIconDel"], "MSGBOX_DELETE").attachPress(
      () => this.informList("Delete"),
    );
    return this._oDeleteControl;
  }

  getDetailControl(): Icon {
    const styleClasses = ["qelMLIBType", "qelMLIBIconDet"];
    this._oDetailControl ??= this._createIcon("imgDet", "edit", styleClasses, "LIST_ITEM_EDIT").attachPress(() =>
      this._pressDetail(),
    );
    return this._oDetailControl;
  }

  getNavigationControl(): Icon {
    this._oNavigationControl ??= this._createIcon("imgNav", "slim-arrow-right", ["qelMLIBType", "qelMLIBImgNav"]);
    return this._oNavigationControl;
  }

  getSingleSelectControl(): RadioButton {
    this._oSingleSelectControl ??= this._adoptMark(new (load("qel/m/RadioButton"))(`${this.getId()}-selectSingle`));
    // The row may have moved to another list since the last request.
    const groupName = `${this.getListProperty("id", "")}_selectGroup`;
    return this._oSingleSelectControl.setGroupName(groupName).setSelected(this.getSelected());
  }

  getMultiSelectControl(): CheckBox {
    this._oMultiSelectControl ??= this._adoptMark(new (load("qel/m/CheckBox"))(`${this.getId()}-selectMulti`));
    return this._oMultiSelectControl.setSelected(this.getSelected());
  }

  /** Makes an icon that is complete before it has a parent, since any later change would render the row's list. */
  private _createIcon(part: string, name: string, styleClasses: string[], tooltipKey?: string): Icon {
    const icon = new Icon(`${this.getId()}-${part}`).setSrc(IconPool.getIconURI(name));
    if (tooltipKey) icon.setTooltip(libraryText(tooltipKey));
    for (const styleClass of styleClasses) icon.addStyleClass(styleClass);
    return icon.setParent(this, null, true);
  }

  private _adoptMark<Mark extends CheckBox | RadioButton>(mark: Mark): Mark {
    mark.setActiveHandling(false);
    mark.setTabIndex(-1);
    mark.addAriaLabelledBy(this);
    mark.attachEvent<{ selected: boolean }>("select", (event) => {
      const selected = event.getParameter("selected");
      this.setSelected(selected);
      this.informList("Select", selected);
    });
    mark.setParent(this, null, true);
    return mark;
  }

  destroyControls(names: readonly InnerControlName[]): void {
    for (const name of names) {
      const field = `_o${name}Control` as const;
      if (!this[field]) continue;
      this[field].destroy();
      this[field] = undefined;
    }
  }

  // Mouse and finger

  ontap(event: ControlEvent): void {
    if (this._eventHandledByControl) return;
    if (this.isIncludedIntoSelection()) {
      this._selectByUser();
    } else if (this.hasActiveType()) {
      this._cancelTouchTimers();
      this._press();
    }
    this.informList("Press", event.srcControl);
  }

  ontouchstart(event: ControlEvent): void {
    this._eventHandledByControl = event.isMarked();
    const { clientX, clientY } = pointOf(event);
    this._touchedX = clientX;
    this._touchedY = clientY;
    if (event.isMarked() || event.touches?.length !== 1) return;
    if (!this.hasActiveType() || this.isIncludedIntoSelection()) return;

    this._timeoutIdStart = delayedCall(TOUCH_DELAY_MS, this, () => {
      this.setActive(true);
      event.setMarked();
    });
  }

  ontouchmove(event: ControlEvent): void {
    if (!this._active && !this._timeoutIdStart) return;
    const { clientX, clientY } = pointOf(event);
    const distance = Math.max(Math.abs(clientX - this._touchedX), Math.abs(clientY - this._touchedY));
    if (distance > MOVE_TOLERANCE) {
      clearDelayedCall(this._timeoutIdStart);
      this._timeoutIdStart = this._timeoutIdEnd = undefined;
      this.setActive(false);
    }
  }

  ontouchend(event: ControlEvent): void {
    // A control that leaves drags to others, such as a tab, claims a touch only at its end.
    this._eventHandledByControl ||= event.isMarked();
    if (event.targetTouches?.length || !this.hasActiveType()) return;
    this._timeoutIdEnd = delayedCall(TOUCH_DELAY_MS, this, () => this.setActive(false));
  }

  ontouchcancel(event: ControlEvent): void {
    this.ontouchend(event);
  }

  private _cancelTouchTimers(): void {
    if (this._timeoutIdStart) clearDelayedCall(this._timeoutIdStart);
    if (this._timeoutIdEnd) clearDelayedCall(this._timeoutIdEnd);
  }

  // Keyboard and focus

  /** Returns the elements inside the row that the Tab key reaches. */
  getTabbables(): ElementSet {
    return this.$().find(":qelTabbable");
  }

  onqelspace(event: ControlEvent): void {
    if (!isPressedOn(this, event)) return;
    event.preventDefault();
    if (event.isMarked() || !this.isSelectable()) return;
    this._selectByUser();
    event.setMarked();
  }

  onqelenter(event: ControlEvent): void {
    if (event.isMarked() || !isPressedOn(this, event)) return;
    if (this.isIncludedIntoSelection()) {
      this.onqelspace(event);
    } else if (this.hasActiveType()) {
      event.setMarked();
      this._press();
    }
    this.informList("Press", this);
  }

  onqeldelete(event: ControlEvent): void {
    if (event.isMarked() || !isPressedOn(this, event) || this.getMode() !== ListMode.Delete) return;
    this.informList("Delete");
    claim(event);
  }

  onkeydown(event: ControlEvent): void {
    if (event.isMarked()) return;
    if (event.which === KeyCodes.F7) {
      this._switchFocus(event);
      claim(event);
    } else if (event.which === KeyCodes.F2 && event.srcControl === this && this.hasDetailType()) {
      this._pressDetail();
      claim(event);
    }
  }

  /**
   * Handles F7: moves the focus from inside the row to the row, or from the row to the inner position that was left
   * last.
   */
  _switchFocus(event: ControlEvent): void {
    const list = this.getList();
    const tabbables = this.getTabbables().toArray();
    if (event.srcControl === this) {
      focus(tabbables[list?._iLastFocusPosOfItem ?? 0] ?? tabbables.at(-1));
    } else {
      if (list) list._iLastFocusPosOfItem = tabbables.indexOf(event.target);
      this.focus();
    }
  }

  onqeltabnext(event: ControlEvent): void {
    this._leaveListFrom(this.getTabbables().get(-1) ?? this.getDomRef(), event, true);
  }

  onqeltabprevious(event: ControlEvent): void {
    this._leaveListFrom(this.getDomRef(), event, false);
  }

  private _leaveListFrom(exit: HTMLElement | null, event: ControlEvent, forward: boolean): void {
    const list = this.getList();
    if (!list || event.isMarked() || event.target !== exit) return;
    list.forwardTab(forward);
    event.setMarked();
  }

  /** Gives this row the list's tab stop when the focus enters its content, so that the arrow keys continue from it. */
  onfocusin(event: ControlEvent): void {
    const list = this.getList();
    if (!list || event.isMarked() || event.srcControl === this || !isFocusable(event.target)) return;
    delayedCall(0, list, () => list.setItemFocusable(this));
    event.setMarked();
  }
}

/** Returns the position of the first touch, or the event's own if a script has triggered it without touches. */
function pointOf(event: ControlEvent): { clientX: number; clientY: number } {
  return event.targetTouches?.[0] ?? event;
}
