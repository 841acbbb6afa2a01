import { declareClass, type Optional, published, typed } from "../../base/classes";
import { handDown } from "../../base/managed/propagation";
import Control from "../../core/Control";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { log } from "../../kit/log";
import { equal } from "../../kit/objects";
import type { ResourceBundle } from "../../kit/resources";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import type Model from "../../model/Model";
import type Bar from "../bar/Bar";
import type Button from "../button/Button";
import type Dialog from "../dialog/Dialog";
import type ListItemBase from "../list/items/ListItemBase";
import type List from "../list/List";
import NavContainer from "../navigation/NavContainer";
import Page from "../page/Page";
import SegmentedButton from "../segmentedButton/SegmentedButton";
import type Label from "../text/Label";
import { SingleChoice } from "./choice";
import * as content from "./content";
import * as filters from "./filters";
import type { FilterKeys } from "./filters";
import * as lists from "./lists";
import * as parts from "./parts";
import { keepingKeys, keepingSelection, successorOf } from "./refills";
import { type ChoiceName, ContentPage, type DialogState } from "./state";
import ViewSettingsCustomItem from "./ViewSettingsCustomItem";
import ViewSettingsFilterItem from "./ViewSettingsFilterItem";
import type ViewSettingsItem from "./ViewSettingsItem";

const ITEM = { type: "qel.m.ViewSettingsItem" };

/**
 * Lets the user choose how a list or table is sorted, grouped and filtered. Applying the choice, which comes with
 * `confirm`, is up to the application.
 */
