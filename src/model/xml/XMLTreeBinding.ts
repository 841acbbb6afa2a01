import { declareClass, published } from "../../base/classes";
import ClientTreeBinding, { type Candidate } from "../ClientTreeBinding";
import { childElementsOf } from "./nodes";
import type XMLModel from "./XMLModel";

/** Binds the element hierarchy of an XML model. */
@published
export default class XMLTreeBinding extends declareClass(ClientTreeBinding, "qel.ui.model.xml.XMLTreeBinding") {
  declare oModel: XMLModel;

  /**
   * Lists the child elements, each under its name and its position among the siblings of that name.
   * @internal
   */
  protected override _getCandidates(nodePath: string): Candidate[] {
    const node = this.oModel.getObject(nodePath);
    const counts = new Map<string, number>();
    return (node ? childElementsOf(node) : []).map((element) => {
      const { nodeName } = element;
      const position = counts.get(nodeName) ?? 0;
      counts.set(nodeName, position + 1);
      return [`${nodeName}/${position}`, element];
    });
  }
}
