import { declareClass, type EventOf, type Optional, published } from "../../base/classes";
import { cloneChildrenInto } from "../../base/managed/forwardedClone";
import { type ChildOperation, handleAggregations, isChildOperation } from "../../base/managed/forwarding";
import { callMethod } from "../../base/managed/members";
import type ManagedObject from "../../base/ManagedObject";
import type { CloneOptions, LocalIds, Reference } from "../../base/ManagedObject";
import Control from "../../core/Control";
import type Core from "../../core/Core";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { isExplorerBefore } from "../../kit/oldBrowsers";
import type { ResourceBundle } from "../../kit/resources";
import type Button from "../button/Button";
import type { SplitAppMode } from "../enums";
import NavContainer from "../navigation/NavContainer";
import { NAVIGATION_PARAMETERS } from "../navigation/navigator";
import type Popover from "../popover/Popover";
import { changeBackgroundOpacity } from "../shared/backgroundOpacity";
import * as masterButton from "./masterButton";
import * as masterPopover from "./masterPopover";
import * as modes from "./modes";
import * as overlay from "./overlay";
import * as areas from "./pageAreas";

type NavigationEvent = EventOf<"qel.m.NavContainer", "navigate" | "afterNavigate">;

/**
 * A master area and a detail area side by side, each with pages and a history of its own. The mode says what becomes of the
 * master area where room is short. On a phone the pages of both areas follow each other in one history.
 */
