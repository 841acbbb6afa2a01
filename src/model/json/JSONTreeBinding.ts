import { declareClass, published } from "../../base/classes";
import { isObject } from "../../kit/objects";
import ClientTreeBinding from "../ClientTreeBinding";

/** Binds the nested objects and arrays of a JSON model. */
@published
export default class JSONTreeBinding extends declareClass(ClientTreeBinding, "qel.ui.model.json.JSONTreeBinding") {
  /**
   * Accepts only objects. A member that holds null is an empty field, not a child.
   * @internal
   */
  protected override _isChildMember(value: unknown): boolean {
    return isObject(value);
  }
}
