import { withoutWriteBack } from "../../base/managed/valueFlow";
import type { ButtonType } from "../enums";
import type Button from "./Button";

/** Returns the type that a button takes among a popup's actions. Accept and Reject stay, since they carry a meaning. */
export function typeAsAction(type: ButtonType): ButtonType {
  return type === "Accept" || type === "Reject" ? type : "Transparent";
}

export function makeTransparent(button: Button): void {
  imposeType(button, typeAsAction);
}

/**
 * Gives a button the type that its place calls for. A bound type stays in its model, and is converted whenever it
 * arrives.
 */
export function imposeType(button: Button, convert: (type: ButtonType) => ButtonType): void {
  const impose = () => withoutWriteBack(button, "type", () => button.setType(convert(button.getType())));
  impose();
  if (button.isBound("type")) button.addDelegate({ onBeforeRendering: impose });
}
