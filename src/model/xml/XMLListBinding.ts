import { declareClass, published } from "../../base/classes";
import { isEqualNode, serializeXML } from "../../kit/xml";
import ClientListBinding from "../ClientListBinding";
import type XMLModel from "./XMLModel";

/** Binds the elements that a path finds in an XML model. */
@published
export default class XMLListBinding extends declareClass(ClientListBinding, "qel.ui.model.xml.XMLListBinding") {
  declare oModel: XMLModel;
  declare oList: Node[];

  protected override _readCollection(): Node[] | undefined {
    return this.oModel._getObject(this.sPath, this.oContext);
  }

  protected override _copyEntry(node?: Node): Node | undefined {
    return node?.cloneNode(true);
  }

  protected override _isSameEntry(a?: Node, b?: Node): boolean {
    return !!a && isEqualNode(a, b);
  }

  /** The words of the markup are sorted, since the order of attributes does not count. */
  protected override _fingerprintEntry(node?: Node): string {
    const words = node ? serializeXML(node).split(/[\s<>/]/) : [];
    return words.sort().join();
  }

  /** Without extended change detection only the number of elements counts, as long as the document is the same. */
  protected override _isUpToDate(nodes?: Node[]): boolean {
    if (nodes?.length !== this.oList.length) return false;
    if (!this.bUseExtendedChangeDetection) return nodes[0].ownerDocument === this.oList[0].ownerDocument;
    return nodes.every((node, index) => isEqualNode(node, this.oList[index]));
  }
}