@published
export default class ViewSettingsDialog extends declareClass(Control, "qel.m.ViewSettingsDialog", {
  library: "qel.m",
  properties: {
    /** Replaces the built-in titles of the main page. */
    title: { type: "string", group: "Behavior", defaultValue: null },
    sortDescending: { type: "boolean", group: "Behavior", defaultValue: false },
    groupDescending: { type: "boolean", group: "Behavior", defaultValue: false },
  },
  aggregations: {
    sortItems: { type: "qel.m.ViewSettingsItem", multiple: true, singularName: "sortItem", bindable: true },
    groupItems: { type: "qel.m.ViewSettingsItem", multiple: true, singularName: "groupItem", bindable: true },
    /** Filter items, whose values are picked from a list, and custom items, which bring a control. */
    filterItems: { type: "qel.m.ViewSettingsItem", multiple: true, singularName: "filterItem", bindable: true },
    /** Predefined filters. The user has either one of these or any of `filterItems`. */
    presetFilterItems: {
      type: "qel.m.ViewSettingsItem",
      multiple: true,
      singularName: "presetFilterItem",
      bindable: true,
    },
  },
  associations: {
    /** These three follow the `selected` properties of their items, and those follow them. */
    selectedSortItem: { type: "qel.m.ViewSettingsItem", multiple: false },
    selectedGroupItem: { type: "qel.m.ViewSettingsItem", multiple: false },
    selectedPresetFilterItem: { type: "qel.m.ViewSettingsItem", multiple: false },
  },
  events: {
    /** The dialog has closed after OK. */
    confirm: {
      parameters: {
        sortItem: ITEM,
        sortDescending: { type: "boolean" },
        groupItem: ITEM,
        groupDescending: { type: "boolean" },
        presetFilterItem: ITEM,
        filterItems: { type: typed<ViewSettingsItem[]>("qel.m.ViewSettingsItem[]") },
        filterKeys: { type: typed<FilterKeys>("object") },
        filterString: { type: "string" },
      },
    },
    /** The dialog has closed in any other way, and is back in the state in which it was opened. */
    cancel: {},
    /** The user has cleared all filters. Listeners reset their custom controls and filter counts. */
    resetFilters: {},
  },
}) {
  declare private _rb: ResourceBundle;
  declare _iContentPage: number;
  /** The filter of the detail page. */
  private _oContentItem?: ViewSettingsItem;
  private _showSubHeader?: boolean;
  /** Gets the focus on the way back from the detail page. */
  private _prevSelectedFilterItem?: ListItemBase;
  private _oPreviousState?: DialogState;
  private _bConfirmed?: boolean;
  declare private _mChoices: Record<ChoiceName, SingleChoice>;
  private _iFollowTimer?: TimerId;
  /** Which kinds of items there were when the tabs were laid out. */
  private _aShownKinds?: boolean[];

  _dialog?: Dialog;
  private _navContainer?: NavContainer;
  private _page1?: Page;
  private _page2?: Page;
  private _header?: Bar;
  private _subHeader?: Bar;
  private _titleLabel?: Label;
  private _detailTitleLabel?: Label;
  private _resetButton?: Button;
  private _segmentedButton?: SegmentedButton;
  private _sortButton?: Button;
  private _groupButton?: Button;
  private _filterButton?: Button;

  _sortOrderList?: List;
  _sortList?: List;
  _groupOrderList?: List;
  _groupList?: List;
  _presetFilterList?: List;
  _filterList?: List;
  _filterDetailList?: List;

  override init(): void {
    this._rb = getCore().getLibraryResourceBundle("qel.m");
    this._iContentPage = ContentPage.None;
    this._mChoices = {
      selectedSortItem: new SingleChoice(this, "selectedSortItem"),
      selectedGroupItem: new SingleChoice(this, "selectedGroupItem"),
      selectedPresetFilterItem: new SingleChoice(this, "selectedPresetFilterItem"),
    };
  }

  /** Releases the detail page's content. A custom control is destroyed by its item, and the inner controls by `own`. */
  override exit(): void {
    this._page2?.removeAllAggregation("content", true);
    this._filterDetailList?.destroy();
    this._oPreviousState = this._oContentItem = this._prevSelectedFilterItem = undefined;
  }

  /** Renders nothing. Every opening reads the items anew, and an open dialog follows them. */
  override invalidate(): void {
    clearDelayedCall(this._iFollowTimer);
    if (this._dialog?.isOpen()) this._iFollowTimer = delayedCall(0, this, () => this._followItems());
  }

  override updateAggregation(name: string): void {
    if (!name.endsWith("Items")) return super.updateAggregation(name);
    keepingSelection(this, name, () => super.updateAggregation(name));
  }

  // While a service is asked again, the present items and the choices among them stay.

  refreshSortItems(): void {
    this.refreshAggregation("sortItems");
  }

  refreshGroupItems(): void {
    this.refreshAggregation("groupItems");
  }

  refreshFilterItems(): void {
    this.refreshAggregation("filterItems");
  }

  refreshPresetFilterItems(): void {
    this.refreshAggregation("presetFilterItems");
  }

  override setModel(model: Optional<Model>, name?: string): this {
    if (!model) return super.setModel(model, name);
    keepingKeys(this, name, () => super.setModel(model, name));
    return this;
  }

  override setTitle(title: Optional<string>): this {
    super.setTitle(title);
    if (this._titleLabel) this._updateTitle();
    return this;
  }

  // Opening and closing

  open(): this {
    const dialog = this._getDialog();
    if (dialog.isOpen()) return this;

    // Showing a custom filter's page again would clear the predefined filter.
    const wasOnCustomPage = this._oContentItem instanceof ViewSettingsCustomItem;
    if (wasOnCustomPage && this.getSelectedPresetFilterItem()) this._iContentPage = ContentPage.Filter;
    this._showContent();
    this._oPreviousState = {
      ...this._getChoices(),
      filterKeys: filters.allKeys(this.getFilterItems()),
      navPage: this._getNavContainer().getCurrentPage(),
      contentPage: this._iContentPage,
      contentItem: this._oContentItem,
    };
    this._bConfirmed = false;
    dialog.setTitle(this._getTitleLabel().getText()).open();
    return this;
  }

  _onConfirm(): void {
    this._bConfirmed = true;
    this._dialog?.close();
  }

  _onCancel(): void {
    this._dialog?.close();
  }

  private _onAfterClose(): void {
    if (this._bConfirmed) {
      this.fireConfirm({
        ...this._getChoices(),
        filterItems: this.getSelectedFilterItems(),
        filterKeys: this.getSelectedFilterKeys(),
        filterString: this.getSelectedFilterString(),
      });
    } else {
      if (this._oPreviousState) this._restoreState(this._oPreviousState);
      this.fireCancel();
    }
  }

  private _restoreState(state: DialogState): void {
    this.setSelectedSortItem(successorOf(state.sortItem, this.getSortItems()));
    this.setSelectedGroupItem(successorOf(state.groupItem, this.getGroupItems()));
    this.setSelectedPresetFilterItem(successorOf(state.presetFilterItem, this.getPresetFilterItems()));
    this.setSortDescending(state.sortDescending).setGroupDescending(state.groupDescending);
    this._clearSelectedFilters();
    this.setSelectedFilterKeys(state.filterKeys);
    this._navigateLater(() => this._jumpTo(state.navPage));
    this._switchToPage(state.contentPage, successorOf(state.contentItem, this.getFilterItems()));
  }

  // Sort field, group field and predefined filter

  /** Chooses the sort item, and updates the `selected` property of every sort item. */
  override setSelectedSortItem(item: Optional<ViewSettingsItem | string>): this {
    return this._choose("selectedSortItem", item, this._sortList);
  }

  /** Chooses the group item, and updates the `selected` property of every group item. */
  override setSelectedGroupItem(item: Optional<ViewSettingsItem | string>): this {
    return this._choose("selectedGroupItem", item, this._groupList);
  }

  /** Chooses the predefined filter, and updates the `selected` property of every predefined filter. */
  override setSelectedPresetFilterItem(item: Optional<ViewSettingsItem | string>): this {
    return this._choose("selectedPresetFilterItem", item, this._presetFilterList);
  }

  override getSelectedSortItem(): string | null {
    this._getChosen("selectedSortItem");
    return super.getSelectedSortItem();
  }

  override getSelectedGroupItem(): string | null {
    this._getChosen("selectedGroupItem");
    return super.getSelectedGroupItem();
  }

  override getSelectedPresetFilterItem(): string | null {
    this._getChosen("selectedPresetFilterItem");
    return super.getSelectedPresetFilterItem();
  }

  private _choose(name: ChoiceName, item: Optional<ViewSettingsItem | string>, list?: List): this {
    this._mChoices[name].set(item);
    this._updateListSelection(list, this._getChosen(name));
    return this;
  }

  private _getChosen(name: ChoiceName): ViewSettingsItem | undefined {
    return this._mChoices[name].get();
  }

  private _getChoices() {
    return {
      sortItem: this._getChosen("selectedSortItem"),
      sortDescending: this.getSortDescending(),
      groupItem: this._getChosen("selectedGroupItem"),
      groupDescending: this.getGroupDescending(),
      presetFilterItem: this._getChosen("selectedPresetFilterItem"),
    };
  }

  // Detail filters

  /** Returns the selected values of the filter items, and the custom items that the application has selected. */
  getSelectedFilterItems(): ViewSettingsItem[] {
    return filters.selectedItems(this.getFilterItems());
  }

  /** Returns an object with true under the key of each selected filter value or custom item. */
  getSelectedFilterKeys(): FilterKeys {
    return filters.selectedKeys(this.getFilterItems());
  }

  /** Selects the filter values and custom items whose keys are true, and deselects all others. */
  setSelectedFilterKeys(keys: Optional<FilterKeys>): this {
    filters.selectByKeys(this.getFilterItems(), keys ?? {});
    this._updateFilterCounters();
    return this;
  }

  /** Describes the filters, as in "Filtered by: Colour (Red, Blue), Size (L)". A predefined filter is given by its name. */
  getSelectedFilterString(): string {
    const state = this._getChosen("selectedPresetFilterItem")?.getText() ?? filters.describe(this.getFilterItems());
    return `${this._rb.getText("VIEWSETTINGS_FILTERTEXT")} ${state}`.trimEnd();
  }

  _clearSelectedFilters(): void {
    filters.clear(this.getFilterItems());
    if (this._iContentPage === ContentPage.Filter && this._dialog?.isOpen()) this._updateFilterCounters();
  }

  _clearPresetFilter(): void {
    if (this.getSelectedPresetFilterItem()) this.setSelectedPresetFilterItem(null);
  }

  _onClearFilters(): void {
    this._clearSelectedFilters();
    this._clearPresetFilter();
    this.fireResetFilters();
    this._updateFilterCounters();
    if (this._iContentPage === ContentPage.FilterDetail) this._leaveDetailPage();
    this._updateListSelection(this._presetFilterList, this._getChosen("selectedPresetFilterItem"));
  }

  // Lists

  _initSortContent(): void {
    if (this._sortList) return;
    content.createSortLists(this);
    this._iContentPage = ContentPage.None;
  }

  _initGroupContent(): void {
    if (this._groupList) return;
    content.createGroupLists(this);
    this._iContentPage = ContentPage.None;
  }

  _initFilterContent(): void {
    if (this._filterList) return;
    content.createFilterLists(this);
    this._iContentPage = ContentPage.None;
  }

  _initDialogContent(): void {
    if (this._hasTab(ContentPage.Sort)) this._initSortContent();
    if (this._hasTab(ContentPage.Group)) this._initGroupContent();
    if (this._hasTab(ContentPage.Filter)) this._initFilterContent();
    this._aShownKinds = content.kindsOfItems(this);
    content.fillLists(this);
    this._updateDialogState();
    this._updateListSelections();
  }

  private _showContent(): void {
    this._oContentItem = this._findDetailFilter();
    this._initDialogContent();
    this._jumpTo(this._iContentPage === ContentPage.FilterDetail ? this._getPage2() : this._getPage1());
  }

  /** Updates the open dialog after its items have changed. */
  private _followItems(): void {
    if (this.bIsDestroyed || !this._dialog?.isOpen()) return;
    if (this._oPreviousState) this._addLateItems(this._oPreviousState);
    if (!equal(content.kindsOfItems(this), this._aShownKinds)) return this._showContent();
    content.updateLists(this);
    this._updateListSelections();
    if (this._iContentPage === ContentPage.FilterDetail) this._followDetailFilter();
  }

  /** Records the selection that items bring when they arrive after the opening, so that Cancel does not clear it. */
  private _addLateItems(state: DialogState): void {
    const [hadSortItems, hadGroupItems, hadPresets] = this._aShownKinds ?? [];
    const choices = this._getChoices();
    if (!hadSortItems) state.sortItem ??= choices.sortItem;
    if (!hadGroupItems) state.groupItem ??= choices.groupItem;
    if (!hadPresets) state.presetFilterItem ??= choices.presetFilterItem;
    state.filterKeys = { ...filters.allKeys(this.getFilterItems()), ...state.filterKeys };
  }

  private _followDetailFilter(): void {
    const former = this._oContentItem;
    const filter = (this._oContentItem = this._findDetailFilter());
    const list = this._filterDetailList;
    if (!filter) this._leaveDetailPage();
    else if (filter instanceof ViewSettingsFilterItem && list?.getParent()) lists.showValues(list, filter);
    else if (filter !== former || this._lacksControlOf(filter)) this._fillDetailPage(filter);
  }

  private _beginDetailChoice(): ViewSettingsItem[] {
    this._clearPresetFilter();
    const filter = this._findDetailFilter();
    return filter instanceof ViewSettingsFilterItem ? filter.getItems() : [];
  }

  /** Finds the detail page's filter among the present items. Returns undefined if it has been removed. */
  private _findDetailFilter(): ViewSettingsItem | undefined {
    const items = this.getFilterItems();
    const filter = successorOf(this._oContentItem, items);
    return items.find((item) => item === filter);
  }

  private _lacksControlOf(filter: ViewSettingsItem): boolean {
    const control = filter instanceof ViewSettingsCustomItem ? filter.getCustomControl() : null;
    return control !== (this._getPage2().getContent().at(0) ?? null);
  }

  _updateListSelection(list: Optional<List>, choice: lists.Choice): boolean {
    return list ? lists.showChoice(list, choice) : false;
  }

  _updateListSelections(): void {
    const choices = this._getChoices();
    this._updateListSelection(this._sortList, choices.sortItem);
    this._updateListSelection(this._sortOrderList, choices.sortDescending);
    this._updateListSelection(this._groupList, choices.groupItem);
    this._updateListSelection(this._groupOrderList, choices.groupDescending);
    this._updateListSelection(this._presetFilterList, choices.presetFilterItem);
    this._updateFilterCounters();
  }

  _updateFilterCounters(): void {
    for (const entry of this._filterList?.getItems() ?? [])
      entry.setCounter(filters.countConditions(lists.itemOf(entry)));
  }

  // Tabs and pages

  private _hasTab(page: number): boolean {
    if (page === ContentPage.Sort) return this.getSortItems().length > 0;
    if (page === ContentPage.Group) return this.getGroupItems().length > 0;
    return page === ContentPage.Filter && this.getPresetFilterItems().length + this.getFilterItems().length > 0;
  }

  /** Returns the tabs in the order in which they are shown. */
  private _getTabs(): { page: number; button: Button }[] {
    return [
      { page: ContentPage.Sort, button: this._getSortButton() },
      { page: ContentPage.Filter, button: this._getFilterButton() },
      { page: ContentPage.Group, button: this._getGroupButton() },
    ];
  }

  _updateDialogState(): void {
    const tabs = this._getTabs().filter(({ page }) => this._hasTab(page));
    const segments = this._getSegmentedButton();
    segments.removeAllButtons();
    for (const { button } of tabs) segments.addButton(button);
    this._showSubHeader = tabs.length > 1;

    const hasDetailFilters = this.getFilterItems().length > 0;
    this._filterList?.setVisible(hasDetailFilters);
    this._presetFilterList?.setVisible(this.getPresetFilterItems().length > 0);
    this._presetFilterList?.toggleStyleClass(lists.UPPER_LIST_CLASS, hasDetailFilters);

    const showsDetail = this._iContentPage === ContentPage.FilterDetail && this._oContentItem !== undefined;
    const tab = tabs.find(({ page }) => page === this._iContentPage) ?? tabs.at(0);
    segments.setSelectedButton(showsDetail ? this._getFilterButton() : tab?.button);
    // Even a page that stays is built again, since the tabs or the items may have changed.
    this._iContentPage = ContentPage.None;
    if (showsDetail) this._switchToPage(ContentPage.FilterDetail, this._oContentItem);
    else this._switchToPage(tab?.page ?? ContentPage.Sort);
  }

  private _onTabSelect(id: string): void {
    const tab = this._getTabs().find(({ button }) => button.getId() === id);
    // The tabs can still be tapped while the detail page slides in.
    if (tab && this._iContentPage !== ContentPage.FilterDetail) this._switchToPage(tab.page);
    log.info(`press event segmented: ${id}`);
  }

  /** Fills a page of the navigation container without moving to it. Returns false if it had that content already. */
  _switchToPage(page: number, item?: ViewSettingsItem): boolean {
    if (page === this._iContentPage && page !== ContentPage.FilterDetail) return false;
    this._getHeader().removeAllContentRight();
    this._getSubHeader().removeAllContentRight();
    this._iContentPage = page;
    this._oContentItem = item;
    this._updateTitle();

    if (page === ContentPage.FilterDetail) this._fillDetailPage(item);
    else this._fillMainPage(page);
    return true;
  }

  private _updateTitle(): void {
    this._getTitleLabel().setText(this.getTitle() || this._rb.getText(this._getTitleKey()));
  }

  /** Returns the key of the built-in title: a general one with tabs, and else one that names the page. */
  private _getTitleKey(): string {
    if (this._showSubHeader || this._iContentPage === ContentPage.FilterDetail) return "VIEWSETTINGS_TITLE";
    if (this._iContentPage === ContentPage.Group) return "VIEWSETTINGS_TITLE_GROUP";
    return this._iContentPage === ContentPage.Filter ? "VIEWSETTINGS_TITLE_FILTER" : "VIEWSETTINGS_TITLE_SORT";
  }

  private _fillMainPage(contentPage: number): void {
    const page = this._getPage1();
    const isFilter = contentPage === ContentPage.Filter;
    page.removeAllAggregation("content", true);
    page.setSubHeader(this._showSubHeader ? this._getSubHeader() : null);
    const resetButton = this._getResetButton().setVisible(isFilter && this.getFilterItems().length > 0);
    (this._showSubHeader ? this._getSubHeader() : this._getHeader()).addContentRight(resetButton);

    if (isFilter) {
      this._updateListSelection(this._presetFilterList, this._getChosen("selectedPresetFilterItem"));
      this._updateFilterCounters();
    }
    for (const list of this._getListsOf(contentPage)) {
      if (list?.getAriaLabelledBy().length === 0) list.addAriaLabelledBy(this._getTitleLabel());
      page.addContent(list);
    }
  }

  private _getListsOf(page: number): (List | undefined)[] {
    if (page === ContentPage.Group) return [this._groupOrderList, this._groupList];
    if (page === ContentPage.Filter) return [this._presetFilterList, this._filterList];
    return this._hasTab(ContentPage.Sort) ? [this._sortOrderList, this._sortList] : [];
  }

  private _fillDetailPage(item: ViewSettingsItem | undefined): void {
    const page = this._getPage2();
    page.removeAllAggregation("content", true);
    page.invalidate();
    this._getDetailTitleLabel().setText(`${this._rb.getText("VIEWSETTINGS_TITLE_FILTERBY")} ${item?.getText() ?? ""}`);

    const control = item instanceof ViewSettingsCustomItem && item.getCustomControl();
    if (control) {
      this._clearPresetFilter();
      page.addContent(control);
      // Its bindings are meant for the models of its item, which the inner dialog does not have.
      handDown(control, item._getPropertiesToPropagate(), true);
    } else if (item instanceof ViewSettingsFilterItem) {
      this._filterDetailList?.destroy();
      this._filterDetailList = lists.createDetailList(item, () => this._beginDetailChoice());
      page.addContent(this._filterDetailList.addAriaLabelledBy(this._getDetailTitleLabel()));
    }
  }

  // Navigation

  /** Shows the filter of an entry of the filter list. @internal */
  _enterDetailPage(entry: ListItemBase): void {
    const container = this._getNavContainer();
    if (container.getCurrentPage() === this._page2) return;
    this._switchToPage(ContentPage.FilterDetail, lists.itemOf(entry));
    this._prevSelectedFilterItem = entry;
    this._navigateLater(() => container.to(this._getPage2(), "slide"));

    const firstValue = Device.system.desktop && this._filterDetailList?.getItems().at(0);
    if (firstValue) container.attachEventOnce("afterNavigate", () => firstValue.focus());
  }

  _pressBackButton(): void {
    if (this._iContentPage !== ContentPage.FilterDetail) return;
    this._updateFilterCounters();
    this._leaveDetailPage();
  }

  private _leaveDetailPage(): void {
    const container = this._getNavContainer();
    this._navigateLater(() => container.back());
    this._switchToPage(ContentPage.Filter);
    this._getSegmentedButton().setSelectedButton(this._getFilterButton());
    container.attachEventOnce("afterNavigate", () => this._prevSelectedFilterItem?.focus());
  }

  private _jumpTo(page: Control | undefined): void {
    const container = this._getNavContainer();
    if (page && page !== container.getCurrentPage()) container.to(page, "show");
  }

  /** Navigates after the present event, by when the page's new content has been rendered. */
  private _navigateLater(navigate: () => unknown): void {
    delayedCall(0, this, () => !this.bIsDestroyed && navigate());
  }

  // Inner controls, each made on its first request

  /** @internal */
  _getDialog(): Dialog {
    return (this._dialog ??= parts.createDialog(this, () => this._onAfterClose()));
  }

  _getNavContainer(): NavContainer {
    return (this._navContainer ??= parts.own(this, new NavContainer(`${this.getId()}-navcontainer`)));
  }

  _getPage1(): Page {
    return (this._page1 ??= this._addPage("page1", "VIEWSETTINGS_TITLE", this._getHeader()));
  }

  _getPage2(): Page {
    return (this._page2 ??= this._addPage("page2", "VIEWSETTINGS_TITLE_FILTERBY", parts.createDetailHeader(this)));
  }

  _getHeader(): Bar {
    return (this._header ??= parts.createBar(this).addContentMiddle(this._getTitleLabel()));
  }

  _getSubHeader(): Bar {
    return (this._subHeader ??= parts.createBar(this).addContentLeft(this._getSegmentedButton()));
  }

  _getTitleLabel(): Label {
    return (this._titleLabel ??= parts.createTitle(this, "title", "VIEWSETTINGS_TITLE"));
  }

  _getDetailTitleLabel(): Label {
    return (this._detailTitleLabel ??= parts.createTitle(this, "detailtitle", "VIEWSETTINGS_TITLE_FILTERBY"));
  }

  _getResetButton(): Button {
    return (this._resetButton ??= parts.createResetButton(this, "resetbutton"));
  }

  _getSegmentedButton(): SegmentedButton {
    if (!this._segmentedButton) {
      const segments = new SegmentedButton({ select: (event) => this._onTabSelect(event.getParameter("id")) });
      // The tabs keep their natural widths.
      segments._fCalcBtnWidth = () => {};
      this._segmentedButton = parts.own(this, segments.addStyleClass("qelMVSDSeg"));
    }
    return this._segmentedButton;
  }

  _getSortButton(): Button {
    return (this._sortButton ??= parts.createIconButton(this, "sortbutton", "sort", "VIEWSETTINGS_TITLE_SORT"));
  }

  _getGroupButton(): Button {
    return (this._groupButton ??= parts.createIconButton(this, "groupbutton", "group-2", "VIEWSETTINGS_TITLE_GROUP"));
  }

  _getFilterButton(): Button {
    return (this._filterButton ??= parts.createIconButton(this, "filterbutton", "filter", "VIEWSETTINGS_TITLE_FILTER"));
  }

  private _addPage(suffix: string, titleKey: string, customHeader: Bar): Page {
    const page = new Page(`${this.getId()}-${suffix}`, { customHeader }).setTitle(this._rb.getText(titleKey));
    this._getNavContainer().addPage(page);
    return page;
  }
}
