import { declareClass, type Optional, published, typed } from "../../../base/classes";
import Control from "../../../core/Control";
import ResizeHandler from "../../../core/ResizeHandler";
import Device from "../../../kit/Device";
import type { MediaRange } from "../../../kit/device/media";
import { getOwn, setOwn } from "../../../kit/objects";
import { clearDelayedCall, delayedCall, type TimerId } from "../../../kit/timers";
import Grid from "../../../layout/grid/Grid";
import type InputBase from "../../input/InputBase";
import type Select from "../../select/Select";
import { offerChoices, selectFirst, showChoiceAsTooltip } from "./choices";
import { conditionText } from "./conditionText";
import { createFieldTable, type Field, fieldOf, fixSpans } from "./fieldTable";
import { operationChoice, type OperationLists, operationsFor } from "./operations";
import { type Condition, type ConditionValue, type DataOperation, type KeyField, limitOf } from "./records";
import { normalizeValues, offerKeyFields, readCondition } from "./rowEntries";
import { placeButtons, showOperation } from "./rowLayout";
import * as rows from "./rows";
import { type ConditionRow, isStored, rowsOf, valueFieldsOf } from "./rows";
import * as values from "./valueFields";

/** A condition that was handed in knows the row that shows it. */
type StoredCondition = Condition & { _oGrid?: ConditionRow };

const STANDARD_RANGES = Device.media.RANGESETS.QEL_STANDARD;

