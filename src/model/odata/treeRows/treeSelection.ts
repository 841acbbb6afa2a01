import { assert } from "../../../kit/assert";
import { log } from "../../../kit/log";
import { isEmptyObject } from "../../../kit/objects";
import { ascending } from "../../../platform/numbers";
import type Context from "../../Context";
import type { AttachArguments, Handler } from "../../events";
import type { NodeState, TreeNode } from "./layout";
import { NodeTree } from "./nodeTree";

/** The parameters of "selectionChanged", where both indices are always set. */
export interface TreeSelectionChange {
  /** The rows whose state changed. */
  rowIndices: number[];
  /** The row of the lead before the change, or -1. */
  oldIndex?: number;
  /** The row of the lead after the change, or -1. Without it the lead stays. */
  leadIndex?: number;
  leadGroupID?: string;
}

interface Row {
  row: number;
  node: TreeNode;
}

const NONE = -1;

/** The selection of rows. It is kept by group id, so it follows the nodes when their rows move. */
export abstract class TreeSelection extends NodeTree {
  _sLeadSelectionGroupID?: string;

  /** Selects or deselects one node, without firing an event or moving the lead selection. */
  setNodeSelection(state: NodeState, selected: boolean): void {
    assert(state.groupID, "NodeState must have a group ID!");
    state.selected = selected;
    this._mTreeState[selected ? "selected" : "deselected"][state.groupID] = state;
    delete this._mTreeState[selected ? "deselected" : "selected"][state.groupID];
  }

  /** Selects this row alone. */
  setSelectedIndex(row: number): void {
    const node = this.findNode(row);
    if (!node) {
      log.warning("TreeTable: Please make sure to only select rows, for which data has been fetched to the client.");
      return;
    }
    const { rowIndices, oldIndex } = this._clearSelection();
    this.setNodeSelection(node.nodeState, true);
    const changed = inOnlyOne(rowIndices, [row]);
    this._publishSelectionChanges({ rowIndices: changed, oldIndex, leadIndex: row, leadGroupID: node.groupID });
  }

  /** Returns the row of the lead selection; -1 when there is none, or when it is not among the rows. */
  getSelectedIndex(): number {
    const lead = this._sLeadSelectionGroupID;
    if (!lead || isEmptyObject(this._mTreeState.selected)) return NONE;
    return this._oLayout.rowsByGroupID.get(lead) ?? NONE;
  }

  getSelectedIndices(): number[] {
    const { rowsByGroupID } = this._oLayout;
    return Object.keys(this._mTreeState.selected)
      .flatMap((groupID) => rowsByGroupID.get(groupID) ?? [])
      .sort(ascending);
  }

  /** Returns the contexts of the selected rows, in row order. */
  getSelectedContexts(): Context[] {
    return this.getSelectedIndices().flatMap((row) => this.findNode(row)?.context ?? []);
  }

  /** Replaces the selection. Both ends are included and may come in either order; gaps are passed over. */
  setSelectionInterval(from: number, to: number): void {
    const cleared = this._clearSelection();
    const change = this._setSelectionInterval(from, to, true);
    const rowIndices = inOnlyOne(cleared.rowIndices, change.rowIndices);
    this._publishSelectionChanges({ ...change, rowIndices, oldIndex: cleared.oldIndex });
  }

  addSelectionInterval(from: number, to: number): void {
    this._publishSelectionChanges(this._setSelectionInterval(from, to, true));
  }

  removeSelectionInterval(from: number, to: number): void {
    this._publishSelectionChanges(this._setSelectionInterval(from, to, false));
  }

  /** Selects every row, including those that load later below the nodes that are expanded now. */
  selectAll(): void {
    this._mTreeState.deselected = {};
    const change: TreeSelectionChange = { rowIndices: [], oldIndex: NONE, leadIndex: NONE };
    for (const { row, node } of [...this._getRootAsRow(), ...this._getLoadedRows()]) {
      change.leadGroupID = node.groupID;
      change.leadIndex = row;
      if (this._isLead(node)) change.oldIndex = row;
      if (!node.isArtificial && !node.nodeState.selected) change.rowIndices.push(row);
      this.setNodeSelection(node.nodeState, true);
      if (node.nodeState.expanded) node.nodeState.selectAllMode = true;
    }
    this._publishSelectionChanges(change);
  }

