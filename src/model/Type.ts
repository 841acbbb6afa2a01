import { declareClass, published } from "../base/classes";
import BaseObject from "../base/Object";

/** The root of all types that a binding can convert its value with. */
@published
export default abstract class Type extends declareClass(BaseObject, "qel.ui.model.Type", {
  abstract: true,
  publicMethods: ["getName"],
}) {
  sName = "Type";

  getName(): string {
    return this.sName;
  }

  override toString(): string {
    return `Type ${this.getMetadata().getName()}`;
  }
}
