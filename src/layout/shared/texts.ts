import { getCore } from "../../kit/core";

/** A text of the layout library in the current language. */
export function libraryText(key: string): string {
  return getCore().getLibraryResourceBundle("qel.ui.layout").getText(key);
}