@published
export default class SplitContainer extends declareClass(Control, "qel.m.SplitContainer", {
  library: "qel.m",
  properties: {
    defaultTransitionNameDetail: { type: "string", group: "Appearance", defaultValue: "slide" },
    defaultTransitionNameMaster: { type: "string", group: "Appearance", defaultValue: "slide" },
    mode: { type: "qel.m.SplitAppMode", group: "Appearance", defaultValue: "ShowHideMode" },
    /** The text of the button that opens a hidden master area. */
    masterButtonText: { type: "string", group: "Appearance", defaultValue: null },
    /** The background colour, in place of the theme's background. Only a split app paints a background. */
    backgroundColor: { type: "string", group: "Appearance", defaultValue: null },
    /** The URL of an image that is drawn over the background colour. */
    backgroundImage: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: null },
    /** Whether the image is tiled, rather than stretched. */
    backgroundRepeat: { type: "boolean", group: "Appearance", defaultValue: false },
    /** The opacity of the image, from 0 to 1. */
    backgroundOpacity: { type: "float", group: "Appearance", defaultValue: 1 },
  },
  aggregations: {
    /**
     * The pages of the master area. Their parent, like that of the detail pages, is the area's navigation container.
     */
    masterPages: { type: "qel.ui.core.Control", multiple: true, singularName: "masterPage" },
    detailPages: { type: "qel.ui.core.Control", multiple: true, singularName: "detailPage" },
    _navMaster: { type: "qel.m.NavContainer", multiple: false, visibility: "hidden" },
    _navDetail: { type: "qel.m.NavContainer", multiple: false, visibility: "hidden" },
    _navPopover: { type: "qel.m.Popover", multiple: false, visibility: "hidden" },
  },
  associations: {
    initialDetail: { type: "qel.ui.core.Control", multiple: false },
    initialMaster: { type: "qel.ui.core.Control", multiple: false },
  },
  events: {
    /**
     * A navigation in the master area is about to start; preventing the default cancels it. The four navigation events
     * are not fired on phones.
     */
    masterNavigate: { allowPreventDefault: true, parameters: NAVIGATION_PARAMETERS },
    afterMasterNavigate: { parameters: NAVIGATION_PARAMETERS },
    detailNavigate: { allowPreventDefault: true, parameters: NAVIGATION_PARAMETERS },
    afterDetailNavigate: { parameters: NAVIGATION_PARAMETERS },
    /** The master button is shown or hidden. */
    masterButton: { parameters: { show: { type: "boolean" } } },
    beforeMasterOpen: {},
    afterMasterOpen: {},
    beforeMasterClose: {},
    afterMasterClose: {},
  },
}) {
  /** Maps a generic aggregation operation to the navigation container's page operation that replaces it. */
  static _mFunctionMapping: Partial<Record<ChildOperation, string>> = {
    getAggregation: "getPage",
    addAggregation: "addPage",
    insertAggregation: "insertPage",
    removeAggregation: "removePage",
    removeAllAggregation: "removeAllPages",
  };

  static _getHeaderButtonAggregation = masterButton.findHeaderAggregation;

  declare oCore: Core;
  declare _isMie9: boolean;
  /** The navigation containers of the two areas. On a phone they are the same container. */
  declare _oMasterNav: NavContainer;
  declare _oDetailNav: NavContainer;
  /** The library's texts, the popover and the master button. A phone has none of them. */
  declare _rb?: ResourceBundle;
  declare _oPopOver?: Popover;
  declare _oShowMasterBtn?: Button | null;
  /** The pages of each area. On a phone only these lists tell the areas apart. `exit` deletes them. */
  declare _aMasterPages?: Control[];
  declare _aDetailPages?: Control[];

  /** The orientation that was handled last. */
  declare _oldIsLandscape: boolean;
  declare _bMasterisOpen: boolean;
  declare _bMasterOpening?: boolean;
  declare _bMasterClosing?: boolean;
  /** Whether the current detail page has a back or up button, and so gets no master button. */
  declare _bDetailNavButton?: boolean;
  /** Whether an inner control took the touch that began the gesture. */
  declare private _bIgnoreSwipe?: boolean;
  declare private _fnResize?: () => void;

  /** Hook: the container has adapted itself to a new orientation. */
  _onOrientationChange?(): void;

  override init(): void {
    this._isMie9 = isExplorerBefore(10);
    this.oCore = getCore();
    this._aMasterPages = [];
    this._aDetailPages = [];

    if (Device.system.phone) this._oMasterNav = this._oDetailNav = new NavContainer();
    else this._createAreas();
    this.setAggregation("_navMaster", this._oMasterNav, true);

    this._oldIsLandscape = Device.orientation.landscape;
    this._bMasterisOpen = false;
    areas.followRemovals(this, "masterPages");
    areas.followRemovals(this, "detailPages");
  }

  private _createAreas(): void {
    this._rb = this.oCore.getLibraryResourceBundle("qel.m");
    this._oMasterNav = this._createArea(true).addDelegate({ onAfterRendering: () => overlay.restore(this) });
    this._oDetailNav = this._createArea(false).addDelegate({ onBeforeRendering: () => masterButton.sync(this, true) });
    this.setAggregation("_navDetail", this._oDetailNav, true);
    this._createShowMasterButton();
    this._oPopOver = masterPopover.create(this);
    this.setAggregation("_navPopover", this._oPopOver, true);
  }

  private _createArea(isMaster: boolean): NavContainer {
    return new NavContainer(`${this.getId()}-${isMaster ? "Master" : "Detail"}`, {
      width: "",
      navigate: (event) => this._handleNavigationEvent(event, false, isMaster),
      afterNavigate: (event) => {
        if (!isMaster) masterButton.sync(this);
        this._handleNavigationEvent(event, true, isMaster);
      },
    });
  }

  /** The popover renders by itself, so what changes in it leaves the container alone. */
  override invalidate(origin?: ManagedObject): void {
    if (!origin || origin !== this._oPopOver) super.invalidate(origin);
  }

  override onBeforeRendering(): void {
    if (this._fnResize) Device.resize.detachHandler(this._fnResize);
    // Nobody has watched the device while the container was out of the page.
    if (!this.getDomRef()) this._oldIsLandscape = Device.orientation.landscape;
    overlay.reset(this);
  }

  override onAfterRendering(): void {
    // The rendering has taken the master area out of it if the device was turned.
    if (this._oPopOver?.isOpen() && !masterPopover.holdsMaster(this)) this._oPopOver.close();
    Device.resize.attachHandler((this._fnResize ??= () => this._handleResize()));
    overlay.addBlindLayerOnInternetExplorer(this);
  }

  override exit(): void {
    if (this._fnResize) Device.resize.detachHandler(this._fnResize);
    overlay.endSlide(this);
    masterButton.cancelFade(this);
    masterButton.unfollow(this);
    delete this._aMasterPages;
    delete this._aDetailPages;
    this._oShowMasterBtn?.destroy();
    this._oShowMasterBtn = null;
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const pages = { masterPages: this.getMasterPages(), detailPages: this.getDetailPages() };
    return cloneChildrenInto(this, super.clone(idSuffix, localIds, options), pages, localIds, options);
  }

  // Navigation

  /** Goes forward to a page, in the area that holds it. */
  to(...args: Parameters<NavContainer["to"]>): this {
    this._areaOf(args[0]).to(...args);
    return this;
  }

  /** Returns to an earlier page, in the area that holds it. */
  backToPage(...args: Parameters<NavContainer["backToPage"]>): this {
    this._areaOf(args[0]).backToPage(...args);
    return this;
  }

  /** Makes a page the previous one of its area. */
  insertPreviousPage(...args: Parameters<NavContainer["insertPreviousPage"]>): this {
    this._areaOf(args[0]).insertPreviousPage(...args);
    return this;
  }

  private _areaOf(page: Control | string): NavContainer {
    return this.getMasterPage(page instanceof Control ? page.getId() : page) ? this._oMasterNav : this._oDetailNav;
  }

  getCurrentMasterPage(): Control | undefined {
    return this._oMasterNav.getCurrentPage();
  }

  getCurrentDetailPage(): Control | undefined {
    return this._oDetailNav.getCurrentPage();
  }

  getCurrentPage(master?: boolean): Control | undefined {
    return master ? this.getCurrentMasterPage() : this.getCurrentDetailPage();
  }

  /** Returns the page to which going back would lead in the master or the detail area. */
  getPreviousPage(master?: boolean): Control | undefined {
    return (master ? this._oMasterNav : this._oDetailNav).getPreviousPage();
  }

  getMasterPage(id: string): Control | null {
    return this._oMasterNav.getPage(id);
  }

  getDetailPage(id: string): Control | null {
    return this._oDetailNav.getPage(id);
  }

  getPage(id: string, master?: boolean): Control | null {
    return master ? this.getMasterPage(id) : this.getDetailPage(id);
  }

  _handleNavigationEvent(event: NavigationEvent, isAfter: boolean, isMaster: boolean): void {
    const area = isMaster ? "Master" : "Detail";
    const name = isAfter ? `after${area}Navigate` : `${area.toLowerCase()}Navigate`;
    if (!this.fireEvent(name, event.getParameters(), true)) event.preventDefault();
  }

  // Settings, none of which renders the container again

  override setInitialMaster(page: Optional<Control | string>): this {
    this._oMasterNav.setInitialPage(page);
    return this.setAssociation("initialMaster", page, true);
  }

  override setInitialDetail(page: Optional<Control | string>): this {
    if (!Device.system.phone) this._oDetailNav.setInitialPage(page);
    return this.setAssociation("initialDetail", page, true);
  }

  override setDefaultTransitionNameDetail(name: Optional<string>): this {
    this.setProperty("defaultTransitionNameDetail", name, true);
    this._oDetailNav.setProperty("defaultTransitionName", name, true);
    return this;
  }

  override setDefaultTransitionNameMaster(name: Optional<string>): this {
    this.setProperty("defaultTransitionNameMaster", name, true);
    this._oMasterNav.setProperty("defaultTransitionName", name, true);
    return this;
  }

  /** Sets the master button's text. Except on a phone, an empty one becomes the library's own text. */
  override setMasterButtonText(text: Optional<string>): this {
    this.setProperty("masterButtonText", text || this._rb?.getText("SPLITCONTAINER_NAVBUTTON_TEXT") || text, true);
    this._oShowMasterBtn?.setText(this.getMasterButtonText());
    return this;
  }

  /** Sets the background image's opacity. A value outside 0 to 1 is ignored with a warning. */
  override setBackgroundOpacity(opacity: Optional<number>): this {
    changeBackgroundOpacity(this, "SplitContainer", opacity);
    return this;
  }

  /** Changes the mode in place. A master area that lies over the detail area closes, without events. */
  override setMode(mode: Optional<SplitAppMode>): this {
    const previous = this.getMode();
    if (this.setProperty("mode", mode, true).getMode() === previous) return this;
    this._bMasterisOpen = false;
    if (!Device.system.phone && this.getDomRef()) modes.applyMode(this, previous);
    return this;
  }

  // The master area

  /** Tells whether the master area is on screen; on a phone, whether the current page is a master page. */
  isMasterShown(): boolean {
    if (Device.system.phone) return this._indexOfMasterPage(this.getCurrentMasterPage()) >= 0;
    const mode = this.getMode();
    return (
      mode === "StretchCompressMode" || this._bMasterisOpen || (mode !== "HideMode" && Device.orientation.landscape)
    );
  }

  /** Opens the master area where the mode and the orientation hide it. */
  showMaster(): this {
    if (this._portraitPopover()) masterPopover.open(this);
    else if (overlay.applies(this)) overlay.slideIn(this);
    return this;
  }

  /** Closes a master area that is open over the detail area. */
  hideMaster(): this {
    if (this._portraitPopover()) masterPopover.close(this);
    else if (overlay.applies(this)) overlay.slideOut(this);
    return this;
  }

  _afterShowMasterAnimation(): void {
    if (!overlay.applies(this)) return;
    overlay.endSlide(this);
    this._bMasterisOpen = true;
    this.fireAfterMasterOpen();
  }

  _afterHideMasterAnimation(): void {
    overlay.endSlide(this);
    this._setMasterButton(this.getCurrentDetailPage());
    this._bMasterisOpen = false;

    // Typing into a field out of view would make the browser scroll the area back in.
    const focused = document.activeElement;
    if (focused instanceof HTMLElement && containsOrEquals(this._oMasterNav.getDomRef(), focused)) focused.blur();
    this.fireAfterMasterClose();
  }

  _portraitHide(): boolean {
    return !Device.system.phone && !this._oldIsLandscape && this.getMode() === "ShowHideMode";
  }

  _portraitPopover(): boolean {
    return !Device.system.phone && !this._oldIsLandscape && this.getMode() === "PopoverMode";
  }

  _hideMode(): boolean {
    return !Device.system.phone && this.getMode() === "HideMode";
  }

  _updateMasterPosition(position: "popover" | "landscape"): void {
    if (position === "popover") masterPopover.moveIn(this);
    else masterPopover.moveOut(this);
  }

  _handlePopClose(): void {
    this._oPopOver?.detachAfterClose(this._handlePopClose, this);
    this._updateMasterPosition(this._oldIsLandscape ? "landscape" : "popover");
  }

  _handleResize(): void {
    const { landscape } = Device.orientation;
    if (landscape === this._oldIsLandscape) return;
    this._oldIsLandscape = landscape;

    if (!Device.system.phone) {
      this.$().toggleClass("qelMSplitContainerPortrait", !landscape);
      if (this._hideMode()) return;
      modes.applyOrientation(this, landscape);
    }
    this._onOrientationChange?.();
  }

  // The master button

  _needShowMasterButton(): boolean {
    return masterButton.isWanted(this) && (!this._bMasterisOpen || Boolean(this._bMasterClosing));
  }

  _createShowMasterButton(): Button {
    if (!this._oShowMasterBtn || this._oShowMasterBtn.bIsDestroyed) this._oShowMasterBtn = masterButton.create(this);
    return this._oShowMasterBtn;
  }

  /** Shows the master button in the page's header. `suppressRerendering` may be passed in place of the callback. */
  _setMasterButton(page: Optional<Control>, callback?: masterButton.Callback | boolean, suppressRerendering?: boolean) {
    if (typeof callback === "boolean") masterButton.show(this, page, callback);
    else masterButton.show(this, page, suppressRerendering, callback);
  }

  /** Hides the master button. `noAnimation` may be passed in place of the callback. */
  _removeMasterButton(page: Optional<Control>, callback?: masterButton.Callback | boolean, noAnimation?: boolean) {
    if (typeof callback === "boolean") masterButton.hide(this, page, callback);
    else masterButton.hide(this, page, noAnimation, callback);
  }

  _getRealPage(control: Optional<Control>): masterButton.RealPage | undefined {
    return masterButton.findRealPage(control);
  }

  _onMasterButtonTap(): void {
    if (Device.system.phone) return;
    if (this._portraitPopover() && this._oPopOver?.isOpen()) this.hideMaster();
    else if (!this._oldIsLandscape || this._hideMode()) this.showMaster();
  }

  // Finger, mouse and keys

  ontouchstart(event: ControlEvent): void {
    if (!Device.system.phone) this._bIgnoreSwipe = event.isMarked();
  }

  onswiperight(): void {
    if (this._acceptsSwipe() && !this._bDetailNavButton) this.showMaster();
  }

  onswipeleft(): void {
    if (this._acceptsSwipe()) this.hideMaster();
  }

  private _acceptsSwipe(): boolean {
    const { system, os } = Device;
    return (system.tablet || (Boolean(os.windows) && os.version >= 8)) && overlay.applies(this) && !this._bIgnoreSwipe;
  }

  ontap({ target }: ControlEvent): void {
    const isInDetail = target.parentElement?.closest(".qelMSplitContainerDetail");
    const isOnButton = containsOrEquals(this._oShowMasterBtn?.getDomRef(), target);
    if (overlay.isOpen(this) && isInDetail && !isOnButton) this.hideMaster();
  }

  onqelescape(event: ControlEvent): void {
    if (!overlay.isOpen(this) || event.isMarked()) return;
    event.setMarked();
    this.hideMaster();
    this._oShowMasterBtn?.focus();
  }

  // The pages of the two areas

  override getMasterPages(): Control[] {
    return [...areas.pagesOf(this, "masterPages")];
  }

  override getDetailPages(): Control[] {
    return [...areas.pagesOf(this, "detailPages")];
  }

  /** Adds a master page. On a phone it goes before the detail pages, so that the app starts with a master page. */
  override addMasterPage(page: Optional<Control>): this {
    const pages = areas.pagesOf(this, "masterPages");
    return this._hasPageInArray(pages, page) ? this : this.insertMasterPage(page, pages.length);
  }

  override insertMasterPage(page: Optional<Control>, index: number): this {
    return this._insertPage(areas.pagesOf(this, "masterPages"), "masterPages", page, index);
  }

  override insertDetailPage(page: Optional<Control>, index: number): this {
    return this._insertPage(areas.pagesOf(this, "detailPages"), "detailPages", page, index);
  }

  override removeMasterPage(page: Control | string | number): Control | null {
    return this._removePage(areas.pagesOf(this, "masterPages"), "masterPages", page);
  }

  override removeDetailPage(page: Control | string | number): Control | null {
    return this._removePage(areas.pagesOf(this, "detailPages"), "detailPages", page);
  }

  /** Makes bound master pages anew. The area's history goes on, as in any navigation container. */
  updateMasterPages(reason?: string): void {
    this._oMasterNav._keepHistory(reason, () => this.updateAggregation("masterPages"));
  }

  updateDetailPages(reason?: string): void {
    this._oDetailNav._keepHistory(reason, () => this.updateAggregation("detailPages"));
  }

  _indexOfMasterPage(page: unknown): number {
    return areas.pagesOf(this, "masterPages").findIndex((each) => each === page);
  }

  _indexOfDetailPage(page: unknown): number {
    return areas.pagesOf(this, "detailPages").findIndex((each) => each === page);
  }

  _insertPage(pages: Control[], name: areas.AreaName, page: Optional<Control>, index = 0, suppress?: boolean): this {
    if (!page) return this;
    this.insertAggregation(name, page, index, suppress);
    const wasListed = this._hasPageInArray(pages, page);
    pages.splice(Math.max(index, 0), 0, page);
    if (wasListed) this._removePageFromArray(pages, page);
    return this;
  }

  _removePage(pages: Control[], name: areas.AreaName, page: Reference, suppress?: boolean): Control | null {
    const removed = this.removeAggregation<Control>(name, page, suppress);
    this._removePageFromArray(pages, removed);
    return removed;
  }

  _removePageFromArray(pages: Control[], page: unknown): void {
    const index = pages.findIndex((each) => each === page);
    if (index >= 0) pages.splice(index, 1);
  }

  _hasPageInArray(pages: Control[], page: unknown): boolean {
    return pages.some((each) => each === page);
  }

  // The generic operations, which for the two page aggregations go to the navigation containers

  _callMethodInManagedObject(operation: ChildOperation, name: string, ...args: unknown[]): unknown {
    return areas.isArea(name)
      ? areas.operate(this, operation, name, args)
      : Reflect.apply(Control.prototype[operation], this, [name, ...args]);
  }

  _callNavContainerMethod(operation: ChildOperation, container: NavContainer, args: unknown[]): unknown {
    const pageOperation = SplitContainer._mFunctionMapping[operation];
    return pageOperation
      ? callMethod(container, pageOperation, ...args)
      : callMethod(container, operation, "pages", ...args);
  }
}

handleAggregations(SplitContainer.prototype, (split, name, operation) =>
  isChildOperation(operation) ? split._callMethodInManagedObject.bind(split, operation, name) : undefined,
);
