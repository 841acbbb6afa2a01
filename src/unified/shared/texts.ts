import { getCore } from "../../kit/core";

/** Returns a text of the unified library in the current language. */
export function libraryText(key: string): string {
  return getCore().getLibraryResourceBundle("qel.ui.unified")?.getText(key) ?? key;
}
