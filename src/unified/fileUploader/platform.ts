import { isExplorerBefore } from "../../kit/oldBrowsers";

export const hasFileAccess = (): boolean => Boolean(window.File);

/**
 * Returns whether the browser picks one file at a time, and only on the user's own click (Internet Explorer up to 9).
 */
export const hasOldFileInput = (): boolean => isExplorerBefore(10);
