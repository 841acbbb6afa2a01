/*
 * Keeps two views of a table's sorting in step: the `sortItems` of the application and the rows of
 * an inner condition panel. Changes by the application go through the overridden aggregation
 * methods to the rows, directly or by way of the mirror. Changes by the user arrive as data
 * changes of the inner panel and leave as add, update or remove events. `init` must build the
 * inner panel before the mirror's callbacks or any setter can use it.
 */
import { declareClass, type Optional, published } from "../../base/classes";
import P13nConditionPanel from "./conditions/P13nConditionPanel";
import type { Condition } from "./conditions/records";
import { type DataChange, findSettingItem, fireKeepingRows, ItemMirror, keyFieldOf } from "./hosting";
import type P13nItem from "./items/P13nItem";
import P13nSortItem from "./items/P13nSortItem";
import P13nPanel from "./P13nPanel";

const ROW = { key: { type: "string" }, index: { type: "int" } } as const;
const CHANGE = {
  key: { type: "string" },
  index: { type: "int" },
  sortItemData: { type: "qel.m.P13nSortItem" },
} as const;

/** Lets the user choose the columns and directions by which a table is sorted. The application keeps `sortItems`. */
@published
export default class P13nSortPanel extends declareClass(P13nPanel, "qel.m.P13nSortPanel", {
  library: "qel.m",
  properties: {
    /** Whether the automatic layout follows the panel's own width, rather than the screen's. */
    containerQuery: { type: "boolean", group: "Misc", defaultValue: false },
    /** "Desktop", "Tablet" or "Phone". Without one, the layout is automatic. */
    layoutMode: { type: "string", group: "Misc" },
  },
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content", visibility: "hidden" },
    /** The conditions. The rows follow when one is added or all are cleared, but not when one is inserted or removed. */
    sortItems: { type: "qel.m.P13nSortItem", multiple: true, singularName: "sortItem", bindable: true },
  },
  events: {
    /** The user has added a condition. `sortItemData` is a new item, which the listener keeps or destroys. */
    addSortItem: { parameters: CHANGE },
    removeSortItem: { parameters: ROW },
    /** The user has changed a condition. Its sort item is up to date already. */
    updateSortItem: { parameters: CHANGE },
  },
}) {
  /**
   * While this is true, `addSortItem` and `destroySortItems` change the aggregation but leave the
   * rows as they are.
   */
  declare _bIgnoreBindCalls: boolean;
  /** @internal */
  declare _oSortPanel: P13nConditionPanel;
  declare private _oMirror: ItemMirror<P13nSortItem>;

  override init(): void {
    this.addStyleClass("qelMSortPanel");
    this._bIgnoreBindCalls = false;
    this._oSortPanel = new P13nConditionPanel({ autoReduceKeyFieldItems: true, layoutMode: this.getLayoutMode() });
    this._oSortPanel._startWithNone();
    this.addAggregation("content", this._oSortPanel.attachDataChange(this._handleDataChange, this));
    this.setOperations(["Ascending", "Descending"]);
    // The callbacks read the aggregations and the inner panel at the time of each call, so the
    // mirror needs no copy of either handed to it here.
    this._oMirror = new ItemMirror(this, {
      columns: () => this.getItems(),
      settings: () => this.getSortItems(),
      keyFieldOf,
      conditionOf,
      shownConditions: () => this._oSortPanel.getConditions(),
      showKeyFields: (keyFields) => this._oSortPanel.setKeyFields(keyFields),
      showConditions: (conditions) => this._oSortPanel.setConditions(conditions),
    });
  }

  /**
   * The mirror catches up first, so that the key fields are reduced for the rows that are about to
   * be rendered.
   */
  override onBeforeRendering(): void {
    this._oMirror.catchUp();
    this._oSortPanel._reduceKeyFieldItems();
  }

  setOperations(operations: string[]): void {
    this._oSortPanel.setOperations(operations);
  }

  override setContainerQuery(follows: Optional<boolean>): this {
    // Reads the property back after storing it, so that the rows get the value the panel now holds
    // rather than the raw argument.
    this._oSortPanel.setContainerQuery(super.setContainerQuery(follows).getContainerQuery());
    return this;
  }

  override setLayoutMode(mode: Optional<string>): this {
    this._oSortPanel.setLayoutMode(super.setLayoutMode(mode).getLayoutMode());
    return this;
  }

  override updateAggregation(name: string): void {
    this._oMirror.refill(name, () => super.updateAggregation(name));
  }

  override addItem(item: Optional<P13nItem>): this {
    super.addItem(item);
    // During a refill the columns are not passed on one by one. Otherwise the mirror turns the
    // item into a key field, which the rows then offer. An empty item adds none.
    if (item && !this._oMirror.isRefillingColumns) this._oSortPanel.addKeyField(this._oMirror.addColumn(item));
    return this;
  }

  override destroyItems(): this {
    super.destroyItems();
    // Within a refill the rows keep their key fields, although the items themselves are gone.
    if (this._oMirror.isRefillingColumns) return this;
    this._oMirror.clearColumns();
    this._oSortPanel.removeAllKeyFields();
    return this;
  }

  override addSortItem(item: Optional<P13nSortItem>): this {
    super.addSortItem(item);
    // Shows the settings as a whole instead of appending one condition, so the new item must
    // already be in the aggregation.
    if (!this._bIgnoreBindCalls) this._oMirror.showSettings();
    return this;
  }

  override removeAllSortItems(): P13nSortItem[] {
    const removed = super.removeAllSortItems();
    this._oSortPanel.setConditions([]);
    return removed;
  }

  override destroySortItems(): this {
    super.destroySortItems();
    if (!this._bIgnoreBindCalls) this._oSortPanel.setConditions([]);
    return this;
  }

  _getConditions(): Condition[] {
    return this._oSortPanel.getConditions();
  }

  validateConditions(): boolean {
    return this._oSortPanel.validateConditions();
  }

  removeInvalidConditions(): void {
    this._oSortPanel.removeInvalidConditions();
  }

  removeValidationErrors(): void {
    this._oSortPanel.removeValidationErrors();
  }

  /**
   * Replaces the base panel's constant true with the verdict of the rows.
   */
  override onBeforeNavigationFrom(): boolean {
    return this.validateConditions();
  }

  override onAfterNavigationFrom(): void {
    this.removeInvalidConditions();
  }

  private _handleDataChange(event: DataChange): void {
    const { key, index, operation, newData } = event.getParameters();
    // A change without data is a removal. Only its key and index are reported, and `sortItems` is
    // not touched here.
    if (!newData) {
      this.fireRemoveSortItem({ key, index });
      return;
    }

    // Serves both the new item and the stored one. Without an item it does nothing, so a change
    // whose stored item is not found still fires its event.
    const fill = (item?: P13nSortItem) => item?.setColumnKey(newData.keyField).setOperation(newData.operation);
    const change = { key, index, sortItemData: fill(new P13nSortItem().setKey(key)) };
    if (operation === "add") {
      fireKeepingRows(this, () => this.fireAddSortItem(change));
    } else {
      // The stored item is filled before the event, so listeners read the new values from it. If a
      // row turns from "Ascending" to "Descending", both this item and the separate one in
      // `sortItemData` say "Descending" by then.
      fill(findSettingItem(this.getSortItems(), event));
      this.fireUpdateSortItem(change);
    }
    // Comes after the event, when listeners have had their chance to alter `sortItems`.
    this._oMirror.accept();
  }
}

/**
 * The reverse of `fill` in `_handleDataChange`: the item's `columnKey` becomes the condition's
 * `keyField`. An item with key "k1", column "price" and "Descending" gives { key: "k1", keyField:
 * "price", operation: "Descending" }.
 */
function conditionOf(item: P13nSortItem): Condition {
  return { key: item.getKey(), keyField: item.getColumnKey(), operation: item.getOperation() };
}
