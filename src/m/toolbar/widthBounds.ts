import type Control from "../../core/Control";
import type ToolbarLayoutData from "./ToolbarLayoutData";

/** Keeps the minimum and maximum width of an item's layout data on its node, also when the item renders on its own. */
export class WidthBounds {
  /** The bounds that the item's own renderer has written. */
  private _oOwnBounds?: Pick<CSSStyleDeclaration, "minWidth" | "maxWidth">;

  constructor(
    private readonly _oItem: Control,
    private readonly _oLayoutData: ToolbarLayoutData,
  ) {
    _oItem.addDelegate(this);
    this.apply();
  }

  onAfterRendering(): void {
    this._oOwnBounds = undefined;
    this.apply();
  }

  apply(): void {
    const style = this._oItem.getDomRef()?.style;
    if (!style) return;
    this._oOwnBounds ??= { minWidth: style.minWidth, maxWidth: style.maxWidth };
    style.minWidth = this._oLayoutData.getMinWidth() || this._oOwnBounds.minWidth;
    style.maxWidth = this._oLayoutData.getMaxWidth() || this._oOwnBounds.maxWidth;
  }

  release(): void {
    this._oItem.removeDelegate(this);
    if (this._oOwnBounds) this._oItem.$().css(this._oOwnBounds);
  }
}
