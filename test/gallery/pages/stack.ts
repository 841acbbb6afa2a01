/*
 * Shows vertical and horizontal layouts filled with labelled placeholders, including a disabled
 * one with a button and a wrapping one.
 */
import HorizontalLayout from "../../../src/layout/stack/HorizontalLayout";
import VerticalLayout from "../../../src/layout/stack/VerticalLayout";
import Button from "../../../src/m/button/Button";
import type { GalleryPage } from "../scenes";
import { swatch } from "../swatches";

const DAYS = ["Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"];

/**
 * Takes days from Monday on and creates new placeholders per call: days(2) gives Monday and
 * Tuesday. A count above seven still gives seven, since slice stops at the end of the array.
 */
const days = (count: number) => DAYS.slice(0, count).map((day) => swatch(day));

export default {
  Vertical: () => new VerticalLayout({ content: days(3) }),

  "Vertical, full width, padded and disabled": () =>
    new VerticalLayout({
      width: "100%",
      enabled: false,
      content: [...days(2), new Button({ text: "Add a day" })],
    }).addStyleClass("qelUiContentPadding"),

  // Same three days as in the vertical scene, so the two directions can be compared.
  Horizontal: () => new HorizontalLayout({ content: days(3) }),

  "Horizontal, wrapping": () => new HorizontalLayout({ allowWrapping: true, content: days(7) }),
} satisfies GalleryPage;
