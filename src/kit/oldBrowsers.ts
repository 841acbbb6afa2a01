import Device from "./Device";

export function isExplorerBefore(version: number): boolean {
  const { browser } = Device;
  return Boolean(browser.internet_explorer || browser.msie) && browser.version < version;
}

export function isAndroidBefore(version: number): boolean {
  return Boolean(Device.os.android) && Device.os.version < version;
}

/** Such a browser has no CSS transitions or animations, and so never reports their end. */
export const lacksTransitions = (): boolean => isExplorerBefore(10);
