import { declareClass, published } from "../../base/classes";
import EventProvider from "../../base/EventProvider";
import { uid } from "../../kit/uid";
import type { AttachArguments, Handler } from "../events";
import type Message from "./Message";

export type MessagesByTarget = Record<string, Message[]>;

export interface MessageChangeParameters {
  /** The messages that no longer hold. */
  oldMessages?: Message[] | MessagesByTarget;
  newMessages?: Message[];
}

/** The owner of one kind of messages. It knows what their targets mean and brings them to whatever shows them. */
@published
export default abstract class MessageProcessor extends declareClass(
  EventProvider,
  "qel.ui.core.message.MessageProcessor",
  { abstract: true },
) {
  readonly id = uid();

  getId(): string {
    return this.id;
  }

  /** Receives the processor's messages after every change. The map belongs to the message manager: only read it. */
  setMessages(_messages?: MessagesByTarget): void {}

  /** Brings the processor's consumers up to date with its messages. */
  checkMessages(): void {}

  attachMessageChange(...args: AttachArguments<MessageChangeParameters>): this {
    return this.attachEvent("messageChange", ...args);
  }

  detachMessageChange(handler: Handler<MessageChangeParameters>, listener?: object): this {
    return this.detachEvent("messageChange", handler, listener);
  }

  /** Reports messages to the message manager, if the processor is registered there. */
  fireMessageChange(parameters?: MessageChangeParameters): this {
    return this.fireEvent("messageChange", parameters);
  }
}
