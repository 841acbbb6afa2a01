import { declareClass, type Optional, published } from "../../base/classes";
import P13nConditionPanel from "./conditions/P13nConditionPanel";
import type { Condition } from "./conditions/records";
import { type DataChange, findSettingItem, fireKeepingRows, ItemMirror, keyFieldOf } from "./hosting";
import type P13nItem from "./items/P13nItem";
import P13nGroupItem from "./items/P13nGroupItem";
import P13nPanel from "./P13nPanel";

const ROW = { key: { type: "string" }, index: { type: "int" } } as const;
const CHANGE = {
  key: { type: "string" },
  index: { type: "int" },
  groupItemData: { type: "qel.m.P13nGroupItem" },
} as const;

/** Lets the user choose the columns by which the rows of a table are grouped. The application keeps `groupItems`. */
@published
export default class P13nGroupPanel extends declareClass(P13nPanel, "qel.m.P13nGroupPanel", {
  library: "qel.m",
  properties: {
    /** The most conditions, as a decimal text, or "-1" for no limit. */
    maxGroups: { type: "string", group: "Misc", defaultValue: "-1" },
    /** Whether the automatic layout follows the panel's own width, rather than the screen's. */
    containerQuery: { type: "boolean", group: "Misc", defaultValue: false },
    /** "Desktop", "Tablet" or "Phone". Without one, the layout is automatic. */
    layoutMode: { type: "string", group: "Misc" },
  },
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content", visibility: "hidden" },
    /** The conditions. The rows follow when one is added or all are cleared, but not when one is inserted or removed. */
    groupItems: { type: "qel.m.P13nGroupItem", multiple: true, singularName: "groupItem" },
  },
  events: {
    /** The user has added a condition. `groupItemData` is a new item, which the listener keeps or destroys. */
    addGroupItem: { parameters: CHANGE },
    removeGroupItem: { parameters: ROW },
    /** The user has changed a condition. Its group item is up to date already. */
    updateGroupItem: { parameters: CHANGE },
  },
}) {
  declare _bIgnoreBindCalls: boolean;
  /** @internal */
  declare _oGroupPanel: P13nConditionPanel;
  declare private _oMirror: ItemMirror<P13nGroupItem>;

  override init(): void {
    this.addStyleClass("qelMGroupPanel");
    this._bIgnoreBindCalls = false;
    this._oGroupPanel = new P13nConditionPanel({ autoReduceKeyFieldItems: true, layoutMode: this.getLayoutMode() });
    this._oGroupPanel._startWithNone();
    this.addAggregation("content", this._oGroupPanel.attachDataChange(this._handleDataChange, this));
    this.setOperations(["GroupAscending", "GroupDescending"]);
    this._oMirror = new ItemMirror(this, {
      columns: () => this.getItems(),
      settings: () => this.getGroupItems(),
      keyFieldOf,
      conditionOf,
      shownConditions: () => this._oGroupPanel.getConditions(),
      showKeyFields: (keyFields) => this._oGroupPanel.setKeyFields(keyFields),
      showConditions: (conditions) => this._oGroupPanel.setConditions(conditions),
    });
  }

  override onBeforeRendering(): void {
    this._oMirror.catchUp();
    this._oGroupPanel._reduceKeyFieldItems();
  }

  setOperations(operations: string[]): void {
    this._oGroupPanel.setOperations(operations);
  }

  override setMaxGroups(max: Optional<string>): this {
    this._oGroupPanel.setMaxConditions(super.setMaxGroups(max).getMaxGroups());
    return this;
  }

  override setContainerQuery(follows: Optional<boolean>): this {
    this._oGroupPanel.setContainerQuery(super.setContainerQuery(follows).getContainerQuery());
    return this;
  }

  override setLayoutMode(mode: Optional<string>): this {
    this._oGroupPanel.setLayoutMode(super.setLayoutMode(mode).getLayoutMode());
    return this;
  }

  override updateAggregation(name: string): void {
    this._oMirror.refill(name, () => super.updateAggregation(name));
  }

  override addItem(item: Optional<P13nItem>): this {
    super.addItem(item);
    if (item && !this._oMirror.isRefillingColumns) this._oGroupPanel.addKeyField(this._oMirror.addColumn(item));
    return this;
  }

  override destroyItems(): this {
    super.destroyItems();
    if (this._oMirror.isRefillingColumns) return this;
    this._oMirror.clearColumns();
    this._oGroupPanel.removeAllKeyFields();
    return this;
  }

  override addGroupItem(item: Optional<P13nGroupItem>): this {
    super.addGroupItem(item);
    if (!this._bIgnoreBindCalls) this._oMirror.showSettings();
    return this;
  }

  override removeAllGroupItems(): P13nGroupItem[] {
    const removed = super.removeAllGroupItems();
    this._oGroupPanel.setConditions([]);
    return removed;
  }

  override destroyGroupItems(): this {
    super.destroyGroupItems();
    if (!this._bIgnoreBindCalls) this._oGroupPanel.setConditions([]);
    return this;
  }

  private _handleDataChange(event: DataChange): void {
    const { key, index, operation, newData } = event.getParameters();
    if (!newData) {
      this.fireRemoveGroupItem({ key, index });
      return;
    }

    const fill = (item?: P13nGroupItem) =>
      item?.setColumnKey(newData.keyField).setOperation(newData.operation).setShowIfGrouped(newData.showIfGrouped);
    const change = { key, index, groupItemData: fill(new P13nGroupItem().setKey(key)) };
    if (operation === "add") {
      fireKeepingRows(this, () => this.fireAddGroupItem(change));
    } else {
      fill(findSettingItem(this.getGroupItems(), event));
      this.fireUpdateGroupItem(change);
    }
    this._oMirror.accept();
  }
}

function conditionOf(item: P13nGroupItem): Condition {
  return {
    key: item.getKey(),
    keyField: item.getColumnKey(),
    operation: item.getOperation(),
    showIfGrouped: item.getShowIfGrouped(),
  };
}
