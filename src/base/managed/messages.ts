import { findCore } from "../../kit/core";
import type Binding from "../../model/Binding";
import type { BindingMessageParameters } from "../../model/Binding";
import type ManagedObject from "../ManagedObject";

/** Withdraws the messages that validation raised about the object. */
export function removeControlMessages(object: ManagedObject): void {
  // No manager is made for this: without one there are no messages.
  findCore()?.oMessageManager?.removeMessages(object._aMessages);
  // The list belongs to the manager, which keeps persistent messages in it: let go of it, never empty it.
  object._aMessages = undefined;
}

/** Answers a binding's `messageChange`: the object shows its own messages first, then the model's. */
export function showMessages(
  object: ManagedObject,
  property: string,
  binding: Binding,
  change: BindingMessageParameters,
): void {
  if (change.messageSource === "control") object._aMessages = change.messages;
  object.updateMessages(property, [...(object._aMessages ?? []), ...(binding.getMessages() ?? [])]);
}
