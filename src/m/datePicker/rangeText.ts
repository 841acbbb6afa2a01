const LONG_DASH = /[–—]/;
/** What people write in place of the delimiter. A hyphen that stands for a dash has blanks around it. */
const DASH_BETWEEN = /\s*[–—]\s*/g;
const DASH_OR_HYPHEN_BETWEEN = /\s*[–—]\s*|\s+-\s+/g;

export const isInDelimiter = (character: string, delimiter: string): boolean =>
  delimiter.includes(character) || character === "-" || LONG_DASH.test(character);

/** Cuts a text into the texts of its dates. The delimiter may also occur inside them, as "-" does in "05-01-2015". */
export function splitRange(entry: string, delimiter: string): string[] {
  if (!delimiter) return [entry];
  const dash = LONG_DASH.test(delimiter) ? DASH_OR_HYPHEN_BETWEEN : DASH_BETWEEN;
  const text = entry.replace(dash, ` ${delimiter} `);
  const atDelimiter = text.split(delimiter);
  if (atDelimiter.length === 2) return [atDelimiter[0].replace(/ $/, ""), atDelimiter[1].replace(/^ /, "")];

  const atSpacedDelimiter = text.split(` ${delimiter} `);
  const atSpaces = text.split(" ");
  return atSpacedDelimiter.length < 2 && atSpaces.length === 2 ? atSpaces : atSpacedDelimiter;
}

export function joinRange(first: string, second: string, delimiter: string): string {
  return first && second && delimiter ? `${first} ${delimiter} ${second}` : first;
}

/** Returns what stands between the dates in a pattern such as "{0} – {1}". */
export function delimiterOf(intervalPattern: string): string {
  const between = intervalPattern.slice(intervalPattern.indexOf("{0}") + "{0}".length, intervalPattern.indexOf("{1}"));
  return between.length > 1 ? between.replace(/^ | $/g, "") : between;
}
