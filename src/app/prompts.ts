/** Browsers shorten a longer text that a prompt offers. */
const LONGEST_OFFER = 2000;
/** Stands for the rest of a text that is too long for a prompt. Whoever leaves it there keeps that rest. */
const REST = "[…]";

/**
 * What a prompt may make of line breaks, and the pieces in which to compare its answer then: it keeps them, shows them as
 * blanks, or leaves them out.
 */
const WAYS: [lineBreak: string, pieces: RegExp][] = [
  ["$&", /[^]/g],
  [" ", /\r\n|[^]/g],
  ["", /[\r\n]*[^\r\n]|[\r\n]+/g],
];

interface Piece {
  source: string;
  shown: string;
}

const join = (pieces: Piece[], member: keyof Piece) => pieces.map((piece) => piece[member]).join("");

/** Asks for a text, offering the old one. What was not edited stays as it is, though the prompt may not show all of it. */
export function ask(question: string, text: string): string {
  const isLong = text.length > LONGEST_OFFER;
  // No emoji is cut in half.
  const start = isLong ? text.slice(0, LONGEST_OFFER - REST.length).replace(/[\uD800-\uDBFF]$/, "") : text;
  const rest = isLong ? [{ source: text.slice(start.length), shown: REST }] : [];

  const answer = prompt(question, start + join(rest, "shown"));
  const offers = WAYS.map(([lineBreak, pattern]): Piece[] => {
    const sources = start.match(pattern) ?? [];
    return [...sources.map((source) => ({ source, shown: source.replace(/\r\n|\r|\n/g, lineBreak) })), ...rest];
  });
  if (answer === null || offers.some((pieces) => join(pieces, "shown") === answer)) return text;
  const edits = offers.map((pieces) => applyEdit(pieces, answer));
  return edits.reduce((best, edit) => (edit.size < best.size ? edit : best)).text;
}

/** Returns the edited text, in which the pieces before and after the edit are as they were. */
function applyEdit(pieces: Piece[], answer: string): { text: string; size: number } {
  let [first, last, from, to] = [0, pieces.length, 0, answer.length];
  while (first < last && answer.startsWith(pieces[first].shown, from)) from += pieces[first++].shown.length;
  const reaches = ({ shown }: Piece) => to - shown.length >= from && answer.endsWith(shown, to);
  while (first < last && reaches(pieces[last - 1])) to -= pieces[--last].shown.length;

  const [typed, replaced] = [answer.slice(from, to), pieces.slice(first, last)];
  const rest = replaced.find(({ shown }) => shown === REST)?.source ?? REST;
  return {
    text: join(pieces.slice(0, first), "source") + typed.replace(REST, () => rest) + join(pieces.slice(last), "source"),
    size: typed.length + join(replaced, "shown").replace(/\s/g, "").length,
  };
}
