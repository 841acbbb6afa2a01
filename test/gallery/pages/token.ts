/*
 * Shows single tokens in three states and rows of tokens.
 */
import Token from "../../../src/m/token/Token";
import Tokenizer from "../../../src/m/token/Tokenizer";
import type { GalleryPage } from "../scenes";

const row = () => new Tokenizer({ tokens: ["Apple", "Apricot", "Banana"].map((text) => new Token({ text })) });

export default {
  States: () => [
    new Token({ text: "Editable" }),
    new Token({ text: "Selected", selected: true }),
    new Token({ text: "Read-only", editable: false }),
  ],

  // Each row is a new tokenizer, so making one read-only or compact leaves the others as they are.
  Rows: () => [row(), row().setEditable(false), row().addStyleClass("qelUiSizeCompact")],
} satisfies GalleryPage;
