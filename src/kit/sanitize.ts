import type * as Engine from "../platform/sanitizer/markup";
import { requirePath } from "./modules";
import { isAllowedUrl } from "./urlAllowList";

let sanitize: ((html: string) => string) | undefined;

/** Leaves only harmless HTML5 in a markup text, and only allowed URLs. The engine is fetched on first use. */
export function sanitizeHTML(html: string | null | undefined): string {
  sanitize ??= (requirePath("qel/internal/platform/sanitizer/markup") as typeof Engine).createSanitizer(isAllowedUrl);
  return sanitize(String(html ?? ""));
}