  clearSelection(suppressEvent?: boolean): void {
    const change = this._clearSelection();
    if (!suppressEvent) this._publishSelectionChanges(change);
  }

  attachSelectionChanged(...args: AttachArguments<TreeSelectionChange>): this {
    return this.attachEvent("selectionChanged", ...args);
  }

  detachSelectionChanged(handler: Handler<TreeSelectionChange>, listener?: object): this {
    return this.detachEvent("selectionChanged", handler, listener);
  }

  fireSelectionChanged(parameters: TreeSelectionChange): this {
    return this.fireEvent("selectionChanged", parameters);
  }

  _setSelectionInterval(from: number, to: number, selected: boolean): TreeSelectionChange {
    const last = Math.max(from, to);
    const change: TreeSelectionChange = { rowIndices: [] };
    for (const { row, node } of this._getLoadedRows(Math.min(from, to), last)) {
      if (node.nodeState.selected !== selected) change.rowIndices.push(row);
      if (this._isLead(node)) change.oldIndex = row;
      if (selected) Object.assign(change, { leadGroupID: node.groupID, leadIndex: last });
      else if (this._isLead(node)) change.leadIndex = NONE;
      this.setNodeSelection(node.nodeState, selected);
    }
    return change;
  }

  /** Deselects all rows and returns the change. A selected node that is not in the present tree stays selected. */
  _clearSelection(): TreeSelectionChange {
    const change: TreeSelectionChange = { rowIndices: [], oldIndex: NONE, leadIndex: NONE };
    const selectedRows = this.getSelectedIndices().flatMap((row) => this._getLoadedRows(row, row));
    const selectedRoot = this._getRootAsRow().filter(({ node }) => node.nodeState.selected);
    for (const { row, node } of [...selectedRoot, ...selectedRows]) {
      if (!node.isArtificial) change.rowIndices.push(row);
      if (this._isLead(node)) change.oldIndex = row;
      this.setNodeSelection(node.nodeState, false);
      node.nodeState.selectAllMode = false;
    }
    // A node that was deselected by itself would go on selecting the children that load.
    for (const state of Object.values(this._mTreeState.deselected))
      if (state.selectAllMode) state.selectAllMode = false;
    return change;
  }

  _publishSelectionChanges(change: TreeSelectionChange): void {
    const { leadIndex, leadGroupID } = change;
    change.oldIndex ??= this.getSelectedIndex();
    change.rowIndices.sort(ascending);
    if (leadIndex !== undefined && leadIndex >= 0 && leadGroupID) this._sLeadSelectionGroupID = leadGroupID;
    else if (leadIndex === NONE) this._sLeadSelectionGroupID = undefined;
    else change.leadIndex = change.oldIndex;
    this.fireSelectionChanged(change);
  }

  private _isLead(node: TreeNode): boolean {
    return node.groupID === this._sLeadSelectionGroupID;
  }

  /** Returns the artificial root as a row. Selecting it selects the topmost nodes that load later. */
  private _getRootAsRow(): Row[] {
    return this._oRootNode ? [{ row: NONE, node: this._oRootNode }] : [];
  }

  private _getLoadedRows(first = 0, last = Infinity): Row[] {
    const start = Math.max(first, 0);
    const nodes = this._aRowIndexMap.slice(start, Math.max(last + 1, 0));
    return nodes.flatMap((node, offset) => (node ? { row: start + offset, node } : []));
  }
}

function inOnlyOne(first: number[], second: number[]): number[] {
  const rows = new Set(first);
  for (const row of second) if (!rows.delete(row)) rows.add(row);
  return [...rows];
}
