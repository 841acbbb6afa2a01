import { declareClass, type Optional, published, typed } from "../../base/classes";
import Panel from "../panel/Panel";
import { libraryText } from "../shared/texts";
import P13nConditionPanel from "./conditions/P13nConditionPanel";
import { type Condition, type KeyField, limitOf, plainText } from "./conditions/records";
import { type DataChange, findSettingItem, fireKeepingRows, ItemMirror, keyFieldOf } from "./hosting";
import type P13nFilterItem from "./items/P13nFilterItem";
import type P13nItem from "./items/P13nItem";
import P13nPanel from "./P13nPanel";

/** A condition under the names of a filter item's properties. Its values may be numbers or dates. */
export type FilterItemData = Omit<Condition, "keyField" | "showIfGrouped" | "value"> & { columnKey?: string };

const ROW = { key: { type: "string" }, index: { type: "int" } } as const;
const CHANGE = {
  key: { type: "string" },
  index: { type: "int" },
  filterItemData: { type: typed<FilterItemData>("object") },
} as const;

const COMPARISONS = ["EQ", "BT", "LT", "LE", "GT", "GE"];
const TEXT_OPERATIONS = ["Contains", "EQ", "BT", "StartsWith", "EndsWith", "LT", "LE", "GT", "GE"];

/**
 * Lets the user define conditions that include rows of a table, and others that exclude rows. The application keeps
 * `filterItems`. The `index` of an event counts within the section of the condition.
 */
