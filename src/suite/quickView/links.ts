import type { RenderWriter } from "../../core/rendering/RenderManager";
import { isSafeUrl } from "../../kit/urlSafety";

/** Returns an address from a service, or the empty text for one that would run script. */
export const safeUrl = (url: unknown): string => (typeof url === "string" && isSafeUrl(url) ? url : "");

/** Writes `href` unless there is nothing safe to follow. */
export function writeHref(rm: RenderWriter, url: string): void {
  if (safeUrl(url)) rm.writeAttributeEscaped("href", url);
}
