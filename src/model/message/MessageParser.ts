/*
 * Keeps the processor that a parser reports to, and leaves the reading of answers to subclasses.
 * The `parse` given here reads nothing: it logs an error and drops the messages.
 */
import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import { log } from "../../kit/log";
import type MessageProcessor from "./MessageProcessor";

/** Reads the messages in a service's answer, and reports them through its processor's "messageChange" event. */
@published
export default class MessageParser extends declareClass(BaseObject, "qel.ui.core.message.MessageParser", {
  abstract: true,
  publicMethods: ["parse", "setProcessor"],
}) {
  _processor: MessageProcessor | null = null;

  /**
   * Null takes the processor away again. Returns the parser, so that calls can be chained.
   */
  setProcessor(processor: MessageProcessor | null): this {
    this._processor = processor;
    return this;
  }

  getProcessor(): MessageProcessor | null {
    return this._processor;
  }

  parse(_response?: unknown, ..._details: unknown[]): void {
    log.error(
      "MessageParser: parse-method must be implemented in the specific parser class. Messages have been ignored.",
    );
  }
}
