import { isExplorerBefore } from "../../kit/oldBrowsers";

export const hasFileAccess = (): boolean => Boolean(window.File);

/** Internet Explorer up to version 9 picks one file at a time, and only on the user's own click. */
export const hasOldFileInput = (): boolean => isExplorerBefore(10);
