import { declareClass, type Optional, published } from "../../base/classes";
import type Event from "../../base/Event";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import { log } from "../../kit/log";
import { support } from "../../kit/support";
import { FlexAlignItems, FlexDirection, FlexJustifyContent, FlexRendertype } from "../enums";
import { axisOf, cssValue, displayValue, enclosingBox, intendedAxis, isShare, itemDataOf } from "./boxes";
import FlexBoxStylingHelper from "./FlexBoxStylingHelper";

const FIT_CONTAINER_HINT =
  "FlexBox fitContainer set to true. Remember, if the FlexBox is inserted into a Page, the property " +
  "'enableScrolling' of the Page needs to be set to 'false' for the FlexBox to fit the entire viewport.";

/** Lays its items out in one row or column. An item's `FlexItemData` says how it grows, shrinks and is aligned. */
@published
export default class FlexBox extends declareClass(Control, "qel.m.FlexBox", {
  library: "qel.m",
  properties: {
    height: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    /** Whether the box stands in a line of text rather than as a block. */
    displayInline: { type: "boolean", group: "Appearance", defaultValue: false },
    direction: { type: "qel.m.FlexDirection", group: "Appearance", defaultValue: FlexDirection.Row },
    /** Makes an outermost box fill its container, whatever its `width` and `height`. */
    fitContainer: { type: "boolean", group: "Appearance", defaultValue: false },
    renderType: { type: "qel.m.FlexRendertype", group: "Misc", defaultValue: FlexRendertype.Div },
    /** How the items are spread along the direction. */
    justifyContent: { type: "qel.m.FlexJustifyContent", group: "Appearance", defaultValue: FlexJustifyContent.Start },
    /** How the items are aligned across it. */
    alignItems: { type: "qel.m.FlexAlignItems", group: "Appearance", defaultValue: FlexAlignItems.Stretch },
  },
  defaultAggregation: "items",
  aggregations: {
    items: { type: "qel.ui.core.Control", multiple: true, singularName: "item" },
  },
}) {
  declare private _aWatchedItems?: Control[];

  override init(): void {
    const axis = intendedAxis(this);
    if (!axis || axis === axisOf(this.getDirection())) return;
    this.setDirection(axis === "horizontal" ? FlexDirection.Row : FlexDirection.Column);
  }

  override onBeforeRendering(): void {
    this._watchItems(this.getItems());
  }

  override onAfterRendering(): void {
    if (!support.useFlexBoxPolyfill) return;
    this.sanitizeChildren(this);
    this.renderFlexBoxPolyFill();
  }

  override exit(): void {
    this._watchItems([]);
  }

  override setDisplayInline(inline: Optional<boolean>): this {
    super.setDisplayInline(inline);
    return this._restyle("display", displayValue(this));
  }

  override setDirection(direction: Optional<FlexDirection>): this {
    super.setDirection(direction);
    return this._restyle("flex-direction", this.getDirection());
  }

  override setJustifyContent(justification: Optional<FlexJustifyContent>): this {
    super.setJustifyContent(justification);
    return this._restyle("justify-content", this.getJustifyContent());
  }

  override setAlignItems(alignment: Optional<FlexAlignItems>): this {
    super.setAlignItems(alignment);
    return this._restyle("align-items", this.getAlignItems());
  }

  override setFitContainer(fit: Optional<boolean>): this {
    if (fit === true && !enclosingBox(this)) {
      log.info(FIT_CONTAINER_HINT);
      this.$().css({ width: "auto", height: "100%" });
    }
    return super.setFitContainer(fit);
  }

  override invalidate(origin?: ManagedObject): void {
    const list = this._enclosingList();
    if (list) list.invalidate(this);
    else super.invalidate(origin);
  }

  override rerender(): void {
    const list = this._enclosingList();
    if (list) list.rerender();
    else super.rerender();
  }

  /** Gives the items of a box, and of the boxes in it, their natural widths back. */
  sanitizeChildren(box: FlexBox): void {
    for (const item of box.getItems().filter((candidate) => candidate.getVisible())) {
      if (item instanceof FlexBox) {
        item.$().css("width", "auto");
        this.sanitizeChildren(item);
      } else {
        item.$().parent().css("width", "auto");
      }
    }
  }

  /** Hands the rendered box to the script that stands in for flexible boxes. */
  renderFlexBoxPolyFill(): void {
    const hints = this.getItems().flatMap((item) => (item.getVisible() && itemDataOf(item)) || []);
    if (this.getFitContainer()) this.setFitContainer(true);

    FlexBoxStylingHelper.applyFlexBoxPolyfill(this.getId(), {
      direction: this.getDirection(),
      alignItems: this.getAlignItems(),
      justifyContent: this.getJustifyContent(),
      flexMatrix: hints.length > 0 ? hints.map((data) => data.getGrowFactor()) : null,
      ordinalMatrix: hints.length > 0 ? hints.map((data) => data.getOrder()) : null,
    });
  }

  /**
   * Returns the parent box if that is rendered as a list. This box then writes an `li` around its root, and so cannot
   * be rendered on its own.
   * @internal
   */
  _enclosingList(): FlexBox | undefined {
    const outer = enclosingBox(this);
    return outer?.getRenderType() === FlexRendertype.List ? outer : undefined;
  }

  private _restyle(property: string, value: string): this {
    FlexBoxStylingHelper.setStyle(null, this.getDomRef(), property, cssValue(value));
    return this;
  }

  /** Renders the box again when one of the items is shown, hidden or gets another share, since the wrappers depend on that. */
  private _watchItems(items: Control[]): void {
    for (const item of this._aWatchedItems ?? []) item.detachEvent("_change", this._onItemChange, this);
    for (const item of items) item.attachEvent("_change", this._onItemChange, this);
    this._aWatchedItems = items;
  }

  private _onItemChange(event: Event<{ name: string; oldValue: unknown; newValue: unknown }, Control>): void {
    const { name, oldValue, newValue } = event.getParameters();
    const isRow = axisOf(this.getDirection()) === "horizontal";
    const hasNewShare = isRow && name === "width" && (isShare(oldValue) || isShare(newValue));
    if ((name === "visible" || hasNewShare) && event.getSource().getParent() === this) this.invalidate();
  }
}
