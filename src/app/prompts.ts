/** Browsers shorten a longer text that a prompt offers. */
const LONGEST_OFFER = 2000;
/** Stands for the rest of a text that is too long for a prompt. Whoever leaves it there keeps that rest. */
const REST = "[…]";

/** Returns a text as a field of one line may give it back. */
const inOneLine = (text: string, separator: string) => text.replace(/\r\n|\r|\n/g, separator);

/** Asks for a text, offering the old one. What was not edited stays as it is. */
export function ask(question: string, text: string): string {
  const isLong = text.length > LONGEST_OFFER;
  // No emoji is cut in half.
  const start = isLong ? text.slice(0, LONGEST_OFFER - REST.length).replace(/[\uD800-\uDBFF]$/, "") : text;
  const offer = isLong ? start + REST : text;

  const answer = prompt(question, offer) ?? offer;
  if ([offer, inOneLine(offer, " "), inOneLine(offer, "")].includes(answer)) return text;
  const restAt = isLong ? answer.lastIndexOf(REST) : -1;
  if (restAt < 0) return answer;
  return answer.slice(0, restAt) + text.slice(start.length) + answer.slice(restAt + REST.length);
}
