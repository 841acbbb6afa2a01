/*
 * Writes the theme, text direction, language, browser and operating system onto the `html` element
 * as classes and attributes. `markRootElement` applies them together from the configuration and
 * `Device`, while the exported theme, direction and language functions can also run singly when
 * one value changes.
 */
import Device from "../../kit/Device";
import { log } from "../../kit/log";
import { $ } from "../../platform/dom";
import type Configuration from "./Configuration";

// What style sheets and assistive technology learn from the `html` element.

const COMPONENT = "qel.ui.core.Core";
const root = document.documentElement;

export function markRootElement(configuration: Configuration): void {
  markTheme(configuration.getTheme());
  log.info(`Declared theme ${configuration.getTheme()}`, "", COMPONENT);
  // A left-to-right setting leaves the page's own `dir` untouched here; only
  // `markDirection(false)` writes "ltr".
  if (configuration.getRTL()) markDirection(true);
  markBrowser();
  markOperatingSystem();
  markLanguage(configuration.getLanguage());
}

export function markTheme(theme: string, oldTheme?: string): void {
  // Removing comes first, so that the class survives when both names are equal.
  if (oldTheme) root.classList.remove(`qelUiTheme-${oldTheme}`);
  root.classList.add(`qelUiTheme-${theme}`);
}

export function markDirection(rtl: boolean): void {
  root.dir = rtl ? "rtl" : "ltr";
  if (rtl) log.info("RTL mode activated", "", COMPONENT);
}

export function markLanguage(language: string): void {
  root.lang = language;
}

function markBrowser(): void {
  const { name, version, mobile, chrome, safari, msie, mozilla, webkit } = Device.browser;
  const flags = { chrome: !!chrome, safari: !!safari, msie, mozilla, webkit };
  Object.assign($, { browser: name ? { ...flags, fVersion: version, mobile } : flags });
  if (!name) return;
  // Name `sf`, version 7.1 and both flags set give `msf7`; the version is cut to its whole number.
  const id = `${safari && mobile ? "m" : ""}${name}${Math.floor(version)}`;
  root.setAttribute("data-qel-ui-browser", id);
  log.debug(`Browser-Id: ${id}`, "", COMPONENT);
}

function markOperatingSystem(): void {
  const { name, versionStr, OS } = Device.os;
  const platformClasses: Record<string, string | undefined> = {
    [OS.IOS]: "qel-ios",
    [OS.ANDROID]: "qel-android",
    [OS.BLACKBERRY]: "qel-bb",
    [OS.WINDOWS_PHONE]: "qel-winphone",
  };
  root.setAttribute("data-qel-ui-os", `${name ?? ""}${versionStr ?? ""}`);
  const platformClass = platformClasses[name ?? ""];
  if (platformClass) root.classList.add(platformClass);
}