/** Edits a list of conditions, a row for each: a key field, an operation and up to two values. */
@published
export default class P13nConditionPanel extends declareClass(Control, "qel.m.P13nConditionPanel", {
  library: "qel.m",
  properties: {
    /** The most rows, as a decimal text. "-1" stands for 1000. */
    maxConditions: { type: "string", group: "Misc", defaultValue: "-1" },
    /** Whether the conditions exclude. Every key field then offers the default operations. */
    exclude: { type: "boolean", group: "Misc", defaultValue: false },
    /** Whether the automatic layout follows the panel's own width, rather than the screen's. */
    containerQuery: { type: "boolean", group: "Misc", defaultValue: false },
    /** Whether an empty row follows the stored conditions when the rows are filled. */
    autoAddNewRow: { type: "boolean", group: "Misc", defaultValue: false },
    /** Whether a sole row has no remove button. */
    disableFirstRemoveIcon: { type: "boolean", group: "Misc", defaultValue: false },
    /** Whether every row has an add button, and not only the last. */
    alwaysShowAddIcon: { type: "boolean", group: "Misc", defaultValue: true },
    /** Whether a new row takes over the choices of the row above it. */
    usePrevConditionSetting: { type: "boolean", group: "Misc", defaultValue: true },
    /** Whether a row leaves out the key fields that other rows have selected. */
    autoReduceKeyFieldItems: { type: "boolean", group: "Misc", defaultValue: false },
    /** "Desktop", "Tablet" or "Phone". Without one, the layout is automatic. */
    layoutMode: { type: "string", group: "Misc" },
    /** Whether labels stand before the key field and the operation. */
    showLabel: { type: "boolean", group: "Misc", defaultValue: false },
    /** "UpperCase" turns entered values into upper case. */
    displayFormat: { type: "string", group: "Misc" },
  },
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content", visibility: "hidden" },
  },
  events: {
    /** The user has added, updated or removed a condition. `index` is the position of its row. */
    dataChange: {
      parameters: {
        key: { type: "string" },
        index: { type: "int" },
        operation: { type: typed<DataOperation>("string") },
        newData: { type: typed<Condition | undefined>("object") },
      },
    },
  },
}) {
  /** The root grid, whose children are the rows. */
  declare _oConditionsGrid: Grid;
  declare _aConditionsFields: Field[];
  /** Keys that are whole numbers come first, the others in the order of their arrival. */
  declare _oConditionsMap: Record<string, StoredCondition>;
  declare private _aKeyFields: KeyField[];
  declare private _oTypeOperations: OperationLists;
  /** True while the listeners hear that a row which stays has lost its condition. */
  declare private _bIgnoreSetConditions?: boolean;

  /** Whether an empty row shows no key field. @internal */
  declare _bStartsWithNone: boolean;

  /** The range by which the buttons are placed. */
  declare _sLayoutMode: string;
  declare private _iBreakPointTablet: number;
  declare private _iBreakPointDesktop: number;
  declare private _sContainerResizeListener?: string | null;
  declare private _iFocusTimer?: TimerId;

  override init(): void {
    this.addStyleClass("qelMConditionPanel");
    this._forgetData();
    this._bStartsWithNone = false;
    this._sLayoutMode = "Desktop";
    [this._iBreakPointTablet, this._iBreakPointDesktop] = Device.media._predefinedRangeSets[STANDARD_RANGES].points;
    this._oConditionsGrid = new Grid({ ...rows.FULL_WIDTH, hSpacing: 0 });
    this.addAggregation("content", this._oConditionsGrid);
    this._aConditionsFields = createFieldTable();
    this._fillConditions();
  }

  override onBeforeRendering(): void {
    this._cleanup();
  }

  override onAfterRendering(): void {
    if (this.getLayoutMode()) return;
    if (this.getContainerQuery()) {
      this._sContainerResizeListener = ResizeHandler.register(this._oConditionsGrid, () => this._onGridResize());
      this._onGridResize();
    } else {
      Device.media.attachHandler(this._handleMediaChange, this, STANDARD_RANGES);
    }
  }

  override exit(): void {
    this._cleanup();
    clearDelayedCall(this._iFocusTimer);
    this._forgetData();
    this._aConditionsFields = [];
  }

  private _forgetData(): void {
    this._oTypeOperations = { default: [] };
    this._aKeyFields = [];
    this._oConditionsMap = {};
  }

  private _getRows(): ConditionRow[] {
    return rowsOf(this._oConditionsGrid);
  }

  /**
   * Has empty rows show "None". With operations that need no value, a row gets its condition as soon as the user changes
   * the key field, which could not be the one that it shows already. @internal
   */
  _startWithNone(): this {
    this._bStartsWithNone = true;
    return this._rebuildRows();
  }

  // Settings that show in the rows

  override setMaxConditions(max: Optional<string>): this {
    return super.setMaxConditions(max)._rebuildRows();
  }

  override setShowLabel(shows: Optional<boolean>): this {
    return super.setShowLabel(shows)._rebuildRows();
  }

  override setContainerQuery(follows: Optional<boolean>): this {
    super.setContainerQuery(follows);
    for (const row of this._getRows()) row.setContainerQuery(this.getContainerQuery());
    return this;
  }

  override setDisableFirstRemoveIcon(disables: Optional<boolean>): this {
    super.setDisableFirstRemoveIcon(disables)._updateConditionButtons(this._oConditionsGrid);
    return this;
  }

  override setLayoutMode(mode: Optional<string>): this {
    super.setLayoutMode(mode);
    this._sLayoutMode = this.getLayoutMode() || this._sLayoutMode;
    this._updateRowSpacing();
    this._updateConditionFieldSpans(this.getLayoutMode());
    return this._rebuildRows();
  }

  /** Sets whether every row has an add button. Existing rows follow at their next update. */
  override setAlwaysShowAddIcon(shows: Optional<boolean>): this {
    super.setAlwaysShowAddIcon(shows);
    this._updateRowSpacing();
    return this;
  }

  _getMaxConditionsAsNumber(): number {
    return limitOf(this.getMaxConditions());
  }

  // Conditions

  /** Replaces the conditions and their rows. The records themselves are stored, and get their text as `value`. */
  setConditions(conditions: readonly Condition[]): void {
    if (this._bIgnoreSetConditions) return;
    const givenKeys = new Set(conditions.map(({ key }) => key));
    this._oConditionsMap = {};
    for (const condition of conditions) {
      setOwn(this._oConditionsMap, condition.key || this._createConditionKey(givenKeys), condition);
    }
    this._rebuildRows();
  }

  /** Stores and shows one more condition, or replaces the one with the same key. */
  addCondition(condition: Condition): void {
    if (this._bIgnoreSetConditions) return;
    const key = condition.key || this._createConditionKey();
    const replaces = this._holds(key);
    setOwn(this._oConditionsMap, key, condition);
    if (replaces) this._rebuildRows();
    else this._addCondition(condition);
  }

  /** Returns copies of the stored conditions, each with its key. */
  getConditions(): Condition[] {
    return Object.entries(this._oConditionsMap).map(([key, { _oGrid, ...condition }]) => ({ ...condition, key }));
  }

  private _holds(key: string): boolean {
    return Object.hasOwn(this._oConditionsMap, key);
  }

  _createConditionKey(reserved?: ReadonlySet<string | undefined>): string {
    for (let number = 0; ; number++) {
      const key = `${this.getExclude() ? "x" : ""}condition_${number}`;
      if (!this._holds(key) && !reserved?.has(key)) return key;
    }
  }

  /** Returns the row's key, or else a fresh one. A row that has selected "none" still has its key, which stays reserved. */
  _getKeyFromConditionGrid(row: ConditionRow): string {
    return rows.keyOfRow(row) ?? this._createConditionKey(new Set(this._getRows().map(rows.keyOfRow)));
  }

  _getFormatedConditionText(
    operation?: string,
    value1?: ConditionValue,
    value2?: ConditionValue,
    exclude?: boolean,
    keyField?: string,
    showIfGrouped?: boolean,
  ): string {
    return conditionText({ operation, value1, value2, exclude, keyField, showIfGrouped }, this._aKeyFields);
  }

  // Rows

  private _rebuildRows(): this {
    this._clearConditions();
    this._fillConditions();
    return this;
  }

  _clearConditions(): void {
    this._oConditionsGrid.destroyContent();
  }

  /** Creates a row for each stored condition. Those beyond the maximum stay stored without a row. */
  _fillConditions(): void {
    const root = this._oConditionsGrid;
    const max = this._getMaxConditionsAsNumber();
    Object.entries(this._oConditionsMap).forEach(([key, condition], index) => {
      if (index < max) this._insertRow(root, condition, key);
    });
    const count = root.getContent().length;
    if ((this.getAutoAddNewRow() || count === 0) && count < max) this._insertRow(root);
    this._updateRows(root);
  }

  /** Shows a stored condition. At the maximum, its row takes the place of an empty one. */
  _addCondition(condition: Condition): void {
    const entries = Object.entries(this._oConditionsMap);
    const index = entries.findIndex(([, stored]) => stored === condition);
    const max = this._getMaxConditionsAsNumber();
    if (!(index >= 0 && index < max)) return;

    const shown = this._getRows();
    if (shown.length >= max) (shown.filter((row) => !isStored(row)).at(-1) ?? shown.at(-1))?.destroy();
    this._createConditionRow(this._oConditionsGrid, condition, entries[index][0], index);
  }

  /** Inserts a row and updates the others. The key null marks a row made by the add button of the row above. */
  _createConditionRow(root: Grid, condition?: Condition, key?: string | null, position?: number): ConditionRow {
    const row = this._insertRow(root, condition, key, position);
    this._updateRows(root);
    return row;
  }

  private _insertRow(root: Grid, condition?: StoredCondition, key?: string | null, position?: number): ConditionRow {
    const others = rowsOf(root);
    const index = position ?? others.length;
    const row = rows.buildRow(this, root, { condition, above: others[index - 1], isAdded: key === null });
    rows.setKeyOfRow(row, key);
    root.insertContent(row, index);
    this._updateOperation(root, row);
    this._changeOperation(root, row);
    showChoiceAsTooltip(row.keyField);

    if (condition) Object.assign(condition, { value: conditionText(condition, this._aKeyFields), _oGrid: row });
    if (condition && key) setOwn(this._oConditionsMap, key, condition);
    return row;
  }

  /** Updates what in each row depends on the others: the key fields on offer, the buttons and the layout. */
  private _updateRows(root: Grid): void {
    this._reduceKeyFieldItems(root);
    this._updateKeyFields();
    this._updateConditionButtons(root);
    this._updateLayout(this._sLayoutMode);
  }

  _triggerAddCondition(root: Grid, pressed: ConditionRow): void {
    const row = this._createConditionRow(root, undefined, null, root.indexOfContent(pressed) + 1);
    this._changeField(row);
    this._focusSoon(row.keyField);
  }

  _triggerRemoveCondition(root: Grid, row: ConditionRow): void {
    const index = root.indexOfContent(row);
    this._removeCondition(root, row);
    this._reduceKeyFieldItems(root);
    const remaining = rowsOf(root);
    this._focusSoon((remaining.at(index) ?? remaining.at(-1))?.remove);
  }

  /** Removes a row and its condition. Fires `dataChange` even if the row held none. */
  _removeCondition(root: Grid, row: ConditionRow): void {
    const key = this._getKeyFromConditionGrid(row);
    const index = root.indexOfContent(row);
    delete this._oConditionsMap[key];
    row.destroy();
    if (root.getContent().length === 0) this._createConditionRow(root);
    else this._updateConditionButtons(root);
    this.fireDataChange({ key, index, operation: "remove" });
  }

  private _focusSoon(control: Control | undefined): void {
    clearDelayedCall(this._iFocusTimer);
    this._iFocusTimer = delayedCall(0, this, () => control?.focus());
  }

  _updateConditionButtons(root: Grid): void {
    const max = this._getMaxConditionsAsNumber();
    const all = rowsOf(root);
    const hidesRemove = max === 1 || (all.length === 1 && this.getDisableFirstRemoveIcon());
    for (const row of all) {
      const showsAdd = all.length < max && (this.getAlwaysShowAddIcon() || row === all.at(-1));
      row.add.toggleStyleClass("displayNone", !showsAdd);
      row.remove.toggleStyleClass("displayNone", hidesRemove);
    }
  }

  // Key fields

  getKeyFields(): KeyField[] {
    return this._aKeyFields;
  }

  setKeyFields(keyFields: KeyField[]): void {
    this._aKeyFields = keyFields;
    this._updateKeyFieldItems(this._oConditionsGrid, true);
    this._updateKeyFields();
  }

  addKeyField(keyField: KeyField): void {
    this._aKeyFields.push(keyField);
    this._updateKeyFieldItems(this._oConditionsGrid, true, true);
    this._updateKeyFields();
  }

  removeAllKeyFields(): void {
    this._aKeyFields = [];
    this._updateKeyFieldItems(this._oConditionsGrid, true);
    this._updateKeyFields();
  }

  _getCurrentKeyField(select: Select): KeyField | undefined {
    const selectedKey = select.getSelectedKey();
    return this._aKeyFields.find(({ key }) => key === selectedKey);
  }

  _fillKeyFieldListItems(select: Select, keyFields: readonly KeyField[]): void {
    offerChoices(select, keyFields);
  }

  /** Lists the key fields in every row. Without `fillAll`, leaves out those that other rows have selected. */
  _updateKeyFieldItems(root: Grid, fillAll?: boolean, appendLast?: boolean): void {
    offerKeyFields(rowsOf(root), this._aKeyFields, { fillAll, appendLast });
  }

  /** Withdraws from each row the key fields that other rows have selected, if the panel is set to. @internal */
  _reduceKeyFieldItems(root = this._oConditionsGrid): void {
    if (!this.getAutoReduceKeyFieldItems()) return;
    // A row without a key field takes one in the first pass, and the second withdraws that from the others.
    if (rowsOf(root).some((row) => !row.keyField.getSelectedKey())) this._updateKeyFieldItems(root);
    this._updateKeyFieldItems(root);
  }

  /** Updates the operations and value fields of the rows whose key field has arrived, changed or gone. */
  _updateKeyFields(): void {
    const root = this._oConditionsGrid;
    for (const row of this._getRows()) {
      if (row.valuesKeyField === this._getCurrentKeyField(row.keyField)) continue;
      this._updateOperation(root, row);
      const condition = isStored(row) ? getOwn(this._oConditionsMap, this._getKeyFromConditionGrid(row)) : undefined;
      this._updateValueFields(root, row, condition);
      this._changeOperation(root, row);
      if (condition) condition.value = conditionText(condition, this._aKeyFields);
    }
    this._enableConditions();
  }

  _enableConditions(): void {
    for (const row of this._getRows()) this._enableCondition(row, Boolean(this._getCurrentKeyField(row.keyField)?.key));
  }

  _enableCondition(row: ConditionRow, enabled: boolean): void {
    for (const control of [row.operation, row.value1, row.value2, row.showIfGrouped]) control.setEnabled(enabled);
  }

  // Operations. Without a type, the default list is meant.

  getOperations(type?: string): string[] | undefined {
    return getOwn(this._oTypeOperations, type || "default");
  }

  setOperations(operations: string[], type?: string): void {
    setOwn(this._oTypeOperations, type || "default", operations);
    this._updateOperations();
  }

  addOperation(operation: string, type?: string): void {
    const operations = this.getOperations(type) ?? [];
    operations.push(operation);
    this.setOperations(operations, type);
  }

  removeAllOperations(type?: string): void {
    this.setOperations([], type);
  }

  _updateOperations(): void {
    for (const row of this._getRows()) {
      this._updateOperation(this._oConditionsGrid, row);
      this._changeOperation(this._oConditionsGrid, row);
    }
  }

  /**
   * Lists a row's operations. A stored condition keeps one that is not on offer, since its key field may be yet to
   * come.
   */
  _updateOperation(_root: Grid, row: ConditionRow): void {
    const select = row.operation;
    const formerKey = select.getSelectedKey();
    const keyField = this.getExclude() ? undefined : this._getCurrentKeyField(row.keyField);
    this._fillOperationItems(select, ...operationsFor(keyField, this._oTypeOperations));
    if (isStored(row) || select.getItemByKey(formerKey)) select.setSelectedKey(formerKey);
    else selectFirst(select);
    showChoiceAsTooltip(select);
  }

  _fillOperationItems(select: Select, operations: readonly string[], type?: string): void {
    const choices = operations.map((operation) => operationChoice(operation, type));
    offerChoices(select, choices);
  }

  _changeOperation(_root: Grid, row: ConditionRow): void {
    showOperation(this, row);
  }

  // Values

  /** Creates a value field for the key field, and gives the row the formatter that goes with it. */
  _createField(keyField: KeyField | undefined, { text, span }: Field, row: ConditionRow, id?: string): InputBase {
    row.valuesKeyField = keyField;
    row.formatter = values.createFormatter(keyField);
    const field = values.createValueField(keyField, row.formatter, id).setWidth("100%").setPlaceholder(text);
    field.addAriaLabelledBy(`${row.keyField.getId()}-label`);
    return rows.withSpan(field, span).attachChange(() => this._changeField(row));
  }

  /**
   * Replaces the value fields, unless those of the former key field serve the present one as well. They take over the texts,
   * except where `stored` has a value, and the ids, since the user may be pressing one.
   */
  _updateValueFields(_root: Grid, row: ConditionRow, stored?: Condition): void {
    const keyField = this._getCurrentKeyField(row.keyField);
    // What was typed for a key field that has gone is meant for no other.
    const isOrphaned = !keyField && !isStored(row);
    if (!isOrphaned && values.isEnteredAlike(keyField, row.valuesKeyField)) {
      row.valuesKeyField = keyField;
      for (const field of valueFieldsOf(row)) field.setValueState("None");
      return;
    }
    for (const name of ["value1", "value2"] as const) {
      const former = row[name];
      const [text, position] = [isOrphaned ? "" : former.getValue(), row.indexOfContent(former)];
      former.destroy();
      const id = isOrphaned ? undefined : former.getId();
      row[name] = this._createField(keyField, fieldOf(this._aConditionsFields, name), row, id);
      row.insertContent(row[name], position);
      values.showValue(row[name], values.revive(stored?.[name], row.formatter) || text, row.formatter);
    }
  }

  // What the user changes

  _triggerChangeKeyfield(root: Grid, row: ConditionRow): void {
    this._updateOperation(root, row);
    if (!row.operation.getSelectedItem()) selectFirst(row.operation);
    this._updateValueFields(root, row);
    this._changeOperation(root, row);
    this._changeField(row);
    this._reduceKeyFieldItems(root);
  }

  _triggerChangeOperations(root: Grid, row: ConditionRow): void {
    this._changeOperation(root, row);
    this._changeField(row);
  }

  /** Stores and reports the row's condition if it is complete, and withdraws a stored one if it no longer is. */
  _changeField(row: ConditionRow): void {
    showChoiceAsTooltip(row.keyField);
    showChoiceAsTooltip(row.operation);
    normalizeValues(this, row);

    const key = this._getKeyFromConditionGrid(row);
    const hasKeyField = isStored(row) ? row.keyField.getSelectedKey() : this._getCurrentKeyField(row.keyField)?.key;
    if (!hasKeyField) {
      if (!this._holds(key)) return;
      this._enableCondition(row, false);
      return this._withdrawCondition(row, key);
    }

    this._enableCondition(row, true);
    const condition = readCondition(this, row);
    if (condition.value) {
      this._recordCondition(row, key, condition);
    } else if (this._holds(key)) {
      rows.setKeyOfRow(row, null);
      this._withdrawCondition(row, key);
    }
  }

  private _recordCondition(row: ConditionRow, key: string, newData: Condition): void {
    const operation = this._holds(key) ? "update" : "add";
    setOwn(this._oConditionsMap, key, newData);
    rows.setKeyOfRow(row, key);
    rows.markAsStored(row, true);
    this.fireDataChange({ key, index: this._oConditionsGrid.indexOfContent(row), operation, newData });
  }

  private _withdrawCondition(row: ConditionRow, key: string): void {
    delete this._oConditionsMap[key];
    rows.markAsStored(row, false);
    this._bIgnoreSetConditions = true;
    try {
      this.fireDataChange({ key, index: this._oConditionsGrid.indexOfContent(row), operation: "remove" });
    } finally {
      this._bIgnoreSetConditions = false;
    }
  }

  // Validation

  /** Marks the faulty fields of all rows, and tells whether there are none. */
  validateConditions(): boolean {
    const all = this._getRows();
    return all.map((row) => this._checkCondition(row, row === all.at(-1))).every(Boolean);
  }

  /** Tells whether a row is valid, and marks its faulty fields. The last row is only checked for a range with one end. */
  _checkCondition(row: ConditionRow, isLast: boolean): boolean {
    if (row.operation.getSelectedKey() === "BT" && !values.checkRange(valueFieldsOf(row))) return false;
    if (isLast) return true;
    normalizeValues(this, row);
    return !valueFieldsOf(row).some((field) => field.getVisible() && values.isMarked(field));
  }

  removeValidationErrors(): void {
    for (const field of this._getRows().flatMap(valueFieldsOf)) field.setValueState("None");
  }

  /** Removes the rows that have a marked field, whether it is shown or not. */
  removeInvalidConditions(): void {
    const root = this._oConditionsGrid;
    for (const row of rowsOf(root).filter((each) => valueFieldsOf(each).some(values.isMarked))) {
      // A listener may have replaced the rows in the meantime.
      if (row.bIsDestroyed) continue;
      this._removeCondition(root, row);
      this._reduceKeyFieldItems(root);
    }
  }

  // Layout

  private _updateRowSpacing(): void {
    const isSpaced = this.getLayoutMode() !== "Desktop" && !this.getAlwaysShowAddIcon();
    this._oConditionsGrid.toggleStyleClass("conditionRootGrid", isSpaced);
  }

  _updateConditionFieldSpans(layoutMode: string): void {
    fixSpans(this._aConditionsFields, layoutMode);
  }

  _updateLayout(range: string): void {
    for (const row of this._getRows()) placeButtons(row, range, this.getAlwaysShowAddIcon());
  }

  _handleMediaChange({ name = "Desktop" }: Partial<MediaRange>): void {
    this._sLayoutMode = name;
    this._updateLayout(name);
  }

  _onGridResize(): void {
    const root = this._oConditionsGrid.$();
    if (!root.is(":visible")) return;
    const width = root[0].clientWidth;
    const name = width <= this._iBreakPointTablet ? "Phone" : width <= this._iBreakPointDesktop ? "Tablet" : "Desktop";
    if (name !== this._sLayoutMode) this._handleMediaChange({ name });
  }

  _cleanup(): void {
    ResizeHandler.deregister(this._sContainerResizeListener);
    this._sContainerResizeListener = null;
    Device.media.detachHandler(this._handleMediaChange, this, STANDARD_RANGES);
  }
}
