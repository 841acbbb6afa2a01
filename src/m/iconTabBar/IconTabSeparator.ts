import { declareClass, published } from "../../base/classes";
import type Control from "../../core/Control";
import Element from "../../core/Element";
import Item from "../../core/items/Item";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";

/** A line or an icon between two tabs. */
@published
export default class IconTabSeparator extends declareClass(Element, "qel.m.IconTabSeparator", {
  library: "qel.m",
  interfaces: ["qel.m.IconTab"],
  properties: {
    /** An icon URI or the address of an image. Without it the separator is a line. */
    icon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: "" },
    /** Whether an image is asked for in the screen's density. */
    iconDensityAware: { type: "boolean", group: "Appearance", defaultValue: true },
  },
}) {
  private _oImageControl?: ImageControl;

  override exit(): void {
    this._oImageControl?.destroy();
    this._oImageControl = undefined;
    Item.prototype.exit.call(this);
  }

  _getImageControl(classes: readonly string[], parent: Control): ImageControl | undefined {
    const id = `${this.getId()}-icon`;
    const settings = { src: this.getIcon(), densityAware: this.getIconDensityAware() };
    this._oImageControl = ImageHelper.getImageControl(id, this._oImageControl, parent, settings, classes);
    return this._oImageControl;
  }
}
