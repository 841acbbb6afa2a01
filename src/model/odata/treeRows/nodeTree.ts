import { assert } from "../../../kit/assert";
import { log } from "../../../kit/log";
import ODataTreeBinding from "../v2/ODataTreeBinding";
import { type Layout, layOut, type NodeState, type TreeNode } from "./layout";

export const ROOT_GROUP_ID = "/";

/** The node states that outlive a node tree, by group id. */
export interface TreeState {
  expanded: Record<string, NodeState>;
  /** The nodes that were collapsed, and so no longer expand automatically. */
  collapsed: Record<string, NodeState>;
  selected: Record<string, NodeState>;
  /** The nodes that were deselected, which the select-all mode passes over. */
  deselected: Record<string, NodeState>;
}

export type NodeMatcher<Receiver> = (this: Receiver, node?: TreeNode, position?: number, parent?: TreeNode) => unknown;

/** The row adapter's records: the node tree of the last building with its rows, and the states of the nodes. */
export abstract class NodeTree extends ODataTreeBinding {
  /** The artificial root, which is not a row. */
  _oRootNode?: TreeNode;
  _aRowIndexMap!: Layout["nodesByRow"];
  _mTreeState!: TreeState;
  /** @internal */
  protected _oLayout!: Layout;

  /** Returns the node of a row; undefined for a row that is not loaded or does not exist. */
  findNode(row: number): TreeNode | undefined {
    return this._aRowIndexMap[row];
  }

  /** Returns the number of rows as of the last `getContexts`, including those that are not loaded. */
  getLength(): number {
    return this._aRowIndexMap.length;
  }

  nodeHasChildren(node?: TreeNode | null): boolean {
    assert(node, "ODataTreeBindingAdapter.nodeHasChildren: No node given!");
    return !!node && (!!node.isArtificial || super.hasChildren(node.context));
  }

  _getGroupSize(node: TreeNode): number | undefined {
    return this.getChildCount(node.context);
  }

  /** Creates a node. Unless a `nodeState` is given, it gets the one that is remembered for its group id. */
  _createNode(values: Partial<TreeNode> = {}): TreeNode {
    const { context, parent, nodeState, positionInParent } = values;
    const groupID = context === undefined ? "" : this._calculateGroupID({ context, parent });
    return {
      context: context ?? null,
      groupID,
      parent,
      positionInParent,
      nodeState: nodeState ?? this._getNodeState(groupID) ?? this._createNodeState({ groupID }),
      level: values.level ?? 0,
      children: values.children ?? [],
      isLeaf: values.isLeaf ?? false,
      magnitude: values.magnitude ?? 0,
      numberOfTotals: values.numberOfTotals ?? 0,
      numberOfLeafs: values.numberOfLeafs ?? 0,
      autoExpand: values.autoExpand ?? 0,
    };
  }

  _calculateGroupID({ context, parent }: Pick<TreeNode, "context" | "parent">): string {
    if (!context) return ROOT_GROUP_ID;
    const key = this.bHasTreeAnnotations
      ? String(this._getHierarchyValue(context, "hierarchy-node-for"))
      : context.getPath().replace(/^\//, "");
    const segment = key.replace(/[%/]/g, encodeURIComponent);
    if (parent) return `${parent.groupID.replace(/\/$/, "")}/${segment}/`;
    return this.bHasTreeAnnotations ? `/${segment}/` : `/${segment}`;
  }

  /** Returns the depth of a group id: 0 for the artificial root, so one more than the node's `level`. */
  _getGroupIdLevel(groupID?: string | null): number {
    if (groupID != null) return groupID.split("/").length - 2;
    log.warning("assertion failed: no need to determine level of group ID = null");
    return -1;
  }

  _createTreeState(): TreeState {
    return (this._mTreeState = { expanded: {}, collapsed: {}, selected: {}, deselected: {} });
  }

  _getNodeState(groupID: string): NodeState | undefined {
    const { expanded, collapsed, selected, deselected } = this._mTreeState;
    return expanded[groupID] ?? collapsed[groupID] ?? selected[groupID] ?? deselected[groupID];
  }

  /** Creates a node state, which by default asks for the first page of the node's children. */
  _createNodeState({ groupID, expanded = false, sum, sections }: Partial<NodeState> & { groupID: string }): NodeState {
    sections ??= [{ startIndex: 0, length: this._iPageSize || this.oModel.iSizeLimit }];
    return { groupID, expanded, selected: false, sections, ...(sum && { sum }) };
  }

  /** Records a node as expanded or as collapsed. */
  _updateTreeState(change: { groupID: string; expanded: boolean; fallbackNodeState?: NodeState }): void {
    const { groupID, expanded, fallbackNodeState } = change;
    const state = this._getNodeState(groupID) ?? fallbackNodeState;
    if (!state) return;
    state.expanded = expanded;
    this._mTreeState[expanded ? "expanded" : "collapsed"][groupID] = state;
    delete this._mTreeState[expanded ? "collapsed" : "expanded"][groupID];
  }

  /** Visits a node and everything below it in row order. A gap is visited as no node. */
  _map(node: TreeNode | undefined, visit: (this: this, node?: TreeNode) => void): void {
    visit.call(this, node);
    for (const child of node?.children ?? []) this._map(child, visit);
  }

  /** Walks like `_map` and collects what matches. Returns true when it stopped at the maximum. */
  _match(
    node: TreeNode | undefined,
    results: (TreeNode | undefined)[],
    maximum: number | undefined,
    matches: NodeMatcher<this>,
    position?: number,
    parent?: TreeNode,
  ): boolean {
    if (results.length === maximum) return true;
    if (matches.call(this, node, position, parent)) results.push(node);
    for (const [index, child] of (node?.children ?? []).entries()) {
      if (this._match(child, results, maximum, matches, index, node)) return true;
    }
    return false;
  }

  /** @internal */
  protected _numberRows(): void {
    this._oLayout = layOut(this._oRootNode);
    this._aRowIndexMap = this._oLayout.nodesByRow;
  }
}
