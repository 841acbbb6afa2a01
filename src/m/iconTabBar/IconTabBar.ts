import { declareClass, type Optional, published, typed } from "../../base/classes";
import { cloneForwardedChildren } from "../../base/managed/forwardedClone";
import { withSuppression } from "../../base/managed/tree";
import type ManagedObject from "../../base/ManagedObject";
import type { CloneOptions, LocalIds, PropertyBindingInfo, Reference } from "../../base/ManagedObject";
import Control from "../../core/Control";
import { renderControlsInto } from "../../core/rendering/inPlace";
import { ShownEntry } from "../shared/shownEntry";
import type IconTabFilter from "./IconTabFilter";
import IconTabHeader from "./IconTabHeader";
import { type IconTab, markSelected, unmarkSelected } from "./tabs";

type Child = Optional<ManagedObject>;

/** A strip of tabs above a content area, which shows the selected tab's content or else the bar's own. */
@published
export default class IconTabBar extends declareClass(Control, "qel.m.IconTabBar", {
  library: "qel.m",
  interfaces: ["qel.m.ObjectHeaderContainer"],
  properties: {
    /** @deprecated Has no effect. */
    showSelection: { type: "boolean", group: "Misc", defaultValue: true, deprecated: true },
    /** Whether a tap on the selected tab collapses and expands the content. */
    expandable: { type: "boolean", group: "Misc", defaultValue: true },
    expanded: { type: "boolean", group: "Misc", defaultValue: true },
    /** The key of the selected filter; its id if it has no key. */
    selectedKey: { type: "string", group: "Data", defaultValue: null },
    /** Shows the tabs' texts in capitals. */
    upperCase: { type: "boolean", group: "Appearance", defaultValue: false },
    /** Makes the bar fill its container, which needs a height of its own. */
    stretchContentHeight: { type: "boolean", group: "Appearance", defaultValue: false },
    applyContentPadding: { type: "boolean", group: "Appearance", defaultValue: true },
    backgroundDesign: { type: "qel.m.BackgroundDesign", group: "Appearance", defaultValue: "Solid" },
  },
  aggregations: {
    /** The filters and separators. The bar hands them to its header, which is their parent. */
    items: { type: typed<IconTab>("qel.m.IconTab"), multiple: true, singularName: "item" },
    /** Shown for filters without content of their own. */
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
    _header: { type: "qel.m.IconTabHeader", multiple: false, visibility: "hidden" },
  },
  events: {
    /** The user has chosen a filter, possibly the selected one. The last two parameters are older names. */
    select: {
      parameters: {
        item: { type: "qel.m.IconTabFilter" },
        key: { type: "string" },
        selectedItem: { type: "qel.m.IconTabFilter" },
        selectedKey: { type: "string" },
      },
    },
    /** A selection has expanded or collapsed the content. */
    expand: { parameters: { expand: { type: "boolean" }, collapse: { type: "boolean" } } },
  },
}) {
  /** Set by a parent that renders the header in a place of its own. */
  _bHideHeader?: boolean;
  /** The filter whose content was rendered last, or the bar itself. */
  private _oShownOwner?: IconTabFilter | IconTabBar;
  declare private _oHeader: IconTabHeader;
  declare private _oShownEntry: ShownEntry;

  override init(): void {
    this._oHeader = new IconTabHeader(`${this.getId()}--header`);
    this.setAggregation("_header", this._oHeader, true);
    this._oShownEntry = new ShownEntry(this, "items");
  }

  _getIconTabHeader(): IconTabHeader {
    return this._oHeader;
  }

  override invalidate(origin?: ManagedObject): void {
    super.invalidate(origin);
    if (this._bHideHeader) this.getParent()?.invalidate(this);
  }

  override onBeforeRendering(): void {
    this._oShownOwner = undefined;
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    return cloneForwardedChildren(this, super.clone(idSuffix, localIds, options), ["items"], localIds, options);
  }

  // Selection and content

  /** Returns the key of the selected filter, also when the bar has selected that filter by itself. */
  override getSelectedKey(): string {
    return this._oHeader.getSelectedKey();
  }

  /** Selects a tab without an event. A collapsed bar expands, unless the key comes from a model. */
  override setSelectedKey(key: Optional<string>): this {
    const isFromModel = this.getBindingInfo<PropertyBindingInfo>("selectedKey")?.skipModelUpdate;
    if (isFromModel && !this.getExpanded()) this._oHeader.setProperty("selectedKey", key);
    else this._oHeader.setSelectedKey(key);
    return this.setProperty("selectedKey", key, true);
  }

  /** Makes the bound tabs anew. The selected one is found by its key or, without one, by its entry. */
  updateItems(): void {
    const filter = this._oShownEntry.update(this._oHeader.oSelectedItem);
    if (filter && !filter.getKey()) this._oHeader._storeSelection(filter);
  }

  private _getContentOwner(): IconTabFilter | IconTabBar {
    const selected = this._oHeader.oSelectedItem;
    return selected?._hasContent() ? selected : this;
  }

  /**
   * Returns the content for the selected filter, and notes that it is the one on display.
   * @internal
   */
  _takeSelectedContent(): Control[] {
    this._oShownOwner = this._getContentOwner();
    return this._oShownOwner.getContent();
  }

  /**
   * Renders the content for the selection, unless it is on display already or waits for the bar to expand.
   * @internal
   */
  _followSelection(): void {
    const isCurrent = this._oShownOwner === this._getContentOwner();
    if (!isCurrent && this.getExpanded()) this._rerenderContent(this._takeSelectedContent());
  }

  _rerenderContent(controls: readonly Control[]): void {
    const area = this.getDomRef("content");
    if (area) renderControlsInto(area, controls);
  }

  /** Expands or collapses in place, so that the content keeps its state. */
  _toggleExpandCollapse(expand = !this.getExpanded()): this {
    this.$("containerContent").toggleClass("qelMITBContentClosed", !expand);
    this.$("content").css("display", expand ? "" : "none");

    const selected = this._oHeader.oSelectedItem;
    if (selected && expand) {
      markSelected(selected);
      selected.$().attr("aria-expanded", "true");
    } else if (selected) {
      unmarkSelected(selected);
    }
    this.setProperty("expanded", expand, true);
    this._followSelection();
    return this.fireExpand({ expand, collapse: !expand });
  }

  // The items go to the header. Their binding stays here, and works through these operations.

  override getAggregation<Content extends unknown[] = ManagedObject[]>(
    name: string,
    fallback: NoInfer<Content>,
  ): Content;
  override getAggregation<Content = ManagedObject>(name: string, fallback?: Content | null): Content | null;
  override getAggregation(name: string, fallback?: unknown): unknown {
    return name === "items" ? this._oHeader.getAggregation(name, fallback) : super.getAggregation(name, fallback);
  }

  override indexOfAggregation(name: string, child: Child): number {
    return name === "items" ? this._oHeader.indexOfAggregation(name, child) : super.indexOfAggregation(name, child);
  }

  override addAggregation(name: string, child: Child, suppress?: boolean): this {
    if (name !== "items") return super.addAggregation(name, child, suppress);
    withSuppression(this, suppress, () => this._oHeader.addItem(child as IconTab));
    return this;
  }

  override insertAggregation(name: string, child: Child, index = 0, suppress?: boolean): this {
    if (name !== "items") return super.insertAggregation(name, child, index, suppress);
    withSuppression(this, suppress, () => this._oHeader.insertItem(child as IconTab, index));
    return this;
  }

  override removeAggregation<Removed extends ManagedObject = ManagedObject>(
    name: string,
    child: Removed | Reference,
    suppress?: boolean,
  ): Removed | null {
    if (name !== "items") return super.removeAggregation(name, child, suppress);
    let removed: ManagedObject | null = null;
    withSuppression(this, suppress, () => (removed = this._oHeader.removeItem(child as IconTab | string | number)));
    return removed;
  }

  override removeAllAggregation<Removed extends ManagedObject = ManagedObject>(
    name: string,
    suppress?: boolean,
  ): Removed[] {
    if (name !== "items") return super.removeAllAggregation(name, suppress);
    const removed = this.getAggregation<Removed[]>(name, []);
    withSuppression(this, suppress, () => this._oHeader.removeAllItems());
    return removed;
  }

  override destroyAggregation(name: string, suppress?: boolean): this {
    if (name !== "items") return super.destroyAggregation(name, suppress);
    withSuppression(this, suppress, () => this._oHeader.destroyItems());
    return this;
  }
}
