/*
 * Shows a tile container in display and edit mode with the same set of tiles. Each scene calls the
 * factory again, so the modes do not share controls.
 */
import Text from "../../../src/m/text/Text";
import CustomTile from "../../../src/m/tile/CustomTile";
import StandardTile from "../../../src/m/tile/StandardTile";
import TileContainer from "../../../src/m/tile/TileContainer";
import { type GalleryPage, screen } from "../scenes";

function createContainer(editable: boolean): TileContainer {
  // Four hand-written tiles cover the kinds, and 26 generated ones, Report 1 to Report 26, bring
  // the total to 30. The "Create" tile alone is marked as not removable, which sets it apart in
  // edit mode.
  const tiles = [
    new StandardTile({
      title: "Open orders",
      icon: "qel-icon://cart",
      number: "28",
      info: "3 overdue",
      infoState: "Error",
    }),
    new StandardTile({ title: "New leave request", type: "Create", info: "12 days left", removable: false }),
    new StandardTile({
      title: "Revenue",
      type: "Monitor",
      icon: "qel-icon://bar-chart",
      number: "148,200",
      numberUnit: "EUR",
    }),
    new CustomTile({ content: new Text({ text: "Any control" }).addStyleClass("gallerySwatch") }),
    ...Array.from(
      { length: 26 },
      (_, i) => new StandardTile({ title: `Report ${i + 1}`, icon: "qel-icon://documents" }),
    ),
  ];
  // Adding is allowed in both modes; only editable differs.
  return new TileContainer({ tiles, editable, allowAdd: true });
}

export default {
  Tiles: screen(() => createContainer(false)),
  "Edit mode": screen(() => createContainer(true)),
} satisfies GalleryPage;
