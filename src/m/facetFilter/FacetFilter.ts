import { declareClass, isA, type Optional, published } from "../../base/classes";
import { closePicker, keepingChoicesOf, openPicker, showsItem } from "../../base/managed/atWork";
import type { default as ManagedObject, Reference } from "../../base/ManagedObject";
import Control from "../../core/Control";
import type ItemNavigation from "../../core/delegate/ItemNavigation";
import { OpenState } from "../../core/enums";
import type Icon from "../../core/icon/Icon";
import { assert } from "../../kit/assert";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { mobile } from "../../kit/mobile";
import { type Dictionary, dictionary } from "../../kit/objects";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import type { ResourceBundle } from "../../kit/resources";
import { delayedCall } from "../../kit/timers";
import { Deferred } from "../../platform/dom";
import type Bar from "../bar/Bar";
import Button from "../button/Button";
import type Dialog from "../dialog/Dialog";
import { ButtonType, FacetFilterType, PlacementType, ToolbarDesign } from "../enums";
import type List from "../list/List";
import type NavContainer from "../navigation/NavContainer";
import type Page from "../page/Page";
import Popover from "../popover/Popover";
import Text from "../text/Text";
import Toolbar from "../toolbar/Toolbar";
import * as facetDialog from "./facetDialog";
import type FacetFilterList from "./FacetFilterList";
import { FacetOrder } from "./facetOrder";
import * as keyboard from "./keyboard";
import { createSearchBar, createSelectAllBar, setSearchLive } from "./listBars";
import { type ArrowSide, createArrow, measureOverflow, TouchScrolling } from "./scrolling";
import { createAddButton, createRemoveIcon, createResetButton } from "./stripActions";
import { buttonText, summaryText } from "./texts";

/** Lets a press that closes the popover, such as one on the remove icon, take effect before the strip changes. */
const POPOVER_DELAY_MS = 100;
const POPOVER_WIDTH = "30%";

/**
 * Lets the user narrow a data set by several facets, each a list of values. It filters nothing itself: the application
 * reads a list's selection at its `listClose` event, and clears the lists at `reset`.
 */
