import type { ButtonType } from "../enums";
import type Button from "./Button";

/** The type of a button among a popup's actions. Accept and Reject stay, since they carry a meaning. */
export function typeAsAction(type: ButtonType): ButtonType {
  return type === "Accept" || type === "Reject" ? type : "Transparent";
}

export function makeTransparent(button: Button): void {
  button.setType(typeAsAction(button.getType()));
}
