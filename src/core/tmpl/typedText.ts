// A template makes its controls anew at every rendering, so a field cannot keep its uncommitted text by itself.

import { getCore } from "../../kit/core";
import { owningControl } from "../../kit/dom";
import type Control from "../Control";

interface TextField extends Control {
  getValue(): string;
  updateDomValue(text: string): unknown;
}

export interface TypedText {
  fieldId: string;
  text: string;
  /** What the field was showing. A successor that shows another value or entry does not get the text. */
  value: string;
  entry: unknown;
}

const isTextField = (control: object | null | undefined): control is TextField =>
  !!control && "updateDomValue" in control;

const entryOf = (field: TextField) => field.getBinding("value")?.getContext()?.getObject();

/** Returns what the user is typing into a field inside `host`, if anything. */
export function noteTypedText(host: Control): TypedText | undefined {
  const node = document.activeElement as HTMLInputElement | null;
  if (!node || !host.getDomRef()?.contains(node)) return undefined;
  const field = owningControl(node);
  if (!isTextField(field) || node.value === field.getValue()) return undefined;
  return { fieldId: field.getId(), text: node.value, value: field.getValue(), entry: entryOf(field) };
}

/** Puts the text into the field that has taken the former one's id. */
export function restoreTypedText({ fieldId, text, value, entry }: TypedText): void {
  const field = getCore().byId(fieldId);
  if (isTextField(field) && field.getValue() === value && entryOf(field) === entry) field.updateDomValue(text);
}
