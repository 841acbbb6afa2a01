/** Browsers shorten a longer text that a prompt offers. */
const LONGEST_OFFER = 2000;
/** This much of the offer's end tells that it was left as it is. */
const TELLING_END = 20;

/** Returns a text as a field of one line may give it back. */
const inOneLine = (text: string, separator: string) => text.replace(/\r\n|\r|\n/g, separator);

/**
 * Asks for a text, offering the old one. What was not edited stays as it is: all of the text, or the end of one that is
 * too long for a prompt.
 */
export function ask(question: string, text: string): string {
  const isLong = text.length > LONGEST_OFFER;
  // No emoji is cut in half.
  const start = isLong ? text.slice(0, LONGEST_OFFER - 1).replace(/[\uD800-\uDBFF]$/, "") : text;
  const offer = isLong ? `${start}…` : text;

  const answer = prompt(question, offer) ?? offer;
  if ([offer, inOneLine(offer, " "), inOneLine(offer, "")].includes(answer)) return text;
  const keepsEnd = isLong && answer.endsWith(offer.slice(-TELLING_END));
  return keepsEnd ? answer.slice(0, -1) + text.slice(start.length) : answer;
}
