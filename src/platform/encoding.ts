/** Replaces each half of a surrogate pair, as cutting a text may leave, since it has no UTF-8 form. */
export function toWellFormed(text: string): string {
  return text.replace(/\p{Surrogate}/gu, "\uFFFD");
}

/** Encodes a text for a URL. Unlike `encodeURIComponent` it never throws. */
export function encodeComponent(text: string): string {
  return encodeURIComponent(toWellFormed(text));
}
