import { declareClass, published } from "../../base/classes";
import Button from "../button/Button";

/** A button that shows only its icon in an overflow toolbar, and its text as well in the toolbar's sheet. */
@published
export default class OverflowToolbarButton extends declareClass(Button, "qel.m.OverflowToolbarButton", {
  library: "qel.m",
  renderer: "qel.m.ButtonRenderer",
}) {
  /** Set by the sheet while it holds the button. */
  declare _bInOverflow?: true;

  override _getText(): string {
    return this._isIconOnly() ? "" : super._getText();
  }

  /** Returns the tooltip, or else the text while only the icon is shown. */
  override getTooltip_AsString(): string | undefined {
    return super.getTooltip_AsString() || (this._isIconOnly() && this.getText()) || undefined;
  }

  private _isIconOnly(): boolean {
    return !this._bInOverflow && this.getIcon() !== "";
  }
}
