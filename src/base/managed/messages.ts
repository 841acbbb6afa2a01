import { findCore } from "../../kit/core";
import type Binding from "../../model/Binding";
import type { BindingMessageParameters } from "../../model/Binding";
import type Message from "../../model/message/Message";
import type ManagedObject from "../ManagedObject";
import { findFieldText } from "./fieldText";

/** What `_aMessages` is made of: an object's control messages by the property that they are about. */
const byProperty = new WeakMap<ManagedObject, Map<string, Message[]>>();

/** Withdraws the messages that validation raised about any property of the object. */
export function removeControlMessages(object: ManagedObject): void {
  if (!object._aMessages?.length) return;
  // No manager is made for this: without one there are no messages.
  findCore()?.oMessageManager?.removeMessages(object._aMessages);
  object._aMessages = undefined;
  byProperty.delete(object);
}

/** Withdraws the object's validation messages, except those about another property's entry that is still refused. */
export function removeOutdatedMessages(object: ManagedObject, updated: string): void {
  if (!object._aMessages?.length) return;
  const lists = [...(byProperty.get(object) ?? [])];
  const outdated = lists.filter(([name]) => name === updated || !findFieldText(object, name)?.isHeld(name));
  if (outdated.length === lists.length) removeControlMessages(object);
  else findCore()?.oMessageManager?.removeMessages(outdated.flatMap(([, messages]) => messages));
}

/** Answers a binding's `messageChange`: the object shows its own messages first, then the model's. */
export function showMessages(
  object: ManagedObject,
  property: string,
  binding: Binding,
  change: BindingMessageParameters,
): void {
  if (change.messageSource === "control") storeControlMessages(object, property, change.messages);
  object.updateMessages(property, [...(object._aMessages ?? []), ...(binding.getMessages() ?? [])]);
}

/** Stops showing the model's messages for a binding that the property has given up. */
export function hideModelMessages(object: ManagedObject, property: string, binding: Binding | undefined): void {
  if (binding?.getMessages()?.length) object.updateMessages(property, [...(object._aMessages ?? [])]);
}

function storeControlMessages(object: ManagedObject, property: string, messages: Message[]): void {
  const lists = byProperty.get(object) ?? new Map<string, Message[]>();
  byProperty.set(object, lists.set(property, messages));
  object._aMessages = [...new Set([messages, ...lists.values()].flat())];
}
