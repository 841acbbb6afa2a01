import { declareClass, published } from "../../base/classes";
import ClientListBinding from "../ClientListBinding";

/** Binds the list of messages. */
@published
export default class MessageListBinding extends declareClass(
  ClientListBinding,
  "qel.ui.model.message.MessageListBinding",
) {
  protected override _readCollection(): unknown[] | undefined {
    const value = this.oModel._getObject(this.sPath, this.oContext);
    return Array.isArray(value) ? value : undefined;
  }

  /** Returns the same for any list: messages that come and go outside the window are no change. */
  protected override _getSizes(): string {
    return "";
  }
}
