/*
 * Shows splitters with resizable and fixed areas, nested ones, and a splitter holding two nested
 * fixed-and-flexible layouts. Coloured placeholders fill the areas, and their layout data tells
 * the splitter how to size them.
 */
import FixFlex from "../../../src/layout/fixFlex/FixFlex";
import Splitter from "../../../src/layout/splitter/Splitter";
import SplitterLayoutData from "../../../src/layout/splitter/SplitterLayoutData";
import type { GalleryPage } from "../scenes";
import { swatch } from "../swatches";

/**
 * The size is caption and layout setting at once, so an area labelled "30%" is the one set to 30%.
 * Passing false as second argument makes it fixed, and minSize stays 40 either way.
 */
const area = (size: string, resizable = true) => swatch(size, new SplitterLayoutData({ size, resizable, minSize: 40 }));

export default {
  // Combines a pixel size, an automatic size and a percentage in one splitter.
  Splitter: () => new Splitter({ height: "6rem", contentAreas: [area("80px"), area("auto"), area("30%")] }),

  "Nested, with a fixed area": () =>
    new Splitter({
      height: "10rem",
      contentAreas: [
        area("80px", false),
        area("auto"),
        new Splitter({
          orientation: "Vertical",
          layoutData: new SplitterLayoutData(),
          contentAreas: [area("100px"), area("auto")],
        }),
      ],
    }),

  "Fixed and flexible": () =>
    new Splitter({
      height: "10rem",
      contentAreas: new FixFlex({
        fixContent: swatch("Fixed above"),
        flexContent: new FixFlex({
          vertical: false,
          fixFirst: false,
          fixContentSize: "6rem",
          fixContent: swatch("Fixed at the end"),
          flexContent: swatch("Flexible"),
        }),
      }),
    }),
} satisfies GalleryPage;
