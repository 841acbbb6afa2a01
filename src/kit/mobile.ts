import { $ } from "../platform/dom";
import { AT_EDGE } from "../platform/marks";
import Device from "./Device";
import "./events";

export { TAP_HOLD_THRESHOLD, TAP_TOLERANCE } from "../platform/gestures/press";

/** The home-screen icon in its sizes, and the icon for bookmarks and tabs. */
export type HomeIcons = Partial<Record<keyof typeof ICON_SIZES | "icon", string>>;

export interface MobileSettings {
  /** Lays the page out at the device's width. Default: true. */
  viewport?: boolean;
  /** The style of the status bar when the page runs from the home screen. Default: "default". */
  statusBar?: string;
  /** Hides as much of the browser as the device allows. Default: true. */
  hideBrowser?: boolean;
  /** Keeps a finger from scrolling the page. What lies in the page and scrolls by itself still does. Default: true. */
  preventScroll?: boolean;
  /** The id of the control that fills the page. */
  rootId?: string;
  homeIcon?: string | HomeIcons | null;
}

/** Largest first. */
const ICON_SIZES = { "tablet@2": 144, "phone@2": 114, tablet: 72, phone: 57 };

const SCROLLS = /auto|scroll/;

export const mobile = {
  /** Makes controls behave as on a touch device. A page sets it before it loads them. */
  simulateMobileOnDesktop: false,
  /** "ON" where the browser sends touch events, "SIM" where all are made from the mouse. */
  touchEventMode: Device.support.touch ? "ON" : "SIM",
  iphone: !!Device.os.ios && Device.system.phone,
};

let isPrepared = false;
let hasHomeIcon = false;

function addToHead(tag: "meta" | "link", attributes: Record<string, string>): void {
  $(document.createElement(tag)).attr(attributes).appendTo(document.head);
}

/** Adds a meta tag, unless the page declares one of that name itself. */
function addMeta(name: string, content: string): void {
  if (!document.querySelector(`meta[name="${name}"]`)) addToHead("meta", { name, content });
}

function scrollAddressBarAwayOnOldPhones(): void {
  const { os, browser, system } = Device;
  if (system.phone && (browser.android || (os.ios && os.version < 7))) $(() => window.scrollTo(0, 1));
}

/** Tells whether the browser lets a finger at the node scroll something in the page. */
function isInScrolledPart(target: EventTarget | null): boolean {
  for (let node = target; node instanceof Element && node !== document.body; node = node.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(node);
    if (node.scrollHeight > node.clientHeight && SCROLLS.test(overflowY)) return true;
    if (node.scrollWidth > node.clientWidth && SCROLLS.test(overflowX)) return true;
  }
  return false;
}

function preparePage(settings: MobileSettings): void {
  const { viewport = true, statusBar = "default", hideBrowser = true, preventScroll = true } = settings;
  if (viewport) addMeta("viewport", "width=device-width, initial-scale=1");
  if (Device.os.ios) addMeta("apple-mobile-web-app-status-bar-style", statusBar);
  if (hideBrowser) {
    addMeta(Device.os.ios ? "apple-mobile-web-app-capable" : "mobile-web-app-capable", "yes");
    scrollAddressBarAwayOnOldPhones();
  }
  if (preventScroll) {
    $(document).on("touchmove", (event) => {
      const mayScroll = event.isMarked() || (!event.isMarked(AT_EDGE) && isInScrolledPart(event.target));
      if (!mayScroll && event.originalEvent?.cancelable) event.preventDefault();
    });
  }
}

function addHomeIcons(homeIcon: string | HomeIcons): void {
  const icons = typeof homeIcon === "string" ? { phone: homeIcon, icon: homeIcon } : homeIcon;
  const names = Object.keys(ICON_SIZES) as (keyof typeof ICON_SIZES)[];
  const largest = names.map((name) => icons[name]).find(Boolean) ?? icons.icon;
  if (!largest) return;
  hasHomeIcon = true;
  for (const name of names) {
    const size = ICON_SIZES[name];
    addToHead("link", { rel: "apple-touch-icon", sizes: `${size}x${size}`, href: icons[name] || largest });
  }
  if (icons.icon) $("link[rel~=icon]").remove();
  if (!document.querySelector("link[rel~=icon]")) addToHead("link", { rel: "icon", href: icons.icon || largest });
}

/** Prepares the page for phones. Only the first call's settings count, and the first home icon of any call. */
export function initMobile(settings: MobileSettings = {}): void {
  if (!isPrepared) preparePage(settings);
  isPrepared = true;
  if (settings.homeIcon && !hasHomeIcon) addHomeIcons(settings.homeIcon);
}
