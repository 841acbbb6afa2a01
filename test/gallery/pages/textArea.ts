/*
 * Shows text areas in several sizes and states.
 */
import TextArea from "../../../src/m/textArea/TextArea";
import type { GalleryPage } from "../scenes";

/**
 * Contains a line break, so there are two lines even where wrapping is off. In the first example
 * using it, three rows leave one to spare unless a line wraps.
 */
const TEXT = "Leave the parcel with the neighbours.\nRing twice.";

export default {
  Sizes: () => [
    new TextArea({ placeholder: "Two rows" }),
    new TextArea({ placeholder: "Note", value: TEXT, rows: 3, width: "100%" }),
    new TextArea({ placeholder: "Note", value: TEXT, height: "7rem", wrapping: "Off" }),
  ],

  States: () => [
    new TextArea({ placeholder: "Note", value: "Read-only", editable: false }),
    new TextArea({ placeholder: "Note", value: "Disabled", enabled: false }),
    new TextArea({ placeholder: "Note", value: "Error", valueState: "Error" }),
  ],
} satisfies GalleryPage;
