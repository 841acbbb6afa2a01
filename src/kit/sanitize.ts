import type * as Engine from "../platform/sanitizer/markup";
import { findCore } from "./core";
import { requirePath } from "./modules";
import { isAllowedUrl } from "./urlAllowList";

/** With one of our classes, or the date scroller's, markup could cover the page or pose as a control. */
const OWN_CLASS = /^(?:qel|reel)/i;
/** With one of our fixed or generated ids, it would be found in place of the real node, even of a later one. */
const OWN_ID = /^(?:qel|__)/i;

export const isOwnClass = (name: string): boolean => OWN_CLASS.test(name);

const policy: Engine.Policy = {
  allowsUrl: isAllowedUrl,
  allowsClass: (name) => !isOwnClass(name),
  allowsId: (id) => !OWN_ID.test(id) && !findCore()?.byId(id),
};

let sanitize: ((html: string) => string) | undefined;

/**
 * Leaves only harmless HTML5 in a markup text: only allowed URLs, and none of the framework's classes and ids. The
 * engine is fetched on first use.
 */
export function sanitizeHTML(html: string | null | undefined): string {
  sanitize ??= (requirePath("qel/internal/platform/sanitizer/markup") as typeof Engine).createSanitizer(policy);
  return sanitize(String(html ?? ""));
}
