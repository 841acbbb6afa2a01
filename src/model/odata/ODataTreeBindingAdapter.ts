import { addRowOperations, servesRows } from "../rowAdapter";
import { NodeTree } from "./treeRows/nodeTree";
import { TreeRows } from "./treeRows/treeRows";
import { TreeSelection } from "./treeRows/treeSelection";
import type ODataTreeBinding from "./v2/ODataTreeBinding";

/** A tree binding to which the adapter has been applied. */
export type { TreeRows };

/**
 * Lets a table read a tree binding as a flat list of rows, which it expands, collapses and selects by index:
 * `ODataTreeBindingAdapter.apply(binding)`. A binding that serves rows already stays as it is.
 */
export default function ODataTreeBindingAdapter(this: ODataTreeBinding): void {
  if (servesRows(this)) return;
  addRowOperations(this, NodeTree.prototype, TreeSelection.prototype, TreeRows.prototype);
  this._initRows();
}
