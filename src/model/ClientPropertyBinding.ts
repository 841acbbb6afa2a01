import { declareClass, published } from "../base/classes";
import type { ClientDataSource } from "./ClientModel";
import { HeldValueBinding } from "./heldValueBinding";
import { lastSegmentOf } from "./paths";

/** As the last segment of a path, it stands for the key under which the context's object is found in its parent. */
const NAME_SEGMENT = "__name__";

/** The base of the property bindings of in-memory models. */
@published
export default abstract class ClientPropertyBinding extends declareClass(
  HeldValueBinding<ClientDataSource>,
  "qel.ui.model.ClientPropertyBinding",
) {
  override _getValue(): unknown {
    if (this.sPath.endsWith(NAME_SEGMENT) && lastSegmentOf(this.sPath) === NAME_SEGMENT) {
      return this.oContext ? lastSegmentOf(this.oContext.getPath()) : undefined;
    }
    return this.oModel.getProperty(this.sPath, this.oContext);
  }
}
