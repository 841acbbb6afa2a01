import Device from "../../kit/Device";

/** Detects Internet Explorer 9. It moves the focus late, so whatever depends on the focus has to wait there. */
export const isInternetExplorer9 = (): boolean =>
  Boolean(Device.browser.internet_explorer) && Device.browser.version === 9;
