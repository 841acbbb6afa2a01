const SCRIPT_SCHEME = /^(?:javascript|vbscript|data):/i;
/** Browsers overlook blanks and control characters in and before a scheme, so the check has to as well. */
const INVISIBLE = /[\s\p{Cc}]/gu;

/** Returns whether a URL may be followed, opened or written as a link target without running script. */
export function isSafeUrl(url: string | null | undefined): boolean {
  return !SCRIPT_SCHEME.test(String(url).replace(INVISIBLE, ""));
}
