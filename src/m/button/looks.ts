import type Button from "./Button";

/** The look of a button among a popup's actions. Accept and Reject keep theirs, which carries a meaning. */
export function makeTransparent(button: Button): void {
  if (button.getType() !== "Accept" && button.getType() !== "Reject") button.setType("Transparent");
}
