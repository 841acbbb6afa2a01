/*
 * Shows combo boxes for one and for several choices, closed in various states and with their list
 * open. Both kinds build on the same base settings, which a scene overrides where it differs.
 */
import type { SettingsOf } from "../../../src/base/classes";
import Item from "../../../src/core/items/Item";
import ComboBox from "../../../src/m/comboBox/ComboBox";
import MultiComboBox from "../../../src/m/comboBox/MultiComboBox";
import { withOpenPicker } from "../popups";
import type { GalleryPage } from "../scenes";

const COUNTRIES = ["Austria", "Belgium", "Bulgaria", "Croatia", "Denmark", "Estonia"];

/**
 * A function, so that each box gets items of its own. Keys equal texts, which lets the scenes
 * select by country name, and Croatia is the one disabled item.
 */
const common = () => ({
  tooltip: "Country",
  placeholder: "Country",
  items: COUNTRIES.map((text) => new Item({ text, key: text, enabled: text !== "Croatia" })),
});

const single = (settings: SettingsOf<"qel.m.ComboBox"> = {}) => new ComboBox({ ...common(), ...settings });
/**
 * Settings given by the scene come last and replace whole values: an empty selectedKeys clears the
 * two preselected countries instead of adding to them.
 */
const multi = (settings: SettingsOf<"qel.m.MultiComboBox"> = {}) =>
  new MultiComboBox({ ...common(), width: "20rem", selectedKeys: ["Austria", "Denmark"], ...settings });

export default {
  "Combo boxes": () => [
    single(),
    single({ selectedKey: "Belgium" }),
    single({ value: "Atlantis", valueState: "Error" }),
    single({ selectedKey: "Belgium", editable: false }),
    single({ selectedKey: "Belgium", enabled: false }),
    single({ selectedKey: "Belgium" }).addStyleClass("qelUiSizeCompact"),
  ],

  "Multi-combo boxes": () => [
    multi({ selectedKeys: [] }),
    multi(),
    multi({ selectedKeys: COUNTRIES, valueState: "Warning" }),
    multi({ editable: false }),
    multi({ enabled: false }),
    multi().addStyleClass("qelUiSizeCompact"),
  ],

  Open: withOpenPicker(() => single({ selectedKey: "Belgium" })),

  "Open, several items": withOpenPicker(() => multi()),
} satisfies GalleryPage;
