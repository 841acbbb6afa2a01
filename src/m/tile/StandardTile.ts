import { declareClass, published } from "../../base/classes";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import Tile from "./Tile";

/** A tile with an icon, a key figure, a title and a line of information. */
@published
export default class StandardTile extends declareClass(Tile, "qel.m.StandardTile", {
  library: "qel.m",
  properties: {
    title: { type: "string", group: "Misc" },
    /** A short line at the bottom. */
    info: { type: "string", group: "Misc" },
    infoState: { type: "qel.ui.core.ValueState", group: "Misc", defaultValue: "None" },
    /** An icon or an image. A tile of the type Create shows a plus unless it has one. */
    icon: { type: "qel.ui.core.URI", group: "Misc" },
    number: { type: "string", group: "Misc" },
    /** Stands below the number. */
    numberUnit: { type: "string", group: "Misc" },
    type: { type: "qel.m.StandardTileType", group: "Misc", defaultValue: "None" },
  },
}) {
  private _oImageControl?: ImageControl;

  override exit(): void {
    this._oImageControl?.destroy();
    this._oImageControl = undefined;
  }

  _getImage(): ImageControl | undefined {
    const src = this.getIcon() || (this.getType() === "Create" ? "qel-icon://add" : "");
    if (!src) return undefined;
    const id = `${this.getId()}-img`;
    this._oImageControl = ImageHelper.getImageControl(id, this._oImageControl, this, { src }, ["qelMStdTileIcon"]);
    return this._oImageControl;
  }
}
