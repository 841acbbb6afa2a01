import InvisibleText from "../../core/invisibleText/InvisibleText";
import { libraryText } from "./texts";

const ids = new Map<string, string>();

/**
 * Returns the id of a hidden text for screen readers. The text is made on first use and keeps the language of that
 * moment.
 */
export function spokenTextId(messageKey: string): string {
  const id = ids.get(messageKey) ?? new InvisibleText().setText(libraryText(messageKey)).toStatic().getId();
  ids.set(messageKey, id);
  return id;
}
