/*
 * Shows the facet filter as a strip, as a summary, and with its popover or dialog open. One helper
 * builds the filter with the same three lists and selections, and the scenes vary only its
 * settings. The open scenes return a promise for the end of the opening.
 */
import type { SettingsOf } from "../../../src/base/classes";
import FacetFilter from "../../../src/m/facetFilter/FacetFilter";
import { facetList } from "../../../src/m/facetFilter/fixtures/facets";
import { next } from "../../support/events";
import { type GalleryPage, screen } from "../scenes";

function filter(settings: SettingsOf<"qel.m.FacetFilter"> = {}): FacetFilter {
  const colours = facetList("Colour", ["Red", "Green", "Blue", "Black", "White"], { allCount: 128 });
  const sizes = facetList("Size", ["S", "M", "L"], { allCount: 64, multiSelect: false });
  const lists = [colours, sizes, facetList("Supplier", ["Northwood", "Lakeside"], { allCount: 12 })];
  // Selections map keys to texts. Size allows one choice only, so it gets a single key.
  colours.setSelectedKeys({ Red: "Red", Blue: "Blue" });
  sizes.setSelectedKeys({ M: "M" });
  // The lists come after the settings, so a scene can't replace them. Reset clears the selection
  // of all three.
  return new FacetFilter({ ...settings, lists, reset: () => lists.forEach((list) => list.removeSelectedKeys()) });
}

export default {
  Strip: () => [filter(), filter({ showPersonalization: true }), filter({ showReset: false })],
  Summary: () => [
    filter({ showSummaryBar: true }),
    filter({ type: "Light", showReset: false }),
    new FacetFilter({ type: "Light" }),
  ],
  Popover: screen(
    () => filter({ showPersonalization: true, showPopoverOKButton: true }),
    (shown) => {
      // A phone has no strip to open it from.
      if (shown.getType() === "Light") return undefined;
      // The wait starts before the press, so the event can't fire unnoticed.
      const opened = next(shown._getPopover(), "afterOpen");
      shown._getButtonForList(shown.getLists()[0]).firePress();
      return opened;
    },
  ),
  Dialog: screen(
    () => filter({ type: "Light" }),
    (shown) => next(shown.openFilterDialog()._getFacetDialog(), "afterOpen"),
  ),
} satisfies GalleryPage;
