// The facet dialog: a page that lists the facets, and a page for the values of the one chosen there.

import type { EventOf } from "../../base/classes";
import type Control from "../../core/Control";
import { assert } from "../../kit/assert";
import Device from "../../kit/Device";
import type Context from "../../model/Context";
import Filter from "../../model/Filter";
import FilterOperator from "../../model/FilterOperator";
import JSONModel from "../../model/json/JSONModel";
import type ListBinding from "../../model/ListBinding";
import Bar from "../bar/Bar";
import Button from "../button/Button";
import Dialog from "../dialog/Dialog";
import { ListType } from "../enums";
import StandardListItem from "../list/items/StandardListItem";
import List from "../list/List";
import NavContainer from "../navigation/NavContainer";
import Page from "../page/Page";
import { nameByTitle } from "../shared/popups";
import { offerItems } from "../shared/standIns";
import { libraryText } from "../shared/texts";
import type FacetFilter from "./FacetFilter";
import type FacetFilterList from "./FacetFilterList";
import { createSearchField } from "./listBars";

export function createDialog(filter: FacetFilter): Dialog {
  const dialog: Dialog = new Dialog({
    showHeader: false,
    stretch: Device.system.phone,
    contentHeight: "30rem",
    beginButton: new Button({ press: () => dialog.close() }).setText(libraryText("FACETFILTER_ACCEPT")),
    // The list goes back to the filter first, because destroying the content would destroy a list
    // that still stands in it. Its close event comes last, when the dialog is empty again. If the
    // user has already gone back to the facet page, no list is returned here and no second event
    // is fired.
    afterClose: () => {
      const list = filter._restoreListFromDisplayContainer(dialog);
      filter._selectedFacetItem = undefined;
      refreshers.delete(filter);
      dialog.destroyContent();
      filter.invalidate();
      list?._fireListCloseEvent();
    },
  });
  offerItems(filter, dialog);
  return nameByTitle(dialog).setTitle(libraryText("FACETFILTER_TITLE")).addStyleClass("qelMFFDialog");
}

/**
 * After the way in, the focus goes to position 1 of the list page, since the bar with the
 * select-all checkbox takes position 0. After the way back, the list page is emptied.
 */
export function createNavContainer(filter: FacetFilter): NavContainer {
  const facetPage = filter._createFacetPage();
  const afterNavigate = (event: EventOf<"qel.m.NavContainer", "afterNavigate">) => {
    const { from, to } = event.getParameters();
    if (from === facetPage) firstItemOf(to, 1)?.focus();
    else if (from instanceof Page) returnToFacets(filter, from, facetPage);
  };
  return new NavContainer({ pages: [facetPage], initialPage: facetPage, afterNavigate });
}

/** Returns the first item of the list that stands at this position in a page's content. */
export function firstItemOf(page: Control | undefined, position: number): Control | undefined {
  // A position beyond the content gives undefined and a control that is no page gives false.
  // Neither is a `List`, so both end in undefined.
  const list = page instanceof Page && page.getContent().at(position);
  return list instanceof List ? list.getItems().at(0) : undefined;
}

export function createFacetPage(facetList: List): Page {
  const field = createSearchField().attachLiveChange((event) => {
    const search = new Filter("text", FilterOperator.Contains, event.getParameter("newValue"));
    facetList.getBinding<ListBinding>("items")?.filter([search]);
  });
  const page = new Page({
    enableScrolling: true,
    subHeader: new Bar({ contentMiddle: [field] }),
    content: [facetList],
  });
  return page.setTitle(libraryText("FACETFILTER_TITLE"));
}

/** By facet filter, the function that brings the facet page of its dialog up to date. */
const refreshers = new WeakMap<FacetFilter, () => void>();

/** Shows the filter's present facets, with their titles and counts, in its dialog. Does nothing while that is closed. */
export function refreshFacetList(filter: FacetFilter): void {
  refreshers.get(filter)?.();
}

/**
 * `lists` is the snapshot that the `index` of each row refers to. It may only change together with
 * the model's data, or a row would open the wrong facet.
 */
