import { declareClass, published } from "../../base/classes";
import { isObject } from "../../kit/objects";
import ClientListBinding, { type Collection } from "../ClientListBinding";

/** Binds the entries of an array, or the members of an object, in a JSON model. */
@published
export default class JSONListBinding extends declareClass(ClientListBinding, "qel.ui.model.json.JSONListBinding") {
  protected override _readCollection(): Collection | undefined {
    const value = this.oModel._getObject(this.sPath, this.oContext);
    return isObject(value) ? value : undefined;
  }
}