@published
export default class FacetFilter extends declareClass(Control, "qel.m.FacetFilter", {
  library: "qel.m",
  interfaces: ["qel.ui.core.IShrinkable"],
  properties: {
    /** Whether the user can remove facets from the strip and add others. */
    showPersonalization: { type: "boolean", group: "Appearance", defaultValue: false },
    /**
     * Whether the filter is a strip of buttons (Simple) or a summary that opens a dialog (Light). Always Light on a
     * phone.
     */
    type: { type: "qel.m.FacetFilterType", group: "Appearance", defaultValue: "Simple" },
    /** Whether a list is searched while the user types, rather than at Enter. */
    liveSearch: { type: "boolean", group: "Behavior", defaultValue: true },
    /** Whether the type Simple shows a summary, which only informs, in place of the strip. */
    showSummaryBar: { type: "boolean", group: "Behavior", defaultValue: false },
    showReset: { type: "boolean", group: "Behavior", defaultValue: true },
    showPopoverOKButton: { type: "boolean", group: "Appearance", defaultValue: false },
  },
  defaultAggregation: "lists",
  aggregations: {
    lists: { type: "qel.m.FacetFilterList", multiple: true, singularName: "list" },
    buttons: { type: "qel.m.Button", multiple: true, singularName: "button", visibility: "hidden" },
    removeFacetIcons: {
      type: "qel.ui.core.Icon",
      multiple: true,
      singularName: "removeFacetIcon",
      visibility: "hidden",
    },
    popover: { type: "qel.m.Popover", multiple: false, visibility: "hidden" },
    addFacetButton: { type: "qel.m.Button", multiple: false, visibility: "hidden" },
    dialog: { type: "qel.m.Dialog", multiple: false, visibility: "hidden" },
    summaryBar: { type: "qel.m.Toolbar", multiple: false, visibility: "hidden" },
    resetButton: { type: "qel.m.Button", multiple: false, visibility: "hidden" },
    arrowLeft: { type: "qel.ui.core.Icon", multiple: false, visibility: "hidden" },
    arrowRight: { type: "qel.ui.core.Icon", multiple: false, visibility: "hidden" },
  },
  events: {
    /** The user wants all lists reset. */
    reset: {},
  },
}) {
  /** How many pixels a press on an overflow arrow scrolls the strip. */
  static SCROLL_STEP = 264;

  declare private _bundle: ResourceBundle;
  /** The facet buttons, and below them the remove icons, by the ids of their lists. */
  declare private _buttons: Dictionary<Button>;
  declare private _removeFacetIcons: Dictionary<Icon>;
  declare private _oOrder: FacetOrder;

  /** The list that has left `lists` for the popover or the dialog, and where it stood. */
  declare _displayedList?: FacetFilterList;
  declare private _listAggrIndex: number;
  /** Opens the popover for the next facet once it has closed for the present one. */
  declare private _oOpenPopoverDeferred?: Deferred;
  /** The dialog's entry for the facet whose values are shown. */
  declare _selectedFacetItem?: Control;

  /** Whether the strip was wider than its room at the last check. */
  declare _lastScrolling: boolean;
  declare private _bPreviousScrollForward: boolean;
  declare private _bPreviousScrollBack: boolean;
  /** The strip's scroll position, kept across a rendering. */
  declare private _iScrollLeft?: number;

  declare oItemNavigation?: ItemNavigation;
  declare _pageSize: number;
  declare _aRows?: HTMLElement[];
  /** The items of the last rendering that had any. */
  declare _aDomRefs?: HTMLElement[];
  declare _addTarget?: HTMLElement;
  declare _previousTarget?: HTMLElement;
  /** The item to which Escape returns. */
  declare _lastCategoryFocusIndex: number;
  /** Whether the next rendering makes a new item navigation. */
  declare _addDelegateFlag: boolean;
  /** While one of these two is set, the next Tab starts from the first button of the strip. */
  declare _closePopoverFlag: boolean;
  declare _invalidateFlag: boolean;

  override init(): void {
    this._pageSize = 5;
    this._addDelegateFlag = this._invalidateFlag = this._closePopoverFlag = false;
    this._lastCategoryFocusIndex = 0;
    this._bundle = getCore().getLibraryResourceBundle("qel.m");
    this.data("qel-ui-fastnavgroup", "true", true);
    this._buttons = dictionary();
    this._removeFacetIcons = dictionary();
    this._oOrder = new FacetOrder();
    this._listAggrIndex = -1;
    this._lastScrolling = this._bPreviousScrollForward = this._bPreviousScrollBack = false;

    this._getAddFacetButton();
    this._getSummaryBar();
    this._getResetButton();
    if (Device.system.phone) this.setType(FacetFilterType.Light);
    else if (mobile.touchEventMode === "ON") this._enableTouchSupport();
  }

  override onBeforeRendering(): void {
    this._refreshFacetTexts();
    this._iScrollLeft = this.getDomRef("head")?.scrollLeft;
    getCore().detachIntervalTimer(this._checkOverflow, this);
  }

  override onAfterRendering(): void {
    if (this._iScrollLeft) this.getDomRef("head")?.scrollTo(this._iScrollLeft, 0);
    this._showOverflow();
    if (!Device.system.phone) getCore().attachIntervalTimer(this._checkOverflow, this);
    this._startItemNavigation();
  }

  override exit(): void {
    getCore().detachIntervalTimer(this._checkOverflow, this);
    keyboard.destroyNavigation(this);
    this._displayedList = this._oOpenPopoverDeferred = undefined;
  }

  /**
   * Schedules a rendering, except for changes inside the popover, which would replace the button that it is docked to.
   */
  override invalidate(origin?: ManagedObject): void {
    if (!(origin instanceof Popover)) super.invalidate(origin);
  }

  override setType(type: Optional<FacetFilterType>): this {
    super.setType(Device.system.phone ? FacetFilterType.Light : type);
    this._getSummaryBar().setActive(this.getType() === FacetFilterType.Light);
    if (type === FacetFilterType.Light) this._updateSummaryReset();
    return this;
  }

  override setShowReset(show: Optional<boolean>): this {
    super.setShowReset(show);
    if (this._showsSummary()) this._updateSummaryReset();
    return this;
  }

  override setShowSummaryBar(show: Optional<boolean>): this {
    super.setShowSummaryBar(show);
    if (this.getShowSummaryBar()) {
      this._updateSummaryReset();
      this._getSummaryBar().setActive(this.getType() === FacetFilterType.Light);
    }
    return this;
  }

  override setLiveSearch(live: Optional<boolean>): this {
    this.setProperty("liveSearch", live, true);
    if (this._displayedList) setSearchLive(this._displayedList, this.getLiveSearch());
    return this;
  }

  private _ensurePart<Part extends Control>(aggregation: string, create: () => Part): Part {
    const part = this.getAggregation<Part>(aggregation) ?? create();
    this.setAggregation(aggregation, part, true);
    return part;
  }

  // Lists

  /** Returns the lists, including the one that is being shown in the popover or the dialog. */
  override getLists(): FacetFilterList[] {
    const lists = super.getLists();
    const displayed = this._displayedList;
    if (displayed && !displayed.bIsDestroyed) lists.splice(this._listAggrIndex, 0, displayed);
    return lists;
  }

  override removeAggregation<Child extends ManagedObject = ManagedObject>(
    name: string,
    child: Child | Reference,
    suppress?: boolean,
  ): Child | null {
    const isDisplayed = Object.is(child, this._displayedList) || child === this._displayedList?.getId();
    if (name === "lists" && isDisplayed) this._abortDisplay();
    const removed = super.removeAggregation<Child>(name, child, suppress);
    if (name === "lists" && removed) this._removeList(removed);
    return removed;
  }

  override removeAllAggregation<Child extends ManagedObject = ManagedObject>(
    name: string,
    suppress?: boolean,
  ): Child[] {
    if (name === "lists") this._releaseLists();
    return super.removeAllAggregation<Child>(name, suppress);
  }

  override destroyAggregation(name: string, suppress?: boolean): this {
    if (name === "lists") this._releaseLists();
    return super.destroyAggregation(name, suppress);
  }

  override updateAggregation(name: string): void {
    const selective = this.getLists().filter((list) => list._hasSelectedKeys());
    keepingChoicesOf(selective, () => {
      if (name === "lists" && this._displayedList) this._updateAroundDisplayed(this._displayedList);
      else super.updateAggregation(name);
    });
    facetDialog.refreshFacetList(this);
  }

  /** Makes the bound lists anew, and leaves the one that is on display there as long as its entry exists. */
  private _updateAroundDisplayed(list: FacetFilterList): void {
    const container = list.getParent();
    const place = container?.indexOfAggregation("content", list) ?? 0;
    container?.removeAggregation("content", list, true);
    super.insertAggregation("lists", list, this._listAggrIndex, true);
    this._displayedList = undefined;
    super.updateAggregation("lists");

    this._displayedList = list;
    this._listAggrIndex = this.indexOfList(list);
    if (list.bIsDestroyed) return this._closePopups();
    super.removeAggregation("lists", list, true);
    container?.insertAggregation("content", list, place, true);
  }

  private _releaseLists(): void {
    this._abortDisplay();
    for (const list of this.getLists()) this._removeList(list);
  }

  /** Destroys the button and the remove icon of a list that has left for good. */
  _removeList(list: ManagedObject): void {
    for (const parts of [this._buttons, this._removeFacetIcons]) {
      parts[list.getId()]?.destroy();
      delete parts[list.getId()];
    }
  }

  _getSequencedLists(): FacetFilterList[] {
    return this._oOrder.arrange(this.getLists());
  }

  /** Returns the list that a facet button or a remove icon stands for. @internal */
  _getListOf(part: ManagedObject | undefined): FacetFilterList | undefined {
    const list = getCore().byId(part?.getAssociation<string>("list"));
    return isA(list, "qel.m.FacetFilterList") ? list : undefined;
  }

  _moveListToDisplayContainer(list: FacetFilterList, container: Popover | Page): void {
    this._listAggrIndex = this.indexOfList(list);
    this._displayedList = list;
    super.removeAggregation("lists", list, true);
    container.addContent(list);
    openPicker(list, container instanceof Popover ? container : this._getFacetDialog());
  }

  /**
   * Moves the displayed list back into `lists` and returns it. Returns undefined if it was removed or destroyed
   * meanwhile.
   */
  _restoreListFromDisplayContainer(_container?: Control): FacetFilterList | undefined {
    const list = this._displayedList;
    const index = Math.min(this._listAggrIndex, super.getLists().length);
    this._displayedList = undefined;
    this._listAggrIndex = -1;
    if (list?.bIsDestroyed) this._removeList(list);
    if (!list || list.bIsDestroyed) return undefined;

    // Silently, or the container would be seen empty while it goes away.
    list.getParent()?.removeAggregation("content", list, true);
    this.insertAggregation("lists", list, index, true);
    // From now on its changes are for the strip to show.
    list.bOutput = false;
    return list;
  }

  /** Closes the popover or dialog and takes its list back, because that list is being removed. */
  private _abortDisplay(): void {
    const list = this._restoreListFromDisplayContainer();
    if (!list) return;
    closePicker(list);
    this._closePopups();
  }

  private _closePopups(): void {
    this.getAggregation<Popover>("popover")?.close();
    this.getAggregation<Dialog>("dialog")?.close();
  }

  _createFilterItemsSearchFieldBar(list: FacetFilterList): Bar {
    return createSearchBar(list, this.getLiveSearch());
  }

  _createSelectAllCheckboxBar(list: FacetFilterList): Bar {
    return createSelectAllBar(list);
  }

  // The strip

  _getButtonForList(list: FacetFilterList): Button {
    const button = (this._buttons[list.getId()] ??= this._createFacetButton(list));
    this._setButtonText(list);
    return button;
  }

  private _createFacetButton(list: FacetFilterList): Button {
    const button: Button = new Button({ type: ButtonType.Transparent, press: () => this._onFacetPress(button) });
    button.setText(buttonText(list)).setTooltip(buttonText(list)).setAssociation("list", list, true);
    this.addAggregation("buttons", button, true);
    showsItem(button, list);
    return button;
  }

  _setButtonText(list: FacetFilterList): void {
    const text = buttonText(list);
    this._buttons[list.getId()]?.setText(text).setTooltip(text);
  }

  _getFacetRemoveIcon(list: FacetFilterList): Icon {
    return (this._removeFacetIcons[list.getId()] ??= createRemoveIcon(this, list));
  }

  _displayRemoveIcon(show: boolean, list: FacetFilterList): void {
    if (!this.getShowPersonalization()) return;
    const icon = this._removeFacetIcons[list.getId()];
    icon?.toggleStyleClass("qelMFFLVisibleRemoveIcon", show).toggleStyleClass("qelMFFLHiddenRemoveIcon", !show);
  }

  _getAddFacetButton(): Button {
    return this._ensurePart("addFacetButton", () => createAddButton(this));
  }

  _getResetButton(): Button {
    return this._ensurePart("resetButton", () => this._createResetButton());
  }

  _createResetButton(): Button {
    return createResetButton(this);
  }

  _getScrollingArrow(side: ArrowSide): Icon {
    const aggregation = side === "left" ? "arrowLeft" : "arrowRight";
    return this._ensurePart(aggregation, () => createArrow(this, side, FacetFilter.SCROLL_STEP));
  }

  _enableTouchSupport(): void {
    this.addDelegate(new TouchScrolling(this));
  }

  _checkOverflow(): void {
    const head = this.getDomRef("head");
    if (!head) return;
    const { back, forward } = measureOverflow(head);
    this._bPreviousScrollBack = back;
    this._bPreviousScrollForward = forward;
    this._lastScrolling = back || forward;
    this._showOverflow();
  }

  private _showOverflow(): void {
    if (this._showsSummary()) return;
    const scrolls = this._lastScrolling;
    this.$()
      .toggleClass("qelMFFScrolling", scrolls)
      .toggleClass("qelMFFNoScrolling", !scrolls)
      .toggleClass("qelMFFNoScrollBack", scrolls && !this._bPreviousScrollBack)
      .toggleClass("qelMFFNoScrollForward", scrolls && !this._bPreviousScrollForward);
  }

  // The summary bar

  private _showsSummary(): boolean {
    return this.getShowSummaryBar() || this.getType() === FacetFilterType.Light;
  }

  _getSummaryBar(): Toolbar {
    return this._ensurePart("summaryBar", () =>
      new Toolbar({ design: ToolbarDesign.Info, content: [new Text()] }).attachPress(() => this.openFilterDialog()),
    );
  }

  _getSummaryText(): string {
    return summaryText(this.getLists());
  }

  /** Brings the summary and the open dialog in line with the lists. @internal */
  _refreshFacetTexts(): void {
    facetDialog.refreshFacetList(this);
    if (this._showsSummary()) this._updateSummaryText();
  }

  private _updateSummaryText(): void {
    const [label] = this._getSummaryBar().getContent();
    const text = this._getSummaryText();
    if (label instanceof Text) label.setText(text).setTooltip(text);
  }

  private _updateSummaryReset(): void {
    if (this.getShowReset()) this._addResetToSummary(this._getSummaryBar());
    else this._removeResetFromSummary(this._getSummaryBar());
  }

  _addResetToSummary(bar: Toolbar): void {
    if (bar.getContent().length === 1) bar.addContent(this._createResetButton());
  }

  _removeResetFromSummary(bar: Toolbar): void {
    bar.getContent().at(1)?.destroy();
  }

  // The popover

  _getPopover(): Popover {
    const popover = this._ensurePart("popover", () => this._createPopover());
    if (this.getShowPopoverOKButton()) this._addOKButtonToPopover(popover);
    else popover.destroyFooter();
    return popover;
  }

  private _createPopover(): Popover {
    const popover: Popover = new Popover({
      placement: PlacementType.Bottom,
      horizontalScrolling: false,
      contentWidth: POPOVER_WIDTH,
      beforeOpen: () => this._addListBars(popover),
      afterClose: () => this._onPopoverClosed(popover),
    });
    return popover.addStyleClass("qelMFFPop");
  }

  private _addListBars(popover: Popover): void {
    const list = this._displayedList;
    if (!list) return;
    popover.destroyCustomHeader().setCustomHeader(this._createFilterItemsSearchFieldBar(list));
    if (!popover.getSubHeader()) popover.setSubHeader(this._createSelectAllCheckboxBar(list));
  }

  _addOKButtonToPopover(popover: Popover): void {
    if (popover.getFooter()) return;
    const button = new Button({ type: ButtonType.Emphasized, press: () => popover.close() });
    popover.setFooter(new Toolbar({ content: [button.setText(this._bundle.getText("FACETFILTER_ACCEPT"))] }));
  }

  private _onFacetPress(button: Button): void {
    const open = () => this._openPopover(this._getPopover(), button);
    const popover = this._getPopover();
    const isClosing = popover.oPopup?.getOpenState() === OpenState.CLOSING;
    const staysOpen = !isClosing && this._displayedList === this._getListOf(button);
    const openNext = () => (this._oOpenPopoverDeferred = staysOpen ? undefined : Deferred<void>().done(open));
    this._later(POPOVER_DELAY_MS, isExplorerBefore(10) || !popover.isOpen() ? open : openNext);
  }

  _openPopover(popover: Popover, button: Button): this {
    if (popover.isOpen()) return this;
    const list = this._getListOf(button);
    assert(list, "The facet filter button should be associated with a list.");
    if (list?.getParent() !== this) return this;

    this._moveListToDisplayContainer(list, popover);
    list.fireListOpen();
    // A listener may have replaced the lists.
    if (this._displayedList !== list) return this;
    popover.openBy(button);
    if (list.getShowRemoveFacetIcon()) this._displayRemoveIcon(true, list);
    if (list.getWordWrap()) popover.setContentWidth(POPOVER_WIDTH);
    list._applySearch();
    return this;
  }

  private _onPopoverClosed(popover: Popover): void {
    this._addDelegateFlag = this._closePopoverFlag = true;
    const list = this._restoreListFromDisplayContainer(popover);
    this._later(POPOVER_DELAY_MS, () => this._handlePopoverAfterClose(list));
    if (!isExplorerBefore(10)) popover.destroySubHeader();
  }

  _handlePopoverAfterClose(list: FacetFilterList | undefined): void {
    if (list) {
      this._displayRemoveIcon(false, list);
      list._fireListCloseEvent();
    }
    this.destroyAggregation("popover");
    if (!this._oOpenPopoverDeferred) return;
    this._later(0, () => {
      this._oOpenPopoverDeferred?.resolve();
      this._oOpenPopoverDeferred = undefined;
    });
  }

  private _later(delay: number, task: () => unknown): void {
    delayedCall(delay, this, () => !this.bIsDestroyed && task());
  }

  // The dialog

  /** Opens the dialog in which all facets, active or not, can be chosen and filtered by. */
  openFilterDialog(): this {
    const dialog = this._getFacetDialog();
    if (dialog.isOpen()) return this;
    const container = this._getFacetDialogNavContainer();
    dialog.addContent(container).setInitialFocus(facetDialog.firstItemOf(container.getPages()[0], 0));
    dialog.open();
    return this;
  }

  _getFacetDialog(): Dialog {
    return this._ensurePart("dialog", () => facetDialog.createDialog(this));
  }

  _getFacetDialogNavContainer(): NavContainer {
    return facetDialog.createNavContainer(this);
  }

  _createFacetPage(): Page {
    return facetDialog.createFacetPage(this._createFacetList());
  }

  _createFacetList(): List {
    return facetDialog.createFacetList(this);
  }

  // Keyboard

  _startItemNavigation(): void {
    keyboard.startNavigation(this);
  }

  _navToTabChain(forward: boolean): HTMLElement | undefined {
    return keyboard.leaveStrip(this, forward);
  }

  onqeldelete(event: ControlEvent): void {
    keyboard.handleDelete(this, event);
  }

  onqeltabnext(event: ControlEvent): void {
    keyboard.handleTabNext(this, event);
  }

  onqeltabprevious(event: ControlEvent): void {
    keyboard.handleTabPrevious(this, event);
  }

  onqelescape(event: ControlEvent): void {
    keyboard.handleEscape(this, event);
  }

  onqelhome(event: ControlEvent): void {
    keyboard.handleHomeOrEnd(this, event);
  }

  onqelend(event: ControlEvent): void {
    keyboard.handleHomeOrEnd(this, event, this._addTarget);
  }

  onqelpageup(event: ControlEvent): void {
    keyboard.record(this, event);
  }

  onqelpagedown(event: ControlEvent): void {
    keyboard.record(this, event);
  }

  onqelincreasemodifiers(event: ControlEvent): void {
    if (event.which === KeyCodes.ARROW_RIGHT) keyboard.moveByPage(this, event, 1);
  }

  onqeldecreasemodifiers(event: ControlEvent): void {
    if (event.which === KeyCodes.ARROW_LEFT) keyboard.moveByPage(this, event, -1);
  }

  onqeldownmodifiers(event: ControlEvent): void {
    keyboard.moveByPage(this, event, 1);
  }

  onqelupmodifiers(event: ControlEvent): void {
    keyboard.moveByPage(this, event, -1);
  }

  onqelexpand(event: ControlEvent): void {
    keyboard.moveBy(this, event, 1);
  }

  onqelcollapse(event: ControlEvent): void {
    keyboard.moveBy(this, event, -1);
  }

  onqelup(event: ControlEvent): void {
    keyboard.handleArrow(this, event);
  }

  onqeldown(event: ControlEvent): void {
    keyboard.handleArrow(this, event);
  }

  onqelleft(event: ControlEvent): void {
    keyboard.handleArrow(this, event);
  }

  onqelright(event: ControlEvent): void {
    keyboard.handleArrow(this, event);
  }

  /** F6 is left to the page's fast navigation. */
  onqelskipforward(): void {}

  onqelskipback(): void {}
}
