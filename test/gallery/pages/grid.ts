/*
 * Supplies gallery scenes for two layouts, a grid and a responsive flow. Each scene is a function
 * that builds a fresh control tree when it is called, so loading the module constructs no control.
 * Spans, indents, breaks and weights are not set on the layout: they travel with the single
 * swatch, as the layout data passed after its label.
 */
import ResponsiveFlowLayout from "../../../src/layout/flow/ResponsiveFlowLayout";
import ResponsiveFlowLayoutData from "../../../src/layout/flow/ResponsiveFlowLayoutData";
import Grid from "../../../src/layout/grid/Grid";
import GridData from "../../../src/layout/grid/GridData";
import type { GalleryPage } from "../scenes";
import { swatch } from "../swatches";

/**
 * Labels count from one while the index starts at zero, so numbered(4) yields "Cell 1" to "Cell
 * 4".
 */
const numbered = (count: number) => Array.from({ length: count }, (_, index) => swatch(`Cell ${index + 1}`));

export default {
  Grid: () => new Grid({ content: numbered(4) }),

  "Spans, indents and moves": () =>
    new Grid({
      hSpacing: 0.5,
      vSpacing: 0.5,
      content: [
        swatch("First, moved", new GridData({ span: "L4 M4 S6", moveForward: "L8 M8 S6" })),
        swatch("Second, moved", new GridData({ span: "L8 M8 S6", moveBackwards: "L4 M4 S6" })),
        swatch("Indented", new GridData({ span: "L6 M6 S8", indent: "L2 M2 S2", linebreak: true })),
        swatch("Not on phones", new GridData({ span: "L4 M4", visibleS: false })),
      ],
    }),

  "Centred, by its own width": () =>
    new Grid({ width: "70%", position: "Center", containerQuery: true, content: numbered(2) }),

  Flow: () => new ResponsiveFlowLayout({ content: numbered(5) }),

  "Flow with weights, a break and a group": () =>
    new ResponsiveFlowLayout({
      content: [
        swatch("Street", new ResponsiveFlowLayoutData({ weight: 3, minWidth: 280 })),
        swatch("Number"),
        swatch("Town", new ResponsiveFlowLayoutData({ linebreak: true, weight: 3 })),
        swatch("Code", new ResponsiveFlowLayoutData({ linebreakable: false, minWidth: 80 })),
      ],
    }),
} satisfies GalleryPage;
