import { assert } from "../../../kit/assert";
import { log } from "../../../kit/log";
import ODataTreeBinding from "../v2/ODataTreeBinding";
import { type Layout, layOut, type NodeState, type TreeNode } from "./layout";

export const ROOT_GROUP_ID = "/";

/** The node states that outlive a node tree, by group id. */
export interface TreeState {
  expanded: Record<string, NodeState>;
  /** These never expand automatically. */
  collapsed: Record<string, NodeState>;
  selected: Record<string, NodeState>;
  /** These are passed over by the select-all mode. */
  deselected: Record<string, NodeState>;
}

export type NodeMatcher<Receiver> = (this: Receiver, node?: TreeNode, position?: number, parent?: TreeNode) => unknown;

/** The row adapter's records: the node tree of the last building with its rows, and the states of the nodes. */
export abstract class NodeTree extends ODataTreeBinding {
  /** The artificial root, which is not a row. */
  _oRootNode?: TreeNode;
  _aRowIndexMap!: Layout["nodesByRow"];
  _mTreeState!: TreeState;
  protected _oLayout!: Layout;

  /** Nothing for a gap, and beyond the last row. */
  findNode(row: number): TreeNode | undefined {
    return this._aRowIndexMap[row];
  }

  /** The number of rows as of the last `getContexts`, gaps included. */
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

  /** Without a `nodeState`, the node gets the one of its group id. */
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

  /** 0 for the artificial root, so one more than the node's `level`. */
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

  /** Unless told otherwise, a node begins with one page of its children. */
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

  /** Walks like `_map` and collects what matches. True when it stopped because it had enough. */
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

  protected _numberRows(): void {
    this._oLayout = layOut(this._oRootNode);
    this._aRowIndexMap = this._oLayout.nodesByRow;
  }
}
