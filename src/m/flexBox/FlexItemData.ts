import { declareClass, isA, type Optional, published } from "../../base/classes";
import LayoutData from "../../core/items/LayoutData";
import { FlexAlignSelf } from "../enums";
import { cssValue, enclosingBox } from "./boxes";
import FlexBoxStylingHelper from "./FlexBoxStylingHelper";

/** How one item of a flex box is placed. Changes of `alignSelf`, `order` and `growFactor` show at once. */
@published
export default class FlexItemData extends declareClass(LayoutData, "qel.m.FlexItemData", {
  library: "qel.m",
  properties: {
    /** The item's alignment across the box's direction; Auto follows the box. */
    alignSelf: { type: "qel.m.FlexAlignSelf", group: "Misc", defaultValue: FlexAlignSelf.Auto },
    /** Items are shown in ascending order, whatever their place in `items`. */
    order: { type: "int", group: "Misc", defaultValue: 0 },
    /** The item's share of the free space. */
    growFactor: { type: "float", group: "Misc", defaultValue: 0 },
    /** The item's share of the missing space. */
    shrinkFactor: { type: "float", group: "Misc", defaultValue: 1 },
    /** Classes for the item's wrapper. Prefer style classes on the item itself. */
    styleClass: { type: "string", group: "Misc", defaultValue: "", deprecated: true },
  },
}) {
  override setAlignSelf(alignment: Optional<FlexAlignSelf>): this {
    super.setAlignSelf(alignment);
    return this._restyle("align-self", cssValue(this.getAlignSelf()));
  }

  override setOrder(order: Optional<number>): this {
    super.setOrder(order);
    return this._restyle("order", this.getOrder());
  }

  override setGrowFactor(factor: Optional<number>): this {
    super.setGrowFactor(factor);
    return this._restyle("flex-grow", this.getGrowFactor());
  }

  /** Sets the shrink factor, which takes effect when the box is next rendered. */
  override setShrinkFactor(factor: Optional<number>): this {
    return this.setProperty("shrinkFactor", factor, true);
  }

  private _restyle(property: string, value: string | number): this {
    FlexBoxStylingHelper.setStyle(null, this._itemNode(), property, value);
    return this;
  }

  /** Returns the item's node: the wrapper, which has this object's id, or for a nested box its root or its `li`. */
  private _itemNode(): HTMLElement | null | undefined {
    const item = this.getParent();
    if (!isA(item, "qel.m.FlexBox") || !enclosingBox(item)) return this.getDomRef();
    return item.getDomRef()?.closest<HTMLElement>(".qelMFlexItem");
  }
}
