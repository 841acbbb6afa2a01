import { declareClass, published } from "../../../base/classes";
import Icon from "../../../core/icon/Icon";
import IconPool from "../../../core/icon/IconPool";
import Image from "../../image/Image";
import ListItemBase from "./ListItemBase";

/** The everyday row: an icon or image, a title with a description below it, and a short info text at the end. */
@published
export default class StandardListItem extends declareClass(ListItemBase, "qel.m.StandardListItem", {
  library: "qel.m",
  properties: {
    title: { type: "string", group: "Misc", defaultValue: null },
    /** A second line, shown only below a title. */
    description: { type: "string", group: "Misc", defaultValue: null },
    /** An icon URI or the address of an image. */
    icon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: null },
    /** Whether the icon is a small one inside the row, or else a thumbnail of the row's full height. */
    iconInset: { type: "boolean", group: "Appearance", defaultValue: true },
    /** Whether an image is asked for in the screen's density. */
    iconDensityAware: { type: "boolean", group: "Misc", defaultValue: true },
    /** The icon shown in place of `icon` while the row is pressed. */
    activeIcon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: null },
    info: { type: "string", group: "Misc", defaultValue: null },
    /** Colours the info text. */
    infoState: { type: "qel.ui.core.ValueState", group: "Misc", defaultValue: "None" },
    /** Whether a row without description has one line. Switch it off for even rows where only some have one. */
    adaptTitleSize: { type: "boolean", group: "Appearance", defaultValue: true },
    titleTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    infoTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
}) {
  private _image?: Icon | Image;
  private _sImageClass?: string;

  override exit(): void {
    this._image?.destroy();
    this._image = undefined;
    super.exit();
  }

  /** Returns the control that shows `src`. It is reused until the source changes from an icon to an image or back. */
  _getImage(id: string, styleClass: string, src: string, densityAware: boolean): Icon | Image {
    const isIcon = IconPool.isIconURI(src);
    if (!this._image || isIcon !== this._image instanceof Icon) {
      this._image?.destroy();
      this._image = (isIcon ? new Icon(id) : new Image(id)).setParent(this, null, true);
    }

    const image = this._image;
    const wanted = isIcon ? `${styleClass}Icon` : styleClass;
    if (this._sImageClass && this._sImageClass !== wanted) image.removeStyleClass(this._sImageClass);
    this._sImageClass = wanted;
    if (image instanceof Icon) return image.setSrc(src).addStyleClass(wanted);
    return image.setDensityAware(densityAware).setSrc(src).addStyleClass(wanted);
  }

  override _activeHandlingInheritor(): void {
    this._showIcon(this.getActiveIcon());
  }

  override _inactiveHandlingInheritor(): void {
    this._showIcon(this.getIcon());
  }

  private _showIcon(src: string): void {
    if (this._image instanceof Icon) this._image.$().toggleClass("qelMSLIIconActive", Boolean(this._active));
    if (src) this._image?.setSrc(src);
  }
}
