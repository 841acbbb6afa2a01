import { declareClass, published } from "../../base/classes";
import { isEqualNode, serializeXML } from "../../kit/xml";
import ClientListBinding from "../ClientListBinding";
import type { Likeness } from "../listDiff";
import type XMLModel from "./XMLModel";

/** Binds the elements that a path finds in an XML model. */
@published
export default class XMLListBinding extends declareClass(ClientListBinding, "qel.ui.model.xml.XMLListBinding") {
  declare oModel: XMLModel;
  declare oList: Node[];

  protected override _readCollection(): Node[] | undefined {
    return this.oModel._getObject(this.sPath, this.oContext);
  }

  protected override _copyEntries(nodes: (Node | undefined)[]): (Node | undefined)[] {
    return nodes.map((node) => node?.cloneNode(true));
  }

  protected override _createLikeness(): Likeness {
    return {
      same: (a, b) => !!a && isEqualNode(a as Node, b as Node | undefined),
      keyOf: (node) => (node ? sortedWordsOf(node as Node) : ""),
    };
  }

  /**
   * Compares the list with the model. Without extended change detection, it matters only which elements there are, and in
   * which order.
   */
  protected override _isUpToDate(nodes?: Node[]): boolean {
    if (nodes?.length !== this.oList.length) return false;
    const isSame = this.bUseExtendedChangeDetection ? isEqualNode : Object.is;
    return nodes.every((node, index) => isSame(node, this.oList[index]));
  }
}

/** Returns the words of a node's markup, sorted, since the order of attributes does not count. */
function sortedWordsOf(node: Node): string {
  return serializeXML(node)
    .split(/[\s<>/]/)
    .sort()
    .join();
}
