/*
 * Serves a list of messages to bindings through paths, in one direction only. `setData` swaps the
 * whole list and then has the bindings checked, which read it back through `_getObject`. Writing
 * through a path is refused with a logged error.
 */
import { declareClass, published } from "../../base/classes";
import type Message from "./Message";
import type MessageManager from "../../core/message/MessageManager";
import { log } from "../../kit/log";
import BindingMode from "../BindingMode";
import ClientModel from "../ClientModel";
import Context from "../Context";
import type { ListArguments, PathArguments } from "../Model";
import { memberOf, segmentsOf } from "../paths";
import MessageListBinding from "./MessageListBinding";
import MessagePropertyBinding from "./MessagePropertyBinding";

/** A read-only view of the message manager's messages: "/" is their list, "/0/message" the text of the first. */
@published
export default class MessageModel extends declareClass(ClientModel, "qel.ui.model.message.MessageModel") {
  override oData: Message[] = [];
  override sDefaultBindingMode: BindingMode = BindingMode.OneWay;
  override mSupportedBindingModes = { OneWay: true, TwoWay: false, OneTime: false };
  oMessageManager?: MessageManager;

  constructor(manager?: MessageManager) {
    super();
    this.oMessageManager = manager;
  }

  override getData(): Message[] {
    return this.oData;
  }

  setData(messages: Message[]): void {
    // The new list must be in place before the check, or the bindings would compare against the
    // old one.
    this.oData = messages;
    this.checkUpdate();
  }

  override getProperty(path?: string, start?: unknown): unknown {
    return this._getObject(path, start);
  }

  override setProperty(_path: string, _value: unknown, _context?: Context | null): boolean {
    log.error(`${this.toString()}not implemented: Only 'OneWay' binding mode supported`);
    return false;
  }

  override bindProperty(...args: PathArguments): MessagePropertyBinding {
    return new MessagePropertyBinding(this, ...args);
  }

  override bindList(...args: ListArguments): MessageListBinding {
    return new MessageListBinding(this, ...args);
  }

  override _getObject(path = "", start?: unknown): unknown {
    // A context is first resolved by its own path: "message" with the context "/0" starts at the
    // first message. A null start counts as none, so a relative path then yields undefined.
    const startNode = start instanceof Context ? this._getObject(start.getPath()) : (start ?? undefined);
    return segmentsOf(path).reduce<unknown>(
      (node, name) => node && memberOf(node, name),
      path.startsWith("/") ? this.oData : startNode,
    );
  }
}
