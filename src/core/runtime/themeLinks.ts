import { log } from "../../kit/log";

/** Begins the id of every link to a library's style sheet; the library name follows. */
export const THEME_LINK_PREFIX = "qel-ui-theme-";

/** Set by the kit when loading has ended: "true" after success, "false" after failure. */
export const READY_ATTRIBUTE = "qel-ui-ready";

/** Numbers the sheets that continue a library's sheet in browsers with a rule limit. */
export const CONTINUATION_ATTRIBUTE = "qel-ui-css-count";

export function getThemeLinks(): HTMLLinkElement[] {
  return [...document.querySelectorAll<HTMLLinkElement>(`link[id^="${THEME_LINK_PREFIX}"]`)];
}

export function findLink(id: string): HTMLLinkElement | null {
  return document.getElementById(id) as HTMLLinkElement | null;
}

/**
 * Returns whether the link's sheet is that of its present URL. After a change, the old one stays until the new one has
 * arrived.
 */
export function hasCurrentSheet(link: HTMLLinkElement): link is HTMLLinkElement & { sheet: CSSStyleSheet } {
  return link.sheet?.href === link.href;
}

/** Returns the rules of the sheet that the link points to now. Throws for a sheet of another origin. */
export function currentRules(link: HTMLLinkElement | null): ArrayLike<CSSRule> {
  const isLoaded = link && hasCurrentSheet(link) && link.getAttribute(READY_ATTRIBUTE) !== "false";
  return isLoaded ? link.sheet.cssRules : [];
}

/**
 * Returns whether there is nothing left to wait for: the link is missing, its rules are in force or loading has ended.
 */
export function isApplied(linkOrId: HTMLLinkElement | string, logResult = false): boolean {
  const link = typeof linkOrId === "string" ? findLink(linkOrId) : linkOrId;
  const id = typeof linkOrId === "string" ? linkOrId : linkOrId.id;
  try {
    const hasContent = !link || currentRules(link).length > 0 || hasTextInOldBrowser(link);
    const hasEnded = /^(true|false)$/.test(link?.getAttribute(READY_ATTRIBUTE) ?? "");
    if (logResult) log.debug(`ThemeCheck: Check styles '${id}': ${hasContent}/${hasEnded}/${!!link}`);
    return hasContent || hasEnded;
  } catch {
    if (logResult) log.debug(`ThemeCheck: Error during check styles '${id}': false/false/${!!link}`);
    return false;
  }
}

function hasTextInOldBrowser(link: HTMLLinkElement & { styleSheet?: { cssText?: string } }): boolean {
  return Boolean(link.styleSheet?.cssText || link.textContent);
}
