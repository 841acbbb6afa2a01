/*
 * Shows rating indicators with a half value, disabled, in two icon sizes and with other symbols.
 */
import RatingIndicator from "../../../src/m/rating/RatingIndicator";
import type { GalleryPage } from "../scenes";

/**
 * One icon serves as selected, unselected and hovered symbol in the last example, so the shape is
 * the same in those three settings.
 */
const FLAG = "qel-icon://flag";

export default {
  States: () => [new RatingIndicator({ value: 2.5 }), new RatingIndicator({ value: 4, enabled: false })],
  Sizes: () => ["1rem", "2.5rem"].map((iconSize) => new RatingIndicator({ value: 3, iconSize })),
  "Other symbols": () => [
    new RatingIndicator({ value: 3, iconUnselected: "qel-icon://unfavorite" }),
    new RatingIndicator({ value: 1, maxValue: 3, iconSelected: FLAG, iconUnselected: FLAG, iconHovered: FLAG }),
  ],
} satisfies GalleryPage;
