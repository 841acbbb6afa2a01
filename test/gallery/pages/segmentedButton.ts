/*
 * Shows segmented buttons with texts, with icons, at full width and in compact size. Button
 * instances are created per control, while the icon table is shared because it holds only strings.
 */
import Button from "../../../src/m/button/Button";
import SegmentedButton from "../../../src/m/segmentedButton/SegmentedButton";
import type { GalleryPage } from "../scenes";

/**
 * Returns new buttons on each call, so that no two segmented buttons share an instance.
 */
const periods = () => ["Day", "Week", "Month"].map((text) => new Button({ text }));
/**
 * Pairs of name and icon, in the order written. The name becomes a tooltip in one example and a
 * visible text in the other.
 */
const VIEWS = Object.entries({ List: "qel-icon://list", Grid: "qel-icon://grid", Map: "qel-icon://map" });

export default {
  Texts: () => [
    new SegmentedButton({ buttons: periods() }),
    new SegmentedButton({ buttons: periods(), enabled: false }),
  ],

  Icons: () => [
    new SegmentedButton({ buttons: VIEWS.map(([tooltip, icon]) => new Button({ tooltip, icon })) }),
    new SegmentedButton({ buttons: VIEWS.map(([text, icon]) => new Button({ text, icon, enabled: text !== "Map" })) }),
  ],

  "Full width": () => new SegmentedButton({ buttons: periods(), width: "100%" }),

  Compact: () => new SegmentedButton({ buttons: periods() }).addStyleClass("qelUiSizeCompact"),
} satisfies GalleryPage;
