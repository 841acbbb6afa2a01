import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider from "../../base/EventProvider";
import ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { dictionary, equal } from "../../kit/objects";
import MessageModel from "../../model/message/MessageModel";
import { MessageType } from "../enums";
import ControlMessageProcessor from "./ControlMessageProcessor";
import Message from "../../model/message/Message";
import type MessageProcessor from "../../model/message/MessageProcessor";
import type { MessageChangeParameters, MessagesByTarget } from "../../model/message/MessageProcessor";

type ValidationEvent = Event<{ element: ManagedObject; property: string; message?: string }>;

/** A managed object or the core: both receive the validation events of everything below them. */
type ValidationSource = Pick<EventProvider, "attachEvent" | "detachEvent">;

const ERROR_EVENTS = ["validationError", "parseError", "formatError"];

/**
 * Collects all messages, by processor and target. After each change it brings the message model and the registered
 * processors up to date. It also turns the validation events of bound properties into messages.
 */
@published
export default class MessageManager extends declareClass(EventProvider, "qel.ui.core.message.MessageManager", {
  publicMethods: [
    "addMessages",
    "removeMessages",
    "removeAllMessages",
    "registerMessageProcessor",
    "unregisterMessageProcessor",
    "registerObject",
    "unregisterObject",
    "getMessageModel",
    "destroy",
  ],
}) {
  mProcessors = dictionary<MessageProcessor>();
  mObjects = dictionary<ManagedObject>();
  /** The messages of each processor, by its id. */
  mMessages = dictionary<MessagesByTarget>();
  oMessageModel?: MessageModel;
  oControlMessageProcessor?: ControlMessageProcessor;

  constructor() {
    super();
    if (getCore().getConfiguration().getHandleValidation()) this._listenTo(getCore(), true);
  }

  /** Adds messages. Each stays filed under the processor and target that it has now. */
  addMessages(messages?: Message | readonly Message[] | null): void {
    if (!messages) return;
    for (const message of [messages].flat()) this._file(message);
    this._publish();
  }

  /** Removes the given messages, except for the persistent ones. */
  removeMessages(messages?: Message | readonly Message[] | MessagesByTarget | null): void {
    if (!messages) return;
    if (messages instanceof Message) {
      this._unfile(messages);
    } else if (isList(messages)) {
      if (messages.length === 0) return;
      for (const message of messages) this._unfile(message);
    } else {
      for (const list of Object.values(messages)) this.removeMessages(list);
    }
    this._publish();
  }

  /** Removes all messages, including the persistent ones. */
  removeAllMessages(): void {
    this.mMessages = dictionary();
    this._publish();
  }

  getMessageModel(): MessageModel {
    return (this.oMessageModel ??= new MessageModel(this));
  }

  /** Listens to the processor's "messageChange", and hands it its messages from the next change on. */
  registerMessageProcessor(processor: MessageProcessor): void {
    if (processor.getId() in this.mProcessors) return;
    this.mProcessors[processor.getId()] = processor;
    processor.attachMessageChange(this.onMessageChange, this);
  }

  /** Stops listening to a processor and removes its messages, except for the persistent ones. */
  unregisterMessageProcessor(processor: MessageProcessor): void {
    const id = processor.getId();
    this.removeMessages(this.mMessages[id]);
    if (Object.values(this.mMessages[id] ?? {}).every(({ length }) => length === 0)) delete this.mMessages[id];
    delete this.mProcessors[id];
    processor.detachMessageChange(this.onMessageChange, this);
  }

  /**
   * Stops the validation events of the object and of everything below it from bubbling further.
   * With `handleValidation`, they become messages.
   */
  registerObject(object: ManagedObject, handleValidation?: boolean): void {
    if (!this._checkManaged(object)) return;
    this._listenTo(object, !!handleValidation);
    this.mObjects[object.getId()] = object;
  }

  unregisterObject(object: ManagedObject): void {
    if (!this._checkManaged(object)) return;
    this._stopListeningTo(object);
    delete this.mObjects[object.getId()];
  }

  onMessageChange(event: Event<MessageChangeParameters>): void {
    this.removeMessages(event.getParameter("oldMessages"));
    this.addMessages(event.getParameter("newMessages"));
  }

  override destroy(): void {
    for (const processor of Object.values(this.mProcessors)) processor.detachMessageChange(this.onMessageChange, this);
    for (const source of [...Object.values(this.mObjects), getCore()]) this._stopListeningTo(source);
    this.mProcessors = dictionary();
    this.mObjects = dictionary();
    this.mMessages = dictionary();
    this.oMessageModel?.destroy();
    super.destroy();
  }

  _handleError(event: ValidationEvent, handleValidation?: unknown): void {
    const processor = this._getControlMessageProcessor();
    if (handleValidation) {
      const target = targetOf(event);
      this._removeMessagesAt(processor, target);
      this.addMessages(
        new Message({
          type: MessageType.Error,
          message: event.getParameter("message"),
          target,
          processor,
          technical: event.getId() === "formatError",
        }),
      );
    }
    event.cancelBubble();
  }

  _handleSuccess(event: ValidationEvent, handleValidation?: unknown): void {
    const processor = this._getControlMessageProcessor();
    if (handleValidation) this._removeMessagesAt(processor, targetOf(event));
    event.cancelBubble();
  }

  /** Removes the messages that validation has raised about a property, bound or not. @internal */
  _removeValidationMessages(object: ManagedObject, property: string): void {
    this._removeMessagesAt(this._getControlMessageProcessor(), `${object.getId()}/${property}`);
  }

  private _getControlMessageProcessor(): ControlMessageProcessor {
    this.oControlMessageProcessor ??= new ControlMessageProcessor();
    this.registerMessageProcessor(this.oControlMessageProcessor);
    return this.oControlMessageProcessor;
  }

  private _removeMessagesAt(processor: MessageProcessor, target: string): void {
    this.removeMessages(this.mMessages[processor.getId()]?.[target]);
  }

  private _file(message: Message): void {
    const byTarget = (this.mMessages[processorIdOf(message)] ??= dictionary());
    (byTarget[message.getTarget() ?? ""] ??= []).push(message);
  }

  /**
   * Takes a message out of the store. An emptied list stays in the map, which is how a processor learns that a target
   * has lost its messages.
   */
  private _unfile(message: Message): void {
    const byTarget = this.mMessages[processorIdOf(message)];
    const target = message.getTarget() ?? "";
    if (!byTarget?.[target]) return;
    byTarget[target] = byTarget[target].filter((filed) => filed.getPersistent() || !equal(filed, message));
  }

  private _publish(): void {
    const messages = Object.values(this.mMessages).flatMap((byTarget) => Object.values(byTarget).flat());
    this.getMessageModel().setData(messages);
    for (const [id, processor] of Object.entries(this.mProcessors)) processor.setMessages(this.mMessages[id] ?? {});
  }

  private _listenTo(source: ValidationSource, handleValidation: boolean): void {
    source.attachEvent("validationSuccess", handleValidation, this._handleSuccess, this);
    for (const eventId of ERROR_EVENTS) source.attachEvent(eventId, handleValidation, this._handleError, this);
  }

  private _stopListeningTo(source: ValidationSource): void {
    source.detachEvent("validationSuccess", this._handleSuccess, this);
    for (const eventId of ERROR_EVENTS) source.detachEvent(eventId, this._handleError, this);
  }

  private _checkManaged(object: unknown): boolean {
    if (object instanceof ManagedObject) return true;
    log.error(`${this.toString()} : ${String(object)} is not an instance of qel.ui.base.ManagedObject`);
    return false;
  }
}

function isList(messages: readonly Message[] | MessagesByTarget): messages is readonly Message[] {
  return Array.isArray(messages);
}

function targetOf(event: ValidationEvent): string {
  return `${event.getParameter("element").getId()}/${event.getParameter("property")}`;
}

/**
 * Returns the key under which a message is filed. Those without a processor share one, and reach only the message
 * model.
 */
function processorIdOf(message: Message): string {
  return message.getMessageProcessor()?.getId() ?? "";
}
