// How a facet filter puts its lists' selections into words.

import { libraryText } from "../shared/texts";
import type FacetFilterList from "./FacetFilterList";

const MAX_SUMMARY_FACETS = 3;
const MAX_SUMMARY_VALUES = 5;

/** Returns a facet button's text: "Colour (All)", "Colour (Red)" or "Colour (3)". */
export function buttonText(list: FacetFilterList): string {
  const texts = Object.values(list._oSelectedKeys);
  if (texts.length === 0) return libraryText("FACETFILTER_ALL_SELECTED", [list.getTitle()]);
  return libraryText("FACETFILTER_ITEM_SELECTION", [list.getTitle(), texts.length === 1 ? texts[0] : texts.length]);
}

/** Returns the summary's text, such as "Filtered by Colour (Red, Blue) and Size (L)". */
export function summaryText(lists: FacetFilterList[]): string {
  const filtered = lists.filter((list) => list._hasSelectedKeys());
  if (filtered.length === 0) return libraryText("FACETFILTER_INFOBAR_NO_FILTERS");
  if (filtered.length > MAX_SUMMARY_FACETS) return libraryText("FACETFILTER_INFOBAR_FILTERS_APPLIED");

  const phrases = filtered.map((list, index) => {
    const key = index === 0 ? "FACETFILTER_INFOBAR_FILTERED_BY" : "FACETFILTER_INFOBAR_AFTER_AND";
    return libraryText(key, [list.getTitle(), valuesText(list)]);
  });
  return phrases.join(` ${libraryText("FACETFILTER_INFOBAR_AND")} `);
}

function valuesText(list: FacetFilterList): string {
  const texts = Object.values(list._oSelectedKeys);
  const rest = texts.splice(MAX_SUMMARY_VALUES);
  if (rest.length > 0) texts.push(libraryText("FACETFILTER_MORE_COUNT", [rest.length]));
  return texts.join(", ");
}
