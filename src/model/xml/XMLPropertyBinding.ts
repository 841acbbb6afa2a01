import { declareClass, published } from "../../base/classes";
import ClientPropertyBinding from "../ClientPropertyBinding";
import { textOf } from "./nodes";

/** Binds an attribute or the text of an element in an XML model. */
@published
export default class XMLPropertyBinding extends declareClass(
  ClientPropertyBinding,
  "qel.ui.model.xml.XMLPropertyBinding",
) {
  /** Compares by text, since a document holds nothing else: 5 is the same as "5", while 7 differs from "007". */
  protected override _holds(value: unknown): boolean {
    return textOf(value) === textOf(this.oValue);
  }
}
