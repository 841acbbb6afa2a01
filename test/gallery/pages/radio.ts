import RadioButton from "../../../src/m/radio/RadioButton";
import type { GalleryPage } from "../scenes";

const pair = (text: string, settings = {}) =>
  [false, true].map((selected) => new RadioButton({ text, groupName: text, selected, ...settings }));

export default {
  States: () => [
    ...pair("Enabled"),
    ...pair("Read-only", { editable: false }),
    ...pair("Disabled", { enabled: false }),
  ],

  "Value states": () => [...pair("Error", { valueState: "Error" }), ...pair("Warning", { valueState: "Warning" })],

  Compact: () => pair("Compact").map((radio) => radio.addStyleClass("qelUiSizeCompact")),
} satisfies GalleryPage;
