import Device from "../../kit/Device";
import { isAndroidBefore, isExplorerBefore } from "../../kit/oldBrowsers";

/** Tells whether the placeholder must be emulated: Internet Explorer drops it on focus, and old Android cannot align it. */
export function lacksUsablePlaceholder(): boolean {
  const { support, browser } = Device;
  return !support.input.placeholder || Boolean(browser.msie) || isAndroidBefore(4.4);
}

export const lacksInputEventOnRemoval = (): boolean => isExplorerBefore(10);
