import { declareClass, published } from "../../base/classes";
import type Message from "../../core/message/Message";
import type MessageManager from "../../core/message/MessageManager";
import { log } from "../../kit/log";
import type { BindingParameters } from "../Binding";
import BindingMode from "../BindingMode";
import ClientModel from "../ClientModel";
import Context from "../Context";
import type { Filters } from "../Filter";
import { memberOf, segmentsOf } from "../paths";
import type { Sorters } from "../Sorter";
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

  override bindProperty(
    path: string,
    context?: Context | null,
    parameters?: BindingParameters,
  ): MessagePropertyBinding {
    return new MessagePropertyBinding(this, path, context, parameters);
  }

  override bindList(
    path: string,
    context?: Context | null,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: BindingParameters,
  ): MessageListBinding {
    return new MessageListBinding(this, path, context, sorters, filters, parameters);
  }

  override _getObject(path = "", start?: unknown): unknown {
    const startNode = start instanceof Context ? this._getObject(start.getPath()) : (start ?? undefined);
    return segmentsOf(path).reduce<unknown>(
      (node, name) => node && memberOf(node, name),
      path.startsWith("/") ? this.oData : startNode,
    );
  }
}
