import { declareClass, published } from "../../base/classes";
import Icon from "../../core/icon/Icon";
import IconPool from "../../core/icon/IconPool";
import ListItemBase from "../list/items/ListItemBase";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import Text from "../text/Text";
import type ObjectAttribute from "./ObjectAttribute";

const MARKERS = {
  placeholder: { icon: "fridge", styleClass: "qelMObjStatusMarkerInvisible" },
  lock: { icon: "locked", styleClass: "qelMObjStatusMarkerLocked" },
  favorite: { icon: "favorite", styleClass: "" },
  flag: { icon: "flag", styleClass: "" },
};

type Marker = keyof typeof MARKERS;

/** A row that shows an object: its title and a number, and below them its attributes beside its statuses. */
@published
export default class ObjectListItem extends declareClass(ListItemBase, "qel.m.ObjectListItem", {
  library: "qel.m",
  properties: {
    /** The object's name, on two lines at most. */
    title: { type: "string", group: "Misc", defaultValue: null },
    number: { type: "string", group: "Misc", defaultValue: null },
    /** The number's unit, below it. Shown only with a number. */
    numberUnit: { type: "string", group: "Misc", defaultValue: null },
    /** A line above the title. */
    intro: { type: "string", group: "Misc", defaultValue: null },
    /** An icon URI or the address of an image. */
    icon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: null },
    /** Shown in place of `icon` while the row is pressed. Both must be icons, or both images. */
    activeIcon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: null },
    /** Whether an image is asked for in the screen's density. */
    iconDensityAware: { type: "boolean", group: "Misc", defaultValue: true },
    markFavorite: { type: "boolean", group: "Misc", defaultValue: null },
    markFlagged: { type: "boolean", group: "Misc", defaultValue: null },
    /** Whether `markFavorite` and `markFlagged` are shown. */
    showMarkers: { type: "boolean", group: "Misc", defaultValue: null },
    /** Colours the number and its unit. */
    numberState: { type: "qel.ui.core.ValueState", group: "Misc", defaultValue: "None" },
    titleTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    introTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    numberTextDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    /** Shows a lock, whatever `showMarkers` says. */
    markLocked: { type: "boolean", group: "Misc", defaultValue: false },
  },
  aggregations: {
    attributes: { type: "qel.m.ObjectAttribute", multiple: true, singularName: "attribute" },
    firstStatus: { type: "qel.m.ObjectStatus", multiple: false },
    secondStatus: { type: "qel.m.ObjectStatus", multiple: false },
  },
}) {
  private _oTitleText?: Text;
  private _oImageControl?: ImageControl;
  declare private _mMarkers: Partial<Record<Marker, Icon>>;

  override init(): void {
    super.init();
    this._mMarkers = {};
  }

  override exit(): void {
    for (const control of [this._oTitleText, this._oImageControl, ...Object.values(this._mMarkers)]) control?.destroy();
    this._oTitleText = this._oImageControl = undefined;
    this._mMarkers = {};
    super.exit();
  }

  _getTitleText(): Text {
    return (this._oTitleText ??= new Text(`${this.getId()}-titleText`, { maxLines: 2 }).setParent(this, null, true));
  }

  _getVisibleAttributes(): ObjectAttribute[] {
    return this.getAttributes().filter((attribute) => attribute.getVisible() && !attribute._isEmpty());
  }

  _hasBottomContent(): boolean {
    const hasStatus = [this.getFirstStatus(), this.getSecondStatus()].some(
      (one) => one?.getVisible() && !one._isEmpty(),
    );
    return hasStatus || this._hasMarkers() || this._getVisibleAttributes().length > 0;
  }

  // The icon

  _getImageControl(): ImageControl | undefined {
    const settings = { src: this.getIcon(), densityAware: this.getIconDensityAware() };
    this._oImageControl = ImageHelper.getImageControl(`${this.getId()}-img`, this._oImageControl, this, settings);
    return this._oImageControl?.addStyleClass("qelMObjLIcon");
  }

  override _activeHandlingInheritor(): void {
    this._showIcon(this.getActiveIcon());
  }

  override _inactiveHandlingInheritor(): void {
    this._showIcon(this.getIcon());
  }

  private _showIcon(src: string): void {
    const image = this._oImageControl;
    if (src && IconPool.isIconURI(src) === image instanceof Icon) image?.setSrc(src);
  }

  // Markers

  /** @internal */
  _hasMarkers(): boolean {
    return this.getShowMarkers() || this.getMarkLocked();
  }

  /**
   * Returns the marker icons. The first is a placeholder that gives them their height even while none is set.
   * @internal
   */
  _getMarkers(): Icon[] {
    const markers = [this._getPlaceholderIcon()];
    if (this.getMarkLocked()) markers.push(this._getLockIcon());
    if (this.getShowMarkers()) {
      markers.push(this._getFavoriteIcon().setProperty("visible", this.getMarkFavorite(), true));
      markers.push(this._getFlagIcon().setProperty("visible", this.getMarkFlagged(), true));
    }
    return markers;
  }

  _getPlaceholderIcon(): Icon {
    return this._getMarker("placeholder");
  }

  _getLockIcon(): Icon {
    return this._getMarker("lock");
  }

  _getFavoriteIcon(): Icon {
    return this._getMarker("favorite");
  }

  _getFlagIcon(): Icon {
    return this._getMarker("flag");
  }

  private _getMarker(marker: Marker): Icon {
    const { icon, styleClass } = MARKERS[marker];
    return (this._mMarkers[marker] ??= new Icon(`${this.getId()}-${marker}`)
      .setSrc(IconPool.getIconURI(icon))
      .addStyleClass(styleClass)
      .setParent(this, null, true));
  }
}
