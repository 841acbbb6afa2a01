/*
 * Shows busy indicators and progress bars in their variants. The first progress scene is generated
 * from a table of states and percentages, the others spell out their settings.
 */
import BusyIndicator from "../../../src/m/busyIndicator/BusyIndicator";
import ProgressIndicator from "../../../src/m/progressIndicator/ProgressIndicator";
import { picture } from "../pictures";
import type { GalleryPage } from "../scenes";

/**
 * The const assertion keeps each entry a pair of a literal state and a number. Without it both
 * would widen to string | number and no longer fit the settings below.
 */
const STATES = [
  ["None", 30],
  ["Success", 100],
  ["Warning", 65],
  ["Error", 8],
] as const;

export default {
  // The canvas example sets the private field _bUseSvg on the finished instance. Object.assign
  // returns that same instance, so it can stand directly in the array.
  Busy: () => [
    new BusyIndicator({ tooltip: "Working" }),
    new BusyIndicator({ tooltip: "Working", size: "3rem", design: "dark" }),
    new BusyIndicator({ text: "Saving" }),
    Object.assign(new BusyIndicator({ text: "On a canvas" }), { _bUseSvg: false }),
    new BusyIndicator({ text: "Own picture", customIcon: picture(), customIconRotationSpeed: 3000 }),
  ],

  // One pair fills four settings: ["Warning", 65] gives the value 65, the display text "65 %" and
  // the tooltip "Warning".
  Progress: () =>
    STATES.map(
      ([state, percentValue]) =>
        new ProgressIndicator({ state, percentValue, displayValue: `${percentValue} %`, tooltip: state }),
    ),

  "Disabled, slim, long text": () => [
    new ProgressIndicator({ enabled: false, percentValue: 70, displayValue: "7 of 10", tooltip: "Files" }),
    new ProgressIndicator({ height: "0.5rem", percentValue: 45, showValue: false, tooltip: "Upload" }),
    new ProgressIndicator({
      width: "12rem",
      percentValue: 50,
      displayValue: "Half of all the files",
      tooltip: "Files",
    }),
  ],
} satisfies GalleryPage;