@published
export default class P13nFilterPanel extends declareClass(P13nPanel, "qel.m.P13nFilterPanel", {
  library: "qel.m",
  properties: {
    /** The most including conditions, as a decimal text, or "-1" for no limit. */
    maxIncludes: { type: "string", group: "Misc", defaultValue: "-1" },
    /** The most excluding conditions. With "0" the sections lose their headers for good. */
    maxExcludes: { type: "string", group: "Misc", defaultValue: "-1" },
    /** Whether the automatic layout follows the panel's own width, rather than the screen's. */
    containerQuery: { type: "boolean", group: "Misc", defaultValue: false },
    /** "Desktop", "Tablet" or "Phone". Without one, the layout is automatic. */
    layoutMode: { type: "string", group: "Misc" },
  },
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content", visibility: "hidden" },
    /** The conditions. The rows follow when one is added or all are cleared, but not when one is inserted or removed. */
    filterItems: { type: "qel.m.P13nFilterItem", multiple: true, singularName: "filterItem" },
  },
  events: {
    addFilterItem: { parameters: CHANGE },
    removeFilterItem: { parameters: ROW },
    /** The user has changed a condition. Its filter item is up to date already. */
    updateFilterItem: { parameters: CHANGE },
  },
}) {
  declare _bIgnoreBindCalls: boolean;
  /** @internal */
  declare _oIncludeFilterPanel: P13nConditionPanel;
  /** @internal */
  declare _oExcludeFilterPanel: P13nConditionPanel;
  /** @internal */
  declare _oIncludePanel: Panel;
  /** @internal */
  declare _oExcludePanel: Panel;
  declare private _aKeyFields: KeyField[];
  declare private _oMirror: ItemMirror<P13nFilterItem>;

  override init(): void {
    this.addStyleClass("qelMFilterPanel");
    this._bIgnoreBindCalls = false;
    this._aKeyFields = [];

    const includes = (this._oIncludeFilterPanel = this._createConditionPanel(false));
    includes.setOperations([...COMPARISONS]);
    includes.setOperations([...TEXT_OPERATIONS], "string");
    includes.setOperations([...COMPARISONS], "date");
    includes.setOperations([...COMPARISONS], "numeric");
    this._oIncludePanel = this._addSection("FILTERPANEL_INCLUDES", includes);

    this._oExcludeFilterPanel = this._createConditionPanel(true);
    this._oExcludeFilterPanel.setOperations(["EQ"]);
    this._oExcludePanel = this._addSection("FILTERPANEL_EXCLUDES", this._oExcludeFilterPanel);

    this._oMirror = new ItemMirror(this, {
      columns: () => this.getItems(),
      settings: () => this.getFilterItems(),
      keyFieldOf: typedKeyFieldOf,
      conditionOf,
      shownConditions: () => this.getConditions(),
      showKeyFields: (keyFields) => this.setKeyFields(keyFields),
      showConditions: (conditions) => this.setConditions(conditions),
    });
  }

  override onBeforeRendering(): void {
    this._oMirror.catchUp();
  }

  override exit(): void {
    this._aKeyFields = [];
  }

  private _createConditionPanel(exclude: boolean): P13nConditionPanel {
    const panel = new P13nConditionPanel({ exclude, autoAddNewRow: true, alwaysShowAddIcon: false });
    return panel.attachDataChange(this._handleDataChange, this);
  }

  private _addSection(headerKey: string, content: P13nConditionPanel): Panel {
    const section = new Panel({ width: "auto", expandable: true, expanded: !content.getExclude(), content });
    this.addAggregation("content", section.setHeaderText(libraryText(headerKey)).addStyleClass("qelMFilterPadding"));
    return section;
  }

  private _getConditionPanels(): P13nConditionPanel[] {
    return [this._oIncludeFilterPanel, this._oExcludeFilterPanel];
  }

  // Settings

  override setMaxIncludes(max: Optional<string>): this {
    this._oIncludeFilterPanel.setMaxConditions(super.setMaxIncludes(max).getMaxIncludes());
    return this._updateSections();
  }

  override setMaxExcludes(max: Optional<string>): this {
    this._oExcludeFilterPanel.setMaxConditions(super.setMaxExcludes(max).getMaxExcludes());
    return this._updateSections();
  }

  private _updateSections(): this {
    const maxExcludes = limitOf(this.getMaxExcludes());
    if (limitOf(this.getMaxIncludes()) > 0 && maxExcludes <= 0) {
      this._oIncludePanel.setHeaderText(null).setExpandable(false).addStyleClass("panelTopMargin");
    }
    if (maxExcludes === 0) this._oExcludePanel.setHeaderText(null).setExpandable(false);
    return this;
  }

  override setContainerQuery(follows: Optional<boolean>): this {
    super.setContainerQuery(follows);
    for (const panel of this._getConditionPanels()) panel.setContainerQuery(follows);
    return this;
  }

  override setLayoutMode(mode: Optional<string>): this {
    super.setLayoutMode(mode);
    for (const panel of this._getConditionPanels()) panel.setLayoutMode(mode);
    return this;
  }

  /** Returns the including operations for columns that are not of the type "string", "date" or "numeric". */
  getIncludeOperations(): string[] | undefined {
    return this._oIncludeFilterPanel.getOperations();
  }

  setIncludeOperations(operations: string[]): void {
    this._oIncludeFilterPanel.setOperations(operations);
  }

  /** Returns the excluding operations, which are the same for columns of every type. */
  getExcludeOperations(): string[] | undefined {
    return this._oExcludeFilterPanel.getOperations();
  }

  setExcludeOperations(operations: string[]): void {
    this._oExcludeFilterPanel.setOperations(operations);
  }

  // Columns

  getKeyFields(): KeyField[] {
    return this._aKeyFields;
  }

  setKeyFields(keyFields: KeyField[]): void {
    this._aKeyFields = keyFields;
    for (const panel of this._getConditionPanels()) panel.setKeyFields([...keyFields]);
  }

  override updateAggregation(name: string): void {
    this._oMirror.refill(name, () => super.updateAggregation(name));
  }

  override addItem(item: Optional<P13nItem>): this {
    super.addItem(item);
    if (!item || this._oMirror.isRefillingColumns) return this;
    const keyField = this._oMirror.addColumn(item);
    this._aKeyFields.push(keyField);
    for (const panel of this._getConditionPanels()) panel.addKeyField(keyField);
    return this;
  }

  override destroyItems(): this {
    super.destroyItems();
    if (this._oMirror.isRefillingColumns) return this;
    this._oMirror.clearColumns();
    this._aKeyFields = [];
    for (const panel of this._getConditionPanels()) panel.removeAllKeyFields();
    return this;
  }

  // Conditions

  /** Returns copies of the including conditions, and then of the excluding ones. */
  getConditions(): Condition[] {
    return this._getConditionPanels().flatMap((panel) => panel.getConditions());
  }

  /** Replaces all conditions. Each goes into the section that its `exclude` names. */
  setConditions(conditions: readonly Condition[]): void {
    this._oIncludeFilterPanel.setConditions(conditions.filter(({ exclude }) => !exclude));
    this._oExcludeFilterPanel.setConditions(conditions.filter(({ exclude }) => exclude));
  }

  addCondition(condition: Condition): void {
    (condition.exclude ? this._oExcludeFilterPanel : this._oIncludeFilterPanel).addCondition(condition);
  }

  override addFilterItem(item: Optional<P13nFilterItem>): this {
    super.addFilterItem(item);
    if (!item || this._bIgnoreBindCalls) return this;
    this._oMirror.accept([item]);
    this.addCondition(conditionOf(item));
    return this;
  }

  override removeAllFilterItems(): P13nFilterItem[] {
    const removed = super.removeAllFilterItems();
    if (!this._bIgnoreBindCalls) this.setConditions([]);
    return removed;
  }

  override destroyFilterItems(): this {
    super.destroyFilterItems();
    if (!this._bIgnoreBindCalls) this.setConditions([]);
    return this;
  }

  private _handleDataChange(event: DataChange): void {
    const { key, index, operation: change, newData } = event.getParameters();
    if (!newData) return fireKeepingRows(this, () => this.fireRemoveFilterItem({ key, index }));

    const { exclude, keyField: columnKey, operation, value1, value2 } = newData;
    const parameters = { key, index, filterItemData: { key, exclude, columnKey, operation, value1, value2 } };
    if (change === "add") {
      fireKeepingRows(this, () => this.fireAddFilterItem(parameters));
    } else {
      const item = this._findFilterItem(event, exclude);
      item?.setExclude(exclude).setColumnKey(columnKey).setOperation(operation);
      item?.setValue1(plainText(value1)).setValue2(plainText(value2));
      this.fireUpdateFilterItem(parameters);
    }
    this._oMirror.accept();
  }

  /** Finds a changed condition's item, in its own section first. An application may have stored it without `exclude`. */
  private _findFilterItem(change: DataChange, exclude?: boolean): P13nFilterItem | undefined {
    const items = this.getFilterItems();
    const ofSection = items.filter((item) => item.getExclude() === exclude);
    const hasKey = (item: P13nFilterItem) => item.getKey() === change.getParameter("key");
    return findSettingItem(ofSection.some(hasKey) || !items.some(hasKey) ? ofSection : items, change);
  }

  // Validation

  /** Marks the faulty fields of both sections, and tells whether there are none. */
  validateConditions(): boolean {
    this._oMirror.catchUp();
    const verdicts = this._getConditionPanels().map((panel) => panel.validateConditions());
    return verdicts.every(Boolean);
  }

  removeInvalidConditions(): void {
    for (const panel of this._getConditionPanels()) panel.removeInvalidConditions();
  }

  removeValidationErrors(): void {
    for (const panel of this._getConditionPanels()) panel.removeValidationErrors();
  }

  override onBeforeNavigationFrom(): boolean {
    return this.validateConditions();
  }

  override onAfterNavigationFrom(): void {
    this.removeInvalidConditions();
  }
}

function typedKeyFieldOf(item: P13nItem): KeyField {
  return {
    ...keyFieldOf(item),
    maxLength: item.getMaxLength(),
    type: item.getType(),
    precision: item.getPrecision(),
    scale: item.getScale(),
    isDefault: item.getIsDefault(),
  };
}

function conditionOf(item: P13nFilterItem): Condition {
  return {
    exclude: item.getExclude(),
    key: item.getKey(),
    keyField: item.getColumnKey(),
    operation: item.getOperation(),
    value1: item.getValue1(),
    value2: item.getValue2(),
  };
}
