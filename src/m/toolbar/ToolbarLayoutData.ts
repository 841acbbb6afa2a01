/*
 * Keeps the width limits of a toolbar item in step with its layout data. `setParent` ties the data
 * to its item through a `WidthBounds`, `invalidate` applies changed settings to it, and `exit`
 * releases it.
 */
import { declareClass, published } from "../../base/classes";
import type { Linked, MaybeParent } from "../../base/ManagedObject";
import Control from "../../core/Control";
import LayoutData from "../../core/items/LayoutData";
import ToolbarSpacer from "./ToolbarSpacer";
import { WidthBounds } from "./widthBounds";

/** How an item of a toolbar behaves when the toolbar is too narrow. */
@published
export default class ToolbarLayoutData extends declareClass(LayoutData, "qel.m.ToolbarLayoutData", {
  library: "qel.m",
  properties: {
    /** Whether the item may shrink. One with a fixed width never does. */
    shrinkable: { type: "boolean", group: "Behavior", defaultValue: false },
    minWidth: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    maxWidth: { type: "qel.ui.core.CSSSize", group: "Dimension" },
  },
}) {
  declare private _oBounds?: WidthBounds;

  override setParent<To extends MaybeParent>(
    parent: To,
    aggregation?: string | null,
    suppress?: boolean,
  ): Linked<this, To> {
    const result = super.setParent(parent, aggregation, suppress);
    // The former item's bounds go before new ones are made, so there is at most one. A spacer, or
    // no parent, gets none.
    this._oBounds?.release();
    const isItem = parent instanceof Control && !(parent instanceof ToolbarSpacer);
    this._oBounds = isItem ? new WidthBounds(parent, this) : undefined;
    return result;
  }

  override invalidate(): void {
    // Settings can change while there is no item yet, and then there is nothing to apply them to.
    this._oBounds?.apply();
    super.invalidate();
  }

  override exit(): void {
    this._oBounds?.release();
    this._oBounds = undefined;
  }
}
