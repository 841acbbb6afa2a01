import { type BrowserRecord, detectBrowser, getBrowser, type ParsedBrowser } from "./device/browser";
import { detectFeatures, type Features } from "./device/features";
import { deviceLog, Level } from "./device/logger";
import { createMedia, type Media } from "./device/media";
import { detectOs, type OsRecord } from "./device/os";
import { detectSystem, type SystemRecord, windowsMarkers } from "./device/system";
import { type Orientation, type Resize, watchViewport } from "./device/viewport";

export type { MediaRange } from "./device/media";

const API_VERSION = "1.28.5";

/** What the page runs on. All of it is detected once and then read as plain data. */
export interface DeviceApi {
  os: OsRecord;
  browser: BrowserRecord;
  support: Features;
  system: SystemRecord;
  media: Media;
  orientation: Orientation;
  resize: Resize;
  /** Warns when a second copy of this module, which calls it, has another version. */
  _checkAPIVersion(version: string): void;
  /** Detects the browser of any user agent, for tests. */
  _testUserAgent(userAgent?: string): ParsedBrowser;
  /** Detects browser, operating system and system type again, for tests. */
  _update(simulateMobile?: boolean): void;
}

function createDevice(): DeviceApi {
  const os = detectOs();
  const browser = detectBrowser();
  const support = detectFeatures(browser);
  const windows = windowsMarkers(os);
  const system = detectSystem({ os, browser, support, windows });

  const device: DeviceApi = {
    os,
    browser,
    support,
    system,
    media: createMedia(support),
    ...watchViewport({ os, browser, support, system }),
    _testUserAgent: getBrowser,

    _checkAPIVersion(version) {
      if (version !== API_VERSION)
        deviceLog(Level.WARNING, `Device API version differs: ${API_VERSION} <-> ${version}`);
    },

    _update(simulateMobile) {
      deviceLog(
        Level.WARNING,
        "Device API values manipulated: NOT PRODUCTIVE FEATURE!!! This should be only used for test purposes. " +
          "Only use if you know what you are doing.",
      );
      device.browser = detectBrowser();
      device.os = detectOs();
      device.system = detectSystem({ ...device, windows }, simulateMobile);
    },
  };
  device.media.initRangeSet();
  return device;
}

/** What may be in the page already: another copy of this module, and the module system. */
interface Root {
  kit?: { declare?(name: string, createNamespace: boolean): void };
  ui?: { Device?: DeviceApi; define?(path: string, dependencies: string[], factory: () => DeviceApi): void };
}

/**
 * Publishes the device record. A page may load this module twice, and as a plain script; the first copy stays in force.
 */
function install(): DeviceApi {
  const root = ((window as { qel?: Root }).qel ??= {});
  root.kit?.declare?.("qel.ui.Device", false);
  const ui = (root.ui ??= {});
  if (ui.Device) {
    ui.Device._checkAPIVersion(API_VERSION);
    return ui.Device;
  }

  const device = createDevice();
  ui.Device = device;
  ui.define?.("qel/ui/Device", [], () => device);
  return device;
}

const Device = install();

export default Device;
