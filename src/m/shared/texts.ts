import { getCore } from "../../kit/core";

/** Returns a text of the mobile library in the current language, with `values` in place of {0}, {1} and so on. */
export function libraryText(key: string, values?: unknown[]): string {
  return getCore().getLibraryResourceBundle("qel.m").getText(key, values);
}
