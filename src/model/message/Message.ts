import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import { log } from "../../kit/log";
import { uid } from "../../kit/uid";
import { MessageType } from "./messageType";
import MessageProcessor from "./MessageProcessor";

export interface MessageSettings {
  id?: string;
  message?: string;
  description?: string;
  type?: MessageType;
  code?: string;
  /** What the message is about, in the processor's terms: a path of a model, or "controlId/propertyName". */
  target?: string;
  processor?: MessageProcessor | null;
  /** A persistent message goes only with the message manager's `removeAllMessages`. */
  persistent?: boolean;
  /** The message reports a technical problem and not one of the data. */
  technical?: boolean;
}

/** One piece of feedback about data. Its members are named as its settings, which is how bindings read them. */
@published
export default class Message extends declareClass(BaseObject, "qel.ui.core.message.Message") {
  readonly id: string;
  message?: string;
  description?: string;
  type?: MessageType;
  code?: string;
  target?: string;
  processor?: MessageProcessor | null;
  persistent: boolean;
  technical: boolean;

  constructor(settings: MessageSettings) {
    super();
    this.id = settings.id || uid();
    this.message = settings.message;
    this.description = settings.description;
    this.type = settings.type;
    this.code = settings.code;
    this.target = settings.target;
    this.processor = settings.processor;
    this.persistent = settings.persistent || false;
    this.technical = settings.technical || false;
  }

  getId(): string {
    return this.id;
  }

  getMessage(): string | undefined {
    return this.message;
  }

  setMessage(message: string): void {
    this.message = message;
  }

  getDescription(): string | undefined {
    return this.description;
  }

  setDescription(description: string): void {
    this.description = description;
  }

  getType(): MessageType | undefined {
    return this.type;
  }

  setType(type: MessageType): void {
    if (Object.hasOwn(MessageType, type)) this.type = type;
    else log.error("MessageType must be of type qel.ui.core.MessageType");
  }

  getCode(): string | undefined {
    return this.code;
  }

  setCode(code: string): void {
    this.code = code;
  }

  getTarget(): string | undefined {
    return this.target;
  }

  setTarget(target: string): void {
    this.target = target;
  }

  getMessageProcessor(): MessageProcessor | null | undefined {
    return this.processor;
  }

  setMessageProcessor(processor: MessageProcessor): void {
    if (processor instanceof MessageProcessor) this.processor = processor;
    else log.error("MessageProcessor must be an instance of qel.ui.core.message.MessageProcessor");
  }

  getPersistent(): boolean {
    return this.persistent;
  }

  setPersistent(persistent: boolean): void {
    this.persistent = persistent;
  }

  getTechnical(): boolean {
    return this.technical;
  }

  setTechnical(technical: boolean): void {
    this.technical = technical;
  }
}
