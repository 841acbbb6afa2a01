/*
 * Shows how flex boxes justify, align, grow and nest, and a bar that lays out its content in the
 * same way. Coloured boxes stand in for real content where only the layout matters.
 */
import Bar from "../../../src/m/bar/Bar";
import Button from "../../../src/m/button/Button";
import FlexItemData from "../../../src/m/flexBox/FlexItemData";
import HBox from "../../../src/m/flexBox/HBox";
import VBox from "../../../src/m/flexBox/VBox";
import type { GalleryPage } from "../scenes";
import { swatch } from "../swatches";

/**
 * The line break makes the second box taller than its neighbours, without which the vertical
 * alignments would look alike.
 */
const three = () => [swatch("One"), swatch("Two,\ntaller"), swatch("Three")];
const growing = (growFactor: number) => new FlexItemData({ growFactor });

export default {
  "Justified and aligned": () => [
    new HBox({ items: three() }),
    new HBox({ items: three(), justifyContent: "SpaceBetween", alignItems: "Center" }),
    new HBox({ items: three(), direction: "RowReverse", alignItems: "End" }),
  ],

  // Spare room is shared by factor: of 300 pixels left over, "Once" would take 100 and "Twice"
  // 200.
  Growing: () => new HBox({ items: [swatch("Fixed"), swatch("Once", growing(1)), swatch("Twice", growing(2))] }),

  "Nested, as a list": () =>
    new HBox({
      renderType: "List",
      items: [swatch("Aside"), new VBox({ layoutData: growing(1), items: [swatch("Above"), swatch("Below")] })],
    }),

  "In a bar": () =>
    new Bar({
      enableFlexBox: true,
      contentLeft: new Button({ text: "Back" }),
      contentMiddle: [new Button({ text: "Day" }), new Button({ text: "Week" })],
      contentRight: new Button({ text: "Done", type: "Emphasized" }),
    }),
} satisfies GalleryPage;
