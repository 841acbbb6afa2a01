import type Context from "../../Context";
import type { Section } from "../sections";

/** What is remembered of a node from one building of the tree to the next. */
export interface NodeState {
  groupID: string;
  expanded: boolean;
  selected: boolean;
  /** While true, the node's children are selected as they load. */
  selectAllMode?: boolean;
  /** The ranges of children that have been asked for. They never overlap. */
  sections: Section[];
  /** Marks the state of the artificial root. */
  sum?: boolean;
}

export interface TreeNode {
  /** The node's context, or null for the artificial root. */
  context: Context | null;
  /** The keys from the top down to this node, such as /A/B/. It begins with the id of every ancestor. */
  groupID: string;
  /** 0 for the topmost rows. */
  level: number;
  /** As many slots as the node has children. An empty one is a gap: a row that is not loaded. */
  children: (TreeNode | undefined)[];
  parent?: TreeNode | null;
  positionInParent?: number;
  nodeState: NodeState;
  isLeaf: boolean;
  /** The number of rows below the node. */
  magnitude: number;
  numberOfTotals: number;
  numberOfLeafs: number;
  /** How many levels still expand by themselves, beginning with this node. */
  autoExpand: number;
  isArtificial?: boolean;
}

/** A run of children that are not loaded, and the row of its first. */
export interface Gap extends Section {
  parent: TreeNode;
  row: number;
}

export interface Layout {
  /** As long as there are rows, with holes at the gaps. */
  nodesByRow: (TreeNode | undefined)[];
  rowsByGroupID: Map<string, number>;
  gaps: Gap[];
}

/** Numbers the rows below the root. A run of gaps is one step, so the work follows what is loaded. */
export function layOut(root: TreeNode | undefined): Layout {
  const layout: Layout = { nodesByRow: [], rowsByGroupID: new Map(), gaps: [] };
  let row = 0;

  function placeChildren(parent: TreeNode): void {
    let next = 0;
    function skipTo(position: number): void {
      if (position > next) layout.gaps.push({ parent, row, startIndex: next, length: position - next });
      row += position - next;
      next = position + 1;
    }

    parent.children.forEach((child, position) => {
      if (!child) return;
      skipTo(position);
      layout.nodesByRow[row] = child;
      layout.rowsByGroupID.set(child.groupID, row++);
      placeChildren(child);
    });
    skipTo(parent.children.length);
  }

  if (root) placeChildren(root);
  layout.nodesByRow.length = row;
  return layout;
}
