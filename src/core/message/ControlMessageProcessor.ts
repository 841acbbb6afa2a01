import { declareClass, published } from "../../base/classes";
import { getCore } from "../../kit/core";
import { getOwn } from "../../kit/objects";
import MessageProcessor, { type MessagesByTarget } from "./MessageProcessor";

/** Owns the messages whose target is "controlId/propertyName", and hands them to those controls. */
@published
export default class ControlMessageProcessor extends declareClass(
  MessageProcessor,
  "qel.ui.core.message.ControlMessageProcessor",
) {
  mMessages: MessagesByTarget = {};

  override setMessages(messages: MessagesByTarget = {}): void {
    const droppedTargets = Object.keys(this.mMessages).filter((target) => !Object.hasOwn(messages, target));
    this.mMessages = messages;
    for (const target of droppedTargets) this._deliver(target);
    this.checkMessages();
  }

  override checkMessages(): void {
    for (const target of Object.keys(this.mMessages)) this._deliver(target);
  }

  private _deliver(target: string): void {
    const [controlId, property] = target.split("/");
    const control = getCore().byId(controlId);
    if (!control) return;

    const messages = getOwn(this.mMessages, target) ?? [];
    const binding = control.getBinding(property);
    if (binding) binding._fireMessageChange({ messageSource: "control", messages });
    else control.updateMessages(property, messages);
  }
}
