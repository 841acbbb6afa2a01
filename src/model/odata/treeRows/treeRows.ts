import { assert } from "../../../kit/assert";
import type Context from "../../Context";
import type { ContextChangeEvents } from "../../rowAdapter";
import TreeAutoExpandMode from "../../TreeAutoExpandMode";
import { covers, endOf, mergeSections, span } from "../sectionLists";
import type { Section } from "../sections";
import { LEVEL_MARKER } from "../v2/tree/nodes";
import type { NodeState, TreeNode } from "./layout";
import { ROOT_GROUP_ID } from "./nodeTree";
import { TreeSelection } from "./treeSelection";

export interface RowChangeParameters {
  /** The rows of the window that `getContexts` was asked for which now have another context than before. */
  rowIndices: number[];
}

export interface TreeRows extends ContextChangeEvents<RowChangeParameters> {}

/**
 * The rows of a tree. Expanding and collapsing change only the states of the nodes and fire "change"; the next
 * `getContexts` builds the tree anew from those states.
 */
export abstract class TreeRows extends TreeSelection {
  _iThreshold!: number;
  /** Whether collapsing a node also collapses those below it. True at first. */
  bCollapseRecursive!: boolean;

  /** Returns the contexts of a window of rows, with undefined for a row that is being loaded; "change" will follow. */
  getContexts(startIndex?: number, length?: number, threshold?: number): (Context | undefined)[] {
    const window = { startIndex: startIndex || 0, length: length || this.oModel.iSizeLimit };
    const before = this._getWindowContexts(window);
    this._iPageSize = Math.max(this._iPageSize, window.length);
    this._iThreshold = threshold || 0;

    // What the binding has loaded ahead fills a gap at once, and may expand and bring new gaps.
    do this._buildTree(window.startIndex, window.length);
    while (this._addMissingSections(window));

    const contexts = this._getWindowContexts(window);
    const offsets = Array.from({ length: Math.max(before.length, contexts.length) }, (_, offset) => offset);
    const changed = offsets.filter((offset) => before[offset] !== contexts[offset]);
    if (changed.length > 0)
      this._fireContextChange({ rowIndices: changed.map((offset) => window.startIndex + offset) });
    return contexts;
  }

  isGrouped(): boolean {
    return true;
  }

  isExpanded(row: number): boolean {
    return this.findNode(row)?.nodeState?.expanded ?? false;
  }

  /** Expands the node of a row. Its children appear with the next `getContexts`. */
  expand(row: number): void {
    const state = this._requireState(row);
    if (!state) return;
    this._setExpanded(state, true);
    this._fireChange();
  }

  /** Collapses a node. The rows that disappear lose their selection, without a selection event. */
  collapse(rowOrState: number | NodeState, suppressChange?: boolean): void {
    const state = typeof rowOrState === "object" ? rowOrState : this._requireState(rowOrState);
    if (!state) return;
    this._collapseNodes([state]);
    if (!suppressChange) this._fireChange();
  }

  toggleIndex(row: number): void {
    const node = this.findNode(row);
    assert(node, `There is no node at index ${row}.`);
    if (node?.nodeState.expanded) this.collapse(row);
    else if (node) this.expand(row);
  }

  /** Expands the given number of levels. Deeper nodes that are open stay open. */
  expandToLevel(level?: number): void {
    this._mTreeState.collapsed = {};
    this.setNumberOfExpandedLevels(level);
    this._fireChange();
  }

  /** Collapses the nodes of one level, by default the topmost. */
  collapseToLevel(level?: number): void {
    const groupLevel = Math.max(level || 0, 0) + 1;
    const expanded = Object.values(this._mTreeState.expanded);
    this._collapseNodes(expanded.filter(({ groupID }) => this._getGroupIdLevel(groupID) === groupLevel));
    this._fireChange();
  }

  setCollapseRecursive(recursive?: boolean): void {
    this.bCollapseRecursive = !!recursive;
  }

  /** Forgets the loaded nodes. Even with a context, it also forgets all that was expanded, collapsed or selected. */
  override resetData(context?: Context | null): void {
    super.resetData(context);
    this._oRootNode = undefined;
    this._numberRows();
    this._iPageSize = 0;
    this.clearSelection();
    this._createTreeState();
  }

  /**
   * Sets the fields of the adapter, which has no constructor.
   * @internal
   */
  _initRows(): void {
    this._createTreeState();
    this._numberRows();
    this._iPageSize = 0;
    this._iThreshold = 0;
    this.bCollapseRecursive = true;
  }

  /** Builds the node tree from the node states. The first time, the given window becomes the root's first section. */
  _buildTree(startIndex: number, length: number): void {
    let nodeState = this._getNodeState(ROOT_GROUP_ID);
    if (!nodeState) {
      nodeState = this._createNodeState({ groupID: ROOT_GROUP_ID, sum: true, sections: [{ startIndex, length }] });
      this._setExpanded(nodeState, true);
    }
    const autoExpand = Number(this.iNumberOfExpandedLevels) + 1;
    const root = this._createNode({ context: null, parent: null, level: -1, nodeState, autoExpand });
    root.isArtificial = true;
    this._oRootNode = root;
    if (this._mTreeState.expanded[ROOT_GROUP_ID]) this._loadChildContexts(root);
    this._numberRows();
  }

