/*
 * Shows sliders enabled and disabled, without the progress part, with a step of 2 up to 10, and in
 * compact size.
 */
import Slider from "../../../src/m/slider/Slider";
import type { GalleryPage } from "../scenes";

export default {
  States: () => [new Slider({ value: 40 }), new Slider({ value: 70, enabled: false })],
  "Without progress": () => new Slider({ value: 4, max: 10, step: 2, progress: false, width: "12rem" }),
  Compact: () => new Slider({ value: 100 }).addStyleClass("qelUiSizeCompact"),
} satisfies GalleryPage;
