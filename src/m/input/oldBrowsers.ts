import Device from "../../kit/Device";

export const isExplorerBefore = (version: number): boolean =>
  Boolean(Device.browser.msie) && Device.browser.version < version;

/** Internet Explorer drops the placeholder as soon as the field has the focus, and old Android cannot align it. */
export function lacksUsablePlaceholder(): boolean {
  const { support, browser, os } = Device;
  return !support.input.placeholder || Boolean(browser.msie) || (Boolean(os.android) && os.version < 4.4);
}

export const lacksInputEventOnRemoval = (): boolean => isExplorerBefore(10);
