/*
 * Shows switches as pairs of on and off, in several types and sizes.
 */
import Switch from "../../../src/m/switch/Switch";
import type { GalleryPage } from "../scenes";

/**
 * The settings apply to both switches and are spread last, so a state given there would override
 * the pair's own.
 */
const pair = (settings = {}) => [true, false].map((state) => new Switch({ state, ...settings }));

export default {
  States: () => [...pair(), ...pair({ enabled: false })],
  "Custom texts": () => pair({ customTextOn: "Yes", customTextOff: "No" }),
  "Accept and reject": () => pair({ type: "AcceptReject", tooltip: "Approval" }),
  Compact: () => pair().map((control) => control.addStyleClass("qelUiSizeCompact")),
} satisfies GalleryPage;
