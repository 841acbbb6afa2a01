/*
 * Shows search fields with and without a value, search button and refresh button, and one in
 * compact size. The controls are created anew with each call of a scene.
 */
import SearchField from "../../../src/m/searchField/SearchField";
import type { GalleryPage } from "../scenes";

export default {
  Searching: () => [
    new SearchField(),
    new SearchField({ value: "Apricots" }),
    new SearchField({ value: "No search button", showSearchButton: false }),
    new SearchField({ value: "Disabled", enabled: false }),
  ],

  Refreshing: () => [
    new SearchField({ showRefreshButton: true, refreshButtonTooltip: "Refresh" }),
    new SearchField({ showRefreshButton: true, value: "Apricots" }),
  ],

  Compact: () => new SearchField({ value: "Apricots", width: "14rem" }).addStyleClass("qelUiSizeCompact"),
} satisfies GalleryPage;
