import { declareClass, published } from "../../base/classes";
import { getCore } from "../../kit/core";
import { getOwn } from "../../kit/objects";
import MessageProcessor, { type MessagesByTarget } from "../../model/message/MessageProcessor";

/** The emptied lists that their controls have been told of. The manager makes a new list with each removal. */
const deliveredEmpty = new WeakSet<object>();

/** Owns the messages whose target is "controlId/propertyName", and hands them to those controls. */
@published
export default class ControlMessageProcessor extends declareClass(
  MessageProcessor,
  "qel.ui.core.message.ControlMessageProcessor",
) {
  mMessages: MessagesByTarget = {};
  /** The map held before, while a new one is handed out: its targets may have lost their messages. */
  mOldMessages?: MessagesByTarget;

  override setMessages(messages?: MessagesByTarget | null): void {
    this.mOldMessages = this.mMessages;
    this.mMessages = messages ?? {};
    this.checkMessages();
    delete this.mOldMessages;
  }

  override checkMessages(): void {
    for (const target of Object.keys({ ...this.mOldMessages, ...this.mMessages })) this._deliver(target);
  }

  private _deliver(target: string): void {
    const [controlId, property] = target.split("/");
    const control = getCore().byId(controlId);
    if (!control) return;

    const messages = getOwn(this.mMessages, target) ?? [];
    // Telling a control twice would reset a value state that the application has set since.
    if (deliveredEmpty.has(messages) && messages.length === 0) return;
    if (messages.length === 0) deliveredEmpty.add(messages);

    const binding = control.getBinding(property);
    if (binding) binding._fireMessageChange({ messageSource: "control", messages });
    else control.updateMessages(property, messages);
  }
}
