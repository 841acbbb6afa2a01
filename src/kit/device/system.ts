import type { BrowserRecord } from "./browser";
import type { Features } from "./features";
import type { OsRecord } from "./os";
import { replaceRootClass } from "./root";
import { measureLandscape } from "./viewport";

const SYSTEMTYPE = { TABLET: "tablet", PHONE: "phone", DESKTOP: "desktop", COMBI: "combi" } as const;
const MIN_TABLET_SIZE = 600;

export interface SystemRecord {
  tablet: boolean;
  phone: boolean;
  desktop: boolean;
  /** Both a desktop and a tablet. */
  combi: boolean;
  SYSTEMTYPE: typeof SYSTEMTYPE;
}

interface Facts {
  os: OsRecord;
  browser: BrowserRecord;
  support: Features;
  windows: ReturnType<typeof windowsMarkers>;
}

export function windowsMarkers({ windows = false, version }: OsRecord) {
  return { is7: windows && version === 7, is8: windows && version === 8 };
}

/**
 * Returns how many units of the screen size make a CSS pixel. Older Android browsers and the Chrome web view count
 * device pixels.
 */
function screenDensity({ os, browser }: Facts): number {
  const { userAgent } = navigator;
  const isChromeWebView =
    browser.chrome && os.version >= 4.4 && /Version\/\d.\d/.test(userAgent) && !userAgent.includes("SAMSUNG");
  const inCssPixels =
    os.android && (browser.firefox || parseFloat(browser.webkitVersion ?? "") > 537.1) && !isChromeWebView;
  return inCssPixels ? 1 : window.devicePixelRatio || 1;
}

/** Recognises a tablet whose browser bar takes its screen height below the tablet size in landscape. */
function isNexus7InLandscape(support: Features): boolean {
  return [552, 553].includes(screen.height) && /Nexus 7/i.test(navigator.userAgent) && measureLandscape(support);
}

function isTablet(facts: Facts): boolean {
  const { os, browser, support, windows } = facts;
  const { userAgent } = navigator;
  if (os.ios) return /ipad/i.test(userAgent);
  if (!support.touch) {
    return !!((browser.msie && userAgent.includes("Touch")) || (os.android && !/android.*mobile/i.test(userAgent)));
  }
  const shortSide = Math.min(screen.width, screen.height) / screenDensity(facts);
  return windows.is8 || shortSide >= MIN_TABLET_SIZE || isNexus7InLandscape(support);
}

/**
 * Detects the system type and writes its classes onto the root element. Marks the browser of a phone or tablet as
 * mobile.
 */
export function detectSystem(facts: Facts, simulateMobile = false): SystemRecord {
  const { os, browser, support, windows } = facts;
  const handheld = (support.touch && !windows.is7) || simulateMobile;
  const large = isTablet(facts);
  const tablet = (handheld || windows.is8) && large;
  const phone = !!os.windows_phone || (handheld && !large);
  const desktop = (!tablet && !phone) || windows.is8 || windows.is7;
  const system = { tablet, phone, desktop, combi: desktop && tablet, SYSTEMTYPE };

  for (const type of Object.values(SYSTEMTYPE)) {
    const className = `qel-${type}`;
    replaceRootClass((name) => name === className, system[type] ? className : "");
  }
  if (tablet || phone) browser.mobile = true;
  return system;
}
