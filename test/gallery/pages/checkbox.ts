/*
 * Shows check boxes in their states, with and without text, and in the compact size.
 */
import CheckBox from "../../../src/m/checkbox/CheckBox";
import type { GalleryPage } from "../scenes";

/**
 * Returns an unticked and a ticked box. The extra settings are spread last, so they win over the
 * first two.
 */
const both = (text: string, settings = {}) =>
  [false, true].map((selected) => new CheckBox({ text, selected, ...settings }));

export default {
  States: () => [
    ...both("Enabled"),
    ...both("Read-only", { editable: false }),
    ...both("Disabled", { enabled: false }),
  ],

  Texts: () => [
    new CheckBox({ tooltip: "Without a text" }),
    new CheckBox({ text: "A text too long for its width", width: "8rem", selected: true }),
  ],

  Compact: () => both("Compact").map((checkBox) => checkBox.addStyleClass("qelUiSizeCompact")),
} satisfies GalleryPage;
