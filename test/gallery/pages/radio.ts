/*
 * Shows single radio buttons as unselected and selected pairs, and radio button groups with
 * different column counts.
 */
import RadioButton from "../../../src/m/radio/RadioButton";
import RadioButtonGroup from "../../../src/m/radio/RadioButtonGroup";
import type { GalleryPage } from "../scenes";

/**
 * The text doubles as the group name, so the pairs stay apart as long as their texts differ. The
 * settings are spread last and can override the defaults.
 */
const pair = (text: string, settings = {}) =>
  [false, true].map((selected) => new RadioButton({ text, groupName: text, selected, ...settings }));

/**
 * Buttons get no groupName here; the group receives them as a list.
 */
const group = (texts: string[], settings = {}) =>
  new RadioButtonGroup({ buttons: texts.map((text) => new RadioButton({ text })), ...settings });

export default {
  States: () => [
    ...pair("Enabled"),
    ...pair("Read-only", { editable: false }),
    ...pair("Disabled", { enabled: false }),
  ],

  "Value states": () => [...pair("Error", { valueState: "Error" }), ...pair("Warning", { valueState: "Warning" })],

  Groups: () => [
    group(["Post", "Courier", "Collect"]),
    group(["Yes", "No"], { columns: 2, valueState: "Error" }),
    group(["XS", "S", "M", "L", "XL"], { columns: 3, width: "100%", selectedIndex: 2 }),
  ],

  Compact: () => pair("Compact").map((radio) => radio.addStyleClass("qelUiSizeCompact")),
} satisfies GalleryPage;
