import { declareClass, published } from "../../base/classes";
import ClientPropertyBinding from "../ClientPropertyBinding";

/** Binds one member of a message. The model refuses what is written to it. */
@published
export default class MessagePropertyBinding extends declareClass(
  ClientPropertyBinding,
  "qel.ui.model.message.MessagePropertyBinding",
) {}
