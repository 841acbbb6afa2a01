/*
 * Names the dialog's pages and choices and describes the snapshot taken for Cancel. `SingleChoice`
 * looks up its candidates through `CHOICES`.
 */
import type Control from "../../core/Control";
import type { FilterKeys } from "./filters";
import type ViewSettingsItem from "./ViewSettingsItem";

export const ContentPage = { None: -1, Sort: 0, Group: 1, Filter: 2, FilterDetail: 3 } as const;

/** The associations that each name the chosen item of an aggregation. */
export const CHOICES = {
  selectedSortItem: "sortItems",
  selectedGroupItem: "groupItems",
  selectedPresetFilterItem: "presetFilterItems",
} as const;
export type ChoiceName = keyof typeof CHOICES;

/** What Cancel returns to. */
export interface DialogState {
  sortItem?: ViewSettingsItem;
  sortDescending: boolean;
  groupItem?: ViewSettingsItem;
  groupDescending: boolean;
  presetFilterItem?: ViewSettingsItem;
  /**
   * Names rather than items, so they can be applied to values that a refill has made anew.
   */
  filterKeys: FilterKeys;
  navPage?: Control;
  contentPage: number;
  contentItem?: ViewSettingsItem;
}