  _loadChildContexts(node: TreeNode): void {
    if (!this.nodeHasChildren(node)) return;
    const size = (node.isArtificial && this._showsRootNode() ? 1 : this._getGroupSize(node)) ?? 0;
    node.children.length = Math.max(node.children.length, size);

    for (const { startIndex, length } of this._getSectionsToRead(node, size)) {
      const contexts = node.context
        ? this.getNodeContexts(node.context, startIndex, length, this._iThreshold)
        : this.getRootContexts(startIndex, length, this._iThreshold);
      // A single root is answered for any start index.
      if (size > 0 && startIndex >= size) continue;
      for (const [offset, context] of contexts.entries())
        if (context) this._addChild(node, context, startIndex + offset);
    }
    node.magnitude += size;
  }

  private _showsRootNode(): boolean {
    return this.bDisplayRootNode && this._getRootNodeId() !== LEVEL_MARKER && !this._bRootMissing;
  }

  private _getSectionsToRead({ autoExpand, nodeState }: TreeNode, size: number): Section[] {
    if (autoExpand >= 0 && this.mParameters.autoExpandMode === TreeAutoExpandMode.Bundled) return [span(0, size)];
    if (size === 0) return nodeState.sections;
    return nodeState.sections.map(({ startIndex, length }) => ({
      startIndex,
      length: Math.max(Math.min(length, size - startIndex), 0),
    }));
  }

  private _addChild(parent: TreeNode, context: Context, position: number): void {
    const earlier = parent.children[position];
    const fresh = this._createNode({
      context,
      parent,
      level: parent.level + 1,
      positionInParent: position,
      autoExpand: Math.max(parent.autoExpand - 1, -1),
      children: earlier?.children,
    });
    const child = (parent.children[position] = earlier ? Object.assign(earlier, fresh) : fresh);
    child.isLeaf = !this.nodeHasChildren(child);
    if (child.isLeaf) parent.numberOfLeafs++;

    const { groupID, nodeState, autoExpand } = child;
    const joinsSelection = parent.nodeState.selectAllMode && !this._mTreeState.deselected[groupID];
    if (joinsSelection) this.setNodeSelection(nodeState, true);

    const opens = (autoExpand > 0 || nodeState.expanded) && this.isGrouped();
    if (!opens || child.isLeaf || this._mTreeState.collapsed[groupID]) return;
    if (autoExpand > 0 && joinsSelection) nodeState.selectAllMode ??= true;
    this._setExpanded(nodeState, true);
    this._loadChildContexts(child);
    parent.magnitude += child.magnitude;
    parent.numberOfLeafs += child.numberOfLeafs;
  }

  /** Adds the gaps in a window to the sections that the next `_buildTree` reads. Returns false if none was new. */
  private _addMissingSections(window: Section): boolean {
    let added = false;
    for (const { parent, row, startIndex, length } of this._oLayout.gaps) {
      const from = Math.max(window.startIndex - row, 0);
      const to = Math.min(endOf(window) - row, length);
      const missing = span(startIndex + from, startIndex + to);
      const { nodeState } = parent;
      if (from >= to || nodeState.sections.some((section) => covers(section, missing))) continue;
      nodeState.sections = mergeSections(nodeState.sections, missing);
      added = true;
    }
    return added;
  }

  private _getWindowContexts(window: Section): (Context | undefined)[] {
    return Array.from(this._aRowIndexMap.slice(window.startIndex, endOf(window)), (node) => node?.context ?? undefined);
  }

  /** Collapses several nodes, and deselects what lies below them, in one pass over the tree state. */
  private _collapseNodes(states: readonly NodeState[]): void {
    const groupIDs = new Set(states.map(({ groupID }) => groupID));
    const below = (candidates: Record<string, NodeState>) =>
      Object.values(candidates).filter(({ groupID }) => hasAncestorAmong(groupID, groupIDs));

    for (const state of states) {
      this._setExpanded(state, false);
      state.selectAllMode = false;
    }
    if (this.bCollapseRecursive) for (const inner of below(this._mTreeState.expanded)) this._setExpanded(inner, false);
    for (const inner of below(this._mTreeState.selected)) {
      inner.selectAllMode = false;
      this.setNodeSelection(inner, false);
    }
  }

  private _requireState(row: number): NodeState | undefined {
    const node = this.findNode(row);
    assert(node, `No node found for index ${row}`);
    return node?.nodeState;
  }

  private _setExpanded(state: NodeState, expanded: boolean): void {
    this._updateTreeState({ groupID: state.groupID, fallbackNodeState: state, expanded });
  }
}

function hasAncestorAmong(groupID: string, candidates: ReadonlySet<string>): boolean {
  for (let end = 1; end > 0 && end < groupID.length; end = groupID.indexOf("/", end) + 1) {
    if (candidates.has(groupID.slice(0, end))) return true;
  }
  return false;
}
