import { declareClass, isA, published } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import type Control from "../../core/Control";
import Item from "../../core/items/Item";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import type IconTabHeader from "./IconTabHeader";

/** Changing one of these properties may select another filter, and so concerns the bar's content too. */
const SELECTION_PROPERTIES = new Set(["key", "visible"]);

/** A tab of an icon tab bar. It brings content of its own, or stands for one view of the bar's content. */
@published
export default class IconTabFilter extends declareClass(Item, "qel.m.IconTabFilter", {
  library: "qel.m",
  interfaces: ["qel.m.IconTab"],
  properties: {
    count: { type: "string", group: "Data", defaultValue: "" },
    /** Shows a large count with the text in place of the icon, for a tab that stands for all entries. */
    showAll: { type: "boolean", group: "Misc", defaultValue: false },
    /** An icon URI or the address of an image. */
    icon: { type: "qel.ui.core.URI", group: "Misc", defaultValue: "" },
    iconColor: { type: "qel.ui.core.IconColor", group: "Appearance", defaultValue: "Default" },
    /** Whether an image is asked for in the screen's density. */
    iconDensityAware: { type: "boolean", group: "Appearance", defaultValue: true },
    visible: { type: "boolean", group: "Behavior", defaultValue: true },
    /** Whether count and text stand beside the icon, or the text below it. */
    design: { type: "qel.m.IconTabFilterDesign", group: "Appearance", defaultValue: "Vertical" },
  },
  defaultAggregation: "content",
  aggregations: {
    /** Shown in place of the bar's content while the filter is selected. */
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
  },
}) {
  private _oImageControl?: ImageControl;

  override exit(): void {
    this._oImageControl?.destroy();
    this._oImageControl = undefined;
  }

  /**
   * Sets a property. Most changes, such as a count or a text, render only the tabs again and not the content below
   * them.
   */
  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    const header = this._getHeader();
    if (!header || suppressInvalidate || SELECTION_PROPERTIES.has(name)) {
      return super.setProperty(name, value, suppressInvalidate);
    }
    const before = this.getProperty(name);
    super.setProperty(name, value, true);
    if (this.getProperty(name) !== before && !this.isInvalidateSuppressed()) header._invalidateTabs();
    return this;
  }

  /** Asks for a rendering, unless the change lies in content that is not on display. */
  override invalidate(origin?: ManagedObject): void {
    const header = this._getHeader();
    const isHiddenContent = header && header.oSelectedItem !== this && origin?.sParentAggregationName === "content";
    if (!isHiddenContent) super.invalidate(origin);
  }

  private _getHeader(): IconTabHeader | undefined {
    const parent = this.getParent();
    return isA(parent, "qel.m.IconTabHeader") ? parent : undefined;
  }

  /** Returns what identifies the filter in `selectedKey`: its key, or else its id. */
  _getNonEmptyKey(): string {
    return this.getKey() || this.getId();
  }

  /** @internal */
  _hasContent(): boolean {
    return this._peekAggregation("content").length > 0;
  }

  /** Returns the control that shows the icon, or nothing if the filter has none. */
  _getImageControl(
    classesToAdd: readonly string[],
    parent: Control,
    classesToRemove?: readonly string[],
  ): ImageControl | undefined {
    if (!this.getIcon()) return undefined;
    this._oImageControl = ImageHelper.getImageControl(
      `${this.getId()}-icon`,
      this._oImageControl,
      parent,
      { src: this.getIcon(), densityAware: this.getIconDensityAware() },
      classesToAdd,
      classesToRemove,
    );
    return this._oImageControl;
  }
}