export function createFacetList(filter: FacetFilter): List {
  let lists: FacetFilterList[] = [];
  const model = new JSONModel<{ text: string; index: number }[]>([]);
  const rows = new WeakMap<FacetFilterList, StandardListItem>();
  const refreshRows = () =>
    lists.forEach((list, index) => {
      model.setProperty(`/${index}/text`, list.getTitle());
      // A list has no entry in `rows` until the factory has made an item for it.
      rows.get(list)?.setCounter(list.getAllCount());
    });
  const refresh = () => {
    const current = filter.getLists();
    // The same lists in the same order need only new texts and counts, which keeps the items and
    // their focus. Going from A, B to B, A has equal lengths but differs at index 0, so the rows
    // are built anew.
    if (current.length === lists.length && current.every((list, index) => list === lists[index])) return refreshRows();
    lists = current;
    // The size limit caps the entries that a list binding hands out, so it has to follow the
    // number of facets.
    model.setSizeLimit(lists.length);
    // An item is bound by its closures to the list it was made for. Emptying the data first keeps
    // items of the former lists from being reused for the new ones.
    model.setData([]);
    model.setData(lists.map((list, index) => ({ text: list.getTitle(), index })));
  };
  refresh();
  refreshers.set(filter, refresh);

  const factory = (id: string, context: Context) => {
    // The index comes from the row and not from the item's position, because a search narrows the
    // binding. With A, B and C, a search for "C" shows one item, whose index is still 2.
    const list = lists[Number(context.getProperty("index"))];
    const item = new StandardListItem(id, { title: { path: "text" }, type: ListType.Navigation });
    rows.set(list, item);
    // Reads the count again at each rendering. The last argument suppresses invalidation, which
    // would otherwise ask for another rendering from within this one.
    item.addDelegate({ onBeforeRendering: () => item.setProperty("counter", list.getAllCount(), true) });
    return item.setCounter(list.getAllCount()).attachPress(() => showListPage(filter, item, list));
  };
  const facets = new List({ items: { path: "/", factory } }).setModel(model);
  return facets.addDelegate({
    // The label is set on the element itself, so it has to be set again after each rendering.
    onAfterRendering: () => facets.$("listUl").attr("aria-label", libraryText("FACETFILTER_TITLE")),
  });
}

function showListPage(filter: FacetFilter, item: StandardListItem, list: FacetFilterList): void {
  const container = filter._getFacetDialog().getContent().at(0);
  // Stops a second press while a facet is chosen or on display, for example during the transition.
  // The last check below drops a press on a row whose list has left the filter.
  const isBusy = filter._selectedFacetItem || filter._displayedList;
  if (isBusy || !(container instanceof NavContainer) || list.getParent() !== filter) return;

  const page = ensureListPage(filter, container).setTitle(list.getTitle());
  filter._selectedFacetItem = item;
  // The list goes in before the bar is inserted at 0, which moves the list to position 1.
  // `listOpen` is fired before the bars are created, so they are built after its listeners have
  // run.
  filter._moveListToDisplayContainer(list, page);
  list.fireListOpen();
  page.setSubHeader(filter._createFilterItemsSearchFieldBar(list));
  page.insertContent(filter._createSelectAllCheckboxBar(list), 0);
  list._applySearch();
  container.to(page);
}

/**
 * The list page is made once per container, at index 1 behind the facet page, and used again for
 * each facet.
 */
function ensureListPage(filter: FacetFilter, container: NavContainer): Page {
  const existing = container.getPages().at(1);
  if (existing instanceof Page) return existing;

  const page = new Page({ showNavButton: true }).attachNavButtonPress(() => {
    const list = filter._restoreListFromDisplayContainer(page);
    list?._fireListCloseEvent();
    // A `listClose` listener may have navigated by itself, so the container goes back only if this
    // page is still the current one.
    if (container.getCurrentPage() === page) container.back();
  });
  container.addPage(page);
  return page;
}

/**
 * Empties the list page and focuses the facet's entry. Runs after the transition, so that the page does not change as
 * it slides.
 */
function returnToFacets(filter: FacetFilter, listPage: Page, facetPage: Page): void {
  listPage.destroySubHeader();
  assert(
    !filter._displayedList,
    "Filter items list should have been placed back in the FacetFilter aggregation before page content is destroyed.",
  );
  listPage.destroyContent();

  // A `listClose` listener may have changed the facet's count.
  filter._selectedFacetItem?.invalidate();
  facetPage.invalidate();
  filter._selectedFacetItem?.focus();
  // Cleared last, since the focus call needs it. Until then `showListPage` refuses to open another
  // facet.
  filter._selectedFacetItem = undefined;
}
