/*
 * Shows texts, labels and titles with a focus on width: wrapping, cutting off after a number of
 * lines, long unbroken words and alignment. One long story serves the text scenes, so the effect
 * of the settings can be compared.
 */
import Label from "../../../src/m/text/Label";
import Text from "../../../src/m/text/Text";
import Title from "../../../src/m/text/Title";
import type { GalleryPage } from "../scenes";

const STORY =
  "The ferry left the harbour at dawn, and by the time the sun stood over the islands the passengers had finished " +
  "their coffee, read their papers twice and begun to talk to each other about the weather and the price of fish.";
/**
 * The const assertion keeps the literal names, which lets the same value be passed as both level
 * and titleStyle.
 */
const LEVELS = ["H1", "H2", "H3", "H4", "H5", "H6", "Auto"] as const;

export default {
  // The newline inside the string starts the second paragraph within the same control.
  Wrapping: () => new Text({ text: `${STORY}\nA second paragraph.` }),

  "One line": () => new Text({ text: STORY, wrapping: false }),

  "Two lines, and two from right to left": () => [
    new Text({ text: STORY, maxLines: 2, width: "14rem" }),
    new Text({ text: STORY, maxLines: 2, width: "14rem", textDirection: "RTL" }),
  ],

  "A single word": () =>
    new Text({ text: "https://example.org/a/very/long/address/without/any/space", width: "12rem" }),

  // The last label is limited to 8rem, which its caption does not fit into.
  Labels: () => [
    new Label({ text: "Name" }),
    new Label({ text: "Street", required: true }),
    new Label({ text: "City", design: "Bold" }),
    new Label({ text: "A caption too long for its width", width: "8rem" }),
  ],

  // Level and style are equal here, and the text names the level: "H3" gives "Title H3".
  Titles: () => LEVELS.map((level) => new Title({ text: `Title ${level}`, level, titleStyle: level, width: "100%" })),

  "Aligned titles": () =>
    (["Begin", "Center", "End"] as const).map(
      (textAlign) => new Title({ text: textAlign, textAlign, level: "H2", width: "100%" }),
    ),
} satisfies GalleryPage;
