/*
 * Tells whether a text direction runs against the page's. `Inherit` equals neither value compared
 * here, so it does not.
 */
import { TextDirection } from "../../core/enums";
import { isPageRTL } from "../../kit/core";

export function opposesPage(direction: TextDirection): boolean {
  return direction === (isPageRTL() ? TextDirection.LTR : TextDirection.RTL);
}
