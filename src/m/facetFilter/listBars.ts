// The two bars above a list that is shown, in the popover or in the dialog.

import type { ControlEvent } from "../../kit/events";
import Bar from "../bar/Bar";
import CheckBox from "../checkbox/CheckBox";
import { FacetFilterListDataType } from "../enums";
import SearchField from "../searchField/SearchField";
import { libraryText } from "../shared/texts";
import type FacetFilterList from "./FacetFilterList";

export function createSearchField(): SearchField {
  return new SearchField({ width: "100%" }).setTooltip(libraryText("FACETFILTER_SEARCH"));
}

export function createSearchBar(list: FacetFilterList, live: boolean): Bar {
  const field = createSearchField()
    .setValue(list._getSearchValue())
    .setEnabled(list.getDataType() === FacetFilterListDataType.String)
    .attachSearch(list._handleSearchEvent, list);
  list.setAssociation("search", field, true);
  setSearchLive(list, live);
  return new Bar({ contentMiddle: [field] });
}

export function setSearchLive(list: FacetFilterList, live: boolean): void {
  const field = list._getSearchField()?.detachLiveChange(list._handleSearchEvent, list);
  if (live) field?.attachLiveChange(list._handleSearchEvent, list);
}

/**
 * Creates the bar with the "All" box, which is ticked while no value is selected. It is hidden for a single selection.
 */
export function createSelectAllBar(list: FacetFilterList): Bar {
  const box = new CheckBox({ select: () => selectAll() }).setText(libraryText("FACETFILTER_CHECKBOX_ALL"));
  const selectAll = () => {
    list.removeSelections(true);
    box.setSelected(true);
    list._updateActiveState();
  };
  list.setAssociation("allcheckbox", box, true);
  list._updateSelectAllCheckBox();

  const bar = new Bar({ visible: list.getMultiSelect(), contentLeft: [box] }).addStyleClass("qelMFFCheckbar");
  bar.addDelegate({ ontap: (event: ControlEvent) => event.srcControl === bar && selectAll() });
  return bar;
}
